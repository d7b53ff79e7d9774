/*
 * Runs a story quest about six beggars and carries its reward into a later run. initialize writes
 * places and days into the chapter's flags; preview and donate check that entry with
 * validate_progress before they use it. The sixth payment yields a receipt, which
 * queue_entitlement stores as pending in a separate rights value. apply_next_run then turns it
 * into opening gold and a blessing flag in the chapter of another run, and blessing_summon reads
 * that flag. Arguments stay as they are: changes come back under chapter1, rights or rng_after,
 * and the caller has to take them over.
 */
#include "services/stories/beggar_quest_rules.h"

#include <algorithm>
#include <set>

#include "core/failure.h"
#include "core/sha256.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"

namespace {

constexpr int64_t kChapters = 3;
// Days run on from chapter to chapter: 1 to 7, 8 to 14, 15 to 21.
constexpr int64_t kDaysOfChapter = 7;
// Has to stay kChapters times two, since the loops below go over the ordinals 1 and 2 of each
// chapter.
constexpr size_t kBeggars = 6;
// Quests of earlier versions have no days; they follow from this text.
constexpr const char* kDerivedDay = "/beggar-day/v1/";

// A failure that no player ever reads.
Value refuse(const char* code) {
  return failure(code, code);
}

// Names a beggar by his chapter and his place in it.
std::string beggar_id(int64_t chapter, int64_t ordinal) {
  return "beggar_ch" + std::to_string(chapter) + "_" + std::to_string(ordinal);
}

// The chapter of a beggar; 0 for anything else.
int64_t chapter_of(const std::string& beggar) {
  // Builds the valid ids and compares whole texts instead of parsing, so beggar_ch1_3 and
  // beggar_ch4_1 both give 0.
  for (int64_t chapter = 1; chapter <= kChapters; ++chapter) {
    if (beggar == beggar_id(chapter, 1) || beggar == beggar_id(chapter, 2)) return chapter;
  }
  return 0;
}

// Whether a beggar can appear on that day.
bool is_day_of_chapter(const Value& day, int64_t chapter) {
  // The lower bound is outside and the upper one inside: chapter 2 takes 8 to 14, but neither 7
  // nor 15.
  return day.is_int() && day.as_int() > kDaysOfChapter * (chapter - 1) &&
         day.as_int() <= kDaysOfChapter * chapter;
}

// Whether a list names different places of a chapter.
bool are_places_of(const Value& places, int64_t chapter) {
  const Value known = BeggarQuestRules::world_locations(chapter);
  std::set<std::string> seen;
  // A repeated place fails because insert reports that it was there already. An empty list passes,
  // so callers check the size themselves.
  return places.is_array() && std::ranges::all_of(places, [&](const Value& place) {
           return known.contains(place) && seen.insert(place.as_text()).second;
         });
}

// Whether a beggar sits where the prince is, today.
bool is_present(const Value& chapter, const Value& progress, const std::string& beggar) {
  const int64_t index = chapter_of(beggar);
  const Value places = progress["locations"][std::to_string(index)];
  // The first beggar of a chapter sits at the first of its two places, the second at the other.
  // Chapter, place and day must all agree, and a day of -1 stands for no appearance.
  return index == ChapterContext::chapter_for_state(chapter) &&
         places[beggar == beggar_id(index, 1) ? 0 : 1] == chapter["location_id"] &&
         BeggarQuestRules::appearance_day(progress, beggar) == chapter.integer("day");
}

// Names the reward by the run that has earned it.
std::string reward_source(const std::string& run_id) {
  // Run "a" gives "beggar_quest/a/completed". One run thus has just one source, and the checks of
  // receipts and blessings rebuild this text to compare it. Another wording would invalidate those
  // already saved.
  return "beggar_quest/" + run_id + "/completed";
}

// Draws two of a chapter's places; nothing when the streams refuse.
Value draw_places(const Value& pool, const std::string& run_id, int64_t chapter, RngService& rng) {
  Value candidates = Value::array();
  // The shuffle works on objects with an id, so each place is wrapped here and unwrapped below.
  for (const Value& place : pool) candidates.push(Object{{"id", place}});
  const Value shuffled = rng.shuffle_stable_candidates(
      RngService::STREAM_EVENT, "beggar/" + run_id + "/chapter/" + std::to_string(chapter),
      candidates);
  // An empty Value is the sign of failure that initialize looks for.
  if (!shuffled.flag("ok")) return {};
  const Value places = shuffled["candidates"];
  // The first two after the shuffle differ because the pool has no repeats. The pool must hold at
  // least two, which initialize has checked.
  return Value::array({places[0]["id"], places[1]["id"]});
}

}  // namespace

