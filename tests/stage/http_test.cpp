/*
 * Sends real requests to a local test server over HTTPS and checks what arrives at either end. A
 * test sets answer, which the server calls for each request on a thread of its own, then uses
 * ask() to send and to run tasks until the callbacks have come. SetUp makes the server's
 * certificate known before the first request, and TearDown resets the client, including a
 * transport that a test put in its place.
 */
#include "stage/http.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <thread>

#include "stage/log.h"
#include "tests/server/server.h"

using namespace stage;

namespace {

struct Http : testing::Test {
  // Goes through the member instead of a copy, so a test can change answer while the server is
  // running.
  test::Server server{[this](const test::Received& request) { return answer(request); }};
  std::function<test::Reply(const test::Received&)> answer = [](auto&) { return test::Reply{}; };

  void SetUp() override { http::trust(server.certificate()); }
  void TearDown() override { http::reset(); }

  // Frames without anything but tasks, until as many answers have come as there are requests.
  std::vector<Response> ask(const std::vector<Request>& requests) {
    std::vector<Response> responses;
    for (const auto& request : requests) {
      // Callbacks run inside runTasks() on this thread, so the vector needs no lock.
      http::send(request, [&](const Response& response) { responses.push_back(response); });
    }
    // A lost answer makes the test fail after 20 seconds instead of hanging it.
    auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (responses.size() < requests.size() && std::chrono::steady_clock::now() < end) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      runTasks();
    }
    EXPECT_EQ(responses.size(), requests.size());
    // Fills up with empty responses, so front() and loops over the result work even after a
    // timeout.
    responses.resize(requests.size());
    return responses;
  }
  Response ask(const Request& request) { return ask(std::vector{request}).front(); }
};

bool hasInOrder(const std::vector<std::string>& all, const std::vector<std::string>& some) {
  // The lines have to follow one another directly; when they are not found, search returns an
  // empty range of size 0.
  return std::ranges::search(all, some).size() == some.size();
}

}  // namespace

TEST_F(Http, CarriesHeadersAndBytesBothWays) {
  // The length is given because the text starts with a zero byte and would otherwise end there.
  const std::string bytes("\0\r\n\xFF", 4);
  answer = [&](auto&) { return test::Reply{200, bytes, {"Etag: \"a1\"", "x-LOWER: b"}}; };
  std::vector<std::string> headers{"User-Agent: Game/1", "If-None-Match:\"a0\"",
                                   "X-Empty:", "X-Name: a\r\nX-Smuggled: b"};
  auto response = ask({server.url("/a?b=c"), "POST", bytes, headers});
  EXPECT_TRUE(response.ok());
  EXPECT_EQ(response.body, bytes);
  EXPECT_EQ(response.url, server.url("/a?b=c"));
  // Names keep their case and lines their order; the leading line break shows that Etag starts a
  // line.
  EXPECT_NE(response.headers.find("\nEtag: \"a1\"\r\nx-LOWER: b\r\n"), std::string::npos) << response.headers;

  auto request = server.requests().at(0);
  EXPECT_EQ(request.method + request.path, "POST/a?b=c");
  EXPECT_EQ(request.body, bytes);
  // The line break inside the value is taken out, so the server sees one header and not a second
  // one called X-Smuggled.
  headers.back() = "X-Name: aX-Smuggled: b";
  EXPECT_TRUE(hasInOrder(request.headers, headers));
  EXPECT_TRUE(hasInOrder(request.headers, {"Content-Type: application/x-www-form-urlencoded"}));
}

