// Analytics events, and what is known of the installation. May be called from any thread.
//   AnalyticsManagerV2::getSingleton()->sendEvent("Rate", {{"Level", std::to_string(level)}, {"Choice", "Yes"}});
#pragma once

#include <concepts>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "core/singleton.h"

class AnalyticsManagerV2 : public Singleton<AnalyticsManagerV2> {
 public:
  using Parameters = std::vector<std::pair<const char*, std::string>>;

  bool init();  // notes the date on the first run

  // "Level" is rewritten in event and side levels, "Times_Played" in event levels.
  void sendEvent(const std::string& name, const Parameters& parameters);
  // The same with names and values in turn, up to the first that is null.
  void sendEvent(const char* name, std::convertible_to<const char*> auto... namesAndValues) {
    sendPairs(name, {namesAndValues...});
  }

  std::string GetDeviceId();
  std::string GetAdvertisingIdentifier();  // empty until the Java side has stored one
  std::string GetLanguageAndLocale();      // "en_US"
  int getDeviceType();                     // 1 for a screen of a tablet's shape, else 0
  int getDaysFromInstall();                // -1 when the device's date lies before it
  std::string GetAppStoreLocale() { return ""; }
  void setUserID() {}
  void convertToJsonFormat() {}

  std::string inviteSource, connectSource, storePlacement;  // where the player came from; no event reports them

 private:
  void sendPairs(const char* name, std::initializer_list<const char*> namesAndValues);
};
