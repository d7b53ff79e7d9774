#include "console/calls.h"
#include "console/kept_content.h"

void add_content_calls(Console& console) {
  console.add("ContentDB.load_from_root", &ContentDB::load_from_root, {ContentDB::DEFAULT_ROOT});
  console.add("ContentDB.load_bundle", &ContentDB::load_bundle);
  console.add("ContentDB.validate_bundle", &ContentDB::validate_bundle);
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
}
