#include "services/profile/run_activation.h"

#include "services/builds/runtime_build_resolver.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/profile/profile_change.h"
#include "services/profile/profile_texts.h"
#include "services/profile/starting_draft.h"
#include "services/saves/state_factory.h"
#include "services/stories/beggar_quest_rules.h"

namespace {

// A run as the draft has it, without what the prince brings along.
Value new_run(const ContentDB& content, const Value& cycle) {
  const Value draft = cycle["start_draft"];
  const Value levels = draft["levels"];
  Value run = StateFactory::create_run_state(
      draft.text("run_id"), content.get_content_version(), content.get_content_hash(),
      draft.text("run_seed"), draft.integer("rng_rules"), Object{},
      StateFactory::DEFAULT_GAME_VERSION, levels.integer("time"), levels);
  run.set("campaign", ChapterContext::create_campaign(draft.text_or("campaign_mode", "demo7")));
  run.set("profile_id", cycle["profile_id"]);
  run.set("meta_snapshot", levels);
  run.set("difficulty", draft["difficulty"]);
  if (draft.has("cycle_number")) {
    run.set("cycle_number", draft["cycle_number"]);
    run.set("cycle_difficulty", draft["cycle_difficulty"]);
  }
  const Value past =
      RunActivation::past_journeys(cycle.integer("run_count") + 1, draft.integer("cycle_number"));
  for (const auto& [flag, is_true] : past.members()) {
    if (is_true.as_bool()) run.set("chapter1", "flags", flag, true);
  }
  return run;
}

void give_artifacts(Value& run, const Value& ids) {
  const Value source = Object{{"kind", "starting_choice"}, {"run_id", run["run_id"]}};
  run.set("chapter1", "inventory", "artifact_ids", ids);
  for (const Value& id : ids) {
    run.set("chapter1", "inventory", "artifact_sources", id.as_text(), source);
  }
}

}  // namespace

std::string RunActivation::new_run_id(const Value& cycle, const std::string& name) {
  std::string id = name;
  for (int number = 2; cycle["ad_rights"].has(id); ++number) {
    id = name + "-" + std::to_string(number);
  }
  return id;
}

// No journey begins like the last one, nor like the one before it.
Value RunActivation::past_journeys(int64_t journey, int64_t cycle) {
  return Object{{"has_lived_before", journey > 1},
                {"even_journey", journey % 2 == 0},
                {"middle_journey", journey / 2 % 2 == 1},
                {"from_fifth_journey", journey >= 5},
                {"from_tenth_journey", journey >= 10},
                {"from_fifteenth_journey", journey >= 15},
                {"has_won_before", cycle > 1},
                {"has_won_twice", cycle > 2},
                {"has_won_three_times", cycle > 3}};
}

Value RunActivation::build(const ContentDB& content, Value& cycle) {
  const Value draft = cycle["start_draft"];
  Value run = new_run(content, cycle);
  give_artifacts(run, StartingDraft::starting_selected_ids(draft));

  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, run["chapter1"]);
  if (!healthy.flag("ok")) return healthy;
  Value chapter = healthy["chapter1"];
  chapter.set("prince", "current_hp", chapter["prince"]["max_hp"]);

  const Value blessed =
      BeggarQuestRules::apply_next_run(chapter, run.text("run_id"), cycle["beggar_rights"]);
  if (!blessed.flag("ok")) return blessed;
  run.set("chapter1", blessed["chapter1"]);
  cycle.set("start_draft", "beggar_rights_after_activation", blessed["rights"]);
  cycle.set("start_draft", "activation_run", run);
  return ProfileChange::done();
}

// How long its days are was decided when it was built; an update may have changed that since.
bool RunActivation::is_as_chosen(const Value& run, const Value& cycle) {
  const Value draft = cycle["start_draft"];
  const Value chapter = run["chapter1"];
  return run["profile_id"] == cycle["profile_id"] && run["run_id"] == draft["run_id"] &&
         run["meta_snapshot"] == draft["levels"] &&
         run["campaign"]["mode"] == draft.text_or("campaign_mode", "demo7") &&
         chapter["inventory"]["artifact_ids"] == StartingDraft::starting_selected_ids(draft) &&
         chapter["time_max"] == draft["activation_run"]["chapter1"]["time_max"] &&
         chapter["prince"]["current_hp"] == chapter["prince"]["max_hp"];
}

void RunActivation::complete(Value& cycle) {
  Value draft = cycle["start_draft"];
  cycle.set("run_count", cycle.integer("run_count") + 1);
  cycle.set("difficulty", draft["difficulty"]);
  if (draft.has("cycle_number")) {
    cycle.set("progression", "current_cycle", draft["cycle_number"]);
    cycle.set("progression", "pending_cycle", 0);
    Value unlocked = Value::array();
    for (int64_t number = 1; number <= CycleProgressionRules::highest_listed(cycle); ++number) {
      unlocked.push(number);
    }
    cycle.set("unlocked_difficulties", unlocked);
  }
  if (draft.has("beggar_rights_after_activation")) {
    cycle.set("beggar_rights", draft["beggar_rights_after_activation"]);
  }
  draft.erase("beggar_rights_after_activation");
  draft.erase("activation_run");
  draft.set("activated", true);
  cycle.set("start_draft", draft);
  play(cycle, draft.text("run_id"));
}

void RunActivation::play(Value& cycle, const std::string& run_id) {
  cycle.set("active_run_id", run_id);
  cycle.set("ad_rights", run_id, Object{});
  cycle.set("terminal_run", Object{});
  cycle.erase("campaign_transition");
  cycle.erase("final_challenge");
  cycle.set("lifecycle", "active_run");
}
