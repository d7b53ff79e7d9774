#include "core/node_memory.h"

#include <array>
#include <new>

namespace {

// Nodes stand by their size, in steps of 32 bytes up to 1 kB. All that ever waits is 16 MB.
constexpr size_t kStep = 32;
constexpr size_t kSizes = 32;
constexpr int kMostWaiting = 1000;

struct Waiting {
  Waiting* next;
};

struct Shelf {
  Waiting* first = nullptr;
  int count = 0;
};

// The shelf of that size; null for large nodes, which are rare.
Shelf* shelf_of(size_t bytes) {
  static constinit std::array<Shelf, kSizes> shelves;
#if __has_feature(address_sanitizer)
  return nullptr;  // it would no longer see who uses a node that is gone
#endif
  const size_t size = (bytes - 1) / kStep;
  return size < kSizes ? &shelves[size] : nullptr;
}

}  // namespace

void* NodeMemory::take(size_t bytes) {
  Shelf* const shelf = shelf_of(bytes);
  if (!shelf) return ::operator new(bytes);
  if (!shelf->first) return ::operator new((bytes + kStep - 1) / kStep * kStep);
  --shelf->count;
  Waiting* const found = shelf->first;
  shelf->first = found->next;
  return found;
}

void NodeMemory::give_back(void* memory, size_t bytes) {
  Shelf* const shelf = shelf_of(bytes);
  if (!shelf || shelf->count == kMostWaiting) return ::operator delete(memory);
  ++shelf->count;
  shelf->first = new (memory) Waiting{shelf->first};
}
