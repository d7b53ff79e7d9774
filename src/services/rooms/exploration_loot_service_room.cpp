/*
 * Draws what a room gives and adds it to the expedition's pending loot. One key, made of the
 * expedition and the room, marks the room as done and names its random stream. `RoomReward`
 * collects gold, equipment, artifact, crystal, story item and herb in this order, in copies of its
 * own; then the dragon may swap an artifact. Only at the end are loot, key and feedback put into
 * the expedition and that into the chapter, so a failure on the way answers no half-drawn reward.
 */
#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/sorted_ids.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/rooms/dragon_exploration_bridge.h"
#include "services/rooms/exploration_loot_service.h"

namespace {

constexpr char kCrystal[] = "story_ch1_anomalous_crystal";

// Lets only one crystal be about. The flag and the status are set when `commit_pending` brings one
// home; until then it is the look into the loot that keeps a second one out.
bool _crystal_eligible(const Value& chapter, const Value& loot) {
  const Value disaster = chapter["series"]["magic_disaster"];
  return !chapter["flags"].flag("crystal_extracted_once") &&
         Is::one_of(disaster.text_or("status", "none"), {"none", "inactive"}) &&
         chapter["inventory"]["crystal_ids"].empty() && loot["crystal_ids"].empty();
}

// One room's reward while it is drawn. The order of the draws never changes.
struct RoomReward {
  const ContentDB& content;
  RngService& rng;
  Xoshiro128SS& stream;
  const Value& room;
  const Value& profile;
  const std::string& key;
  // The references above belong to the caller and must outlive the struct. From here on these are
  // copies, which the draws may change.
  Value chapter;
  Value exploration;
  Value loot;
  Value generated = Value::array();

  void note(const char* kind, std::initializer_list<Member> members) {
    Value entry = Object{{"kind", kind}};
    entry.set_all(members);
    entry.set("pending", true);
    generated.push(entry);
  }
  void add_gold(int64_t amount) { loot.set("gold", loot.integer("gold") + amount); }

  Value draw_gold() {
    // A `fixed_gold` of 20 alone gives 20 to 20, a `gold_min` of 5 alone gives 5 to 5, and with a
    // `gold_max` of 12 it is 5 to 12. With none of them both ends are 0 and no draw is made.
    const int64_t fixed = profile.integer("fixed_gold");
    const int64_t least = profile.integer("gold_min", fixed);
    const int64_t most = profile.integer("gold_max", profile.has("fixed_gold") ? fixed : least);
    const int64_t bonus = std::max<int64_t>(0, profile.integer("bonus_gold"));
    if (least < 0 || most < least) return failure("invalid gold reward interval");
    int64_t rolled = most > 0 ? stream.next_int_closed(least, most) : 0;
    const int64_t chance = profile.integer("gold_drop_chance_bp", 10000);
    if ((most > 0 || bonus > 0) && chance < 10000) {
      // A stream of its own, so that the chance never moves what else is found.
      Xoshiro128SS* const drop =
          rng.get_stream(RngService::STREAM_EXPLORATION_REWARD, key + "/ordinary-gold-drop/v1");
      if (!drop) return failure("gold drop RNG unavailable");
      // Only the rolled part is lost: 8 rolled with a bonus of 3 still gives 3. The roll itself
      // has been made by then, so the main stream stands at the same place either way.
      if (!drop->chance_fixed(chance)) rolled = 0;
    }
    if (rolled + bonus > 0) {
      add_gold(rolled + bonus);
      note("gold", {{"amount", rolled + bonus}, {"base_amount", rolled}, {"bonus_amount", bonus}});
    }
    return Object{{"ok", true}};
  }

  Value draw_equipment() {
    for (int64_t index = 0; index < profile.integer("equipment_count"); ++index) {
      // `exploration` still holds the loot from before this room. What keeps a rare piece from
      // coming up twice within this loop is the note that the call leaves in `chapter`.
      const Value made = ExplorationLootService::_generate_equipment(
          content, stream, chapter, exploration, room, profile, index);
      if (!made.flag("ok")) return made;
      loot.push("equipment_instances", made["equipment"]);
      if (made.has("rarity_fallback")) {
        note("equipment",
             {{"instance", made["equipment"]}, {"rarity_fallback", made["rarity_fallback"]}});
      } else {
        note("equipment", {{"instance", made["equipment"]}});
      }
    }
    return Object{{"ok", true}};
  }

