#include "sweep_floors/floor_tally.h"

#include <algorithm>
#include <set>

#include "console/many_cores.h"
#include "core/text_format.h"
#include "sweep_floors/expedition.h"

namespace {

// A row of its own: the floors on which the same enemies wait twice.
constexpr char kSameCompany[] = "(the same company twice)";

// How many of a room there are on a hundred floors.
std::string frequency(int64_t rooms, int64_t floors) {
  if (rooms == 0 || floors == 0) return ".";
  const int64_t per_hundred = (100 * rooms + floors / 2) / floors;
  return per_hundred == 0 ? "<1" : std::to_string(per_hundred);
}

// Sets a text at the right of its column.
std::string padded(const std::string& text, size_t width) {
  return std::string(width - std::min(width, text.size()), ' ') + text;
}

// The rooms that the dungeon names, so that those which never appear are seen too, and any others.
Value rooms_of(const Value& dungeon, const Value& counts) {
  Value ids = dungeon["room_ids"].as_array();
  for (const auto& [id, by_floor] : counts.members()) {
    if (!ids.contains(id)) ids.push(id);
  }
  return ids;
}

// How often each room of a dungeon appears at each depth.
std::string table(const Value& dungeon, const Value& tally) {
  constexpr size_t kNameWidth = 44;
  constexpr size_t kColumnWidth = 5;
  const int64_t last_floor = Expedition::last_floor(dungeon);
  std::string text = "  on 100 floors at depth" + std::string(kNameWidth - 22, ' ');
  for (int64_t floor = 1; floor <= last_floor; ++floor) {
    text += padded(std::to_string(floor), kColumnWidth);
  }
  for (const Value& room : rooms_of(dungeon, tally["rooms"])) {
    const std::string& id = room.as_text();
    text += "\n  " + id + std::string(kNameWidth - std::min(kNameWidth, id.size()), ' ');
    for (int64_t floor = 1; floor <= last_floor; ++floor) {
      const std::string depth = std::to_string(floor);
      text += padded(frequency(tally["rooms"][id].integer(depth), tally["floors"].integer(depth)),
                     kColumnWidth);
    }
  }
  return text + "\n\n";
}

}  // namespace

void FloorTally::add_run(const ContentDB& content, int64_t number) {
  const std::string run_seed = TextFormat::fill("00000000-00000000-00000000-%08d", {number});
  for (const Value& dungeon : content.get_definitions("dungeons")) {
    if (dungeon.text("exploration_type").empty()) continue;
    Expedition expedition(content, dungeon, run_seed);
    for (int64_t floor = 1; floor <= Expedition::last_floor(dungeon); ++floor) {
      add_floor(dungeon.text("id"), floor, run_seed, expedition.next_floor());
    }
  }
}

// Counts the rooms of a floor, or why there is none.
void FloorTally::add_floor(const std::string& dungeon_id, int64_t floor,
                           const std::string& run_seed, const Value& answer) {
  const std::string depth = std::to_string(floor);
  const Value tally = document_[dungeon_id];
  if (!answer.flag("ok")) {
    std::string reason = answer.text("error") + " (" + answer.text("code") + ")";
    for (const Value& error : answer["errors"]) reason += "\n    " + error.text("path");
    const Value known = tally["failures"][depth][reason];
    document_.set(dungeon_id, "failures", depth, reason, "count", known.integer("count") + 1);
    if (known.is_null()) {
      document_.set(dungeon_id, "failures", depth, reason, "run_seed", run_seed);
    }
    return;
  }
  document_.set(dungeon_id, "floors", depth, tally["floors"].integer(depth) + 1);
  const auto count = [&](const std::string& room) {
    document_.set(dungeon_id, "rooms", room, depth,
                  document_[dungeon_id]["rooms"][room].integer(depth) + 1);
  };
  std::set<std::string> companies;
  bool has_twice = false;
  for (const auto& [id, node] : answer["graph"]["nodes"].members()) {
    const std::string& room = node.text("room_id");
    count(room.empty() ? node.text("room_kind") : room);
    const std::string& company = node.text("encounter_id");
    if (!company.empty() && !companies.insert(company).second) has_twice = true;
  }
  if (has_twice) count(kSameCompany);
}

void FloorTally::add(const FloorTally& other) {
  document_ = ManyCores::sum(document_, other.document_);
}

// Whether any floor could not be made.
bool FloorTally::has_failures() const {
  const Members dungeons = document_.members();
  return std::any_of(dungeons.begin(), dungeons.end(),
                     [](const Member& dungeon) { return dungeon.value().has("failures"); });
}

std::string FloorTally::report(const ContentDB& content) const {
  std::string text;
  for (const Value& dungeon : content.get_definitions("dungeons")) {
    const std::string& id = dungeon.text("id");
    const Value tally = document_[id];
    if (tally.is_null()) continue;
    text += id + "\n";
    for (int64_t floor = 1; floor <= Expedition::last_floor(dungeon); ++floor) {
      for (const auto& [reason, failure] : tally["failures"][std::to_string(floor)].members()) {
        text += TextFormat::fill("  floor %d fails in %d runs, such as %s: %s\n",
                                 {floor, failure["count"], failure["run_seed"], reason});
      }
    }
    text += table(dungeon, tally);
  }
  return text;
}
