/*
 * Shows one page at a time under a row of tabs. One shared list holds the name and the maker of
 * each page; the constructor makes a tab for each entry, and open() marks the right tab and
 * replaces the body with a newly made page. The tabs are made once, so a page added later has none
 * in a gallery that already stands.
 */
#include "engine/gallery/gallery.h"

#include <vector>

#include "engine/control/button.h"
#include "engine/control/label.h"

namespace {

struct Page {
  const char* name;
  std::unique_ptr<Control> (*make)();
};

// All pages, in the order of their tabs.
std::vector<Page>& pages() {
  // Built at the first call, so add_page also works while other globals are still being
  // initialised.
  static std::vector<Page> all = {
      {"文字", texts_page},         {"操作", inputs_page},   {"排列", layouts_page},
      {"样式", styles_page},        {"图画", drawings_page}, {"动画", motion_page},
      {"三百", many_controls_page},
  };
  return all;
}

}  // namespace

Gallery::Gallery() : Chained(Style::flat(paper::kPaper, 32)) {
  cover();
  auto& column = add<Column>(24);
  tabs_ = &column.add<Row>(4);
  for (int page = 0; page < page_count(); ++page) {
    tabs_->add<Button>(pages()[static_cast<size_t>(page)].name, 20)
        .set_toggles(true)
        .set_min_height(86)
        .grow_width()
        .on_press([this, page] { open(page); });
  }
  body_ = &column.add<ScrollArea>().set_follows_focus(true).grow_height();
  // Must come last, since open() uses both the tabs and the body.
  open(0);
}

void Gallery::add_page(const char* name, std::unique_ptr<Control> (*make)()) {
  pages().push_back({name, make});
}

int Gallery::page_count() {
  return static_cast<int>(pages().size());
}

Node* Gallery::page() const {
  return body_->children().empty() ? nullptr : body_->children().front().get();
}

// The number must lie between 0 and page_count() - 1, as it is used as an index without a check.
// Tabs are matched by their place in the row, so the row may hold nothing but tabs, in the order
// of the list.
void Gallery::open(int page) {
  for (const auto& tab : tabs_->children()) {
    static_cast<Button&>(*tab).set_on(static_cast<int>(tab->index()) == page);
  }
  body_->clear();
  body_->add(pages()[static_cast<size_t>(page)].make());
  body_->set_offset(0);
}

namespace paper {

Style card(float padding) {
  Style style = Style::flat(kCard, padding);
  style.border = kLine;
  style.border_width = Sides::all(2);
  style.corner_radius = 4;
  style.shadow = {0.2f, 0.16f, 0.1f, 0.16f};
  style.shadow_size = 3;
  style.shadow_offset = {0, 4};
  return style;
}

Column& section(Control& parent, std::string heading) {
  auto& column = parent.add<Panel>(card()).grow_width().add<Column>(14);
  column.add<Label>(std::move(heading), 28).set_color(kAccent);
  return column;
}

}  // namespace paper
