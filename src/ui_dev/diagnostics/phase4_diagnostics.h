#pragma once

#include <string>

#include "core/task.h"
#include "engine/control/area.h"
#include "engine/control/box.h"
#include "engine/control/panel.h"
#include "services/commands/chapter1_service.h"
#include "services/saves/save_service.h"
#include "ui_dev/diagnostics/diagnostic_look.h"

// Plays the first chapter's world in plain text, on a run of its own, and shows whatever a tester
// could want to know of it. One command runs at a time; a press in the meantime is dropped.
class Phase4Diagnostics : public Chained<Phase4Diagnostics, Panel> {
 public:
  static constexpr const char* DIAGNOSTIC_SEED = "4a617020-74696d65-6576656e-74730004";
  static constexpr const char* STORAGE_ROOT = "phase4_diagnostics";

  Phase4Diagnostics() : Chained(Style::flat(DiagnosticLook::GROUND)) { cover(); }

 protected:
  void ready() override;

 private:
  Task<> open();
  // Has the service do something, and tells how it went. The label names the action.
  void send(const std::string& label, Task<Value> command);
  Task<> run_command(std::string label, Task<Value> command);
  Task<> preview_move(std::string map_id);
  void confirm_move();
  void reset();
  Task<Value> reset_run();
  void use_service(const std::string& service_id);
  static std::string next_partner(const Value& party);
  // Takes a fresh look at the run and draws it.
  Task<> refresh();
  Task<Value> look();

  void show_page();
  void add_overview(Column& page);
  void add_map(Column& page);
  void add_place(Control& canvas, const Value& place);
  void add_state(Column& page);
  void add_controls(Column& page);
  void show_error();

  void draw_popup();
  void add_event(Column& popup);
  void add_option(Control& grid, const Value& option);
  void add_move(Column& popup);
  void add_location(Column& popup);
  void add_service(Control& grid, const Value& service);
  void add_letters(Column& popup);

  // What an id of the world is called; the id itself where it has no name.
  std::string name_of(const std::string& id) const;

  ContentDB content_;
  SaveService saves_{STORAGE_ROOT};
  Chapter1Service world_{&saves_, &content_};

  Value snapshot_ = Object{};  // as it was drawn last
  Value move_ = Object{};      // that waits for a yes
  bool shows_letters_ = false;
  bool busy_ = false;
  std::string status_;
  Column* page_ = nullptr;
  Area* popups_ = nullptr;
};
