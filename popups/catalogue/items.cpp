// The popups about one item: a booster that is sold, new or bought, free gems, and what a video gave.
#include <algorithm>

#include "economy/inventory.h"
#include "economy/videos.h"
#include "platform/analytics.h"
#include "popups/above.h"
#include "popups/catalogue/catalogue.h"
#include "popups/catalogue/notice.h"
#include "popups/payments.h"
#include "state/configurations.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

BoosterManager& inventory() { return *BoosterManager::getSingleton(); }

// Board and HUD stand still, but their layers still hear the back key.
void forEachOfScreen(Node* scene, void (Node::*change)()) {
  // Takes the children of the layers tagged 1 and 2, not the layers themselves. A layer that the
  // scene lacks is passed over, and the member pointer lets suspend and resume walk the scene in
  // the same way.
  for (int tag : {1, 2}) {
    if (Node* layer = scene->child(tag))
      for (Node* child : layer->children()) (child->*change)();
  }
}

void freezeScreenUnder(Popup& popup) {
  // The popup must already hang in its scene here, since the scene is found through its parent.
  Node* scene = popup.parent();
  forEachOfScreen(scene, &Node::suspend);
  // Undoes the freeze when the popup is gone, and brings back the music that presentGift pauses.
  // Only a pointer to the scene is captured, so the scene must outlive the popup.
  popup.whenGone = [scene] {
    forEachOfScreen(scene, &Node::resume);
    AudioManager::getSingleton()->resumeMusic();
  };
}

// The lower part of a popup that hands out a gift in its rays.
void presentGift(Popup& popup, Phrase name, Phrase description, float size, Size fit) {
  AudioManager::getSingleton()->pauseMusic();
  playSound("boosterUnlock");
  popups().addRays(popup.fromTop(130), 1, popup.frame, 9);
  addTitle(popup.frame, popup.fromTop(195), name, 16, {220, 0});
  // The fit of the text counts in the box's own 272 by 63.5 points, before the scale of 0.6
  // shrinks the whole to about 163 by 38.
  Node* box = addNineSlice(popup.frame, "box1.png", {272, 63.5f}, popup.fromTop(230), {.z = 10, .scale = 0.6f});
  addBody(box, box->centre(), description, size, fit);
}

void showShopItem(Popup& popup, int item) {
  const Vec2 at = popup.fromTop(160);
  addSprite(popup.frame, "popopo.png", at, {.scale = 0.8f});
  popups().addRays(at, 0.8f, popup.frame, 9);
  auto* icon = addItemIcon(popup.frame, item, at, 11);
  icon->scale = 1.2f;
  if (item == ITEM_EXTRA_LIFE_SLOT)
    HelperAdd::addTextTitles(icon, icon->size.at(0.5f, 0.45f), "6",
                             {.size = 20, .outline = 1, .outlineColour = {121, 20, 25}});
}

void showBooster(Popup& popup, int item) {
  auto* icon = inventory().SpriteIconOfBooster(item);
  holdUp(HelperAdd::addVippa(popup.frame, popup.fromTop(180), holding), icon);
  // Set after holdUp, so that these scales have the last word; other boosters keep the scale they
  // have by then.
  if (item == ITEM_KIND || item == ITEM_UNDO) icon->scale = 0.4f;
  if (item == ITEM_ROW) icon->scale = 0.6f;
}

}  // namespace

void buyBooster(Popup& popup) {
  // The item is not passed in: currentItemType must have been set before this popup is built.
  const int item = inventory().currentItemType;
  inventory().purchaseOrigin = ITEM_NONE;
  // The test relies on the order of the item values: whatever lies from ITEM_STRIPE to
  // ITEM_COLORBOMB counts as a pregame booster, so an item inserted between them would count as
  // one too.
  AnalyticsManagerV2::getSingleton()->storePlacement =
      item >= ITEM_STRIPE && item <= ITEM_COLORBOMB ? "Pregame Boosters" : "Ingame Boosters";

  addTitle(popup.frame, popup.fromTop(42), inventory().NameOfBooster(item), 20, {170, 0});
  HelperAdd::addSpineVippa(popup.frame, popup.fromTop(34));
  addShowcase(popup.frame, popup.fromTop(132), inventory().SpriteIconOfBooster(item),
              inventory().quantityBuyingBuster(item));
  addBody(popup.frame, popup.fromTop(217), inventory().DescriptionOfBooster(item), 12, {220, 40});
  HelperAdd::addButtonWithPrice(popup.frame, popup.fromTop(272), localisedText(text::getNow),
                                std::to_string(inventory().priceOfBooster(item)),
                                {.tag = 2, .outlineColour = colour::green}, sells(item));
  popups().addGemsButton(true);
}