// A place that has to be unlocked first has no beggars.
Value BeggarQuestRules::world_locations(int64_t chapter_index) {
  Value locations = Value::array();
  const auto add = [&](const auto& maps) {
    for (const std::string_view id : maps) locations.push(id);
  };
  // An index outside 1 to 3 leaves the list empty, so no place passes are_places_of for it.
  if (chapter_index == 1) add(Chapter1State::LOCATION_IDS);
  if (chapter_index == 2) add(ChapterContext::CHAPTER2_MAPS);
  if (chapter_index == 3) add(ChapterContext::CHAPTER3_MAPS);
  return locations;
}

// Draws from a copy of the streams, which counts only if all six were placed.
Value BeggarQuestRules::initialize(const Value& chapter, const std::string& run_id,
                                   const RngService& rng, const Value& eligible_locations) {
  if (!RngService::is_valid_context_id(run_id)) return refuse("invalid_run_id");
  const Value known = chapter["flags"][QUEST_KEY];
  // A seed is needed only to draw. A quest that exists already is answered without one.
  const bool has_seed = !rng.get_run_seed().empty();
  if (!known.is_null()) {
    // A second call draws nothing: it hands back the chapter as it came, provided that the quest
    // is sound and belongs to this run. This makes it harmless to repeat the call after loading.
    const Value valid = validate_progress(known, run_id);
    if (!valid.flag("ok")) return valid;
    return Object{{"ok", true},
                  {"duplicate", true},
                  {"chapter1", chapter},
                  {"rng_after", has_seed ? rng.export_state() : Object{}}};
  }
  if (!has_seed) return refuse("rng_required");
  Value pools = Object{};
  // The pools of all three chapters are checked before the first draw. A chapter that the caller
  // leaves out gets its full list.
  for (int64_t index = 1; index <= kChapters; ++index) {
    const std::string name = std::to_string(index);
    const Value pool =
        eligible_locations.has(name) ? eligible_locations[name] : world_locations(index);
    // An empty pool passes this check and fails the next one; a pool that is no array fails here.
    if (!are_places_of(pool, index)) return refuse("invalid_location_pool");
    if (pool.size() < 2) return refuse("location_pool_too_small");
    pools.set(name, pool);
  }
  // The caller's streams are const, so the draws go to a second service that starts from the same
  // state. A refusal halfway through leaves nothing to undo.
  RngService copy;
  if (copy.import_state(rng.export_state()) != RngService::Status::kOk) {
    return refuse("invalid_rng_snapshot");
  }
  Value locations = Object{};
  Value days = Object{};
  for (int64_t index = 1; index <= kChapters; ++index) {
    const std::string name = std::to_string(index);
    const Value places = draw_places(pools[name], run_id, index, copy);
    // Days come from a stream with a name of its own, apart from the one for the places.
    Xoshiro128SS* const stream = copy.get_stream(
        RngService::STREAM_EVENT, "beggar/" + run_id + "/appearance/chapter/" + name);
    // Has to come before the stream is used below, as the pointer may be null.
    if (places.is_null() || !stream) return refuse("location_draw_failed");
    locations.set(name, places);
    // Both days come from one stream, so the order of the ordinals decides who gets which. The two
    // beggars of a chapter may share a day, but not a place.
    for (const int64_t ordinal : {1, 2}) {
      // In chapter 3 a draw of 4 gives 7 * 2 + 4 = 18.
      days.set(beggar_id(index, ordinal),
               kDaysOfChapter * (index - 1) + stream->next_int_closed(1, kDaysOfChapter));
    }
  }
  Value next = chapter;
  // Nobody is paid and nothing is earned, which is the one starting pair that the last check of
  // validate_progress accepts.
  next.set("flags", QUEST_KEY,
           Object{{"schema_version", 1},
                  {"source_run_id", run_id},
                  {"locations", locations},
                  {"appearance_days", days},
                  {"paid_ids", Value::array()},
                  {"reward_earned", false}});
  return Object{
      {"ok", true}, {"duplicate", false}, {"chapter1", next}, {"rng_after", copy.export_state()}};
}

