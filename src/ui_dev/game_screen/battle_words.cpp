/*
 * Turns battle snapshots and events into the player's words: a heading for the moment, a report of
 * recent events, a description of a fighter, and captions for single events. Report and caption
 * follow the same path: events that changed nothing are dropped, damage and status are worded by
 * code of their own, and the remaining kinds are looked up in kWords. Status is worded from the
 * unit's present state and not from the event, so the snapshot or unit passed in must be the one
 * now on show.
 */
#include "ui_dev/game_screen/battle_words.h"

#include <algorithm>
#include <vector>

#include "core/is.h"
#include "core/text_format.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/game_view.h"

namespace {

constexpr char kHeading[] = "text_code_ui_battle_words_3a57f54d59f0";
// kBefore, kBetween, kAfter, kStrikes and kActs are the states that heading puts into kHeading.
constexpr char kBefore[] = "text_code_ui_battle_words_ed2b9b04df17";
constexpr char kBetween[] = "text_code_ui_battle_words_f81bd011d571";
constexpr char kAfter[] = "text_code_ui_battle_words_5fe5a6de3bc9";
constexpr char kActs[] = "text_code_ui_battle_words_6120a435a338";
constexpr char kStrikes[] = "text_code_ui_battle_words_strikes";
constexpr char kQuiet[] = "text_code_ui_battle_words_74e8c75fa7be";

constexpr char kShield[] = "text_code_ui_battle_words_bddb1576cd00";
constexpr char kBleeding[] = "text_code_ui_battle_words_bc50faee1a83";
constexpr char kWeak[] = "text_code_ui_battle_words_ce0e092b587a";
constexpr char kStunned[] = "text_code_ui_battle_words_345ec59d3b39";
constexpr char kSound[] = "text_code_ui_battle_words_354448d80bd7";
// kRecovers takes a name and serves the report; kRecovered stands alone over a card.
constexpr char kRecovers[] = "text_code_ui_battle_words_recovers";
constexpr char kRecovered[] = "text_code_ui_battle_words_cd70cf79031c";
constexpr char kAbout[] = "text_code_ui_battle_words_bebb514ed548";
constexpr char kIntends[] = "text_code_ui_battle_words_2f62d3d40e81";

constexpr char kShieldWorn[] = "text_code_ui_battle_words_shield_worn";
// kCritical ends a line of the report, kCriticalMark a caption.
constexpr char kCritical[] = "text_code_ui_battle_words_88bbe10020be";
constexpr char kCriticalMark[] = "text_code_ui_battle_words_7cfe5de93ecd";

// What is told of each kind of event: in the report, and over whom it befalls.
struct Words {
  const char* kind;
  const char* report;
  const char* caption;
};
// An empty caption means that nothing flies up from this table; healing gets its number in caption
// before the table is asked. Damage and status have no row, since both callers word them earlier.
constexpr Words kWords[] = {
    {"healing", "text_code_ui_battle_words_adb5f084dde3", ""},
    {"shield", "text_code_ui_battle_words_346ee86d3a18", "text_code_ui_battle_words_b65b6e3a2e3d"},
    {"death", "text_code_ui_battle_words_09ff9e46090f", "text_code_ui_battle_words_b031a23374f4"},
    {"resist", "text_code_ui_battle_words_423aebd5a0de", "text_code_ui_battle_words_6503f342b910"},
    {"summon", "text_code_ui_battle_words_8454a62faed9", "text_code_ui_battle_words_a0451b580add"},
    {"forced_disappear", "text_code_ui_battle_words_1b1ce43b93ed",
     "text_code_ui_battle_words_01b403ed4cfc"},
    {"boss_phase", "text_code_ui_battle_words_82ef097da0f7",
     "text_code_ui_battle_words_dec69416108c"},
    {"outcome", "text_code_ui_battle_words_e1d47e5c39c0", ""},
};

const Words* words_for(const Value& event) {
  // The kind sought is a std::string, so the comparison is by content and not by pointer.
  const auto found = std::ranges::find(kWords, event.text("visual_kind"), &Words::kind);
  return found == std::end(kWords) ? nullptr : &*found;
}

// Names follow the order of instance_ids, not that of the snapshot. An id that no unit has is left
// out, so the result can be empty.
std::string names_of(const GameView& game, const Value& snapshot, const Value& instance_ids) {
  Value names = Value::array();
  for (const Value& id : instance_ids) {
    for (const Value& unit : snapshot["units"]) {
      if (unit["instance_id"] == id) names.push(game.name_of("units", unit.text("definition_id")));
    }
  }
  return TextFormat::joined(names, "、");
}

// The order here is the order in which the player reads them. Shield and bleeding carry their
// number, weakness and stun only a word.
Value conditions(const Value& unit) {
  Value all = Value::array();
  if (unit.integer("shield") > 0) all.push(filled_text(kShield, {unit["shield"]}));
  if (unit.integer("bleed_layers") > 0) all.push(filled_text(kBleeding, {unit["bleed_layers"]}));
  if (unit.integer("weak_remaining_actions") > 0) all.push(PlayerText::text(kWeak));
  if (unit.flag("stunned")) all.push(PlayerText::text(kStunned));
  return all;
}

// Whether whoever was healed was well already, or the blow was caught. Nobody can be stunned twice,
// and whoever answers a call was told of when he came.
bool changes_nothing(const Value& event) {
  return Is::one_of(event["event_type"], {"status_ignored", "summon_resolved"}) ||
         (Is::one_of(event["visual_kind"], {"healing", "damage"}) && event.integer("amount") == 0);
}

// What ails somebody by now, with his name before it; nothing ails the dead any more.
std::string conditions_of(const GameView& game, const Value& snapshot, const Value& instance_id) {
  for (const Value& unit : snapshot["units"]) {
    // A unit without an "alive" flag counts as living.
    if (unit["instance_id"] != instance_id || !unit.flag("alive", true)) continue;
    const std::string name = game.name_of("units", unit.text("definition_id"));
    const Value all = conditions(unit);
    return all.empty() ? filled_text(kRecovers, {name})
                       : name + "  " + TextFormat::joined(all, "  ");
  }
  return "";
}

std::string line_for(const GameView& game, const Value& snapshot, const Value& event) {
  const std::string names = names_of(game, snapshot, event["target_unit_ids"]);
  const int64_t amount = event.integer("amount");
  // Comes before the damage branch, so a blow of 0 never reads as a loss, not even a critical one.
  if (changes_nothing(event)) return "";
  if (event.text("visual_kind") == "damage") {
    const std::string mark = event.flag("critical") ? PlayerText::text(kCritical) : "";
    // For a critical blow of 12 this gives the name, two spaces, "−12" and the text of kCritical.
    return TextFormat::fill("%s  −%d%s", {names, amount, mark});
  }
  if (event.text("visual_kind") == "status") {
    // Only the first target is told of, even if the event names several.
    return conditions_of(game, snapshot, event["target_unit_ids"][0]);
  }
  // Asked by event_type and ahead of the table, so that such an event can't take a row meant for
  // its visual_kind.
  if (event.text("event_type") == "shield_absorbed") {
    return filled_text(kShieldWorn, {names, amount});
  }
  const Words* const words = words_for(event);
  return words ? filled_text(words->report, {names, amount}) : "";
}

}  // namespace

