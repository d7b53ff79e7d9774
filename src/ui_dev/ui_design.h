#pragma once

#include <memory>
#include <string>

#include "engine/control/box.h"
#include "engine/control/label.h"
#include "engine/control/margins.h"
#include "engine/control/panel.h"
#include "engine/control/scroll_area.h"

// The one look of all screens: warm paper, dark brown ink, thin ruled lines and small coloured
// tags. Its factories make the pieces that come again and again; texts may be catalog keys or
// finished Chinese strings.
//
//   screen.set_theme(UiDesign::make_theme());
//   auto& card = column.add<Panel>(UiDesign::box()).add<Column>(UiDesign::GAP);
//   card.add(UiDesign::section_heading("text_code_…"));
//   card.add(UiDesign::text("text_code_…", UiDesign::META, UiDesign::MUTED));
struct UiDesign {
  static constexpr Color BG = Color::hex(0xd2c19b);        // tracks of scroll and progress bars
  static constexpr Color PANEL = Color::hex(0xeee5d4);     // screens, dialogs, tags
  static constexpr Color CARD = Color::hex(0xe4d8c1);      // cards, tiles and buttons
  static constexpr Color INK = Color::hex(0x382e27);       // text
  static constexpr Color MUTED = Color::hex(0x6e6150);     // secondary text
  static constexpr Color GOLD = Color::hex(0x8e5244);      // accents, headings, what is active
  static constexpr Color LINE = Color::hex(0xac9073);      // borders and rules
  static constexpr Color RED = Color::hex(0x9d4937);       // losses and deadlines
  static constexpr Color GREEN = Color::hex(0x52654b);     // gains and ordinary options
  static constexpr Color BLUE = Color::hex(0x536d72);      // artifacts
  static constexpr Color SELECTED = Color::hex(0xd3b795);  // what is selected or pressed
  static constexpr Color DISABLED = Color::hex(0xd0c7b6);
  static constexpr Color MAP_GROUND = Color::hex(0x73816a);

  static constexpr int MARGIN = 48;  // around the whole screen
  static constexpr int GAP = 24;
  static constexpr int BUTTON_HEIGHT = 120;  // of a button as wide as the page
  static constexpr int BODY = 40;            // font sizes
  static constexpr int META = 32;            // of secondary lines

  // The one font of all texts.
  static const std::shared_ptr<Font>& FONT();

  // A sheet of paper with a thin edge and a little shadow. Callers change single fields freely.
  static Style box(const Color& fill = CARD, const Color& border = LINE, float width = 2,
                   float padding = 20);
  static std::shared_ptr<Theme> make_theme();
  // Has a list scroll as all lists of the game do.
  static ScrollArea& configure_scroll(ScrollArea& scroll);

  // A text in the display language. In a row it has to grow, or be told not to wrap.
  static std::unique_ptr<Label> text(const std::string& value, int font_size = BODY,
                                     const Color& tint = INK, bool wrap = true);
  // The size at which a text fits into so many lines of that width, if that is not much smaller.
  static int fitting_size(const std::string& value, int font_size, float width, int lines = 1);
  static std::unique_ptr<Margins> margins(float amount);
  static std::unique_ptr<Panel> rule();
  // A heading whose rule runs on to the end of the line.
  static std::unique_ptr<Row> section_heading(const std::string& value, const Color& tint = INK);
  // A small slip of paper with a coloured edge.
  static std::unique_ptr<Panel> tag(const std::string& value, const Color& tint = GOLD,
                                    int font_size = 24);
  static std::shared_ptr<Picture> slider_knob();

  // Lets a dialog's text have the height that it needs, or as much of it as the screen has.
  static void fit_paper_scroll(Panel& panel, ScrollArea& scroll, Control& body);
};