  void draw_artifact() {
    const std::string limit = profile.text("natural_artifact_limit_key");
    // Returns before any draw, so a limit that is used up also leaves the stream where it is.
    if (!limit.empty() && chapter["flags"].flag("loot_limit_" + limit)) return;
    const std::string fixed = profile.text("fixed_artifact_id");
    // A fixed artifact skips the roll for the chance.
    if (fixed.empty() && !stream.chance_fixed(profile.integer("artifact_chance_bp"))) return;
    const std::string id = ExplorationLootService::_choose_artifact(content, stream, chapter,
                                                                    exploration, profile, fixed);
    const int64_t instead = profile.integer("owned_artifact_fallback_gold");
    if (!id.empty()) {
      loot.change("artifact_ids", [&](Value& ids) { SortedIds::add(ids, id); });
      note("artifact", {{"id", id}});
      // Set only when an artifact was found; gold in its place doesn't use up the limit.
      if (!limit.empty()) chapter.set("flags", "loot_limit_" + limit, true);
    } else if (instead > 0) {
      add_gold(instead);
      note("gold", {{"amount", instead}, {"reason", "artifact_pool_owned"}});
    }
  }

  void draw_crystal() {
    // A forced crystal makes no roll. Otherwise the roll comes before the question whether a
    // crystal can be had, so the stream moves equally far in both cases.
    const bool found =
        profile.flag("force_crystal") || stream.chance_fixed(profile.integer("crystal_chance_bp"));
    if (!found || !_crystal_eligible(chapter, loot)) return;
    const std::string id = profile.text_or("crystal_id", kCrystal);
    loot.push("crystal_ids", id);
    note("crystal", {{"id", id}});
  }

  void give(const char* kind, const char* field, const char* list) {
    const std::string id = profile.text(field);
    if (id.empty()) return;
    // An id that is already in the loot isn't added again, but still gets its entry of feedback.
    loot.change(list, [&](Value& ids) { SortedIds::add_once(ids, id); });
    note(kind, {{"id", id}});
  }

  // An artifact that was found may turn out to be one of the dragon's.
  Value let_dragon_swap() {
    for (size_t i = 0; i < generated.size(); ++i) {
      if (generated[i].text("kind") != "artifact") continue;
      const Value id = generated[i]["id"];
      // Asked for one artifact at a time, so the answer's first id belongs to this entry.
      const Value offered = DragonExplorationBridge::artifact_options(chapter, exploration, rng,
                                                                      key, Value::array({id}));
      if (!offered.flag("ok")) return offered;
      const Value swapped = offered["artifact_ids"][0];
      if (swapped == id) continue;
      generated.set(i, "id", swapped);
      // Loot and feedback must change together, or the screen would tell of an artifact that isn't
      // there. Just one occurrence is erased, since the loot may hold the same id from an earlier
      // room.
      loot.change("artifact_ids", [&](Value& ids) {
        ids.erase(ids.index_of(id));
        SortedIds::add(ids, swapped);
      });
    }
    return Object{{"ok", true}};
  }
};

}  // namespace

