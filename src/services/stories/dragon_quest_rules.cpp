/*
 * Leads the dragon story from finding a relic to giving it away, as a quest entry with a stage in
 * the chapter's flags. Public calls load that entry through _state, check the stage they need and
 * hand back a changed chapter. Rolls and battles are kept in the entry under the id of their
 * source, floor or battle, so a repeated request gets the first answer instead of a new draw. A
 * relic leads to an offer of help, help to a kobold, his defeat to the valley, and the guardian's
 * defeat to the offering. Callers have to store chapter1, and rng_after where it is given.
 */
#include "services/stories/dragon_quest_rules.h"

#include <algorithm>
#include <set>

#include "core/failure.h"
#include "core/is.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/documents/chapter_context.h"

namespace {

using Rules = DragonQuestRules;

constexpr const char* kMarket = "map_ch3_market";
// The story goes straight through these except for "declined", a side step from which answer_help
// can still lead to "helping". The list only serves to refuse unknown stages; its order is not
// read.
constexpr auto kStages = {"inactive",        "offered",           "declined", "helping",
                          "valley_unlocked", "guardian_defeated", "completed"};

// A failure that no player ever reads.
Value refuse(const char* code) {
  return failure(code, code);
}

// The chapter with the story as it stands now, and what else there is to tell.
Value answer(Value chapter, const Value& quest, std::initializer_list<Member> more) {
  // Writes the quest back even when nothing has changed, so the first such call on a chapter
  // without an entry creates it.
  chapter.set("flags", Rules::QUEST_KEY, quest);
  Value answer = Object{{"ok", true}, {"chapter1", chapter}};
  answer.set_all(more);
  return answer;
}

bool is_at(const Value& chapter, const char* location) {
  return ChapterContext::chapter_for_state(chapter) == 3 && chapter.text("location_id") == location;
}

// The relics that the prince has brought home.
Value held_relics(const Value& chapter) {
  // Looks at the inventory only. A relic in the loot of an unfinished exploration doesn't count
  // yet.
  Value held = Value::array();
  for (const char* relic : {Rules::TOOTH, Rules::SCALE}) {
    if (chapter["inventory"]["artifact_ids"].contains(relic)) held.push(relic);
  }
  return held;
}

// Whether a list names different things by stable ids with that beginning.
bool are_different_ids(const Value& ids, std::string_view beginning) {
  std::set<std::string_view> seen;
  // The type is asked for first, as the text is read right after. An empty list passes, and
  // callers deal with it. The set holds views into ids, which outlives it.
  return std::ranges::all_of(ids, [&](const Value& id) {
    return id.is_text() && id.as_text().starts_with(beginning) &&
           RngService::is_valid_context_id(id.as_text()) && seen.insert(id.as_text()).second;
  });
}

bool has_valley(const Value& quest) {
  // Victory over the guardian and the offering leave the valley open, so the later stages count
  // too.
  return Is::one_of(quest["stage"], {"valley_unlocked", "guardian_defeated", "completed"});
}

// What is kept of a finished battle with that enemy; null when the record is of no such battle.
Value receipt_of(const Value& record, const char* encounter_id) {
  // Keeps two fields of a long record. When the same battle is sent again, only a different enemy
  // or result can make it differ from what was kept.
  const Value result = record["result"]["code"];
  const bool is_sound = RngService::is_valid_context_id(record.text("battle_id")) &&
                        record.text("status") == "resolved" &&
                        record["input_snapshot"].text("encounter_id") == encounter_id &&
                        Is::one_of(result, {"victory", "defeat"});
  return is_sound ? Object{{"encounter_id", encounter_id}, {"result", result}} : Value();
}

// Settles a battle that the story has kept already.
Value settled_before(const Value& chapter, const Value& quest, const Value& kept,
                     const Value& receipt) {
  // The same battle id with another outcome is refused, so a defeat can't be sent again as a
  // victory. An equal one is confirmed without touching the stage.
  if (kept != receipt) return refuse("dragon_battle_receipt_changed");
  return answer(chapter, quest,
                {{"duplicate", true}, {"victory", receipt.text("result") == "victory"}});
}

// Keeps a battle; a victory leads on to another stage.
Value settle(const Value& chapter, Value quest, const std::string& battle_id, const Value& receipt,
             const char* next_stage) {
  const bool victory = receipt.text("result") == "victory";
  // A defeat is kept as well but leaves the stage alone, so the enemy can be fought again under a
  // new battle id.
  quest.set("battle_receipts", battle_id, receipt);
  if (victory) quest.set("stage", next_stage);
  return answer(chapter, quest, {{"duplicate", false}, {"victory", victory}});
}

}  // namespace

