#include <algorithm>
#include <utility>

#include "core/text_format.h"
#include "engine/control/grid.h"
#include "services/builds/artifact_schema.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/unit_snapshots.h"
#include "services/descriptions/effect_names.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/battle_lab/battle_lab.h"
#include "ui_dev/battle_lab/lab_picker.h"
#include "ui_dev/battle_lab/lab_words.h"
#include "ui_dev/inventory/ui_draft.h"
#include "ui_dev/inventory/ui_drag_board.h"

namespace {

constexpr size_t kSkillSlots = 3;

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
constexpr char kSkills[] = "text_code_ui_lab_build_page_99aea2f9131a";
constexpr char kSkillSlot[] = "text_code_ui_lab_build_page_66dd4baed435";
constexpr char kTakeOut[] = "text_code_ui_lab_build_page_2bed1c4663c1";
constexpr char kLearn[] = "text_code_ui_lab_build_page_87420622f574";
constexpr char kForget[] = "text_code_ui_lab_build_page_bffdc08b87f7";
constexpr char kUpgrades[] = "text_code_ui_lab_build_page_853485c4f938";
constexpr char kAddUpgrade[] = "text_code_ui_lab_build_page_d6e37f61b961";
constexpr char kPassives[] = "text_code_ui_lab_build_page_5431b93cef0a";

constexpr char kArtifacts[] = "text_code_ui_lab_build_page_9abdb97aa9a2";
constexpr char kWhyArtifacts[] = "text_code_ui_lab_build_page_f2f6b4c6a651";
constexpr char kAllTiers[] = "text_code_ui_lab_build_page_5c55a67935af";
constexpr char kAdd[] = "text_code_ui_lab_build_page_b8b84b5dd5c1";
constexpr char kOwned[] = "%s: %s";

constexpr char kParty[] = "text_code_ui_lab_build_page_1053fbb75f9a";
constexpr char kPartner[] = "text_code_ui_lab_build_page_6e6d92881c78";
constexpr char kEnhanced[] = "text_code_ui_lab_build_page_b3191ba1c0f9";
constexpr char kHireling[] = "text_code_ui_lab_build_page_437e82c3f926";
constexpr char kFormation[] = "text_code_ui_lab_build_page_b86ccb686ade";

constexpr char kTraining[] = "text_code_ui_lab_build_page_a29c0de14076";
constexpr char kNoTraining[] = "text_code_ui_lab_build_page_f5cc40a6ca07";
constexpr char kTrainingDay[] = "text_code_ui_lab_build_page_bd62a4c98de6";
constexpr char kNoneThatDay[] = "text_code_ui_lab_build_page_0fdc59b62743";
constexpr char kPrepared[] = "text_code_ui_lab_build_page_744ad1e522c0";

constexpr std::pair<std::string_view, const char*> kTags[] = {
    {"physical", "text_code_ui_lab_build_page_a454f17872a1"},
    {"magic", "text_code_ui_lab_build_page_d5fbecb120d3"},
    {"bleed", "text_code_ui_lab_build_page_c0eddc9be17e"},
    {"counter", "text_code_ui_lab_build_page_a61c524a55ad"},
    {"summon", "text_code_ui_lab_build_page_a0451b580add"},
    {"healing", "text_code_ui_lab_build_page_c81995fafdc2"},
    {"lifesteal", "text_code_ui_lab_build_page_0c8abadacd7f"},
    {"damage_share", "text_code_ui_lab_build_page_0b0da1938792"},
    {"cooldown", "text_code_ui_lab_build_page_6cac16b39789"},
    {"crit", "text_code_ui_lab_build_page_59d499d937ca"},
    {"low_hp", "text_code_ui_lab_build_page_f26d0ce3e178"},
    {"solo", "text_code_ui_lab_build_page_7b627e62975c"},
    {"party", "text_code_ui_lab_build_page_1053fbb75f9a"},
    {"kill", "text_code_ui_lab_build_page_52b8e44f1cfb"},
    {"survival", "text_code_ui_lab_build_page_cbd9667c3fa1"}};
static_assert(std::size(kTags) == ArtifactSchema::TAGS.size());

std::string attribute_name(std::string_view attribute) {
  return PlayerText::resolve(EffectNames::find(EffectNames::LABELS, attribute));
}

// Changes a field of the draft, and shows what that means.
void change(BattleLab& lab, const char* field, const Value& value) {
  lab.draft.set(field, value);
  lab.redraw();
}

void add_mode(BattleLab& lab, LabPage& page) {
  page.add_choice(kMode, {kFormal, kFree}, lab.draft.text("mode") == "free",
                  [&lab](int index) { change(lab, "mode", index == 0 ? "formal" : "free"); });
}

void add_stats(const BattleLab& lab, LabPage& page) {
  const Value resolved = lab.service.resolve(lab.draft);
  if (!resolved.flag("ok")) {
    page.add_text(resolved.text("error"), UiDesign::RED);
    return;
  }
  const Value stats = resolved["profile"]["final_stats"];
  std::vector<Value> numbers;
  for (const char* name :
       {"might", "dexterity", "constitution", "willpower", "max_hp", "attack", "defense"}) {
    numbers.push_back(stats[name]);
  }
  for (const char* name : {"magic_damage_bonus_bp", "summon_damage_bonus_bp"}) {
    numbers.push_back(static_cast<double>(stats.integer(name)) / 100);
  }
  page.add_text(filled_text(kStats, numbers));
  page.add_text(kSound, UiDesign::GREEN);
}

void add_basics(BattleLab& lab, LabPage& page) {
  const auto add_number = [&](const char* label, int64_t least, int64_t most, const char* field) {
    page.add_number(label, least, most, lab.draft.integer(field),
                    [&lab, field](int64_t value) { change(lab, field, value); });
  };
  page.add_heading(kPrince);
  add_mode(lab, page);
  add_number(kLevel, 1, 99, "level");
  add_number(kDay, 1, 7, "day");
  add_number(kHealth, -1, 100000, "current_hp");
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
    page.add_content(
        id, label + "\n" + LabWords::name(lab.content, "equipment", id), [&lab, slot, label] {
          LabPicker::open(
              lab,
              {.title = label,
               .category = "equipment",
               .fits = [slot](const Value& piece) { return piece.text("equipment_slot") == slot; },
               .choose =
                   [&lab, slot](const std::string& chosen) {
                     lab.draft.set("equipment", slot, chosen);
                     lab.redraw();
                   },
               .allows_nothing = true});
        });
    if (!id.empty()) {
      page.add_text(LabWords::description(lab.content, "equipment", id), UiDesign::MUTED);
    }
  }
}

