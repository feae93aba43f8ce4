// The settings with the choice of the language, and the questions for a rating and for feedback.
#include "app/transition.h"
#include "platform/sync_interface.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/catalogue/notice.h"
#include "popups/panels/lists.h"
#include "state/keys.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// Builds the popups for settings, language, rating and feedback, whose buttons mostly share one
// PopUpManager handler per popup and are told apart by their tags. In the language popup one
// number, counted from 1, is the flag's tag, its row in the table and the value of the setting.
// The popup first puts a valid number into selectedLanguage and ticks its flag; the continue
// button then runs applyLanguage, which stores that number and refreshes the screen below.
constexpr int tickTag = 10;

// One row holds all that a language needs here. The button, its caption and the tick all take
// their position from place, so they move together.
struct Flag {
  const char* picture;
  TextId name;
  Vec2 place;  // from the middle of the frame's upper edge
};
// In the order of the setting, which counts from 1.
constexpr Flag flags[] = {{"english.png", text::english, {-75, -132}},
                          {"german.png", text::german, {0, -132}},
                          {"spanish.png", text::spanish, {75, -132}},
                          {"italian.png", text::italian, {-40, -212}},
                          {"french.png", text::french, {40, -212}}};

// The upper bound follows the table: with five rows, 1 to 5 pass and 0 or 6 fail. A new row
// extends both this check and the loop in selectLanguage.
bool isLanguage(int language) { return language >= 1 && language <= std::ssize(flags); }

// The index is not checked here, so callers must pass a number that isLanguage accepts. German is
// 2, so it reads flags[1] and lands 132 below the middle of the upper edge.
Vec2 flagPlace(const Node* frame, int language) { return frame->size.at(0.5f, 1) + flags[language - 1].place; }

// The map is built anew in the new language; a level goes on as it is.
void applyLanguage() {
  auto& manager = popups();
  // The setting is stored before the map is rebuilt, so that whatever reads it during the rebuild
  // finds the new language. On a screen that is neither map nor board, storing is all that
  // happens.
  store::set(key::language, manager.selectedLanguage);
  store::flush();
  if (above::isMapLayer(manager.screen())) {
    manager.clearPopUps();
    rebuildMap();
  } else if (above::isBoardLayer(manager.screen())) {
    if (leadsOn(manager.bottomId())) return manager.clearAllButWayOn();
    // closeCallback acts on the top popup, so the others must go first for the remaining one to be
    // closed.
    manager.removeAllExceptFirst();
    manager.closeCallback();
  }
}

}  // namespace

void moreSettings(Popup& popup) {
  auto* social = SyncInterface::getSingleton();
  popup.resize({254, 370}, {0.4f, 0.4f});
  addTitle(popup.frame, popup.fromTop(40), text::moreSettings, 18, {190, 0});

  const Press press = runs(&PopUpManager::buttonMoreSettingsPopUp);
  auto addLocal = [&](SettingsButton tag, TextId caption, float down) {
    HelperAdd::addButton(popup.frame, popup.fromTop(down), localisedText(caption),
                         {.frame = "blue_big.png", .tag = tag}, press);
  };
  // Unlike addLocal, this returns the button, because two callers change its visibility
  // afterwards. These buttons also ask for a network.
  auto addOnline = [&](SettingsButton tag, TextId caption, float down) {
    return HelperAdd::addButtonPermission(
        popup.frame, popup.fromTop(down), localisedText(caption),
        {.frame = "blue_big.png", .tag = tag, .needs = {.network = true}, .socialIcon = tag == SETTINGS_LOG_OUT},
        press);
  };
  addOnline(SETTINGS_RATE, text::rateUs, 83);
  addOnline(SETTINGS_SUPPORT, text::contactSupport, 125);
  addLocal(SETTINGS_ID, text::copyId, 167);
  addLocal(SETTINGS_LANGUAGE, text::chooseLanguage, 209);
  Item* restore = addOnline(SETTINGS_RESTORE, text::restorePurchases, 251);  // this platform's store does it unasked
  // The hidden button keeps its row in the column of 42 steps, which leaves a gap between 209 and
  // 293.
  restore->setEnabled(false);
  restore->visible = false;
  // The session is looked at once, while the popup is built.
  addOnline(SETTINGS_LOG_OUT, text::logOut, 293)->visible = social->isFacebookSessionActive();

  addBody(popup.frame, popup.fromTop(320), localisedText(text::versionPrefix) + social->getGameVersion(), 8, {220, 0});
  addBody(popup.frame, popup.fromTop(339), text::developedBy, 8, {220, 30});
  addStarPattern(popup.frame);
}

