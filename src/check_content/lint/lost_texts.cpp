#include <algorithm>
#include <string>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "services/content/content_vocabulary.h"
#include "services/text/text_tools.h"
#include "services/world/cook_meal_rules.h"
#include "services/world/daily_chatter.h"
#include "services/world/player_interaction_projection.h"

namespace {

constexpr char kLost[] = "lost_text";

void check_text(const ContentPlace& place, const std::string& id, const Value& strings) {
  if (strings.has(id)) return;
  place.fault(kLost, "No catalog has the text '%s'.", {id});
}

// Looks up every text that is named here, at any depth.
void look_into(const ContentPlace& place, const Value& strings) {
  const std::string_view name = place.name();
  if (name.ends_with("text_id")) check_text(place, place->as_text(), strings);
  for (const ContentPlace& inner : place) {
    if (name.ends_with("text_ids")) check_text(inner, inner->as_text(), strings);
    look_into(inner, strings);
  }
}

// A cook says something about each dish.
void check_dishes(const ContentPlace& service, const Value& strings) {
  for (const Value& attribute : (*service)["random_attribute_pool"]) {
    check_text(service, CookMealRules::dish_text_id(*service, attribute.as_text()), strings);
  }
}

// Whether one can answer so in an event, a room or a service.
bool is_answer(const Value& definition, std::string_view answer) {
  const auto is_among = [&](const Value& answers) {
    return std::ranges::any_of(answers, [&](const Value& given) { return given["id"] == answer; });
  };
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
  ChapterTalks::Ids roots;
  for (const std::string& id : talks.nodes.names()) {
    if (PlayerInteractionProjection::is_dialogue_root(talks.content, id)) roots.insert(id);
  }
  for (const Value& object : (*talks.catalog)["objects"]) {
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
  const Value chapters = bundle["chapter_dialogues"];
  look_into(ContentPlace("chapter_dialogues", chapters, errors), strings);
  const Value dialogue = content.get_dialogue_catalog();
  check_replies(content, ContentPlace("manifest.dialogue", dialogue, errors));
  const Value chatter = TextTools::read_catalog("content/text/daily_chatter.json");
  if (chatter.is_null()) return;
  check_chatter(ContentPlace("texts.daily_chatter", chatter, errors));
  ChapterTalks::for_each(content, errors, check_company);
}
