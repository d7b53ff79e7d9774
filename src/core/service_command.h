#pragma once

#include <functional>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/argument.h"
#include "core/task.h"

// Something that the player can have a service do. A service lists all of them in `commands()`, by
// which the screen and the console know them: by name, with plain values for the arguments.
template <class Service>
class ServiceCommand {
 public:
  // Defaults stand for arguments that are left out at the end.
  template <class... Parameters>
  ServiceCommand(std::string name, Task<Value> (Service::*function)(Parameters...),
                 std::vector<Value> defaults = {})
      : name(std::move(name)),
        begin_([function, defaults = std::move(defaults)](Service& service, const Value& given) {
          return begin(service, function, GivenArguments(given, defaults, sizeof...(Parameters)));
        }) {}

  // Nothing when the arguments do not fit.
  std::optional<Task<Value>> begin(Service& service, const Value& given) const {
    return begin_(service, given);
  }

  const std::string name;

 private:
  template <class... Parameters>
  static std::optional<Task<Value>> begin(Service& service,
                                          Task<Value> (Service::*function)(Parameters...),
                                          GivenArguments given) {
    std::tuple<std::decay_t<Parameters>...> arguments;
    return std::apply(
        [&](auto&... argument) -> std::optional<Task<Value>> {
          if (given.are_too_many() || !(given.read(argument) && ...)) return {};
          return (service.*function)(std::move(argument)...);
        },
        arguments);
  }

  std::function<std::optional<Task<Value>>(Service& service, const Value& given)> begin_;
};
