// The skills of a build: the three that the prince uses, in their order, and all that he knows.

#include "engine/control/box.h"
#include "services/text/filled_text.h"
#include "ui_dev/battle_lab/lab_build_parts.h"
#include "ui_dev/battle_lab/lab_picker.h"
#include "ui_dev/battle_lab/lab_words.h"
#include "ui_dev/inventory/ui_draft.h"

namespace {

// The page shows this many slots even if fewer skills are in use.
constexpr size_t kSkillSlots = 3;

constexpr char kSkills[] = "text_code_ui_lab_skills_99aea2f9131a";
constexpr char kSkillSlot[] = "text_code_ui_lab_skills_66dd4baed435";
constexpr char kTakeOut[] = "text_code_ui_lab_skills_2bed1c4663c1";
constexpr char kLearn[] = "text_code_ui_lab_skills_87420622f574";
constexpr char kForget[] = "text_code_ui_lab_skills_bffdc08b87f7";

// Offers only learned skills. The slot goes along to the handler, and the list that
// UiDraft::place_skill returns replaces the old one as a whole.
void choose_skill(BattleLab& lab, const std::string& title, size_t slot) {
  LabPicker::open(
      lab, title, "skills",
      [&lab](const Value& skill) { return lab.draft["learned_skill_ids"].contains(skill["id"]); },
      [&lab, slot](const std::string& chosen) {
        lab.change("equipped_skill_ids", UiDraft::place_skill(lab.draft["equipped_skill_ids"],
                                                              lab.draft["learned_skill_ids"],
                                                              chosen, static_cast<int64_t>(slot)));
      });
}

void learn_skill(BattleLab& lab) {
  LabPicker::open(
      lab, kLearn, "skills",
      [&lab](const Value& skill) {
        // Leaving out what is already learned keeps the picker from adding a skill twice.
        return skill.text("source_kind") == "learnable_skill" &&
               !lab.draft["learned_skill_ids"].contains(skill["id"]);
      },
      [&lab](const std::string& chosen) {
        // This writes into the draft directly instead of through `lab.change`, hence the redraw
        // after it.
        lab.draft.push("learned_skill_ids", chosen);
        lab.redraw();
      });
}

// Takes the skill out of both lists, so that none stays in use after it is forgotten. With a, b, c
// learned and c, a in use, forgetting a leaves b, c and c.
void forget_skill(BattleLab& lab, const Value& id) {
  for (const char* list : {"learned_skill_ids", "equipped_skill_ids"}) {
    const int64_t place = lab.draft[list].index_of(id);
    // A negative place means that the list lacks the skill, as when it was learned but is not in
    // use.
    if (place >= 0) lab.draft.erase(list, place);
  }
  lab.redraw();
}

// Shows one of the skills that the prince uses, and what can be done with it.
void add_skill_slot(BattleLab& lab, LabPage& page, size_t slot) {
  const Value equipped = lab.draft["equipped_skill_ids"];
  const std::string id = equipped[slot].as_text();
  const std::string caption =
      filled_text(kSkillSlot, {slot + 1, LabWords::name(lab.content, "skills", id)});
  auto& row = page.add<Row>(12);
  LabPage::add_button(row, caption, [&lab, slot, caption] { choose_skill(lab, caption, slot); });
  // A slot past the end of the list can only be filled; moving and taking out need a skill in it.
  if (slot >= equipped.size()) return;
  LabPage::add_button(
      row, "↑",
      [&lab, equipped, slot] {
        // Swaps with the slot before: a, b, c at slot 1 becomes b, a, c. Both values are read from
        // `equipped`, so neither write spoils the other. At slot 0 the index `slot - 1` would wrap
        // round, hence the condition `slot > 0` given with this button.
        Value skills = equipped;
        skills.set(slot, equipped[slot - 1]);
        skills.set(slot - 1, equipped[slot]);
        lab.change("equipped_skill_ids", skills);
      },
      slot > 0)
      .grow_width(0.2f);
  // Later skills move up by one: a, b, c without slot 1 becomes a, c. The skill stays learned.
  LabPage::add_button(row, kTakeOut, [&lab, equipped, slot] {
    Value skills = equipped;
    skills.erase(slot);
    lab.change("equipped_skill_ids", skills);
  }).grow_width(0.4f);
}

}  // namespace

void add_skills(BattleLab& lab, LabPage& page) {
  page.add_heading(kSkills);
  for (size_t slot = 0; slot < kSkillSlots; ++slot) add_skill_slot(lab, page, slot);
  page.add_button(kLearn, [&lab] { learn_skill(lab); });
  for (const Value& id : lab.draft["learned_skill_ids"]) {
    const std::string name = LabWords::name(lab.content, "skills", id.as_text());
    // The handler keeps its own copy of the id, because the loop's reference is gone by the time
    // of the press.
    page.add_button(filled_text(kForget, {name}), [&lab, id] { forget_skill(lab, id); });
  }
}
