/*
 * Builds the menu of an exchange from the room's record and carries out the row that was chosen.
 * The record's mode and selected pieces say which step is open: first the modes, then for
 * equipment and passives two picks, then the trade. options only reads and puts into each trade
 * row the reward it promises; apply gets such a row back, changes the record for a step or, for a
 * trade, takes the price, grants the reward and closes the room. The give functions check the
 * price again, since the chapter may differ from the one the row was made for.
 */
#include "services/rooms/special_room_exchange.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/text_format.h"
#include "services/documents/receipt_lines.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/equipment_selling.h"
#include "services/rooms/special_room_exchange_texts.h"
#include "services/rooms/special_room_rewards.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

namespace {

using namespace special_room_exchange_texts;

// The names are those that options compares with the record's mode, so a new mode needs a branch
// there too. The rows appear in this order.
constexpr std::pair<const char*, const char*> kModes[] = {{"artifact", kArtifactMode},
                                                          {"artifact_pair", kPairMode},
                                                          {"enhance", kEnhanceMode},
                                                          {"equipment", kEquipmentMode},
                                                          {"passive", kPassiveMode}};
// Each slot's name is also the key under which the record's rewards hold the piece for it.
constexpr std::pair<const char*, const char*> kSlots[] = {
    {"weapon", kWeapon}, {"armor", kArmor}, {"necklace", kNecklace}, {"ring", kRing}};

std::string text(const char* key, const std::vector<Value>& words = {}) {
  return TextFormat::fill(PlayerText::text(key), words);
}

// Serves owned pieces and promised rewards alike, since both keep the number under the same name.
int64_t enhancement_of(const Value& instance) {
  return instance.integer("special_enhancement");
}

// The menu of one kind of trade.
struct Menu {
  // The documents are held by reference, so a menu must not outlive the call that builds it.
  const ContentDB& content;
  const Value& chapter;
  const Value& record;
  Value rows = Value::array();

  std::string name(const char* category, const std::string& id) const {
    return ReceiptLines::definition_name(content, category, id);
  }
  std::string label(const Value& reward) const {
    return SpecialRoomRewards::label(content, reward);
  }
  // The number of the pick shown to the player: 1 with nothing selected, 2 after the first.
  int64_t next_pick() const { return static_cast<int64_t>(record["selected"].size()) + 1; }

  // What lies in the inventory and can be laid on the scales.
  Value free_equipment() const {
    Value free = Value::array();
    for (const Value& instance : chapter["inventory"]["equipment_instances"]) {
      const std::string id = instance.text("instance_id");
      // Pieces that are pending or worn cannot be given away, so they are not offered.
      if (!instance.flag("pending") && !EquipmentBatchPolicy::is_equipped(chapter, id)) {
        free.push(instance);
      }
    }
    return free;
  }
  // The part that all rows about a piece share. Its value is the instance's id, not the
  // definition's, as two pieces of the same kind must stay apart.
  static Value about(const Value& instance) {
    return Object{{"value", instance["instance_id"]},
                  {"item_category", "equipment"},
                  {"item_id", instance["definition_id"]},
                  {"item_instance", instance}};
  }

  void add_modes() {
    for (const auto& [mode, label] : kModes) {
      rows.push(Object{{"label", text(label)}, {"action", "mode"}, {"value", mode}});
    }
  }

  void add_artifacts(int64_t amount) {
    const Value owned = chapter["inventory"]["artifact_ids"];
    // Every row promises this same reward. If the record holds none, the rows still appear, and
    // apply refuses the trade.
    const Value reward = record["rewards"]["artifact"].as_object();
    Value seen = Value::array();
    for (const Value& id : owned) {
      const Value artifact = content.get_definition("artifacts", id.as_text());
      // One row for each different artifact of tier c that he has often enough. With an amount of
      // 2 and the artifacts x, x and y, x gets a row at its first place, is skipped as seen at its
      // second, and y has too few.
      if (seen.contains(id) || artifact.text("acquisition_tier") != "c" ||
          std::ranges::count(owned, id) < amount) {
        continue;
      }
      seen.push(id);
      const std::string called = name("artifacts", id.as_text());
      rows.push(Object{{"label", text(kLayDown, {amount, called})},
                       {"detail", text(kArtifactTrade, {amount, called, label(reward)})},
                       {"action", "trade_artifact"},
                       {"value", id},
                       {"amount", amount},
                       {"reward", reward},
                       {"item_category", "artifacts"},
                       {"item_id", id}});
    }
  }

  void add_enhancements() {
    for (const Value& instance : free_equipment()) {
      if (instance.text("rarity") != "rare") continue;
      // The same piece comes back one step better: a rare sword at 1 is traded for one at 2.
      // give_enhanced checks this step again.
      const Value reward = Object{{"kind", "equipment"},
                                  {"id", instance["definition_id"]},
                                  {"special_enhancement", enhancement_of(instance) + 1}};
      Value row = about(instance);
      row.set_all({{"label", text(kHandOver) + name("equipment", instance.text("definition_id"))},
                   {"detail", text(kEnhanceTrade, {label(reward)})},
                   {"action", "trade_enhance"},
                   {"reward", reward}});
      rows.push(row);
    }
  }

