#include "stage/http.h"

#include <curl/curl.h>
#include <pthread.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "stage/log.h"

namespace stage::http {
namespace {

constexpr size_t mostBytes = 16 << 20;  // of an answer with its headers

using Done = std::function<void(const Response&)>;
using StandIn = std::function<Response(const Request&)>;

// Curl keeps plain pointers to the request's body, the response and the error text. The Transfer
// is therefore held by a unique_ptr, whose target stays in place while the lists around it grow or
// swap.
struct Transfer {
  Request request;
  Response response;
  Done done;
  int session;
  std::string authority;
  CURL* handle = nullptr;
  curl_slist* lines = nullptr;
  char error[CURL_ERROR_SIZE] = "";

  ~Transfer() {
    // The handle goes first because it still refers to the header lines. Both calls accept null,
    // as for a transfer that never began.
    curl_easy_cleanup(handle);
    curl_slist_free_all(lines);
  }
};
using Transfers = std::vector<std::unique_ptr<Transfer>>;

// Never torn down. Only the worker ends with the program, before the encryption under it is cleaned up.
struct Shared {
  // Held for waiting, standIn and authority, which callers on other threads share with the worker.
  std::mutex guard;
  Transfers waiting, running;  // the second is the worker's
  std::shared_ptr<StandIn> standIn;
  std::string authority;
  std::atomic<int> session = 0;  // what was asked before a reset() is not answered after it
  std::atomic<bool> ending = false;
  CURLM* transfers = nullptr;
  std::thread worker;
};

Shared& shared() {
  static Shared& it = *new Shared;
  return it;
}

void answer(const Done& done, const Response& response, int session) {
  if (done && session == shared().session) done(response);
}

// What was taken, which breaks the transfer off when it is less than what came.
size_t take(std::string_view bytes, std::string& into, const Response& response) {
  // With 1,000 bytes of headers and 16,776,000 of body, 300 more make 16,777,300, above the limit
  // of 16,777,216. The 0 then makes curl fail with CURLE_WRITE_ERROR, from which finish() makes
  // its text.
  if (response.headers.size() + response.body.size() + bytes.size() > mostBytes) return 0;
  into += bytes;
  return bytes.size();
}

size_t takeBody(char* bytes, size_t one, size_t count, void* into) {
  auto& response = *static_cast<Response*>(into);
  return take({bytes, one * count}, response.body, response);
}

size_t takeHeader(char* bytes, size_t one, size_t count, void* into) {
  const std::string_view line(bytes, one * count);
  auto& response = *static_cast<Response*>(into);
  if (line.starts_with("HTTP/")) response.headers.clear();  // only those of the last answer, behind all redirects
  return take(line, response.headers, response);
}

void begin(Transfer& transfer) {
  auto& request = transfer.request;
  CURL* handle = transfer.handle = curl_easy_init();
  for (std::string line : request.headers) {
    std::erase_if(line, [](char sign) { return sign == '\r' || sign == '\n'; });  // one line stays one line
    // "X-A:" has its colon at 3 and nothing after it, so it is cut to "X-A" and sent as "X-A;", an
    // empty header.
    if (const size_t colon = line.find(':'); line.find_first_not_of(' ', colon + 1) == line.npos) {
      line.resize(colon);  // a line without a value is sent when it ends with a semicolon, and else left out
      line += ';';
    }
    transfer.lines = curl_slist_append(transfer.lines, line.c_str());
  }
  if (request.method == "POST" || !request.body.empty()) {
    // The size is given apart, so a body may contain zero bytes. Curl does not copy the body, and
    // setting it makes the request a POST; other methods replace that name below.
    curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, request.body.data());
  }
  if (request.method != "GET" && request.method != "POST") {
    curl_easy_setopt(handle, CURLOPT_CUSTOMREQUEST, request.method.c_str());
  }
  if (!transfer.authority.empty()) {
    curl_easy_setopt(handle, CURLOPT_CAINFO, transfer.authority.c_str());
    curl_easy_setopt(handle, CURLOPT_CAPATH, nullptr);  // or the system's folder of authorities is trusted as well
  }
  curl_easy_setopt(handle, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(handle, CURLOPT_HTTPHEADER, transfer.lines);
  curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "https");
  curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "https");
  curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 10L);
  curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);  // later ones lose the letter case of headers
  curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 15L);
  curl_easy_setopt(handle, CURLOPT_TIMEOUT, 60L);
  // Keeps curl from using signals for its timeouts, which does not go together with threads.
  curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, transfer.error);
  curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, takeBody);
  curl_easy_setopt(handle, CURLOPT_WRITEDATA, &transfer.response);
  curl_easy_setopt(handle, CURLOPT_HEADERFUNCTION, takeHeader);
  curl_easy_setopt(handle, CURLOPT_HEADERDATA, &transfer.response);
  curl_multi_add_handle(shared().transfers, handle);
}

