#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/value.h"
#include "engine/control/box.h"
#include "engine/control/panel.h"
#include "ui_dev/diagnostics/diagnostic_look.h"

// The page on which a diagnostic screen shows what its checks have found: a dark panel with a
// title, cards that are green or red, and the errors. It scrolls where it is too long.
//
//   Phase1Diagnostics() : Chained(DiagnosticPage::ground()) { cover(); }
//   …
//   auto& page = DiagnosticPage::open(*this, DiagnosticPage::ROOMY);
//   page.add_title("DEVELOPMENT DIAGNOSTICS", "PHASE 1", status, "CONTENT");
//   page.add_cards({{"CONTENT VERSION", version, loaded}});
//   page.add_errors(errors);
class DiagnosticPage : public Chained<DiagnosticPage, Box> {
 public:
  static constexpr Color CARD = Color::hex(0x192737);
  static constexpr Color LOG = Color::hex(0x0d1722);
  static constexpr Color BORDER = Color::hex(0x65583b);

  // How large things are, and how far apart.
  struct Sizes {
    float height;  // of the panel, at least
    Sides margins;
    float gap;
    int caption, title, subtitle;  // font sizes
    Vec2 card;
    float card_padding, card_radius, card_gap;
    int heading, value;
    float line_gap;
    int error, footer;
  };
  static const Sizes ROOMY;
  static const Sizes DENSE;  // for a page with more to show

  // What was checked, what was found, and whether that is as it should be.
  struct Card {
    const char* heading;
    std::string value;
    bool ok;
  };

  // What the screen itself looks like, around its page.
  static Style ground() { return Style::flat(DiagnosticLook::GROUND, 55); }
  // Gives a screen its page.
  static DiagnosticPage& open(Panel& screen, const Sizes& sizes);

  static std::unique_ptr<Label> text(const std::string& value, int font_size, const Color& color);
  void add_title(const char* caption, const char* phase, const std::string& status,
                 const char* subtitle);
  void add_cards(const std::vector<Card>& cards);
  // A heading between the parts of the page.
  void add_section(const char* title);
  // A panel of its own for more lines.
  Column& add_panel(const Color& fill, float gap, float border_width = 0,
                    const Color& border = BORDER);
  void add_errors(const Value& errors);
  // The last lines, at the foot of the page.
  void add_footer(const std::string& lines, const Color& color = DiagnosticLook::GOLD);

  // The first and the last characters of a hash; "unavailable" for anything else.
  static std::string short_hash(const std::string& hash);

 private:
  explicit DiagnosticPage(const Sizes& sizes) : Chained(true, sizes.gap), sizes_(sizes) {}

  const Sizes sizes_;
};