  void add_equipment() {
    const Value picked = record["selected"];
    for (const Value& instance : free_equipment()) {
      // What was picked first is not offered for the second pick.
      if (picked.contains(instance["instance_id"])) continue;
      Value row = about(instance);
      row.set_all({{"label", name("equipment", instance.text("definition_id"))},
                   {"detail", text(kPickEquipment, {next_pick()})},
                   {"action", "select"}});
      rows.push(row);
    }
  }

  void add_slots() {
    // Worked out once, as the two pieces given are the same for every slot.
    const std::string given =
        SpecialRoomExchange::_selected_equipment_names(content, chapter, record["selected"]);
    for (const auto& [slot, slot_name] : kSlots) {
      const Value reward = record["rewards"][slot];
      // A slot for which nothing was drawn gets no row.
      if (reward.empty()) continue;
      rows.push(Object{{"label", text(kTakeSlot) + text(slot_name)},
                       {"detail", TextFormat::concat({given, " → ", label(reward)})},
                       {"action", "trade_equipment"},
                       {"reward", reward}});
    }
  }

  void add_passives() {
    std::vector<std::string> ids = chapter["prince"]["upgrade_levels"].names();
    // Sorted by id, so the rows keep their order however the levels are stored.
    std::ranges::sort(ids);
    for (const std::string& id : ids) {
      // Passives already picked are left out, and so are upgrades that count as growth of a core
      // attribute.
      if (record["selected"].contains(id) ||
          content.get_definition("upgrades", id).flag("core_attribute_growth")) {
        continue;
      }
      rows.push(Object{{"label", name("upgrades", id)},
                       {"detail", text(kPickPassive, {next_pick()})},
                       {"action", "select"},
                       {"value", id},
                       {"item_category", "upgrades"},
                       {"item_id", id}});
    }
  }

  void add_forgetting() {
    // More than the two picked may be lost, because what depends on them goes too. The full list
    // is shown to the player and travels in the row, so that give_passives can compare it.
    const Value removed =
        SpecialRoomRewards::passive_dependencies(content, chapter, record["selected"]);
    const Value reward = record["rewards"]["endpoint"].as_object();
    Value names = Value::array();
    for (const Value& id : removed) names.push(name("upgrades", id.as_text()));
    rows.push(
        Object{{"label", text(kForget)},
               {"detail", TextFormat::concat({text(kForgotten), TextFormat::joined(names, "、"),
                                              text(kLearnedInstead), label(reward)})},
               {"action", "trade_passive"},
               {"reward", reward},
               {"removed_ids", removed}});
  }
};

// What the prince gives. Each answers {ok}, or why the trade cannot be.

Value give_enhanced(Value& chapter, const Value& option) {
  const std::string id = option.text("value");
  const Value found = EquipmentSelling::_sellable_instance(chapter, id);
  if (!found.flag("ok")) return found;
  const Value item = found["item"];
  // The promised step must still fit the piece as it is now: if it stands at 1, only a reward at 2
  // is accepted.
  if (item.text("rarity") != "rare" ||
      enhancement_of(option["reward"]) != enhancement_of(item) + 1) {
    return refusal(kCannotEnhance);
  }
  std::ignore = EquipmentSelling::remove_equipment_instance(chapter, id);
  return Object{{"ok", true}};
}

Value give_artifacts(Value& chapter, const Value& option) {
  // Artifacts are taken from a copy, one for each count, and the chapter gets it only when all
  // were found. So too few of them leave the inventory whole.
  Value owned = chapter["inventory"]["artifact_ids"].as_array();
  for (int64_t i = 0; i < option.integer("amount"); ++i) {
    const int64_t place = owned.index_of(option["value"]);
    if (place < 0) return refusal(kTooFewArtifacts);
    owned.erase(place);
  }
  chapter.set("inventory", "artifact_ids", owned);
  return Object{{"ok", true}};
}

Value give_equipment(Value& chapter, const Value& record) {
  const Value picked = record["selected"];
  if (picked.size() != 2) return refusal(kNeedsTwoPieces);
  // Both pieces are checked before either is removed; in a single loop a bad second piece would be
  // refused with the first already gone.
  for (const Value& id : picked) {
    const Value found = EquipmentSelling::_sellable_instance(chapter, id.as_text());
    if (!found.flag("ok")) return found;
  }
  for (const Value& id : picked) {
    std::ignore = EquipmentSelling::remove_equipment_instance(chapter, id.as_text());
  }
  return Object{{"ok", true}};
}

Value give_passives(const ContentDB& content, Value& chapter, const Value& record,
                    const Value& option) {
  const Value picked = record["selected"];
  if (picked.size() != 2) return refusal(kNeedsTwoPassives);
  const Value levels = chapter["prince"]["upgrade_levels"];
  for (const Value& id : picked) {
    // An id that has no level now is refused, even if it had one when it was picked.
    if (levels.integer(id.as_text()) < 1) return refusal(kPassiveUnknown);
  }
  const Value removed = SpecialRoomRewards::passive_dependencies(content, chapter, picked);
  // Worked out anew and compared with what the row announced, so that he never loses other
  // passives than those he was shown.
  if (removed != option["removed_ids"]) return refusal(kPassivesChanged);
  // Takes out the whole entry, whatever its level, for the picked ones and those that depend on
  // them.
  for (const Value& id : removed) chapter.erase("prince", "upgrade_levels", id.as_text());
  return Object{{"ok", true}};
}

}  // namespace

