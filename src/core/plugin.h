#pragma once

#include <functional>
#include <string>

#include "core/value.h"

// A part of the machine that only the build for a certain store has, such as its advertisements.
// Some lack methods or signals that others have.
class Plugin {
 public:
  virtual ~Plugin() = default;

  virtual bool has_method(const std::string& name) const = 0;
  virtual bool has_signal(const std::string& name) const = 0;
  virtual Value call(const std::string& method, const Value& arguments) = 0;
  // Has `listener` called with the arguments of each signal, in the loop's thread.
  virtual void listen(const std::string& signal, std::function<void(const Value&)> listener) = 0;
};
