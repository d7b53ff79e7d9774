#pragma once

#include <functional>
#include <map>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>

#include "console/argument.h"
#include "core/finish.h"
#include "core/service_command.h"
#include "core/value.h"

// An object that the console makes on first use and keeps, such as a service that saves: it is
// never among the arguments. Specialise this with `static T& get()`.
template <class T>
struct KeptObject;

// Calls the game's functions by name with plain JSON, for tests and balance work:
//   {"call": "Xoshiro128SS.next_bounded", "args": [{...}, 6]}
// gives {"result": 4, "after": [...]} or {"error": "..."}. "after" stands there when the call
// changed an argument: all of them as it left them. An object's own functions take it first.
class Console {
 public:
  // Makes a function callable. Defaults stand for arguments that a call leaves out at its end.
  template <class Result, class... Params>
  void add(const std::string& name, Result (*function)(Params...),
           std::vector<Value> defaults = {}) {
    calls_[name] = [function, defaults = std::move(defaults)](const Value& args) {
      return call<Result, Params...>(function, defaults, args);
    };
  }
  template <class Result, class Owner, class... Params>
  void add(const std::string& name, Result (Owner::*function)(Params...),
           std::vector<Value> defaults = {}) {
    add_member<Result, Owner&, Params...>(name, function, std::move(defaults));
  }
  template <class Result, class Owner, class... Params>
  void add(const std::string& name, Result (Owner::*function)(Params...) const,
           std::vector<Value> defaults = {}) {
    add_member<Result, const Owner&, Params...>(name, function, std::move(defaults));
  }

  // Makes every command of a service callable.
  template <class Service>
  void add_commands(const std::string& service_name) {
    for (const ServiceCommand<Service>& command : Service::commands()) {
      calls_[service_name + "." + command.name] = [&command](const Value& args) {
        std::optional<Task<Value>> task = command.begin(KeptObject<Service>::get(), args);
        return task ? Object{{"result", finish(std::move(*task))}} : unfit();
      };
    }
  }

  // Answers one request.
  Value answer(const Value& request) const;
  // Answers one line of JSON with another; whatever the line holds, there is an answer.
  std::string answer_line(const std::string& line) const;
  // The names of everything that can be called.
  std::vector<std::string> names() const;

 private:
  using Call = std::function<Value(const Value& args)>;

  // One parameter of a call: the plain value it came from, and what the function gets.
  template <class Param>
  struct Slot {
    using Type = std::conditional_t<std::is_same_v<std::decay_t<Param>, std::string_view>,
                                    std::string, std::decay_t<Param>>;
    static constexpr bool kKept = requires { KeptObject<Type>::get(); };
    static constexpr bool kChangeable = !kKept && std::is_lvalue_reference_v<Param> &&
                                        !std::is_const_v<std::remove_reference_t<Param>>;

    std::conditional_t<kKept, char, Type> stored{};
    Value before;

    // Takes the next argument, or its default; false when there is none that fits.
    bool take(GivenArguments& given) {
      if constexpr (!kKept) {
        if (!given.read(stored)) return false;
        if constexpr (kChangeable) before = Argument<Type>::write(stored);
      }
      return true;
    }
    Param pass() {
      if constexpr (kKept)
        return KeptObject<Type>::get();
      else if constexpr (std::is_rvalue_reference_v<Param>)
        return std::move(stored);
      else
        return stored;
    }
    void write_after(Value& after, bool& changed) const {
      if constexpr (!kKept) {
        const Value now = Argument<Type>::write(stored);
        if constexpr (kChangeable) changed = changed || !(now == before);
        after.push(now);
      }
    }
  };

  template <class Result, class Owner, class... Params, class Function>
  void add_member(const std::string& name, Function function, std::vector<Value> defaults) {
    calls_[name] = [function, defaults = std::move(defaults)](const Value& args) {
      const auto on_object = [function](Owner owner, Params... params) -> Result {
        return (owner.*function)(std::forward<Params>(params)...);
      };
      return call<Result, Owner, Params...>(on_object, defaults, args);
    };
  }

  template <class Result, class... Params, class Function>
  static Value call(const Function& function, const std::vector<Value>& defaults,
                    const Value& args) {
    std::tuple<Slot<Params>...> slots;
    constexpr size_t kParams = (size_t{!Slot<Params>::kKept} + ... + 0);
    return std::apply(
        [&](auto&... slot) -> Value {
          GivenArguments given(args, defaults, kParams);
          if (given.are_too_many() || !(slot.take(given) && ...)) return unfit();
          Value answer = Object{};
          if constexpr (std::is_void_v<Result>) {
            function(slot.pass()...);
            answer.set("result", nullptr);
          } else {
            answer.set("result", plain(function(slot.pass()...)));
          }
          Value after = Value::array();
          bool changed = false;
          (slot.write_after(after, changed), ...);
          if (changed) answer.set("after", std::move(after));
          return answer;
        },
        slots);
  }

  static Value unfit() { return Object{{"error", "the arguments do not fit this call"}}; }

  // A command that waits is run until it has answered.
  template <class Result>
  static Value plain(Task<Result> task) {
    return plain(finish(std::move(task)));
  }
  static Value plain(Task<> task) {
    finish(std::move(task));
    return nullptr;
  }
  template <class Result>
  static Value plain(Result&& result) {
    using Type = std::decay_t<Result>;
    if constexpr (std::is_convertible_v<Type, Value>)
      return std::forward<Result>(result);
    else
      return Argument<Type>::write(result);
  }

  std::map<std::string, Call> calls_;
};
