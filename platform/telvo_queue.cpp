// Delivery of the reports. What cannot be delivered waits in the key-value store, and each success lets the newest go.
#include <algorithm>
#include <mutex>
#include <optional>

#include "platform/telvo.h"
#include "stage/files.h"
#include "stage/http.h"
#include "stage/log.h"
#include "stage/store.h"
#include "state/clock.h"
#include "state/keys.h"

using namespace stage;

namespace {

std::mutex& queueGuard = *new std::mutex;

int waiting() { return std::max(store::get(key::storedRequests, 0), 0); }

// Asking again would change nothing, and would hold up all that is older.
bool refusedForGood(int code) { return code >= 400 && code < 500 && code != 408 && code != 429; }

// Entries that cannot be read are dropped on the way.
std::optional<Request> takeNewest() {
  std::lock_guard lock(queueGuard);
  std::optional<Request> request;
  for (int number = waiting(); number > 0 && !request; --number) {
    const std::string urlKey = key::numbered(key::storedRequestUrl, number);
    const std::string dataKey = key::numbered(key::storedRequestData, number);
    const std::string url = store::get(urlKey, "");
    const auto body = files::fromBase64(store::get(dataKey, "-1"));
    if (!url.empty() && body) request = Request{.url = url, .body = *body};
    store::set(key::storedRequests, number - 1);
    store::remove(urlKey);
    store::remove(dataKey);
  }
  return request;
}

}  // namespace

void Telvo::performRequest(const std::string& url, const std::string& body) {
  if (!isConnected()) return storeRequest(url, body);
  http::send({.url = url, .method = "POST", .body = body}, [url, body](const Response& response) {
    if (!response.ok() && !refusedForGood(response.code)) return storeRequest(url, body);
    logf("Result:%s ", url.substr(0, url.find('?')).c_str());
    print("%s", response.body.c_str());
    log("");
    checkStoredRequests();
  });
}

void Telvo::storeRequest(const std::string& url, const std::string& body) {
  {
    std::lock_guard lock(queueGuard);
    const int number = waiting() + 1;
    store::set(key::numbered(key::storedRequestUrl, number), url + "&t=" + std::to_string(game_clock::now()));
    store::set(key::numbered(key::storedRequestData, number), files::toBase64(body));
    store::set(key::storedRequests, number);
  }
  store::flush();
}

void Telvo::checkStoredRequests() {
  const auto request = takeNewest();
  store::flush();
  if (request) performRequest(request->url, request->body);
}
