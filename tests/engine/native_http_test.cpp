/*
 * Runs NativeHttp against a small server on the loopback address and checks status, body and error
 * of each answer. The server takes one connection on a thread of its own, sends a prepared text
 * and closes, which lets a case promise more bytes than it sends. Two last requests do without a
 * server.
 */
#include "engine/page/native_http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "core/finish.h"

namespace {

// A server on this machine that answers one request with the given text.
class Server {
 public:
  // Port 0 lets the system pick a free one, which getsockname then reads back for the url. The
  // socket listens before the thread starts, so a client may connect as soon as the constructor is
  // done.
  explicit Server(std::string answer) : socket_(::socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ::bind(socket_, reinterpret_cast<sockaddr*>(&address), size);
    ::listen(socket_, 1);
    ::getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/art.webp";
    thread_ = std::thread([this, answer = std::move(answer)] {
      const int client = ::accept(socket_, nullptr, nullptr);
      char request[1000];
      EXPECT_GT(::read(client, request, sizeof request), 0);
      // A client that stops early may have hung up already; without MSG_NOSIGNAL the signal for
      // that would end the whole test program.
      EXPECT_EQ(::send(client, answer.data(), answer.size(), MSG_NOSIGNAL), answer.size());
      ::close(client);
    });
  }
  // The thread ends after one client has come, so a server that nobody asks would wait here for
  // good.
  ~Server() {
    thread_.join();
    ::close(socket_);
  }

  std::string url;

 private:
  int socket_;
  std::thread thread_;
};

// The promised length is 5 whatever the body has, so "pap" breaks off two bytes early.
std::string answer_of(const std::string& status, const std::string& body) {
  return "HTTP/1.1 " + status + "\r\nContent-Length: 5\r\n\r\n" + body;
}

}  // namespace

TEST(NativeHttp, GivesTheWholeAnswerOrNone) {
  // Five bytes pass a limit of 5 but not one of 4. A 404 is a whole answer and no error; a failed
  // one has status 0 and no body.
  const struct {
    std::string sent;
    size_t most_bytes;
    int status;
    std::string body;
    HttpError error;
  } cases[] = {
      {answer_of("200 OK", "paper"), 5, 200, "paper", HttpError::kNone},
      {answer_of("404 Not Found", "no..."), 100, 404, "no...", HttpError::kNone},
      {answer_of("200 OK", "paper"), 4, 0, "", HttpError::kTooLarge},
      {answer_of("200 OK", "pap"), 100, 0, "", HttpError::kBrokenOff},
  };
  for (const auto& [sent, most_bytes, status, body, error] : cases) {
    const Server server(sent);
    NativeHttp http;
    const HttpAnswer answer = finish(http.get(server.url, most_bytes));
    EXPECT_EQ(answer.status, status);
    EXPECT_EQ(answer.body, body);
    EXPECT_EQ(answer.error, error);
  }
  NativeHttp http;
  // Counts on nothing listening on port 1.
  EXPECT_EQ(finish(http.get("http://127.0.0.1:1/", 100)).error, HttpError::kNoConnection);
  EXPECT_EQ(finish(http.get("file:///etc/hostname", 100)).status, 0);
}
