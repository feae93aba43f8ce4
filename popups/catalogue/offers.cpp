// The popups that sell one product of the platform's store each.
#include "core/words.h"
#include "economy/inventory.h"
#include "platform/analytics.h"
#include "popups/catalogue/catalogue.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;

namespace catalogue {
namespace {

// Keeps the item, the store product, the picture and the discount of one offer together, so that
// what a popup shows and what its button buys cannot drift apart.
struct Bundle {
  ItemType item;
  Product product;
  const char* picture;
  TextId discount;
};
constexpr Bundle firstBundle{ITEM_OFFER_NO_BUYER, Product::firstOffer, "offer2.png", text::twentyFivePercentOff};
constexpr Bundle buyersBundle{ITEM_OFFER_BUYER, Product::buyersOffer, "offer1.png", text::fifteenPercentOff};
constexpr Bundle lobbyBundle{ITEM_OFFER_LOBBY, Product::lobbyOffer, "offer3.png", text::thirtyPercentOff};

// The look of an offer, kept apart from its Bundle, so that the same popup can sell one bundle or
// another.
struct Deal {
  TextId title;
  const char *curtain, *box;
  float pictureRight;
  float raysShare, raysRight;  // of the picture's width, and points on top of that
};

// An answer other than the buyers' product falls back to the first bundle.
const Bundle& bundleForPlayer() { return dealForPlayer() == buyersBundle.product ? buyersBundle : firstBundle; }

void addBuyButton(Popup& popup, float down, ItemType item, Product product) {
  // Set while the popup is built, so that the item is known once the purchase is done:
  // purchasePowerUpDone reads this same field.
  BoosterManager::getSingleton()->currentItemType = item;
  HelperAdd::addButtonLoadingAsynch(popup.frame, popup.fromTop(down), product, {.scale = 0.8f, .tag = 1},
                                    [product](Item* button) { popups().offerBtnCallbacks(button, product); });
}

Action swaying(float shortest, float longest) {
  // The length is drawn at random, so that things on the screen do not sway in step. A draw of 1
  // second gives 1 and 0.7 as the two times.
  const float seconds = SharedGameData::RandomFloat(shortest, longest);
  return wobbling(1, 0.02f, seconds, 0.7f * seconds);
}

void addDiscountBadge(Popup& popup, TextId discount) {
  auto* badge = addSprite(popup.frame, "special_offer.png", popup.fromTop(194.5f, -87), {.z = 15, .scale = 0.8f});
  auto addLine = [&](const std::string& line, float up, float anchorY) {
    auto* label = addTitle(badge, badge->centre() + Vec2{0, up}, line, 14, {37, 0}, 1);
    label->anchor.y = anchorY;
    label->rotation = -10;
  };
  const auto lines = splitWords(localisedText(discount), "\n");
  // A single line is lowered by 7 to sit near the middle. Two lines both start from the centre:
  // the anchor 0.2 lifts most of the first above it, and the anchor 1 hangs the second below.
  addLine(lines[0], lines.size() > 1 ? 0 : -7, 0.2f);
  if (lines.size() > 1) addLine(lines[1], 0, 1);
}

// Call it before placing anything, since fromTop and fromBottom count from the edges of the frame.
void shapeForDeal(Popup& popup) { popup.resize({254, 280}, {0.4f, 0.35f}); }

void addDeal(Popup& popup, const Deal& deal, const Bundle& bundle) {
  Node* frame = popup.frame;
  auto* curtain = addSprite(frame, deal.curtain, popup.fromTop(30), {.scale = 0.88f});
  addTitle(frame, popup.fromTop(17), deal.title, 18, {180, 0})->setOutline({110, 5, 5});
  HelperAdd::addSpineVippa(curtain, curtain->size.at(0.5f, 1) - Vec2{0, 25});
  addNineSlice(frame, deal.box, {180, 115}, popup.fromTop(140));

  // Anchored at its foot, so the 200 tells where the picture stands, whatever its height.
  auto* goods = addSprite(frame, bundle.picture, popup.fromTop(200, deal.pictureRight), {.z = 10, .anchor = {0.5f, 0}});
  goods->run(swaying(0.8f, 1.2f));
  // The rays are centred at a share of the picture's width plus some points: 200 wide with 0.5 and
  // -12 puts them at 88.
  HelperAdd::addRays(goods, goods->size.at(deal.raysShare, 0.6f) + Vec2{deal.raysRight, 0}, 0.7f, -1);
  scatterSparkles(goods, 10, {40, 40});
  addDiscountBadge(popup, bundle.discount);
  addBuyButton(popup, 240, bundle.item, bundle.product);
}

// They come down from the top of the screen, over a frame that stands a little lower for them.
void hangFlags(Popup& popup) {
  popup.centreFrame(-55);
  const Vec2 top = popup.size.at(0.5f, 1);
  auto* flags =
      addSprite(&popup, "newPops/popupFlags.png", top, {.name = "theFlags", .anchor = {0.5f, 1}, .opacity = 0});
  fitWidth(flags, popup.size.w);
  // Lifts the flags by their height above the place they are meant for. The variable top still
  // holds that place, and moveTo brings them back to it; until the half second is over they stay
  // transparent.
  flags->position.y += flags->size.h;
  flags->run(after(0.5f, fadeIn(0.1f), moveTo(top, 0.3f)));
  popups().showGemsButton(false);  // it would stick out behind them
  popup.whenGone = [] { popups().showGemsButton(true); };
}

void addRisingBalloon(Popup& popup, const char* picture, float rotation, Vec2 to) {
  // Starts behind the frame at its centre, rises for 1.2 seconds and straightens in 0.3. The
  // swaying is started by the last step, so it does not disturb the rotation before it.
  addSprite(popup.frame, picture, popup.frame->centre(), {.z = -1, .anchor = {0.5f, 0}, .rotation = rotation})
      ->run(seq(moveTo(to, 1.2f), rotateTo(0, 0.3f), [](Node* balloon) { balloon->run(swaying(1.2f, 2)); }));
}

}  // namespace

void removeAdsOffer(Popup& popup) {
  addTitle(popup.frame, popup.fromTop(40), text::tiredOfAds, 18, {180, 60});
  addSprite(popup.frame, "noadsPop.png", popup.fromTop(140), {.z = 10, .scale = 0.9f});
  addBody(popup.frame, popup.fromTop(240), text::turnAdsOff, 14, {220, 60});
  addBuyButton(popup, 280, ITEM_NO_ADS, Product::adsOff);
}

void magicalDealOffer(Popup& popup) {
  shapeForDeal(popup);
  HelperAdd::addCirclePattern(popup.frame, "newPops/circlePat.png", 180);
  hangFlags(popup);
  addDeal(popup,
          {.title = text::magicalDeal,
           .curtain = "newPops/popupCurtines.png",
           .box = "newPops/purpleBox.png",
           .pictureRight = 10,
           .raysShare = 0.5f,
           .raysRight = -12},
          bundleForPlayer());
}

void specialDealOffer(Popup& popup) {
  shapeForDeal(popup);
  addStarPattern(popup.frame);
  hangFlags(popup);
  // Sells the lobby bundle to whoever sees it, while the other two deals ask bundleForPlayer.
  addDeal(popup,
          {.title = text::specialDeal,
           .curtain = "offer-curtains.png",
           .box = "shop/shop_pocket.png",
           .pictureRight = -10,
           .raysShare = 0.55f,
           .raysRight = 0},
          lobbyBundle);
}

// It comes between a refused continue and the lose popup.
void balloonDealOffer(Popup& popup) {
  AnalyticsManagerV2::getSingleton()->storePlacement = "Level Failed";
  shapeForDeal(popup);
  HelperAdd::addStripePattern(popup.frame, "newPops/linePat.png", 180);
  addRisingBalloon(popup, "offer-bl.png", -15, popup.fromTop(67, -82));
  addRisingBalloon(popup, "offer-br.png", 15, popup.fromTop(55, 81));
  addDeal(popup,
          {.title = text::balloonDeal,
           .curtain = "newPops/popupCurtines.png",
           .box = "newPops/pinkBox.png",
           .pictureRight = 15,
           .raysShare = 0.42f,
           .raysRight = 0},
          bundleForPlayer());
  // Closing leads on to the lose popup, so turning down the offer does not skip it.
  popup.onClose([](Item* button) { popups().removeCurrentAndPopCallback(button, LOSE); });
}

}  // namespace catalogue
