#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <utility>

#include "core/booking.h"

// The game's one loop, on its one thread, with or without a window. A frame goes like this:
//   1. time moves on by what the caller says;
//   2. whoever waited for the next frame goes on, in the order of asking;
//   3. the work of each frame is done, by turn, then in the order of booking;
//   4. timers that are due fire, by due time, then in the order of booking;
//   5. the calls for the end of the frame are made, those added meanwhile too.
// What is booked in steps 2 to 4 for the same step waits for the next frame. A window's program
// reads its input before advance() and draws after it; animations are work of a later turn.
class Loop {
 public:
  using Call = std::function<void()>;
  using FrameCall = std::function<void(double seconds)>;

  void advance(double seconds);
  bool run_until(const std::function<bool()>& condition, double limit_seconds);

  // Seconds that all frames so far lasted together.
  double time() const { return time_; }

  [[nodiscard]] Booking at_next_frame(Call call);
  [[nodiscard]] Booking each_frame(FrameCall call, int turn = 0);
  [[nodiscard]] Booking after(double seconds, Call call);
  [[nodiscard]] Booking every(double seconds, Call call);
  [[nodiscard]] Booking at_frame_end(Call call);

 private:
  friend Loop& loop();
  using Place = std::pair<double, uint64_t>;  // due time or turn, then the number of the booking
  using Calls = std::map<Place, std::shared_ptr<Booking::Call>>;

  Loop() = default;
  Booking book(Calls& calls, double when, Call make, std::optional<double> step = {});
  void make_due(Calls& calls, double until);
  void make(Calls& calls, Place place);
  double seconds_to_next_call();

  double time_ = 0;
  double frame_seconds_ = 0;
  uint64_t next_number_ = 0;
  Calls next_frame_;
  Calls frame_work_;
  Calls timers_;
  Calls frame_end_;
};

Loop& loop();
