/*
 * Lets a launched game send its analytics reports to an HTTPS service inside the test and checks
 * their path, fields, signature and JSON. The service records each request, next() takes them in
 * the order of arrival, and told() picks an event by name and keeps the others for later. Further
 * tests switch off the network or let the service answer with errors, and watch the count of
 * stored reports. The last two need no service and check the days since installation and the type
 * of device.
 */
#include "platform/analytics.h"

#include <gmock/gmock.h>
#include <rapidjson/document.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "board/scene/game_scene.h"
#include "core/words.h"
#include "economy/inventory.h"
#include "economy/parallel_events.h"
#include "platform/telvo.h"
#include "state/clock.h"
#include "state/keys.h"
#include "state/shared_game_data.h"
#include "tests/game.h"
#include "tests/platform/digest.h"
#include "tests/server/server.h"

using namespace stage;
using namespace testing;

namespace {

const std::string secret = "00112233445566778899aabbccddeeff00112233";

struct Report {
  std::string path, query, body;
  std::map<std::string, std::string> fields;
  bool wellSigned;
};

std::string formDecoded(const std::string& text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] != '%') {
      plain += text[i] == '+' ? ' ' : text[i];
      continue;
    }
    plain += char(std::strtol(text.substr(i + 1, 2).c_str(), nullptr, 16));
    i += 2;
  }
  return plain;
}

Report readReport(const test::Received& request) {
  const size_t mark = request.path.find('?');
  // Without a question mark, npos + 1 wraps to 0 and the query becomes the whole path, which does
  // not start with auth=, so such a request counts as unsigned.
  Report report{request.path.substr(1, mark - 1), request.path.substr(mark + 1), request.body, {}, false};
  std::string values;
  for (const std::string& field : splitWords(request.body, "&")) {
    const size_t sign = field.find('=');
    // The signature covers the decoded values in the order of the body, so they are joined here
    // and not from the map, which sorts by name.
    values += report.fields[field.substr(0, sign)] = formDecoded(field.substr(sign + 1));
  }
  report.wellSigned =
      request.method == "POST" && report.query.starts_with("auth=" + digestOf(secret + values + secret));
  return report;
}

// A game that has been launched and reports to a service on this machine from now on.
struct Analytics : GameWithJava {
  // Read anew for each request, so a test can change the answer midway. It is declared before the
  // service, whose handler uses it, and is therefore destroyed after it.
  std::atomic<int> status = 200;
  test::Server service{[this](const test::Received&) { return test::Reply{.code = status}; }};
  size_t seen = 0;
  std::vector<std::string> untold;

  void SetUp() override {
    becomePlayer(12);
    launch();
    http::trust(service.certificate());
    // Set after the launch, so that the launch itself reports nothing here and the first request
    // is the test's own.
    analyticsService = {service.url("/"), "7c3e9a1f", secret};
  }
  // The settings are global and would otherwise carry the address of a stopped service into the
  // next test.
  ~Analytics() override { analyticsService = {}; }

  // Only answers are handled meanwhile, so that the game has nothing of its own to report.
  static bool eventually(const std::function<bool()>& done) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!done() && std::chrono::steady_clock::now() < end) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      runTasks();
    }
    // The condition is asked once more after it held, so it has to stay true when asked twice. A
    // condition that takes something away, such as log lines, must gather it outside itself.
    return done();
  }

  Report next() {
    if (!eventually([&] { return service.requests().size() > seen; })) throw std::runtime_error("no report came");
    const Report report = readReport(service.requests()[seen++]);
    EXPECT_TRUE(report.wellSigned) << report.body;
    return report;
  }

  std::string nextEvent() { return next().fields["event_json"]; }

  // The parameters of the next event of this name, as "name=value ...". Reports that are under way together arrive in
  // any order, so those of other names are kept.
  std::string told(const char* name) {
    rapidjson::Document json;
    for (size_t i = 0;; ++i) {
      if (i == untold.size()) untold.push_back(nextEvent());
      if (json.Parse(untold[i].c_str()).HasParseError() || !json.HasMember(name)) continue;
      untold.erase(untold.begin() + i);
      break;
    }
    std::string line;
    for (auto& [parameter, value] : json[name]["parameters"].GetObject())
      line += std::string(parameter.GetString()) + "=" + value.GetString() + " ";
    return line;
  }

  static int waiting() { return store::get(key::storedRequests, 0); }
  static AnalyticsManagerV2& events() { return *AnalyticsManagerV2::getSingleton(); }
};

}  // namespace

