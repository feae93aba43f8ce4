// Everything that screens are made of: the stage, the texts and the kit.
//
//   auto* plate = addNineSlice(frame, "box9.png", {195, 50}, {160, 340}, {.z = 2});
//   HelperAdd::addTextTitles(plate, plate->centre(), title, {.size = 17, .shrinkTo = {135, 0}});
//   HelperAdd::addButton(frame, {160, 43}, caption, {.scale = 1.1, .tag = 1}, [=] { replay(); });
#pragma once

#include "app/kit/actions.h"
#include "app/kit/anchors.h"
#include "app/kit/audio_manager.h"
#include "app/kit/buttons.h"
#include "app/kit/characters.h"
#include "app/kit/decorations.h"
#include "app/kit/labels.h"
#include "app/kit/menu_items.h"
#include "app/kit/objective_icons.h"
#include "app/kit/palette.h"
#include "app/kit/screen_layer.h"
#include "app/kit/sprites.h"
#include "app/texts/texts.h"
#include "stage/stage.h"
