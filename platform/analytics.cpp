/*
 * Turns analytics events into JSON for Telvo, and answers questions about the device and the date
 * of installation. Events given as plain names and values pass through sendPairs into sendEvent,
 * which lets valueToSend adjust each value, has addMember quote it and hands over the finished
 * text. getDaysFromInstall relies on the date that init has stored.
 */
#include "platform/analytics.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "core/discreet.h"
#include "economy/parallel_events.h"
#include "platform/jni_manager.h"
#include "platform/telvo.h"
#include "stage/log.h"
#include "stage/store.h"
#include "stage/view.h"
#include "state/first_run.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

namespace {

std::string jsonText(std::string_view text) {
  std::string json = "\"";
  for (const char letter : text) {
    if (static_cast<unsigned char>(letter) < ' ') {
      char escaped[8];
      std::snprintf(escaped, sizeof escaped, "\\u%04x", unsigned(letter));
      json += escaped;
      continue;
    }
    if (letter == '"' || letter == '\\') json += '\\';
    json += letter;
  }
  return json + '"';
}

void addMember(std::string& members, std::string_view name, std::string_view value) {
  members += (members.empty() ? "" : ",") + jsonText(name) + ":" + jsonText(value);
}

// The service numbers event and side levels in a way of its own, and counts the plays of an event level apart.
std::string valueToSend(std::string_view name, const std::string& given) {
  auto& game = *SharedGameData::getSingleton();
  const bool inEvent = ParallelManager::getSingleton()->getIsParallel();
  if (name == "Times_Played" && inEvent) return std::to_string(game.an_totalFailsLevelParallel);
  if (name != "Level") return given;
  // The number converted is the game's current level, not the one in `given`.
  const int level = game.getCurrentLevel();
  return inEvent || game.isBalloonLevel(level) ? std::to_string(game.convertLevelFormat(level)) : given;
}

}  // namespace

bool AnalyticsManagerV2::init() {
  if (!isFirstRun() && store::has(key::installTimestamp)) return true;  // the first run may have been cut short
  store::set(key::installYear, SharedGameData::getTimeYearNow());
  store::set(key::installMonth, SharedGameData::getTimeMonthNow());
  store::set(key::installDay, SharedGameData::getTimeDayNow());
  // Set after the three parts of the date, since init takes its presence as the sign that they are
  // there.
  store::set(key::installTimestamp, std::to_string(SharedGameData::getCurrentTime()));
  store::flush();
  return true;
}

void AnalyticsManagerV2::sendEvent(const std::string& name, const Parameters& parameters) {
  std::string members, datastore;
  for (const auto& [parameter, value] : parameters) {
    if (!parameter) break;
    addMember(parameter == std::string_view("Objects_pos") ? datastore : members, parameter,
              valueToSend(parameter, value));
  }
  addMember(members, "Build_Number", "102");
  // Closes the parameters and opens a second object beside them; the three braces added below then
  // close that one instead, so the count is right with or without it.
  if (!datastore.empty()) members += "},\"datastore\":{" + datastore;
  const std::string json = "{ " + jsonText(name) + ":{\"parameters\":{" + members + "}}}";
  log("JSONTEST:");
  logf("%s, %zu bytes", name.c_str(), json.size());  // the text itself may hold what the player has typed
  Telvo::logJsonEvent(json);
}

void AnalyticsManagerV2::sendPairs(const char* name, std::initializer_list<const char*> namesAndValues) {
  if (!name) return;
  Parameters parameters;
  // Reads two at a time, so a last name without a value is dropped: "Level", "7", "Choice" sends
  // the level alone.
  for (auto pair = namesAndValues.begin(); namesAndValues.end() - pair >= 2 && pair[0] && pair[1]; pair += 2) {
    parameters.emplace_back(pair[0], pair[1]);
  }
  sendEvent(name, parameters);
}

std::string AnalyticsManagerV2::GetDeviceId() {
  const std::string id = jniManager::getSingleton()->getDeviceId();
  logf("DevId:%s", discreet(id).c_str());
  return id;
}

std::string AnalyticsManagerV2::GetAdvertisingIdentifier() {
  jniManager::getSingleton()->getAdvId();
  const std::string id = store::get(key::androidAdvId, "");
  logf("AdvId:%s", discreet(id).c_str());
  return id;
}

std::string AnalyticsManagerV2::GetLanguageAndLocale() {
  std::string locale = jniManager::getSingleton()->getLanguageAndLocale();
  SharedGameData::replaceString(locale, "-", "_");
  return locale;
}

int AnalyticsManagerV2::getDeviceType() {
  const auto [w, h] = view::pixels();
  // Longer side over shorter, so turning the device changes nothing: 2048 by 1536 gives 1.33 and
  // counts as a tablet, 1920 by 1080 gives 1.78 and does not. The 1.0f prevents a division by
  // zero.
  const float ratio = std::max(w, h) / std::max(std::min(w, h), 1.0f);
  logf("SCREEN %f %f %f", w, h, ratio);
  return ratio < 1.5f;
}

int AnalyticsManagerV2::getDaysFromInstall() {
  const int days = SharedGameData::daysSince(store::get(key::installYear, 0), store::get(key::installMonth, 0),
                                             store::get(key::installDay, 0));
  return std::max(days, -1);
}
