#include "core/loop.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/clock.h"
#include "core/host.h"
#include "core/log.h"

namespace {

constexpr double kForever = std::numeric_limits<double>::infinity();
// So many rounds of calls that add calls are taken for a fault; the rest waits for the next frame.
constexpr int kMostRoundsAtFrameEnd = 1000;
// How long a program without a window rests between frames that only have their regular work.
constexpr double kRestSeconds = 1.0 / 60;

}  // namespace

// The loop of this process. It is never destroyed, since anything may still hold a booking at the
// end.
Loop& loop() {
  static Loop* const only = new Loop;
  return *only;
}

// Runs one frame in which `seconds` pass.
void Loop::advance(double seconds) {
  frame_seconds_ = seconds;
  time_ += seconds;
  make_due(next_frame_, kForever);
  make_due(frame_work_, kForever);
  make_due(timers_, time_);
  for (int round = 0; !frame_end_.empty(); ++round) {
    if (round == kMostRoundsAtFrameEnd) {
      Log::warning(
          "calls at the end of a frame keep adding calls; the rest waits for the next one");
      break;
    }
    make_due(frame_end_, kForever);
  }
}

// Runs frames until the condition holds, for programs without a window. Gives up when the time is
// over, or as soon as nothing is booked that could still change anything.
bool Loop::run_until(const std::function<bool()>& condition, double limit_seconds) {
  Clock& clock = *host().clock;
  int64_t frame_start = clock.microseconds();
  const int64_t end = frame_start + static_cast<int64_t>(limit_seconds * 1e6);
  while (!condition()) {
    const double rest = seconds_to_next_call();
    if (rest == kForever || frame_start >= end) return false;
    clock.sleep(std::min(static_cast<int64_t>(std::ceil(rest * 1e6)), end - frame_start));
    const int64_t now = clock.microseconds();
    advance(static_cast<double>(now - frame_start) / 1e6);
    frame_start = now;
  }
  return true;
}

// Makes a call once, when the next frame begins.
Booking Loop::at_next_frame(Call call) {
  return book(next_frame_, 0, std::move(call));
}

// Makes a call in each frame, beginning with the next one. Lower turns come first.
Booking Loop::each_frame(FrameCall call, int turn) {
  return book(
      frame_work_, turn, [this, call = std::move(call)] { call(frame_seconds_); }, 0);
}

// Makes a call once, when so many seconds have passed.
Booking Loop::after(double seconds, Call call) {
  return book(timers_, time_ + seconds, std::move(call));
}

// Makes a call every so many seconds, but once a frame at most.
Booking Loop::every(double seconds, Call call) {
  return book(timers_, time_ + seconds, std::move(call), std::max(seconds, 1e-6));
}

// Makes a call once, at the end of this frame.
Booking Loop::at_frame_end(Call call) {
  return book(frame_end_, 0, std::move(call));
}

// Keeps a call until its time comes.
Booking Loop::book(Calls& calls, double when, Call make, std::optional<double> step) {
  auto call = std::make_shared<Booking::Call>();
  call->make = std::move(make);
  call->step = step;
  calls.emplace(Place(when, next_number_++), call);
  return Booking(std::move(call));
}

// Makes the calls whose time has come, except those that are booked meanwhile.
void Loop::make_due(Calls& calls, double until) {
  const uint64_t first_new = next_number_;
  auto next = calls.begin();
  while (next != calls.end() && next->first.first <= until) {
    const Place place = next->first;
    if (place.second < first_new) make(calls, place);
    next = calls.upper_bound(place);  // any call may have changed the list
  }
}

// Makes one call, unless it was called off, and books it again if it repeats.
void Loop::make(Calls& calls, Place place) {
  auto entry = calls.extract(place);
  const std::shared_ptr<Booking::Call> call = entry.mapped();
  if (call->off) return;
  if (call->step) {
    // Nobody wants a burst after a long frame: what was missed is not made up for.
    const double next = place.first + *call->step;
    const bool late = &calls == &timers_ && next <= time_;
    entry.key().first = late ? time_ + *call->step : next;
    calls.insert(std::move(entry));
  }
  call->off = !call->step;
  Call make = std::move(call->make);  // it may call itself off while it runs
  if (make) make();
  if (!call->off) call->make = std::move(make);
}

// Tells how long nothing happens: 0 if somebody waits for a frame, forever if nothing is booked.
double Loop::seconds_to_next_call() {
  if (!next_frame_.empty() || !frame_end_.empty()) return 0;
  const auto is_off = [](const auto& entry) { return entry.second->off; };
  std::erase_if(frame_work_, is_off);
  std::erase_if(timers_, is_off);
  const double rest = frame_work_.empty() ? kForever : kRestSeconds;
  return timers_.empty() ? rest : std::clamp(timers_.begin()->first.first - time_, 0.0, rest);
}
