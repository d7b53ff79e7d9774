#pragma once

#include <cstdint>

// A colour, each part from 0 to 1. As a tint it is multiplied with what is drawn.
struct Color {
  float red = 1;
  float green = 1;
  float blue = 1;
  float alpha = 1;

  // From the usual six digits: Color::hex(0x8e5244).
  static constexpr Color hex(uint32_t rgb, float alpha = 1) {
    return {(rgb >> 16 & 255) / 255.0f, (rgb >> 8 & 255) / 255.0f, (rgb & 255) / 255.0f, alpha};
  }
  constexpr Color with_alpha(float value) const { return {red, green, blue, value}; }
  // Moves each part towards another colour: not at all at 0, all the way at 1.
  constexpr Color mixed(const Color& other, float amount) const {
    return {red + (other.red - red) * amount, green + (other.green - green) * amount,
            blue + (other.blue - blue) * amount, alpha + (other.alpha - alpha) * amount};
  }
  friend constexpr Color operator*(const Color& a, const Color& b) {
    return {a.red * b.red, a.green * b.green, a.blue * b.blue, a.alpha * b.alpha};
  }
  friend constexpr bool operator==(const Color&, const Color&) = default;
};

constexpr Color kWhite;
constexpr Color kClear{1, 1, 1, 0};
