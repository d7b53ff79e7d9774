#pragma once

#include <string_view>

#include "services/content/fighter_words.h"
#include "services/content/word_list.h"

// The words that the content may use, and what the names of its fields say about their values. The
// words themselves stand in the source, so that a new one builds nothing else again.
struct ContentVocabulary : FighterWords {
  static constexpr int CONTENT_SCHEMA_VERSION = 2;

  // Wherever categories are walked, they come in this order.
  static const WordList REQUIRED_CATEGORIES;
  // How the ids of a category begin.
  static std::string_view category_prefix(std::string_view category);
  // The category that an id's beginning names, or "".
  static std::string_view _category_for_id(std::string_view id);

  // What each definition must carry beside its id, whatever its value, what those of a category
  // must carry besides, and what their `determinism` must say.
  static const WordList COMMON_FIELDS;
  static const WordList& required_fields(std::string_view category);
  static const WordList& determinism_fields(std::string_view category);

  // All that is known about a field of that name, wherever it stands.
  struct Field {
    const WordList* enum_values = nullptr;
    std::string_view refers_to;  // the category of the id or ids in it
    std::string_view lists;      // the category of the texts in it, when it is an array
    bool is_set = false;         // whether the order of its array means nothing
  };
  static const Field& field(std::string_view name);

  static const WordList SKILL_TYPES;
  static const WordList DAMAGE_TYPES;
  static const WordList BATTLE_KINDS;
  static const WordList STATUS_TYPES;
  static const WordList STATUS_SNAPSHOT_STATS;
  static const WordList STATUS_REFRESH_MODES;
  static const WordList REACTION_TRIGGERS;
  static const WordList DUNGEON_GRADES;
  static const WordList SERVICE_KINDS;
  static const WordList CHECK_TYPES;
  static const WordList CHECK_DIFFICULTIES;
  static const WordList KNOWN_EFFECT_TYPES;
  static const WordList BUILD_TAGS;
  static const WordList CHAPTER2_BUILD_TAGS;
  static const WordList UNIT_PASSIVE_TYPES;
  static const WordList UNIT_PASSIVE_ALLOWED_KEYS;
  // The members that a skill's battle effect of a type may have; nothing when there is no such
  // type.
  static const WordList* battle_effect_keys(std::string_view type);

  // Whether a field of that name would hold something to be run.
  static bool names_executable(std::string_view field);
  // Whether a text leads into the game's own files or the player's.
  static bool is_file_path(std::string_view text);

  // The commonest faults, for those who look for them in an answer. Checks write the codes out, so
  // that a search for a code finds its rule.
  static constexpr std::string_view ERROR_DUPLICATE_ID = "duplicate_id";
  static constexpr std::string_view ERROR_DANGLING_REFERENCE = "dangling_reference";
  static constexpr std::string_view ERROR_ILLEGAL_ENUM = "illegal_enum";
  static constexpr std::string_view ERROR_ILLEGAL_POSITION = "illegal_position";
  static constexpr std::string_view ERROR_NEGATIVE_WEIGHT = "negative_weight";
  static constexpr std::string_view ERROR_EMPTY_REWARD_POOL = "empty_reward_pool";
  static constexpr std::string_view ERROR_UNKNOWN_EFFECT = "unknown_effect";
  static constexpr std::string_view ERROR_UNREFERENCED_FORMAL = "unreferenced_formal_content";
  static constexpr std::string_view ERROR_UNREACHABLE_CONTENT = "unreachable_content";
  static constexpr std::string_view ERROR_MISSING_REQUIRED_FIELD = "missing_required_field";
  static constexpr std::string_view ERROR_DUPLICATE_STABLE_CANDIDATE = "duplicate_stable_candidate";
};
