// The names of the sound effects that are loaded and released together, parted by blanks.
#pragma once

#include <string_view>

namespace sounds {

// The compiler joins these pieces into one text and puts nothing between them, so each line but
// the last ends with a blank inside the quotes. Without it, cbmks11 and cbmks12 would become the
// single name cbmks11cbmks12. The names carry no file ending. Some series have gaps: drop3 is
// followed by drop5, so a loop that counts from 1 to 5 would ask for a drop4 that is not listed.
// Some names also begin others, as win does win2, so search for whole words.
constexpr std::string_view ofTheGame =
    "back bag bombtick buttons cbmkn cbmks1 cbmks2 cbmks3 cbmks4 cbmks5 cbmks6 cbmks7 cbmks8 cbmks9 cbmks10 cbmks11 "
    "cbmks12 cbmks13 cbmks14 cbmks15 cbmks16 cbmks17 cbmks18 cbmks19 cbmks20 cbombEnd cbombLoop cbombStart ccolor "
    "close cmyst cstr cver cwrap decregg decrghost decrice destb destdb destdw destegg destghost destgmw destgw "
    "desticcr destice destmw destmy destw dgold drop1 drop2 drop3 drop5 dropd freedj freedp freeds "
    "fullLivesNotification ghost gingerJumpHup ginger2move ginger6move ginger6moveh ginger6movef ginger2smash "
    "ginger3move ginger3smash ginger4move ginger4smash ginger4throw gingersmash hitdw hitg hitg0 hitgm16 hitgm32 "
    "hitgm48 hitgm64 hitgmw hitgp16 hitgp32 hitgp48 hitgp64 hitgw hitmw hitw hocus hocuspocus hor incrice letsplay "
    "levelP lose magnet match1 match2 match3 match4 match5 match6 match7 match8 moveerror objInSound objOutSound "
    "odone paper1 paper2 pocus popin popupin popupout popupsidein popupsideout pump0 pump1 rewind1 rewind2 rewind3 "
    "semi setIn setOut spraymk star starPop1 starPop2 starPop3 str tGrapple tombstone tpao tpd transform userfail "
    "usermove ver win win2 wrap";

// Heard in few levels, or on the way out of one.
constexpr std::string_view rare =
    "achievement berry boosterUnlock boosterUse bossAttack bossDazed bossIntro bossThrow bossThrowBam bossThrowYeti "
    "bucket bunnyChew canonLoad canonShoot carrotObj cblk cbmkw10 cbmkw11 cbmkw12 cbmkw13 cbmkw14 cbmkw15 cbmkw16 "
    "cbmkw17 cbmkw18 cbmkw19 cbmkw20 cbmkw3 cbmkw4 cbmkw5 cbmkw6 cbmkw7 cbmkw8 cbmkw9 cCanonShoot chestOpenEffect "
    "color decrcookie destcookie dMineBug eGrapple eMineBug ePaintBrush eScissor eStrippy expMineBug fireworks "
    "gingermove grapplemove hammer hitBoss hitgg jam luckySpin moveInScissor moveOutScissor pinkChew pump2 pump3 "
    "purchase purchaseFailed qfhit quad robbixObj shuffle shuffle2 shuffler spiderBitch spray totemhit totemminus "
    "turkey voices/glimmerTrove whirl whirltick";

// Names differ by single letters and marks: fish and fish_1 are two entries, and haunted_grave and
// hunted_long_window do not begin alike. A series need not have its plain form: robot_satellite1
// is listed without a robot_satellite, while robot_horn stands beside robot_horn2. No blank
// follows the last name, so code that splits the text must also take the piece that ends with the
// text, and a name added after totemsfx4 needs a blank before it.
constexpr std::string_view ofTheMap =
    "bird_background birdBackground evilbear fish_1 fish_2 fish_3 fish gate haunted_black_hole2 haunted_ghost "
    "haunted_grave haunted_pumpkin_off haunted_scull_eye haunted_scull_eye1 haunted_web haunted_window_circle_off "
    "haunted_window_circle_on haunted_window_circle_on1 haunted_window_semi_circle_on haunted_window_semi_circle_on1 "
    "haunted_window_triangle_off haunted_window_triangle_on1 hunted_circle_window_side1 hunted_long_window "
    "hunted_long_window1 huntedCircleWindowSide ice_bird_cage1 ice_camera_head ice_canon_1 ice_canon_2 ice_canon "
    "ice_fan_back intro_snail intro_snail1 intro_snail2 lock main_brunch_with_gift main_snail main_snail1 main_snail2 "
    "map_bird_happy_hair map_bird_main_body mapPortalGateBlackNew robot_antena2 robot_exaust robot_fan robot_gear "
    "robot_green_light robot_horn robot_horn2 robot_red_light robot_satellite1 totem_fire totem_guardian_head "
    "totem_smoke_stack totem_sound water_splash thunder bells totemBossBody bloodDiamond bloodDiamondE hauntedsfx1 "
    "hauntedsfx2 hauntedsfx3 hauntedsfx4 robotsfx1 robotsfx2 robotsfx3 robotsfx4 totemsfx1 totemsfx2 totemsfx3 "
    "totemsfx4";

}  // namespace sounds
