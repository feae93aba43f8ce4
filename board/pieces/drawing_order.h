// The drawing orders of the board's children, from the bottom up. Of two with the same order the later one is drawn on
// top, which for the pieces of a level depends on their cells: things that rest and may overlap need orders that
// differ.
#pragma once

namespace order {

// On the floor, seen through the holes of the backdrop
constexpr int whirl = 0;  // its disc reaches under eight other cells
constexpr int largeItem = 1;
constexpr int wrap = 2, closedPath = 2;  // also jam and the like: a cell has only one of them
constexpr int openPath = 3, belt = 3, burrowHole = 3;
constexpr int home = 4;
constexpr int gravityGlow = 5;
constexpr int behindBackdrop = -30;  // added to the order of a piece that slides in or out
constexpr int conveyorBehindBackdrop = -5;
constexpr int water = 9;
constexpr int hopping = 26;

// The frame of the board
constexpr int innerWalls = 27, bridgeFragment = 27;
constexpr int backdrop = 28, emitterBack = 28;  // the backdrop is made first
constexpr int conveyor = 29;                    // also bridges
constexpr int entry = 30, decoration = 30;
constexpr int portal = 31;

// Pieces, and what covers them
constexpr int piece = 39;
constexpr int tallPiece = 40;
constexpr int cover = 41, nudgingPiece = 41, thrownPart = 41;
constexpr int mosh = 42, nestFront = 42;
constexpr int exit = 44, walkingMosh = 44;
constexpr int flying = 45, happyLight = 45;

// Above the board, and all but the counters only for a moment
constexpr int bubble = 88, stars = 89, confetti = 90;
constexpr int liftedPiece = 100, shard = 100, bombBurst = 100, bolt = 100;
constexpr int liftedIce = 101;
constexpr int counter = 102, chargingBomb = 102;
constexpr int points = 200;
constexpr int rocket = 1000, mysteryBox = 1000, editorArrow = 1000;
constexpr int shockWave = 1001, blast = 1002, bombBlast = 1003;
constexpr int burstingPiece = 1200, returning = 1200;
constexpr int fragment = 10000, magnetRays = 10000;
constexpr int splash = 10001, happyStars = 10001, hatchling = 10001;
constexpr int shell = 10002;

}  // namespace order