// Shows one of the skills that the prince uses, and what can be done with it.
void add_skill_slot(BattleLab& lab, LabPage& page, size_t slot) {
  const Value equipped = lab.draft["equipped_skill_ids"];
  const std::string id = equipped[slot].as_text();
  const std::string caption =
      filled_text(kSkillSlot, {slot + 1, LabWords::name(lab.content, "skills", id)});
  auto& row = page.add<Row>(12);
  LabPage::add_button(row, caption, [&lab, slot, caption] {
    LabPicker::open(lab, {.title = caption,
                          .category = "skills",
                          .fits =
                              [&lab](const Value& skill) {
                                return lab.draft["learned_skill_ids"].contains(skill["id"]);
                              },
                          .choose =
                              [&lab, slot](const std::string& chosen) {
                                change(lab, "equipped_skill_ids",
                                       UiDraft::place_skill(lab.draft["equipped_skill_ids"],
                                                            lab.draft["learned_skill_ids"], chosen,
                                                            static_cast<int64_t>(slot)));
                              }});
  });
  if (slot >= equipped.size()) return;
  LabPage::add_button(
      row, "↑",
      [&lab, equipped, slot] {
        Value skills = equipped;
        skills.set(slot, equipped[slot - 1]);
        skills.set(slot - 1, equipped[slot]);
        change(lab, "equipped_skill_ids", skills);
      },
      slot > 0)
      .grow_width(0.2f);
  LabPage::add_button(row, kTakeOut, [&lab, equipped, slot] {
    Value skills = equipped;
    skills.erase(slot);
    change(lab, "equipped_skill_ids", skills);
  }).grow_width(0.4f);
}

void forget_skill(BattleLab& lab, const Value& id) {
  for (const char* list : {"learned_skill_ids", "equipped_skill_ids"}) {
    const int64_t place = lab.draft[list].index_of(id);
    if (place >= 0) lab.draft.erase(list, place);
  }
  lab.redraw();
}

void add_skills(BattleLab& lab, LabPage& page) {
  page.add_heading(kSkills);
  for (size_t slot = 0; slot < kSkillSlots; ++slot) add_skill_slot(lab, page, slot);
  page.add_button(kLearn, [&lab] {
    LabPicker::open(lab, {.title = kLearn,
                          .category = "skills",
                          .fits =
                              [&lab](const Value& skill) {
                                return skill.text("source_kind") == "learnable_skill" &&
                                       !lab.draft["learned_skill_ids"].contains(skill["id"]);
                              },
                          .choose =
                              [&lab](const std::string& chosen) {
                                lab.draft.push("learned_skill_ids", chosen);
                                lab.redraw();
                              }});
  });
  for (const Value& id : lab.draft["learned_skill_ids"]) {
    const std::string name = LabWords::name(lab.content, "skills", id.as_text());
    page.add_button(filled_text(kForget, {name}), [&lab, id] { forget_skill(lab, id); });
  }
}

