#include <algorithm>
#include <cctype>
#include <vector>

#include "engine/control/grid.h"
#include "services/content/content_db.h"
#include "services/descriptions/artifact_presentation.h"
#include "services/descriptions/attribute_help.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/descriptions/stat_limits.h"
#include "services/documents/receipt_texts.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "sim/battle/action_bar.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/character_tabs.h"

namespace {

constexpr char kUnknown[] = "text_code_ui_product_ui_b8905e4439a6";
constexpr char kTitle[] = "text_code_ui_status_tab_40d8b13b321f";
constexpr char kHint[] = "text_code_ui_status_tab_fb608b7a94f1";
constexpr char kSpeed[] = "text_code_ui_status_tab_1364a9900378";
constexpr char kNow[] = "text_code_ui_status_tab_ecf42ec4d8da";
constexpr char kAttackParts[] = "text_code_ui_status_tab_957229e9dc81";
constexpr char kAttributes[] = "text_code_ui_status_tab_attributes";
constexpr char kCombat[] = "text_code_ui_status_tab_combat";
constexpr char kBuildBonuses[] = "text_code_ui_status_tab_build";
constexpr char kEffects[] = "text_code_ui_status_tab_effects";
constexpr char kMedicine[] = "text_code_ui_status_tab_d2e11879da1e";
constexpr char kPartyWeakness[] = "text_answer_weakens_party";

// Stats that belong together. The English names of some are longer than elsewhere.
struct Group {
  const char* heading;
  std::vector<const char*> stats;
};
const Group kGroups[] = {
    {kAttributes, {"might", "dexterity", "constitution", "willpower"}},
    {kCombat,
     {"attack", "defense", "extra_speed_bp", "critical_rate_bp", "critical_damage_bp",
      "status_resistance_bp"}},
    {kBuildBonuses,
     {"physical_damage_bonus_bp", "magic_damage_bonus_bp", "bleed_damage_bonus_bp",
      "healing_bonus_bp", "summon_damage_bonus_bp", "summon_health_bonus_bp"}},
};
constexpr std::pair<std::string_view, const char*> kEnglishLabels[] = {
    {"healing_bonus_bp", "Healing Received"},
    {"bleed_damage_bonus_bp", "Bleed Damage"},
    {"summon_damage_bonus_bp", "Summon Damage"},
    {"summon_health_bonus_bp", "Summon Health"},
};

// On this page every word of an English name begins with a capital.
std::string label_of(const std::string& stat) {
  const std::string name = EquipmentPresentation::name(EquipmentPresentation::LABELS, stat);
  if (!DisplayLocale::is_english()) return name;
  const auto* const own =
      std::ranges::find(kEnglishLabels, stat, [](const auto& label) { return label.first; });
  if (own != std::end(kEnglishLabels)) return own->second;
  std::string title = PlayerText::resolve(name);
  for (size_t i = 1; i < title.size(); ++i) {
    if (title[i - 1] == ' ') title[i] = static_cast<char>(std::toupper(title[i]));
  }
  return title;
}

std::string value_of(const Value& stats, const std::string& stat) {
  const int64_t value = stats.integer(stat);
  if (!stat.ends_with("_bp")) return std::to_string(value);
  return TextFormat::fill("%.1f%%", {static_cast<double>(value) / 100});
}

// How fast the prince's turn comes at the beginning of a battle.
int64_t action_speed(const Value& stats, const Value& prince) {
  const int64_t dexterity = std::max<int64_t>(0, stats.integer("dexterity"));
  const int64_t potential = prince["permanent_growth"].integer("dexterity_potential");
  const int64_t base = battles::usual_speed(dexterity, potential).value;
  return base * (10000 + std::clamp<int64_t>(stats.integer("extra_speed_bp"), -6000, 6000)) / 10000;
}

void explain(GameView& game, const Value& stats, const std::string& stat) {
  const std::string limit = StatLimits::describe(stat, game.prince_build()["unlimited"]);
  std::string about = TextFormat::fill(PlayerText::text(kNow), {value_of(stats, stat)}) +
                      (limit.empty() ? "" : "\n" + limit) + "\n\n" +
                      PlayerText::text(AttributeHelp::describe(stat));
  if (stat == "attack") {
    const int64_t weapon = stats.integer("weapon_attack");
    const int64_t medicine = game.chapter()["flags"].integer("doctor_attack");
    about += "\n" + TextFormat::fill(PlayerText::text(kAttackParts),
                                     {weapon, stats.integer(stat) - weapon - medicine});
    if (medicine != 0) about += "\n" + TextFormat::fill(PlayerText::text(kMedicine), {medicine});
  }
  ContentDetailPanel::open(game.dialogs, label_of(stat), about);
}

// What the next fight will be like, as the receipts have told it.
Value next_fight(const Value& chapter) {
  const Value flags = chapter["flags"];
  const int64_t resistance = flags.integer("next_battle_status_resistance_bonus_bp");
  Value lines = Value::array();
  if (resistance > 0) {
    lines.push(TextFormat::fill(PlayerText::text(receipt_texts::kResistance), {resistance / 100}));
  }
  if (flags.flag("party_next_battle_weakness")) {
    lines.push(PlayerText::text(kPartyWeakness));
  } else if (chapter["prince"].flag("next_battle_weakness")) {
    lines.push(PlayerText::text(receipt_texts::kWeakness));
  }
  return lines;
}

// What the prince has been promised for whoever he hires next.
std::string cheaper_hireling(const Value& chapter) {
  const int64_t discount = chapter["flags"].integer("next_hire_discount");
  return discount > 0 ? TextFormat::fill(PlayerText::text(receipt_texts::kHireDiscount), {discount})
                      : "";
}

// All that works in a fight and is no stat above, and what waits for another day.
Value effects_of(const GameView& game, const Value& profile) {
  const Value chapter = game.chapter();
  Value lines = next_fight(chapter);
  Value other_stats = Object{};
  for (const char* const stat : {"normal_attack_bonus", "damage_bonus_bp", "defense_ignore"}) {
    other_stats.set(stat, profile["final_stats"][stat]);
  }
  for (const Value& line : EquipmentPresentation::integer_lines(other_stats)) lines.push(line);
  for (Value modifier : profile["modifiers"]) {
    const std::string id = modifier.text("instance_id");
    modifier.set("run_limited", profile["initial_passive_state"].flag(id + ":run_limited"));
    lines.push(ArtifactPresentation::modifier_text(modifier, &game.content));
  }
  for (const Value& trait : chapter["prince"]["pursuer_trait_snapshots"]) {
    lines.push(trait["description"]);
  }
  lines.push(beggars_help(chapter));
  lines.push(cheaper_hireling(chapter));
  return lines;
}

// Each effect once, with how many things have it: they add up.
std::vector<std::pair<std::string, int>> counted(const Value& lines) {
  std::vector<std::pair<std::string, int>> effects;
  for (const Value& line : lines) {
    const std::string text = TextTools::short_shares(line.as_text());
    const auto same = std::ranges::find(effects, text, &std::pair<std::string, int>::first);
    if (same != effects.end()) {
      ++same->second;
    } else if (!text.empty()) {
      effects.emplace_back(text, 1);
    }
  }
  return effects;
}

void add_effects(GameView& game, Dialog& dialog, const Value& profile) {
  bool& is_open = game.state.shows_effects;
  dialog.add_action((is_open ? "− " : "+ ") + PlayerText::resolve(kEffects), [&game] {
    game.state.shows_effects = !game.state.shows_effects;
    game.redraw();
  });
  if (!is_open) return;
  for (const auto& [text, count] : counted(effects_of(game, profile))) {
    const std::string times = count > 1 ? " ×" + std::to_string(count) : "";
    dialog.add_text(PlayerText::resolve(text) + times, UiDesign::META, UiDesign::MUTED);
  }
}

}  // namespace

// The prince's stats with all that he wears and has learned.
void status_tab(GameView& game, Dialog& dialog) {
  const Value build = game.prince_build();
  if (!build.flag("ok")) {
    dialog.add_text(kUnknown, UiDesign::BODY, UiDesign::RED);
    return;
  }
  const Value stats = build["profile"]["final_stats"];
  dialog.add_text(kTitle, UiDesign::BODY, UiDesign::GOLD);
  dialog.add_text(kHint, UiDesign::META, UiDesign::MUTED);
  for (const Group& group : kGroups) {
    dialog.body.add(UiDesign::section_heading(group.heading));
    auto& grid = dialog.body.add<Grid>(2, Vec2{14, 14}).grow_width();
    for (const char* const stat : group.stats) {
      game.add_action(grid, PlayerText::resolve(label_of(stat)) + "  " + value_of(stats, stat),
                      [&game, stats, stat] { explain(game, stats, stat); })
          .set_font_size(32)
          .set_min_height(88);
    }
  }
  dialog.add_text(
      TextFormat::fill(PlayerText::text(kSpeed), {action_speed(stats, game.chapter()["prince"])}),
      UiDesign::META, UiDesign::GOLD);
  add_effects(game, dialog, build["profile"]);
}
