#pragma once

#include "core/http.h"

// Fetches files for the native program, without holding up its frames.
class NativeHttp : public Http {
 public:
  Task<HttpAnswer> get(std::string url, size_t most_bytes) override;
};
