/*
 * Draws the page on which a build is put together and shows at once what it amounts to. Each part
 * reads the draft, and its handlers write to the draft and redraw, so the resolved stats and the
 * lists below follow every change. Choices from the content go through a picker that hands back an
 * id. Levels of upgrades pass through set_upgrade, whether added, raised or lowered.
 */
#include "engine/control/box.h"
#include "services/descriptions/effect_names.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/battle_lab/lab_build_parts.h"
#include "ui_dev/battle_lab/lab_picker.h"
#include "ui_dev/battle_lab/lab_words.h"

namespace {

constexpr char kPrince[] = "text_code_ui_lab_build_page_df1dbc0b7249";
constexpr char kMode[] = "text_code_ui_lab_build_page_1123245d1bed";
constexpr char kFormal[] = "text_code_ui_lab_build_page_2b50859f9237";
constexpr char kFree[] = "text_code_ui_lab_build_page_ecc9b8ddca6b";
constexpr char kLevel[] = "text_code_ui_lab_build_page_337717173807";
constexpr char kDay[] = "text_code_ui_lab_build_page_1f808442e69d";
constexpr char kHealth[] = "text_code_ui_lab_build_page_796542cd5542";
constexpr char kStats[] = "text_code_ui_lab_build_page_46ddbc62fc49";
constexpr char kSound[] = "text_code_ui_lab_build_page_c0e1fcfa3343";

constexpr char kEquipment[] = "text_code_ui_lab_build_page_144a327039fe";
constexpr char kUpgrades[] = "text_code_ui_lab_build_page_853485c4f938";
constexpr char kAddUpgrade[] = "text_code_ui_lab_build_page_d6e37f61b961";
constexpr char kPassives[] = "text_code_ui_lab_build_page_5431b93cef0a";
constexpr char kPrepared[] = "text_code_ui_lab_build_page_744ad1e522c0";

void add_stats(const BattleLab& lab, LabPage& page) {
  // The draft is resolved at every drawing. If that fails, the error stands in place of the
  // numbers and the draft can still be edited.
  const Value resolved = lab.service.resolve(lab.draft);
  if (!resolved.flag("ok")) {
    page.add_text(resolved.text("error"), UiDesign::RED);
    return;
  }
  const Value stats = resolved["profile"]["final_stats"];
  // kStats is filled in this order, seven stats and then two bonuses, so a change here needs one
  // in that text.
  std::vector<Value> numbers;
  for (const char* name :
       {"might", "dexterity", "constitution", "willpower", "max_hp", "attack", "defense"}) {
    numbers.push_back(stats[name]);
  }
  for (const char* name : {"magic_damage_bonus_bp", "summon_damage_bonus_bp"}) {
    // Turns hundredths into whole units: 1250 becomes 12.5. Without the cast the division would
    // drop the fraction and give 12.
    numbers.push_back(static_cast<double>(stats.integer(name)) / 100);
  }
  page.add_text(filled_text(kStats, numbers));
  page.add_text(kSound, UiDesign::GREEN);
}

void add_basics(BattleLab& lab, LabPage& page) {
  // The inner handler captures the lab and the field by themselves, because it runs long after
  // this lambda and its references are gone.
  const auto add_number = [&](const char* label, int64_t least, int64_t most, const char* field) {
    page.add_number(label, least, most, lab.draft.integer(field),
                    [&lab, field](int64_t value) { lab.change(field, value); });
  };
  page.add_heading(kPrince);
  add_mode(lab, page);
  add_number(kLevel, 1, 99, "level");
  add_number(kDay, 1, 7, "day");
  add_number(kHealth, -1, 100000, "current_hp");
  // Leaving free mode only hides these fields; their values stay in the draft and are back when
  // the mode is.
  if (lab.draft.text("mode") == "free") {
    for (const std::string_view attribute : BattleLabService::ATTRIBUTES) {
      page.add_number(attribute_name(attribute), 0, 100000,
                      lab.draft["free_attributes"].integer(attribute),
                      [&lab, attribute](int64_t value) {
                        lab.draft.set("free_attributes", attribute, value);
                        lab.redraw();
                      });
    }
  }
  add_stats(lab, page);
}

void add_equipment(BattleLab& lab, LabPage& page) {
  page.add_heading(kEquipment);
  for (const std::string_view slot : BattleLabService::SLOTS) {
    const std::string id = lab.draft["equipment"].text(slot);
    const std::string label = PlayerText::resolve(EffectNames::find(EffectNames::SLOTS, slot));
    const auto choose = [&lab, slot](const std::string& chosen) {
      lab.draft.set("equipment", slot, chosen);
      lab.redraw();
    };
    page.add_content(id, label + "\n" + LabWords::name(lab.content, "equipment", id), [=, &lab] {
      // Offers only pieces made for this slot. The handler holds copies of label, slot and choose,
      // since it opens the picker after this loop has ended.
      LabPicker::open_with_nothing(
          lab, label, "equipment",
          [slot](const Value& piece) { return piece.text("equipment_slot") == slot; }, choose);
    });
    // An empty slot has nothing to describe.
    if (!id.empty()) {
      page.add_text(LabWords::description(lab.content, "equipment", id), UiDesign::MUTED);
    }
  }
}

// A level of zero or less removes the entry instead of storing it, so the upgrade leaves the list
// and choose_upgrade can offer it again.
void set_upgrade(BattleLab& lab, const std::string& id, int64_t level) {
  if (level > 0) {
    lab.draft.set("upgrade_levels", id, level);
  } else {
    lab.draft.erase("upgrade_levels", id);
  }
  lab.redraw();
}

void choose_upgrade(BattleLab& lab) {
  LabPicker::open(
      lab, kAddUpgrade, "upgrades",
      [&lab](const Value& upgrade) {
        // Upgrades retired from the pool are offered in free mode only. In either mode the upgrade
        // must be a "level_upgrade" that the draft doesn't have yet, since choosing it sets level
        // 1 and would reset a higher one.
        const bool is_offered =
            lab.draft.text("mode") == "free" || !upgrade.flag("retired_from_new_pool");
        return is_offered && upgrade.text("source_kind") == "level_upgrade" &&
               !lab.draft["upgrade_levels"].has(upgrade.text("id"));
      },
      [&lab](const std::string& id) { set_upgrade(lab, id, 1); });
}

void add_upgrades(BattleLab& lab, LabPage& page) {
  page.add_heading(kUpgrades);
  for (const auto& [id, value] : lab.draft["upgrade_levels"].members()) {
    const int64_t level = value.as_int();
    // A definition without "max_level" counts as having a single level, so it can't be raised.
    const int64_t most = lab.content.get_definition("upgrades", id).integer("max_level", 1);
    auto& row = page.add<Row>(12);
    // The handlers in this row keep their own copy of the id, as set_upgrade may erase the entry
    // it is read from. Pressing the name tells the description in the status line.
    LabPage::add_button(
        row, LabWords::name(lab.content, "upgrades", id) + " " + value.to_text(),
        [&lab, id = id] { lab.say(LabWords::description(lab.content, "upgrades", id)); });
    // With a maximum of 3, level 2 can still be raised; at level 3 the button is drawn disabled.
    LabPage::add_button(
        row, "＋", [&lab, id = id, level] { set_upgrade(lab, id, level + 1); }, level < most)
        .grow_width(0.2f);
    // Has no lower limit of its own: from level 1 it asks for 0, which removes the upgrade.
    LabPage::add_button(row, "－", [&lab, id = id, level] {
      set_upgrade(lab, id, level - 1);
    }).grow_width(0.2f);
  }
  page.add_button(kAddUpgrade, [&lab] { choose_upgrade(lab); });
}

}  // namespace

