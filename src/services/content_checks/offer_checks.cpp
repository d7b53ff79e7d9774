/*
 * Checks that what rooms, dungeons and shops hand out exists in the other catalogs and fits the
 * place that offers it. The three public methods each take one definition, look up the ids it
 * names in the shared DefinitionIndex, and report a fault at the place being checked. Rooms are
 * judged by their options, including those of their scenes. Dungeons are judged by the rooms and
 * artifacts they name, and shops by their offers. The loops go on after a fault, so one pass can
 * report several bad entries.
 */
#include "services/content_checks/offer_checks.h"

#include <algorithm>
#include <set>

#include "services/content_checks/expedition_checks.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/room_scenes.h"

namespace {

bool is_formal(const Value& definition) {
  return definition.text("coverage") == "formal";
}

// This tells only whether the list has entries. Whether each artifact in it fits is left to the
// caller, as check_hidden_room does with its tiers.
bool has_artifact_pool(const Value& room) {
  return Is::filled_array(room["reward_profile"]["artifact_pool"]);
}

// Whether searches that draw from a pool of equipment find anything there.
bool has_common_equipment(const DefinitionIndex& index, const std::string& pool) {
  // One piece of equipment has to meet all the conditions itself. A formal rare one inside the
  // pool and a common one outside it do not add up to a match.
  for (const auto& [id, equipment] : index.all("equipment").members()) {
    const Value pools = equipment["acquisition_pools"];
    if (is_formal(equipment) && equipment.text("rarity") == "common" && pools.is_array() &&
        pools.contains(pool)) {
      return true;
    }
  }
  return false;
}

// A search digs in the artifact pools of two other rooms and in a pool of equipment.
void check_search(const ContentPlace& room, const Value& profile, const DefinitionIndex& index) {
  // Each source room is judged on its own, so a search with two bad rooms gets two faults, each
  // placed at the name of its field.
  for (const char* field : {"artifact_source_room_id", "deep_artifact_source_room_id"}) {
    if (has_artifact_pool(index.find("rooms", profile.text(field)))) continue;
    room[field].fault("invalid_reference", "Search must reference a formal artifact room pool.");
  }
  if (!has_common_equipment(index, profile["equipment_pool_tag"].to_text())) {
    room.fault("invalid_reference", "Search equipment pool must contain formal common equipment.");
  }
}

// What an option finds must be there to be found.
void check_finds(const ContentPlace& room, const Value& option, const DefinitionIndex& index) {
  // The pointer keeps a missing claim apart from a false one. Without the field nothing is asked,
  // but a claim of false still needs a room whose hidden_reward_room flag is set.
  const Value* claim = option.find("claim_hidden_reward");
  if (claim && (!claim->is_bool() || !room->flag("hidden_reward_room"))) {
    room.fault("invalid_hidden_room", "Hidden claim must belong to a declared hidden reward room.");
  }
  // A profile that is no object is passed over here, because check_option in the room option
  // checks reports its shape.
  const Value search = option["search_profile"];
  if (search.is_object()) check_search(room, search, index);
}

// One option with a search profile is enough. Only the room's own options count here, not those of
// its scenes.
bool offers_search(const Value& room) {
  const Value options = room["options"];
  return std::any_of(options.begin(), options.end(),
                     [](const Value& option) { return option["search_profile"].is_object(); });
}

// The hidden room fits its dungeon, and so does all that can be found there.
void check_hidden_room(const ContentPlace& dungeon, const Value& room,
                       const DefinitionIndex& index) {
  // The flag alone is not enough: the room must also be formal and share both chapter and
  // exploration type with the dungeon. Failing any of these gives one common fault, and the pools
  // below are still checked.
  if (!room.flag("hidden_reward_room") || !is_formal(room) ||
      room["chapter"] != (*dungeon)["chapter"] ||
      room["exploration_type"] != (*dungeon)["exploration_type"]) {
    dungeon.fault("invalid_hidden_room", "Hidden room must reference a matching formal room.");
  }
  const Value passives = room["hidden_passive_pool"];
  if (!Is::filled_array(passives)) {
    dungeon.fault("invalid_hidden_pool", "Hidden room requires a formal passive pool.");
  }
  for (const Value& id : passives) {
    const Value& upgrade = index.find("upgrades", id.as_text());
    // Upgrades from another source, and those that raise core attributes, are refused even when
    // they are formal. Each bad id gets its own fault.
    if (is_formal(upgrade) && upgrade.text("source_kind") == "level_upgrade" &&
        !upgrade.flag("core_attribute_growth")) {
      continue;
    }
    dungeon.fault("invalid_hidden_pool", "Hidden passives must be formal non-core level upgrades.");
  }
  if (!has_artifact_pool(room)) {
    dungeon.fault("invalid_hidden_pool", "Hidden artifact pool must not be empty.");
  }
  const std::string& chapter = dungeon->text("chapter");
  // Each letter is a tier that the chapter allows. In chapter_2 the text is "cb", so an artifact
  // of tier "b" passes and one of tier "a" is a fault. Any chapter other than the first two allows
  // all three letters.
  const std::string_view tiers = chapter == "chapter_1"   ? "c"
                                 : chapter == "chapter_2" ? "cb"
                                                          : "cba";
  for (const Value& id : room["reward_profile"]["artifact_pool"]) {
    const Value& artifact = index.find("artifacts", id.as_text());
    const std::string& tier = artifact.text("acquisition_tier");
    // The length test must stay in front of the search. An empty tier would be found at position 0
    // of any text, and "cb" would be found as a whole inside "cba", though neither is a single
    // tier.
    if (is_formal(artifact) && tier.size() == 1 && tiers.find(tier) != tiers.npos) continue;
    dungeon.fault("invalid_hidden_pool", "Hidden artifact tier is outside the chapter pool.");
  }
}

// Every exploration has a room to search.
void check_search_room(const ContentPlace& dungeon, const Value& room) {
  // The comparison with the dungeon covers the chapter but not the exploration type, unlike the
  // one for the hidden room.
  if (is_formal(room) && room["chapter"] == (*dungeon)["chapter"] && offers_search(room)) return;
  dungeon.fault("invalid_search_source",
                "Exploration search requires a matching formal search option.");
}

// The supply rooms are of different kinds and fit their dungeon.
void check_supplies(const ContentPlace& dungeon, const DefinitionIndex& index) {
  std::set<std::string> kinds;
  for (const Value& id : (*dungeon)["stamina_room_ids"]) {
    const Value& room = index.find("rooms", id.as_text());
    const std::string kind = room["stamina_kind"].to_text();
    const bool known = std::count(StaminaRules::KINDS.begin(), StaminaRules::KINDS.end(), kind);
    // The kind is recorded before the room is judged. A second room of the same kind is therefore
    // a fault even if the first one was refused for another reason.
    const bool fresh = kinds.insert(kind).second;
    if (known && fresh && is_formal(room) && room["chapter"] == (*dungeon)["chapter"] &&
        room["exploration_type"] == (*dungeon)["exploration_type"]) {
      continue;
    }
    dungeon.fault("invalid_supply", "Supply kinds must be unique formal rooms in this chapter.");
  }
}

// The end of a dungeon offers the best artifacts, each once.
void check_endpoint_artifacts(const ContentPlace& dungeon, const DefinitionIndex& index) {
  std::set<std::string> seen;
  for (const Value& id : (*dungeon)["artifact_end_pool"]) {
    const Value& artifact = index.find("artifacts", id.as_text());
    // The insert stands first so that every id is recorded, whatever its tier. If the pool names
    // the same good artifact twice, the first passes and the second is a fault.
    if (seen.insert(id.as_text()).second && artifact.text("acquisition_tier") == "a" &&
        artifact.text("acquisition_status") == "available") {
      continue;
    }
    dungeon.fault("invalid_artifact_pool", "Endpoint pool requires unique, available A artifacts");
  }
}

}  // namespace