void powerUpUnlocked(Popup& popup) {
  const int item = inventory().currentItemType;
  freezeScreenUnder(popup);
  // The boosters are granted while the popup is built, not at the press of its button. Leaving it
  // in another way therefore loses nothing, and building it twice would grant them twice.
  inventory().addRemoveItem(item, Configurations::getSingleton()->intValue(CONF_FREE_BOOSTERS), "free");
  addNotice(
      popup,
      {.title = {text::congratulations, 36},
       .subtitle = {text::newBoosterUnlocked, 60, 16, {220, 0}},
       .buttons = {{.caption = text::boosterContinue, .down = 280, .picture = "green_button.png", .scale = 0.8f}}});
  presentGift(popup, inventory().NameOfBooster(item), inventory().DescriptionOfBooster(item), 18, {255, 50});
  popups().addMysteryGiftAnimation(popup.fromTop(130), 0, inventory().SpriteIconOfBooster(item), popup.frame);
  // Comes after addRemoveItem, so that the labels are refreshed with the new amount.
  above::updatePowerUpsLabels();
}

// The lives popup under unlimited lives is built anew, so that it shows them.
void purchasePowerUpDone(Popup& popup) {
  const int item = inventory().currentItemType;
  const auto& stack = popups().popupStack;
  // This popup is taken to be the top of the stack, so the one beneath it is at size - 2. The size
  // is checked first, because with a single popup the unsigned 1 - 2 would wrap to a huge index.
  const bool overLives = item == ITEM_UNLIMITED_LIVES && stack.size() > 1 && stack[stack.size() - 2]->tag == GET_LIVES;
  // The button and the close button run the same callback, so the lives popup is reopened
  // whichever way the player leaves.
  addNotice(popup, {.title = {inventory().NameOfBooster(item)},
                    .subtitle = {text::acquiredSuccessfully},
                    .buttons = {{.caption = text::boosterOk,
                                 .press = overLives ? &PopUpManager::openGetLives : &PopUpManager::closeCallback,
                                 .alsoOnClose = true}},
                    .jingle = "purchase"});
  // These three are shown as an icon in front of rays; other items are taken for boosters and held
  // up by the mascot. Both functions share a signature, so the call is written once.
  const bool shopItem = item == ITEM_EXTRA_LIFE_SLOT || item == ITEM_UNLIMITED_LIVES || item == ITEM_EXTRA_MOVES;
  (shopItem ? showShopItem : showBooster)(popup, item);
}

void freeGems(Popup& popup) {
  auto* settings = Configurations::getSingleton();
  addNotice(popup, {.title = {text::freeGemsCongratulations, 35},
                    .subtitle = {formatted(localisedText(text::freeGemsFormat), settings->intValue(CONF_FREE_GEMS_NUM)),
                                 61, 15},
                    .buttons = {{.caption = text::freeGemsContinue,
                                 .down = 280,
                                 .press = &PopUpManager::buttonUnlockPowerUps,
                                 .picture = "green_button.png",
                                 .scale = 1,
                                 .alsoOnClose = true}}});
  presentGift(popup, text::preciousGems, text::useGems, 14, {250, 60});

  auto* gem = addSprite(popup.frame, "gemIc.png", popup.fromTop(130, 4), {.z = 10, .rotation = 10});
  gem->run(pulsing(1.1f, 1, 1));
  // The amount is read as text here and as a number for the subtitle, both from
  // CONF_FREE_GEMS_NUM: a value of 10 gives "x10".
  auto* count =
      HelperAdd::addTextTitles(gem, gem->size.at(0.55f, 0.55f), "x" + settings->getValueFromJSON(CONF_FREE_GEMS_NUM),
                               {.size = 28, .outline = 2, .outlineColour = {58, 104, 58}, .z = 1});
  count->setLineHeight(count->lineHeight() * 0.8f);
}

void videoReward(Popup& popup) {
  struct Reward {
    RewardedVideoType type;
    const char* picture;
    TextId words;
  };
  constexpr Reward rewards[] = {{REWARDED_MOVES, "empty.png", text::earnedMove},
                                {REWARDED_LIVES, "bigHeart.png", text::earnedLife},
                                {REWARDED_GEMS, "gemIc.png", text::earnedGem}};
  const auto* reward =
      std::ranges::find(rewards, VideoManager::getSingleton()->getTypeOfVideoSelected(), &Reward::type);
  // A type that is not in the table gives the end of the array, which must not be read. The popup
  // then still opens, with the empty picture and no text.
  const bool known = reward != std::end(rewards);

  addNotice(popup, {.title = {text::videoReward, 42, 20},
                    .buttons = {{.caption = text::videoContinue, .down = 272, .picture = "green_button.png"}}});
  HelperAdd::addVippa(popup.frame, popup.frame->size.at(0.5f, 0.99f));
  addShowcase(popup.frame, popup.fromTop(132), make<Sprite>(known ? reward->picture : "empty.png"), 1);
  if (known) addBody(popup.frame, popup.fromTop(217), reward->words, 12, {220, 0});
}

void videoFail(Popup& popup) {
  addNotice(popup, {.title = {text::videoOhNo, 35},
                    .subtitle = {text::videoWentWrong, 66, 15},
                    .mascot = {190, sad},
                    .buttons = {{text::videoOk}}});
}

}  // namespace catalogue
