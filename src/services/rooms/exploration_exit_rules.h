#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The ways out of a dungeon that a floor may offer besides its entry: each at a price, each a room
// of its own at the end of the floor's branch.
struct ExplorationExitRules {
  // Floors draw a kind by its place in this list.
  static constexpr std::array<std::string_view, 6> KINDS = {"camp",  "tunnel", "stairs",
                                                            "cliff", "rune",   "caravan"};

  static constexpr int64_t TUNNEL_STAMINA = 6;
  static constexpr int64_t STAIRS_STAMINA = 3;
  static constexpr int64_t STAIRS_HP_BP = 1000;
  static constexpr int64_t CLIFF_HP_BP = 2000;
  static constexpr int64_t CARAVAN_GOLD = 15;
  // The lists of loot that hold plain ids.
  static constexpr std::array<const char*, 4> PENDING_ID_BUCKETS = {
      "artifact_ids", "story_item_ids", "crystal_ids", "herb_ids"};
  // How often a floor has one.
  static constexpr double EXIT_NODE_CHANCE = 0.5;

  static bool is_kind(const Value& kind);
  // What the player reads; "" for an unknown kind.
  static std::string title(std::string_view kind);
  // What one sees or hears there.
  static std::string sight(std::string_view kind);
  // What the prince reads over an exit of his floor: nobody has built stairs in the woods.
  static std::string title_there(const Value& exploration, const Value& point);
  static std::string _cost_text(std::string_view kind);

  // The refusal that the player reads: {ok: false, code, error}.
  static Value unavailable(const std::string& text_key, const std::vector<Value>& words = {});

  // Notes which exit the current floor offers, once for each floor: {ok, changed, points}, or
  // {ok: false, code, error}. Of all that floors are furnished with it needs only the expedition.
  static Value initialize_floor(const ContentDB& content, RngService& rng, const Value& chapter,
                                Value& exploration);
  // The exits of the current floor, {node_id, kind, title, cost_text} each.
  static Value summaries(const Value& exploration);
  // The one where the prince stands; empty when he stands elsewhere.
  static Value current_exit(const Value& exploration);
  // Pays for the exit where the prince stands; a rune wants a piece of the loot. Answers changed
  // copies, {ok, chapter1, exploration, receipt}, or {ok: false, code, error} and changes nothing.
  static Value pay(const ContentDB& content, const Value& chapter, const Value& exploration,
                   const std::string& offering_id = "");
  // Gives the prince back what he wore when he entered, as far as he still owns it. One slot may be
  // spared.
  static void _restore_formal_equipment(Value& chapter, const Value& exploration,
                                        const std::string& protected_slot = "");

  // Adds what an older save lacks. A floor that is already being walked gets no exit any more.
  static void migrate_chapter(Value& chapter);
  // Appends what is wrong with an expedition's exits.
  static void validate(const Value& exploration, Value& errors);
};
