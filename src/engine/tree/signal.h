#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/tree/weak.h"

// Something that happens to an object and that others want to know.
//
//   Signal<int> chosen;                                          // a member of the list
//   list.chosen.connect([=](int index) { show(index); });        // as long as the list lives
//   list.chosen.connect(this, [this] { refresh(); });            // or until this node is gone
//   chosen.emit(3);
//
// Listeners are called in the order in which they connected. A listener may leave out the values,
// and may free anything, the object with the signal included.
template <class... Values>
class Signal {
 public:
  using Call = std::function<void(const Values&...)>;

  Signal() = default;
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;
  ~Signal() {
    keep_if([](const Listener&) { return false; });
  }

  // Calls a function each time, until the signal goes.
  template <class Function>
  void connect(Function call) {
    add({nullptr, false, wrap(std::move(call))});
  }
  // The same, but no longer than a node lives.
  template <class Function>
  void connect(Node* listener, Function call) {
    add({listener, true, wrap(std::move(call))});
  }
  // Ends what was connected for a node.
  void disconnect(const Node* listener) {
    keep_if([&](const Listener& one) { return !one.bound || one.node.get() != listener; });
  }

  // Whether anybody may listen.
  bool connected() const { return listeners_ != nullptr; }

  void emit(const Values&... values) const {
    const std::shared_ptr<const Listeners> all = listeners_;  // the signal may go meanwhile
    if (!all) return;
    for (const auto& one : *all) {
      if (one->listens()) one->call(values...);
    }
  }

 private:
  struct Listener {
    Weak<Node> node;
    bool bound = false;  // to the node
    Call call;
    bool off = false;

    bool listens() const { return !off && (!bound || node); }
  };
  using Listeners = std::vector<std::shared_ptr<Listener>>;

  template <class Function>
  static Call wrap(Function call) {
    if constexpr (std::is_invocable_v<Function&, const Values&...>) {
      return call;
    } else {
      return [call = std::move(call)](const Values&...) mutable { call(); };
    }
  }

  void add(Listener added) {
    keep_if([](const Listener& one) { return one.listens(); });
    auto all =
        listeners_ ? std::make_shared<Listeners>(*listeners_) : std::make_shared<Listeners>();
    all->push_back(std::make_shared<Listener>(std::move(added)));
    listeners_ = std::move(all);
  }

  // Drops the others. A list is never changed, since emit() may be going through it.
  template <class Condition>
  void keep_if(Condition condition) {
    if (!listeners_) return;
    auto all = std::make_shared<Listeners>();
    for (const auto& one : *listeners_) {
      one->off = !condition(*one);
      if (!one->off) all->push_back(one);
    }
    listeners_ = std::move(all);
  }

  std::shared_ptr<const Listeners> listeners_;  // none until somebody listens
};
