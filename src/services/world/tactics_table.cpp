/*
 * Proposes and stores where the fighters stand, and who goes along. party_units is the shared
 * basis: the draft makes a cell for each of its units and saving asks for one for each, so the
 * partner set by switch_partner decides whose cells are needed. The draft only reads the chapter,
 * while the two changes need an unblocked base and tell of themselves in a receipt.
 */
#include "services/world/tactics_table.h"

#include <initializer_list>

#include "core/failure.h"
#include "services/builds/formation.h"
#include "services/builds/frozen_records.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"
#include "services/documents/interaction_feedback.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

constexpr char kOnlyAtBase[] = "text_code_service_location_service_d50ac3b8fb2b";
constexpr char kPartner[] = "text_code_service_chapter1_service_d98c9a796827";
constexpr char kTakenAlong[] = "text_code_service_chapter1_service_016eda01542e";
constexpr char kAlone[] = "text_code_service_chapter1_service_7b0943dc2c1a";
constexpr char kFormation[] = "text_code_service_chapter1_service_d7e6fcef8624";
constexpr char kInPlace[] = "text_code_service_chapter1_service_2e70f0e75623";

constexpr char kPrince[] = "unit_ch1_prince";

bool is_at_base(const Value& chapter) {
  return chapter.text("location_id") == ChapterContext::base_location(chapter);
}

// Who fights: the prince, his partner and the hireling, as far as there are any.
Value party_units(const Value& chapter) {
  const Value party = chapter["party"];
  // The order counts: formation_draft gives out cells in it, so the prince has his wish before the
  // others.
  Value units = Value::array({kPrince});
  const std::string& partner = party.text("active_partner_id");
  if (!partner.empty()) units.push(partner);
  if (party["hireling"].is_object()) units.push(party["hireling"]["unit_id"]);
  return units;
}

Value first_cell(std::initializer_list<Value> wishes) {
  // Missing or malformed wishes are skipped; an empty object comes back when none is a position.
  for (const Value& wish : wishes) {
    if (FrozenRecords::_is_position(wish)) return wish;
  }
  return Object{};
}

// Begins to tell what is done at the table, which is also where the screen returns to.
void begin_receipt(Value& run, const char* title, const std::string& selection) {
  run.change("chapter1", [&](Value& chapter) {
    InteractionFeedback::begin(chapter, PlayerText::text(title), selection);
    InteractionFeedback::note(chapter, {{"return_npc", "战术桌"}});
  });
}

Value finish_receipt(Value& run, const char* body) {
  run.change("chapter1", [&](Value& chapter) {
    InteractionFeedback::finish(chapter, "", PlayerText::text(body));
  });
  return Object{{"ok", true}};
}

}  // namespace

Value TacticsTable::formation_draft(const ContentDB& content, const Value& chapter) {
  const Value party = chapter["party"];
  const Value hireling = party["hireling"];
  Value draft = Object{};
  Value occupied = Value::array();
  for (const Value& unit : party_units(chapter)) {
    const std::string& id = unit.as_text();
    const Value record =
        hireling.text("unit_id") == id ? hireling : party["recruited_partners"][id];
    const Value usual =
        id == kPrince ? Fighters::cell("middle", "center") : Fighters::cell("back", "left");
    // The saved formation wins over the position in the record, and that over the slot of the
    // definition; the usual cell is the last resort.
    const Value wish = first_cell({party["default_formation"][id], record["position"],
                                   content.get_definition("units", id)["default_slot"], usual});
    // If partner and hireling both end up wishing for the back left, the partner asks first, and
    // the hireling is placed with that cell already listed as occupied. So each key must be added
    // before the next unit's turn.
    const Value cell = Formation::allocate_nearest_position(wish, occupied);
    draft.set(id, cell);
    occupied.push(Formation::_position_key(cell));
  }
  return draft;
}

Value TacticsTable::save_default_formation(Value& run, const Value& formation) {
  const Value chapter = run["chapter1"];
  if (!is_at_base(chapter)) {
    return refusal("formation_base_only", kOnlyAtBase);
  }
  if (!Chapter1State::blocking_reason(chapter).empty()) {
    return failure("flow_blocked", "formation cannot be changed during a blocking flow");
  }
  begin_receipt(run, kFormation, "save_formation");
  Value occupied = Value::array();
  // Goes by the party and not by what was sent: a unit without a valid cell is an error, while
  // cells for units outside the party are ignored.
  for (const Value& unit : party_units(chapter)) {
    const std::string& id = unit.as_text();
    const Value cell = formation[id];
    if (!FrozenRecords::_is_position(cell)) {
      return failure("invalid_formation", "missing or invalid position for " + id);
    }
    const std::string key = Formation::_position_key(cell);
    if (occupied.contains(key)) {
      return failure("invalid_formation", "formation cells must be unique");
    }
    occupied.push(key);
    // Sets one unit's entry at a time, so a partner who is not along now keeps his saved cell, and
    // formation_draft finds it when he is back.
    run.set("chapter1", "party", "default_formation", id, cell);
  }
  return finish_receipt(run, kInPlace);
}

Value TacticsTable::switch_partner(Value& run, const std::string& partner_id) {
  const Value chapter = run["chapter1"];
  if (!is_at_base(chapter) || !Chapter1State::blocking_reason(chapter).empty()) {
    return failure("service_unavailable", "partner switching is only available at an idle base");
  }
  const Value partner = chapter["party"]["recruited_partners"][partner_id];
  // An empty id means going without a partner, so only a named one has to be recruited and not
  // down today.
  if (!partner_id.empty() && (!partner.flag("recruited") || partner.flag("down_today"))) {
    return failure("partner_unavailable", "partner is not recruited and healthy");
  }
  begin_receipt(run, kPartner, partner_id);
  run.set("chapter1", "party", "active_partner_id", partner_id);
  return finish_receipt(run, partner_id.empty() ? kAlone : kTakenAlong);
}
