#pragma once

#include "core/page.h"

// Stands for the page where there is none.
class NoPage : public Page {
 public:
  std::string evaluate(const std::string&) override { return ""; }
};
