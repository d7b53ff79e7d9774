#pragma once

#include <any>
#include <functional>
#include <memory>
#include <new>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/booking.h"
#include "core/task_owner.h"
#include "engine/tree/animation.h"
#include "engine/tree/weak.h"

class Control;
class Root;
struct InputEvent;

// The ways on which input reaches a node beside the pointer and the focus; see Stage.
enum class Hearing { kInput, kUnhandledInput, kUnhandledKeys, kShortcuts };

// A part of what the player sees and hears: a control, a layer, a service of a screen. Nodes form a
// tree, in which each belongs to the one above it.
//
//   auto& column = panel.add<Column>(28);          // made in place
//   column.add(UiDesign::text("…"));               // or by somebody else
//   if (auto* close = panel.find<Button>("Close")) close->free();
//
// When a node comes into the tree under the Root, entered() is called, from the top down, and the
// first time also ready(), from the bottom up: a node's children are ready before it is.
//
// A node that is freed, or whose owner drops it, stays whole until the end of the frame, so code
// may free the very node that it runs in. Whatever belongs to the node ends with it: the nodes
// below it, its tasks, its animations, its calls and the bookings among its members.
class Node : public TaskOwner {
 public:
  Node();
  ~Node() override;
  static void operator delete(Node* node, std::destroying_delete_t);

  const std::string& name() const { return name_; }
  void set_name(std::string name) { name_ = std::move(name); }

  // Adds a new node below this one, behind the others.
  template <class T, class... Arguments>
  T& add(Arguments&&... arguments) {
    return add(std::make_unique<T>(std::forward<Arguments>(arguments)...));
  }
  template <class T>
  T& add(std::unique_ptr<T> child) {
    return insert(children_.size(), std::move(child));
  }
  template <class T>
  T& insert(size_t index, std::unique_ptr<T> child) {
    T& added = *child;
    take_in(index, std::move(child));
    return added;
  }
  // Takes the node out of the tree; whoever gets it owns it.
  std::unique_ptr<Node> take_out();
  // Takes the nodes below out at once and lets them go.
  void clear();
  // Lets the node go at the end of this frame; until then it keeps its place.
  void free();

  Node* parent() const { return parent_; }
  const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
  size_t index() const;
  void move_to(size_t index);
  bool is_below(const Node* other) const;
  // The first node below this one that has the name, level by level on the way down.
  Node* find(std::string_view name) const;
  template <class T>
  T* find(std::string_view name) const {
    return dynamic_cast<T*>(find(name));
  }

  Root* root() const { return root_; }
  bool in_tree() const { return root_ != nullptr; }

  // Notes that others leave on the node; one that is missing or of another type reads as `T()`.
  template <class T>
  T note(std::string_view name) const {
    const std::any* const found = find_note(name);
    const T* const value = found ? std::any_cast<T>(found) : nullptr;
    return value ? *value : T();
  }
  void set_note(std::string_view name, std::any value);
  bool has_note(std::string_view name) const { return find_note(name) != nullptr; }

  // Makes a call when this frame ends, or when so many seconds have passed, unless the node is
  // gone.
  void at_frame_end(std::function<void()> call);
  void after(double seconds, std::function<void()> call);
  // Begins an animation that belongs to this node. It rests while the node is out of the tree.
  Animation animate();

  // Whether frame() is called.
  void set_working(bool working);
  bool working() const { return work_.pending(); }
  // Whether the node and those below it go on while the game is paused.
  void set_never_paused(bool never) { never_paused_ = never; }
  // Whether work and animations rest: out of the tree, or paused.
  bool resting() const;

  // Whether input reaches the node on one of these ways; at first it does on all.
  void set_hears(Hearing way, bool hears);
  bool hears(Hearing way) const { return hearing_ & 1 << static_cast<int>(way); }
  // What the node does with it. Giving true keeps the event from going any further.
  virtual bool input(const InputEvent&) { return false; }
  virtual bool unhandled_input(const InputEvent&) { return false; }
  virtual bool unhandled_key(const InputEvent&) { return false; }
  virtual bool shortcut(const InputEvent&) { return false; }

  virtual Control* as_control() { return nullptr; }

 protected:
  virtual void ready() {}
  virtual void entered() {}
  virtual void left() {}  // from the bottom up; the node is still in its place
  // The node's work in each frame, in the loop's first turn; animations come in the next turn.
  virtual void frame(double /*seconds*/) {}
  // Something changed among the nodes directly below this one.
  virtual void children_changed();

  void set_root(Root* root) { root_ = root; }  // for the Root itself

 private:
  friend class Animation;
  friend class Root;
  template <class T>
  friend class Weak;
  struct Note {
    std::string name;
    std::any value;
  };

  void take_in(size_t index, std::unique_ptr<Node> child);
  void enter(Root* root);
  void leave();
  void count_as_gone();
  void keep(Booking call);
  const std::any* find_note(std::string_view name) const;
  const std::shared_ptr<Node*>& anchor();

  std::string name_;
  Node* parent_ = nullptr;
  Root* root_ = nullptr;
  std::vector<std::unique_ptr<Node>> children_;
  std::vector<Note> notes_;
  std::shared_ptr<Node*> anchor_;  // for weak handles; none until somebody wants one
  Booking work_;
  std::vector<Booking> calls_;
  std::vector<std::shared_ptr<Animation::Course>> animations_;
  uint8_t hearing_ = 0xf;
  bool was_ready_ = false;
  bool never_paused_ = false;
  bool gone_ = false;  // was freed or dropped
};