TEST_F(Analytics, EveryReportHasItsPathAndFieldsAndIsSigned) {
  const std::string ids = "advertising_id=adverts-0815&device_id=device-0007",
                    game = "&platform=android&token=7c3e9a1f";
  // The fields are sorted by name. An ampersand, percent or plus inside a value is escaped, while
  // the space in "a b" and the equals signs of the attribution stay. The receipt is escaped more
  // strictly: its equals sign becomes %3D and the two bytes of é become %C3%A9.
  const struct {
    std::function<void()> send;
    std::string path, body;
  } reports[] = {
      {Telvo::reportAppStarted, "save_player.php", ids + "&locale=en_US" + game + "&version=1.0.2"},
      {Telvo::sessionStarted, "session_started.php", ids + game},
      {Telvo::sessionEnded, "session_ended.php", ids + game},
      {[] { Telvo::logAppEvent("a b"); }, "log_event.php", ids + "&event_name=a b" + game},
      {[] { Telvo::saveAttribution("x=1&y=2%+"); }, "attribute_user.php",
       "advertising_id=adverts-0815&attribution=x=1%26y=2%25%2B&device_id=device-0007" + game},
      {[&] { callExport("AppActivity.logPurchaseTelvo gems01 0.99 USD order-1 {a+b/c=é~}"); }, "log_purchase.php",
       "advertising_id=adverts-0815&currency=USD&device_id=device-0007&item=gems01&platform=android&price=0.99"
       "&receipt=%7Ba%2Bb%2Fc%3D%C3%A9~%7D&token=7c3e9a1f&transaction_id=order-1"},
  };
  for (const auto& wanted : reports) {
    wanted.send();
    const Report report = next();
    EXPECT_EQ(report.path, wanted.path);
    EXPECT_EQ(report.body, wanted.body);
  }
}

TEST_F(Analytics, EventsBecomeJson) {
  events().sendEvent("New_Install");
  EXPECT_EQ(nextEvent(), R"({ "New_Install":{"parameters":{"Build_Number":"102"}}})");
  // A null value ends the list, so Cut and Lost are not sent. Objects_pos goes to the datastore,
  // where the name may repeat, and Build_Number follows the parameters that were given.
  events().sendEvent("E", "Objects_pos", "1", "Level", "7", "Objects_pos", "2", "Cut", nullptr, "Lost", "x");
  EXPECT_EQ(nextEvent(), R"({ "E":{"parameters":{"Level":"7","Build_Number":"102"},)"
                         R"("datastore":{"Objects_pos":"1","Objects_pos":"2"}}})");
}

TEST_F(Analytics, EventAndSideLevelsAreNumberedForTheService) {
  auto& game = *SharedGameData::getSingleton();
  game.an_totalFailsLevelParallel = 4;
  game.currentLevel = 101002;
  // The level given is replaced: event level 101002 is told as 30012, and the 9 stays. With the
  // side level switched on it is 23001, and Times_Played comes from the counter set above, 4.
  events().sendEvent("E", {{"Level", "1"}, {"Times_Played", "9"}});
  EXPECT_THAT(nextEvent(), HasSubstr(R"("Level":"30012","Times_Played":"9")"));
  ParallelManager::getSingleton()->setIsParallel(true);
  events().sendEvent("E", {{"Level", "1"}, {"Times_Played", "9"}});
  EXPECT_THAT(nextEvent(), HasSubstr(R"("Level":"23001","Times_Played":"4")"));
}

