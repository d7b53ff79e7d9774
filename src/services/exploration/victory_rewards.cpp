/*
 * Pays out a won battle in two stages. grant adds the experience and opens the level choices; if a
 * level was gained it stops there, and finish has to follow once the upgrades are done, otherwise
 * it goes straight on. finish applies the room's outcome, adds loot and counts the win, then
 * closes the room or, after a boss, opens the choices that hold up the expedition. Both work on a
 * local chapter and store it in the run once their own steps have succeeded.
 */
#include "services/exploration/victory_rewards.h"

#include "core/failure.h"
#include "services/builds/encounter_scaling.h"
#include "services/builds/level_up_service.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/level_choice.h"
#include "services/rooms/dragon_exploration_bridge.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/room_resolver.h"
#include "services/text/player_text.h"

namespace {

// The most that one draw offers, and also the least that a pool of passives must hold.
constexpr size_t kOffered = 3;

Value dungeon_of(const ContentDB& content, const Value& exploration) {
  return content.get_definition("dungeons", exploration.text("dungeon_id"));
}

bool is_boss(const Value& exploration) {
  return exploration["room_resolution"].text("battle_kind") == "boss";
}

// The base is the victory_xp from the battle's input snapshot. An xp_override in the reward
// profile takes its place and, like exclude_scaling, sets the last argument.
int64_t experience_for(const ContentDB& content, const Value& run) {
  const Value exploration = run["chapter1"]["exploration"];
  const Value battle = exploration["room_resolution"];
  const Value profile = battle["reward_profile"];
  const int64_t base = run["battle_in_progress"]["input_snapshot"].integer("victory_xp");
  return EncounterScaling::victory_xp(
      dungeon_of(content, exploration), profile.integer("xp_override", base),
      battle.text("battle_kind"), profile.has("xp_override") || battle.flag("exclude_scaling"));
}

// Artifacts that a beaten boss can leave. Dungeons that have any leave none among the loot.
Value artifact_pool(const ContentDB& content, const Value& exploration) {
  // Without a boss, or with a schema_version below 2, the pool is empty. reward_profile then
  // leaves the artifact chances of the loot as they are, and open_endpoint offers no artifact.
  const bool has_choice = is_boss(exploration) && exploration.integer("schema_version") >= 2;
  return has_choice ? dungeon_of(content, exploration)["artifact_end_pool"].as_array()
                    : Value::array();
}

// Whoever has seen the bottom of one of the first two dungeons finds the crystal in the other.
bool is_crystal_sure(const Value& chapter) {
  const Value exploration = chapter["exploration"];
  const std::string& id = exploration.text("dungeon_id");
  const Value dungeons = chapter["dungeons"];
  // A crystal in the inventory or in the loot still being carried is enough to make this false.
  return is_boss(exploration) &&
         (id == "dungeon_ch1_goblin_camp" || id == "dungeon_ch1_bone_catacomb") &&
         (dungeons.flag("goblin_endpoint_complete") || dungeons.flag("bone_endpoint_complete")) &&
         chapter["inventory"]["crystal_ids"].empty() &&
         exploration["pending_loot"]["crystal_ids"].empty();
}

Value reward_profile(const ContentDB& content, const Value& chapter) {
  const Value exploration = chapter["exploration"];
  const Value battle = exploration["room_resolution"];
  Value profile = battle["reward_profile"].as_object();
  // The battle's own chance replaces whatever the profile says; a battle that names none gets
  // 10000.
  profile.set("gold_drop_chance_bp", battle.integer("gold_drop_chance_bp", 10000));
  if (is_crystal_sure(chapter)) profile.set("force_crystal", true);
  // Where the boss has artifacts to choose from, all three settings that could put one among the
  // loot are cleared. The pool itself is asked, not what is left of it for the prince, so they are
  // cleared even when he has everything in it.
  if (!artifact_pool(content, exploration).empty()) {
    profile.set_all(
        {{"artifact_chance_bp", 0}, {"fixed_artifact_id", ""}, {"premium_artifact_id", ""}});
  }
  return profile;
}

// {ok, ids}: up to three of the ids, drawn.
Value draw_three(RngService& rng, const std::string& context, const Value& ids) {
  Value candidates = Value::array();
  for (const Value& id : ids) candidates.push(Object{{"id", id}});
  const Value shuffled =
      rng.shuffle_stable_candidates(RngService::STREAM_EXPLORATION_REWARD, context, candidates);
  if (!shuffled.flag("ok")) return shuffled;
  Value drawn = Value::array();
  for (const Value& candidate : shuffled["candidates"]) {
    // The first three of the shuffled candidates are kept. A shorter list is no failure: with two
    // artifacts left, both are offered.
    if (drawn.size() < kOffered) drawn.push(candidate["id"]);
  }
  return Object{{"ok", true}, {"ids", drawn}};
}

Value choice_of(const Value& exploration, const char* type, const char* name, const Value& ids) {
  // The id is built from the expedition and a name, so making the same choice again gives the same
  // id: expedition `x` has `choice/x/endpoint` for its passives.
  return Object{{"schema_version", 1},
                {"type", type},
                {"choice_id", "choice/" + exploration.text("exploration_id") + "/" + name},
                {"candidate_ids", ids},
                {"selected_id", ""}};
}

Value artifacts_to_offer(const ContentDB& content, const Value& chapter) {
  const Value exploration = chapter["exploration"];
  Value ids = Value::array();
  for (const Value& id : artifact_pool(content, exploration)) {
    const Value artifact = content.get_definition("artifacts", id.as_text());
    // Called after the room's loot has been added, so an artifact found in this very battle is
    // left out too.
    if (artifact.text("acquisition_tier") == "a" &&
        artifact.text("acquisition_status") == "available" &&
        !chapter["inventory"]["artifact_ids"].contains(id) &&
        !exploration["pending_loot"]["artifact_ids"].contains(id)) {
      ids.push(id);
    }
  }
  return ids;
}

// Opens what the prince can choose after a boss: an artifact first, where there is one for him, and
// a passive.
Value open_endpoint(const ContentDB& content, RngService& rng, Value& chapter) {
  Value exploration = chapter["exploration"];
  // The passive is drawn first although it is offered last, because it is tucked into the artifact
  // choice as next_choice. A pool that is too small ends the step before the expedition is
  // changed.
  const Value passive = VictoryRewards::_generate_endpoint_choice(content, rng, exploration);
  if (!passive.flag("ok")) return passive;
  Value choice = passive["choice"];
  const Value artifacts = artifacts_to_offer(content, chapter);
  if (!artifacts.empty()) {
    const std::string context = exploration.text("exploration_id") + "/endpoint-artifact";
    const Value drawn = draw_three(rng, context, artifacts);
    if (!drawn.flag("ok")) return drawn;
    const Value offered =
        DragonExplorationBridge::artifact_options(chapter, exploration, rng, context, drawn["ids"]);
    if (!offered.flag("ok")) return offered;
    const Value next = choice;
    // The choice offers what the bridge returned, which need not be taken for the ids as they were
    // drawn.
    choice = choice_of(exploration, "artifact_end", "artifact-end", offered["artifact_ids"]);
    choice.set("next_choice", next);
  } else if (!artifact_pool(content, exploration).empty()) {
    // There is a pool, but nothing in it for the prince. The flag records this, and the passive is
    // then the whole choice.
    exploration.set("artifact_end_exhausted", true);
  }
  exploration.set_all(
      {{"blocking_choice", choice}, {"boss_defeated", true}, {"dungeon_close_pending", true}});
  // This is one of the states that RoomBattles::settle takes as already applied, so settling once
  // more does not pay the boss out again.
  exploration.set("room_resolution", "status", "awaiting_endpoint");
  chapter.set("exploration", exploration);
  return Object{{"ok", true}};
}

void count_victory(Value& exploration) {
  // An elite victory counts twice, among all wins and among the elite ones: from 4 and 1 it goes
  // to 5 and 2.
  exploration.set("battle_wins", exploration.integer("battle_wins") + 1);
  if (exploration["room_resolution"].text("battle_kind") == "elite") {
    exploration.set("elite_wins", exploration.integer("elite_wins") + 1);
  }
}

}  // namespace