std::string BattleWords::heading(const GameView& game, const Value& snapshot) {
  const std::string actor = names_of(game, snapshot, Value::array({snapshot["active_unit_id"]}));
  const std::string skill_id = snapshot.text("current_skill_id");
  std::string state = PlayerText::text(kBetween);
  // The checks go from strongest to weakest: a finished battle says so whatever skill is still
  // noted, and at cursor 0 nobody acts yet. With no skill noted, the text stays at kBetween.
  if (snapshot.flag("complete")) {
    state = PlayerText::text(kAfter);
  } else if (snapshot.integer("cursor") == 0) {
    state = PlayerText::text(kBefore);
  } else if (skill_id == "normal_attack") {
    state = filled_text(kStrikes, {actor});
  } else if (!skill_id.empty()) {
    state = filled_text(kActs, {actor, skill(game, skill_id)});
  }
  return filled_text(kHeading, {state});
}

// Works through the feedback from oldest to newest and fits it into two lines. If every event
// turns out empty, kQuiet is shown.
std::string BattleWords::report(const GameView& game, const Value& snapshot) {
  constexpr size_t kLines = 2;
  constexpr char kBeside[] = "    ";
  Value lines = Value::array();
  for (const Value& event : game.replay.feedback) {
    const std::string line = line_for(game, snapshot, event);
    // A call is answered by everybody who comes. What ails somebody is told as it is by now, so
    // several changes at once read alike.
    const bool is_told =
        Is::one_of(event["visual_kind"], {"summon", "status"}) && lines.contains(line);
    if (line.empty() || is_told) continue;
    if (lines.size() < kLines) {
      lines.push(line);
      continue;
    }
    // A blow at a whole row strikes three, and none of them may be missing. Each is put into the
    // player's language by itself, since the catalogs know no two in a line.
    const std::string both =
        PlayerText::resolve(lines[0].as_text()) + kBeside + PlayerText::resolve(lines[1].as_text());
    // Events a, b and c become "a    b" above "c". BattleReplay::remember keeps three events at
    // most, so this happens once per report. With more, the joined line would be resolved a second
    // time, and a repeat of something inside it would no longer be recognised by contains.
    lines = Value::array({both, line});
  }
  return lines.empty() ? PlayerText::text(kQuiet) : TextFormat::joined(lines, "\n");
}

