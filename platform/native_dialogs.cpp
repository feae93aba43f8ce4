// The platform's own dialogs, versions and the player's id, the server's date, and small questions to texts and scores.
#include <algorithm>

#include "core/discreet.h"
#include "core/text_ids.h"
#include "core/words.h"
#include "economy/above.h"
#include "economy/popup_id.h"
#include "platform/above.h"
#include "platform/java.h"
#include "platform/sync_interface.h"
#include "stage/files.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/configurations.h"
#include "state/database.h"
#include "state/keys.h"

using namespace stage;

namespace {

// A negative index lies behind the end, as one that is too large does.
int within(const std::vector<int>& scores, int index) { return int(std::min(size_t(index), scores.size())); }

// Returns `to` when no score in the range is 0. The range must lie within the scores, with `from`
// not above `to`.
int firstUnplayed(const std::vector<int>& scores, int from, int to) {
  return int(std::find(scores.begin() + from, scores.begin() + to, 0) - scores.begin());
}

// "Sat, 26 Dec 2026 11:00:00 GMT" gives "26-Dec-2026-11:00:00-GMT"; nothing for what is too short to be a date.
std::string withDashes(const std::string& httpDate) {
  // Two spaces are the least for a weekday and something of a date behind it: "Sat, 26" has one
  // and gives nothing. The check also guarantees that find meets a space below.
  if (std::ranges::count(httpDate, ' ') < 2) return "";
  std::string date = httpDate.substr(httpDate.find(' ') + 1);
  std::ranges::replace(date, ' ', '-');
  return date;
}

}  // namespace

// Returns without the player's choice. The Java method must take three texts and a list, in this
// order.
void SyncInterface::showNativePopup(const std::string& title, const std::string& message, const std::string& tag,
                                    const std::vector<std::string>& buttons) {
  java::call(java::activity, "showNativeAlertPopup", {title, message, tag, buttons});
}

void SyncInterface::showIDPopup() {
  const std::string id = user_fb_current_state != 0 ? defaultuserid : userDecodedID;
  showNativePopup("", id, "Copy", {above::localisedText(text::close), above::localisedText(text::copy)});
}

void SyncInterface::showUpdateNativePopup() {
  auto& settings = *Configurations::getSingleton();
  // Only builds below the configured number are forced: 119 against 120 is, 120 itself is not.
  const bool forced = toInt(getBuildVersion()) < settings.intValue(CONF_FORCED_UPDATE);
  const std::string message = settings.getValueFromJSON(forced ? CONF_UPDATE_TEXT_FORCED : CONF_UPDATE_TEXT);
  java::call(java::activity, "showUpdateNativePopup",
             {settings.getValueFromJSON(CONF_UPDATE_TITLE), message, int(forced)});
}

void SyncInterface::showUpdatedProgressPopup(bool variant) {
  // The posted function carries no variant, so it has to be set before the popup is shown.
  above::setFbMultipleVariant(variant);
  post([] { above::ShowPopUp(FB_MULTIPLE); });
}

std::string SyncInterface::getGameVersion() {
  const auto [version, outcome] = java::ask<std::string>(java::activity, "getAppVersion");
  // The outcome is checked because a failed call leaves an empty text, and callers get "0" in its
  // place.
  return outcome == java::done ? version : "0";
}

// A failed call leaves the number at 0, so the text is then "0" and still converts back to a
// number.
std::string SyncInterface::getBuildVersion() {
  return std::to_string(java::ask<int>(java::activity, "getAppBuildVersion").value);
}

// Asks the Java side at each call and leaves userDecodedID alone; storing the answer is up to the
// caller. The log gets the id in its discreet form.
std::string SyncInterface::generateUserDecodedID() {
  const std::string id = java::ask<std::string>(java::activity, "getUserID").value;
  logf("Android - UserDecodedID: %s", discreet(id).c_str());
  return id;
}

