// The store where gems are bought for money, and the gem counter that leads to it.
#include "economy/above.h"
#include "economy/inventory.h"
#include "economy/purchases.h"
#include "economy/timed_items.h"
#include "economy/videos.h"
#include "popups/panels/pieces.h"
#include "popups/payments.h"
#include "popups/popup.h"
#include "state/configurations.h"
#include "state/shared_game_data.h"

using namespace stage;
using namespace panel;
using Screen = MultiResolutionData;

namespace {

// Builds the gem store, starts purchases from it and shows the gem count above the popups.
// openGemStore lays scenery, counter, banner and packs onto the node it is given; addPacks turns
// the table of packs into offer cells, whose buttons hand their product to offerBtnCallbacks. That
// puts up the blocker and calls the purchase manager. The counter in the dim layer leads to the
// store, and both counters reread the gems from BoosterManager, so a purchase needn't notify them.
// This name lets thankInGemStore find the banner's text again.
constexpr char noAdsLabel[] = "noAdsLabel";

// The counter in the dim layer is replaced, enabled and hidden by looking up this tag.
constexpr int gemsMenuTag = 100;

// Travels as an int through addOfferCell. Anything but plain brings a ribbon, an orange button and
// a wobble, and addRibbon treats whatever isn't bestDeal as mostPopular.
enum Badge { plain, mostPopular, bestDeal };

// From the top. Who has never bought anything finds the smallest pack in place of the first.
struct Pack {
  Product product;
  const char* picture;
  float scale;
  Badge badge;
};
// The index matters: addPacks derives the cell's height and name from it, so the first entry
// becomes "offer1", and only that entry is ever exchanged for gems1.
constexpr Pack packs[] = {{Product::gems2, "gemstore/firstOption.png", 0.8f, plain},
                          {Product::gems3, "gemstore/secondOption.png", 0.8f, plain},
                          {Product::gems4, "gemstore/thirdOption.png", 0.8f, mostPopular},
                          {Product::gems5, "gemstore/fourthOption.png", 0.8f, plain},
                          {Product::gems6, "gemstore/fifthOption.png", 0.75f, plain},
                          {Product::gems7, "gemstore/sixthOption.png", 0.75f, bestDeal}};

void keepShowingGems(Label* label, Size room) {
  auto show = [=] {
    label->setText(std::to_string(BoosterManager::getSingleton()->gems));
    // When the fit comes out above 1 the scale goes back to 1, so a short number isn't blown up to
    // fill the room.
    if (fitInside(label, room) > 1) label->scale = 1;
  };
  show();
  // Polls twice a second. The action runs on the label itself, and the lambda holds copies of the
  // pointer and the room because it outlives this call.
  label->run(forever(show, delay(0.5f)));
}

void addCurtains(Node* store) {
  const char* picture = "gemstore/curtains.png";
  const Size size = frameSize(picture);
  for (bool right : {false, true}) {
    for (bool upper : {false, true}) {
      // One picture serves four corners: the right copies are shifted by its width and flipped
      // across, the upper ones shifted by its height and flipped upside down.
      addSprite(store, picture, Screen::leftTop(size, {right ? size.w : 0, upper ? size.h : 0}),
                {.z = 10, .flipX = right, .flipY = upper});
    }
  }
  HelperAdd::addTextTitles(store, Screen::CenterTop({0, 40}), localisedText(text::gemStore),
                           {.size = 32, .outline = 2, .outlineColour = {110, 30, 30}, .z = 11})
      ->scale = 0.75f;
}

void addCounter(Node* store) {
  const char* tile = "shop/brown_back_top.png";
  const Size size = frameSize(tile);
  // The count is fixed, so nine tile widths have to span the screen; tiles 100 wide cover 900.
  for (int i = 0; i < 9; ++i) addSprite(store, tile, Screen::leftTop(size, {i * size.w, -20}), {.z = 2});
  HelperAdd::addButtonVideo(store, Screen::rightTop({80, 170}), REWARDED_GEMS,
                            {.scale = 0.7f, .tag = 10, .keepChecking = true});
  auto* desk = addSprite(store, "shop/desk.png", Screen::CenterTop({}, {0, -147}), {.z = 2});
  HelperAdd::addPanda(desk, desk->size.at(0.5f, 1), false);

  const Vec2 gem = Screen::leftTop({55, 165});
  addSprite(store, "gemstore/Gem.png", gem, {.z = 4, .scale = 0.8f});
  addSprite(store, "shop/gemsbox.png", gem + Vec2{25, 0}, {.z = 3, .scale = 0.8f});
  keepShowingGems(HelperAdd::addText(store, gem + Vec2{29, 0}, "", {.size = 12, .colour = {115, 75, 75}, .z = 4}),
                  {30, 20});
}

void addAdsBanner(Node* store) {
  const char* picture = "gemstore/bottomBanner.png";
  const Size size = frameSize(picture);
  auto* hem = store->add(make<ColourLayer>(Rgba{181, 18, 47}), 12);  // down to the edge of a screen with a home bar
  // One unit more than the margin below the safe area, so that no gap shows between hem and
  // banner.
  hem->size.h = view::safeArea().at.y + 1;
  for (bool right : {false, true}) {
    auto* half =
        addSprite(store, picture, Screen::LeftBottom(size, {right ? size.w : 0, 0}), {.z = 12, .flipX = right});
    // Keeps taps on the banner from reaching the packs that scroll beneath it. The top 5 units are
    // left out: a banner 60 high takes touches up to 55.
    half->listen({.began =
                      [=](Touch touch) {
                        return Rect{{}, {size.w, size.h - 5}}.has(half->toLocal(touch.at));
                      },
                  .swallow = true});
  }
  HelperAdd::addText(store, Screen::CenterBottom(size, {0, -5}),
                     localisedText(hasBought() ? text::adsRemoved : text::noAdsAfterPurchase),
                     {.size = 24, .outline = 1, .outlineColour = {115, 20, 25}, .z = 12, .name = noAdsLabel})
      ->scale = 0.5f;
}

void addPacks(Node* store) {
  const Size window{view::size().w, Screen::getSafeMaxY() - view::safeArea().at.y - 180}, content{window.w, 410};
  auto* list = store->add(make<ScrollView>(window, content), 10);
  list->position = Screen::LeftBottom({0, 35});
  // Opens the list at its first pack. A window 300 high gives 300 - 410 + 5 = -105.
  list->setOffset({0, window.h - content.h + 5});
  // Cells are 60 high and 63 apart, which leaves a gap of 3. Their upper edges run from 395 for
  // row 0 down to 80 for row 5, so a further pack needs more than the 410 of content height.
  for (int row = std::size(packs) - 1; row >= 0; --row) {
    const Pack& pack = packs[row];
    const Product product = row == 0 && !hasBought() ? Product::gems1 : pack.product;
    const std::string amount = Configurations::getSingleton()->getValueFromJSON(*productRow(product).gems);
    popups().addOfferCell(list->content(), {content.w / 2, content.h - 15 - 63 * row}, "", "x" + amount, {0.5f, 1},
                          pack.scale, pack.picture, product, "offer" + std::to_string(row + 1), 60, window.w - 10,
                          pack.badge);
  }
}

// The ribbon is added to the list beside the cell, not inside it, so its z of 10000 has to stay
// above the cell's 9999.
void addRibbon(Node* list, float y, int badge) {
  const bool best = badge == bestDeal;
  auto* ribbon = addSprite(list, best ? "gemstore/popularDeal.png" : "gemstore/offerPopular.png", {0, y},
                           {.z = 10000, .anchor = {0, 0.9f}, .scale = 0.9f});
  HelperAdd::addTextTitles(ribbon, ribbon->size.at(0.5f, 0.57f),
                           localisedText(best ? text::bestDeal : text::mostPopular),
                           {.size = best ? 10.f : 9.f,
                            .outline = 1,
                            .outlineColour = best ? Rgb{182, 8, 18} : Rgb{16, 110, 190},
                            .z = 1,
                            .shrinkTo = {0.7f * ribbon->size.w, 0}})
      ->rotation = -15;
}

}  // namespace

