// How the events of a battle move over its field.
#include <cmath>

#include "core/is.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/battle_field.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr Color kHealed = Color::hex(0x73d6a0);
constexpr Color kProtected = Color::hex(0x66cbd7);
constexpr Color kHurt = Color::hex(0xff7f7f);
constexpr Color kOther = Color::hex(0xd7b66f);

Color color_of(const std::string& kind) {
  return kind == "healing"                      ? kHealed
         : kind == "shield" || kind == "summon" ? kProtected
         : kind == "damage" || kind == "death"  ? kHurt
                                                : kOther;
}

void flash(Control& card, const Color& tint) {
  card.set_tint(tint.mixed(kWhite, 0.25f));
  card.animate().to(kTint, kWhite, 0.24);
}

// Whoever strikes with his hands steps towards the one he strikes.
void lunge(Control& card, Vec2 way) {
  constexpr float kStep = 24;
  const float length = std::hypot(way.x, way.y);
  if (length == 0) return;
  card.animate().to(kShift, way * (kStep / length), 0.1).to(kShift, {}, 0.12);
}

void shoot(Control& above, Vec2 from, Vec2 to, const Color& tint) {
  constexpr Vec2 kSize{16, 16};
  auto& bolt = above.add<Panel>(Style::flat(tint));
  bolt.set_size(kSize).set_position(from);
  bolt.animate().to(kPosition, to, 0.2).then([&bolt] { bolt.free(); });
}

void float_up(Control& above, const std::string& text, Vec2 at, const Color& tint) {
  constexpr Vec2 kOffset{50, 25};
  constexpr Color kOutline{0.12f, 0.09f, 0.07f, 0.85f};
  auto& label = above.add(UiDesign::text(text, 44, tint, false));
  label.set_outline(kOutline, 5).set_position(at - kOffset);
  label.animate().to(kPosition, at - kOffset - Vec2{0, 35}, 0.25).then([&label] { label.free(); });
}

}  // namespace

void BattleField::animate_events(const Value& visual_events, Control& above) {
  const auto center = [&](const Control& card) {
    return card.stage_rect().center() - above.stage_rect().position;
  };
  for (const Value& event : visual_events) {
    const std::string kind = event.text("visual_kind");
    if (Is::one_of(event["visual_kind"], {"", "system", "intent"})) continue;
    const std::string motion = kind == "action" ? event.text("motion_type") : "";
    const Color tint = color_of(kind);
    BattleCard* const source = card_of(event["source_unit_id"]);
    Value targets = event["target_unit_ids"];
    if (targets.empty()) targets = Value::array({event["source_unit_id"]});
    for (const Value& id : targets) {
      BattleCard* const target = card_of(id);
      if (!target) continue;
      const Vec2 place = center(*target);
      flash(*target, tint);
      if (source && motion == "melee") {
        lunge(*source, place - center(*source));
      } else if (source && (motion == "ranged" || motion == "magic")) {
        shoot(above, center(*source), place, motion == "magic" ? kProtected : kOther);
      }
      const std::string caption = BattleWords::caption(event);
      if (!caption.empty()) float_up(above, caption, place, tint);
    }
  }
}