void set_upgrade(BattleLab& lab, const std::string& id, int64_t level) {
  if (level > 0) {
    lab.draft.set("upgrade_levels", id, level);
  } else {
    lab.draft.erase("upgrade_levels", id);
  }
  lab.redraw();
}

void add_upgrades(BattleLab& lab, LabPage& page) {
  page.add_heading(kUpgrades);
  for (const auto& [id, value] : lab.draft["upgrade_levels"].members()) {
    const int64_t level = value.as_int();
    const int64_t most = lab.content.get_definition("upgrades", id).integer("max_level", 1);
    auto& row = page.add<Row>(12);
    LabPage::add_button(
        row, LabWords::name(lab.content, "upgrades", id) + " " + value.to_text(),
        [&lab, id = id] { lab.say(LabWords::description(lab.content, "upgrades", id)); });
    LabPage::add_button(
        row, "＋", [&lab, id = id, level] { set_upgrade(lab, id, level + 1); }, level < most)
        .grow_width(0.2f);
    LabPage::add_button(row, "－", [&lab, id = id, level] {
      set_upgrade(lab, id, level - 1);
    }).grow_width(0.2f);
  }
  page.add_button(kAddUpgrade, [&lab] {
    LabPicker::open(lab, {.title = kAddUpgrade,
                          .category = "upgrades",
                          .fits =
                              [&lab](const Value& upgrade) {
                                return upgrade.text("source_kind") == "level_upgrade" &&
                                       !lab.draft["upgrade_levels"].has(upgrade.text("id")) &&
                                       (lab.draft.text("mode") == "free" ||
                                        !upgrade.flag("retired_from_new_pool"));
                              },
                          .choose = [&lab](const std::string& id) { set_upgrade(lab, id, 1); }});
  });
}

// A list in the draft, to which whatever fits can be added once.
void add_collection(BattleLab& lab, LabPage& page, const char* label, const char* category,
                    const char* field, std::function<bool(const Value& definition)> fits) {
  page.add_button(filled_text(kAdd, {label}), [&lab, label, category, field, fits] {
    LabPicker::open(lab, {.title = label,
                          .category = category,
                          .fits =
                              [&lab, field, fits](const Value& definition) {
                                return !lab.draft[field].contains(definition["id"]) &&
                                       fits(definition);
                              },
                          .choose =
                              [&lab, field](const std::string& chosen) {
                                lab.draft.push(field, chosen);
                                lab.redraw();
                              }});
  });
  for (const Value& entry : lab.draft[field]) {
    const std::string id = entry.as_text();
    page.add_content(id, filled_text(kOwned, {label, LabWords::name(lab.content, category, id)}),
                     [&lab, field, entry] {
                       lab.draft.erase(field, lab.draft[field].index_of(entry));
                       lab.redraw();
                     });
    page.add_text(LabWords::description(lab.content, category, id), UiDesign::MUTED);
  }
}

void add_companion(BattleLab& lab, LabPage& page, const char* label, const char* tag,
                   const char* field) {
  const std::string id = lab.draft.text(field);
  const std::string caption = filled_text(label, {LabWords::name(lab.content, "units", id)});
  page.add_content(id, caption, [&lab, caption, tag, field] {
    LabPicker::open(lab, {.title = caption,
                          .category = "units",
                          .fits = [tag](const Value& unit) { return unit["tags"].contains(tag); },
                          .choose =
                              [&lab, field](const std::string& chosen) {
                                if (std::string_view(field) == "partner_id") {
                                  lab.draft.set("partner_enhanced", false);
                                }
                                change(lab, field, chosen);
                              },
                          .allows_nothing = true});
  });
}

// Shows who stands where. Two who were put onto one cell stay there until one of them goes.
void add_formation(BattleLab& lab, LabPage& page) {
  page.add_text(kFormation, UiDesign::MUTED);
  auto& board = page.add<UiDragBoard>();
  auto& cells = board.add<Grid>(3, Vec2{12, 12});
  for (const char* row : {"front", "middle", "back"}) {
    for (const char* column : {"left", "center", "right"}) {
      const Value cell = Object{{"row", row}, {"column", column}};
      std::string occupant;
      for (const std::string& id : {std::string(UnitSnapshots::PRINCE_ID),
                                    lab.draft.text("partner_id"), lab.draft.text("hireling_id")}) {
        if (occupant.empty() && !id.empty() && lab.draft["formation"][id] == cell) occupant = id;
      }
      board.add_tile(cells, LabWords::name(lab.content, "units", occupant),
                     LabWords::position(cell),
                     occupant.empty() ? Object{} : Object{{"id", occupant}, {"kind", "formation"}},
                     Object{{"kind", "formation"}, {"row", row}, {"column", column}}, 170);
    }
  }
  board.placed.connect([&lab](const Value& unit, const Value& cell) {
    lab.draft.set("formation", unit.text("id"),
                  Object{{"row", cell["row"]}, {"column", cell["column"]}});
    lab.redraw();
  });
}

