/*
 * Compares the state before an action with the state after it, both held in one receipt, and words
 * the differences as lines for the player. lines() and typed_lines() each build a Writer, whose
 * write() calls the add methods in the order in which the lines appear. They all end in add(),
 * which appends {text, kind} to lines_. lines() then keeps the texts alone, while typed_lines()
 * keeps both but drops what has not changed. gain(), definition_name() and event_fallback() hold
 * no state and work without a receipt.
 */
#include "services/documents/receipt_lines.h"

#include <algorithm>
#include <string_view>
#include <utility>
#include <vector>

#include "core/text_format.h"
#include "services/documents/experience.h"
#include "services/documents/receipt_texts.h"
#include "services/text/attribute_names.h"
#include "services/text/player_text.h"

namespace {

using namespace receipt_texts;

// Marks the time, gold and health lines that are written although nothing changed. typed_lines()
// filters by this kind, so its callers never see it.
constexpr char kUnchanged[] = "unchanged";

// The names by which receipts have always kept the attributes.
constexpr std::pair<std::string_view, const char*> kAttributes[] = {
    {"力量", "might"}, {"灵巧", "dexterity"}, {"体质", "constitution"}, {"意志", "willpower"}};

// A number with its sign; a gain of nothing is "+0".
std::string signed_text(int64_t change) {
  // to_string brings the minus of a negative number itself, so only the plus is added: 5 gives
  // "+5", -5 gives "-5".
  return (change < 0 ? "" : "+") + std::to_string(change);
}

// Zero falls under "hp", but add_always() replaces the kind of a zero change and the other callers
// ask only about changes that are not zero.
const char* health_kind(int64_t change) {
  return change < 0 ? "hp_loss" : "hp";
}

// Writes the lines of one receipt.
class Writer {
 public:
  Writer(const Value& receipt, const ContentDB& content)
      : before_(receipt["before"]),
        after_(receipt["after"]),
        fought_(receipt["partners_after_battle"]),
        content_(content) {}

  // All lines, each with its kind.
  Value write() {
    // These three are written whatever happened, so lines() has at least three entries.
    add_always(kTime, "time", "neutral");
    add_always(kGold, "gold", "gold");
    add_always(kHealth, "hp", health_kind(change_of("hp")));
    add_growth();
    for (const Value& id : after_["skills"]) {
      if (!before_["skills"].contains(id)) {
        add(ReceiptLines::gain("skills", name("skills", id.to_text())), "skill");
      }
    }
    for (const Value& id : after_["passives"]) {
      if (before_["passives"].contains(id)) continue;
      add(PlayerText::text(kNewPassive) + "：" + name("upgrades", id.to_text()), "passive");
    }
    // Passives are compared by presence, upgrades by level: one that rises from 1 to 2 gets a
    // line, one that stays or falls gets none.
    for (const auto& [id, level] : after_["upgrades"].members()) {
      if (level.as_int() > before_["upgrades"].integer(id))
        add(PlayerText::text(kGrowth) + name("upgrades", id), "passive");
    }
    add_items("inventory", "");
    add_pending_loot();
    add_partners();
    add_hireling();
    return lines_;
  }

 private:
  void add(const std::string& text, const char* kind) {
    lines_.push(Object{{"text", text}, {"kind", kind}});
  }
  std::string name(const char* category, const std::string& id) const {
    return ReceiptLines::definition_name(content_, category, id);
  }
  int64_t change_of(const char* field) const {
    return after_.integer(field) - before_.integer(field);
  }

  void add_always(const char* label, const char* field, const char* kind) {
    const int64_t change = change_of(field);
    add(PlayerText::text(label) + " " + signed_text(change), change == 0 ? kUnchanged : kind);
  }

