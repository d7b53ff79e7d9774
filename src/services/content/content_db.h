#pragma once

#include <string>
#include <string_view>

#include "core/value.h"
#include "services/content/content_versions.h"

// The authored content of the game: every definition, text and dialogue, by id.
//
// Whoever runs the game or a tool makes one, lets the `ContentLoader` fill it once and hands it to
// the services by reference. Queries never fail: what does not exist is an empty object, an empty
// array or "". What they answer belongs to the caller, at no cost.
class ContentDB : public ContentVersions {
 public:
  // Makes a bundle in normal form the loaded one.
  void take(const Value& bundle, const std::string& hash);
  // Takes a bundle as it is, for tests that need only a part of one.
  void load_unchecked(const Value& raw_bundle);

  // {ok, text, errors}
  static Value canonical_json(const Value& value);

  bool is_loaded() const { return _loaded; }
  const std::string& get_content_version() const { return _content_version; }
  const std::string& get_content_hash() const { return _content_hash; }
  Value export_bundle() const { return _bundle; }
  // Whether a start draft that was made with the content of that hash may be used with this one.
  bool is_starting_draft_compatible(const std::string& saved_hash) const;

  // By category and id, or by the id alone.
  Value get_definition(std::string_view category_or_id, std::string_view definition_id = "") const;
  // All of a category, ordered by id.
  Value get_definitions(std::string_view category) const;
  // In the manifest's default locale, unless another is named.
  std::string get_text(std::string_view text_id, std::string_view locale = "") const;
  Value get_balance() const;
  Value get_manifest() const;
  static Value get_known_effect_types();

  // What the people of the world say.
  Value get_dialogue_catalog() const;
  Value get_dialogue_item(std::string_view section, std::string_view id,
                          const Value& fallback = {}) const;
  // Node id to node.
  Value get_chapter_dialogue_nodes(std::string_view chapter_id) const;
  Value get_chapter_dialogue_node(std::string_view chapter_id, std::string_view node_id) const;
  Value get_chapter_dialogue_events(std::string_view chapter_id) const;
  Value get_chapter_objects(std::string_view chapter_id) const;
  // Those of chapter 2, then those that services sell, then those that only chapter 3 knows.
  Value get_partner_profiles() const;

 private:
  std::string hash_before_settlement_service() const;

  bool _loaded = false;
  std::string _content_version;
  std::string _content_hash;
  Value _bundle = Object{};
  Value _definitions = Object{};           // category to id to definition
  Value _chapter_node_indices = Object{};  // chapter to id to dialogue node
};
