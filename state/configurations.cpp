/*
 * Keeps the game's tunable settings as texts: each number has a key and a default, and a
 * downloaded value under the same key takes precedence. init fills in the defaults, reads the
 * stored documents, and leaves the build's values and the downloads for after creation. Readers go
 * through getValueFromJSON, which picks the text; intValue and realValue convert what it returns.
 * One lock covers defaults and downloaded values, since both are needed for one answer. The test
 * category is worked out here too, once, from the characters of the player's ID.
 */
#include "state/configurations.h"

#include <cstdlib>

#include "core/discreet.h"
#include "core/words.h"
#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/clock.h"
#include "state/keys.h"

using namespace stage;

namespace {

// A row of the table below: the number is the slot in settings, the key is the name looked up
// among the downloaded values, and the value is the default.
struct Setting {
  configurationKeysIndex number;
  const char* key;
  const char* value;
};

// The prizes of the wheel are parted by a sign and 28 blanks.
#define BETWEEN "$                            "

// The order of rows is free, because each carries its own number. The numbers 1, 63 and 65 to 67
// have no row: init and askApplication add them with values that are known only at run time. 36 to
// 40 and 97 are unused, so their slots stay empty.
constexpr Setting builtIn[] = {
    {CONF_RATE_AT, "rate_at", "11"},
    {CONF_STRIPE_PRICE, "str_pr", "25"},
    {CONF_BOMB_PRICE, "bomb_pr", "35"},
    {CONF_COLORBOMB_PRICE, "cbomb_pr", "40"},
    {CONF_STRIPE_NUM, "stripe_num", "3"},
    {CONF_BOMB_NUM, "bomb_num", "3"},
    {CONF_COLORBOMB_NUM, "cbomb_num", "3"},
    {CONF_KIND_PRICE, "kind_pr", "100"},
    {CONF_MINEBUG_PRICE, "mbug_pr", "40"},
    {CONF_ROW_PRICE, "row_pr", "60"},
    {CONF_GRAPPLE_PRICE, "grap_pr", "120"},
    {CONF_COLUMN_PRICE, "clmn_pr", "80"},
    {CONF_UNDO_PRICE, "undo_pr", "40"},
    {CONF_CONTINUE_PRICE, "abt_lse1", "20"},
    {CONF_CONTINUE_PRICE_2, "abt_lse2", "16"},
    {CONF_CONTINUE_PRICE_3, "abt_lse3", "16"},
    {CONF_FULL_LIVES_PRICE, "full_lvs", "30"},
    {CONF_UNLOCK_WORLD_PRICE, "unl_wrld", "40"},
    {CONF_UNLOCK_WORLD_PRICE_2, "unl_wrld_2", "60"},
    {CONF_UNLOCK_WORLD_PRICE_3, "unl_wrld_3", "80"},
    {CONF_LEADERBOARD_FREE_ATTEMPTS, "wr_fr_att", "1"},
    {CONF_KIND_NUM, "kind_num", "3"},
    {CONF_MINEBUG_NUM, "mbug_num", "3"},
    {CONF_ROW_NUM, "row_num", "3"},
    {CONF_GRAPPLE_NUM, "grap_num", "3"},
    {CONF_COLUMN_NUM, "clmn_num", "3"},
    {CONF_UNDO_NUM, "undo_num", "3"},
    {CONF_FREE_BOOSTERS, "free_boo", "3"},
    {CONF_GEMS_PACK_1, "g1_pk_pr", "20"},
    {CONF_GEMS_PACK_2, "g2_pk_pr", "60"},
    {CONF_GEMS_PACK_3, "g3_pk_pr", "105"},
    {CONF_GEMS_PACK_4, "g4_pk_pr", "220"},
    {CONF_GEMS_PACK_5, "g5_pk_pr", "460"},
    {CONF_GEMS_PACK_6, "g6_pk_pr", "1220"},
    {CONF_GEMS_PACK_7, "g7_pk_pr", "2500"},
    {CONF_OLD_GEMS_PACK_1, "ol_g1_pk_pr", "20"},
    {CONF_OLD_GEMS_PACK_2, "ol_g2_pk_pr", "60"},
    {CONF_OLD_GEMS_PACK_3, "ol_g3_pk_pr", "105"},
    {CONF_OLD_GEMS_PACK_4, "ol_g4_pk_pr", "220"},
    {CONF_OLD_GEMS_PACK_5, "ol_g5_pk_pr", "460"},
    {CONF_FREE_GEMS_NUM, "g_fr_num", "20"},
    {CONF_RATE_CLOSE, "rate_cl", "5"},
    {CONF_RATE_NO, "rate_no", "15"},
    {CONF_ENGINE_STUP, "en_stup", "1"},
    {CONF_INVITATIONS, "invitab", "1"},
    {CONF_INVITE_NUM, "inv_num", "50"},
    {CONF_INVITE_POPUP, "inv_pop", "1"},
    {CONF_INVITE_POPUP_COUNTER, "inv_pop_counter", "1"},
    {CONF_INVITE_RECOMMENDED, "inv_recc_fr", "25"},
    {CONF_EXTRA_LIFE_SLOT_PRICE, "shop_ex_lv", "99"},
    {CONF_UNLIMITED_LIVES_PRICE, "shop_un_lv", "60"},
    {CONF_EXTRA_MOVES_PRICE, "shop_ex_mv", "89"},
    {CONF_UNLIMITED_LIVES_SECONDS, "shop_un_l_secs", "14400"},
    {CONF_PORTAL_SECONDS, "portal_secs", "86400"},
    {CONF_EXTRA_MOVES_PLAYS, "shop_ex_mv_plays", "20"},
    {CONF_NOTIFICATIONS, "notf_swtc", "1"},
    {CONF_EXTRA_MOVES_PER_LEVEL, "shop_ex_mv_plv", "3"},
    {CONF_FORCED_UPDATE, "forced_upd", "0"},
    {CONF_INVITE_SECONDS, "inv_sec", "43200"},
    {CONF_ASK_FRIENDS_SECONDS, "ask_sec", "0"},
    {CONF_WEIGHT_INVITE, "do_inv_wght", "10"},
    {CONF_WEIGHT_REPLAY, "do_rpl_wght", "20"},
    {CONF_WEIGHT_INVITE_MESSAGE, "do_inv_mg_wght", "35"},
    {CONF_WEIGHT_INVITE_PAGE, "do_inv_pag_wght", "35"},
    {CONF_WEIGHT_SOCIABLE, "do_socble_wght", "35"},
    {CONF_WEIGHT_STICK_TOGETHER, "do_stck_tgthr_wght", "20"},
    {CONF_MESSAGE_TEXT, "motd_msg", ""},
    {CONF_MESSAGE_TITLE, "motd_ttl", ""},
    {CONF_MESSAGE_ID, "motd_id", "-1"},
    {CONF_MESSAGE_VERSION, "motd_ver", "0"},
    {CONF_TEST_CATEGORIES, "abc_cat", "100"},
    {CONF_HARVEST_ANALYTICS, "hrv_anltcs", "0"},
    {CONF_NOTIFICATION_LEVEL, "notfctns_permssn_lvl", "5"},
    {CONF_NOTIFICATION_OFFSET, "ntfn_offset", "10"},
    {CONF_ASSIST_LOG, "e_log_mt_algo", "0"},
    {CONF_ASSIST_STEP, "e_inc_mt", "5"},
    {CONF_ASSIST_BREAK, "e_brk_pnt_mt", "20"},
    {CONF_NEAR_MISS_SHARE, "e_rmn_obj_prcnt_mt", "0.20"},
    {CONF_QUIT_MOVES_SHARE, "e_rmnng_mvs_prcntg_mt", "0.50"},
    {CONF_ASSIST_INCREASE, "e_t_ncrs_vl_ft_x_ds_mt", "50"},
    {CONF_ASSIST_DAYS, "e_d_t_chck_mt", "5"},
    {CONF_ASSIST_FAILS, "e_fls_t_chck_mt", "30"},
    {CONF_OFFERS, "offrs_pup", "0"},
    {CONF_BUNDLE_OFFERS, "bndl_offrs_swtch", "0"},
    {CONF_BUNDLE_ITEMS, "bndl_offrs_items", ""},
    {CONF_BUNDLE_PRICE, "bndl_offrs_prc", "0"},
    {CONF_DAILY_GIFTS, "dly_gft_items", "3_1_1$4_1_2$5_1_3$10_1_4$1_10_5"},
    {CONF_DAILY_LEVEL, "daily_lv", "6"},
    {CONF_SPIN_ITEMS, "dly_spn_items",
     "0_0" BETWEEN "32_1" BETWEEN "16_1" BETWEEN "31_1" BETWEEN "0_0" BETWEEN "34_1" BETWEEN "33_3" BETWEEN "16_1"},
    {CONF_SPIN_DAYS, "dly_spn_time", "1"},
    {CONF_SPIN_PRICE, "dly_spn_price", "100"},
    {CONF_SOCIAL_GEMS, "fb_frst_tm_gm_rwrd", "1"},
    {CONF_RATE_LINK, "rate_url",
     "itms-apps://" STORE_HOST "/WebObjects/MZStore.woa/wa/viewContentsUserReviews?type=Purple+Software&id=" STORE_ID},
};

#undef BETWEEN

}  // namespace

