/*
 * Builds a scrolling page into a screen and fills it from top to bottom. A page comes only from
 * open(), which wraps it in a scroll area and a framed panel and hands back a reference. The
 * methods that add things append to the page in the order of the calls, so the caller decides the
 * layout and calls add_footer() last. All of them take fonts and gaps from the sizes that the page
 * copied when it was made.
 */
#include "ui_dev/diagnostics/diagnostic_page.h"

#include "core/is.h"
#include "core/text_format.h"
#include "engine/control/grid.h"
#include "engine/control/scroll_area.h"

using Dark = DiagnosticLook;

const DiagnosticPage::Sizes DiagnosticPage::ROOMY = {
    .height = 1740,
    .margins = {54, 54, 54, 48},
    .gap = 22,
    .caption = 24,
    .title = 62,
    .subtitle = 25,
    .card = {405, 174},
    .card_padding = 22,
    .card_radius = 16,
    .card_gap = 18,
    .heading = 19,
    .value = 23,
    .line_gap = 10,
    .error = 21,
    .footer = 23,
};
const DiagnosticPage::Sizes DiagnosticPage::DENSE = {
    .height = 1780,
    .margins = {48, 46, 48, 42},
    .gap = 18,
    .caption = 23,
    .title = 60,
    .subtitle = 24,
    .card = {410, 142},
    .card_padding = 18,
    .card_radius = 14,
    .card_gap = 16,
    .heading = 17,
    .value = 21,
    .line_gap = 8,
    .error = 19,
    .footer = 21,
};

DiagnosticPage& DiagnosticPage::open(Panel& screen, const Sizes& sizes) {
  auto& scroll = screen.add<ScrollArea>()
                     .set_style(Part::kTrack, Style::flat(Dark::PANEL, 5))
                     .set_style(Part::kKnob, Style::flat(BORDER))
                     .set_style(Part::kKnobPressed, Style::flat(Dark::GOLD));
  // The height is a minimum: a short page still fills it, and a longer one makes the panel grow,
  // which the scroll area takes up.
  auto& panel = scroll.add<Panel>(Dark::card(Dark::PANEL, 30, sizes.margins, 4, BORDER))
                    .set_min_size({940, sizes.height})
                    .set_align(Align::kCenter, Align::kCenter);
  // The constructor is private, so std::make_unique can't call it and the page is made with new.
  // It passes into the panel's hands at once, and the caller gets a plain reference that owns
  // nothing.
  return panel.add(std::unique_ptr<DiagnosticPage>(new DiagnosticPage(sizes)));
}

// A text whose lines stand closer than elsewhere.
std::unique_ptr<Label> DiagnosticPage::text(const std::string& value, int font_size,
                                            const Color& color) {
  auto label = Dark::text(value, font_size, color);
  label->set_line_spacing(2);
  return label;
}

// Begins the page: what it is about, and whether all is well.
void DiagnosticPage::add_title(const char* caption, const char* phase, const std::string& status,
                               const char* subtitle) {
  add(text(caption, sizes_.caption, Dark::GOLD));
  // The parentheses make a std::string first, since phase and the line break are both plain
  // character pointers and can't be added. Only the exact text "PASS" turns the title green; any
  // other status, even an empty one, is red.
  add(text(phase + (" \n " + status), sizes_.title, Dark::verdict(status == "PASS")));
  add(text(subtitle, sizes_.subtitle, Dark::MUTED));
  add<Panel>(Style::flat(BORDER)).set_min_height(3);
}

// Adds what was checked, two cards side by side.
void DiagnosticPage::add_cards(const std::vector<Card>& cards) {
  auto& grid = add<Grid>(2, Vec2{sizes_.card_gap, sizes_.card_gap});
  const Style style = Dark::card(CARD, sizes_.card_radius, Sides::all(sizes_.card_padding));
  for (const Card& card : cards) {
    auto& panel = grid.add<Panel>(style).set_min_size(sizes_.card).grow_width();
    auto& lines = panel.add<Column>(sizes_.line_gap);
    lines.add(text(card.heading, sizes_.heading, Dark::GOLD));
    lines.add(text(card.value, sizes_.value, Dark::verdict(card.ok)));
  }
}

void DiagnosticPage::add_section(const char* title) {
  add(text(title, sizes_.error, Dark::GOLD)).set_outline(Dark::GROUND, 2);
}

Column& DiagnosticPage::add_panel(const Color& fill, float gap, float border_width,
                                  const Color& border) {
  return add<Panel>(Dark::card(fill, sizes_.card_radius, Sides::all(sizes_.card_padding),
                               border_width, border))
      .add<Column>(gap);
}

// Adds what went wrong, or that nothing did.
void DiagnosticPage::add_errors(const Value& errors) {
  // An empty list still gets its panel, with a muted "NONE", so that a reader can tell no errors
  // from a part that was left out.
  const std::string lines = errors.empty() ? "NONE" : TextFormat::joined(errors, "\n");
  add_panel(CARD, 0, 2)
      .add(text("ERRORS \n " + lines, sizes_.error, errors.empty() ? Dark::MUTED : Dark::FAIL));
}

void DiagnosticPage::add_footer(const std::string& lines, const Color& color) {
  // An empty column that grows takes up the height left over and so pushes the footer to the foot
  // of the panel.
  add<Column>().grow_height();
  add(text(lines, sizes_.footer, color)).set_text_align(Align::kCenter, Align::kStart);
}

std::string DiagnosticPage::short_hash(const std::string& hash) {
  // The check must come first: the size is unsigned, so taking 8 from that of a shorter text would
  // wrap around and substr() would throw. Of 64 characters, the first 16 and those from position
  // 56 on are kept.
  if (!Is::hash(hash)) return "unavailable";
  return hash.substr(0, 16) + "…" + hash.substr(hash.size() - 8);
}
