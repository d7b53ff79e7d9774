#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <utility>

#include "core/node_memory.h"

// A list that begins in the room right behind itself, so that whoever holds it last and was made
// with that room (by `make_with_room`) lies in memory as one piece. It moves out when it outgrows
// it.
template <class Item>
class TrailingItems {
 public:
  // `room` is the number of items for which there is room behind the list.
  explicit TrailingItems(size_t room)
      : first_(own_room()), capacity_(static_cast<uint32_t>(room)) {}
  TrailingItems(const TrailingItems&) = delete;
  ~TrailingItems() {
    std::destroy(begin(), end());
    if (first_ != own_room()) ::operator delete(first_);
  }

  Item* begin() { return first_; }
  Item* end() { return first_ + size_; }
  const Item* begin() const { return first_; }
  const Item* end() const { return first_ + size_; }
  size_t size() const { return size_; }
  Item& operator[](size_t index) { return first_[index]; }
  const Item& operator[](size_t index) const { return first_[index]; }

  void reserve(size_t count) {
    if (count <= capacity_) return;
    Item* const larger = static_cast<Item*>(::operator new(count * sizeof(Item)));
    std::uninitialized_move(begin(), end(), larger);
    std::destroy(begin(), end());
    if (first_ != own_room()) ::operator delete(first_);
    first_ = larger;
    capacity_ = static_cast<uint32_t>(count);
  }
  void push_back(Item item) {
    if (size_ == capacity_) reserve(std::max<size_t>(4, size_t{2} * capacity_));
    new (first_ + size_) Item(std::move(item));
    ++size_;
  }
  void insert(size_t index, Item item) {
    push_back(std::move(item));
    std::rotate(first_ + index, end() - 1, end());
  }
  void erase(size_t index) {
    std::move(first_ + index + 1, end(), first_ + index);
    --size_;
    std::destroy_at(end());
  }

 private:
  Item* own_room() { return reinterpret_cast<Item*>(this + 1); }

  Item* first_;
  uint32_t size_ = 0;
  uint32_t capacity_;
};

// Makes a holder of such a list with room for so many items behind it. The holder keeps the size of
// its memory in `bytes`.
template <class Holder, class Item>
Holder* make_with_room(size_t room) {
  const size_t bytes = sizeof(Holder) + room * sizeof(Item);
  Holder* const holder = new (NodeMemory::take(bytes)) Holder(room);
  holder->bytes = static_cast<uint32_t>(bytes);
  return holder;
}

template <class Holder>
void delete_with_room(Holder* holder) {
  const size_t bytes = holder->bytes;
  holder->~Holder();
  NodeMemory::give_back(holder, bytes);
}
