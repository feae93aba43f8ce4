// HTTPS requests in the background, answered on the stage thread. May be called from any thread.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace stage {

struct Request {
  std::string url, method = "GET", body = {};
  std::vector<std::string> headers = {};
};

// What did not come back whole, or is larger than 16 MB, did not come back: code 0, no headers and no body, and an
// error text.
struct Response {
  std::string url = {};
  int code = 0;
  std::string headers = {}, body = {}, error = {};  // header lines as sent, each with its "\r\n"
  bool ok() const { return code >= 200 && code < 300; }
};

namespace http {

void send(Request request, std::function<void(const Response&)> done);
void setTransport(std::function<Response(const Request&)> standIn);  // for tests; nothing: the network again
void trust(const std::string& certificateFile);                      // takes the place of the usual authorities
void reset();  // leaves what is under way unanswered, and forgets stand-in and authority

}  // namespace http
}  // namespace stage
