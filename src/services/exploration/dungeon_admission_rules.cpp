/*
 * Works out what a dungeon asks for entry and takes it from a copy of the chapter. preview picks
 * the kind of payment: nothing, gold, or a piece drawn from what _collateral lets go. charge asks
 * preview again, so it can't take what preview would refuse, and returns the changed chapter
 * beside a record of the payment; storing them is up to the caller. The random streams move on
 * only when a piece has really been taken.
 */
#include "services/exploration/dungeon_admission_rules.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "services/documents/chapter1_state.h"
#include "services/economy/equipment_selling.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

constexpr char kCannotPay[] = "text_code_service_dungeon_admission_rules_c70be7fa73ea";
constexpr char kPledgeGone[] = "text_code_service_dungeon_admission_rules_6896e73fdabf";
constexpr char kNoDraw[] = "text_code_service_dungeon_admission_rules_94b50f0a1f10";

// Only dungeons of the second and third chapter cost anything; everything else gives 0, which
// preview turns into a free entry.
int64_t fee_of(const Value& dungeon) {
  const bool costs = Is::one_of(dungeon["chapter"], {"chapter_2", "chapter_3"}) &&
                     dungeon.text("exploration_type") == "dungeon";
  return costs ? DungeonAdmissionRules::ENTRY_FEE_GOLD : 0;
}

bool is_same_piece(const Value& instance, const std::string& id, const std::string& definition) {
  return instance.text("instance_id") == id && instance.text("definition_id") == definition;
}

// What the prince wears without it being known which piece it is: none of the kind may go.
Value protected_definitions(const Value& chapter) {
  const Value prince = chapter["prince"];
  const Value owned = chapter["inventory"]["equipment_instances"];
  Value definitions = Value::array();
  // An empty slot protects nothing. A slot whose recorded id matches no owned piece of the worn
  // definition counts like one without an id: if it names a sword and two swords are owned,
  // neither may go.
  for (const auto& [slot, worn] : prince["equipment"].members()) {
    const std::string& id = prince["equipped_instance_ids"].text(slot);
    const std::string& definition = worn.as_text();
    const bool is_known = std::ranges::any_of(
        owned, [&](const Value& instance) { return is_same_piece(instance, id, definition); });
    if (!definition.empty() && (id.empty() || !is_known)) definitions.push(worn);
  }
  return definitions;
}

Value no_draw() {
  return refusal("admission_rng_invalid", kNoDraw);
}

// Draws a piece and takes it. The streams only move when that succeeds.
Value take_collateral(Value& chapter, RngService& rng, Value& payment) {
  // payment must already hold the exploration id, as it is part of the draw's context: e7 gives
  // e7/admission-payment.
  const std::string context = payment.text("exploration_id") + "/admission-payment";
  // The draw runs on a copy, which replaces rng only at the end; both refusals below leave the
  // streams where they were.
  RngService draft = rng;
  const Value drawn =
      draft.choose_stable_candidate(DungeonAdmissionRules::PAYMENT_STREAM, context,
                                    DungeonAdmissionRules::_collateral(chapter), "instance_id");
  if (!drawn.flag("ok")) return no_draw();
  const Value taken =
      EquipmentSelling::remove_equipment_instance(chapter, drawn["stable_id"].as_text());
  if (taken.empty()) {
    return refusal("admission_payment_unavailable", kPledgeGone);
  }
  // The piece is gone from the chapter now, so the record keeps the whole of it beside its ids.
  payment.set_all({{"equipment_instance_id", taken["instance_id"]},
                   {"equipment_definition_id", taken["definition_id"]},
                   {"equipment", taken},
                   {"rng_context", context}});
  rng = draft;
  return Object{{"ok", true}};
}

}  // namespace

Value DungeonAdmissionRules::preview(const Value& chapter, const Value& dungeon) {
  const int64_t fee = fee_of(dungeon);
  const size_t pledges = fee == 0 ? 0 : _collateral(chapter).size();
  // Gold goes before equipment: with 10 gold the fee is paid in gold, with 9 and two free pieces
  // one of them is drawn, with 9 and none the door stays shut.
  const char* const kind = fee == 0                         ? "free"
                           : chapter.integer("gold") >= fee ? "gold"
                           : pledges > 0                    ? "equipment"
                                                            : "unavailable";
  // Compared as a string_view, since == on two char pointers would compare addresses.
  const bool can_pay = std::string_view(kind) != "unavailable";
  return Object{{"entry_fee_gold", fee},
                {"payment_kind", kind},
                {"collateral_count", pledges},
                {"enabled", can_pay},
                {"reason", can_pay ? "" : PlayerText::text(kCannotPay)},
                {"reason_code", can_pay ? "" : "admission_payment_unavailable"}};
}

Value DungeonAdmissionRules::charge(const Value& chapter, RngService& rng,
                                    const std::string& exploration_id, const Value& dungeon) {
  const Value offer = preview(chapter, dungeon);
  if (!offer.flag("enabled")) return failure(offer.text("reason_code"), offer.text("reason"));
  const std::string& kind = offer.text("payment_kind");
  // All changes go to this copy, so a refused draw leaves the caller's chapter as it was.
  Value next = chapter;
  Value payment = Object{{"exploration_id", exploration_id},
                         {"entry_fee_gold", offer["entry_fee_gold"]},
                         {"payment_kind", kind},
                         {"gold_paid", 0},
                         {"equipment_instance_id", ""},
                         {"equipment_definition_id", ""}};
  if (kind == "gold") {
    next.set("gold", chapter.integer("gold") - ENTRY_FEE_GOLD);
    payment.set("gold_paid", ENTRY_FEE_GOLD);
  } else if (kind == "equipment") {
    const Value taken = take_collateral(next, rng, payment);
    if (!taken.flag("ok")) return taken;
  }
  return Object{{"ok", true}, {"chapter1", next}, {"payment", payment}};
}

Value DungeonAdmissionRules::_collateral(const Value& chapter) {
  const Value owned = chapter["inventory"]["equipment_instances"];
  const Value protected_ids = protected_definitions(chapter);
  const auto worn = chapter["prince"]["equipped_instance_ids"].members();
  Value pledges = Value::array();
  for (const Value& instance : owned) {
    const std::string& id = instance.text("instance_id");
    const std::string& definition = instance.text("definition_id");
    // A piece is removed by its id, so two pieces that share one id are both left out.
    const bool is_unique = std::ranges::count(owned, id, [](const Value& other) {
                             return other.text("instance_id");
                           }) == 1;
    const bool is_worn =
        std::ranges::any_of(worn, [&](const Member& slot) { return slot.value() == Value(id); });
    if (RngService::is_valid_context_id(id) && is_unique && !definition.empty() && !is_worn &&
        !protected_ids.contains(definition) && !instance.flag("pending")) {
      pledges.push(instance);
    }
  }
  // The ids are unique by now, so the list depends on nothing but them, and rearranging the
  // inventory doesn't change its order.
  pledges.sort([](const Value& one, const Value& other) {
    return one.text("instance_id") < other.text("instance_id");
  });
  return pledges;
}
