#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/page.h"

// A page that remembers what it was asked and answers as a test wants.
class FakePage : public Page {
 public:
  std::string evaluate(const std::string& script) override {
    scripts.push_back(script);
    return answer ? answer(script) : "";
  }

  std::vector<std::string> scripts;
  std::function<std::string(const std::string& script)> answer;
};
