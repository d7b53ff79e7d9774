#pragma once

#include "core/page.h"

// The page around the browser version.
class BrowserPage : public Page {
 public:
  std::string evaluate(const std::string& script) override;
};
