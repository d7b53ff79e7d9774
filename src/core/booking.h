#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <utility>

// A call that the loop is going to make. It is called off when its booking goes or is replaced, so
// an object that keeps its bookings as members is never called after its end.
class Booking {
 public:
  // What the loop knows of the call.
  struct Call {
    std::function<void()> make;
    std::optional<double> step;  // how far its time moves on when it is made again; none for once
    bool off = false;            // made for the last time, or called off
  };

  Booking() = default;
  explicit Booking(std::shared_ptr<Call> call) : call_(std::move(call)) {}
  Booking(Booking&& other) noexcept : call_(std::move(other.call_)) {}
  Booking& operator=(Booking&& other) noexcept;
  ~Booking() { call_off(); }

  void call_off();
  // Tells whether the call is still to come.
  bool pending() const { return call_ && !call_->off; }

 private:
  std::shared_ptr<Call> call_;
};
