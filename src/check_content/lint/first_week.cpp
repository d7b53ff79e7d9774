/*
 * Works out what a run can hold after its first week, so that conditions can be held against it.
 * The state comes from running the event resolver over a fresh chapter; the flags are gathered
 * from a fixed list, from past journeys and from a walk through each room. They go into one set,
 * so a flag noted in several places counts once.
 */
#include "check_content/lint/first_week.h"

#include "services/documents/chapter1_state.h"
#include "services/profile/run_activation.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_scenes.h"

namespace {

// What the program notes only when it happens.
constexpr WordList kLaterFlags = {"milestone_action_lock", "chapter3_action_lock",
                                  "guild_fee_notice_seen", "dungeon_stamina_intro_seen"};

// Collects the marks of what a room has looked like.
void add_scenes(const Value& room, FirstWeek::Names& flags) {
  // Without scenes there is nothing to tell apart, so the room's plain description gets no mark
  // either.
  if (room["scenes"].empty()) return;
  flags.insert(RoomScenes::mark_of(room.text("description_text_id")));
  for (const Value& scene : room["scenes"]) {
    flags.insert(RoomScenes::mark_of(scene.text("text_id")));
  }
}

// Collects the flags that what happens in a room leaves behind.
void add_noted_flags(const Value& value, FirstWeek::Names& flags) {
  const std::string& type = value.text("type");
  if (type == "set_flag" || type == "mark_once_per_run") flags.insert(value.text("key"));
  // Elements and members are both followed, so an effect is found however deep it is nested in
  // options or scenes.
  for (const Value& element : value) add_noted_flags(element, flags);
  for (const auto& [name, member] : value.members()) add_noted_flags(member, flags);
}

}  // namespace

Value FirstWeek::begun(const ContentDB& content) {
  // The list of effects is empty, so the result differs from a fresh state only by what the
  // resolver does by itself.
  return EventResolver::apply_effects(content, Chapter1State::create(), Value::array())["chapter1"];
}

FirstWeek::Names FirstWeek::noted_flags(const ContentDB& content) {
  Names flags(kLaterFlags.begin(), kLaterFlags.end());
  for (const std::string& flag : RunActivation::past_journeys(1, 1).names()) flags.insert(flag);
  for (const Value& room : content.get_definitions("rooms")) {
    add_noted_flags(room, flags);
    add_scenes(room, flags);
  }
  return flags;
}