void Configurations::init() {
  for (const Setting& setting : builtIn) addToConfigurationsHashMaps(setting.number, setting.key, setting.value);
  addToConfigurationsHashMaps(CONF_UPDATE_TEXT_FORCED, "upd_msg_frcd", above::localisedText(text::updateForced));
  addToConfigurationsHashMaps(CONF_UPDATE_TEXT, "upd_msg_non_frcd", above::localisedText(text::updateOffered));
  addToConfigurationsHashMaps(CONF_UPDATE_TITLE, "upd_title", above::localisedText(text::updateTitle));

  deletePreviousJSONFile(files::writable() + "rgtfocand.json");  // left behind by older versions
  readStoredSettings();  // now: what asks for settings at the start may store what follows from them
  // askApplication has to come before the downloads, because it settles the test category that
  // decides which variant of the documents is fetched. It also comes after the stored settings are
  // read, since these may change the number of categories.
  SingletonRegistry::afterCreation([this] {
    askApplication();
    downloadJSONFile();
    downloadLvlPatchesJSONFile();
  });
}

void Configurations::askApplication() {
  const std::string build = above::getBuildVersion();
  addToConfigurationsHashMaps(CONF_RATE_BUILD_MIN, "rate_bld_min", build);
  addToConfigurationsHashMaps(CONF_GAME_VERSION, "game_ver", build);
  // Must be set before the next call, which falls back on this ID for a player who is not logged
  // in.
  decodedUserId = above::generateUserDecodedID();
  createUserABCTestingID();
}

