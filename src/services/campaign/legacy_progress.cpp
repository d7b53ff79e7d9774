/*
 * Keeps count of the gold and artifacts a run gains, and turns that into pay with a row for each
 * item. add_gold changes the purse and leaves a note of gains in the chapter; observe compares
 * purse and artifacts with what it saw last, adds the growth to `legacy_progress` and clears the
 * note. reward only reads the ledger, so gains since the last observe are not in it. Events and
 * chapters are not kept in the ledger: reward counts them afresh from the run.
 */
#include "services/campaign/legacy_progress.h"

#include <algorithm>
#include <set>
#include <utility>

#include "core/faults.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "sim/rules/bounded_integer.h"

namespace {

using BoundedInteger::add;

constexpr char kGoldEarned[] = "text_code_service_legacy_progress_8d97293d44d3";
constexpr char kArtifactsFound[] = "text_code_service_legacy_progress_f87430aa90f4";
constexpr char kThingsDone[] = "text_code_service_legacy_progress_d4a3da155929";
constexpr char kReached[] = "text_code_service_legacy_progress_e30dc416cae1";
constexpr char kChapter2[] = "text_code_service_legacy_progress_084b42f6e95e";
constexpr char kChapter3[] = "text_code_service_legacy_progress_a4c3313deb18";
constexpr char kFinalBattle[] = "text_code_service_legacy_progress_754a9d5828d5";

// Lies in the chapter, not in the ledger: add_gold raises it and observe takes it away once it is
// counted.
constexpr const char* kPending = "legacy_gold_gain_pending";

// How much more there is of something than there was.
int64_t growth(int64_t before, int64_t now) {
  // Losses give 0 instead of a negative number, and a negative start counts as 0: from 40 to 65 is
  // 25, from 40 to 25 is 0, from -5 to 3 is 3.
  return now <= std::max<int64_t>(0, before) ? 0 : now - std::max<int64_t>(0, before);
}

// The choices that complete their events, for histories that do not say so themselves.
struct AuthoredChoices {
  // Entries are "event id/choice id", the same form that completed_event puts together to look one
  // up.
  std::set<std::string> completing;

  AuthoredChoices() {
    for (const Value& event :
         TextTools::read_catalog("content/catalogs/events.json")["definitions"]) {
      for (const Value& choice : event["choices"]) {
        if (!choice.flag("counts_as_completed_event")) continue;
        completing.insert(event.text("id") + "/" + choice.text("id"));
      }
    }
  }
};

// An event counts once however often it came, and a task once for all its days.
int64_t count_completed_events(const Value& chapter) {
  // One set serves both events and tasks; tasks keep their "completed_task/" prefix in it.
  std::set<std::string> completed;
  for (const auto& [id, event] : chapter["event_history"].members()) {
    const std::string& event_id = event.text("event_id");
    // Events of the "chapter2_dialogue" chain never count, nor do entries without an event id.
    if (event.text("chain_id") != "chapter2_dialogue" && !event_id.empty() &&
        LegacyProgress::completed_event(event)) {
      completed.insert(event_id);
    }
  }
  for (const auto& [flag, value] : chapter["flags"].members()) {
    if (!flag.starts_with("completed_task/") || !value.as_bool()) continue;
    // Cuts off the day, so "completed_task/x/day-1" and "completed_task/x/day-2" both become
    // "completed_task/x" and count once. A flag without a day stays whole.
    completed.insert(flag.substr(0, flag.find("/day-")));
  }
  return static_cast<int64_t>(completed.size());
}

// Whether the prince stands before the final battle, or has fought it.
bool has_reached_final(const Value& run) {
  constexpr const char* kMap = CycleProgressionRules::FINAL_MAP_ID;
  return CycleProgressionRules::is_final(run) && Chapter3State::valid_completion(run) &&
         run["chapter1"].text("location_id") == kMap &&
         run["campaign"]["final_challenge"].text("map_id") == kMap;
}

}  // namespace

// What the run begins with was not earned.
void LegacyProgress::initialize(Value& run, bool historical) {
  const Value chapter = run["chapter1"];
  // Running this again is harmless: a ledger that exists is kept, since a new one would wipe out
  // what was earned.
  if (run.has("legacy_progress") || !chapter.is_object()) return;
  const Value artifacts = chapter["inventory"]["artifact_ids"];
  // Gold in hand goes into `last_gold` alone and so earns nothing, whereas artifacts already held
  // count as acquired from the start.
  run.set("legacy_progress", Object{{"version", 1},
                                    {"gold_earned", 0},
                                    {"artifacts_acquired", artifacts.size()},
                                    {"last_gold", chapter.integer("gold")},
                                    {"last_artifacts", counts(artifacts)},
                                    {"historical_income_unknown", historical}});
}

// Every copy counts.
Value LegacyProgress::counts(const Value& ids) {
  // The ids a, b, a give a: 2 and b: 1, so observe can notice a second copy of the same artifact.
  Value counts = Object{};
  for (const Value& id : ids) {
    const std::string name = id.to_text();
    counts.set(name, counts.integer(name) + 1);
  }
  return counts;
}

