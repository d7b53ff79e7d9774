#pragma once

#include "core/http.h"

// Fetches files for the browser version. Addresses are relative to the page's.
class BrowserHttp : public Http {
 public:
  Task<HttpAnswer> get(std::string url, size_t most_bytes) override;
  Task<HttpAnswer> get_anew(std::string url, size_t most_bytes) override;
};