void PopUpManager::openGemStore(Node* parent) {
  ShopManager::getSingleton()->checkForCheating();
  parent->name = "gemBack";
  parent->passOpacity = true;
  addStarPattern(parent->add(make<ColourLayer>(Rgba{220, 185, 150})));
  addCurtains(parent);
  addCounter(parent);
  addAdsBanner(parent);
  addPacks(parent);

  auto* guard = parent->add(make<Layer>());
  // Swallows touches that begin in the top 150 units: on a layer 800 high, those above 650.
  guard->listen(
      {.began = [=](Touch touch) { return guard->toLocal(touch.at).y > guard->size.h - 150; }, .swallow = true});
  Item* close = addPictureButton(parent, "x_button.png", Screen::rightTop(frameSize("x_button.png"), {1, -11}),
                                 {.z = 10, .scale = 0.9f}, runs(&PopUpManager::closeCallback));
  close->parent()->name = "offerBtns";
  ignoreSecondTap(close);  // of a double tap on the gem counter, which lies under it
}

Item* PopUpManager::addOfferCell(Node* parent, Vec2 position, Text, Text amountText, Vec2 anchor, float pictureScale,
                                 Text pictureFrame, Product product, Text name, float height, float width, int badge) {
  Node* cell = addPocket(parent, {width, height}, position, {.z = 9999, .tag = 345, .name = name, .anchor = anchor});
  if (badge != plain) addRibbon(parent, position.y, badge);
  addSparkles(addSprite(cell, pictureFrame, {35, height / 2}, {.z = 10, .anchor = {0, 0.5f}, .scale = pictureScale}));

  // The callback runs long after this method has returned, so it keeps the product by value.
  Item* buy = HelperAdd::addButtonLoadingAsynch(
      cell, {}, product, {.frame = badge == plain ? "green_button" : "orangeButton", .scale = 0.7f, .tag = 1},
      [this, product](Item* item) { offerBtnCallbacks(item, product); });
  // Placed only now because the button's own width is needed: in a cell 350 wide, a button 100
  // wide lands at x 305.
  buy->position = {width - 0.45f * buy->size.w, 0.47f * height};
  if (badge != plain) {
    // A random period keeps several badged buttons from wobbling in step; the last argument
    // follows it, 0.7 for a period of 1.
    const float seconds = SharedGameData::RandomFloat(0.8f, 1.2f);
    buy->run(wobbling(0.7f, 0.05f, seconds, 0.7f * seconds));
  }

  const bool lowered = Configurations::getSingleton()->intValue(CONF_OFFERS) > 0;
  // An anchor of 0.9 instead of 0.5 hangs most of the text below the cell's centre. Size 40 and
  // outline 4 are halved by the scale further down and appear as 20 and 2.
  auto* amount = HelperAdd::addTextTitles(
      cell, cell->centre(), amountText,
      {.size = 40, .outline = 4, .outlineColour = {124, 72, 44}, .z = 10, .anchor = {0.5f, lowered ? 0.9f : 0.5f}});
  amount->setLineHeight(amount->lineHeight() * 0.8f);
  amount->scale = 0.5f;
  return buy;
}