// The common entrance of the public methods: gives the quest of this run, or a failure that they
// pass on as it is.
Value DragonQuestRules::_state(const Value& chapter, const std::string& run_id) {
  if (!RngService::is_valid_context_id(run_id)) return refuse("invalid_dragon_run");
  const Value flags = chapter["flags"];
  // A chapter without an entry counts as an inactive quest. It is made up here and not written;
  // that is left to answer.
  if (!flags.has(QUEST_KEY)) {
    return Object{{"ok", true},
                  {"quest", Object{{"schema_version", 1},
                                   {"run_id", run_id},
                                   {"stage", "inactive"},
                                   {"offer_rolls", Object{}},
                                   {"floor_rolls", Object{}},
                                   {"battle_receipts", Object{}},
                                   {"offering_receipt", Object{}}}}};
  }
  const Value quest = flags[QUEST_KEY];
  // The methods look into these four parts without asking again, so each has to be an object, even
  // if empty.
  const bool has_parts =
      std::ranges::all_of(std::initializer_list<const char*>{"offer_rolls", "floor_rolls",
                                                             "battle_receipts", "offering_receipt"},
                          [&](const char* part) { return quest[part].is_object(); });
  if (quest["schema_version"] != 1 || quest.text("run_id") != run_id || !has_parts ||
      !Is::one_of(quest["stage"], kStages)) {
    return refuse("invalid_dragon_progress");
  }
  const Value offering = quest["offering_receipt"];
  // A completed story must name its reward and the operation that brought it, because offer_relics
  // answers repeats from them. At earlier stages the receipt is not looked into.
  if (quest.text("stage") == "completed" &&
      (!Is::one_of(offering["passive_id"], {PRAISE, BLESSING}) ||
       !RngService::is_valid_context_id(offering.text("operation_id")))) {
    return refuse("invalid_dragon_completion");
  }
  return Object{{"ok", true}, {"quest", quest}};
}

Value DragonQuestRules::preview(const Value& chapter, const std::string& run_id) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  const Value quest = state["quest"];
  const std::string& stage = quest.text("stage");
  const Value held = held_relics(chapter);
  // A refusal is not final: after declining, the prince can still agree as long as he holds a
  // relic at the market.
  const bool is_asked = stage == "offered" || stage == "declined";
  // can_face_guardian and can_offer_relics don't look at the place; guardian_request and
  // offer_relics ask for the valley themselves.
  return Object{{"ok", true},
                {"stage", stage},
                {"held_relic_ids", held},
                {"can_offer_help", is_asked && is_at(chapter, kMarket) && !held.empty()},
                {"valley_unlocked", has_valley(quest)},
                {"can_face_guardian", stage == "valley_unlocked"},
                {"can_offer_relics", stage == "guardian_defeated" && !held.empty()},
                {"reward_id", quest["offering_receipt"].text("passive_id")}};
}

