#include "loudness.h"

#include <algorithm>
#include <vector>

namespace {

// Two filters one after the other weigh a signal as ears do: the head lifts what is high, and what
// is very low counts little.
struct Weighing {
  double b0, b1, b2, a1, a2;
  double first = 0;
  double second = 0;

  double take(double sample) {
    const double out = b0 * sample + first;
    first = b1 * sample - a1 * out + second;
    second = b2 * sample - a2 * out;
    return out;
  }
};

// The mean square of each tenth of a second.
std::vector<double> power(const Signal& signal) {
  Weighing head{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241,
                0.73248077421585};
  Weighing low{1, -2, 1, -1.99004745483398, 0.99007225036621};
  constexpr size_t kStep = kRate / 10;
  std::vector<double> steps((signal.size() + kStep - 1) / kStep);
  for (size_t i = 0; i < signal.size(); ++i) {
    const double sample = low.take(head.take(signal[i]));
    steps[i / kStep] += sample * sample / kStep;
  }
  return steps;
}

double level(double power) {
  return -0.691 + 10 * std::log10(std::max(power, 1e-12));
}

// The mean of what is louder than a limit.
double mean_above(const std::vector<double>& blocks, double limit) {
  double sum = 0;
  int count = 0;
  for (const double block : blocks) {
    if (level(block) <= limit) continue;
    sum += block;
    ++count;
  }
  return count == 0 ? 0 : sum / count;
}

}  // namespace

double loudness_of(const Signal& left, const Signal& right) {
  const std::vector<double> one = power(left);
  const std::vector<double> other = power(right);
  std::vector<double> blocks;  // of 0.4 seconds, or all of a shorter sound
  const size_t length = std::min<size_t>(4, one.size());
  for (size_t i = 0; i + length <= one.size(); ++i) {
    double sum = 0;
    for (size_t step = i; step < i + length; ++step) sum += one[step] + other[step];
    blocks.push_back(sum / static_cast<double>(length));
  }
  // Pauses don't make a piece any softer.
  return level(mean_above(blocks, level(mean_above(blocks, -70)) - 10));
}
