#pragma once

#include "core/http.h"

// Stands for the network where the program has none.
class NoHttp : public Http {
 public:
  Task<HttpAnswer> get(std::string, size_t) override { co_return HttpAnswer(); }
};