void OfferChecks::check_room(const ContentPlace& room, const DefinitionIndex& index) {
  const Value* marker = room->find("hidden_reward_room");
  if (marker && !marker->is_bool()) {
    room.fault("invalid_hidden_room", "Hidden reward marker must be Boolean.");
  }
  // Scenes can bring options of their own, so those are resolved against the room and put through
  // the same check as the room's.
  for (const Value& option : (*room)["options"]) check_finds(room, option, index);
  for (const Value& scene : (*room)["scenes"]) {
    for (const Value& option : RoomScenes::options(*room, scene)) check_finds(room, option, index);
  }
}

void OfferChecks::check_dungeon(const ContentPlace& dungeon, const DefinitionIndex& index) {
  // Only a full expedition must name a hidden room, a search room and supply rooms. The supplies
  // and endpoint artifacts that a dungeon does list are checked for every dungeon.
  if (ExpeditionChecks::is_full_expedition(*dungeon)) {
    check_hidden_room(dungeon, index.find("rooms", dungeon->text("hidden_room_id")), index);
    check_search_room(dungeon, index.find("rooms", dungeon->text("search_room_id")));
    // check_supplies judges only the rooms that are listed, so a missing list needs a fault of its
    // own.
    if (!dungeon->has("stamina_room_ids")) {
      dungeon.fault("missing_supply", "Exploration stamina requires eight formal supply rooms.");
    }
  }
  check_supplies(dungeon, index);
  check_endpoint_artifacts(dungeon, index);
}

void OfferChecks::check_shop(const ContentPlace& service, const DefinitionIndex& index) {
  if (service->text("service_kind") != "artifact_shop") return;
  for (const Value& offer : (*service)["offers"]) {
    const Value& artifact = index.find("artifacts", offer.text("artifact_id"));
    const std::string& tier = artifact.text("acquisition_tier");
    // An offer that is no object gets no fault here. For the others the artifact must be of tier c
    // or b, formal, available and enabled, all at once.
    if (!offer.is_object() ||
        ((tier == "c" || tier == "b") && is_formal(artifact) &&
         artifact.text("acquisition_status") == "available" && artifact.flag("enabled"))) {
      continue;
    }
    service.fault("invalid_shop_offer", "Shop offers require available, formal C/B artifacts.");
  }
}