TEST_F(Http, TellsWhatCameBack) {
  // 16 << 20 is 16,777,216 bytes: a body of that size is refused, with or without a stated length,
  // while one 10,000 bytes shorter comes through.
  const std::string page(100000, 'x'), large((16 << 20) - 10000, 'x'), tooLarge(16 << 20, 'x');
  // About 18 million bytes in headers alone, refused although the body is empty.
  const std::vector<std::string> tooManyHeaders(200, "X-Long: " + std::string(90000, 'x'));
  struct Case {
    test::Reply reply;
    int code;
    size_t length;
  } cases[] = {
      {{304, "", {"Etag: 1"}}, 304, 0},
      {{500, "sorry", {}}, 500, 5},
      {{200, page, {}}, 200, page.size()},
      {{200, page, {}, test::Reply::half}, 0, 0},
      {{200, page, {}, test::Reply::none}, 0, 0},
      {{200, large, {}, test::Reply::unmeasured}, 200, large.size()},
      {{200, tooLarge, {}, test::Reply::unmeasured}, 0, 0},
      {{200, tooLarge, {}}, 0, 0},
      {{200, "", tooManyHeaders}, 0, 0},
  };
  for (auto& [reply, code, length] : cases) {
    answer = [&](auto&) { return reply; };
    auto response = ask({server.url("/")});
    EXPECT_EQ(response.code, code);
    EXPECT_EQ(response.body.size(), length);
    // A failed request has code 0, an error text and no headers or body; an answer with a status,
    // even 500, has no error.
    EXPECT_EQ(response.headers.empty(), code == 0);
    EXPECT_EQ(response.error.empty(), code != 0) << response.error;
  }
}

TEST_F(Http, AsksOnlyWhomItCanTrust) {
  answer = [&](const test::Received& request) {
    // Cuts the five letters of "https" and puts "http" in front, so /down leads to an unencrypted
    // address and /up to an encrypted one.
    std::string target = request.path == "/down" ? "http" + server.url("/end").substr(5) : server.url("/end");
    if (request.path == "/end") return test::Reply{200, "end"};
    return test::Reply{302, "", {"Location: " + target}};
  };
  EXPECT_EQ(ask({server.url("/up")}).body, "end");
  // Counted after /up and its target, so only what follows is compared below.
  auto asked = server.requests().size();
  EXPECT_EQ(ask({server.url("/down")}).code, 0);
  EXPECT_EQ(ask({server.url("/end", "127.0.0.1")}).code, 0);  // the certificate is for another name
  for (std::string url : {"http://localhost/", "file:///etc/hostname", "localhost", ""}) EXPECT_EQ(ask({url}).code, 0);
  http::trust("");
  EXPECT_EQ(ask({server.url("/end")}).code, 0);
  EXPECT_EQ(server.requests().size(), asked + 1);  // the one that was sent down
}

TEST_F(Http, RequestsDoNotWaitForOneAnother) {
  std::mutex guard;
  std::condition_variable all;
  int present = 0;
  answer = [&](auto&) {  // nobody is answered before everybody has asked
    std::unique_lock lock(guard);
    ++present;
    all.notify_all();
    // If requests went out one after another, the first would wait here for 10 seconds and answer
    // 500, well before ask() gives up at 20.
    bool met = all.wait_for(lock, std::chrono::seconds(10), [&] { return present == 8; });
    return test::Reply{met ? 200 : 500};
  };
  for (auto& response : ask(std::vector(8, Request{server.url("/")}))) EXPECT_EQ(response.code, 200);
}

TEST_F(Http, AStandInAnswersInTheNextFrame) {
  // Takes the place of the network, so the address need not exist.
  http::setTransport([](const Request& request) { return Response{.code = 201, .body = request.body}; });
  std::string body;
  http::send({"https://nowhere.invalid/", "POST", "hello"}, [&](const Response& response) { body = response.body; });
  // send() itself must not call back; the answer waits for runTasks().
  EXPECT_EQ(body, "");
  runTasks();
  EXPECT_EQ(body, "hello");
  EXPECT_TRUE(server.requests().empty());
}

TEST_F(Http, TheProgramMayEndInTheMiddleOfARequest) {
  // The server's threads are already running, so the child starts the test program afresh instead
  // of going on from a fork.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  auto leave = [this] {
    answer = [](auto&) {
      // The main thread is still waiting in ask() when the process shuts down; it has to end with
      // code 0, without a crash or a hang.
      std::exit(0);  // on the server's thread, so that the request is surely under way
      return test::Reply{};
    };
    ask({server.url("/")});
  };
  EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "");
}
