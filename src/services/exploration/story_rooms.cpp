/*
 * Decides which story rooms an expedition must have and on which floor. Planning writes scheduled
 * slots into the expedition; _special_overrides_for_floor turns those due on the current floor
 * into requests for rooms, and _reschedule_unentered_specials moves on the ones still scheduled as
 * the prince leaves. In the wilderness chance has a part in the plan, while the dungeons of
 * chapters 2 and 3 go by the state of quests and draw nothing.
 */
#include "services/exploration/story_rooms.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "services/documents/chapter_context.h"

namespace {

constexpr char kPartner[] = "partner_special_slot";
constexpr char kLongline[] = "longline_special_slot";
constexpr char kWolves[] = "gray_wolf";
// The last floor above a boss.
constexpr int64_t kLastFloor = 5;

// Taken by its place in the table. With another errand in front, plan_chapter2 would plan that one
// instead.
constexpr const StoryRooms::Errand& kSample = StoryRooms::ERRANDS[0];

Value scheduled(const Value& room_id, int64_t floor, const char* placement = "branch") {
  return Object{{"status", "scheduled"},
                {"room_instance_id", ""},
                {"special_id", room_id},
                {"target_floor", floor},
                {"placement", placement}};
}

// The two dungeons exclude each other, so one slot at most is planned, on floor 3 and only for an
// accepted request. The sample's room is also left out once the inventory has the sample.
void plan_chapter2(const std::string& dungeon_id, const Value& chapter, Value& exploration,
                   const Value& domain) {
  const bool has_sample = chapter["inventory"]["story_item_ids"].contains(kSample.item);
  if (dungeon_id == "dungeon_ch2_ogre_fortress" && domain["karl"].text("state") == "accepted") {
    exploration.set(kPartner, scheduled("room_ch2_fort_prison", 3));
  } else if (dungeon_id == kSample.dungeon_id && !has_sample &&
             domain[kSample.quest].text("state") == "accepted") {
    exploration.set(kLongline, scheduled(kSample.room_id, 3));
  }
}

// Whom of his partners the prince comes upon in the wilderness.
void plan_partner(const Value& rooms, Xoshiro128SS& stream, const Value& series,
                  Value& exploration) {
  const auto waits = [&](const char* partner, int64_t state) {
    return series[partner].flag("scheduled_hook") && series[partner]["state"] == state;
  };
  // One partner at most is planned, and Hearn goes before Ailin when both wait. A floor is drawn
  // just for the one who is chosen.
  if (waits("hearn", 1)) {
    exploration.set(kPartner, scheduled(rooms["hearn_h2_room_id"], stream.next_int_closed(2, 4)));
  } else if (waits("ailin", 2)) {
    exploration.set(kPartner, scheduled(rooms["ailin_herb_room_id"], stream.next_int_closed(2, 3)));
  }
}

void plan_wolves(const Value& rooms, Xoshiro128SS& stream, Value& chapter, Value& exploration) {
  const Value wolves = chapter["series"][kWolves];
  if (wolves.text("status") != "inactive") return;
  const int64_t day = chapter.integer("day", 1);
  // Wolves whose hook is set are planned on any day. Otherwise day 5 is certain, earlier days
  // depend on the draw, and from day 6 on they are missed. The draw stands last in the condition,
  // so the stream is left untouched from day 5 on and when the hook is set.
  if (!wolves.flag("scheduled_hook") && day != 5 && (day > 5 || !stream.chance_fixed(2500))) {
    if (day > 5) chapter.set("series", kWolves, "status", "missed");
    return;
  }
  int64_t floor = day == 5 ? 1 : stream.next_int_closed(1, 3);
  // Keeps the wolves off the partner's floor: if he waits on floor 3 and they draw 3 as well, they
  // go to 4.
  if (exploration[kPartner]["target_floor"] == floor) ++floor;
  exploration.set(kLongline,
                  scheduled(rooms["gray_wolf_room_id"], floor, day == 5 ? "main" : "branch"));
  // From here on the hook lets later expeditions plan the wolves without another chance draw, as
  // long as their status is still `inactive`.
  chapter.set("series", kWolves, "scheduled_hook", true);
}

}  // namespace

