// How the events of a battle move over its field.
#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "core/is.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/battle_field.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/ui_design.h"

namespace {

// A kind of event has one colour as a light on a card, and one in writing.
struct Hue {
  Color light;
  Color ink;
};
constexpr Hue kHealed{Color::hex(0x73d6a0), UiDesign::GREEN};
constexpr Hue kProtected{Color::hex(0x66cbd7), UiDesign::BLUE};
constexpr Hue kHurt{Color::hex(0xff7f7f), UiDesign::RED};
constexpr Hue kOther{Color::hex(0xd7b66f), UiDesign::GOLD};

const Hue& hue_of(const std::string& kind) {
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

// Shows a word over a card. What befalls somebody at the same moment stands line under line.
void float_up(Control& above, const std::string& text, Vec2 center, int line, const Color& ink) {
  constexpr int kSize = 48;
  constexpr float kRise = 35;
  constexpr Color kHalo{0.97f, 0.94f, 0.86f, 0.95f};
  auto& label = above.add(UiDesign::text(text, kSize, ink, false));
  label.set_outline(kHalo, 6);
  const Vec2 at = center - Vec2{label.needed_width() / 2, 25 - static_cast<float>(line * kSize)};
  label.set_position(at);
  label.animate().to(kPosition, at - Vec2{0, kRise}, 0.25).then([&label] { label.free(); });
}

}  // namespace

void BattleField::animate_events(const Value& visual_events, Control& above) {
  const auto center = [&](const Control& card) {
    return card.stage_rect().center() - above.stage_rect().position;
  };
  std::map<const BattleCard*, std::vector<std::string>> lines;
  for (const Value& event : visual_events) {
    const std::string kind = event.text("visual_kind");
    if (Is::one_of(event["visual_kind"], {"", "system", "intent"})) continue;
    const std::string motion = kind == "action" ? event.text("motion_type") : "";
    const Hue& hue = hue_of(kind);
    BattleCard* const source = card_of(event["source_unit_id"]);
    Value targets = event["target_unit_ids"];
    if (targets.empty()) targets = Value::array({event["source_unit_id"]});
    for (const Value& id : targets) {
      BattleCard* const target = card_of(id);
      if (!target) continue;
      const Vec2 place = center(*target);
      flash(*target, hue.light);
      if (source && motion == "melee") {
        lunge(*source, place - center(*source));
      } else if (source && (motion == "ranged" || motion == "magic")) {
        shoot(above, center(*source), place, (motion == "magic" ? kProtected : kOther).light);
      }
      const std::string caption = BattleWords::caption(event, target->unit());
      std::vector<std::string>& told = lines[target];
      // What ails somebody is told as it is by now, so several changes at once read alike.
      const bool is_told = kind == "status" && std::ranges::find(told, caption) != told.end();
      if (caption.empty() || is_told) continue;
      float_up(above, caption, place, static_cast<int>(told.size()), hue.ink);
      told.push_back(caption);
    }
  }
}
