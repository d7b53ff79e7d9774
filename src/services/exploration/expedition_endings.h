#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The three ways in which an expedition ends. Whoever leaves alive takes everything home; whoever
// is beaten or too tired to walk is carried out and loses what he has found, at most one piece
// excepted.
//
// Each way first leaves its mark in the run, or a choice that the player has to make. What follows
// from that is another step, `go_on`, and is saved on its own, so that it happens once and is made
// up for after an interruption.
struct ExpeditionEndings {
  static constexpr const char* DESPERATE_SATCHEL_ID = "upgrade_ch1_endpoint_goblin_escape_pack";

  // Leaves by the way in, or pays for another way out; a rune wants a piece of the loot.
  static Value withdraw(const ContentDB& content, Value& run, const std::string& offering_id);
  // The room's battle, or whatever else it was, has beaten the prince.
  static Value begin_defeat(const ContentDB& content, RngService& rng, Value& run);
  // He has no stamina left. Without a choice to make, the expedition is over at once.
  static Value begin_stamina_exhaustion(const ContentDB& content, Value& run);
  // Saves one piece of the loot, and ends the expedition.
  static Value choose_desperate_satchel(const ContentDB& content, Value& run,
                                        const std::string& instance_id);

  // Whether an ending has begun and waits for nothing any more.
  static bool is_due(const Value& exploration);
  static Value go_on(const ContentDB& content, Value& run);

  // What the player reads after somebody has carried the prince home.
  static std::string rescue_description(int64_t day, bool day_ends);
  // The same after a battle that has its own words for a defeat; they come first.
  static std::string defeat_description(const ContentDB& content, const std::string& text_id,
                                        const Value& chapter);
};