std::string ExplorationLootService::_choose_artifact(const ContentDB& content, Xoshiro128SS& stream,
                                                     const Value& chapter, const Value& exploration,
                                                     const Value& reward_profile,
                                                     const std::string& fixed_id) {
  // `owned_count` takes a single document, so the current expedition is put into the chapter for
  // it.
  Value holder = chapter;
  holder.set("exploration", exploration);
  const auto owned = [&](const std::string& id) {
    return ArtifactAcquisitionRules::owned_count(holder, id);
  };
  // A fixed artifact never falls back to the pool: if it is unknown or already owned the answer is
  // "", and `draw_artifact` may give gold instead.
  if (!fixed_id.empty()) {
    const bool exists = !content.get_definition("artifacts", fixed_id).empty();
    return exists && owned(fixed_id) == 0 ? fixed_id : "";
  }
  const std::string premium = reward_profile.text("premium_artifact_id");
  // The roll comes last in the condition, so a premium artifact that is missing or owned uses up
  // no draw.
  if (!premium.empty() && owned(premium) == 0 &&
      stream.chance_fixed(reward_profile.integer("premium_artifact_chance_bp"))) {
    return premium;
  }
  Value ids = Value::array();
  for (const Value& id : reward_profile["artifact_pool"]) {
    const Value artifact = content.get_definition("artifacts", id.as_text());
    const bool can_be_had = artifact.text("acquisition_tier") == "c" || owned(id.as_text()) == 0;
    if (!artifact.empty() && !artifact.flag("quest_only") && can_be_had) ids.push(id);
  }
  // When the profile names no last resort, `last` is "" and both branches answer that.
  if (ids.empty()) {
    const std::string last = reward_profile.text("owned_artifact_fallback_id");
    return owned(last) == 0 ? last : "";
  }
  // Sorted, so that the order in which a profile lists its pool doesn't change the draw. `weights`
  // is filled in the same order, as the index drawn is used on `ids`.
  SortedIds::sort(ids);
  Value weights = Value::array();
  for (const Value& id : ids) {
    weights.push(ArtifactAcquisitionRules::weight_for_definition(
        content.get_definition("artifacts", id.as_text()), owned(id.as_text())));
  }
  return ids[stream.weighted_index(weights)].as_text();
}

Value ExplorationLootService::generate_room_loot(const ContentDB& content, RngService& rng,
                                                 const Value& chapter, const Value& exploration,
                                                 const Value& room_instance,
                                                 const Value& reward_profile) {
  const std::string key =
      "reward/" + exploration.text("exploration_id") + "/" + room_instance.text("instance_id");
  // A room that was already emptied answers the documents unchanged and no new entries, before any
  // stream is opened.
  if (exploration["transaction_ids"].contains(key)) {
    return Object{{"ok", true},
                  {"chapter1", chapter},
                  {"exploration", exploration},
                  {"generated", Value::array()},
                  {"idempotent", true}};
  }
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_EXPLORATION_REWARD, key);
  if (!stream) return failure("exploration reward RNG stream unavailable");
  RoomReward reward{content,
                    rng,
                    *stream,
                    room_instance,
                    reward_profile,
                    key,
                    chapter,
                    exploration,
                    exploration["pending_loot"]};
  // Only these two draws can fail; the ones after them simply give nothing.
  for (const auto draw : {&RoomReward::draw_gold, &RoomReward::draw_equipment}) {
    const Value drawn = (reward.*draw)();
    if (!drawn.flag("ok")) return drawn;
  }
  reward.draw_artifact();
  reward.draw_crystal();
  reward.give("story_item", "story_item_id", "story_item_ids");
  reward.give("herb", "herb_id", "herb_ids");
  // Has to follow the last draw from `stream`, so that the state covers the whole reward. The
  // dragon's swap gets `rng` and not this stream.
  reward.exploration.set("reward_rng_state", stream->snapshot());
  const Value swapped = reward.let_dragon_swap();
  if (!swapped.flag("ok")) return swapped;

  Value next = reward.exploration;
  next.set("pending_loot", reward.loot);
  next.change("transaction_ids", [&](Value& ids) { SortedIds::add(ids, key); });
  // Comes after the swap, so that the feedback names the artifact that is really in the loot.
  for (const Value& entry : reward.generated) next.push("reward_feedback", entry);
  // Starts from the reward's chapter, not the caller's, because the draws may have noted rare
  // pieces and limits in its flags.
  Value holder = reward.chapter;
  holder.set("exploration", next);
  const bool has_artifact = std::ranges::any_of(
      reward.generated, [](const Value& entry) { return entry.text("kind") == "artifact"; });
  // Equipment goes through this rule when `equip_instance` puts it on; an artifact has no such
  // step, so it is done at once.
  if (has_artifact) {
    const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, holder);
    if (!healthy.flag("ok")) return healthy;
    holder = healthy["chapter1"];
  }
  // The expedition is read back from the chapter, so that both answers agree after the health rule
  // has handed back a chapter of its own.
  return Object{{"ok", true},
                {"chapter1", holder},
                {"exploration", holder["exploration"]},
                {"generated", reward.generated},
                {"idempotent", false}};
}
