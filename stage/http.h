// HTTPS requests in the background, answered on the stage thread. May be called from any thread.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace stage {

struct Request {
  std::string url, method = "GET", body;
  std::vector<std::string> headers;
};

struct Response {
  std::string url;
  int code = 0;  // 0 when nothing came back
  std::string headers, body, error;
  bool ok() const { return code >= 200 && code < 300; }
};

namespace http {

void send(Request request, std::function<void(const Response&)> done);
void setTransport(std::function<Response(const Request&)> standIn);  // for tests; nothing: the network again
void trust(const std::string& certificateFile);                      // a further authority, for tests

}  // namespace http
}  // namespace stage