  // What the prince has become.
  void add_growth() {
    if (const int64_t xp = Experience::gained(before_, after_)) {
      add(TextFormat::fill(PlayerText::text(kExperience), {xp}), "neutral");
    }
    // Tells the level reached, not how many were gained: from 3 to 5 the text gets 5.
    if (change_of("level") > 0) {
      add(TextFormat::fill(PlayerText::text(kLevel), {after_["level"]}), "neutral");
    }
    // Without it, an action seems to have taken less time than it was said to.
    if (!before_["time_max"].is_null() && change_of("time_max") > 0) {
      // Unlike the level, this text gets the difference, not the new total.
      add(TextFormat::fill(PlayerText::text(kLongerDays), {change_of("time_max")}), "neutral");
    }
    // The first name finds the number in the receipt's attributes, the second only gets the
    // wording from AttributeNames. A changed first name would no longer find what receipts hold.
    for (const auto& [kept, attribute] : kAttributes) {
      const int64_t change =
          after_["attributes"].integer(kept) - before_["attributes"].integer(kept);
      if (change != 0) add(AttributeNames::of(attribute) + " " + signed_text(change), "neutral");
    }
    if (before_.flag("weakness") != after_.flag("weakness")) {
      add(PlayerText::text(after_.flag("weakness") ? kWeakness : kNoMoreWeakness), "neutral");
    }
    // Outside of an expedition there is no stamina to speak of.
    if (!before_["stamina"].is_null() && !after_["stamina"].is_null() && change_of("stamina") > 0) {
      add(TextFormat::fill(PlayerText::text(kStamina), {change_of("stamina")}), "neutral");
    }
    // A room's promise takes the place of an earlier one, also of a better one.
    if (const int64_t resistance = after_.integer("resistance");
        resistance > 0 && change_of("resistance") != 0) {
      // 1500 basis points read as 15. If there were 2000 before, the text for less gets {20, 15},
      // the earlier one first; with 1000 before, the other text gets {15, 10}, the present one
      // first; with none before, the plain text gets {15}.
      constexpr int64_t kPercent = 100;  // basis points
      const int64_t now = resistance / kPercent;
      const int64_t earlier = before_.integer("resistance") / kPercent;
      add(earlier > now ? TextFormat::fill(PlayerText::text(kLessResistance), {earlier, now})
          : earlier > 0 ? TextFormat::fill(PlayerText::text(kOtherResistance), {now, earlier})
                        : TextFormat::fill(PlayerText::text(kResistance), {now}),
          "neutral");
    }
    if (change_of("hire_discount") > 0) {
      add(TextFormat::fill(PlayerText::text(kHireDiscount), {after_["hire_discount"]}), "gold");
    }
  }

  // Things of which there are more now than before.
  void add_items(const char* owner, const std::string& suffix) {
    // Each row names the list to compare, the category that finds the name and the kind of the
    // line. With an empty category definition_name() goes by the id instead.
    constexpr struct {
      const char* list;
      const char* category;
      const char* kind;
    } kItems[] = {{"equipment_ids", "equipment", "equipment"},
                  {"artifact_ids", "artifacts", "artifact"},
                  {"crystal_ids", "", "equipment"},
                  {"herb_ids", "", "equipment"},
                  {"story_item_ids", "", "equipment"}};
    for (const auto& [list, category, kind] : kItems) {
      // Shrinks with each match, so that copies count and not only ids. With [a] before and [a, a]
      // after, the first a is struck out and the second gets a line; without the erasing, the
      // second copy would go unnoticed.
      Value known = before_[owner][list];
      for (const Value& id : after_[owner][list]) {
        const int64_t at = known.index_of(id);
        if (at >= 0) {
          known.erase(at);
          continue;
        }
        add(ReceiptLines::gain(category, name(category, id.to_text()), suffix), kind);
      }
    }
  }

  void add_pending_loot() {
    const std::string suffix = PlayerText::text(kStillPending);
    const int64_t gold =
        after_["pending_loot"].integer("gold") - before_["pending_loot"].integer("gold");
    // A loss is told as well. The number brings its own minus, so the text gets "+" and 30 for a
    // gain, but "" and -30 for a loss.
    if (gold != 0) {
      add(TextFormat::fill(PlayerText::text(kPendingGold), {gold > 0 ? "+" : "", gold, suffix}),
          "gold");
    }
    add_items("pending_loot", suffix);
  }

  // Above ground companions are well again after whatever the prince does, also without them.
  bool is_fit(const Value& partner) const {
    return after_["stamina"].is_null() && partner["current_hp"] == partner["max_hp"];
  }

  void add_partners() {
    for (const auto& [id, partner] : after_["party"]["recruited_partners"].members()) {
      // Whoever is no longer recruited gets no line, not even for leaving.
      if (!partner.flag("recruited")) continue;
      const Value earlier = before_["party"]["recruited_partners"][id];
      const int64_t change = partner.integer("current_hp") - earlier.integer("current_hp");
      // What the battle itself took, even if it has healed since. With 40 before, 25 after the
      // battle and 40 now, change is 0 and wound is -15, which leads to the last branch below.
      // Without a battle value the earlier health stands in and wound is 0.
      const int64_t wound = fought_[id].integer("current_hp", earlier.integer("current_hp")) -
                            earlier.integer("current_hp");
      if (!earlier.flag("recruited")) {
        add(PlayerText::text(kNewPartner) + name("units", id), "neutral");
      } else if (change != 0) {
        const Value sign = change > 0 ? "+" : "";
        // Being down outranks the other two. All three texts get the same name, sign and change,
        // so they can be swapped without touching the arguments.
        const char* const text = partner.flag("down_today")      ? kPartnerDown
                                 : change > 0 && is_fit(partner) ? kPartnerRested
                                                                 : kPartnerHealth;
        add(TextFormat::fill(PlayerText::text(text), {name("units", id), sign, change}),
            health_kind(change));
      } else if (wound < 0) {
        add(TextFormat::fill(PlayerText::text(kPartnerWellAgain), {name("units", id), wound}),
            health_kind(wound));
      }
    }
  }

