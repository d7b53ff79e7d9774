#pragma once

// How an animation gets from its start to its end: each curve takes the share of the time that has
// passed and gives the share of the way, both from 0 to 1.
using Easing = float (*)(float time);

namespace ease {

float linear(float time);
float sine_in_out(float time);
float sine_out(float time);
float quadratic_out(float time);
float quadratic_in_out(float time);
float cubic_in(float time);
float cubic_out(float time);
float back_out(float time);

}  // namespace ease