TEST_F(Analytics, ALevelTellsOfItsLessonItsBoosterAndItsWin) {
  SharedGameData::getSingleton()->totalFailsLevel = 2;
  BoosterManager::getSingleton()->addRemoveItem(ITEM_MINEBUG, 1, "test");

  PLAY("level 12; until Skip; wait 2");
  EXPECT_THAT(told("Tutorial"), StartsWith("Level=12 Step=1 Complete=-1 "));
  PLAY("autoplay 1");
  EXPECT_THAT(told("Tutorial"), StartsWith("Level=12 Step=1 Complete=-2 "));

  const std::string objectsLeft = std::to_string(GameScene::getObjectsLeft());
  PLAY("tap 95 23; cell 4,1; autoplay 0");
  EXPECT_THAT(told("Booster_Used"),
              ContainsRegex("^Level=12 Objects_Left=" + objectsLeft +
                            " Times_Played=2 Moves_Left=[0-9]+ Gameplay=16 Name=Hammer Patch=0 Emt="));

  auto& status = SharedGameData::getSingleton()->engineStatus;
  // Clears what the autoplay counted, so that the event can be foretold: 25 moves less 19 made
  // leave 6, and five kinds of match with one each give 5 special objects.
  status = {};
  status[STATUS_MOVEMAX] = 25;
  status[STATUS_MOVEHAPP] = 19;
  status[STATUS_EMTMOVEADD] = 7;
  status[STATUS_MATCH4] = status[STATUS_MATCH5] = status[STATUS_MATCHT] = status[STATUS_MATCHL] =
      status[STATUS_MATCHS] = 1;
  runningBoard()->LevelCompletePopUp();
  EXPECT_THAT(told("Level_Passed"), StartsWith("Level=12 Gameplay=16 Emt=7 Times_Played=2 Special_Obj=5 Currency_1=0 "
                                               "Moves_Left=6 Patch=0 Single_Patch=T Installation_Date=1"));
  // Level 8 lies behind the player, who has reached 13 by the win above, so this win is told as a
  // retry.
  PLAY("level 8; autoplay 0");
  runningBoard()->LevelCompletePopUp();
  EXPECT_THAT(told("Level_Retry"), ContainsRegex("^Level=8 Emt=[0-9]+ Success=1 Progress=13 Patch=0 "));
}

TEST_F(Analytics, TheRatingTheFeedbackAndGivingUpAreTold) {
  PLAY("level 11; autoplay 1; popup 49; wait 1; press No; wait 1; tap 160 280; type Cake; press Send; wait 1");
  EXPECT_THAT(told("Rate"), StartsWith("Level=11 Choice=No "));
  EXPECT_THAT(told("Feedback"), StartsWith("Comments=Cake Level=12 Installation_Date=1"));

  PLAY("board goal order ea 500 | goal moves 4; autoplay 3; popup 25; wait 1; press Quit");
  EXPECT_THAT(told("Level_Quit"), ContainsRegex("^Objects_Left=[45][0-9][0-9] Moves_Left=1 Emt=[0-9]+ "
                                                "Special_Obj=[0-9]+ Times_Played=1 Grid=0 Grid_Init_Moves=4 Level="));
}

TEST_F(Analytics, WhatThePlayerTypesArrivesAsItIsAndStaysOutOfTheLog) {
  // Sent as they are, the quote and the backslash would break the JSON, and the percent, plus and
  // ampersand the form. A second device_id would then replace the real one in the fields.
  const std::string typed = "\"},\\ 100% fun + 🎁\n&device_id=mine";
  events().sendEvent("Feedback", {{"Comments", typed}});
  Report report = next();
  EXPECT_EQ(report.fields["device_id"], "device-0007");
  rapidjson::Document json;
  ASSERT_FALSE(json.Parse(report.fields["event_json"].c_str()).HasParseError());
  EXPECT_EQ(json["Feedback"]["parameters"]["Comments"].GetString(), typed);

  std::vector<std::string> lines;
  ASSERT_TRUE(eventually([&] {
    for (auto& line : takeLog()) lines.push_back(line);
    return testing::Value(lines, Contains(StartsWith("Result:")));
  }));
  EXPECT_THAT(lines, Each(Not(ContainsRegex("fun|auth=|device-0007|adverts-0815|player-0042|" + secret))));
}