// Decides once for each source whether a relic takes the place of one of the offered artifacts.
// The offer is kept before it is shown, so asking again can't improve it.
Value DragonQuestRules::replace_artifact_option(const Value& chapter, const std::string& run_id,
                                                const RngService& rng, const std::string& source_id,
                                                const Value& artifact_ids) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  if (rng.get_run_seed().empty() || !RngService::is_valid_context_id(source_id)) {
    return refuse("invalid_relic_source");
  }
  if (!are_different_ids(artifact_ids, "artifact_")) return refuse("invalid_artifact_options");
  Value quest = state["quest"];
  const Value known = quest["offer_rolls"][source_id];
  if (known.is_object()) {
    // The same source must come with the same artifacts. Otherwise the kept output would belong to
    // another offer.
    if (known["input_ids"] != artifact_ids) return refuse("relic_source_changed");
    // Nothing is drawn for a repeat, so the streams go back as they came.
    return answer(chapter, quest,
                  {{"duplicate", true},
                   {"replaced", known["replaced"]},
                   {"artifact_ids", known["output_ids"]},
                   {"rng_after", rng.export_state()}});
  }
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  // Chapter 1 has the tooth. Chapter 3 also names the scale here, but is_eligible shuts it out
  // below.
  const char* const relic = number == 1 ? TOOTH : SCALE;
  // Loot that has not been brought home counts as owned, so the same relic isn't offered twice
  // during one exploration.
  const bool is_owned = chapter["inventory"]["artifact_ids"].contains(relic) ||
                        chapter["exploration"]["pending_loot"]["artifact_ids"].contains(relic);
  const bool is_eligible = number < 3 && !artifact_ids.empty() && !is_owned;
  const std::string context = "dragon/relic/" + run_id + "/" + source_id;
  RngService after = rng;
  Value offered = artifact_ids;
  bool is_replaced = false;
  // Without eligibility no stream is opened, and rng_after equals the state that was passed in.
  if (is_eligible) {
    Xoshiro128SS* const stream = after.get_stream(RngService::STREAM_REWARD, context);
    if (!stream) return refuse("invalid_rng_context");
    is_replaced = stream->next_bounded(10000) < RELIC_REPLACE_BP;
    // The second draw happens only after a hit and picks the artifact that gives way: of three, a
    // draw of 1 replaces the middle one. The length of the list stays the same.
    if (is_replaced) offered.set(stream->next_bounded(artifact_ids.size()), relic);
  }
  // Misses and offers that were not eligible are kept too. A source is thereby settled for good,
  // even if the prince's belongings change later.
  quest.set("offer_rolls", source_id,
            Object{{"input_ids", artifact_ids},
                   {"output_ids", offered},
                   {"replaced", is_replaced},
                   {"target_artifact_id", relic},
                   {"eligible", is_eligible},
                   {"rng_context", context}});
  return answer(chapter, quest,
                {{"duplicate", false},
                 {"replaced", is_replaced},
                 {"artifact_ids", offered},
                 {"rng_after", after.export_state()}});
}

Value DragonQuestRules::arrival(const Value& chapter, const std::string& run_id) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  Value quest = state["quest"];
  // Only an inactive story can start here. A prince who comes without a relic leaves it inactive
  // and can start it on a later visit; after that, further arrivals answer triggered as false.
  const bool is_met =
      quest.text("stage") == "inactive" && is_at(chapter, kMarket) && !held_relics(chapter).empty();
  if (is_met) quest.set("stage", "offered");
  return answer(chapter, quest, {{"triggered", is_met}});
}

Value DragonQuestRules::answer_help(const Value& chapter, const std::string& run_id, bool accept) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  Value quest = state["quest"];
  // Asked before the place and the relics, so a repeated yes succeeds wherever the prince is now.
  // A repeated no takes the normal path and sets "declined" again.
  if (accept && quest.text("stage") == "helping") {
    return answer(chapter, quest, {{"duplicate", true}});
  }
  // The relic is asked for again, since it may have left the inventory after the offer.
  if (!Is::one_of(quest["stage"], {"offered", "declined"}) || !is_at(chapter, kMarket) ||
      held_relics(chapter).empty()) {
    return refuse("dragon_help_unavailable");
  }
  quest.set("stage", accept ? "helping" : "declined");
  return answer(chapter, quest, {{"duplicate", false}});
}