// Examines the quest in the order in which its parts rely on each other.
Value BeggarQuestRules::validate_progress(const Value& progress, const std::string& run_id) {
  // The run id is compared first, so a quest that was copied from another run is refused whatever
  // else it holds.
  if (progress["schema_version"] != 1 || progress["source_run_id"] != run_id) {
    return refuse("invalid_quest_identity");
  }
  const Value locations = progress["locations"];
  // With exactly three entries, and "1", "2" and "3" each proved below, there is no room for a
  // foreign key.
  bool are_sound = locations.is_object() && locations.size() == kChapters;
  for (int64_t chapter = 1; chapter <= kChapters && are_sound; ++chapter) {
    const Value places = locations[std::to_string(chapter)];
    // are_places_of accepts lists of other lengths, so the size has to be asked for separately.
    are_sound = places.size() == 2 && are_places_of(places, chapter);
  }
  if (!are_sound) return refuse("invalid_quest_locations");
  const Value paid = progress["paid_ids"];
  if (!paid.is_array() || paid.size() > kBeggars || !progress["reward_earned"].is_bool()) {
    return refuse("invalid_quest_progress");
  }
  // Days may be missing, and appearance_day then derives them. When they are there, all six must
  // be present and lie within their chapter.
  if (progress.has("appearance_days")) {
    const Value days = progress["appearance_days"];
    if (!days.is_object() || days.size() != kBeggars) return refuse("invalid_appearance_days");
    for (int64_t chapter = 1; chapter <= kChapters; ++chapter) {
      for (const int64_t ordinal : {1, 2}) {
        if (!is_day_of_chapter(days[beggar_id(chapter, ordinal)], chapter)) {
          return refuse("invalid_appearance_day");
        }
      }
    }
  }
  // Known and different ids make the count reliable: six entries can then only be all six beggars.
  std::set<std::string> seen;
  for (const Value& beggar : paid) {
    if (chapter_of(beggar.as_text()) == 0 || !seen.insert(beggar.as_text()).second) {
      return refuse("invalid_paid_beggar");
    }
  }
  // The flag and the list must tell the same story. Five paid with the flag set is refused, and so
  // is six paid without it.
  if (progress.flag("reward_earned") != (paid.size() == kBeggars)) {
    return refuse("invalid_quest_completion");
  }
  return Object{{"ok", true}};
}

// Older quests did not write the days down.
int64_t BeggarQuestRules::appearance_day(const Value& progress, const std::string& beggar_id) {
  const int64_t chapter = chapter_of(beggar_id);
  // Without a chapter there is no range of days to place the beggar in.
  if (chapter == 0) return -1;
  if (progress.has("appearance_days")) return progress["appearance_days"].integer(beggar_id, -1);
  // The same run and beggar give the same hash, so the day stays fixed from call to call without
  // being saved. Changing the text or the order of its parts would move beggars in quests under
  // way.
  const uint32_t roll =
      Sha256::first_word(progress.text("source_run_id") + kDerivedDay + beggar_id);
  // In chapter 2 a roll of 10 gives 7 + 1 + 10 % 7 = 11. The remainder is 0 to 6, so the day stays
  // within the chapter.
  return kDaysOfChapter * (chapter - 1) + 1 + roll % kDaysOfChapter;
}

// Looks through the six and stops at the first who is unpaid and whose day has not gone by. On day
// 9 a beggar of day 9 still counts, one of day 8 no longer does. False therefore means that no
// payment is left to make, not that the reward was earned.
bool BeggarQuestRules::is_one_left(const Value& chapter) {
  const Value progress = chapter["flags"][QUEST_KEY];
  for (int64_t index = 1; index <= kChapters; ++index) {
    for (const int64_t ordinal : {1, 2}) {
      const std::string id = beggar_id(index, ordinal);
      if (!progress["paid_ids"].contains(id) &&
          appearance_day(progress, id) >= chapter.integer("day")) {
        return true;
      }
    }
  }
  return false;
}