Value SpecialRoomExchange::options(const ContentDB& content, const Value& chapter,
                                   const Value& record) {
  Menu menu{content, chapter, record};
  const std::string mode = record.text("mode");
  // With two selected, the menu turns from picking to the trade itself.
  const bool is_picking = record["selected"].size() < 2;
  if (mode.empty()) {
    menu.add_modes();
    return menu.rows;
  }
  if (mode == "artifact") menu.add_artifacts(1);
  if (mode == "artifact_pair") menu.add_artifacts(2);
  if (mode == "enhance") menu.add_enhancements();
  if (mode == "equipment") is_picking ? menu.add_equipment() : menu.add_slots();
  if (mode == "passive") is_picking ? menu.add_passives() : menu.add_forgetting();
  // Has to be a single row at the end, for can_begin counts on it. Its empty mode leads back to
  // the list of modes, and apply clears the selection with it.
  menu.rows.push(Object{{"label", text(kBack)}, {"action", "mode"}, {"value", ""}});
  return menu.rows;
}

bool SpecialRoomExchange::can_begin(const ContentDB& content, const Value& chapter,
                                    const Value& record, const std::string& mode) {
  // Opens the mode in a copy with nothing selected, so the real record stays at its step.
  Value begun = record;
  begun.set("mode", mode);
  begun.set("selected", Value::array());
  // Equipment and passives need two rows to pick from, so with the row back there must be at least
  // 3. For a pair of artifacts one row is enough, since add_artifacts only lists those owned
  // twice.
  const size_t needed = mode == "equipment" || mode == "passive" ? 2 : 1;
  return options(content, chapter, begun).size() > needed;  // the last row leads back
}

Value SpecialRoomExchange::apply(const ContentDB& content, Value& chapter, Value& record,
                                 const Value& option) {
  const std::string action = option.text("action");
  // Tells the caller that only the menu moved on and nothing was traded.
  const Value turned = Object{{"ok", true}, {"menu_only", true}};
  if (action == "mode") {
    record.set("mode", option["value"]);
    record.set("selected", Value::array());
    return turned;
  }
  if (action == "select") {
    // The same id twice would count as two picks and let him pay with one thing.
    if (record["selected"].contains(option["value"])) return refusal(kPickedTwice);
    record.push("selected", option["value"]);
    return turned;
  }
  const Value reward = option["reward"];
  // Asked before the price is taken, so he gives nothing away for an empty reward.
  if (reward.empty()) return refusal(kNothingInReturn);
  const Value given = action == "trade_enhance"     ? give_enhanced(chapter, option)
                      : action == "trade_artifact"  ? give_artifacts(chapter, option)
                      : action == "trade_equipment" ? give_equipment(chapter, record)
                      : action == "trade_passive" ? give_passives(content, chapter, record, option)
                                                  : refusal(kNoSuchTrade);
  if (!given.flag("ok")) return given;
  // The price is already gone from the chapter here. If the grant fails, the caller has to drop
  // its changed documents and keep the ones from before.
  const Value granted =
      SpecialRoomRewards::grant(content, chapter, reward, record.text("token") + "/exchange");
  if (!granted.flag("ok")) return granted;
  // Set only once the reward is granted, so that steps through the menu and failed trades do not
  // close the room.
  record.set("closed", true);
  return Object{{"ok", true},
                {"text", text(kTraded, {SpecialRoomRewards::label(content, reward)})}};
}

std::string SpecialRoomExchange::_selected_equipment_names(const ContentDB& content,
                                                           const Value& chapter,
                                                           const Value& instance_ids) {
  Value names = Value::array();
  // Walks the inventory and not the selection, so the names stand in the order of the inventory,
  // and ids no longer found there are left out.
  for (const Value& instance : chapter["inventory"]["equipment_instances"]) {
    if (!instance_ids.contains(instance["instance_id"])) continue;
    names.push(ReceiptLines::definition_name(content, "equipment", instance.text("definition_id")));
  }
  return TextFormat::joined(names, " + ");
}
