// Asks for the two documents and the time, keeps the last good copy of each document, and reads the settings from
// theirs.
#include "state/remote_documents.h"

#include <functional>
#include <optional>

#include "core/discreet.h"
#include "core/words.h"
#include "stage/files.h"
#include "stage/http.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/above.h"
#include "state/configurations.h"
#include "state/keys.h"
#include "state/shared_game_data.h"

using namespace stage;

// Can be changed while running. An empty host switches off the requests that go to it.
RemoteHosts remoteHosts = {CONTENT_HOST, TIME_HOST};

namespace {

// What sets the two documents apart, so that tagToSend, keep and download can serve both. The file
// name is used on the disk and in the address alike.
struct RemoteDocument {
  const char* file;
  const char* member;  // of the document's root; also what the request says it is for
  const char* tag;     // the stored key of what the server calls the copy that we have
  const char* agentLog;
  const char* logName;
  int successLogs;

  std::string path() const { return files::writable() + file; }
  // Parses the whole text just to test it. Run on a download before it replaces the copy, and on
  // the copy before its tag is sent.
  bool isOne(std::string_view text) const {
    rapidjson::Document document;
    return parseDocument(document, text, member);
  }
};

constexpr RemoteDocument settingsDocument = {.file = "rngtfocand.json",
                                             .member = "config",
                                             .tag = key::configurationTag,
                                             .agentLog = "CM.Agent: ",
                                             .logName = "",
                                             .successLogs = 2};
constexpr RemoteDocument patchesDocument = {.file = "rlvlptcand.json",
                                            .member = "lvlpatch",
                                            .tag = key::patchesTag,
                                            .agentLog = "CM-LVL.Agent: ",
                                            .logName = "Lvl Patches ",
                                            .successLogs = 1};

// The tag is worth nothing without the document: the server would confirm for ever what is not there.
std::string tagToSend(const RemoteDocument& document) {
  std::string tag = store::get(document.tag, "");
  auto copy = tag.empty() ? std::nullopt : files::read(document.path());
  // The stored tag goes out only if the copy can be read and still parses with its member.
  // Otherwise a fixed text takes its place.
  return copy && document.isOne(*copy) ? tag : "Mon, 16 Nov 2015 12:26:25 GMT";
}

// Takes the value of the first matching header line, with its quotation marks: Etag: "a1" gives
// "a1" in quotes. Without such a line the result is empty, and tagToSend then treats the copy as
// having no tag.
std::string tagOf(const Response& response) {
  for (std::string& line : splitWords(response.headers, "\n")) {
    if (!line.starts_with("Etag")) continue;
    // Header lines end in a carriage return and a line feed; the split removed only the latter,
    // and the rest would become part of the tag.
    if (line.ends_with('\r')) line.pop_back();
    auto pieces = splitWords(line, ": ");
    return pieces.size() > 1 ? pieces[1] : "";
  }
  return "";
}

void keep(const RemoteDocument& document, const Response& response) {
  // This branch also takes 304, the usual answer when the tag still matches. File and tag both
  // stay as they were.
  if (response.code != 200) {
    logf("CM.Err: %sFailed to download: %s-CURLCode:%d", document.logName, response.url.c_str(), response.code);
    logf("CM.Err: %s%s", document.logName, response.error.c_str());
  } else if (!document.isOne(response.body)) {
    logf("CM.Err: %snot a document, the last one stays: %s", document.logName, response.url.c_str());
  } else if (files::write(document.path(), response.body)) {
    // The tag follows the file. If the program stops between the two, the old tag merely causes
    // another download, whereas a new tag beside an old file would keep the old content in use.
    store::set(document.tag, tagOf(response));
    store::flush();
    for (int i = 0; i < document.successLogs; ++i) logf("CM.Success: %sJSON File Downloaded!", document.logName);
    log(response.body);
  }
}

// Without a host nothing is sent and completed is not called, so the stored copy is not read
// through this path.
void download(const RemoteDocument& document, std::function<void(const Response&)> completed) {
  if (remoteHosts.content.empty()) return;
  const std::string agent =
      userAgent(Configurations::getSingleton()->decodedUserId.get(), document.member, document.agentLog);
  http::send({.url = "https://" + remoteHosts.content + "/glimmer-trove1/json/" + document.file,
              .headers = {agent, "If-None-Match:" + tagToSend(document)}},
             std::move(completed));
}

// Joins the strings with '$' and passes over other kinds: ["a", "b"] gives "a$b". A list without
// strings gives no value, which differs from [""], whose value is an empty string.
std::optional<std::string> joined(const rapidjson::Value& texts) {
  std::optional<std::string> all;
  for (const auto& text : texts.GetArray()) {
    if (!text.IsString()) continue;
    all = all ? *all + '$' : "";
    all->append(text.GetString(), text.GetStringLength());
  }
  return all;
}

// Accepts three forms: a string, a list of strings that is the same for everyone, and a list of
// lists with one per test group. For a player of variant 1, [["a"], ["b", "c"]] gives "b$c".
// Numbers, booleans and objects give no value.
std::optional<std::string> settingValue(const rapidjson::Value& value) {
  if (value.IsString()) return std::string(value.GetString(), value.GetStringLength());
  if (!value.IsArray() || value.Empty()) return {};
  if (value[0].IsString()) return joined(value);
  const auto& variant = value[playersVariant(value.Size())];
  if (!value[0].IsArray() || !variant.IsArray()) return {};
  return joined(variant);
}

}  // namespace

