/*
 * Runs the start of the game from the logo to the first real screen. The splash begins to unpack
 * pictures once its logo has faded in and then presents LoadingScene, whose onEnter asks for the
 * database and the sheets. Each finished request reports to increaseAssetLoadCount; the last one
 * registers the sheets and calls transitionToMain, which picks the consent popup, the board or the
 * map. One list of sheets serves the unpacking, the count of steps and the registering, so a sheet
 * added there takes part in all three.
 */
#include "app/loading.h"

#include <algorithm>

#include "app/above.h"
#include "app/kit/kit.h"
#include "economy/parallel_events.h"
#include "economy/popup_id.h"
#include "economy/purchases.h"
#include "platform/sync_interface.h"
#include "state/database.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr const char* sheetsOfAllScreens[] = {"common", "gameObjects", "commonTwo", "gameHudObjects", "map", "map2"};
// Drawn at once by the screens that first need them, when there is no time to unpack them.
constexpr const char* otherLargePictures[] = {"loading/defaultPic.webp", "map6.png", "map7.png",
                                              "SpineAnimation/vippi/Final-Vippa.png"};
// The first text is shown on entering and each report moves on by one; from step 4 the last text
// stays, so at step 7 the index is still 4.
constexpr TextId statusAtStep[] = {text::wrappingGifts, text::tighteningRibbons, text::coloringBows,
                                   text::polishingColors, text::releasingMagic};
constexpr int releasingAssets = 1;  // the mode of replaceScene

Picture loadingPicture(const std::string& name) { return Picture::file("loading/" + name + ".webp"); }

// The loading screen waits only for what is left of this.
void beginToUnpack() {
  for (const char* picture : otherLargePictures) textures::load(picture, nullptr);
  for (const char* sheet : sheetsOfAllScreens) textures::load(sheet + SharedGameData::assetFormat, nullptr);
}

void storeLanguageAndVersion() {
  const int language = store::get(key::language, 1);
  // A stored number outside 1 to 5 falls back to 1, so 7 is written back as 1.
  store::set(key::language, language >= 1 && language <= 5 ? language : 1);
  store::set(key::version, SyncInterface::getSingleton()->getGameVersion());
  store::flush();
}

// The first start of a day leads into the event that is being played.
void returnToEvent() {
  auto& events = *ParallelManager::getSingleton();
  events.setParallelCurrentLevel(events.getParallelProgressLevel());
  if (events.getState() != PARALLEL_PLAYING) return;
  if (SharedGameData::daysSince(store::get(key::parallelStartDate, "0-0-0")) == 0) return;
  events.setIsParallel(true);
  events.setParallelCurrentLevel(events.getParallelProgressLevel());
  store::set(key::parallelStartDate, SharedGameData::getCurrentDate());
  store::flush();
}

}  // namespace

bool isStartScreen(Node* scene) {
  if (!scene || scene->child<LoadingScene>(MAP_LAYER_TAG)) return true;
  // The splash is added without a tag, so it is looked for by its class, as the first child.
  return !scene->children().empty() && dynamic_cast<NewSplashSceene*>(scene->children().front());
}

Scene* NewSplashSceene::scene() {
  auto* scene = make<Scene>();
  scene->add(make<NewSplashSceene>());
  return scene;
}

NewSplashSceene::NewSplashSceene() : OLayer(opaque(colour::white)) {
  audio::preload("sound_effects_android/splashSound.ogg");
  animateLogo(
      addSprite(this, Picture::file("loading/SplashLogo.png"), MultiResolutionData::CenterCenter(), {.opacity = 0}));
}

void NewSplashSceene::animateLogo(Node* logo) {
  const Action jingle = [] { playSound("splashSound"); };
  // Not before the logo stands still: each picture holds up the frame in which the graphics card takes it.
  const Action unpacking = seq(fadeIn(3), beginToUnpack);
  // The fade takes 3 of the 5 seconds for which the delay holds the logo, which leaves about 2 for
  // unpacking before the next screen.
  logo->run(seq(all(unpacking, jingle, delay(5)), [] { present(LoadingScene::scene()); }));
}

Scene* LoadingScene::scene() {
  auto* layer = make<LoadingScene>();
  Scene* scene = layer->intoNewScene();
  layer->blockMultitouch();
  return scene;
}

