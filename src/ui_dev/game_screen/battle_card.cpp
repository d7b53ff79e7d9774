/*
 * Shows one cell of a battle as a card, faint when empty and otherwise with the unit's picture,
 * name, bars, condition and intent. show_unit skips calls that change nothing, lets place rebuild
 * the card when a different unit arrives, and then lets update fill in the values. place keeps
 * pointers to the controls it creates inside figure_, and update relies on them, so it may run
 * only after place has built a card for a unit.
 */
#include "ui_dev/game_screen/battle_card.h"

#include <algorithm>
#include <utility>

#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr float kHeight = 206;
constexpr float kInset = 12;
constexpr float kEdge = 5;  // how thick the frame is
// An enemy's picture ends at this share of the width and his intent begins there, so both move
// together when it changes.
constexpr float kArtShare = 0.5f;
constexpr char kDown[] = "text_code_ui_battle_card_48f7bdb29413";
constexpr char kFull[] = "%d / %d";

// Pins a control across the card, from one height to another.
template <class Part>
Part& across(Part& part, float top, float bottom, float inset = kInset) {
  // Stretches over the card's width but measures both heights from its top edge: 89 and 127 give a
  // strip 38 high, however wide the card is.
  part.pin({0, 0, 1, 0}, {inset, top, -inset, bottom});
  return part;
}

Label& add_line(Control& card, const std::string& text, int size, const Color& tint, float top,
                float bottom) {
  auto& label = card.add(UiDesign::text(text, size, tint, false));
  label.set_line_limit(1).set_text_align(Align::kCenter, Align::kCenter);
  return across(label, top, bottom);
}

constexpr Property<float, ProgressBar> kValue{
    [](const ProgressBar& bar) { return static_cast<float>(bar.value()); },
    [](ProgressBar& bar, const float& value) { bar.set_value(value); }};

void slide(ProgressBar& bar, int64_t value) {
  constexpr double kSeconds = 0.2;
  // Without this, each update of a unit would start a new animation even for a bar that already
  // shows the value.
  if (bar.value() == static_cast<double>(value)) return;
  if (UiMotion::reduced_motion) {
    bar.set_value(static_cast<double>(value));
  } else {
    bar.animate().to(kValue, static_cast<float>(value), kSeconds, ease::cubic_out);
  }
}

int64_t most_health(const Value& unit) {
  // At least 1, so that a bar never gets an empty range; a unit without max_hp would read "0 / 1".
  return std::max<int64_t>(1, unit.integer("max_hp"));
}

}  // namespace

BattleCard::BattleCard(std::shared_ptr<Picture> ground)
    : ground_(add<PictureView>(std::move(ground), Vec2{}, Fit::kStretch).cover()),
      figure_(add<Area>().cover()),
      frame_(add<Panel>(Phase8Art::frame(0, kWhite, true)).cover()) {
  set_min_height(kHeight).grow_width();
  // The same faintness that place gives to a cleared cell, so a card looks alike before its first
  // unit and after its last.
  ground_.set_opacity(0.28f);
  frame_.set_opacity(0.28f);
}

void BattleCard::show_unit(const GameView& game, const Value& unit, bool acts) {
  if (unit == unit_ && acts == acts_) return;
  // Has to be worked out before unit_ is replaced, while instance_id() still stands for the unit
  // shown so far.
  const bool is_new = unit.text("instance_id") != instance_id();
  unit_ = unit;
  acts_ = acts;
  // The same unit keeps its controls, which lets the bars glide from the old value to the new one.
  // An empty cell gets no update, since place has removed the controls that update would write to.
  if (is_new) place(game);
  if (!unit_.empty()) update(game);
}

