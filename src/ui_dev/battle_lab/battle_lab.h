#pragma once

#include <cstdint>
#include <string>

#include "core/booking.h"
#include "core/task.h"
#include "engine/control/label.h"
#include "engine/control/scroll_area.h"
#include "lab/battle_lab_service.h"
#include "lab/lab_run.h"
#include "ui_dev/battle_lab/lab_page.h"

// The battle laboratory's screen: a developer puts a build together, has it fight as often as he
// likes, and looks at what came of it. No run and no profile is ever touched.
//
// Its pages are the functions below. They read and change the public members, and have everything
// drawn anew after a change.
class BattleLab : public Chained<BattleLab> {
 public:
  static constexpr size_t MOST_QUEUED = 5;

  BattleLab() { cover(); }

  ContentDB content;
  const BattleLabService service{content};

  Value draft = Object{};    // the preset that is being edited, and fights
  Value presets = Object{};  // those that are kept, by name
  Value saved_a = Object{};  // the preset that the draft is compared with

  std::string area = "dungeon_ch1_goblin_camp";
  int64_t floor_index = 1;
  Value encounter = Object{};
  Value queue = Value::array();  // of encounters, for battles in a row

  std::string artifact_tier;  // what the list of artifacts is filtered by
  std::string artifact_tag;

  LabRun last_run;
  Value last_record = Object{};  // the last battle that was fought to its end
  bool running = false;
  bool cancelled = false;

  // Draws the page anew, where it was scrolled to, once nobody is pressing anything on it.
  void redraw();
  // Changes a field of the draft, and shows what that means.
  void change(const char* field, const Value& value);
  // Tells something in the line above the page.
  void say(const std::string& text);
  // Takes the first battle of the chosen area and floor.
  void reset_encounter();

  Task<> fight_once();
  Task<> fight_often(int64_t count, bool compares);
  Task<> fight_in_a_row();
  void show_playback();

 protected:
  void ready() override;
  bool input(const InputEvent& event) override;

 private:
  bool is_in_use() const;
  void build_shell();
  void open_page(size_t page);
  void begin_run(LabRun run);
  void end_run();

  size_t page_ = 0;
  bool is_pressed_ = false;
  Booking later_;
  Row* tabs_ = nullptr;
  Label* status_ = nullptr;
  ScrollArea* scroll_ = nullptr;
};

// Where the fight is, against whom, and how often.
void battle_page(BattleLab& lab, LabPage& page);
// What the prince is worth, wears and has learned, and who comes along.
void build_page(BattleLab& lab, LabPage& page);
void artifact_page(BattleLab& lab, LabPage& page);
void preset_page(BattleLab& lab, LabPage& page);
void result_page(BattleLab& lab, LabPage& page);
