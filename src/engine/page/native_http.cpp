#include "engine/page/native_http.h"

#include <curl/curl.h>

#include "core/wait.h"

namespace {

// Says in the game's words why a transfer failed.
HttpError error_of(CURLcode code) {
  switch (code) {
    case CURLE_WRITE_ERROR:  // take() refused a piece
      return HttpError::kTooLarge;
    case CURLE_PARTIAL_FILE:
    case CURLE_GOT_NOTHING:
    case CURLE_RECV_ERROR:
      return HttpError::kBrokenOff;
    default:
      return HttpError::kNoConnection;
  }
}

// A request on its way, which ends when this goes.
class Request {
 public:
  Request(const std::string& url, size_t most_bytes) : most_bytes_(most_bytes) {
    curl_easy_setopt(easy_, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy_, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy_, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy_, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy_, CURLOPT_WRITEFUNCTION, &Request::take);
    curl_easy_setopt(easy_, CURLOPT_WRITEDATA, this);
    curl_multi_add_handle(multi_, easy_);
  }
  Request(const Request&) = delete;
  ~Request() {
    curl_multi_remove_handle(multi_, easy_);
    curl_easy_cleanup(easy_);
    curl_multi_cleanup(multi_);
  }

  // Goes on as far as possible without waiting. Tells whether there is more to come.
  bool advance() {
    int running = 0;
    return curl_multi_perform(multi_, &running) == CURLM_OK && running > 0;
  }

  HttpAnswer answer() {
    int left = 0;
    const CURLMsg* const message = curl_multi_info_read(multi_, &left);
    if (!message) return {0, "", HttpError::kNoConnection};
    if (message->data.result != CURLE_OK) return {0, "", error_of(message->data.result)};
    long status = 0;
    curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
    return {static_cast<int>(status), std::move(body_)};
  }

 private:
  // Takes the next piece of the body. Refusing it ends the request.
  static size_t take(const char* bytes, size_t, size_t count, void* target) {
    auto* const request = static_cast<Request*>(target);
    if (count > request->most_bytes_ - request->body_.size()) return 0;
    request->body_.append(bytes, count);
    return count;
  }

  size_t most_bytes_;
  std::string body_;
  CURL* easy_ = curl_easy_init();
  CURLM* multi_ = curl_multi_init();
};

}  // namespace

Task<HttpAnswer> NativeHttp::get(std::string url, size_t most_bytes) {
  Request request(url, most_bytes);
  while (request.advance()) co_await next_frame();
  co_return request.answer();
}