Value VictoryRewards::grant(const ContentDB& content, RngService& rng, Value& run) {
  // Worked out first, from the run as the battle left it, because the steps below rewrite the
  // resolution it is read from.
  const int64_t xp = experience_for(content, run);
  const Value granted = LevelUpService::grant_xp(run["chapter1"], xp);
  if (!granted.flag("ok")) return granted;
  const int64_t levels = granted.integer("levels_gained");
  Value chapter = granted["chapter1"];
  chapter.change("exploration", [&](Value& exploration) {
    exploration.change("immediate_progress", [&](Value& progress) {
      // The progress adds up over the expedition's battles, whereas xp_granted below holds just
      // this battle's share: 30 after an earlier 50 makes 80 here and 30 there.
      progress.set("xp_gained", progress.integer("xp_gained") + xp);
      progress.set("levels_gained", progress.integer("levels_gained") + levels);
    });
    exploration.set("room_resolution", "xp_granted", xp);
    // `awaiting_upgrades` holds the room until the levels are dealt with; `reward_pending` lasts
    // until finish, called just below, has done its part.
    exploration.set("room_resolution", "status",
                    levels > 0 ? "awaiting_upgrades" : "reward_pending");
  });
  const Value raised = LevelChoice::open(content, rng, chapter, levels, LevelChoice::BATTLE_REWARD);
  if (!raised.flag("ok")) return raised;
  // Needed before finish, which reads the chapter from the run again and would otherwise lose the
  // experience.
  run.set("chapter1", chapter);
  return levels > 0 ? Object{{"ok", true}} : finish(content, rng, run);
}

