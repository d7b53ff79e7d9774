#pragma once

#include <cstddef>
#include <memory>

class Node;

// A handle to a node that doesn't keep it alive. Checking it costs no more than reading a pointer.
//
//   const Weak<Panel> panel = &dialog;
//   co_await next_frame();
//   if (!panel) co_return;
//
// A node counts as gone from the moment when it is freed, although it stays whole until the end of
// that frame.
template <class T = Node>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* node) : anchor_(node ? node->anchor() : nullptr) {}

  T* get() const { return anchor_ ? static_cast<T*>(*anchor_) : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return anchor_ && *anchor_; }
  friend bool operator==(const Weak& weak, const T* node) { return weak.get() == node; }

 private:
  std::shared_ptr<Node*> anchor_;  // where the node's address stands as long as the node lives
};
