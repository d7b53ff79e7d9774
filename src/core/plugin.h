#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "core/value.h"

// A part of the machine that only the build for a certain store has, such as its advertisements.
// Some lack methods or signals that others have.
class Plugin {
 public:
  using Listener = std::function<void(const Value&)>;

  virtual ~Plugin() = default;

  virtual bool has_method(const std::string& name) const = 0;
  virtual bool has_signal(const std::string& name) const = 0;
  virtual Value call(const std::string& method, const Value& arguments) = 0;

  // Has `listener` called with the arguments of each signal, in the loop's thread, until what this
  // gives goes.
  [[nodiscard]] std::shared_ptr<const Listener> listen(const std::string& signal,
                                                       Listener listener);

 protected:
  // Calls all who listen to a signal. They may stop listening meanwhile.
  void emit(const std::string& signal, const Value& arguments);

 private:
  std::multimap<std::string, std::weak_ptr<const Listener>> listeners_;
};
