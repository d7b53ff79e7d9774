#pragma once

#include <cstddef>
#include <string>
#include <utility>

#include "core/task.h"

// Why there was no whole answer.
enum class HttpError { kNone, kNoConnection, kBrokenOff, kTooLarge };

// What a server answered.
struct HttpAnswer {
  int status = 0;  // 0 when there was no whole answer
  std::string body;
  HttpError error = HttpError::kNone;

  bool ok() const { return status >= 200 && status < 300; }
};

// Fetches files from servers. A request ends with the task that waits for it.
class Http {
 public:
  virtual ~Http() = default;

  // Fetches what is at an address, but no body of more than `most_bytes`.
  virtual Task<HttpAnswer> get(std::string url, size_t most_bytes) = 0;
  // The same, but never an answer that was kept since an earlier time: that one was broken.
  virtual Task<HttpAnswer> get_anew(std::string url, size_t most_bytes) {
    return get(std::move(url), most_bytes);
  }
};
