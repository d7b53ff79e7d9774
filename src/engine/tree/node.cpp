#include "engine/tree/node.h"

#include <algorithm>

#include "core/loop.h"
#include "engine/tree/animation_course.h"
#include "engine/tree/root.h"

namespace {

// How many nodes are being destroyed, one within another.
int destroying = 0;

// The nodes that go at the end of this frame.
class Leaving {
 public:
  void add(Node* node) {
    nodes_.push_back(node);
    if (!end_.pending()) end_ = loop().at_frame_end([this] { let_go(); });
  }
  void remove(const Node* node) { std::erase(nodes_, node); }

 private:
  // Each may take others of the list along.
  void let_go() {
    while (!nodes_.empty()) {
      Node* const node = nodes_.front();
      nodes_.erase(nodes_.begin());
      std::unique_ptr<Node> owned(node->parent() ? node->take_out().release() : node);
      ++destroying;
      owned.reset();
      --destroying;
    }
  }

  std::vector<Node*> nodes_;
  Booking end_;
};

// The one list of this process. It is never destroyed, since nodes may go at the very end.
Leaving& leaving() {
  static Leaving* const only = new Leaving;
  return *only;
}

}  // namespace

Node::Node() = default;

Node::~Node() {
  end_tasks();
  count_as_gone();
  leaving().remove(this);
  ++destroying;
  children_.clear();
  --destroying;
}

// Comes in place of the plain destruction: a dropped node stays whole until the end of the frame.
// What is below a destroyed node goes at once.
void Node::operator delete(Node* node, std::destroying_delete_t tag) {
  if (destroying > 0) {
    TaskOwner::operator delete(node, tag);
  } else {
    node->count_as_gone();
    leaving().add(node);
  }
}

// Puts a node below this one.
void Node::take_in(size_t index, std::unique_ptr<Node> child) {
  Node* const added = child.get();
  added->parent_ = this;
  children_.insert(children_.begin() + static_cast<ptrdiff_t>(std::min(index, children_.size())),
                   std::move(child));
  if (root_) added->enter(root_);
  children_changed();
}

// Takes the node from its parent. Nothing comes of it if the node is elsewhere once it has left.
std::unique_ptr<Node> Node::take_out() {
  if (root_) leave();
  if (!parent_ || root_) return nullptr;
  Node* const parent = parent_;
  const auto place = parent->children_.begin() + static_cast<ptrdiff_t>(index());
  std::unique_ptr<Node> taken = std::move(*place);
  parent->children_.erase(place);
  parent_ = nullptr;
  parent->children_changed();
  return taken;
}

// Empties the node.
void Node::clear() {
  while (!children_.empty()) children_.back()->take_out();
}

// Frees the node at the end of this frame.
void Node::free() {
  if (gone_) return;
  count_as_gone();
  leaving().add(this);
}

// Its place among the nodes below its parent.
size_t Node::index() const {
  const auto is_this = [this](const auto& child) { return child.get() == this; };
  const auto& all = parent_->children_;
  return static_cast<size_t>(std::find_if(all.begin(), all.end(), is_this) - all.begin());
}

// Changes its place among the nodes below its parent.
void Node::move_to(size_t index) {
  auto& all = parent_->children_;
  const auto from = all.begin() + static_cast<ptrdiff_t>(this->index());
  const auto to = all.begin() + static_cast<ptrdiff_t>(std::min(index, all.size() - 1));
  if (from < to) {
    std::rotate(from, from + 1, to + 1);
  } else {
    std::rotate(to, from, from + 1);
  }
  parent_->children_changed();
}

// Tells whether another node is among those above this one.
bool Node::is_below(const Node* other) const {
  for (const Node* node = parent_; node; node = node->parent_) {
    if (node == other) return true;
  }
  return false;
}

// Looks a node up by its name.
Node* Node::find(std::string_view name) const {
  for (const auto& child : children_) {
    if (child->name_ == name) return child.get();
  }
  for (const auto& child : children_) {
    if (Node* const found = child->find(name)) return found;
  }
  return nullptr;
}

// Leaves a note, in place of an earlier one of the same name.
void Node::set_note(std::string_view name, std::any value) {
  for (Note& note : notes_) {
    if (note.name == name) {
      note.value = std::move(value);
      return;
    }
  }
  notes_.push_back({std::string(name), std::move(value)});
}

// Looks a note up.
const std::any* Node::find_note(std::string_view name) const {
  for (const Note& note : notes_) {
    if (note.name == name) return &note.value;
  }
  return nullptr;
}

// Makes a call at the end of this frame, if the node is still there.
void Node::at_frame_end(std::function<void()> call) {
  keep(loop().at_frame_end(std::move(call)));
}

// Makes a call later, if the node is still there.
void Node::after(double seconds, std::function<void()> call) {
  keep(loop().after(seconds, std::move(call)));
}

// Has a call end with the node.
void Node::keep(Booking call) {
  std::erase_if(calls_, [](const Booking& one) { return !one.pending(); });
  calls_.push_back(std::move(call));
}

// Begins an animation without steps.
Animation Node::animate() {
  std::erase_if(animations_, [](const auto& one) { return one->over(); });
  animations_.push_back(std::make_shared<Animation::Course>(this));
  return Animation(animations_.back());
}

// Turns the work of each frame on or off.
void Node::set_working(bool working) {
  if (working == work_.pending()) return;
  work_ = Booking();
  if (!working) return;
  work_ = loop().each_frame([this](double seconds) {
    if (!resting()) frame(seconds);
  });
}

// Tells whether time stands still for the node.
bool Node::resting() const {
  if (!root_) return true;
  if (!root_->paused()) return false;
  for (const Node* node = this; node; node = node->parent_) {
    if (node->never_paused_) return false;
  }
  return true;
}

// Opens or closes one of the ways of input.
void Node::set_hears(Hearing way, bool hears) {
  const auto bit = static_cast<uint8_t>(1 << static_cast<int>(way));
  hearing_ = static_cast<uint8_t>(hears ? hearing_ | bit : hearing_ & ~bit);
}

// Tells the root, which may have to show it.
void Node::children_changed() {
  if (root_) root_->tree_changed();
}

// Comes into the tree with all below. Any of the calls may change what is there.
void Node::enter(Root* root) {
  root_ = root;
  entered();
  for (size_t i = 0; root_ && i < children_.size(); ++i) {
    if (!children_[i]->root_) children_[i]->enter(root_);
  }
  if (root_ && !std::exchange(was_ready_, true)) ready();
}

// Leaves the tree with all below.
void Node::leave() {
  for (size_t i = children_.size(); i-- > 0;) {
    if (i < children_.size() && children_[i]->root_) children_[i]->leave();
  }
  left();
  root_ = nullptr;
}

// From now on no handle finds the node or what is below it.
void Node::count_as_gone() {
  gone_ = true;
  if (anchor_) *anchor_ = nullptr;
  for (const auto& child : children_) child->count_as_gone();
}

// Where weak handles look for the node.
const std::shared_ptr<Node*>& Node::anchor() {
  if (!anchor_) anchor_ = std::make_shared<Node*>(gone_ ? nullptr : this);
  return anchor_;
}
