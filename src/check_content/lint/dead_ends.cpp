#include <string>

#include "check_content/lint/content_lint.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_scenes.h"
#include "sim/rng/rng_service.h"

namespace {

void check_effects(const ContentPlace& effects) {
  for (const ContentPlace& effect : effects) {
    if (EventResolver::can_change(*effect)) continue;
    effect["key"].fault("dead_end", "'%s' cannot change '%s' in an event.",
                        {effect->text("type"), effect->text("key")});
  }
}

// The difficulty must be known where an attribute is tested, and the id must name a stream of the
// run's dice.
void check_test(const ContentPlace& choice) {
  const std::string& attribute = choice->text("check_type");
  if (attribute.empty() || attribute == "none") return;
  choice.require({"check_difficulty"}, {"easy", "normal", "hard", "extreme"}, "dead_end",
                 "An attribute is tested here, so '%s' cannot be \"none\".");
  if (!RngService::is_valid_context_id(choice->text("id"))) {
    choice["id"].fault("dead_end", "Nothing can be tested under the id '%s'.",
                       {choice->text("id")});
  }
}

// A presented event must be resolved, so one of its choices must be there for everybody.
bool is_free(const Value& choice) {
  return choice.integer("time_cost") == 0 && choice.integer("gold_cost") == 0 &&
         choice.text("required_dungeon_unlocked").empty();
}

// Whoever set out with his last time has none left in a room, and must choose something there.
void check_way_on(const ContentPlace& place, const Value& options) {
  if (options.empty()) return;
  for (const Value& option : options) {
    if (option.integer("time_cost") == 0) return;
  }
  place.fault("dead_end", "Everything that one can do here takes time.");
}

// A black market sells what the chapter's artifact shop has, and nobody enters it without: the way
// through its room would be closed.
void check_market(const ContentPlace& dungeon, const ContentDB& content) {
  if (!dungeon->has("special_room_pool_ids")) return;
  const std::string& chapter = dungeon->text("chapter");
  const std::string number = chapter.substr(chapter.rfind('_') + 1);
  const std::string id =
      number == "1" ? "service_ch1_guild_artifact_shop" : "service_ch" + number + "_artifact_shop";
  const Value shop = content.get_definition("services", id);
  if (shop.text("service_kind") == "artifact_shop" && shop.integer("time_cost") == 0 &&
      shop.integer("gold_cost") == 0 && shop.integer("usage_limit") == 0 &&
      shop["availability_conditions"].empty()) {
    return;
  }
  dungeon["special_room_pool_ids"].fault(
      "dead_end",
      "'%s' is not there at any time and for nothing, so no black market can be entered.", {id});
}

// Whoever takes something else from a beaten boss could never leave him.
void check_boss_gifts(const ContentPlace& dungeon, const ContentDB& content) {
  const ContentPlace ids = dungeon["endpoint_passive_pool"];
  for (const ContentPlace& id : ids) {
    const Value upgrade = content.get_definition("upgrades", id->as_text());
    if (upgrade.text("source_kind") == "endpoint_passive") continue;
    id.fault("dead_end", "'%s' is no \"endpoint_passive\", so nobody could leave the boss.", {*id});
  }
}

}  // namespace

void ContentLint::find_dead_ends(const ContentDB& content, Value& errors) {
  for_each(content, "events", errors, [](const ContentPlace& event) {
    const ContentPlace choices = event["choices"];
    bool can_leave = false;
    for (const ContentPlace& choice : choices) {
      can_leave = can_leave || is_free(*choice);
      check_test(choice);
      check_effects(choice["success_effects"]);
      check_effects(choice["failure_effects"]);
    }
    if (!can_leave) {
      choices.fault("dead_end", "No choice is free of time, gold and an unlocked dungeon.");
    }
  });
  for_each(content, "rooms", errors, [](const ContentPlace& room) {
    const ContentPlace options = room["options"];
    for (const ContentPlace& option : options) check_test(option);
    if (!room->has("stamina_kind")) check_way_on(room, *options);  // supplies can be left alone
    const ContentPlace scenes = room["scenes"];
    for (const ContentPlace& scene : scenes) {
      check_way_on(scene, RoomScenes::options(*room, *scene));
      const ContentPlace own_options = scene["options"];
      for (const ContentPlace& option : own_options) check_test(option);
    }
  });
  for_each(content, "dungeons", errors, [&](const ContentPlace& dungeon) {
    check_market(dungeon, content);
    check_boss_gifts(dungeon, content);
  });
}