void selectLanguage(Popup& popup) {
  const int stored = store::get(key::language, 1);
  // A stored number outside the table, such as 0 or 9, falls back to 1, English. Without this, the
  // number would reach the tick and applyLanguage unchecked.
  popups().selectedLanguage = isLanguage(stored) ? stored : 1;
  addTitle(popup.frame, popup.fromTop(37), text::selectLanguage, 18, {190, 0});
  addBody(popup.frame, popup.fromTop(82), text::selectLanguageHint, 13, {220, 0});
  for (int language = 1; isLanguage(language); ++language) {
    const Flag& flag = flags[language - 1];
    const Vec2 at = flagPlace(popup.frame, language);
    addPictureButton(popup.frame, flag.picture, at, {.z = 1, .tag = language}, runs(&PopUpManager::changeLanguage));
    addSmallTitle(popup.frame, at - Vec2{0, 32}, flag.name, 11, {70, 0});
  }
  // The tick starts without a place of its own and must exist before tickLanguage looks it up by
  // its tag.
  addSprite(popup.frame, "tick.png", {}, {.z = 10, .tag = tickTag});
  tickLanguage(popup.frame, popups().selectedLanguage);
  HelperAdd::addButton(popup.frame, popup.fromTop(292), localisedText(text::languageContinue),
                       {.scale = 0.9f, .tag = 1}, applyLanguage);
}

void tickLanguage(Node* frame, int language) {
  Node* tick = frame->child(tickTag);
  // A frame without a tick, or a number outside the table, changes nothing. For German the tick
  // lands at 20, -142 from the middle of the upper edge, slightly right of and below the flag's
  // centre.
  if (tick && isLanguage(language)) tick->position = flagPlace(frame, language) + Vec2{20, -10};
}

void rateUs(Popup& popup) {
  Node* frame = popup.frame;
  addSmallTitle(frame, popup.fromTop(50), text::havingFun, 14, {180, 56});
  popups().addRays(popup.fromTop(165), 1, frame, 10);
  addCentred(HelperAdd::addVippa(frame, popup.fromTop(180), holding), "star.png", {.z = 10, .scale = 0.8f});
  const auto [w, h] = frame->size;
  for (int side : {-1, 1}) {
    // Each pass adds an outer and an inner star, and side mirrors them. With a frame 240 wide and
    // 300 high, the outer pair stands at ±85 and height 140, the larger inner pair at ±45 and
    // height 131.
    addSprite(frame, "star.png", popup.fromBottom(0.6f * h - 40, side * (w / 3 + 5)), {.z = 10, .scale = 0.6f});
    addSprite(frame, "star.png", popup.fromBottom(0.57f * h - 40, side * (w / 6 + 5)), {.z = 10, .scale = 0.76f});
  }

  const Press press = runs(&PopUpManager::buttonRateUsPopUp);
  HelperAdd::addButton(frame, popup.fromTop(255), localisedText(text::yes), {.scale = 0.75f, .tag = RATE_YES}, press);
  HelperAdd::addButton(frame, popup.fromTop(295), localisedText(text::no),
                       {.frame = "blue_button.png", .scale = 0.65f, .tag = RATE_NO}, press);
  popup.onClose(press);
}

void feedback(Popup& popup) {
  Node* frame = popup.frame;
  const auto [w, h] = frame->size;
  addSmallTitle(frame, popup.fromTop(40), text::anyIdeas, 14, {190, 0});
  addNineSlice(frame, "yellow_edit.png", {0.85f * w, 0.6f * h}, popup.fromBottom(0.47f * h));
  // The text area shares the centre of the yellow box but is smaller, 0.8 by 0.56 against 0.85 by
  // 0.6 of the frame, which keeps a margin around the writing.
  addTextField(frame, popup.fromBottom(0.47f * h), text::writeSuggestions, 12, {0.8f * w, 0.56f * h}, Align::left,
               100002)
      ->name = "textFieldRate";

  const Press press = runs(&PopUpManager::buttonRateUsPopUp);
  HelperAdd::addButton(frame, popup.fromTop(295), localisedText(text::send), {.scale = 0.75f, .tag = FEEDBACK_SEND},
                       press);
  // The rating popup uses the same handler, so closing this one passes a tag of its own.
  popup.onClose(press, FEEDBACK_CLOSE);
}

}  // namespace catalogue
