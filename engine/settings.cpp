/*
 * Sets the engine's durations and tuning numbers by name. Two tables tie each name to a member of
 * the settings and to a reset value; resettimers and setting both walk them, so a new row is
 * enough to make a member resettable and reachable by name. Times are read as decimal numbers and
 * stored as frags, the other settings as whole numbers. vantoreltimers feeds a third table of
 * texts through setting, and what that table leaves out keeps the value it had.
 */
#include "engine/numbers.h"

#include "engine/glogic.h"

namespace {

// What "time" and "setting" reach, with the value after "reset". A frag is written as a decimal fraction.
struct settingrow {
  const char* name;
  // A pointer to member, so that one loop can write to different members. It serves both tables
  // because a frag is an int; with another type for frag the time rows would no longer compile.
  int engine_settings::*word;
  // Stored as it is, without tofrag: in a time row this is a raw frag, not the decimal fraction
  // that a level line gives.
  int usual;
};

// A name should occur once over both tables: setting does not stop at the first match, so a
// repeated name would write to each row that bears it. The order of the rows has no effect. The
// colour bomb divides products of two frags by 256, so a value of 256 acts there as a factor of
// one.
constexpr settingrow times[] = {
    {"explode", &engine_settings::explode, 0},
    {"xexplode", &engine_settings::xexplode, 256},
    {"animdelay", &engine_settings::animdelay, 256},
    {"broom", &engine_settings::broom, 256},
    {"prebroom", &engine_settings::prebroom, 0},
    {"explode3x3", &engine_settings::explode3x3, 256},
    {"explode5x5", &engine_settings::explode5x5, 256},
    {"explodecb", &engine_settings::explodecb, 256},
    {"happy0", &engine_settings::happy0, 256},
    {"happyd", &engine_settings::happyd, 0},
    {"happyc", &engine_settings::happyc, 256},
    {"usermove", &engine_settings::usermove, 256},
    {"whirl", &engine_settings::whirl, 256},
    {"gingermove", &engine_settings::gingermove, 256},
    {"ginger2move", &engine_settings::ginger2move, 256},
    {"ginger3move", &engine_settings::ginger3move, 256},
    {"ginger4move", &engine_settings::ginger4move, 256},
    {"ginger5move", &engine_settings::ginger5move, 256},
    {"subdelay", &engine_settings::subdelay, 0},
    {"semit", &engine_settings::semit, 256},
    {"isemit", &engine_settings::isemit, 256},
    {"ghost", &engine_settings::ghost, 256},
    {"spidermove", &engine_settings::spidermove, 256},
    {"bossput", &engine_settings::bossput, 256},
    {"webmove", &engine_settings::webmove, 256},
    {"conveyor", &engine_settings::conveyor, 256},
    {"userfail", &engine_settings::userfail, 256},
    {"grapple", &engine_settings::grapple, 256},
    {"minebug", &engine_settings::minebug, 256},
    {"colorcolor", &engine_settings::colorcolor, 256},
    {"ycolorcolor", &engine_settings::ycolorcolor, 256},
    {"xcolorcolor", &engine_settings::xcolorcolor, 256},
    {"pcolorcolor", &engine_settings::pcolorcolor, 0},
    {"ipaintbrush", &engine_settings::ipaintbrush, 256},
    {"xpaintbrush", &engine_settings::xpaintbrush, 256},
    {"ppaintbrush", &engine_settings::ppaintbrush, 0},
    {"icolorcolor", &engine_settings::icolorcolor, 256},
    {"pcolorother", &engine_settings::pcolorother, 0},
    {"colorother", &engine_settings::colorother, 256},
    {"xcolorother", &engine_settings::xcolorother, 256},
    {"icolorother", &engine_settings::icolorother, 256},
    {"colorspecial", &engine_settings::colorspecial, 256},
    {"xcolorspecial", &engine_settings::xcolorspecial, 256},
    {"pcolorspecial", &engine_settings::pcolorspecial, 0},
    {"icolorspecial", &engine_settings::icolorspecial, 256},
    {"transform", &engine_settings::transform, 256},
    {"meteor", &engine_settings::meteor, 256},
    {"scissor", &engine_settings::scissor, 256},
    {"yscissor", &engine_settings::yscissor, 256},
    {"roll", &engine_settings::roll, 256},
    {"shuffle", &engine_settings::shuffle, 256},
    {"shuffle2", &engine_settings::shuffle2, 256},
    {"yshuffle", &engine_settings::yshuffle, 256},
    {"yshuffle2", &engine_settings::yshuffle2, 256},
    {"ignite", &engine_settings::ignite, 256},
    {"quantize", &engine_settings::quantize, 256},
    {"kickdefault", &engine_settings::kickdefault, 256},
    {"kickwrap", &engine_settings::kickwrap, 256},
    {"kickstripe", &engine_settings::kickstripe, 256},
    {"kickscissor", &engine_settings::kickscissor, 256},
    {"kickdelay", &engine_settings::kickdelay, 256},
    {"kickthreshold", &engine_settings::kickthreshold, 256},
    {"hocus", &engine_settings::hocus, 256},
    {"pocus", &engine_settings::pocus, 256},
    {"hocuspocus", &engine_settings::hocuspocus, 256},
    {"emit", &engine_settings::emit, 256},
    {"gingersmash", &engine_settings::gingersmash, 256},
    {"ginger2smash", &engine_settings::ginger2smash, 256},
    {"ginger3smash", &engine_settings::ginger3smash, 256},
    {"ginger4smash", &engine_settings::ginger4smash, 256},
    {"xgingersmash", &engine_settings::xgingersmash, 256},
    {"xginger2smash", &engine_settings::xginger2smash, 256},
    {"xginger3smash", &engine_settings::xginger3smash, 256},
    {"xginger4smash", &engine_settings::xginger4smash, 256},
    {"maxsyrup", &engine_settings::maxsyrup, 256},
    {"lightning", &engine_settings::lightning, 256},
    {"xminebug", &engine_settings::xminebug, 0},
    {"icolorcolor2", &engine_settings::icolorcolor2, 256},
    {"icolorspecial2", &engine_settings::icolorspecial2, 256},
    {"gap", &engine_settings::gap, 0},
    {"honey", &engine_settings::honey, 256},
};

// Whole numbers, which setting neither scales nor limits. They reset to 0, except maxacc with 9.
constexpr settingrow numbers[] = {
    {"kickmax", &engine_settings::kickmax, 0},     {"aimbot", &engine_settings::aimbot, 0},
    {"loweffect", &engine_settings::loweffect, 0}, {"colonsprites", &engine_settings::colonsprites, 0},
    {"stup", &engine_settings::stup, 0},           {"maxacc", &engine_settings::maxacc, 9},
};

// The standard timings of the game.
constexpr const char* standard[][2] = {
    {"kickdefault", "-0.15"},  {"kickstripe", "-0.2"},  {"kickwrap", "0.3"},      {"kickdelay", "0.1"},
    {"kickthreshold", "0.05"}, {"kickmax", "0"},        {"kickscissor", "-0.4"},  {"quantize", "0.7"},
    {"subdelay", "0.2"},       {"explode3x3", "1.0"},   {"explode5x5", "2.0"},    {"ycolorcolor", "1.0"},
    {"transform", "1.0"},      {"usermove", "1.5"},     {"userfail", "2.0"},      {"explode", "0.1"},
    {"xexplode", "2.9"},       {"ignite", "0.7"},       {"grapple", "15.0"},      {"minebug", "37.5"},
    {"scissor", "3.5"},        {"yscissor", "10.0"},    {"shuffle", "10.0"},      {"yshuffle", "10.0"},
    {"shuffle2", "5.0"},       {"yshuffle2", "0.0"},    {"gingermove", "6.0"},    {"ginger2move", "10.0"},
    {"ginger3move", "5.0"},    {"ginger4move", "5.0"},  {"ginger5move", "1.0"},   {"ipaintbrush", "2.0"},
    {"xpaintbrush", "20.0"},   {"ppaintbrush", "10.0"}, {"conveyor", "4.0"},      {"happy0", "30"},
    {"happyc", "1.5"},         {"semit", "0.8"},        {"isemit", "0.5"},        {"explodecb", "1.0"},
    {"icolorcolor", "0.5"},    {"colorcolor", "3.0"},   {"xcolorcolor", "0.0"},   {"icolorother", "0.5"},
    {"colorother", "3.0"},     {"xcolorother", "0.0"},  {"icolorspecial", "0.5"}, {"colorspecial", "3.0"},
    {"xcolorspecial", "0.0"},  {"spidermove", "10.0"},  {"webmove", "1.0"},       {"bossput", "10"},
    {"hocus", "1.0"},          {"pocus", "1.0"},        {"hocuspocus", "1.2"},    {"emit", "1.0"},
    {"gingersmash", "2"},      {"ginger2smash", "5"},   {"ginger3smash", "2"},    {"ginger4smash", "2"},
    {"xgingersmash", "1"},     {"xginger2smash", "0"},  {"xginger3smash", "0"},   {"xginger4smash", "0"},
    {"maxsyrup", "9.0"},       {"lightning", "1.0"},    {"icolorcolor2", "0.5"},  {"icolorspecial2", "0.5"}};

// Longer times than this say nothing and would overflow in sums.
constexpr double longest = 10000;

}  // namespace

