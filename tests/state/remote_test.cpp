#include <algorithm>
#include <chrono>
#include <thread>

#include "stage/http.h"
#include "stage/log.h"
#include "state/configurations.h"
#include "tests/server/server.h"
#include "tests/state/player.h"

using namespace stage;

namespace {

const std::string noTag = "Mon, 16 Nov 2015 12:26:25 GMT";

struct Remote : Player {
  std::map<std::string, test::Reply> replies;  // by the last part of the path
  test::Server server{
      [this](const test::Received& request) { return replies[request.path.substr(request.path.rfind('/') + 1)]; }};

  Remote() { remoteHosts.content = remoteHosts.time = server.url("").substr(std::string("https://").size()); }
  ~Remote() { remoteHosts = {}; }

  Configurations& settings() { return *Configurations::getSingleton(); }
  bool logged(const char* text) {
    return std::ranges::any_of(folder.log, [=](auto& line) { return line.find(text) != std::string::npos; });
  }
  void waitFor(const std::function<bool()>& done) {
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!done() && std::chrono::steady_clock::now() < end) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      runTasks();
    }
    EXPECT_TRUE(done());
  }

  // Starts the game anew and waits for both documents. The tag with which the settings were asked for.
  std::string ask(const test::Reply& reply) {
    replies["rngtfocand.json"] = reply;
    restart();
    http::trust(server.certificate());
    folder.log.clear();
    size_t before = server.requests().size();
    settings();
    waitFor([&] {
      return (logged("CM.Err: Failed") || logged("CM.Err: not a doc") || logged("CM.Success: JSON")) &&
             (logged("CM.Err: Lvl") || logged("CM.Success: Lvl"));
    });
    auto requests = server.requests();
    auto asked = std::find_if(requests.begin() + before, requests.end(),
                              [](auto& request) { return request.path.ends_with("json/rngtfocand.json"); });
    for (auto& header : asked->headers) {
      if (header.starts_with("If-None-Match:")) return header.substr(14);
    }
    return "";
  }
};

TEST_F(Remote, TheLastGoodDocumentSurvivesEveryAnswer) {
  auto settingsAre = [](const char* values, const char* tag) {
    return test::Reply{200, std::string("{\"config\": ") + values + "}", {std::string("Etag: ") + tag}};
  };
  struct {
    test::Reply reply;
    std::string tagSent, price;
  } steps[] = {
      {{.sent = test::Reply::none}, noTag, "25"},
      {settingsAre("{\"str_pr\": \"30\"}", "one"), noTag, "30"},
      {{304}, "one", "30"},
      {{500, "{\"config\": {}}", {"Etag: wrong"}}, "one", "30"},
      {{200, "{\"config\": {}}", {"Etag: wrong"}, test::Reply::half}, "one", "30"},
      {{.sent = test::Reply::none}, "one", "30"},
      {{200, "<html>", {"Etag: wrong"}}, "one", "30"},
      {{200, "{\"config\": 5}", {"Etag: wrong"}}, "one", "30"},
      {settingsAre("{\"bomb_pr\": \"9\"}", "two"), "one", "25"},
      {{200, "{\"config\": {}}", {"ETag: other letters"}}, "two", "25"},
      {{304}, noTag, "25"},
  };
  for (int i = 0; auto& step : steps) {
    SCOPED_TRACE(i++);
    EXPECT_EQ(ask(step.reply), step.tagSent);
    EXPECT_EQ(settings().getValueFromJSON(CONF_STRIPE_PRICE), step.price);
  }
}

TEST_F(Remote, ATagWithoutItsDocumentIsNotSent) {
  test::Reply reply{200, "{\"config\": {}}", {"Etag: one"}};
  ask(reply);
  files::write(folder / "rngtfocand.json", "{\"config\": {");
  EXPECT_EQ(ask(reply), noTag);
  files::remove(folder / "rngtfocand.json");
  EXPECT_EQ(ask(reply), noTag);
}

TEST_F(Remote, TellsTheTime) {
  replies[""] = {200, "1767225700"};
  SharedGameData::timeOfAppOpening = 1;
  http::trust(server.certificate());
  settings().httpRequestUnixTime();
  waitFor([&] { return logged("CM.Success: Time"); });
  EXPECT_EQ(SharedGameData::timeOfAppOpening, 1767225700);
}

struct Documents : Player {
  Configurations& settings() { return *Configurations::getSingleton(); }
  std::string write(const std::string& text) {
    files::write(folder / "handed over.json", text);
    return folder / "handed over.json";
  }
};

TEST_F(Documents, HoldAVariantForEachCategory) {
  EXPECT_EQ(store::get(key::testCategory, -1), -1);
  settings();
  EXPECT_EQ(store::get(key::testCategory, -1), 94);  // "abc"
  std::pair<const char*, const char*> cases[] = {
      {"\"30\"", "30"},
      {"[\"3_1_1\", \"4_1_2\"]", "3_1_1$4_1_2"},
      {"[[\"25\"], [\"30\", \"31\"], [\"20\"]]", "30$31"},
      {"[[\"25\"], 7, [\"20\"]]", "25"},
      {"[[\"30\"], [], [\"20\"]]", "25"},
      {"[\"\", \"3\"]", "$3"},
      {"[]", "25"},
      {"5", "25"},
      {"null", "25"},
  };
  for (auto [value, read] : cases) {
    settings().getConfigurationsJSON(write(std::string("{\"config\": {\"str_pr\": ") + value + "}}"));
    EXPECT_EQ(settings().getValueFromJSON(CONF_STRIPE_PRICE), read) << value;
  }
  settings().getConfigurationsJSON(write(std::string(1000000, '[')));
  EXPECT_EQ(settings().getValueFromJSON(configurationKeysIndex(38)), "");
  EXPECT_EQ(settings().intValue(CONF_NOTIFICATION_LEVEL), 5);
}

TEST_F(Documents, HoldPatchesOfLevels) {
  above.levels[1] = "init 8 8 4\nstar1 800";
  start();
  settings().getLevelPatchesJSON(write(R"({"lvlpatch": {
      "patch0x1_3": [["star1 700"], ["star1 900", "goal gold ~2"]],
      "patch1X2_4": [["star1 1"]], "patch0X-3_4": [["star1 1"]], "patch0X4_4": [], "patch0X6_4": [5], "odd": [["a"]]}})"));
  EXPECT_EQ(game().levelPatchVersions, (std::map<int, int>{{0, 0}, {1, 3}, {2, 4}}));
  EXPECT_EQ(store::get(key::LevelSinglePatch, 0), 3);
  game().setCongigurationValues();
  game().setcurrentLevel(1);
  EXPECT_EQ(game().levelPatchTables[0][1].first, "3_94_2_0");
  EXPECT_EQ(game().levelMetaLines, (std::vector<std::string>{"meta init 8 8 4", "meta star1 700"}));
  EXPECT_FALSE(game().levelPatchTables[0].contains(2));

  std::string version = "{\"lvlpatch\": ";
  settings().getLevelPatchesJSON(write(version));
  EXPECT_EQ(game().levelPatchVersions.size(), 3u);
}

}  // namespace
