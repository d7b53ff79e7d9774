/*
 * Lets the developer narrow down the artifacts by tier and tag and gather them in the draft. The
 * filter is kept in the lab's members, so it survives a redraw, and the test given to
 * add_collection reads it from there. add_collection itself knows nothing of artifacts: category,
 * field and test come from the caller, so it serves other lists of ids too.
 */
#include <utility>

#include "core/text_format.h"
#include "engine/control/box.h"
#include "services/builds/artifact_schema.h"
#include "services/text/filled_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/battle_lab/lab_build_parts.h"
#include "ui_dev/battle_lab/lab_picker.h"
#include "ui_dev/battle_lab/lab_words.h"

namespace {

constexpr char kArtifacts[] = "text_code_ui_lab_artifact_page_9abdb97aa9a2";
constexpr char kWhyArtifacts[] = "text_code_ui_lab_artifact_page_f2f6b4c6a651";
constexpr char kAllTiers[] = "text_code_ui_lab_artifact_page_5c55a67935af";
constexpr char kAdd[] = "text_code_ui_lab_artifact_page_b8b84b5dd5c1";
constexpr char kOwned[] = "%s: %s";

// The order counts: a choice in the tag list is turned back into a tag by its position here.
constexpr std::pair<std::string_view, const char*> kTags[] = {
    {"physical", "text_code_ui_lab_artifact_page_a454f17872a1"},
    {"magic", "text_code_ui_lab_artifact_page_d5fbecb120d3"},
    {"bleed", "text_code_ui_lab_artifact_page_c0eddc9be17e"},
    {"counter", "text_code_ui_lab_artifact_page_a61c524a55ad"},
    {"summon", "text_code_ui_lab_artifact_page_a0451b580add"},
    {"healing", "text_code_ui_lab_artifact_page_c81995fafdc2"},
    {"lifesteal", "text_code_ui_lab_artifact_page_0c8abadacd7f"},
    {"damage_share", "text_code_ui_lab_artifact_page_0b0da1938792"},
    {"cooldown", "text_code_ui_lab_artifact_page_6cac16b39789"},
    {"crit", "text_code_ui_lab_artifact_page_59d499d937ca"},
    {"low_hp", "text_code_ui_lab_artifact_page_f26d0ce3e178"},
    {"solo", "text_code_ui_lab_artifact_page_7b627e62975c"},
    {"party", "text_code_ui_lab_artifact_page_1053fbb75f9a"},
    {"kill", "text_code_ui_lab_artifact_page_52b8e44f1cfb"},
    {"survival", "text_code_ui_lab_artifact_page_cbd9667c3fa1"}};
// Stops the build if a tag is added to the schema and not here; it compares the numbers of tags,
// not their names.
static_assert(std::size(kTags) == ArtifactSchema::TAGS.size());

}  // namespace

void artifact_page(BattleLab& lab, LabPage& page) {
  page.add_heading(kArtifacts);
  page.add_text(kWhyArtifacts, UiDesign::MUTED);
  add_mode(lab, page);
  add_artifacts(lab, page);
}

void add_artifacts(BattleLab& lab, LabPage& page) {
  auto& tiers = page.add<Row>(12);
  // The empty tier means no filter. The others are compared in lower case and only shown in upper
  // case.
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
    // The size before the push is the position this name is about to get: "magic" finds the entry
    // for all tags and "physical" in place, so it is 2.
    if (tag == lab.artifact_tag) chosen = static_cast<int>(tags.size());
    tags.push_back(name);
  }
  page.add_choice("", tags, chosen, [&lab](int index) {
    // Entry 0 stands for all tags, so the rest are shifted by one: entry 2 is kTags[1], "magic".
    lab.artifact_tag = index == 0 ? "" : std::string(kTags[index - 1].first);
    lab.redraw();
  });
  // An empty filter lets everything through, and both must agree: tier "b" without a tag offers
  // every artifact of that tier.
  add_collection(lab, page, kArtifacts, "artifacts", "artifact_ids", [&lab](const Value& artifact) {
    return (lab.artifact_tier.empty() || artifact.text("acquisition_tier") == lab.artifact_tier) &&
           (lab.artifact_tag.empty() || artifact["mechanism_tags"].contains(lab.artifact_tag));
  });
}

// The handlers keep label, category and field as bare pointers and run after this has returned, so
// callers must pass strings that last, such as constants.
void add_collection(BattleLab& lab, LabPage& page, const char* label, const char* category,
                    const char* field, std::function<bool(const Value& definition)> fits) {
  const auto is_new = [&lab, field, fits = std::move(fits)](const Value& definition) {
    // What the draft already holds is not offered, which keeps an id from being added twice.
    return !lab.draft[field].contains(definition["id"]) && fits(definition);
  };
  const auto add = [&lab, field](const std::string& chosen) {
    lab.draft.push(field, chosen);
    lab.redraw();
  };
  page.add_button(filled_text(kAdd, {label}),
                  [=, &lab] { LabPicker::open(lab, label, category, is_new, add); });
  // Lists all that the draft holds, whatever the filter says. Pressing an entry takes it out; its
  // position is looked up at that moment, since earlier removals may have shifted it.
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