// Gives fixed values to the members in both tables and to the two without a row. Call it before
// vantoreltimers when nothing old may remain, as the standard timings do not name animdelay, broom
// or ghost, among others.
void glogic::resettimers() {
  for (const settingrow& row : times) settings.*row.word = row.usual;
  for (const settingrow& row : numbers) settings.*row.word = row.usual;
  // fallscale and fixstup have no row in the tables, so the loops above pass them by and no name
  // reaches them through setting.
  settings.fallscale = 2304;
  settings.fixstup = 0;
  changed = prevchanged = happychanged = prevhappychanged = 0;
}

// A name found in neither table is ignored without a message. Both tables are searched, so a
// caller need not know whether the name stands for a time or a whole number.
void glogic::setting(const std::string& name, const std::string& value) {
  // Limited before tofrag, so the conversion meets bounded numbers: 20000 becomes 10000, while
  // -0.15 passes unchanged, as negative times are allowed.
  for (const settingrow& row : times)
    if (name == row.name) settings.*row.word = tofrag(std::clamp(realnumber(value), -longest, longest));
  for (const settingrow& row : numbers)
    if (name == row.name) settings.*row.word = wholenumber(value);
}

void glogic::vantoreltimers() {
  // The texts take the same path as a level line. This matters for kickmax, which sits in the
  // table of whole numbers while the others here are times.
  for (auto& [name, value] : standard) setting(name, value);
  // This name has no row in either table, so it goes in as a command line instead.
  apic2j("nophilemon 1");
}