LoadingScene::LoadingScene() : OLayer(Rgba{50, 50, 50, 255}) {
  auto& game = *SharedGameData::getSingleton();
  game.currentSceneName = "LoadingScene";
  storeLanguageAndVersion();
  addPictures();
  inAppManager::getSingleton()->requestProducts();
  game.checkPlayDate();
  loadStartTime = SharedGameData::getCurrentTime();
}

void LoadingScene::addPictures() {
  auto* backdrop = addSprite(this, loadingPicture("defaultPic"), MultiResolutionData::CenterCenterGameScene());
  // Covers the screen in both directions: a picture of 400 by 200 on a screen of 800 by 600 is
  // first scaled by 2, is then only 400 high, and so gets 3 and overlaps the sides.
  if (fitWidth(backdrop, size.w) * backdrop->size.h < size.h) fitHeight(backdrop, size.h);
  fitWidth(addSprite(this, loadingPicture("defaultPicShadow"), {size.w / 2, -2}, {.anchor = {0.5, 0}}), size.w);

  // Loading is over too soon for a bar: it is kept up to date, but not shown.
  auto* frame = addSprite(this, loadingPicture("loadingBarBack"), {size.w / 2, 30}, {.scale = 0.9});
  progressBar = frame->add(make<Bar>(loadingPicture("loadingBar")), 1, 2);
  progressBar->position = frame->centre() - Vec2{0, 1.5};
  statusLabel = HelperAdd::addText(this, frame->position + Vec2{0, 23}, localisedText(text::loadingWord),
                                   {.size = 12, .outline = 1, .outlineColour = colour::green, .z = 1});
  frame->visible = progressBar->visible = statusLabel->visible = false;
}

void LoadingScene::onEnter() {
  // One step for the database and one for each of the six sheets, 7 in all. It is set before the
  // requests, since each report is measured against it.
  totalSteps = 1 + int(std::size(sheetsOfAllScreens));
  statusLabel->setText(localisedText(statusAtStep[0]));
  // A report may come when this layer is gone; the weak reference then turns it into nothing.
  const auto report = [self = Weak(this)] {
    if (self) self->increaseAssetLoadCount();
  };
  DatabaseHelper::getSingleton()->CreateDbV2(report);
  for (const char* sheet : sheetsOfAllScreens) textures::load(sheet + SharedGameData::assetFormat, report);
}

void LoadingScene::increaseAssetLoadCount() {
  ++loadedSteps;
  progressBar->run(tween(progressBar->percent, 100.f * loadedSteps / totalSteps, 0.2f,
                         [bar = progressBar](float percent) { bar->percent = percent; }));
  statusLabel->setText(localisedText(statusAtStep[std::min<size_t>(loadedSteps, std::size(statusAtStep) - 1)]));
  if (loadedSteps != totalSteps) return;

  for (const std::string sheet : sheetsOfAllScreens) sheets::add(sheet + ".plist", sheet + SharedGameData::assetFormat);
  SharedGameData::getSingleton()->setCongigurationValues();
  transitionToMain();
}

void LoadingScene::transitionToMain() {
  auto& game = *SharedGameData::getSingleton();
  logf("Duration of Loading is %lds %s", SharedGameData::getCurrentTime() - loadStartTime,
       SharedGameData::assetFormat.c_str());
  game.setcurrentLevel(game.getProgressLevel());
  if (!isFirstRun()) returnToEvent();
  // Once the consent popup has been shown, a first run goes to the board and a later one to the
  // map. Until then the popup opens over this screen instead.
  if (store::get(key::IsGDPRShown, false)) {
    return game.replaceScene(this, releasingAssets, isFirstRun() ? SCENE_BOARD : SCENE_MAP);
  }
  store::set(key::isFirstRun2, isFirstRun());
  above::showPopUpOn(TERMS_CONSENT, this);
}

void LoadingScene::removeAssets() {
  // These are the four pictures of addPictures; one added there needs its name here to be
  // released.
  for (const std::string name : {"loadingBarBack", "loadingBar", "defaultPic", "defaultPicShadow"}) {
    SharedGameData::getSingleton()->removeTexture("loading/" + name + ".", false, "webp");
  }
}