Value StoryRooms::_plan_special_slots(const Value& dungeon, RngService& rng, Value& chapter,
                                      Value& exploration, const Value& domain) {
  if (exploration.text("exploration_type") != "wilderness") {
    // Chapters other than the second and third plan nothing outside the wilderness, which still
    // counts as success.
    const int64_t number = ChapterContext::chapter_for_state(chapter);
    if (number == 2) plan_chapter2(dungeon.text("id"), chapter, exploration, domain);
    if (number == 3) _plan_chapter3_objective(chapter, exploration, domain);
    return Object{{"ok", true}};
  }
  // The stream is the run's from now on, also when nothing is drawn from it.
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_EXPLORATION_SPECIAL_SLOT,
                                              exploration.text("exploration_id") + "/special-plan");
  if (!stream) return failure("special_rng", "special slot RNG unavailable");
  const Value rooms = dungeon["special_rooms"];
  // The partner has to come first. The wolves look at his slot to avoid his floor, and both draw
  // from one stream, so another order would change the floors that the same seed gives.
  plan_partner(rooms, *stream, chapter["series"], exploration);
  plan_wolves(rooms, *stream, chapter, exploration);
  return Object{{"ok", true}};
}

void StoryRooms::_plan_chapter3_objective(const Value& chapter, Value& exploration,
                                          const Value& domain) {
  const auto* const errand =
      std::ranges::find(ERRANDS, exploration.text("dungeon_id"), &Errand::dungeon_id);
  if (errand == std::end(ERRANDS)) return;
  // An item that still lies in this expedition's loot counts as found too, so its room is not
  // asked for again.
  const bool is_found = chapter["inventory"]["story_item_ids"].contains(errand->item) ||
                        exploration["pending_loot"]["story_item_ids"].contains(errand->item);
  // A slot in one of these states is left alone, so planning again during the expedition does not
  // move or repeat its room.
  const bool is_planned = Is::one_of(exploration[kLongline]["status"],
                                     {"scheduled", "generated", "completed", "resolved"});
  // Never above the third floor nor above the prince: from floor 1 the room goes to 3, from 4 to
  // 4. On floor 6 nothing is planned, since 5 is the last.
  const int64_t floor = std::max<int64_t>(3, exploration.integer("current_floor", 1));
  if (domain[errand->quest].text("state") == "accepted" && !is_found && !is_planned &&
      floor <= kLastFloor) {
    exploration.set(kLongline, scheduled(errand->room_id, floor));
  }
}

Value StoryRooms::_special_overrides_for_floor(const Value& exploration) {
  Value overrides = Value::array();
  for (const char* const name : {kPartner, kLongline}) {
    const Value slot = exploration[name];
    // All three must hold: the slot is still scheduled, names a room, and is due on this very
    // floor.
    if (slot.text("status") == "scheduled" && !slot.text("special_id").empty() &&
        slot["target_floor"] == exploration["current_floor"]) {
      overrides.push(Object{{"slot", name},
                            {"room_id", slot["special_id"]},
                            {"placement", slot.text_or("placement", "branch")}});
    }
  }
  return overrides;
}

void StoryRooms::_reschedule_unentered_specials(Value& exploration) {
  // Has to run while current_floor is still the floor being left. After the count has gone up, the
  // slots that were due there would no longer match and would stay behind.
  const int64_t next_floor = exploration.integer("current_floor") + 1;
  const std::string dungeon = exploration.text("dungeon_id");
  const bool has_end = dungeon.starts_with("dungeon_ch2_") || dungeon.starts_with("dungeon_ch3_");
  for (const char* const name : {kPartner, kLongline}) {
    const Value slot = exploration[name];
    if (slot.text("status") != "scheduled" || slot["target_floor"] != next_floor - 1) continue;
    exploration.set(name, "target_floor", next_floor);
    exploration.set(name, "room_instance_id", "");
    // A slot missed on floor 5 of these dungeons would move to 6 and is deferred, which keeps it
    // out of the overrides. Elsewhere it moves on floor by floor.
    if (has_end && next_floor > kLastFloor) exploration.set(name, "status", "deferred");
  }
}
