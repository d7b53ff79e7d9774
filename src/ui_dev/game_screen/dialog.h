#pragma once

#include <functional>
#include <string>

#include "engine/control/area.h"
#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/panel.h"
#include "engine/control/scroll_area.h"
#include "ui_dev/ui_design.h"

class GameView;
class UiNarrativeText;

// A paper that lies over the darkened page: a heading, a body that scrolls if it is long, and a row
// of buttons at its foot. GameView::open_dialog() opens it, and it is gone with the next page.
class Dialog {
 public:
  Dialog(GameView& game, const std::string& title, std::string key);

  // The part between heading and body, which stays while the body scrolls.
  Column& head();

  // A line of text; the narrower sizes and colours of UiDesign are for what matters less.
  Label& add_text(const std::string& text, int font_size = UiDesign::BODY,
                  const Color& tint = UiDesign::INK);
  // What somebody says, or what the player sees: it appears letter by letter.
  UiNarrativeText& add_speech(const std::string& text);
  Button& add_action(const std::string& caption, std::function<void()> call, bool enabled = true);
  Button& add_card(const std::string& title, const std::string& detail, std::function<void()> call,
                   bool enabled = true, const std::string& badge = "");

  // The same for what one can say, do or buy; see UiDialogueOptions for the kinds.
  Button& add_option(const std::string& kind, const std::string& title, const std::string& detail,
                     std::function<void()> call, bool enabled = true);
  // Puts the painting of a place above all else, or its drawing from the map if there is none.
  void add_scene(const std::string& content_id);
  // Puts a drawing of what has just happened above all else. It gives way where the player would
  // have to scroll for it.
  void add_moment(const std::string& file);

  // Buttons at the foot: one that leads on stands out, one that leads back doesn't. Who wants to go
  // back needn't wait for a text; where going decides something, take its
  // "confirm_while_revealing" away.
  Button& add_way_on(const std::string& caption, std::function<void()> call, bool enabled = true);
  Button& add_way_back(const std::string& caption, std::function<void()> call);

  // Lays out what is less high than the paper: a short text stands in its middle, and what can be
  // said to somebody stands below, where the thumb is.
  void use_free_room();
  // Gives the paper the height that its content needs, as far as the screen has it.
  static void fit(Control& panel);

  const std::string key;
  Panel& panel;
  Row& heading;
  ScrollArea& scroll;
  Column& body;
  Row& footer;
  bool keeps_height = false;  // as high as it can be, whatever it holds
  bool is_question = false;   // comes between, and leaves scrolled what it asks about

 private:
  Column& column() const;

  Column* head_ = nullptr;
  GameView& game_;
};
