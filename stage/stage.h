// The 2D layer under the game: a tree of nodes, pictures, texts, actions, menus, touches, sound, and the services
// around them. Time passes only when step() says so.
#pragma once

#include "stage/audio.h"
#include "stage/field.h"
#include "stage/files.h"
#include "stage/frame.h"
#include "stage/http.h"
#include "stage/input.h"
#include "stage/label.h"
#include "stage/log.h"
#include "stage/menu.h"
#include "stage/particles.h"
#include "stage/scroll.h"
#include "stage/skeleton.h"
#include "stage/sprite.h"
#include "stage/store.h"