// Builds the header line twice: the log gets the shortened or masked id from discreet, the caller
// gets the full one. The result already begins with the header's name, so it goes into the list of
// headers as it is.
std::string userAgent(const std::string& playerId, const char* purpose, const char* logTitle) {
  const std::string version = above::getGameVersion() + "-" + above::getBuildVersion();
  const auto line = [&](const std::string& id) {
    std::string text = "User-Agent: GlimmerTrove/" + version +
                       " (platform:Android;id:" + (playerId.empty() ? "not_yet_set" : id) + ";type:" + purpose + ")";
    std::erase_if(text, [](char letter) { return letter == '\r' || letter == '\n'; });  // would begin another header
    return text;
  };
  log(logTitle + line(discreet(playerId)));
  return line(playerId);
}

// The result points into the document, which the caller must keep for as long as it uses the
// result. Null stands for text that does not parse, a root that is no object, and a member that is
// absent or no object.
const rapidjson::Value* parseDocument(rapidjson::Document& document, std::string_view text, const char* member) {
  // Without recursion: the depth of a document from outside has no limit.
  document.Parse<rapidjson::kParseIterativeFlag>(text.data(), text.size());
  if (document.HasParseError() || !document.IsObject()) return nullptr;
  auto found = document.FindMember(member);
  return found != document.MemberEnd() && found->value.IsObject() ? &found->value : nullptr;
}

// Spreads the test groups over the variants by remainder: category 5 of 3 variants gives 2.
// Categories below 1, and players without one, get the first. The number of variants must not be
// 0.
size_t playersVariant(size_t variants) {
  int category = store::get(key::testCategory, -1);
  return category < 1 ? 0 : category % variants;
}

void Configurations::downloadJSONFile() {
  // The answer comes later and uses this object, which therefore has to outlive the request.
  download(settingsDocument, [this](const Response& response) { onJSONHttpRequestCompleted(response); });
}

void Configurations::downloadLvlPatchesJSONFile() {
  download(patchesDocument, [this](const Response& response) { onLvlHttpRequestCompleted(response); });
}

void Configurations::onJSONHttpRequestCompleted(const Response& response) {
  keep(settingsDocument, response);
  // Runs after a failed download too, so the last good copy is what then supplies the settings.
  readStoredSettings();
}

void Configurations::onLvlHttpRequestCompleted(const Response& response) {
  keep(patchesDocument, response);
  readStoredLevelPatches();
}

void Configurations::readStoredSettings() { getConfigurationsJSON(settingsDocument.path()); }
// Off the stage thread this only queues the patches; they are not yet in levelPatchTexts when it
// returns.
void Configurations::readStoredLevelPatches() { getLevelPatchesJSON(patchesDocument.path()); }

void Configurations::getConfigurationsJSON(const std::string& path) {
  auto text = files::read(path);
  if (!text) return log("JSON Can't open JSON file");
  rapidjson::Document document;
  const auto* config = parseDocument(document, *text, "config");
  if (!config) return;

  // The new values are gathered apart and moved in at the end, so the lock is held only briefly
  // and readers under it do not see a half-filled set. The set is replaced as a whole: a setting
  // that the new document lacks is gone, while a document that fails to parse changes nothing.
  std::map<std::string, std::string> values;
  for (const auto& [name, value] : config->GetObject()) {
    if (auto text = settingValue(value)) values[name.GetString()] = *text;
  }
  std::lock_guard lock(guard);
  downloadedValues = std::move(values);
}

void Configurations::httpRequestUnixTime() {
  if (remoteHosts.time.empty()) return;
  http::send({.url = "https://" + remoteHosts.time + "/"},
             [this](const Response& response) { onTimeHttpRequestCompleted(response); });
}

void Configurations::onTimeHttpRequestCompleted(const Response& response) {
  // A failed request leaves the earlier time and tick count as they were.
  if (response.code != 200) return logf("CM.Err: %s", response.error.c_str());
  SharedGameData::timeOfAppOpening = toLong(response.body);
  // Taken right after the server's time, so that the two values describe the same moment. They
  // have to be changed together.
  SharedGameData::cpuTicksOnStart = SharedGameData::getCurrentCpuCycles();
  log("CM.Success: Time Downloaded!");
  log(response.body);
}
