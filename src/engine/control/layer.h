#pragma once

#include "engine/tree/node.h"

// Lifts all below it over the stage: layers of a higher order are drawn later and get the pointer
// first. What is in no layer has the order 0. Controls directly below lie on the stage itself,
// wherever the layer hangs in the tree.
class Layer : public Node {
 public:
  explicit Layer(int order) : order_(order) {}

  int order() const { return order_; }

 private:
  int order_;
};
