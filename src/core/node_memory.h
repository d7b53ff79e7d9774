#pragma once

#include <cstddef>

// Memory for the nodes of documents. They come and go by the thousands, so what is given back waits
// for the next node of about that size.
struct NodeMemory {
  static void* take(size_t bytes);
  // `bytes` is what was asked for when it was taken.
  static void give_back(void* memory, size_t bytes);
};