std::string attribute_name(std::string_view attribute) {
  return PlayerText::resolve(EffectNames::find(EffectNames::LABELS, attribute));
}

void add_mode(BattleLab& lab, LabPage& page) {
  // The comparison serves as the index, false for the first entry and true for the second, so a
  // mode other than "free" shows as formal.
  page.add_choice(kMode, {kFormal, kFree}, lab.draft.text("mode") == "free",
                  [&lab](int index) { lab.change("mode", index == 0 ? "formal" : "free"); });
}

void build_page(BattleLab& lab, LabPage& page) {
  add_basics(lab, page);
  add_equipment(lab, page);
  add_skills(lab, page);
  add_upgrades(lab, page);
  // Passives share the "upgrades" category with the levelled ones, and "source_kind" tells them
  // apart. They have no level, so a plain list of ids holds them.
  add_collection(
      lab, page, kPassives, "upgrades", "endpoint_passive_ids",
      [](const Value& upgrade) { return upgrade.text("source_kind") == "endpoint_passive"; });
  add_artifacts(lab, page);
  add_party(lab, page);
  add_training(lab, page);
  page.add_check(kPrepared, lab.draft.flag("first_pursuer_prepared"),
                 [&lab](bool on) { lab.change("first_pursuer_prepared", on); });
}
