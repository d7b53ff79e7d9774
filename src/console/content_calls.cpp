/*
 * Makes the content store, the dialogue lookups and one event helper callable by name from a line
 * of JSON. add_content_calls only hands over names and function pointers; the functions run later,
 * when the console answers a line that names them. The Argument specialisation carries a
 * DefinitionIndex between its JSON form and the C++ type. The name is what callers write, and it
 * need not match the C++ class behind it: ContentDB.load_from_root leads to ContentLoader.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/content/content_vocabulary.h"
#include "services/content/dialogue_copy.h"
#include "services/content_checks/content_loader.h"
#include "services/content_checks/content_validator.h"
#include "services/content_checks/dialogue_validation.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"

// An index is given as {by_category}: category to id to definition.
template <>
struct Argument<DefinitionIndex> {
  // The result tells only whether by_category is an object; the categories and definitions inside
  // it are not judged here. Entries are added to what out already holds, since nothing clears it
  // first.
  static bool read(const Value& plain, DefinitionIndex& out) {
    for (const auto& [category, definitions] : plain["by_category"].members()) {
      // Positions start again in each category: with a and b under one category and c under the
      // next, a is added at 0, b at 1 and c at 0.
      size_t position = 0;
      for (const auto& [id, definition] : definitions.members()) {
        Value named = definition.as_object();
        // The key is written into a copy of the definition and takes the place of an id given
        // inside it, so an entry under "a" that calls itself "b" is still added as a.
        named.set("id", id);
        out.add(category, named, position++);
      }
    }
    return plain["by_category"].is_object();
  }
  static Value write(const DefinitionIndex& index) {
    Value by_category = Object{};
    // Walks the fixed list of categories, not those the index holds. A category outside the list
    // can be read in but does not show up in what is written.
    for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
      by_category.set(category, index.all(category));
    }
    return Object{{"by_category", by_category}};
  }
};

// The Argument specialisation has to stay above this function, because C++ wants it declared
// before the first use that would instantiate the general template.
void add_content_calls(Console& console) {
  // A function pointer carries no default arguments, so a default has to be given here beside it.
  console.add("ContentDB.load_from_root", &ContentLoader::load_from_root,
              {ContentLoader::DEFAULT_ROOT});
  console.add("ContentDB.load_bundle", &ContentLoader::load_bundle);
  console.add("ContentDB.validate_bundle", &ContentValidator::validate_bundle);
  console.add("ContentDB.canonical_json", &ContentDB::canonical_json);
  console.add("ContentDB.is_loaded", &ContentDB::is_loaded);
  console.add("ContentDB.get_content_version", &ContentDB::get_content_version);
  console.add("ContentDB.get_content_hash", &ContentDB::get_content_hash);
  console.add("ContentDB.export_bundle", &ContentDB::export_bundle);
  console.add("ContentDB.is_starting_draft_compatible", &ContentDB::is_starting_draft_compatible);
  console.add("ContentDB.get_definition", &ContentDB::get_definition, {""});
  console.add("ContentDB.get_definitions", &ContentDB::get_definitions);
  console.add("ContentDB.get_text", &ContentDB::get_text, {""});
  console.add("ContentDB.get_balance", &ContentDB::get_balance);
  console.add("ContentDB.get_manifest", &ContentDB::get_manifest);
  console.add("ContentDB.get_known_effect_types", &ContentDB::get_known_effect_types);
  console.add("ContentDB.get_dialogue_catalog", &ContentDB::get_dialogue_catalog);
  console.add("ContentDB.get_dialogue_item", &ContentDB::get_dialogue_item, {nullptr});
  console.add("ContentDB.get_chapter_dialogue_nodes", &ContentDB::get_chapter_dialogue_nodes);
  console.add("ContentDB.get_chapter_dialogue_node", &ContentDB::get_chapter_dialogue_node);
  console.add("ContentDB.get_chapter_dialogue_events", &ContentDB::get_chapter_dialogue_events);
  console.add("ContentDB.get_chapter_objects", &ContentDB::get_chapter_objects);
  console.add("ContentDB.get_partner_profiles", &ContentDB::get_partner_profiles);

  console.add("DialogueData.catalog", &DialogueData::catalog);
  console.add("DialogueData.speaker", &DialogueData::speaker);
  console.add("DialogueData.binding", &DialogueData::binding);
  console.add("DialogueData.node", &DialogueData::node);
  console.add("DialogueData.context", &DialogueData::context);
  console.add("DialogueData.matches", &DialogueData::matches);
  console.add("DialogueData.entry_node", &DialogueData::entry_node);
  console.add("DialogueData.topic_text", &DialogueData::topic_text);
  console.add("DialogueData.tag_reply", &DialogueData::tag_reply);
  // A constructor has no address that could be registered, so a lambda builds the validation and
  // returns what run gives. The plus turns the lambda into a plain function pointer, which works
  // only while it captures nothing.
  console.add(
      "DialogueData.validate",
      +[](const Value& dialogue, const Value& strings, const DefinitionIndex& index) {
        return DialogueValidation(dialogue, strings, index).run();
      });
  console.add("DialogueCopy.text", &DialogueCopy::text, {"zh_cn"});
  console.add("DialogueCopy.chatter_text", &DialogueCopy::chatter_text);
  // The other EventResolver names are registered in add_room_calls, so look there too before
  // adding one.
  console.add("EventResolver._rule_context", &EventResolver::_rule_context);
}