TEST_F(Analytics, OfflineReportsSurviveAKillAndGoOutOnceEachNewestFirst) {
  PLAY("java network off");
  for (const char* name : {"first", "second", "third"}) Telvo::logAppEvent(name);
  restart();  // which reports the start and the session
  EXPECT_EQ(waiting(), 5);
  EXPECT_THAT(service.requests(), IsEmpty());

  PLAY("java network on");
  http::trust(service.certificate());
  Telvo::sessionEnded();
  // The new report goes out first and sets off the waiting ones, from the last stored to the
  // first.
  for (const char* path : {"session_ended.php", "session_started.php", "save_player.php"}) EXPECT_EQ(next().path, path);
  for (const char* name : {"third", "second", "first"}) {
    Report report = next();
    EXPECT_EQ(report.fields["event_name"], name);
    EXPECT_THAT(report.query, EndsWith("&t=" + std::to_string(firstMoment)));
  }
  store::open("");
  EXPECT_EQ(waiting(), 0);
  EXPECT_FALSE(store::has(key::numbered(key::storedRequestData, 1)));
}

TEST_F(Analytics, AFailureWaitsAgainButNeitherARefusalNorABrokenEntryHoldsUpTheRest) {
  status = 503;
  Telvo::logAppEvent("late");
  next();
  // The request arrives before its answer is handled, so the return to the queue has to be waited
  // for.
  ASSERT_TRUE(eventually([] { return waiting() == 1; }));
  status = 429;
  Telvo::checkStoredRequests();
  next();
  ASSERT_TRUE(eventually([] { return waiting() == 1; }));

  // The queue now gets an entry with unreadable data and a third that exists only in the count.
  // The 503 and the 429 put the report back; a 400 drops it, yet the waiting ones still get their
  // turn.
  Telvo::storeRequest(service.url("/broken.php"), "");
  store::set(key::numbered(key::storedRequestData, 2), "no Base64");
  store::set(key::storedRequests, 3);  // one without keys
  status = 400;
  Telvo::logAppEvent("refused");
  next();
  Report late = next();
  EXPECT_EQ(late.fields["event_name"], "late");
  EXPECT_THAT(late.query, MatchesRegex("auth=[0-9a-f]{40}&t=[0-9]+&t=[0-9]+"));
  // An entry leaves the queue when it is sent and comes back only after a failure, so no wait is
  // needed here.
  EXPECT_EQ(waiting(), 0);
}

TEST_F(Analytics, NothingIsReportedWithoutAllSettingsOrWithoutHttps) {
  // Offline, a report that was made would be stored, so a count of 0 shows that none was.
  PLAY("java network off");
  const std::string address = analyticsService.address;
  for (const AnalyticsService& settings :
       {AnalyticsService{"http://localhost/", "t", secret}, {address, "", secret}, {address, "t", ""}}) {
    analyticsService = settings;
    Telvo::sessionStarted();
  }
  EXPECT_EQ(waiting(), 0);
}

TEST_F(Game, DaysFromTheInstallationAreCountedByTheCalendar) {
  store::set(key::CreateAppData, true);  // killed during the first launch
  launch();
  const auto days = [] { return AnalyticsManagerV2::getSingleton()->getDaysFromInstall(); };
  EXPECT_EQ(days(), 0);
  // Half a day counts as one, since midnight is reached. The later step back leaves the clock 8.5
  // days before the installation, which gives -1 and not -8.
  game_clock::pass(12 * 3600);  // from noon to midnight
  restart();
  EXPECT_EQ(days(), 1);
  EXPECT_EQ(store::get(key::installTimestamp, ""), std::to_string(firstMoment));
  game_clock::pass(-9 * 86400);
  EXPECT_EQ(days(), -1);
}

TEST_F(Game, AScreenBelowThreeToTwoIsATablet) {
  // The long side is compared with the short one: 512 to 384 is 1.33, a tablet either way up,
  // while 300 to 200 is exactly 1.5 and is none.
  for (const auto [width, height, type] : {std::array{384, 512, 1}, {512, 384, 1}, {200, 300, 0}, {270, 480, 0}}) {
    ASSERT_TRUE(view::open("", width, height, false));
    EXPECT_EQ(AnalyticsManagerV2::getSingleton()->getDeviceType(), type) << width;
  }
}
