/*
 * Loads the content, builds the laboratory's frame once and then draws one of its pages into it.
 * The public members are the state: pages change them and call redraw, which clears the tabs and
 * the page and builds both again. begin_run and end_run enclose a series of fights, and
 * show_playback lays the last recorded fight over the screen.
 */
#include "ui_dev/battle_lab/battle_lab.h"

#include <utility>

#include "core/loop.h"
#include "engine/control/stage.h"
#include "services/content_checks/content_loader.h"
#include "services/content_checks/source_lines.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/battle_lab/lab_files.h"
#include "ui_dev/battle_lab/lab_playback_view.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_ornament.h"

namespace {

constexpr char kTitle[] = "text_code_ui_battle_lab_6c728ee7557a";
constexpr char kSubtitle[] = "text_code_ui_battle_lab_2926b0fd70c2";
constexpr char kReady[] = "text_code_ui_battle_lab_86439fafb606";
constexpr char kNoContent[] = "text_code_lab_battle_lab_d982a559f550";

struct Page {
  const char* caption;
  void (*build)(BattleLab& lab, LabPage& page);
};
constexpr Page kPages[] = {{"text_code_ui_battle_lab_a642a31e1182", battle_page},
                           {"text_code_ui_battle_lab_5f2ac6548b6c", build_page},
                           {"text_code_ui_battle_lab_9abdb97aa9a2", artifact_page},
                           {"text_code_ui_battle_lab_f1de1e2621de", preset_page},
                           {"text_code_ui_battle_lab_bb7ef73495dd", result_page}};
// The index of result_page in kPages, counted from zero; it has to follow if the pages are
// reordered.
constexpr size_t kResults = 4;

}  // namespace

void BattleLab::ready() {
  set_theme(UiDesign::make_theme());
  add<UiOrnament>("paper").cover();
  const Value loaded = ContentLoader::load_from_root(content);
  // After a failed load build_shell is never reached and tabs_, status_ and scroll_ stay null, so
  // redraw, say and open_page need a successful load.
  if (!loaded.flag("ok")) {
    add(UiDesign::margins(UiDesign::MARGIN))
        .cover()
        .add(UiDesign::text(PlayerText::resolve(kNoContent) + "\n" +
                            SourceLines::tell(loaded["errors"])));
    return;
  }
  // The pages read these members, so they are filled before the first redraw.
  draft = service.default_preset();
  encounter = service.encounters(area, floor_index)[0].as_object();
  presets = LabFiles::load_presets();
  build_shell();
  redraw();
}

void BattleLab::build_shell() {
  auto& column = add(UiDesign::margins(UiDesign::MARGIN)).cover().add<Column>(18);
  column.add(UiDesign::section_heading(kTitle));
  column.add(UiDesign::text(kSubtitle, UiDesign::META, UiDesign::MUTED));
  tabs_ = &column.add<Row>(12);
  status_ = &column.add(UiDesign::text(kReady, UiDesign::META, UiDesign::GOLD));
  status_->set_name("Status");
  scroll_ = &column.add<ScrollArea>().grow_height();
  UiDesign::configure_scroll(*scroll_);
}

// Notes whether anything is held down. The press that ends the writing of a number is meant for
// what lies beneath it, which therefore stays until it was released.
bool BattleLab::input(const InputEvent& event) {
  if (event.kind == InputEvent::Kind::kMouseButton) is_pressed_ = event.pressed;
  return false;
}

// A list that was opened by that press stays too; it has the focus.
bool BattleLab::is_in_use() const {
  const Control* const focus = stage()->focused();
  return is_pressed_ || (focus && !focus->is_below(this));
}

void BattleLab::redraw() {
  // While something is in use, drawing is put off from frame to frame. The members have changed
  // already, but a caller can't count on new controls when this returns.
  if (is_in_use()) {
    later_ = loop().at_next_frame([this] { redraw(); });
    return;
  }
  tabs_->clear();
  for (size_t i = 0; i < std::size(kPages); ++i) {
    auto& tab = LabPage::add_button(*tabs_, kPages[i].caption, [this, i] {
      // Tabs do nothing during a run, so the page it was begun from stays until end_run opens the
      // results.
      if (!running) open_page(i);
    });
    Phase8Art::decorate_button(tab, i == page_);
  }
  // Clearing takes the old page away, so the offset is read before and set again once the new page
  // is built.
  const float offset = scroll_->offset();
  scroll_->clear();
  kPages[page_].build(*this, scroll_->add<LabPage>());
  scroll_->set_offset(offset);
}

void BattleLab::change(const char* field, const Value& value) {
  draft.set(field, value);
  redraw();
}

void BattleLab::open_page(size_t page) {
  page_ = page;
  redraw();
  // A new page starts at its top. If the redraw was put off, the old page is moved to the top and
  // the later redraw carries that offset over.
  scroll_->set_offset(0);
}

void BattleLab::say(const std::string& text) {
  status_->set_text(PlayerText::resolve(text));
}

void BattleLab::reset_encounter() {
  encounter = service.encounters(area, floor_index)[0].as_object();
  redraw();
}

// Forgets what was fought before.
void BattleLab::begin_run(LabRun run) {
  running = true;
  // A cancellation left from an earlier run would end the new one before its first fight.
  cancelled = false;
  last_run = std::move(run);
  redraw();
}

void BattleLab::end_run() {
  running = false;
  // Stored before the results are drawn, so that they see the run in its final state.
  last_run.cancelled = cancelled;
  open_page(kResults);
}

void BattleLab::show_playback() {
  if (last_record.empty()) return;
  auto view = std::make_unique<LabPlaybackView>(content);
  const Value opened = view->open(last_record);
  // The view joins the screen only if it could open the record; otherwise it is dropped here and
  // its error goes to the status line.
  if (opened.flag("ok")) {
    add(std::move(view)).cover();
  } else {
    say(opened.text("error"));
  }
}
