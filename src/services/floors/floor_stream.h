#pragma once

#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// A random stream that decides something about a floor. The floor's document keeps its state before
// and after, so that every decision can be drawn again.
class FloorStream {
 public:
  static inline const Value STREAM_LAYOUT_PREFERRED = RngService::STREAM_EXPLORATION_LAYOUT;
  static inline const Value STREAM_ROOM_PREFERRED = RngService::STREAM_EXPLORATION_ROOM_CONTENT;
  static inline const Value STREAM_SPECIAL_SLOT_PREFERRED =
      RngService::STREAM_EXPLORATION_SPECIAL_SLOT;
  static inline const Value STREAM_ENCOUNTER_PREFERRED = RngService::STREAM_EXPLORATION_ENCOUNTER;

  FloorStream(RngService& rng, const Value& name, const Value& context)
      : name_(name),
        context_(context),
        generator_(rng.get_stream(name.as_text(), context.as_text())) {
    if (generator_) before_ = snapshot();
  }

  bool is_available() const { return generator_ != nullptr; }
  Xoshiro128SS* operator->() { return generator_; }

  const Value& name() const { return name_; }
  const Value& context() const { return context_; }
  const Value& before() const { return before_; }
  // The state as it is now.
  Value snapshot() {
    if (last_.is_null() || last_draw_ != generator_->get_raw_draw_count()) {
      last_ = generator_->snapshot();
      last_draw_ = generator_->get_raw_draw_count();
    }
    return last_;
  }
  // {stream_name, stable_context_id, before, after}
  Value _stream_record() {
    return Object{{"stream_name", name_},
                  {"stable_context_id", context_},
                  {"before", before_},
                  {"after", snapshot()}};
  }

 private:
  Value name_;
  Value context_;
  Xoshiro128SS* generator_;
  Value before_;
  Value last_;
  int64_t last_draw_ = -1;
};
