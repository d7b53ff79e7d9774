/*
 * Turns battle numbers into repeatable sample battles and sums up what came of them by encounter
 * and by way. The number makes the seed, whose dice pick the encounter, the stage and the company
 * before SampleBattle fights it out. Decided battles go into encounters_ and actors_, undecided
 * ones only into failures_, and the report draws on all three. The constructor gathers the
 * opponents once; a tally that has none must not be given battles, as there would be nothing to
 * draw from.
 */
#include "sweep_battles/battle_tally.h"

#include <algorithm>

#include "core/text_format.h"
#include "sim/rng/rng_service.h"
#include "sweep_battles/rematch.h"
#include "sweep_battles/sample_battle.h"
#include "sweep_battles/sample_company.h"

namespace {

// A battle is fought many times more to tell whether it was open, so that is done for a few.
constexpr int64_t kRepeatEvery = 10;

// How the prince grows in a chapter: what he is when it begins and with every stage of its
// dungeons, and on the days of its bosses and its pursuer.
struct Progress {
  int64_t first_level;
  int64_t levels_per_stage;
  int64_t stages;
  int64_t boss_level;
  int64_t pursuer_level;
};
// One row for each of the chapters 1 to 3, found by chapter minus one. In the first, stages 0 to 3
// give the levels 2, 4, 6 and 8, while the boss is met at level 5 and the pursuer at 7.
constexpr Progress kProgress[] = {{2, 2, 4, 5, 7}, {7, 1, 5, 10, 11}, {11, 1, 5, 14, 15}};

struct Meeting {
  int64_t level;
  int64_t stage;
};

// How far the prince is when he meets an encounter.
Meeting meeting(const Progress& progress, const std::string& battle_kind, Xoshiro128SS& dice) {
  if (battle_kind == "pursuer") return {progress.pursuer_level, 0};
  if (battle_kind == "boss") return {progress.boss_level, 0};
  // Pursuers, bosses and events take nothing from the dice, so the company drawn next starts at
  // another point of the stream than it does after a drawn stage.
  const int64_t stage = battle_kind == "event" ? 0 : dice.next_bounded(progress.stages);
  return {progress.first_level + progress.levels_per_stage * stage, stage};
}

// The share of his health that the prince has left, in hundredths.
int64_t health_left(const Value& battle) {
  for (const Value& unit : battle["final_state"]["teams"]["player"]) {
    const Value& stats = unit["stats"];
    // Whole division rounds down: 45 of 120 points come to 37. Without a prince in the player's
    // team the answer is 0.
    if (unit.text("role") == "prince") return 100 * stats.integer("hp") / stats.integer("max_hp");
  }
  return 0;
}

// Only what is part of every battle: the expedition's skills sleep, and a blessing has to be given.
bool can_act(const Value& definition) {
  const std::string& source = definition.text("source_kind");
  return source != "expedition_skill" && source != "blessing";
}

}  // namespace

BattleTally::Battles& BattleTally::Battles::operator+=(const Battles& other) {
  fought += other.fought;
  won += other.won;
  health += other.health;
  actions += other.actions;
  // The one member that is not a sum: battles of 12 and 9 actions make 21 actions, but a longest
  // of 12.
  longest = std::max(longest, other.longest);
  repeated += other.repeated;
  open += other.open;
  return *this;
}

BattleTally::BattleTally(const ContentDB& content, int64_t chapter, int64_t cycle, int64_t growth)
    : content_(content), chapter_(chapter), cycle_(cycle), growth_(growth) {
  // The order of the content is kept, and add_battle draws an index into it, so reordering
  // encounters changes which one a number meets.
  for (const Value& encounter : content.get_definitions("encounters")) {
    if (SampleCompany::chapter_of(encounter) == chapter) opponents_.push(encounter);
  }
}