// Floors without a fitting room don't count; on the third that has one the kobold is sure.
Value DragonQuestRules::plan_kobold(const Value& chapter, const std::string& run_id,
                                    const RngService& rng, const std::string& exploration_id,
                                    int64_t floor_index, const Value& eligible_room_ids) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  if (rng.get_run_seed().empty() || floor_index < 1 ||
      !RngService::is_valid_context_id(exploration_id)) {
    return refuse("invalid_kobold_floor");
  }
  if (!are_different_ids(eligible_room_ids, "")) return refuse("invalid_kobold_rooms");
  Value quest = state["quest"];
  Value rooms = eligible_room_ids.as_array();
  // Sorted, so that the order in which the caller lists the rooms changes neither the comparison
  // with a kept floor nor the room that a draw points to.
  SortedIds::sort(rooms);
  // Floor 2 of exploration "x" becomes "x/floor-002". The exploration is part of the key, so the
  // same floor number in another one is a new floor.
  const std::string floor_key = TextFormat::fill("%s/floor-%03d", {exploration_id, floor_index});
  // Takes quest by reference: a new receipt has to be set before this is called, or it would be
  // missing from the answer.
  const auto planned = [&](const Value& receipt, bool is_duplicate, const RngService& after) {
    const bool is_there = receipt.flag("spawned");
    return answer(chapter, quest,
                  {{"duplicate", is_duplicate},
                   {"spawned", is_there},
                   {"selected_room_id", receipt.text("selected_room_id")},
                   {"encounter_id", is_there ? KOBOLD : ""},
                   {"floor_key", floor_key},
                   {"rng_after", after.export_state()}});
  };
  const Value known = quest["floor_rolls"][floor_key];
  if (known.is_object()) {
    // The kept plan holds only for the same rooms. A floor with other rooms is refused and not
    // rolled again.
    return known["eligible_room_ids"] == rooms ? planned(known, true, rng)
                                               : refuse("kobold_floor_changed");
  }
  // Nothing is kept here, so such a floor doesn't bring the sure kobold closer and may be planned
  // again later, for instance once the prince is helping.
  if (quest.text("stage") != "helping" || ChapterContext::chapter_for_state(chapter) != 3 ||
      rooms.empty()) {
    return planned(Object{}, false, rng);
  }
  const std::string context = "dragon/kobold/" + run_id + "/" + floor_key;
  RngService after = rng;
  Xoshiro128SS* const stream = after.get_stream(RngService::STREAM_EXPLORATION_ENCOUNTER, context);
  if (!stream) return refuse("invalid_rng_context");
  // Kept floors are exactly the ones that counted, across explorations. With two of them kept,
  // this is number 3.
  const int64_t index = quest["floor_rolls"].size() + 1;
  // Drawn even when the kobold is sure, so the choice of the room is the second draw in either
  // case and the receipt has a roll to show.
  const int64_t roll = stream->next_bounded(10000);
  // Stays true beyond the bound: if the prince loses to the kobold, each further floor that counts
  // has one too, until the stage moves on.
  const bool is_forced = index >= GUARANTEED_ELIGIBLE_FLOOR;
  const bool is_there = is_forced || roll < KOBOLD_SPAWN_BP;
  // The rooms can't be empty at this point, so the bound of the draw is at least 1.
  const Value room = is_there ? rooms[stream->next_bounded(rooms.size())] : Value("");
  const Value receipt =
      Object{{"eligible_room_ids", rooms}, {"eligible_index", index}, {"spawned", is_there},
             {"selected_room_id", room},   {"roll_bp", roll},         {"forced", is_forced},
             {"rng_context", context}};
  quest.set("floor_rolls", floor_key, receipt);
  Value plan = planned(receipt, false, after);
  // Only a fresh plan tells this; a repeated one leaves it out, though the receipt has it.
  plan.set("forced", is_forced);
  return plan;
}

Value DragonQuestRules::record_kobold_result(const Value& chapter, const std::string& run_id,
                                             const Value& record, const std::string& floor_key) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  const Value receipt = receipt_of(record, KOBOLD);
  if (receipt.is_null()) return refuse("invalid_dragon_battle");
  const Value quest = state["quest"];
  const std::string& battle_id = record.text("battle_id");
  const Value kept = quest["battle_receipts"][battle_id];
  // Has to come before the stage is checked. A victory has already moved the stage on, and its
  // repeat would otherwise be refused as not planned.
  if (!kept.is_null()) return settled_before(chapter, quest, kept, receipt);
  // The battle must belong to a floor where plan_kobold has put him. An unknown floor has no
  // spawned flag and is refused.
  if (quest.text("stage") != "helping" || !quest["floor_rolls"][floor_key].flag("spawned")) {
    return refuse("kobold_battle_not_planned");
  }
  return settle(chapter, quest, battle_id, receipt, "valley_unlocked");
}