Value BeggarQuestRules::preview(const Value& chapter, const std::string& run_id) {
  const Value progress = chapter["flags"][QUEST_KEY];
  // A chapter without the quest is a normal answer here, marked by initialized being false.
  if (progress.is_null()) {
    return Object{
        {"ok", true}, {"initialized", false}, {"beggars", Value::array()}, {"paid_count", 0}};
  }
  const Value valid = validate_progress(progress, run_id);
  if (!valid.flag("ok")) return valid;
  const int64_t index = ChapterContext::chapter_for_state(chapter);
  const Value paid = progress["paid_ids"];
  Value beggars = Value::array();
  // Only the two beggars of the present chapter are looked at, since is_present turns down the
  // others anyway.
  for (const int64_t ordinal : {1, 2}) {
    const std::string id = beggar_id(index, ordinal);
    if (paid.contains(id) || !is_present(chapter, progress, id)) continue;
    // can_donate tells only whether the gold suffices. donate checks place, day and gold again by
    // itself.
    beggars.push(Object{{"id", id},
                        {"location_id", chapter["location_id"]},
                        {"chapter_index", index},
                        {"donation_gold", DONATION_GOLD},
                        {"can_donate", chapter.integer("gold") >= DONATION_GOLD},
                        {"paid_count", paid.size()}});
  }
  return Object{{"ok", true},
                {"initialized", true},
                {"beggars", beggars},
                {"paid_count", paid.size()},
                {"reward_earned", progress["reward_earned"]}};
}

Value BeggarQuestRules::donate(const Value& chapter, const std::string& run_id,
                               const std::string& beggar_id) {
  const Value progress = chapter["flags"][QUEST_KEY];
  const Value valid = validate_progress(progress, run_id);
  if (!valid.flag("ok")) return valid;
  if (chapter_of(beggar_id) == 0) return refuse("unknown_beggar");
  // A beggar who was paid before is answered as a duplicate, without asking for place, day or
  // gold. A repeated request thus succeeds even after the prince has moved on, and costs nothing.
  const bool is_paid = progress["paid_ids"].contains(beggar_id);
  Value next = chapter;
  if (!is_paid) {
    if (!is_present(chapter, progress, beggar_id)) return refuse("beggar_not_here");
    // Missing gold reads as -1 and is refused like too little. Exactly 5 is enough and leaves 0.
    const int64_t gold = chapter.integer("gold", -1);
    if (gold < DONATION_GOLD || gold > MAX_SAFE_INTEGER) {
      return refuse("donation_gold_insufficient");
    }
    next.set("gold", gold - DONATION_GOLD);
    next.push("flags", QUEST_KEY, "paid_ids", beggar_id);
    // Counts after the push, so the sixth payment sets the flag in the same step.
    // validate_progress would refuse the quest if the two drifted apart.
    next.set("flags", QUEST_KEY, "reward_earned",
             next["flags"][QUEST_KEY]["paid_ids"].size() == kBeggars);
  }
  const Value paid = next["flags"][QUEST_KEY]["paid_ids"];
  // The list keeps the order of payment, so its last entry is the sixth beggar. Asking again for
  // him gives became_god and the receipt once more, while a repeat for one of the first five does
  // not.
  const bool became_god = paid.size() == kBeggars && paid[kBeggars - 1] == beggar_id;
  return Object{{"ok", true},
                {"duplicate", is_paid},
                {"chapter1", next},
                {"gold_spent", is_paid ? 0 : DONATION_GOLD},
                {"paid_count", paid.size()},
                {"became_god", became_god},
                {"reward_receipt", became_god ? reward_receipt(next, run_id) : Object{}}};
}

// Answers an empty object both for a quest that fails its check and for one that is not complete,
// so a caller tests for emptiness and not for ok.
Value BeggarQuestRules::reward_receipt(const Value& chapter, const std::string& run_id) {
  const Value progress = chapter["flags"][QUEST_KEY];
  if (!validate_progress(progress, run_id).flag("ok") || !progress.flag("reward_earned")) {
    return Object{};
  }
  return Object{{"source_id", reward_source(run_id)},
                {"source_run_id", run_id},
                {"opening_gold", OPENING_GOLD},
                {"summon_each_battle", true}};
}