// Puts somebody onto the cell, or clears it.
void BattleCard::place(const GameView& game) {
  constexpr Color kWash{0.97f, 0.94f, 0.86f, 0.92f};
  constexpr Color kActing = Color::hex(0xb57046);
  const bool is_taken = !unit_.empty();
  ground_.set_opacity(is_taken ? 0.76f : 0.28f);
  frame_.set_opacity(is_taken ? 1.0f : 0.28f);
  // Removes the former unit's controls. The pointers to them are of no use from here until they
  // are set again below, which doesn't happen for an empty cell.
  figure_.clear();
  set_tooltip("");
  if (!is_taken) return;

  const std::string id = unit_.text("definition_id");
  const std::string name = game.name_of("units", id);
  const bool is_enemy = unit_.text("team") == "enemy";
  across(figure_.add<Panel>(Style::flat(kWash)), kEdge, kHeight - 1, kEdge);
  across(figure_.add(Phase8Art::picture("paper.svg", {}, Fit::kTile)), 89, kHeight - 1, kEdge);
  mark_ = &figure_.add<Panel>(UiDesign::box(kClear, kActing, 5, 0)).cover();
  // Picture or, failing that, the name in large letters: either way art_ is set, so update can
  // tint it without asking which it is.
  if (Phase8Art::battle_unit(id)) {
    art_ = &figure_.add(Phase8Art::unit_view(id, {}));
    art_->set_name("Art_" + id);
    // An enemy leaves room for what he is up to.
    art_->pin({0, 0, is_enemy ? kArtShare : 1, 0}, {kInset, 6, -kInset, 88});
  } else {
    art_ = &add_line(figure_, name, 30, UiDesign::MUTED, 20, 88);
  }
  const int size = DisplayLocale::is_english() ? 24 : 26;
  name_ = &add_line(figure_, name, UiDesign::fitting_size(PlayerText::resolve(name), size, 276),
                    UiDesign::INK, 89, 127);
  // A new bar starts at the unit's current value, so the update that follows finds nothing to
  // slide for a living unit.
  const auto bar = [&](const char* value, int64_t most, const Color& fill) -> ProgressBar& {
    return GameView::add_bar(figure_, unit_.integer(value), most, fill)
        .set_min_height(0)
        .set_style(Part::kTrack, Style::flat(UiDesign::BG))
        .set_style(Part::kFilled, Style::flat(fill));
  };
  health_bar_ =
      &across(bar("hp", most_health(unit_), is_enemy ? UiDesign::RED : UiDesign::GREEN), 130, 138);
  // Full at 10000, so a value of 2500 fills a quarter of the bar.
  action_bar_ = &across(bar("action_bar_bp", 10000, kActing), 142, 146);
  health_ = &add_line(figure_, "", 22, UiDesign::INK, 145, 171).set_name("UnitHealth");
  condition_ = &add_line(figure_, "", 20, UiDesign::MUTED, 172, 196).set_name("UnitStatus");
  intent_ = &figure_.add(UiDesign::text("", 22, UiDesign::RED))
                 .set_line_limit(3)
                 .set_line_spacing(0)
                 .set_text_align(Align::kCenter, Align::kCenter)
                 .pin({kArtShare, 0, 1, 0}, {0, 6, -kInset, 88});
}

void BattleCard::update(const GameView& game) {
  constexpr Color kFallen{0.65f, 0.65f, 0.65f, 0.48f};
  // The flag decides whether the unit is shown as fallen, not its health.
  const bool lives = unit_.flag("alive");
  const Color ink = lives ? UiDesign::INK : UiDesign::MUTED;
  const int64_t health = unit_.integer("hp");
  mark_->set_visible(acts_);
  art_->set_tint(lives ? kWhite : kFallen);
  name_->set_color(ink);
  slide(*health_bar_, health);
  // A fallen unit's bar runs down to 0, whatever value the unit still carries.
  slide(*action_bar_, lives ? unit_.integer("action_bar_bp") : 0);
  health_->set_color(ink);
  // A living unit with 35 of 50 reads "35 / 50"; a fallen one gets a word instead.
  health_->set_text(lives ? TextFormat::fill(kFull, {health, most_health(unit_)})
                          : PlayerText::resolve(kDown));
  condition_->set_color(unit_.integer("bleed_layers") > 0 ? UiDesign::RED : UiDesign::MUTED);
  condition_->set_text(lives ? PlayerText::resolve(BattleWords::condition(unit_)) : "");
  const std::string skill = unit_["intent"].text("skill_id");
  // Only a living enemy with a chosen skill shows one. In all other cases the text is set to "",
  // which also wipes an intent from an earlier update.
  const bool shows_intent = lives && unit_.text("team") == "enemy" && !skill.empty();
  intent_->set_text(shows_intent ? PlayerText::resolve(game.name_of("skills", skill)) : "");
  set_tooltip(PlayerText::resolve(BattleWords::about(game, unit_)));
}
