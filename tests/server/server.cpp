/*
 * Answers HTTPS requests on the loopback address with replies that a test function chooses. The
 * constructor opens the port, makes the certificate and starts one thread that accepts
 * connections; each connection gets a thread that reads one request, records it, asks for the
 * reply and sends it. Only the list of requests is shared between those threads under the lock.
 * The destructor stops the accepting before it waits for the connections.
 */
#include "tests/server/server.h"

#include <netinet/in.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <stdexcept>

namespace test {
namespace {

// A new key and a certificate that signs itself, in the context and, without the key, in the file.
void certify(SSL_CTX* encryption, const std::string& file) {
  EVP_PKEY* key = EVP_EC_gen("P-256");
  X509* certificate = X509_new();
  X509_set_version(certificate, X509_VERSION_3);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), getpid());
  // Starts an hour back, so that a small difference between clocks does not make the certificate
  // not yet valid.
  X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
  X509_gmtime_adj(X509_getm_notAfter(certificate), 24 * 3600);
  X509_set_pubkey(certificate, key);
  X509_NAME* name = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("localhost"), -1, -1, 0);
  // Issuer and subject are the same name, as a certificate that signs itself needs.
  X509_set_issuer_name(certificate, name);
  // Clients check the host against this extension rather than the common name.
  X509_EXTENSION* host = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
  X509_add_ext(certificate, host, -1);
  // The signature covers all fields, so it has to come after the last change to them.
  X509_sign(certificate, key, EVP_sha256());
  SSL_CTX_use_certificate(encryption, certificate);
  SSL_CTX_use_PrivateKey(encryption, key);
  std::FILE* out = std::fopen(file.c_str(), "w");
  if (!out || !PEM_write_X509(out, certificate)) throw std::runtime_error("cannot write " + file);
  std::fclose(out);
  // The context holds its own references to certificate and key, and the certificate its own copy
  // of the extension, so these can go.
  X509_EXTENSION_free(host);
  X509_free(certificate);
  EVP_PKEY_free(key);
}

// Takes the text up to the mark out of the front, and the mark with it.
std::string cut(std::string& text, const std::string& mark) {
  // Without the mark the whole text is the front and nothing stays behind. With a blank as mark,
  // "GET /a HTTP/1.1" gives "GET" and leaves "/a HTTP/1.1".
  size_t at = std::min(text.find(mark), text.size());
  std::string front = text.substr(0, at);
  text.erase(0, at + mark.size());
  return front;
}

// False means that the line was closed or failed; what was read before stays in the text.
bool readMore(SSL* line, std::string& text) {
  char part[4096];
  int length = SSL_read(line, part, sizeof part);
  if (length > 0) text.append(part, length);
  return length > 0;
}

bool receive(SSL* line, Received& request) {
  std::string text;
  while (text.find("\r\n\r\n") == text.npos) {
    if (!readMore(line, text)) return false;
  }
  // Whatever was read beyond the empty line stays in `text` as the beginning of the body.
  std::string head = cut(text, "\r\n\r\n");
  std::string first = cut(head, "\r\n");
  request.method = cut(first, " ");
  request.path = cut(first, " ");
  size_t length = 0;
  while (!head.empty()) {
    // The last header has no line end left, so `cut` takes all of it and the loop ends.
    request.headers.push_back(cut(head, "\r\n"));
    const auto& header = request.headers.back();
    // 16 is the length of the prefix, blank included.
    if (header.starts_with("Content-Length: ")) length = std::stoul(header.substr(16));
  }
  while (text.size() < length) {
    if (!readMore(line, text)) return false;
  }
  request.body = text;
  return true;
}

std::string written(const Reply& reply) {
  std::string text = "HTTP/1.1 " + std::to_string(reply.code) + " Answer\r\nConnection: close\r\n";
  // The length is that of the whole body even when half is sent: of 10 bytes, 10 are announced and
  // 5 follow, so the client can tell that the rest is missing.
  if (reply.code != 304 && reply.sent != Reply::unmeasured)
    text += "Content-Length: " + std::to_string(reply.body.size()) + "\r\n";
  for (const auto& header : reply.headers) text += header + "\r\n";
  return text + "\r\n" + reply.body.substr(0, reply.sent == Reply::half ? reply.body.size() / 2 : reply.body.npos);
}

}  // namespace

Server::Server(std::function<Reply(const Received&)> answer) : answer(std::move(answer)) {
  std::signal(SIGPIPE, SIG_IGN);  // whoever asks may hang up first
  listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  auto* plain = reinterpret_cast<sockaddr*>(&address);
  // Port 0 lets the system pick a free one, which `getsockname` then reads back.
  if (bind(listener, plain, size) != 0 || listen(listener, 16) != 0 || getsockname(listener, plain, &size) != 0) {
    throw std::runtime_error("the test server cannot listen");
  }
  port = ntohs(address.sin_port);
  certificateFile = std::filesystem::temp_directory_path() / ("test-server-" + std::to_string(port) + ".pem");
  encryption = SSL_CTX_new(TLS_server_method());
  certify(encryption, certificateFile);
  // Started last, because the thread uses the listener and the encryption at once.
  door = std::thread([this] { accept(); });
}

Server::~Server() {
  // Wakes the thread that waits in `accept4`, whose failure ends its loop. Only after it is joined
  // can `threads` no longer grow.
  shutdown(listener, SHUT_RDWR);
  door.join();
  for (auto& thread : threads) thread.join();
  close(listener);
  SSL_CTX_free(encryption);
  std::remove(certificateFile.c_str());
}

std::string Server::url(const std::string& path, const std::string& host) const {
  return "https://" + host + ":" + std::to_string(port) + path;
}

std::vector<Received> Server::requests() const {
  std::lock_guard lock(guard);
  return received;
}

void Server::accept() {
  for (int socket; (socket = ::accept4(listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
    // The socket is captured by value, since the variable changes with the next connection.
    threads.emplace_back([this, socket] { serve(socket); });
  }
}

void Server::serve(int socket) {
  SSL* line = SSL_new(encryption);
  SSL_set_fd(line, socket);
  Received request;
  if (SSL_accept(line) == 1 && receive(line, request)) {
    {
      // Recorded before the answer, so a client that has its reply finds the request in
      // `requests()`. The lock is released first, so `answer` may call that too; it can run on
      // several threads at once.
      std::lock_guard lock(guard);
      received.push_back(request);
    }
    Reply reply = answer(request);
    std::string text = written(reply);
    if (reply.sent != Reply::none) SSL_write(line, text.data(), static_cast<int>(text.size()));
    SSL_shutdown(line);
  }
  SSL_free(line);
  // `SSL_free` leaves a socket given by `SSL_set_fd` open.
  close(socket);
}

}  // namespace test