  void add_hireling() {
    const Value hireling = after_["party"]["hireling"];
    if (!hireling.is_object()) return;
    const Value earlier = before_["party"]["hireling"];
    const int64_t change = hireling.integer("current_hp") - earlier.integer("current_hp");
    const std::string who = name("units", hireling.text("unit_id"));
    // Compares the instance and not the unit, so another hireling of the same unit counts as new.
    // This comes before the health, since change would otherwise set two different hirelings
    // against each other.
    if (earlier["instance_id"] != hireling["instance_id"]) {
      add(PlayerText::text(kNewHireling) + who, "neutral");
    } else if (change != 0) {
      const Value sign = change > 0 ? "+" : "";
      const char* const text = hireling.flag("down_today") ? kPartnerDown : kPartnerHealth;
      add(TextFormat::fill(PlayerText::text(text), {who, sign, change}), health_kind(change));
    }
  }

  const Value before_;
  const Value after_;
  const Value fought_;  // the partners as a battle has left them, however they are by now
  // Only a reference, so the content has to outlive the Writer; both callers use a Writer up
  // within one loop header.
  const ContentDB& content_;
  Value lines_ = Value::array();
};

}  // namespace

Value ReceiptLines::lines(const Value& receipt, const ContentDB& content) {
  Value texts = Value::array();
  // write() returns by value, so the loop holds the lines itself and does not depend on the
  // temporary Writer.
  for (const Value& line : Writer(receipt, content).write()) texts.push(line["text"]);
  return texts;
}

Value ReceiptLines::typed_lines(const Value& receipt, const ContentDB& content) {
  Value changed = Value::array();
  for (const Value& line : Writer(receipt, content).write()) {
    if (line.text("kind") != kUnchanged) changed.push(line);
  }
  return changed;
}

std::string ReceiptLines::gain(const std::string& category, const std::string& name,
                               const std::string& suffix) {
  // Only skills have a wording of their own; every other category, also the empty one, reads as a
  // new item, and the suffix is used only there.
  return category == "skills" ? PlayerText::text(kLearned) + "：" + name
                              : TextFormat::fill(PlayerText::text(kNewItem), {name, suffix});
}

std::string ReceiptLines::definition_name(const ContentDB& content, const std::string& category,
                                          const std::string& id) {
  if (category.empty()) {
    // The id is searched for a word, crystal before herb; an id with neither is a story item.
    if (id.find("crystal") != id.npos) return PlayerText::text(kCrystal);
    return PlayerText::text(id.find("herb") != id.npos ? kHerb : kStoryItem);
  }
  const std::string text_id = content.get_definition(category, id).text("text_id");
  // A definition without a text id still gets a readable name.
  return text_id.empty() ? PlayerText::text(kNameless) : content.get_text(text_id);
}

std::string ReceiptLines::event_fallback(const ContentDB& content, const std::string& event_id,
                                         const Value& option, bool success) {
  const std::string option_id = option.text("id");
  if (event_id == "event_ch1_ailin_d1") {
    // Staying out of it returns before success is looked at; only an intervention is told as
    // helped or hindered, with the same second sentence after either.
    if (option_id == "do_not_intervene") return PlayerText::text(kAilinLeftAlone);
    return PlayerText::text(success ? kAilinHelped : kAilinHindered) +
           PlayerText::text(kAilinRemembers);
  }
  if (event_id == "event_ch1_settlement_hungry_child") {
    return PlayerText::text(option_id == "give_gold" ? kChildFed : kChildLeftHungry);
  }
  // An option without a check cannot fail, so it reads as done whatever success says. Only a
  // checked one tells success from failure.
  const bool is_checked = option.text_or("check_type", "none") != "none";
  const char* const outcome = !is_checked ? kDone : success ? kSuccess : kFailure;
  return TextFormat::fill(PlayerText::text(kEventOutcome),
                          {content.get_text(option.text("text_id")), PlayerText::text(outcome)});
}