Value VictoryRewards::finish(const ContentDB& content, RngService& rng, Value& run) {
  const Value before = run["chapter1"];
  const Value won = RoomResolver::apply_battle_outcome(content, rng, before, before["exploration"],
                                                       true, ChapterContext::domain(run));
  if (!won.flag("ok")) return won;
  // Goes under the key that ChapterContext gives for this run, which need not be called chapter2.
  if (won.has("chapter2")) run.set(ChapterContext::domain_key(run), won["chapter2"]);
  Value chapter = won["chapter1"];
  // Chapter and expedition come back as two values. The expedition has to be put into the chapter
  // again, or the steps below would miss what the outcome changed in it. The same goes for the
  // loot.
  chapter.set("exploration", won["exploration"]);
  // A battle fought over a stamina supply yields no room loot; the win still counts.
  if (chapter["exploration"]["room_resolution"].text("stamina_supply_room_id").empty()) {
    const Value found = ExplorationLootService::generate_room_loot(
        content, rng, chapter, chapter["exploration"],
        RoomResolver::_current_room(chapter["exploration"]), reward_profile(content, chapter));
    if (!found.flag("ok")) return found;
    chapter = found["chapter1"];
    chapter.set("exploration", found["exploration"]);
  }
  chapter.change("exploration", count_victory);
  if (is_boss(chapter["exploration"])) {
    const Value opened = open_endpoint(content, rng, chapter);
    if (!opened.flag("ok")) return opened;
  } else {
    // Without a boss the room is closed and the battle forgotten at once. After a boss the session
    // id and the battle record stay, since the room still waits for the choices.
    Value exploration = RoomResolver::mark_current_resolved(chapter["exploration"], "cleared");
    exploration.set("active_battle_session_id", "");
    chapter.set("exploration", exploration);
    run.set("battle_in_progress", nullptr);
  }
  InteractionFeedback::note(chapter, {{"won", true}});
  // The feedback is closed last, when the outcome, the loot and any choice are already in the
  // chapter.
  InteractionFeedback::finish(chapter, chapter["exploration"].text("last_player_text_id"),
                              PlayerText::text(exploration_texts::kWon));
  run.set("chapter1", chapter);
  return Object{{"ok", true}, {"battle_reward_settled", true}};
}

Value VictoryRewards::_generate_endpoint_choice(const ContentDB& content, RngService& rng,
                                                const Value& exploration) {
  Value pool = dungeon_of(content, exploration)["endpoint_passive_pool"].as_array();
  // Fewer than three passives are a failure, unlike artifacts, of which the prince may have
  // collected most already.
  if (pool.size() < kOffered) {
    return failure("endpoint_pool", "endpoint passive pool requires at least three definitions");
  }
  const Value drawn =
      draw_three(rng, exploration.text("exploration_id") + "/endpoint-passive", pool);
  if (!drawn.flag("ok")) return drawn;
  return Object{{"ok", true},
                {"choice", choice_of(exploration, "endpoint_passive", "endpoint", drawn["ids"])}};
}
