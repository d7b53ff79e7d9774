/*
 * Lets the prince search a floor once and settles what comes of it. can_search judges the place
 * and the moment; resolve does not ask it again, but itself turns down a floor already searched or
 * a prince too tired. It works on copies of the chapter and the exploration, draws one outcome
 * from the profile's weights or, after a failed check, from a small chance of an ambush, and turns
 * that outcome into damage or loot. Both documents come back in the answer, so a refusal leaves
 * those of the caller as they were.
 */
#include "services/rooms/room_search_rules.h"

#include <algorithm>

#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/exploration_state.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/hidden_rooms.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_texts.h"
#include "services/text/refusal.h"

namespace {

// In the order of a profile's weights.
constexpr const char* kOutcomes[] = {"empty", "gold", "equipment", "ambush", "artifact"};
// How often somebody who searches clumsily puts his hand on something that bites.
constexpr int64_t kClumsyAmbushBp = 1200;
constexpr int64_t kAmbushDamage = 3;
constexpr int64_t kDeepFloor = 4;
// A run finds one artifact by searching.
constexpr char kArtifactLimit[] = "search_artifact_run";

// What a search finds at the rooms where artifacts of its depth lie.
Value artifacts_within_reach(const ContentDB& content, const Value& exploration,
                             const Value& profile) {
  const std::string near = profile.text("artifact_source_room_id");
  // From floor 4 on the pool comes from the deeper source room; a profile that names none falls
  // back on the near one.
  const std::string source = exploration.integer("current_floor", 1) >= kDeepFloor
                                 ? profile.text_or("deep_artifact_source_room_id", near)
                                 : near;
  Value pool = Value::array();
  for (const Value& id :
       content.get_definition("rooms", source)["reward_profile"]["artifact_pool"]) {
    const Value artifact = content.get_definition("artifacts", id.as_text());
    // Artifacts of other tiers are left out, so the pool can end up empty even if the room's own
    // is not.
    if (Is::one_of(artifact["acquisition_tier"], {"c", "b"})) pool.push(id);
  }
  return pool;
}

// What an outcome gives; empty for those that give nothing.
Value reward_of(const ContentDB& content, const Value& exploration, const Value& profile,
                const std::string& outcome) {
  if (outcome == "gold") return Object{{"gold_min", 3}, {"gold_max", 7}};
  if (outcome == "equipment") {
    return Object{{"equipment_count", 1},
                  {"equipment_pool_tag", profile["equipment_pool_tag"]},
                  {"fixed_equipment_rarity", "common"},
                  {"preserve_fixed_equipment_rarity", true}};
  }
  if (outcome != "artifact") return Object{};
  // The outcome is already settled here, so the chance is 10000 basis points, a certainty. The
  // limit key is the one whose flag check_resonance reads.
  return Object{{"artifact_chance_bp", 10000},
                {"artifact_pool", artifacts_within_reach(content, exploration, profile)},
                {"natural_artifact_limit_key", kArtifactLimit}};
}

// Artifacts let themselves be found only by those whom they feel: {ok, success}.
Value check_resonance(const ContentDB& content, RngService& rng, const Value& chapter,
                      const Value& exploration, const std::string& context) {
  // On the first floor, or once the limit's flag is set, nothing is rolled. The answer is still
  // ok, so that resolve makes an empty search of it and not a refusal.
  if (exploration.integer("current_floor", 1) < 2 ||
      chapter["flags"].flag(std::string("loot_limit_") + kArtifactLimit)) {
    return Object{{"ok", true}, {"success", false}};
  }
  return EventResolver::perform_check(
      rng, chapter, Object{{"instance_id", context}},
      Object{{"id", "resonance"}, {"check_type", "willpower"}, {"check_difficulty", "normal"}},
      &content);
}

}  // namespace

bool RoomSearchRules::can_search(const Value& exploration) {
  if (!StaminaRules::enabled(exploration) || exploration["blocking_choice"].is_object() ||
      !exploration.text("active_battle_session_id").empty()) {
    return false;
  }
  const Value record = exploration["room_resolution"];
  return ExplorationState::current_room_is_safe(exploration) ||
         (record.text("type") == "room_choice" && record.text("status") == "awaiting_choice" &&
          !RoomResolver::DIRECT_BATTLE_KINDS.contains(record.text("room_kind")));
}

