#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/http.h"
#include "core/wait.h"

// A network that a test fills. Its answers take a frame, as no real one comes at once.
class FakeHttp : public Http {
 public:
  Task<HttpAnswer> get(std::string url, size_t most_bytes) override {
    asked.push_back(url);
    co_await next_frame();
    const auto found = answers.find(url);
    if (found == answers.end()) co_return HttpAnswer{404, ""};
    if (found->second.body.size() > most_bytes) co_return HttpAnswer{0, "", HttpError::kTooLarge};
    co_return found->second;
  }

  std::map<std::string, HttpAnswer> answers;  // by address
  std::vector<std::string> asked;
};
