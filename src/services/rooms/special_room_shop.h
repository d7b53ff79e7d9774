#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The black market in a dungeon. It has what the chapter's artifact shop has that day, and both
// count together what the prince buys; his purchase still has to be brought home.
//
// A failure is {ok: false, code, error}.
struct SpecialRoomShop {
  // Whether the prince stands at the counter and is free to buy.
  static bool is_open(const Value& chapter);
  // Puts out the day's goods when he comes in first: {ok, shop, offers, chapter1}.
  static Value create(const ContentDB& content, const Value& chapter);
  // What lies there, each offer with `enabled` and the `reason` why not: {ok, shop, offers}.
  static Value snapshot(const ContentDB& content, const Value& chapter);
  // {ok, chapter1, artifact_id, charged_gold, charged_time}
  static Value purchase(const ContentDB& content, const Value& chapter,
                        const std::string& offer_id);
  // The shop whose goods these are; empty while it would not sell.
  static Value _service(const ContentDB& content, const Value& chapter);
};
