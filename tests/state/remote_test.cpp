/*
 * Checks how the game fetches its settings and level patches, keeps the last good copy on disk and
 * reads values from it. With a server, a test sets a reply, starts the game anew and looks at the
 * tag it sent and the price it then reads. Without one, a test writes a document and hands it
 * over, or leaves it for the next start to find. Saved files and tags carry over from step to
 * step, so the order within a test matters.
 */
#include "platform/tickets.h"
#include "tests/state/outside.h"

using namespace stage;

namespace {

// Goes out in place of a tag when no usable one is stored.
const std::string noTag = "Mon, 16 Nov 2015 12:26:25 GMT";

Configurations& settings() { return *Configurations::getSingleton(); }

struct Remote : GameWithServer {
  // Starts the game anew and waits for both documents. The tag with which the settings were asked for.
  std::string ask(const test::Reply& reply) {
    replies["rngtfocand.json"] = reply;
    // The server's list still holds the requests of earlier downloads; searching behind them finds
    // the one that this download sent.
    size_t before = server.requests().size();
    download();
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
  // The tag in a row shows what the rows before it left behind: "one" outlives the 304, the 500,
  // the half body and the unreadable documents, and "wrong" is never sent.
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
  // A good document replaces the earlier one as a whole: "two" lacks str_pr, so the price falls
  // from 30 back to the default 25. The reply with "ETag" instead of "Etag" leaves no tag, and the
  // next request carries noTag.
  for (int i = 0; auto& step : steps) {
    SCOPED_TRACE(i++);
    EXPECT_EQ(ask(step.reply), step.tagSent);
    EXPECT_EQ(settings().getValueFromJSON(CONF_STRIPE_PRICE), step.price);
  }
}

TEST_F(Remote, ATagWithoutItsDocumentIsNotSent) {
  test::Reply reply{200, "{\"config\": {}}", {"Etag: one"}};
  ask(reply);
  // The document now breaks off in the middle. Sending "one" could bring a 304, which has no body,
  // and the game would have no settings to read.
  files::write(inFolder("rngtfocand.json"), "{\"config\": {");
  EXPECT_EQ(ask(reply), noTag);
  files::remove(inFolder("rngtfocand.json"));
  EXPECT_EQ(ask(reply), noTag);
}

TEST_F(Remote, TellsTheTime) {
  replies[""] = {200, "1767225700"};
  SharedGameData::timeOfAppOpening = 1;
  http::trust(server.certificate());
  settings().httpRequestUnixTime();
  // The answer comes in later, so the time may be read only after this log line.
  awaitLog({"CM.Success: Time"});
  EXPECT_EQ(SharedGameData::timeOfAppOpening, 1767225700);
}

struct Documents : Game {
  std::string write(const std::string& text) {
    files::write(inFolder("handed over.json"), text);
    return inFolder("handed over.json");
  }
};

TEST_F(Documents, HoldAVariantForEachCategory) {
  above::social().user_fb_current_state = 2;
  above::social().defaultuserid = "abc";
  EXPECT_EQ(store::get(key::testCategory, -1), -1);
  // This first call writes the category, so nothing before it may touch the settings.
  settings();
  EXPECT_EQ(store::get(key::testCategory, -1), 94);
  // Of three lists, category 94 takes the middle one. If that is empty or no list, the default 25
  // is read and not the first list, as the row that begins with "30" shows.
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
  // A parser that calls itself for each bracket without a limit would run out of stack here.
  settings().getConfigurationsJSON(write(std::string(1000000, '[')));
  EXPECT_EQ(settings().getValueFromJSON(configurationKeysIndex(38)), "");
  EXPECT_EQ(settings().intValue(CONF_NOTIFICATION_LEVEL), 5);
}

TEST_F(Documents, OfTheLastStartHoldUntilTheServerAnswers) {
  // Nothing in this test hands the documents over, so they must lie in the folder before the game
  // starts.
  files::write(inFolder("rngtfocand.json"), R"({"config": {"portal_secs": "200000"}})");
  files::write(inFolder("rlvlptcand.json"), R"({"lvlpatch": {"patch0x1_3": [["star1 700"]]}})");
  store::set(key::portalUnDate, std::to_string(game_clock::now() + 150000));
  start();
  EXPECT_EQ(TicketManager::getSingleton()->getPortalSecondsLeft(), 150000);
  game().setCongigurationValues();
  game().setcurrentLevel(1);
  EXPECT_EQ(game().starScores[0], 700);
}

TEST_F(Documents, HoldPatchesOfLevels) {
  store::set(key::testCategory, 94);
  start();
  settings().getLevelPatchesJSON(write(R"({"lvlpatch": {
      "patch0x1_3": [["star1 700"], ["star1 900", "goal gold ~2"]],
      "patch1X2_4": [["star1 1"]], "patch0X-3_4": [["star1 1"]], "patch0X4_4": [], "patch0X6_4": [5], "odd": [["a"]]}})"));
  // "patch0x1_3" gives table 0, level 1 and version 3, with the x in either case. The negative
  // level, the empty list, the list with a bare number and the odd name add nothing.
  EXPECT_EQ(game().levelPatchVersions, (std::map<int, int>{{0, 0}, {1, 3}, {2, 4}}));
  EXPECT_EQ(store::get(key::LevelSinglePatch, 0), 3);
  game().setCongigurationValues();
  game().setcurrentLevel(1);
  // Version 3, category 94, two variants; the first variant applies, hence 700 and not 900 below.
  EXPECT_EQ(game().levelPatchTables[0][1].first, "3_94_2_0");
  EXPECT_EQ(game().starScores[0], 700);
  EXPECT_FALSE(game().levelPatchTables[0].contains(2));

  std::string version = "{\"lvlpatch\": ";
  // Text that breaks off leaves the versions read before as they were.
  settings().getLevelPatchesJSON(write(version));
  EXPECT_EQ(game().levelPatchVersions.size(), 3u);
}

}  // namespace
