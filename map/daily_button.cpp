/*
 * Puts the daily button on the map and keeps it in step with the calendar. While the reward is
 * locked, a tap only brings a remark with the level that unlocks it. Once unlocked, the button
 * opens the panel, and a check every second asks followDate for a change. The look of the button
 * comes from getIsClaimed, so reloadBut has to run after whatever changes that answer.
 */
#include "map/daily_button.h"

#include "app/kit/kit.h"
#include "app/texts/punctuation.h"
#include "popups/panels/pieces.h"

using namespace stage;

namespace {

constexpr int dailyZ = 9999, pulseTag = 12, sparklesTag = 10;
constexpr float buttonScale = 0.75f;

Node* addSparkles(Node* button) {
  auto* sparkles = button->add(make<Node>(), 0, sparklesTag);
  const auto [w, h] = button->size;
  panel::addSparkles(sparkles, {{0.5f * w + 2, 0.8f * h - 22},
                                {0.5f * w - 10, 0.8f * h},
                                {0.8f * w, 0.8f * h - 10},
                                {0.25f * w, 0.4f * h - 12},
                                {0.75f * w, 0.4f * h - 13}});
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
  // A locked button keeps its first picture and callback, and no check of the date is started.
  if (!isUnlocked()) return;

  dailyButton->setCallback([this] { openDaily(); });
  followDate();  // before the map asks whether a gift waits
  reloadBut();
  run(forever([this] { checkFunction(); }, delay(1)));
}

void Daily::dailyIsLocked() {
  panel::addRemark(parent(), MultiResolutionData::rightBottom(dailyButton->size, {-105, 15}),
                   exclaimed(localisedText(text::dailyGiftUnlocksOn) + std::to_string(unlockLevel())),
                   {.size = {210, 60}, .room = {195, 50}, .z = dailyZ, .name = "Dailydialog"});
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
    // The pulse starts only if none is running, so repeated reloads do not pile up. The claim
    // stops it and restores the scale it left off at.
    dailyButton->run(
        forever(scaleTo({buttonScale, 0.8}, 1).easeInOut(2), scaleTo({buttonScale, 0.7}, 0.7f).easeInOut(2)), pulseTag);
    if (!sparkles) sparkles = addSparkles(dailyButton);
  }
  if (sparkles) sparkles->visible = !claimed;
}

void Daily::checkFunction() {
  if (!followDate()) return;
  // An open panel still shows the old day, so it is taken down and built anew. A closed one stays
  // closed.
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