Value DragonQuestRules::guardian_request(const Value& chapter, const std::string& run_id) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  const Value quest = state["quest"];
  if (quest.text("stage") != "valley_unlocked" || !is_at(chapter, VALLEY)) {
    return refuse("guardian_unavailable");
  }
  // A victory ends this stage, so what is counted here are the defeats. Battles with the kobold
  // lie in the same receipts and are left out.
  int64_t attempts = 0;
  for (const auto& [battle_id, receipt] : quest["battle_receipts"].members()) {
    if (receipt.text("encounter_id") == GUARDIAN) ++attempts;
  }
  // The first try of run "r" is "battle/dragon/r/guardian/000", and the one after two defeats ends
  // in 002. Until a result is recorded, asking again gives the same id.
  return Object{
      {"ok", true},
      {"battle_id", TextFormat::fill("battle/dragon/%s/guardian/%03d", {run_id, attempts})},
      {"encounter_id", GUARDIAN},
      {"map_id", VALLEY}};
}

Value DragonQuestRules::record_guardian_result(const Value& chapter, const std::string& run_id,
                                               const Value& record) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  const Value receipt = receipt_of(record, GUARDIAN);
  if (receipt.is_null()) return refuse("invalid_dragon_battle");
  const Value quest = state["quest"];
  const std::string& battle_id = record.text("battle_id");
  const Value kept = quest["battle_receipts"][battle_id];
  // Has to come before the comparison below: a kept defeat has raised the count, so battle 000
  // would then be measured against 001.
  if (!kept.is_null()) return settled_before(chapter, quest, kept, receipt);
  // Asks for the request anew instead of trusting the record. If the stage or the place is wrong,
  // the answer is a failure without a battle_id, and the comparison fails as well.
  if (guardian_request(chapter, run_id).text("battle_id") != battle_id) {
    return refuse("guardian_battle_not_planned");
  }
  return settle(chapter, quest, battle_id, receipt, "guardian_defeated");
}

Value DragonQuestRules::offer_relics(const Value& chapter, const std::string& run_id,
                                     const std::string& operation_id) {
  const Value state = _state(chapter, run_id);
  if (!state.flag("ok")) return state;
  if (!RngService::is_valid_context_id(operation_id)) return refuse("invalid_dragon_operation");
  Value quest = state["quest"];
  // Only the operation that completed the story may ask again. It is told that no artifacts are
  // consumed this time, so they aren't taken twice.
  if (quest.text("stage") == "completed") {
    const Value offering = quest["offering_receipt"];
    if (offering.text("operation_id") != operation_id) {
      return refuse("dragon_offering_already_complete");
    }
    return answer(chapter, quest,
                  {{"duplicate", true},
                   {"consumed_artifact_ids", Value::array()},
                   {"passive_id", offering["passive_id"]}});
  }
  if (quest.text("stage") != "guardian_defeated" || !is_at(chapter, VALLEY)) {
    return refuse("dragon_offering_unavailable");
  }
  const Value relics = held_relics(chapter);
  if (relics.empty()) return refuse("dragon_relic_required");
  const Value passives = chapter["prince"]["endpoint_passive_ids"];
  // One of the two passives is already enough to refuse, as the story gives just one. The list
  // must exist because the gift is pushed onto it below.
  if (!passives.is_array() || passives.contains(PRAISE) || passives.contains(BLESSING)) {
    return refuse("dragon_reward_conflict");
  }
  // Both relics bring BLESSING, a single one PRAISE. Since the offering takes whatever is held and
  // completes the story, the missing relic can't be added afterwards.
  const char* const gift = relics.size() == 2 ? BLESSING : PRAISE;
  Value next = chapter;
  Value kept = Value::array();
  // Rebuilds the inventory without the relics and keeps the others in their order.
  for (const Value& id : chapter["inventory"]["artifact_ids"]) {
    if (!relics.contains(id)) kept.push(id);
  }
  next.set("inventory", "artifact_ids", kept);
  next.push("prince", "endpoint_passive_ids", gift);
  // Stage and receipt have to change together, because _state refuses a completed quest whose
  // receipt lacks the passive or the operation.
  quest.set("stage", "completed");
  quest.set("offering_receipt", Object{{"operation_id", operation_id},
                                       {"consumed_artifact_ids", relics},
                                       {"passive_id", gift}});
  // Hands on next, not chapter, as only next has lost the relics and gained the passive.
  return answer(next, quest,
                {{"duplicate", false}, {"consumed_artifact_ids", relics}, {"passive_id", gift}});
}
