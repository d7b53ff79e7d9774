/*
 * Paints the demon's room over a dark ground and runs it through a shader that dims its edges and
 * foot. The constructor places the layers; `ready` then finds the painting by its name, sets the
 * shader and, unless less motion is wanted, starts the glow and fades the whole in.
 */
#include "ui_dev/demon_room_atmosphere.h"

#include <cmath>
#include <numbers>

#include "engine/control/panel.h"
#include "engine/control/stage.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr float kWidth = 1080;

// Darker at the edges, and lost in the dark below.
constexpr char kGloom[] = R"(
uniform float glow;
uniform float sides;  // whether there is more dark beside the room
vec4 shade(vec2 place) {
  vec4 color = picture(place);
  vec3 warm = color.rgb * vec3(0.79 + glow, 0.66, 0.62);
  float away = length((place - vec2(0.5, 0.42)) * vec2(1.0, 0.85));
  warm *= 1.0 - 0.58 * smoothstep(0.20, 0.72, away);
  warm *= 1.0 - sides * smoothstep(0.30, 0.50, abs(place.x - 0.5));
  return vec4(mix(warm, vec3(0.063, 0.043, 0.043), smoothstep(0.70, 1.0, place.y)), color.a);
}
)";

}  // namespace

DemonRoomAtmosphere::DemonRoomAtmosphere() {
  cover();
  add<Panel>(Style::flat(Color::hex(0x100b0b))).cover();
  add(Phase8Art::picture("demon-room.png", {}, Fit::kCover))
      .set_name("SuppliedDemonRoomBackground")
      .pin({0.5f, 0, 0.5f, 0.64f}, {-kWidth / 2, 0, kWidth / 2, 0});
}

void DemonRoomAtmosphere::ready() {
  auto& painting = *find<PictureView>("SuppliedDemonRoomBackground");
  const auto shader = std::make_shared<Shader>(kGloom);
  painting.set_shader(shader);
  // The painting is 1080 wide, so only a wider stage shows its side edges, which then have to melt
  // into the dark.
  shader->set("sides", stage()->size().x > kWidth ? 1 : 0);
  // Leaving before the opacity is set to 0 keeps the room visible without the fade.
  if (UiMotion::reduced_motion) return;
  // One breath takes 2π / 1.25, about 5.03 seconds. A full turn ends where the sine began, so the
  // repeat shows no jump.
  constexpr double kBreath = 2 * std::numbers::pi / 1.25;
  constexpr float kTurn = 2 * std::numbers::pi_v<float>;
  painting.animate()
      .pass(0, kTurn, kBreath, ease::linear,
            [shader](float turn) { shader->set("glow", 0.018f * std::sin(turn)); })
      .forever();
  set_opacity(0);
  animate().to(kOpacity, 1, 0.65, ease::sine_out);
}