void SyncInterface::sendMail(const std::string&) {
  // A list even for a single address, because the signature is made from the argument types and
  // the Java method takes a list here.
  const std::vector<std::string> recipients = {above::localisedText(text::supportAddress)};
  java::call(java::newMailDelegate, "sendSupportEmail",
             {recipients, above::localisedText(text::supportSubject), above::localisedText(text::supportBody)});
}

// The answer is true whatever becomes of the link, so it tells nothing about success.
bool SyncInterface::openURLLink(const std::string& link) {
  files::openLink(link);
  return true;
}

void SyncInterface::getServerTime() {
  // Without a host there is no address to ask, and serverDate keeps its value.
  if (remoteHosts.content.empty()) return;
  const std::string agent = userAgent(userDecodedID, "Daily Reward", "DailyReward.Agent: ");
  http::send({.url = "https://" + remoteHosts.content + "/glimmer-trove1/json/dlyrwrd.json", .headers = {agent}},
             [](const Response& response) { getSingleton()->onHttpRequestCompleted(response); });
}

void SyncInterface::onHttpRequestCompleted(const Response& response) {
  // The saved date goes in first, so a failed request or a reply without a usable date still
  // leaves something to read: the saved one, or "0-0-0000".
  serverDate = store::get(key::savedServerTime, "");
  if (serverDate.empty()) serverDate = "0-0-0000";
  if (response.code != 200) {
    logf("DailyRewards.Err: Failed to download: %s-CURLCode:%d", response.url.c_str(), response.code);
    return logf("DailyRewards.Err: %s", response.error.c_str());
  }
  // The content of the reply does not matter, only its Date header. An empty result, from a
  // missing header or a date that is too short, leaves the saved date in place.
  const std::string date = withDashes(getValueFromVectorBasedOnPrefix(splitWords(response.headers, "\n"), "Date"));
  if (!date.empty()) serverDate = date;
  log("DailyRewards.Success:!");
  log(response.headers);
}

std::vector<std::string> SyncInterface::splitStringToVector(const std::string& text, const std::string& delimiter) {
  return splitWords(text, delimiter);
}

std::string SyncInterface::getValueFromVectorBasedOnPrefix(const std::vector<std::string>& lines,
                                                           const std::string& prefix) {
  const auto line = std::ranges::find_if(lines, [&](const std::string& one) { return one.starts_with(prefix); });
  if (line == lines.end()) return "";
  const auto pieces = splitWords(*line, ": ");
  // A line without the separator has no second piece and reads as empty, just like a missing line.
  return pieces.size() > 1 ? pieces[1] : "";
}

// A score of 0 stands for a level not yet completed: {3, 0, 5} gives 3 - 1 = 2.
int SyncInterface::getCompletedLevelsCount() {
  const std::vector<int> scores = DatabaseHelper::getSingleton()->GetScoresFromDb();
  return int(scores.size() - std::ranges::count(scores, 0));
}

// Counts the unbroken run of completed levels from `from` on, not all in the range: {5, 7, 0, 9}
// from 0 to 4 gives 2. An empty or reversed range gives 0.
int SyncInterface::findCompletedLevels(const std::vector<int>& scores, int from, int to) {
  const int start = within(scores, from), end = within(scores, to);
  return start < end ? firstUnplayed(scores, start, end) - start : 0;
}

// Gives the first level with a zero score, counted from one: {5, 0, 3} from 0 to 3 finds index 1
// and returns 2. Without a zero it is `to` + 1, with `to` as passed and not cut to the size: {5,
// 7} from 0 to 10 gives 11. An empty range gives -1.
int SyncInterface::findSecondLevelWithZeroScore(const std::vector<int>& scores, int from, int to) {
  const int start = within(scores, from), end = within(scores, to);
  if (start >= end) return -1;
  const int index = firstUnplayed(scores, start, end);
  return (index < end ? index : to) + 1;
}
