#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

#include "sim/battle/unit.h"

namespace battles {

// Some of the living units, in an order that matters. No more than two full formations ever live at
// once, so a list needs no memory of its own.
class UnitList {
 public:
  static constexpr size_t kMost = size_t{2} * Slot::kRows * Slot::kColumns;

  UnitList() = default;
  explicit UnitList(Unit& unit) { push(unit); }

  void push(Unit& unit) {
    if (size_ < kMost) units_[size_++] = &unit;
  }
  size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  Unit& operator[](size_t index) const { return *units_[index]; }
  Unit** begin() { return units_.data(); }
  Unit** end() { return units_.data() + size_; }
  Unit* const* begin() const { return units_.data(); }
  Unit* const* end() const { return units_.data() + size_; }

  // Those of them for whom the test holds, in the same order.
  template <class Test>
  UnitList where(Test test) const {
    UnitList chosen;
    for (Unit* unit : *this) {
      if (test(*unit)) chosen.push(*unit);
    }
    return chosen;
  }
  template <class Test>
  bool any(Test test) const {
    return std::any_of(begin(), end(), [&](const Unit* unit) { return test(*unit); });
  }
  template <class Test>
  int64_t count(Test test) const {
    return std::count_if(begin(), end(), [&](const Unit* unit) { return test(*unit); });
  }
  bool has(const Unit& unit) const {
    return any([&](const Unit& other) { return &other == &unit; });
  }

  // Their ids, as events name them.
  Value ids() const {
    Value ids = Value::array();
    for (const Unit* unit : *this) ids.push(unit->id);
    return ids;
  }

 private:
  std::array<Unit*, kMost> units_;
  size_t size_ = 0;
};

}  // namespace battles