// Runs on the worker. A failed transfer is answered from a fresh Response, so that headers and
// body received in part are dropped.
void finish(Transfer& transfer, CURLcode result) {
  Response response;
  if (result == CURLE_OK) {
    response = std::move(transfer.response);
    long code = 0;
    curl_easy_getinfo(transfer.handle, CURLINFO_RESPONSE_CODE, &code);
    response.code = static_cast<int>(code);
  } else if (result == CURLE_WRITE_ERROR) {
    response.error = "The answer is too large";
  } else {
    response.error = *transfer.error ? transfer.error : curl_easy_strerror(result);
  }
  response.url = transfer.request.url;
  // A handle must leave the multi handle before it is cleaned up, which the Transfer's destructor
  // does soon after.
  curl_multi_remove_handle(shared().transfers, transfer.handle);
  post([done = std::move(transfer.done), response = std::move(response), session = transfer.session] {
    answer(done, response, session);
  });
}

void work() {
  sigset_t hangUp;  // a server that leaves in the middle of a request must not end the program
  sigemptyset(&hangUp);
  sigaddset(&hangUp, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &hangUp, nullptr);

  CURLM* transfers = shared().transfers;
  Transfers& running = shared().running;
  while (!shared().ending) {
    Transfers fresh;
    {
      // The lock lasts for the swap alone, so send() need not wait while transfers are set up.
      std::lock_guard lock(shared().guard);
      fresh.swap(shared().waiting);
    }
    for (auto& transfer : fresh) {
      begin(*transfer);
      running.push_back(std::move(transfer));
    }
    int count = 0;
    curl_multi_perform(transfers, &count);
    while (CURLMsg* message = curl_multi_info_read(transfers, &count)) {
      if (message->msg != CURLMSG_DONE) continue;
      auto ended = std::ranges::find(running, message->easy_handle, &Transfer::handle);
      // The message is no longer valid once finish() has removed the handle, so its result is
      // handed over by value. The Transfer is erased last, since finish() still uses it.
      finish(**ended, message->data.result);
      running.erase(ended);
    }
    // Sleeps until a socket stirs, a wakeup comes or a second has passed. A wakeup sent before the
    // call is not lost: it ends the next poll at once.
    curl_multi_poll(transfers, nullptr, 0, 1000, nullptr);
  }
}

// Called with the guard held, and once, since transfers is set from then on. The exit handler is
// registered after curl's set-up because such handlers run in reverse order.
void startWorker() {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  shared().transfers = curl_multi_init();
  shared().worker = std::thread(work);
  std::atexit([] {
    // Set before the wakeup, or the worker could look at it too early and sleep again.
    shared().ending = true;
    curl_multi_wakeup(shared().transfers);
    shared().worker.join();
  });
}

}  // namespace

void send(Request request, Done done) {
  auto& it = shared();
  std::unique_lock lock(it.guard);
  if (auto standIn = it.standIn) {
    lock.unlock();
    post([=, request = std::move(request), session = it.session.load()] {
      Response response = (*standIn)(request);
      response.url = request.url;
      answer(done, response, session);
    });
    return;
  }
  if (!it.transfers) startWorker();
  auto transfer = std::make_unique<Transfer>();
  transfer->request = std::move(request);
  transfer->done = std::move(done);
  // Session and authority are those of this moment; a later trust() does not change a request that
  // is already waiting.
  transfer->session = it.session;
  transfer->authority = it.authority;
  it.waiting.push_back(std::move(transfer));
  lock.unlock();
  curl_multi_wakeup(it.transfers);
}

void setTransport(StandIn standIn) {
  std::lock_guard lock(shared().guard);
  shared().standIn = standIn ? std::make_shared<StandIn>(std::move(standIn)) : nullptr;
}

void trust(const std::string& certificateFile) {
  std::lock_guard lock(shared().guard);
  shared().authority = certificateFile;
}

void reset() {
  // Transfers under way still run to their end on the worker, but their answers no longer match
  // the session.
  ++shared().session;
  setTransport(nullptr);
  trust("");
}

}  // namespace stage::http