std::string RoomSearchRules::floor_key(const Value& exploration) {
  return TextFormat::fill("search_attempt/floor/%d", {exploration.integer("current_floor", 1)});
}

Value RoomSearchRules::resolve(const ContentDB& content, RngService& rng, const Value& chapter,
                               const Value& exploration, const Value& room, const Value& option,
                               bool check_succeeded) {
  Value next = chapter;
  Value after = exploration;
  // Comes before the stamina is touched, so a second try on the same floor costs nothing.
  if (after["effect_flags"].flag(floor_key(after))) return refusal(room_texts::kAlreadySearched);
  if (StaminaRules::enabled(after)) {
    const int64_t stamina = after["stamina"].integer("current");
    // With 2 stamina he can still search and ends at 0; with 1 he is refused.
    if (stamina < STAMINA_COST) return refusal(room_texts::kTooTiredToSearch);
    after.set("stamina", "current", stamina - STAMINA_COST);
  }
  after.set("effect_flags", floor_key(after), true);
  // Names both the random stream and the record written below. It holds the exploration's id,
  // which floor_key leaves out.
  const std::string context = TextFormat::fill(
      "search/%s/floor/%d", {after["exploration_id"], after.integer("current_floor", 1)});
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_EXPLORATION_REWARD, context);
  if (!stream) return refusal(room_texts::kCannotSearch);
  const Value before = stream->snapshot();
  const Value profile = option["search_profile"];
  std::string outcome = "empty";
  if (check_succeeded) {
    // The index points into kOutcomes, so 3 means an ambush. A negative one leaves the search
    // empty.
    const int64_t drawn = stream->weighted_index(profile["weights"]);
    if (drawn >= 0) outcome = kOutcomes[drawn];
  } else if (stream->chance_fixed(kClumsyAmbushBp)) {
    outcome = "ambush";
  }
  if (outcome == "artifact") {
    const Value felt = check_resonance(content, rng, next, after, context);
    if (!felt.flag("ok")) return felt;
    if (!felt.flag("success")) outcome = "empty";
  }

  const Value drawn = stream->snapshot();  // finding an artifact may renew all streams
  Value feedback = Value::array();
  if (outcome == "ambush") {
    const int64_t health = next["prince"].integer("current_hp", 1);
    // Takes up to 3 health but not the last point: 10 becomes 7, 3 becomes 1, and at 1 he loses
    // nothing.
    const int64_t loss = std::clamp<int64_t>(health - 1, 0, kAmbushDamage);
    next.set("prince", "current_hp", health - loss);
    feedback.push(Object{{"type", "lose_current_hp"}, {"amount", loss}});
  }
  if (const Value reward = reward_of(content, after, profile, outcome); !reward.empty()) {
    Value place = room;
    if (option.flag("search_anywhere")) {
      place.set("instance_id", room.text("instance_id") + "/search");
    }
    // The loot service gets a chapter in which the stamina is spent and the floor marked. Its
    // answer then replaces both copies.
    next.set("exploration", after);
    const Value found =
        ExplorationLootService::generate_room_loot(content, rng, next, after, place, reward);
    if (!found.flag("ok")) return found;
    next = found["chapter1"];
    after = found["exploration"];
    feedback = found["generated"];
    if (feedback.empty()) outcome = "empty";
  }
  // Written only now because the loot may have replaced the exploration and turned the outcome
  // into an empty one. The two snapshots enclose the draws of the outcome, not those of the loot.
  after.set("effect_flags", context,
            Object{{"outcome", outcome}, {"before", before}, {"after", drawn}});
  // Must come before the exploration goes into the chapter, or the chapter would miss what is
  // revealed.
  const bool is_revealed = HiddenRooms::reveal(after);
  next.set("exploration", after);
  return Object{{"ok", true},
                {"chapter1", next},
                {"exploration", after},
                {"feedback", feedback},
                {"hidden_revealed", is_revealed},
                {"player_text_id", profile.text(outcome + "_text_id")}};
}
