#include "map/daily_button.h"

#include "app/kit/kit.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

constexpr int dailyZ = 9999, pulseTag = 12, sparklesTag = 10;
constexpr float buttonScale = 0.75f;

Node* addSparkles(Node* button) {
  auto* sparkles = button->add(make<Node>(), 0, sparklesTag);
  const auto [w, h] = button->size;
  for (const Vec2 at : {Vec2{0.5 * w + 2, 0.8 * h - 22}, Vec2{0.5 * w - 10, 0.8 * h}, Vec2{0.8 * w, 0.8 * h - 10},
                        Vec2{0.25 * w, 0.4 * h - 12}, Vec2{0.75 * w, 0.4 * h - 13}}) {
    const float scale = SharedGameData::RandomFloat(0.4f, 0.5f);
    const float pause = scale * SharedGameData::RandomFloat(0.5f, 1.5f);
    addSprite(sparkles, "magn_star.png", at, {.z = 1, .scale = scale, .opacity = 0})
        ->run(forever(all(after(pause, fadeIn(0.01f), fadeOut(1)), rotateBy(300, pause + 1.01f))));
  }
  return sparkles;
}

}  // namespace

Daily* Daily::create(Node* parent) {
  auto* layer = parent->add(make<Daily>(), dailyZ, nodeName);
  layer->init();
  return layer;
}

void Daily::init() {
  dailyButton = CustomMenuItemSprite::create("newDaily/daily_but_close_dis.png", [this] { dailyIsLocked(); });
  dailyButton->scale = buttonScale;
  dailyButton->anchor = {1, 0};
  dailyButton->position = MultiResolutionData::rightBottom({10, 0});
  buttonMenu = addInMenu(this, dailyButton);
  if (!isUnlocked()) return;

  dailyButton->setCallback([this] { openDaily(); });
  reloadBut();
  run(forever([this] { checkFunction(); }, delay(1)));
}

void Daily::dailyIsLocked() {
  constexpr char name[] = "Dailydialog";
  parent()->remove(name);
  auto* note =
      addNineSlice(parent(), "tutbox.png", {210, 60}, MultiResolutionData::rightBottom(dailyButton->size, {-105, 15}),
                   {.z = dailyZ, .name = name, .opacity = 0, .passOpacity = true});
  HelperAdd::addText(note, note->centre(),
                     localisedText(text::dailyGiftUnlocksOn) + std::to_string(unlockLevel()) + "!",
                     {.size = 12, .colour = colour::darkBrown, .z = 1000, .shrinkTo = {195, 50}});
  note->run(seq(fadeIn(0.2f), delay(2.1f), fadeOut(0.3f), removeSelf()));
}

void Daily::reloadBut() {
  const bool claimed = getIsClaimed();
  const char* frame = claimed ? "newDaily/daily_but_close.png" : "newDaily/daily_but_open.png";
  dailyButton->setFrame(frame);
  dailyButton->setDisabledImage(make<Sprite>(frame));

  Node* sparkles = dailyButton->child(sparklesTag);
  if (claimed) {
    dailyButton->stop(pulseTag);
    dailyButton->scale = buttonScale;
  } else if (!dailyButton->running(pulseTag)) {
    dailyButton->run(
        forever(scaleTo({buttonScale, 0.8}, 1).easeInOut(2), scaleTo({buttonScale, 0.7}, 0.7f).easeInOut(2)), pulseTag);
    if (!sparkles) sparkles = addSparkles(dailyButton);
  }
  if (sparkles) sparkles->visible = !claimed;
}

void Daily::checkFunction() {
  const int dayBefore = getDailyState();
  followDate();
  if (getDailyState() == dayBefore) return;
  if (parent()->remove(panelName)) openDaily();
  reloadBut();
}

void Daily::lockDaily() {
  buttonMenu->enabled = false;
  buttonMenu->opacity = 120;
}

void Daily::unlockDaily() {
  buttonMenu->enabled = true;
  buttonMenu->opacity = 255;
}
