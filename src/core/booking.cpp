#include "core/booking.h"

// Replaces the call: the earlier one is not made any more.
Booking& Booking::operator=(Booking&& other) noexcept {
  if (this != &other) {
    call_off();
    call_ = std::move(other.call_);
  }
  return *this;
}

// Keeps the call from being made (again).
void Booking::call_off() {
  const std::shared_ptr<Call> call = std::move(call_);
  if (!call) return;
  call->off = true;
  call->make = nullptr;
}