void Configurations::addToConfigurationsHashMaps(configurationKeysIndex index, std::string key,
                                                 std::string defaultValue) {
  // Java threads may be reading the same slot. Adding a number again replaces both its key and its
  // default; the index is not checked here, so it must be one of the enum's.
  std::lock_guard lock(guard);
  settings[index] = {std::move(key), std::move(defaultValue)};
}

void Configurations::deletePreviousJSONFile(const std::string& path) { files::remove(path); }

std::string Configurations::getValueFromJSON(configurationKeysIndex index) {
  // A negative number has to be caught before the cast, which would turn it into a huge one. The
  // size of the array is fixed, so this needs no lock.
  if (index < 0 || size_t(index) >= settings.size()) return "";
  std::lock_guard lock(guard);
  const auto& setting = settings[index];
  auto downloaded = downloadedValues.find(setting.key);
  // A downloaded text wins even when it is empty. With "str_pr" downloaded as "30",
  // CONF_STRIPE_PRICE gives "30"; without it, the default "25". The result is a copy, so it stays
  // valid once the lock is released.
  return downloaded == downloadedValues.end() ? setting.value : downloaded->second;
}

std::string Configurations::builtInValue(configurationKeysIndex index) {
  std::lock_guard lock(guard);
  // Passes over the downloaded values. Unlike getValueFromJSON, at() throws for a number outside
  // the array.
  return settings.at(index).value;
}

int Configurations::intValue(configurationKeysIndex index) { return toInt(getValueFromJSON(index)); }
double Configurations::realValue(configurationKeysIndex index) { return toDouble(getValueFromJSON(index)); }

int Configurations::convertToASCII(const std::string& text) {
  int sum = 0;
  // "AB1" gives 65 + 66 + 49 = 180. The cast makes bytes above 127 count as negative on every
  // platform, whether its plain char is signed or not, so an ID with such bytes can have a sum of
  // zero or less.
  for (char sign : text) sum += static_cast<signed char>(sign);
  logf("UUID: %s | ASCII: %d", discreet(text).c_str(), sum);
  return sum;
}

void Configurations::createUserABCTestingID() {
  // Seeded from the game's clock, so a test that sets the clock gets the same random ID each time.
  srand48(game_clock::now());
  std::string id = above::social().user_fb_current_state ? above::social().defaultuserid.get() : decodedUserId.get();
  // Without any ID, a random number from 0 to 999 stands in for it, as text, so that the sum below
  // is formed in the same way.
  if (id.empty()) id = std::to_string(lrand48() % 1000);
  int sum = convertToASCII(id);
  // A category once stored is kept, even if the player logs in later or the number of categories
  // changes; -1 means that none is stored yet.
  if (store::get(key::testCategory, -1) != -1) return;

  int categories = intValue(CONF_TEST_CATEGORIES);
  // Gives 0 to categories - 1: a sum of 180 with 100 categories gives 80. A sum below 1 gives
  // category 0, as a remainder could otherwise be negative, and so does a number of categories
  // below 1, which also avoids dividing by zero.
  int category = sum >= 1 && categories >= 1 ? sum % categories : 0;
  logf("ABC Category to be assigned: %d", category);
  logf("ABC Test To Get: %d", category % 3);
  store::set(key::testCategory, category);
  store::flush();
}