void add_party(BattleLab& lab, LabPage& page) {
  page.add_heading(kParty);
  add_companion(lab, page, kPartner, "partner", "partner_id");
  page.add_check(kEnhanced, lab.draft.flag("partner_enhanced"),
                 [&lab](bool on) { change(lab, "partner_enhanced", on); });
  add_companion(lab, page, kHireling, "hireling", "hireling_id");
  add_formation(lab, page);
}

void train(BattleLab& lab, int64_t day, int choice) {
  Value training = Value::array();
  for (const Value& entry : lab.draft["training"]) {
    if (entry.integer("day") != day) training.push(entry);
  }
  if (choice > 0) {
    const std::string_view attribute = BattleLabService::ATTRIBUTES.begin()[choice - 1];
    training.push(Object{{"day", day}, {"attribute", attribute}});
  }
  change(lab, "training", training);
}

void add_training(BattleLab& lab, LabPage& page) {
  page.add_heading(kTraining);
  if (lab.content.get_definition("services", "service_ch1_base_train_might").empty()) {
    page.add_text(kNoTraining, UiDesign::MUTED);
    return;
  }
  std::vector<std::string> options = {kNoneThatDay};
  for (const std::string_view attribute : BattleLabService::ATTRIBUTES) {
    options.push_back(attribute_name(attribute));
  }
  for (int64_t day = 1; day <= lab.draft.integer("day"); ++day) {
    int chosen = 0;
    for (const Value& entry : lab.draft["training"]) {
      if (entry.integer("day") != day) continue;
      const auto& names = BattleLabService::ATTRIBUTES;
      const auto place = std::ranges::find(names, std::string_view(entry.text("attribute")));
      chosen = place == names.end() ? 0 : static_cast<int>(place - names.begin()) + 1;
    }
    page.add_choice(filled_text(kTrainingDay, {day}), options, chosen,
                    [&lab, day](int choice) { train(lab, day, choice); });
  }
}

}  // namespace

void build_page(BattleLab& lab, LabPage& page) {
  add_basics(lab, page);
  add_equipment(lab, page);
  add_skills(lab, page);
  add_upgrades(lab, page);
  add_collection(
      lab, page, kPassives, "upgrades", "endpoint_passive_ids",
      [](const Value& upgrade) { return upgrade.text("source_kind") == "endpoint_passive"; });
  add_artifacts(lab, page);
  add_party(lab, page);
  add_training(lab, page);
  page.add_check(kPrepared, lab.draft.flag("first_pursuer_prepared"),
                 [&lab](bool on) { change(lab, "first_pursuer_prepared", on); });
}

void artifact_page(BattleLab& lab, LabPage& page) {
  page.add_heading(kArtifacts);
  page.add_text(kWhyArtifacts, UiDesign::MUTED);
  add_mode(lab, page);
  add_artifacts(lab, page);
}

void add_artifacts(BattleLab& lab, LabPage& page) {
  auto& tiers = page.add<Row>(12);
  for (const std::string tier : {"", "c", "b", "a", "s"}) {
    auto& button = LabPage::add_button(
        tiers, tier.empty() ? kAllTiers : TextFormat::uppercase(tier), [&lab, tier] {
          lab.artifact_tier = tier;
          lab.redraw();
        });
    Phase8Art::decorate_button(button, tier == lab.artifact_tier);
  }
  std::vector<std::string> tags = {kAllTiers};
  int chosen = 0;
  for (const auto& [tag, name] : kTags) {
    if (tag == lab.artifact_tag) chosen = static_cast<int>(tags.size());
    tags.push_back(name);
  }
  page.add_choice("", tags, chosen, [&lab](int index) {
    lab.artifact_tag = index == 0 ? "" : std::string(kTags[index - 1].first);
    lab.redraw();
  });
  add_collection(lab, page, kArtifacts, "artifacts", "artifact_ids", [&lab](const Value& artifact) {
    return (lab.artifact_tier.empty() || artifact.text("acquisition_tier") == lab.artifact_tier) &&
           (lab.artifact_tag.empty() || artifact["mechanism_tags"].contains(lab.artifact_tag));
  });
}
