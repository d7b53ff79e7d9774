/*
 * Finds texts that are named but stand in no catalog, answers whose result is never told, replies
 * to answers that nobody can give, and people without small talk. Text fields are recognised by
 * the endings of their names, so look_into needs no list of them and searches definitions and
 * chapter dialogues alike. Events and rooms are checked apart for their results, because a fight
 * tells its outcome differently. Small talk comes last, and both of its checks are left out when
 * its catalog is null.
 */
#include <algorithm>
#include <string>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "services/content/content_vocabulary.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_scenes.h"
#include "services/text/text_tools.h"
#include "services/world/cook_meal_rules.h"
#include "services/world/daily_chatter.h"
#include "services/world/player_interaction_projection.h"

namespace {

constexpr char kLost[] = "lost_text";
constexpr char kUntold[] = "Nothing tells what comes of the answer '%s'.";

void check_text(const ContentPlace& place, const std::string& id, const Value& strings) {
  if (strings.has(id)) return;
  place.fault(kLost, "No catalog has the text '%s'.", {id});
}

// Looks up every text that is named here, at any depth.
void look_into(const ContentPlace& place, const Value& strings) {
  const std::string_view name = place.name();
  // A field such as "result_text_id" holds one id itself, while under a name ending in "text_ids"
  // each entry is an id and is reported at its own place.
  if (name.ends_with("text_id")) check_text(place, place->as_text(), strings);
  for (const ContentPlace& inner : place) {
    if (name.ends_with("text_ids")) check_text(inner, inner->as_text(), strings);
    look_into(inner, strings);
  }
}

// A cook says something about each dish.
void check_dishes(const ContentPlace& service, const Value& strings) {
  // CookMealRules works out the id of each dish's text from the service and the attribute, and
  // look_into sees only ids that are written in a field.
  for (const Value& attribute : (*service)["random_attribute_pool"]) {
    check_text(service, CookMealRules::dish_text_id(*service, attribute.as_text()), strings);
  }
}

// Whether something tells what comes of an answer, however it goes.
bool has_result(const Value& answer) {
  // The texts for success and failure count only as a pair, since one alone would leave the other
  // outcome untold.
  return answer.has("result_text_id") || answer.has("search_profile") ||
         answer.has("claim_hidden_reward") ||
         (answer.has("success_text_id") && answer.has("failure_text_id"));
}

// After a fight the victory is told, and before it only what changes something.
bool is_told(const Value& answer, bool is_fight) {
  // An answer that names a battle_encounter_id is treated as a fight even in a room of another
  // kind.
  if (!is_fight && answer.text("battle_encounter_id").empty()) return has_result(answer);
  // A victory text alone is enough while room_success_effects is empty. As soon as one effect
  // stands there, the answer also needs a result of its own, or it is reported.
  return answer.has("victory_text_id") &&
         (has_result(answer) || answer["room_success_effects"].empty());
}

void check_outcomes(const ContentPlace& scene, const Value& answers, bool is_fight) {
  for (const Value& answer : answers) {
    if (!is_told(answer, is_fight)) scene.fault(kLost, kUntold, {answer["id"]});
  }
}

void check_event(const ContentPlace& event) {
  for (const Value& choice : (*event)["choices"]) {
    if (!has_result(choice)) event.fault(kLost, kUntold, {choice["id"]});
  }
}

// At a gate there is nothing to tell, and whoever talks in a room answers for himself.
void check_room(const ContentPlace& room) {
  if ((*room)["room_kind"] == "entry" || room->has("chapter2_dialogue_root") ||
      room->has("chapter3_dialogue_root")) {
    return;
  }
  const bool is_fight = RoomResolver::DIRECT_BATTLE_KINDS.contains(room->text("room_kind"));
  check_outcomes(room, (*room)["options"], is_fight);
  const ContentPlace scenes = room["scenes"];
  for (const ContentPlace& scene : scenes) {
    check_outcomes(scene, RoomScenes::options(*room, *scene), is_fight);
  }
}

// Whether one can answer so in an event, a room or a service.
bool is_answer(const Value& definition, std::string_view answer) {
  const auto is_among = [&](const Value& answers) {
    return std::ranges::any_of(answers, [&](const Value& given) { return given["id"] == answer; });
  };
  // "battle" in a room and "confirm" elsewhere are accepted without being listed. A room is told
  // from the rest by its room_kind, so "confirm" passes there only if one of its lists has an
  // answer with that id.
  return answer == (definition.has("room_kind") ? "battle" : "confirm") ||
         is_among(definition["choices"]) || is_among(definition["options"]) ||
         std::ranges::any_of(definition["scenes"],
                             [&](const Value& scene) { return is_among(scene["options"]); });
}

// What people reply belongs to an answer.
void check_replies(const ContentDB& content, const ContentPlace& dialogue) {
  const ContentPlace lines = dialogue["receipt_lines"];
  for (const ContentPlace& interaction : lines) {
    const Value definition = content.get_definition(interaction.name());
    for (const ContentPlace& reply : interaction) {
      if (is_answer(definition, reply.name())) continue;
      reply.fault("lost_talk", "Nobody can answer '%s' there, so this is never said.",
                  {reply.name()});
    }
  }
}

// Small talk is a question and an answer.
void check_chatter(const ContentPlace& chatter) {
  const ContentPlace characters = chatter["characters"];
  for (const ContentPlace& character : characters) {
    const ContentPlace topics = character["topics"];
    for (const ContentPlace& topic : topics) {
      topic.require({"id", "question", "answer"}, Is::filled_text, kLost,
                    "Small talk needs its '%s'.");
    }
  }
}

// Whom the prince can visit in a later chapter he can also ask how things are.
void check_company(const ChapterTalks& talks) {
  // Being a set, this keeps a root that several objects or a node share from being reported more
  // than once.
  ChapterTalks::Ids roots;
  for (const std::string& id : talks.nodes.names()) {
    if (PlayerInteractionProjection::is_dialogue_root(talks.content, id)) roots.insert(id);
  }
  for (const Value& object : (*talks.catalog)["objects"]) {
    // An object whose role is "object" is left out, so it needs no small talk unless its root was
    // already added above.
    if (object["role"] != "object") roots.insert(object.text("dialogue_root"));
  }
  for (const std::string& root : roots) {
    if (!DailyChatter::topic("", 1, root, "").empty()) continue;
    talks.catalog[root].fault("no_text", "daily_chatter.json has no small talk for '%s'.", {root});
  }
}

}  // namespace

void ContentLint::find_lost_texts(const ContentDB& content, Value& errors) {
  const Value bundle = content.export_bundle();
  const Value strings = bundle["texts"]["zh_cn"]["strings"];
  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    for_each(content, category, errors,
             [&](const ContentPlace& definition) { look_into(definition, strings); });
  }
  for_each(content, "services", errors,
           [&](const ContentPlace& service) { check_dishes(service, strings); });
  for_each(content, "events", errors, check_event);
  for_each(content, "rooms", errors, check_room);
  const Value chapters = bundle["chapter_dialogues"];
  look_into(ContentPlace("chapter_dialogues", chapters, errors), strings);
  const Value dialogue = content.get_dialogue_catalog();
  check_replies(content, ContentPlace("manifest.dialogue", dialogue, errors));
  const Value chatter = TextTools::read_catalog("content/text/daily_chatter.json");
  // What follows rests on the small talk, so a null catalog ends the function here, after the
  // checks above have added their faults.
  if (chatter.is_null()) return;
  check_chatter(ContentPlace("texts.daily_chatter", chatter, errors));
  ChapterTalks::for_each(content, errors, check_company);
}