void BattleTally::add_battle(int64_t number) {
  const std::string run_seed = TextFormat::fill("00000000-00000000-00000000-%08d", {number});
  RngService rng(run_seed);
  // The draws have a fixed order: encounter, stage, company. Swapping them or adding one in
  // between would change which battle a number stands for, and tallies could no longer be
  // compared.
  Xoshiro128SS& dice = *rng.get_stream(RngService::STREAM_REWARD, "sample");
  const Value encounter = opponents_[dice.choose_index(static_cast<int64_t>(opponents_.size()))];
  const Meeting when = meeting(kProgress[chapter_ - 1], encounter.text("battle_kind"), dice);
  // Ways take turns by number instead of by dice, so a run of consecutive numbers shares its
  // battles out evenly among them.
  const std::string_view way =
      SampleCompany::kWays[static_cast<size_t>(number) % SampleCompany::kWays.size()];
  const SampleCompany company(content_, chapter_, way, when.level, growth_, dice);

  const Value battle =
      SampleBattle::fight(content_, company.chapter(), encounter, when.stage, run_seed, cycle_);
  const std::string& outcome = battle["result"].text("code");
  if (outcome != "victory" && outcome != "defeat") {
    // Such a battle is not counted as fought and lowers no rate. Both places are read because
    // SampleBattle hands back a failed party or build instead of a battle; the set keeps equal
    // reasons once.
    failures_.insert(battle.text("error") + battle["result"].text("error"));
    return;
  }
  const bool won = outcome == "victory";
  const int64_t actions = battle["metrics"].integer("action_opportunities");
  const bool is_repeated = number % kRepeatEvery == 0;
  // Health counts for victories alone, since the row divides it by the battles won. Rematches can
  // take twenty more simulations, and the && spares nine battles in ten from them.
  encounters_[encounter.text("id")][way] +=
      {.fought = 1,
       .won = won,
       .health = won ? health_left(battle) : 0,
       .actions = actions,
       .longest = actions,
       .repeated = is_repeated,
       .open = is_repeated && Rematch::is_open(battle["battle_input"])};
  note_actors(battle);
}

// Notes who did something, and by which skill.
void BattleTally::note_actors(const Value& battle) {
  // Events name a unit by its instance, but silent() looks for definitions, so the way from one to
  // the other has to be ready before the events are read.
  std::map<std::string, std::string> units;
  for (const char* team : {"player", "enemy"}) {
    for (const Value& unit : battle["final_state"]["teams"][team]) {
      units[unit.text("instance_id")] = unit.text("definition_id");
    }
  }
  for (const Value& event : battle["events"]) {
    if (event.text("type") != "skill_started") continue;
    actors_.insert(event.text("skill_id"));
    actors_.insert(units[event.text("unit_id")]);
  }
}

BattleTally::Battles BattleTally::all() const {
  Battles all;
  for (const auto& [id, ways] : encounters_) {
    for (const auto& [way, battles] : ways) all += battles;
  }
  return all;
}

std::vector<std::string> BattleTally::silent() const {
  std::vector<std::string> ids;
  for (const char* category : {"units", "skills"}) {
    for (const Value& definition : content_.get_definitions(category)) {
      const std::string& id = definition.text("id");
      const bool is_own = SampleCompany::chapter_of(definition) == chapter_;
      // Ids of units and of skills lie in the same set, so one lookup serves both categories.
      if (is_own && can_act(definition) && !actors_.contains(id)) ids.push_back(id);
    }
  }
  return ids;
}

// How the princes of each way and all together have fared.
std::string BattleTally::row(const std::string& name, const BattlesByWay& battles) {
  std::string text = TextFormat::fill("%-38s", {name});
  Battles all;
  for (const std::string_view way : SampleCompany::kWays) {
    const auto found = battles.find(way);
    // A way without battles still fills its column with a zero, which keeps the later ones under
    // their headings. The divisors below are at least 1 for the same case.
    const Battles of_way = found == battles.end() ? Battles() : found->second;
    text += TextFormat::fill("%9d", {100 * of_way.won / std::max<int64_t>(1, of_way.fought)});
    // Adds up counts, not percentages: 1 win of 1 and 0 of 9 make 10 in a hundred, not 50.
    all += of_way;
  }
  return text + TextFormat::fill("%9d%9d%9d%9d%9d\n",
                                 {100 * all.won / std::max<int64_t>(1, all.fought),
                                  all.health / std::max<int64_t>(1, all.won),
                                  all.actions / std::max<int64_t>(1, all.fought), all.longest,
                                  100 * all.open / std::max<int64_t>(1, all.repeated)});
}

std::string BattleTally::report() const {
  const std::string title =
      TextFormat::fill("chapter %d, cycle %d, growth %d", {chapter_, cycle_, growth_});
  std::string text = TextFormat::fill("%-38s", {title});
  for (const std::string_view way : SampleCompany::kWays) text += TextFormat::fill("%9s", {way});
  text += TextFormat::fill("%9s%9s%9s%9s%9s\n", {"all", "health", "actions", "longest", "open"});

  Value encounters = opponents_;
  encounters.sort([](const Value& one, const Value& other) {
    return one.integer("sort_order") < other.integer("sort_order");
  });
  BattlesByWay all;
  for (const Value& encounter : encounters) {
    const auto found = encounters_.find(encounter.text("id"));
    // Encounters that were never drawn, or whose battles all ended without a result, get no row.
    if (found == encounters_.end()) continue;
    text += row(found->first, found->second);
    for (const auto& [way, battles] : found->second) all[way] += battles;
  }
  text += row("all", all);
  for (const std::string& reason : failures_) text += "without a result: " + reason + "\n";
  for (const std::string& id : silent()) text += "never acts: " + id + "\n";
  return text;
}
