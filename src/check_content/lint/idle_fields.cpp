/*
 * Reports fields that nobody reads, fields without which a thing does nothing, and battle rewards
 * that don't pay. Each definition is walked from its top, and the walk builds the name of a kind
 * under which KnownFields holds the allowed and the needed fields. Categories, chapter talks, the
 * manifest and the balance all go through the same walk; spoils are looked for in rooms alone.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/known_fields.h"
#include "services/content/content_vocabulary.h"
#include "services/rooms/room_resolver.h"

namespace {

constexpr char kIdle[] = "idle_field";

void tell(const ContentPlace& field, const std::vector<std::string_view>& known) {
  const std::string_view meant = KnownFields::closest(known, field.name());
  if (meant.empty()) {
    field.fault(kIdle, "Nobody reads '%s' here. What is read stands in known_fields.cpp.",
                {field.name()});
  } else {
    field.fault(kIdle,
                "Nobody reads '%s' here: '%s' may be meant. What is read stands in "
                "known_fields.cpp.",
                {field.name(), meant});
  }
}

// The field is missing, so the fault is placed where it should stand. Kinds without needs have an
// empty list and pass.
void check_needs(const ContentPlace& place, const std::string& kind) {
  for (const std::string_view field : KnownFields::needed_by(kind)) {
    if (place->has(field)) continue;
    place[field].fault(kIdle, "Without '%s' this does nothing.", {field});
  }
}

void check_names(const ContentPlace& place, const std::string& kind) {
  const std::vector<std::string_view>& known = KnownFields::of(kind);
  // An empty list means that the kind isn't described, not that it may have no fields.
  if (known.empty()) return;
  for (const ContentPlace& field : place) {
    if (std::ranges::find(known, field.name()) == known.end()) tell(field, known);
  }
}

// Looks at a thing and all that stands within. Those of one kind stand in a list, the speakers
// under their ids.
void look_into(const ContentPlace& place, const std::string& family, const std::string& kind) {
  // A list hands its own kind on to its elements, so an entry of 'options' in a room is still
  // 'rooms.options'.
  if (place->is_array() || place.name() == "speakers") {
    for (const ContentPlace& thing : place) look_into(thing, family, kind);
    return;
  }
  if (!place->is_object()) return;
  check_names(place, kind);
  check_needs(place, kind);
  // Needs can depend on the type as well: an effect of type set_flag in a room is looked up as
  // 'rooms.effects.set_flag', a service of kind rest as 'services.rest'.
  check_needs(place, kind + "." + place->text(place->has("type") ? "type" : "service_kind"));
  for (const ContentPlace& inner : place) {
    const std::string_view name = inner.name();
    // 'victory_effects' and 'failure_effects' share the kind 'effects'. The part is joined to the
    // family and not to the kind above it, so effects within an option are 'rooms.effects' at any
    // depth, not 'rooms.options.effects'.
    const std::string_view part = name.ends_with("_effects") ? "effects" : name;
    look_into(inner, family, family + "." + std::string(part));
  }
}

// What a victory brings stands in the room's own profile.
void check_spoils(const ContentPlace& place) {
  constexpr WordList kMarks = {"generate_endpoint_choices", "complete_endpoint"};
  const bool is_after_battle =
      place.name() == "victory_effects" || place.name() == "defeat_effects";
  for (const ContentPlace& inner : place) {
    const std::string& type = inner->text("type");
    // Looks at the direct entries of the two lists only. The marks in kMarks are let through even
    // if the profile's list names them.
    if (is_after_battle && !kMarks.contains(type) &&
        RoomResolver::REWARD_EFFECTS_HANDLED_BY_PROFILE.contains(type)) {
      inner.fault(kIdle, "After a battle '%s' gives nothing: the room's reward_profile pays.",
                  {type});
    }
    check_spoils(inner);
  }
}

}  // namespace

void ContentLint::find_idle_fields(const ContentDB& content, Value& errors) {
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    const std::string family(category);
    for_each(content, category, errors,
             [&](const ContentPlace& definition) { look_into(definition, family, family); });
  }
  for_each(content, "rooms", errors, check_spoils);
  const Value bundle = content.export_bundle();
  const Value chapters = bundle["chapter_dialogues"];
  const ContentPlace talks("chapter_dialogues", chapters, errors);
  // The chapter names are only keys, so the walk begins below them; otherwise each would be taken
  // for an unknown field of 'talks'.
  for (const ContentPlace& chapter : talks) look_into(chapter, "talks", "talks");
  for (const char* const document : {"manifest", "balance"}) {
    const Value whole = bundle[document];
    look_into(ContentPlace(document, whole, errors), document, document);
  }
}