// One reward waits at a time.
Value BeggarQuestRules::queue_entitlement(const Value& rights, const Value& receipt) {
  const Value parsed = _rights(rights);
  if (!parsed.flag("ok")) return parsed;
  Value next = parsed["rights"];
  if (!_valid_receipt(receipt)) return refuse("invalid_reward_receipt");
  const std::string& source = receipt.text("source_id");
  // A source that was used or is waiting already counts as known, and the rights come back
  // unchanged. The receipt has to be checked first, so that the source compared here is a real
  // one.
  const bool is_known = next["consumed"].has(source) || next["pending"].text("source_id") == source;
  // A waiting reward of another run is not overwritten; it has to be consumed first.
  if (!is_known && !next["pending"].empty()) return refuse("pending_beggar_reward_exists");
  if (!is_known) next.set("pending", receipt);
  return Object{{"ok", true}, {"duplicate", is_known}, {"rights", next}};
}

// May be asked again with what it has answered, or with only one half of it, as an interruption
// leaves it. The gold is paid once.
Value BeggarQuestRules::apply_next_run(const Value& chapter, const std::string& run_id,
                                       const Value& rights) {
  if (!RngService::is_valid_context_id(run_id)) return refuse("invalid_run_id");
  const Value parsed = _rights(rights);
  if (!parsed.flag("ok")) return parsed;
  Value next_rights = parsed["rights"];
  Value next = chapter;
  // Captures by reference, so it reports next and next_rights as they are when it is called.
  // Changes have to be made before.
  const auto answer = [&](bool duplicate, int64_t gold) {
    return Object{{"ok", true},
                  {"duplicate", duplicate},
                  {"chapter1", next},
                  {"rights", next_rights},
                  {"gold_granted", gold}};
  };
  // Moves a source from pending to consumed in one go, because _rights refuses a source that
  // stands in both.
  const auto consume = [&](const std::string& source) {
    next_rights.set("consumed", source, run_id);
    next_rights.set("pending", Object{});
  };
  const Value pending = next_rights["pending"];
  const Value blessing = chapter["flags"][BLESSING_KEY];
  // A missing blessing and an empty object both mean none; a text or a number is an error.
  if (!blessing.is_null() && !blessing.is_object()) return refuse("invalid_active_blessing");
  if (!blessing.empty()) {
    if (!_valid_blessing(blessing, run_id)) return refuse("invalid_active_blessing");
    const std::string& source = blessing.text("source_id");
    // The chapter has its blessing and the rights name this run as its user: everything was done
    // before, so no gold is added.
    if (next_rights["consumed"][source] == run_id) return answer(true, 0);
    // Here the chapter was changed but the rights were not. If the same source is still pending,
    // only the rights are brought up to date, without gold; anything else means that the two don't
    // belong together.
    if (pending.text("source_id") != source) return refuse("blessing_entitlement_out_of_sync");
    consume(source);
    return answer(true, 0);
  }
  if (pending.empty()) return answer(false, 0);
  // A run can't spend its own reward. The source run id in the receipt tells them apart.
  if (pending.text("source_run_id") == run_id) return refuse("reward_requires_next_run");
  // The gold belongs to the opening, so it is given only on day 1 and before any time is spent.
  if (chapter.integer("day") != 1 || chapter["time_current"] != chapter["time_max"]) {
    return refuse("opening_checkpoint_required");
  }
  const int64_t gold = chapter.integer("gold", -1);
  // Compares with the limit less 100 before adding, so the sum can't exceed MAX_SAFE_INTEGER.
  // Missing gold reads as -1 and is refused.
  if (gold < 0 || gold > MAX_SAFE_INTEGER - OPENING_GOLD) return refuse("invalid_opening_gold");
  next.set("gold", gold + OPENING_GOLD);
  next.set("flags", BLESSING_KEY,
           Object{{"source_id", pending["source_id"]},
                  {"source_run_id", pending["source_run_id"]},
                  {"run_id", run_id},
                  {"gold_granted", true}});
  // Gold, blessing and rights change together in one answer, and the caller should save them
  // together.
  consume(pending.text("source_id"));
  return answer(false, OPENING_GOLD);
}