void PopUpManager::offerBtnCallbacks(Node*, Product product) {
  if (blocker && blocker->parent()) return;  // a purchase is under way
  BoosterManager::getSingleton()->gemStoreDetour = false;
  // The blocker goes up before the purchase starts, since its having a parent is what turns
  // further taps away above. Once it is detached, the next purchase can begin.
  addBlocker();
  inAppManager::getSingleton()->buyProduct(productRow(product).key);
}

bool PopUpManager::pricesAreLoaded(Product product) { return inAppManager::getSingleton()->hasPrice(product); }

// One serves all popups that lie over one another.
void PopUpManager::addGemsButton(bool enabled) {
  if (!dimLayer) return;
  // The old menu has to go first, or the lookup by tag at the end could find it instead of the new
  // one.
  if (Node* shown = dimLayer->child(gemsMenuTag)) shown->remove();
  const char* picture = "gem_status_btn.png";
  Item* button = addPictureButton(dimLayer, picture, Screen::rightTop(frameSize(picture), {-6, 47}),
                                  {.menuTag = gemsMenuTag, .tag = 1}, runs(&PopUpManager::buttonShopBackLayer));
  button->name = "butShop";
  button->parent()->name = "gemsMenu";
  // Slides down 50 units into place, so the position given above is the starting point, not the
  // resting place.
  button->run(moveBy({0, -50}, 1));
  keepShowingGems(addTitle(button, {button->size.w - 72, 0.48f * button->size.h}, "", 14, {}, 1), {50, 30});
  dimLayer->child<Menu>(gemsMenuTag)->enabled = enabled;
}

void PopUpManager::showGemsButton(bool on) {
  if (!dimLayer) return;
  for (Node* menu : dimLayer->children())
    if (menu->tag == gemsMenuTag) menu->visible = on;
}

void PopUpManager::buttonShopBackLayer(Node* sender) {
  // While PURCHASE_GEMS_DONE is on top, a tap on the counter does nothing.
  if (topId() != PURCHASE_GEMS_DONE) ShowPopUpCallback(sender, GEM_STORE);
}

void PopUpManager::addAWPriceCell(Text text, float scale, float iconScale, float fontSize, Text icon, int tag) {
  auto* cell = make<NineSlice>("box1.png", Size{131, 78});
  cell->anchor = {0.5f, 0};
  cell->scale = scale;
  cell->tag = tag;
  HelperAdd::addText(
      cell, {cell->size.w - 25, cell->size.h / 2}, text,
      {.size = fontSize, .colour = colour::cocoa, .z = 1000, .anchor = {1, 0.5f}, .align = Align::right});
  if (!icon.empty()) addSprite(cell, icon, {25, cell->size.h / 2}, {.scale = iconScale});
  // The cell gets no parent here; it is only queued in priceCells, in the order of the calls.
  priceCells.push_back(cell);
}

void above::thankInGemStore() {
  // May be called with the store closed: then there is no popup, the line stays null and nothing
  // happens.
  const Popup* gemStore = Popup::find(GEM_STORE);
  if (auto* line = gemStore ? gemStore->frame->child<Label>(noAdsLabel) : nullptr)
    line->setText(localisedText(text::adsRemoved));
}
