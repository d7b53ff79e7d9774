#include "engine/tree/root.h"

void Root::close() {
  end_tasks();
  if (in_tree()) leave();
}

// Changes the scene. The new one stands where the old one stood among the nodes that outlive it.
void Root::change_scene(std::unique_ptr<Node> scene) {
  Node* const old = scene_.get();
  const size_t place = old ? old->index() : 0;
  if (old) old->take_out();
  scene_ = scene.get();
  insert(place, std::move(scene));
}
