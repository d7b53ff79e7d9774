#include "sweep_battles/battle_tally.h"

#include <algorithm>

#include "core/text_format.h"
#include "sim/rng/rng_service.h"
#include "sweep_battles/sample_battle.h"
#include "sweep_battles/sample_company.h"

namespace {

struct Meeting {
  int64_t level;
  int64_t stage;
};

// How far the prince is when he meets an encounter: bosses and pursuers have their day, the rest
// of a dungeon grows with him.
Meeting meeting(const std::string& battle_kind, Xoshiro128SS& dice) {
  if (battle_kind == "pursuer") return {7, 0};
  if (battle_kind == "boss") return {5, 0};
  const int64_t stage = battle_kind == "event" ? 0 : dice.next_bounded(4);
  return {2 + 2 * stage, stage};
}

Value sum(const Value& one, const Value& other) {
  if (one.is_null()) return other;
  if (one.is_int()) return one.as_int() + other.as_int();
  Value both = one;
  for (const auto& [name, value] : other.members()) both.set(name, sum(one[name], value));
  return both;
}

std::string padded(const std::string& text, size_t width) {
  return std::string(width - std::min(width, text.size()), ' ') + text;
}

// Only what is part of every battle: the expedition's skills sleep, and a blessing has to be given.
bool can_act(const Value& definition) {
  const std::string& source = definition.text("source_kind");
  return source != "expedition_skill" && source != "blessing";
}

}  // namespace

void BattleTally::add_battle(const ContentDB& content, int64_t number) {
  const std::string run_seed = TextFormat::fill("00000000-00000000-00000000-%08d", {number});
  RngService rng(run_seed);
  Xoshiro128SS& dice = *rng.get_stream(RngService::STREAM_REWARD, "sample");
  const Value encounters = content.get_definitions("encounters");
  const Value encounter = encounters[dice.choose_index(static_cast<int64_t>(encounters.size()))];
  const Meeting when = meeting(encounter.text("battle_kind"), dice);
  const std::string way(
      SampleCompany::kWays[static_cast<size_t>(number) % SampleCompany::kWays.size()]);
  const SampleCompany company(content, way, when.level, dice);
  note(way, encounter.text("id"),
       SampleBattle::fight(content, company.chapter(), encounter, when.stage, run_seed));
}

void BattleTally::note(const std::string& way, const std::string& encounter_id,
                       const Value& answer) {
  const std::string& outcome = answer["result"].text("code");
  document_.set("battles", battles() + 1);
  if (outcome != "victory" && outcome != "defeat") {
    const std::string reason =
        answer.has("error") ? answer.text("error") : answer["result"].text("error");
    document_.set("failures", reason, failures().integer(reason) + 1);
    return;
  }
  const Value known = document_["ways"][encounter_id][way];
  document_.set("ways", encounter_id, way, "battles", known.integer("battles") + 1);
  document_.set("ways", encounter_id, way, "wins",
                known.integer("wins") + (outcome == "victory" ? 1 : 0));
  const int64_t length = answer["metrics"].integer("action_opportunities");
  document_.set("longest", std::max(longest(), length));
  document_.set("lengths", encounter_id, document_["lengths"].integer(encounter_id) + length);

  Value units = Object{};
  for (const char* team : {"player", "enemy"}) {
    for (const Value& unit : answer["final_state"]["teams"][team]) {
      units.set(unit.text("instance_id"), unit["definition_id"]);
    }
  }
  for (const Value& event : answer["events"]) {
    if (event.text("type") != "skill_started") continue;
    document_.set("actors", event.text("skill_id"), 1);
    document_.set("actors", units[event.text("unit_id")].as_text(), 1);
  }
}

void BattleTally::add(const BattleTally& other) {
  const int64_t longest = std::max(this->longest(), other.longest());
  document_ = sum(document_, other.document_);
  document_.set("longest", longest);
}

Value BattleTally::silent(const ContentDB& content) const {
  Value ids = Value::array();
  for (const char* category : {"units", "skills"}) {
    for (const Value& definition : content.get_definitions(category)) {
      if (can_act(definition) && !document_["actors"].has(definition.text("id"))) {
        ids.push(definition["id"]);
      }
    }
  }
  return ids;
}

std::string BattleTally::report(const ContentDB& content) const {
  constexpr size_t kNameWidth = 38;
  constexpr size_t kColumnWidth = 10;
  std::string text = "wins in 100 battles" + std::string(kNameWidth - 19, ' ');
  for (const std::string_view way : SampleCompany::kWays) {
    text += padded(std::string(way), kColumnWidth);
  }
  text += padded("actions", kColumnWidth) + "\n";
  Value encounters = content.get_definitions("encounters");
  encounters.sort([](const Value& one, const Value& other) {
    return one.integer("sort_order") < other.integer("sort_order");
  });
  for (const Value& encounter : encounters) {
    const std::string& id = encounter.text("id");
    int64_t fought = 0;
    text += id + std::string(kNameWidth - std::min(kNameWidth, id.size()), ' ');
    for (const std::string_view way : SampleCompany::kWays) {
      const Value count = document_["ways"][id][way];
      const int64_t battles = count.integer("battles");
      fought += battles;
      text += padded(battles == 0 ? "." : std::to_string(100 * count.integer("wins") / battles),
                     kColumnWidth);
    }
    const int64_t actions = document_["lengths"].integer(id) / std::max<int64_t>(1, fought);
    text += padded(std::to_string(actions), kColumnWidth) + "\n";
  }
  text += TextFormat::fill("%d battles, the longest of %d actions\n", {battles(), longest()});
  for (const auto& [reason, count] : failures().members()) {
    text += TextFormat::fill("%d without a result: %s\n", {count, std::string(reason)});
  }
  for (const Value& id : silent(content)) text += "never acts: " + id.as_text() + "\n";
  return text;
}
