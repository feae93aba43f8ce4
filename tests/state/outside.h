// The servers that the game's state talks to.
#pragma once

#include <rapidjson/document.h>

#include <chrono>
#include <thread>

#include "platform/telvo.h"
#include "state/configurations.h"
#include "tests/server/server.h"
#include "tests/state/player.h"

// An analytics service out of reach: what is reported to it waits in the settings.
struct UnsentReports {
  UnsentReports() { analyticsService = {"https://analytics.invalid/", "token", "secret"}; }
  ~UnsentReports() { analyticsService = {}; }

  // The events of these names, the oldest first, each as "Coins_Used Level=1 Amount=-4".
  static Texts events(const std::string& namesBegin) {
    using namespace stage;
    Texts events;
    for (int number = 1; number <= store::get(key::storedRequests, 0); ++number) {
      const auto body = files::fromBase64(store::get(key::numbered(key::storedRequestData, number), ""));
      const size_t json = body->find("{ \"" + namesBegin);
      if (json == body->npos) continue;
      rapidjson::Document report;
      report.Parse<rapidjson::kParseStopWhenDoneFlag>(body->c_str() + json);
      std::string& event = events.emplace_back(report.MemberBegin()->name.GetString());
      for (const auto& [name, value] : report.MemberBegin()->value["parameters"].GetObject())
        event += std::string(" ") + name.GetString() + "=" + value.GetString();
    }
    return events;
  }
};

// A game whose remote documents and time come from a server on this machine.
struct GameWithServer : Game {
  std::map<std::string, test::Reply> replies;  // by the last part of the path
  test::Server server{
      [this](const test::Received& request) { return replies[request.path.substr(request.path.rfind('/') + 1)]; }};

  GameWithServer() { remoteHosts.content = remoteHosts.time = server.url("").substr(std::string("https://").size()); }
  ~GameWithServer() { remoteHosts = {}; }

  // Starts the game's state anew, and waits for the answers to both documents.
  void download() {
    endProcess();
    stage::http::trust(server.certificate());
    takeLog();
    log.clear();
    Configurations::getSingleton();
    awaitLog({"CM.Err: Failed", "CM.Err: not a doc", "CM.Success: JSON"});
    awaitLog({"CM.Err: Lvl", "CM.Success: Lvl"});
  }

  void awaitLog(const Texts& anyOf) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (std::ranges::none_of(anyOf, [&](auto& text) { return log.find(text) != log.npos; })) {
      ASSERT_LT(std::chrono::steady_clock::now(), end) << anyOf.back();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      stage::runTasks();
      for (const std::string& line : takeLog()) log += line + "\n";
    }
  }

 private:
  std::string log;
};