// Gives "" for a fighter whom nothing ails or protects; caption relies on that to tell a recovery.
std::string BattleWords::condition(const Value& unit) {
  return TextFormat::joined(conditions(unit), "  ");
}

std::string BattleWords::about(const GameView& game, const Value& unit) {
  const Value all = conditions(unit);
  const std::string intent = unit["intent"].text("skill_id");
  return filled_text(kAbout,
                     {game.name_of("units", unit.text("definition_id")), unit.integer("hp"),
                      std::max<int64_t>(1, unit.integer("max_hp")),
                      all.empty() ? PlayerText::text(kSound) : TextFormat::joined(all, " / "),
                      intent.empty() ? "" : filled_text(kIntends, {skill(game, intent)})});
}

// target is the unit as its card shows it, and matters only for status events.
// BattleField::animate_events skips empty captions and status captions already told over the same
// card.
std::string BattleWords::caption(const Value& event, const Value& target) {
  const int64_t amount = event.integer("amount");
  if (changes_nothing(event)) return "";
  if (event.text("visual_kind") == "damage") {
    const std::string mark = event.flag("critical") ? PlayerText::text(kCriticalMark) : "";
    // Critical damage of 12 gives "-12" and the mark; healing of 5 gives "+5".
    return "-" + std::to_string(amount) + mark;
  }
  if (event.text("visual_kind") == "healing") return "+" + std::to_string(amount);
  if (event.text("visual_kind") == "status") {
    // The dead get no caption, as conditions_of gives them no line in the report.
    if (!target.flag("alive", true)) return "";
    const std::string ailments = condition(target);
    return ailments.empty() ? PlayerText::text(kRecovered) : ailments;
  }
  const Words* const words = words_for(event);
  // Kinds without a row, or with an empty caption in it, end as "".
  return words && *words->caption ? filled_text(words->caption, {amount}) : "";
}

// Shared by heading and about, so that a skill has the same name in both.
std::string BattleWords::skill(const GameView& game, const std::string& skill_id) {
  return game.name_of("skills", skill_id);
}
