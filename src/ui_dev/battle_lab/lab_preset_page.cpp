/*
 * Fills the page where the draft's seed is set and where presets are saved, loaded, exported and
 * reset. Its buttons work on the laboratory's draft and its map of presets, report through
 * lab.say, and ask for a redraw when the page itself has to change. A draft is resolved before it
 * is saved or kept as A, and a preset before it is taken up, so one with faults is turned down
 * with a message.
 */
#include <algorithm>

#include "engine/control/text_field.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "sim/rng/rng_service.h"
#include "ui_dev/battle_lab/battle_lab.h"
#include "ui_dev/battle_lab/lab_files.h"
#include "ui_dev/battle_lab/lab_words.h"

namespace {

constexpr ptrdiff_t kLongestName = 60;  // characters

constexpr char kSeed[] = "text_code_ui_lab_preset_page_5e20fc223736";
constexpr char kNewSeed[] = "text_code_ui_lab_preset_page_7c575d0b9ab9";
constexpr char kWhySeed[] = "text_code_ui_lab_preset_page_1942b843ae35";
constexpr char kPresets[] = "text_code_ui_lab_preset_page_f1de1e2621de";
constexpr char kNameHint[] = "text_code_ui_lab_preset_page_0a94b5c05d2d";
constexpr char kNewName[] = "text_code_ui_lab_preset_page_0d0f18fe0cff";
constexpr char kSave[] = "text_code_ui_lab_preset_page_87073ff9b28e";
constexpr char kSaved[] = "text_code_ui_lab_preset_page_c7fdf9cb3ba0";
constexpr char kNotSaved[] = "text_code_ui_lab_preset_page_14a588e581de";
constexpr char kBadName[] = "text_code_lab_battle_lab_e471a2d01cca";
constexpr char kSaveAsA[] = "text_code_ui_lab_preset_page_70701132e46c";
constexpr char kSavedAsA[] = "text_code_ui_lab_preset_page_a83640f08a54";
constexpr char kLoad[] = "text_code_ui_lab_preset_page_15b987ab0d40";
constexpr char kLoadOld[] = "text_code_ui_lab_preset_page_e5d5e87a3352";
constexpr char kLoaded[] = "text_code_ui_lab_preset_page_8489b5a20954";
constexpr char kUpdated[] = "text_code_ui_lab_preset_page_e5060542b6c2";
constexpr char kNotLoaded[] = "text_code_lab_battle_lab_b0093813b157";
constexpr char kExport[] = "text_code_ui_lab_preset_page_ff669b3f4ac8";
constexpr char kReset[] = "text_code_ui_lab_preset_page_7046761488ae";

// Removes spaces at both ends but no tabs or other blanks. For "  a b " begin is 2 and the last
// letter is at 4, so three characters are kept: "a b". Nothing but spaces gives "".
std::string trimmed(const std::string& text) {
  const size_t begin = text.find_first_not_of(' ');
  return begin == std::string::npos ? ""
                                    : text.substr(begin, text.find_last_not_of(' ') - begin + 1);
}

ptrdiff_t characters(const std::string& text) {
  // Counts UTF-8 characters by leaving out the bytes that continue one, whose top two bits are 10.
  // "é" is the bytes c3 a9, of which only the first counts.
  return std::ranges::count_if(text, [](char letter) { return (letter & 0xc0) != 0x80; });
}

// Whether the draft can fight; otherwise its faults are told.
bool is_sound(BattleLab& lab) {
  const Value resolved = lab.service.resolve(lab.draft);
  if (!resolved.flag("ok")) lab.say(resolved.text("error"));
  return resolved.flag("ok");
}

void save(BattleLab& lab, const std::string& wanted) {
  if (!is_sound(lab)) return;
  const std::string name = trimmed(wanted);
  // Measured after trimming, so spaces around a name don't use up its length. Sixty characters
  // still pass, 61 don't.
  if (name.empty() || characters(name) > kLongestName) {
    lab.say(kBadName);
    return;
  }
  // A preset already stored under this name is replaced without asking. If storing then fails, the
  // new one still stays in the laboratory's own list, and only the message differs.
  lab.presets.set(name, lab.draft);
  lab.say(LabFiles::store_presets(lab.presets) ? kSaved : kNotSaved);
  lab.redraw();
}

// Goes on with a preset. One of older content is updated first, but stays stored as it was.
void load(BattleLab& lab, const std::string& name, bool is_old) {
  const Value preset = lab.presets[name];
  // Either way the answer says whether the preset can be used, and until that is known the draft
  // is left alone.
  const Value answer = is_old ? lab.service.migrate_preset(preset) : lab.service.resolve(preset);
  if (!answer.flag("ok")) {
    lab.say(PlayerText::resolve(kNotLoaded) + PlayerText::resolve(answer.text("error")));
    return;
  }
  // Only an update answers with a preset. One of present content goes into the draft as it was
  // stored, not in its resolved form.
  lab.draft = is_old ? answer["preset"] : preset;
  lab.say(is_old ? PlayerText::resolve(kUpdated) : filled_text(kLoaded, {name}));
  lab.redraw();
}

void add_seed(BattleLab& lab, LabPage& page) {
  page.add_heading(kSeed);
  // Each change goes straight into the draft without a redraw, as the field already shows it. The
  // button below has to redraw to bring its new seed into the field.
  page.add<TextField>(lab.draft.text("seed"), UiDesign::META)
      .set_name("Seed")
      .on_change([&lab](const std::string& seed) { lab.draft.set("seed", seed); });
  page.add_button(kNewSeed, [&lab] {
    const std::string seed = RngService::generate_secure_run_seed();
    // If no seed could be generated, the draft keeps the one it has.
    if (!seed.empty()) lab.draft.set("seed", seed);
    lab.redraw();
  });
  page.add_text(kWhySeed, UiDesign::MUTED);
}

}  // namespace

void preset_page(BattleLab& lab, LabPage& page) {
  add_seed(lab, page);
  page.add_heading(kPresets);
  // Suggests a name numbered one above the count of presets: with two stored it gets a 3.
  auto& name = page.add<TextField>(filled_text(kNewName, {lab.presets.size() + 1}), UiDesign::META)
                   .set_hint(PlayerText::resolve(kNameHint))
                   .set_name("PresetName");
  // The field is held by reference and read at the press, so the name is the one in it at that
  // moment, not the suggestion.
  page.add_button(kSave, [&lab, &name] { save(lab, name.text()); });
  page.add_button(kSaveAsA, [&lab] {
    if (!is_sound(lab)) return;
    lab.saved_a = lab.draft;
    lab.say(kSavedAsA);
  });
  for (const auto& [stored, preset] : lab.presets.members()) {
    // Any mismatch in the metadata makes a preset old. This is settled once for both the caption
    // and the callback, so the button does what it says.
    const bool is_old = !lab.service.metadata_mismatches(preset).empty();
    // The name is copied into the callback, which is called long after the loop's reference is
    // gone.
    page.add_button(filled_text(is_old ? kLoadOld : kLoad, {stored}),
                    [&lab, stored = stored, is_old] { load(lab, stored, is_old); });
  }
  page.add_button(kExport, [&lab] {
    // Takes the presets from memory, so one that couldn't be stored is exported as well.
    lab.say(LabFiles::hand_out("battle-lab-presets.json", LabFiles::pretty(lab.presets),
                               "application/json"));
  });
  page.add_button(kReset, [&lab] {
    // Only the draft goes back to the default; the presets and the draft kept as A stay.
    lab.draft = lab.service.default_preset();
    lab.redraw();
  });
}
