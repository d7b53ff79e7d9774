/*
 * Turns the stamina left into one strength, which an animation moves through the kStrength
 * property. Every step of it goes through set_strength, which passes the strength to the
 * background's shader and has the dark edges drawn anew. A shader attached later learns of it at
 * the next set_strength, so attach the background before the first update.
 */
#include "ui_dev/art/stamina_shade.h"

#include <algorithm>

#include "services/documents/stamina_rules.h"

namespace {

constexpr char kFade[] = R"(
uniform float fatigue;
vec4 shade(vec2 place) {
  vec4 color = picture(place);
  float grey = dot(color.rgb, vec3(0.299, 0.587, 0.114));
  return vec4(mix(color.rgb, vec3(grey), fatigue), color.a);
}
)";

constexpr Property<float, StaminaShade> kStrength{
    [](const StaminaShade& shade) { return shade.strength(); },
    [](StaminaShade& shade, const float& value) { shade.set_strength(value); }};

}  // namespace

void StaminaShade::set_strength(float strength) {
  strength_ = strength;
  // Even at full strength 35 percent of the colour stays.
  if (shader_) shader_->set("fatigue", strength * 0.65f);
  redraw();
}

void StaminaShade::attach_background(Control& picture) {
  shader_ = std::make_shared<Shader>(kFade);
  picture.set_shader(shader_);
}

// The last three moves show.
void StaminaShade::update_stamina(const Value& exploration) {
  const int64_t left = exploration["stamina"].integer("current", 4);
  const bool tires = StaminaRules::enabled(exploration);
  // With 4 or more left this is 0, with 3 a third, with 1 already 1; the clamp keeps 0 left from
  // going beyond.
  const float target = tires ? std::clamp(static_cast<float>(4 - left) / 3, 0.0f, 1.0f) : 0;
  // Two running transitions would both write the strength, so the old one ends first.
  transition_.stop();
  transition_ = animate().to(kStrength, target, 0.45);
}

void StaminaShade::draw(Canvas& canvas) {
  constexpr int kFrames = 20;
  constexpr float kWidth = 5;
  for (int i = 0; i < kFrames; ++i) {
    // Falls from 20/45 of the strength at the edge to 1/45 in the innermost frame, 100 units in.
    const float alpha = strength_ * static_cast<float>(kFrames - i) / 45;
    // Each lies close to the next: where two met, a line would show.
    const Rect frame = Rect{{}, size()}.grown(-kWidth * (static_cast<float>(i) + 0.5f));
    canvas.outline(frame, {0.05f, 0.04f, 0.035f, alpha}, kWidth);
  }
  canvas.rect({{}, size()}, {0.23f, 0.22f, 0.2f, strength_ * 0.13f});
}