// Notes a gain by itself, since it may be spent before anybody looks.
void LegacyProgress::add_gold(Value& chapter, int64_t amount) {
  // The purse stops at 0: taking 50 from 30 leaves 0. Spending does not lower the note, so earlier
  // gains survive it.
  chapter.set("gold", std::max<int64_t>(0, add(chapter.integer("gold"), amount)));
  if (amount > 0) chapter.set(kPending, add(chapter.integer(kPending), amount));
}

// Believes the notes or the purse, whichever shows more.
void LegacyProgress::observe(Value& run) {
  // A run without a ledger gets one here, marked as historical because its earlier income is not
  // known.
  initialize(run, true);
  Value ledger = run["legacy_progress"];
  if (!ledger.is_object()) return;
  const Value chapter = run["chapter1"];
  const int64_t gold = chapter.integer("gold");
  // The larger of the two, not their sum, because noted gold usually shows in the purse too. From
  // 100, a noted gain of 50 and 40 spent leave 110: the purse shows 10, the note 50, and 50 is
  // counted.
  const int64_t gained =
      std::max(chapter.integer(kPending), growth(ledger.integer("last_gold"), gold));
  ledger.set("gold_earned", add(ledger.integer("gold_earned"), gained));
  ledger.set("last_gold", gold);

  const Value artifacts = counts(chapter["inventory"]["artifact_ids"]);
  const Value known = ledger["last_artifacts"];
  int64_t acquired = ledger.integer("artifacts_acquired");
  // Compared id by id, since the total can hide a gain: giving up one artifact for a different one
  // leaves the number the same but counts as one acquired.
  for (const auto& [id, count] : artifacts.members()) {
    acquired = add(acquired, growth(known.integer(id), count.as_int()));
  }
  ledger.set("artifacts_acquired", acquired);
  ledger.set("last_artifacts", artifacts);

  run.set("legacy_progress", ledger);
  // The note must go once it is in the ledger, or the next call would count the same gold again.
  if (chapter.has(kPending)) run.erase("chapter1", kPending);
}

// Believes the event itself, and only for older ones the choice as it was authored.
bool LegacyProgress::completed_event(const Value& event) {
  if (!Is::one_of(event["outcome"], {"success", "victory"})) return false;
  // A mark on the event decides either way: false rules it out even if the catalog says that the
  // choice completes it.
  if (event.has("counts_as_completed_event")) return event.flag("counts_as_completed_event");
  const AuthoredChoices& choices = TextTools::catalog<AuthoredChoices>();
  return choices.completing.contains(event.text("event_id") + "/" +
                                     event.text("selected_option_id"));
}

// Pays for gold, artifacts, events and the chapters reached.
Value LegacyProgress::reward(const Value& run) {
  const Value ledger = run["legacy_progress"];
  const Value artifacts = run["chapter1"]["inventory"]["artifact_ids"];
  const int64_t gold = ledger.integer("gold_earned");
  // Without a ledger, the artifacts still held are the best count there is.
  const int64_t acquired =
      ledger.is_object() ? ledger.integer("artifacts_acquired") : artifacts.size();
  const int64_t events = count_completed_events(run["chapter1"]);

  Value rows = Value::array();
  int64_t total = 0;
  const auto add_row = [&](const std::string& label, int64_t count, int64_t reward) {
    rows.push(Object{{"label", label}, {"count", count}, {"reward", reward}});
    total = add(total, reward);
  };
  // Whole numbers only: 60 gold pays 2. With 3 artifacts for 24, 4 events for 40 and the second
  // chapter reached for 60, the total is 126.
  add_row(PlayerText::text(kGoldEarned), gold, gold / 25);
  add_row(PlayerText::text(kArtifactsFound), acquired,
          BoundedInteger::share(acquired, PER_ARTIFACT));
  add_row(PlayerText::text(kThingsDone), events, 10 * events);
  const int64_t chapter = ChapterContext::active_chapter(run);
  const std::pair<const char*, bool> stages[] = {
      {kChapter2, chapter >= 2}, {kChapter3, chapter >= 3}, {kFinalBattle, has_reached_final(run)}};
  int64_t reward = 0;
  for (const auto& [name, reached] : stages) {
    // Rises for every stage, reached or not, so each keeps its own price: 60, 120 and 180, or 360
    // for all three. A stage not reached still gets a row, with count and reward 0.
    reward += 60;
    add_row(TextFormat::fill(PlayerText::text(kReached), {PlayerText::text(name)}), reached,
            reached ? reward : 0);
  }
  return Object{{"version", 2},
                {"rows", rows},
                {"total", total},
                {"historical_income_unknown", ledger.flag("historical_income_unknown", true)}};
}

// A run without a ledger is in order, since observe can open one later.
Value LegacyProgress::validate(const Value& run) {
  Value errors = Value::array();
  const Faults faults(errors);
  const Value ledger = run["legacy_progress"];
  if (ledger.is_null()) return errors;
  if (!faults.require(ledger.is_object(), "legacy_progress must be an object")) return errors;
  // growth and reward count upward from these numbers, so none of them may be negative.
  faults.require_each(ledger, {"gold_earned", "artifacts_acquired", "last_gold"}, Is::not_negative,
                      "legacy_progress.%s must be a nonnegative integer");
  faults.require(ledger["last_artifacts"].is_object(),
                 "legacy_progress.last_artifacts must be an object");
  return errors;
}
