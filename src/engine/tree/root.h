#pragma once

#include <memory>

#include "engine/tree/node.h"

// The top of the tree. One of the nodes directly below it is the current scene; the others outlive
// any change of scene, as the boot screen does.
class Root : public Node {
 public:
  Root() { set_root(this); }
  ~Root() override { close(); }

  // Lets the current scene go at the end of the frame and puts another in its place.
  void change_scene(std::unique_ptr<Node> scene);
  Node* scene() const { return scene_.get(); }

  // Stops the work and the animations of all nodes, but for those that are never paused.
  void set_paused(bool paused) { paused_ = paused; }
  bool paused() const { return paused_; }

  // Told by the nodes: something came, went or changed its place.
  virtual void tree_changed() {}

 protected:
  // Has all nodes leave. A derived root does it first thing in its destructor, while it is whole.
  void close();

 private:
  Weak<Node> scene_;
  bool paused_ = false;
};