// Refuses a blessing that another run has earned.
Value BeggarQuestRules::blessing_summon(const Value& chapter, const std::string& run_id) {
  const Value blessing = chapter["flags"][BLESSING_KEY];
  if (blessing.is_null() || blessing == Object{}) return Object{{"ok", true}, {"active", false}};
  // The blessing must name this run as its user and a different one as its source, so an entry
  // copied from another run's chapter is refused.
  if (!_valid_blessing(blessing, run_id)) return refuse("invalid_active_blessing");
  const int64_t gold = chapter.integer("gold", -1);
  // Reads the gold of the moment, so the beggar grows weaker when the prince has spent some.
  if (gold < 0 || gold > MAX_SAFE_INTEGER) return refuse("invalid_battle_gold");
  return Object{{"ok", true},
                {"active", true},
                {"unit_id", SUMMON_UNIT_ID},
                {"stable_instance_id", "player_beggar_001"},
                {"owner_instance_id", Fighters::kPrince},
                {"summoner_instance_id", Fighters::kPrince},
                {"stats", summon_stats(gold)},
                {"skill_ids", Value::array()},
                {"tags", Value::array({"summon", "beggar"})},
                {"normal_attack_only", true}};
}

// Grows each strength with the gold at its own pace.
Value BeggarQuestRules::summon_stats(int64_t gold) {
  // One more for every so much gold, up to a bound.
  const auto growth = [gold](int64_t most_gold, int64_t step) {
    // Cuts the gold off at the bound before dividing, and the division drops the rest: with a step
    // of 40, 79 gold gives 1 and 80 gives 2.
    return std::clamp<int64_t>(gold, 0, most_gold) / step;
  };
  // With 1000 gold he has 49 health, 12 attack, 4 defense and 2 agility. The bounds stop him at
  // 160, 25, 8 and 4.
  const int64_t max_hp = 24 + growth(5440, 40);
  return Object{{"max_hp", max_hp},
                {"hp", max_hp},
                {"attack", 4 + growth(2520, 120)},
                {"defense", 1 + growth(2100, 300)},
                {"agility", growth(2000, 500)},
                {"critical_rate_bp", 0}};
}

// A reward waits for the next run or was used by one, never both.
Value BeggarQuestRules::_rights(const Value& rights) {
  // An empty object is a profile that has no entry yet and gets the starting form. Anything else
  // must carry the version and both parts.
  if (rights.is_object() && rights.empty()) {
    return Object{
        {"ok", true},
        {"rights", Object{{"schema_version", 1}, {"pending", Object{}}, {"consumed", Object{}}}}};
  }
  const Value pending = rights["pending"];
  const Value consumed = rights["consumed"];
  if (rights["schema_version"] != 1 || !pending.is_object() || !consumed.is_object()) {
    return refuse("invalid_entitlement_state");
  }
  if (!pending.empty() && !_valid_receipt(pending)) return refuse("invalid_reward_receipt");
  // Maps the source of each used reward to the run that used it.
  for (const auto& [source, run_id] : consumed.members()) {
    if (!RngService::is_valid_context_id(source) ||
        !RngService::is_valid_context_id(run_id.as_text())) {
      return refuse("invalid_consumption_receipt");
    }
  }
  // Without this, apply_next_run would pay out a second time for a source that was used before.
  if (consumed.has(pending.text("source_id"))) return refuse("consumed_reward_is_pending");
  return Object{{"ok", true}, {"rights", rights}};
}

// The gold in the receipt must equal the constant. A change of OPENING_GOLD would therefore make
// receipts that already wait in a profile fail, and _rights with them.
bool BeggarQuestRules::_valid_receipt(const Value& receipt) {
  const std::string& run_id = receipt.text("source_run_id");
  return RngService::is_valid_context_id(run_id) &&
         receipt.text("source_id") == reward_source(run_id) &&
         receipt["opening_gold"] == OPENING_GOLD && receipt.flag("summon_each_battle");
}

// For a reward of run "a" used by run "b", source_id is "beggar_quest/a/completed", source_run_id
// is "a" and run_id is "b".
bool BeggarQuestRules::_valid_blessing(const Value& blessing, const std::string& run_id) {
  const std::string& source_run_id = blessing.text("source_run_id");
  return RngService::is_valid_context_id(run_id) &&
         RngService::is_valid_context_id(source_run_id) && source_run_id != run_id &&
         blessing.text("source_id") == reward_source(source_run_id) &&
         blessing.text("run_id") == run_id && blessing.flag("gold_granted");
}
