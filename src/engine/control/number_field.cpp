#include "engine/control/number_field.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "engine/control/button.h"
#include "engine/control/text_field.h"

namespace {

constexpr float kButtonWidth = 84;

}  // namespace

NumberField::NumberField(int64_t least, int64_t most, int font_size)
    : Chained(8.0f), least_(least), most_(most), value_(least) {
  add<Button>("−", font_size).set_min_width(kButtonWidth).on_press([this] { choose(value_ - 1); });
  field_ = &add<TextField>(std::to_string(value_), font_size);
  field_->set_allowed("-0123456789").grow_width();
  field_->finished.connect([this] { take_written(); });
  add<Button>("+", font_size).set_min_width(kButtonWidth).on_press([this] { choose(value_ + 1); });
}

// Shows the nearest number that is allowed.
NumberField& NumberField::set_value(int64_t value) {
  value_ = std::clamp(value, least_, most_);
  field_->set_text(std::to_string(value_));
  return *this;
}

// Changes the number for the player.
void NumberField::choose(int64_t value) {
  const int64_t before = value_;
  set_value(value);
  if (value_ != before) changed.emit(value_);
}

// Takes what was written, once it is finished. What is no number brings the old one back.
void NumberField::take_written() {
  const std::string& text = field_->text();
  int64_t written = value_;
  const auto end = text.data() + text.size();
  const auto result = std::from_chars(text.data(), end, written);
  const bool too_long = result.ec == std::errc::result_out_of_range;
  if (too_long) written = text[0] == '-' ? least_ : most_;
  choose(too_long || result.ptr == end ? written : value_);
}
