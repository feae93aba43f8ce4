// An HTTPS server on this machine for tests. It has a certificate of its own for "localhost", which whoever asks must
// trust first: `stage::http::trust(server.certificate())`.
#pragma once

#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

struct ssl_ctx_st;

namespace test {

struct Received {
  std::string method, path, body;
  std::vector<std::string> headers;  // without line ends
};

struct Reply {
  int code = 200;
  std::string body = {};
  std::vector<std::string> headers = {};
  // half: the connection ends in the middle of the body; unmeasured: it ends the body, whose length nobody has told
  enum { whole, half, none, unmeasured } sent = whole;
};

class Server {
 public:
  // Requests are answered beside one another, each on a thread of its own.
  explicit Server(std::function<Reply(const Received&)> answer);
  ~Server();
  std::string url(const std::string& path, const std::string& host = "localhost") const;
  const std::string& certificate() const { return certificateFile; }
  std::vector<Received> requests() const;  // all so far

 private:
  void accept();
  void serve(int socket);

  std::function<Reply(const Received&)> answer;
  std::string certificateFile;
  ssl_ctx_st* encryption;
  int listener, port;
  mutable std::mutex guard;
  std::vector<Received> received;
  std::list<std::thread> threads;
  std::thread door;
};

}  // namespace test
