// Durations and tuning numbers that level lines and the scene set by name (commands "time" and "setting").
// They keep their values from level to level.
#pragma once

#include "engine/frag.h"

struct engine_settings {
  frag explode, xexplode, animdelay, broom, prebroom, explode3x3, explode5x5, explodecb;
  frag happy0, happyd, happyc, usermove, userfail, whirl;
  frag gingermove, ginger2move, ginger3move, ginger4move, ginger5move;
  frag subdelay, semit, isemit, ghost, spidermove, bossput, webmove, conveyor, grapple, minebug;
  frag colorcolor, ycolorcolor, xcolorcolor, pcolorcolor, icolorcolor;
  frag colorother, xcolorother, pcolorother, icolorother;
  frag colorspecial, xcolorspecial, pcolorspecial, icolorspecial;
  frag ipaintbrush, xpaintbrush, ppaintbrush;
  frag transform, meteor, scissor, yscissor, roll, shuffle, shuffle2, yshuffle, yshuffle2, ignite, quantize;
  frag kickdefault, kickwrap, kickstripe, kickscissor, kickdelay, kickthreshold;
  int kickmax, aimbot, loweffect, colonsprites, stup, fixstup;

  // Kept for the lines that set them; no rule depends on these.
  frag hocus, pocus, hocuspocus, emit;
  frag gingersmash, ginger2smash, ginger3smash, ginger4smash, xgingersmash, xginger2smash, xginger3smash, xginger4smash;
  frag maxsyrup, lightning, xminebug, icolorcolor2, icolorspecial2, gap, honey, fallscale;
  int maxacc;
};
