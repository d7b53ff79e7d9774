#pragma once

#include <cstdint>
#include <utility>

#include "engine/control/box.h"

class TextField;

// A whole number that the player writes, or changes by one with the buttons beside it.
//
//   row.add<NumberField>(1, 100).set_value(floor).on_change([this](int64_t floor) { … });
class NumberField : public Chained<NumberField, Row> {
 public:
  NumberField(int64_t least, int64_t most, int font_size = 0);

  Signal<int64_t> changed;  // by the player
  template <class Function>
  NumberField& on_change(Function call) {
    changed.connect(std::move(call));
    return *this;
  }

  int64_t value() const { return value_; }
  // Tells nobody.
  NumberField& set_value(int64_t value);

 private:
  void choose(int64_t value);
  void take_written();

  int64_t least_;
  int64_t most_;
  int64_t value_;
  TextField* field_;
};
