#pragma once

#include "core/value.h"
#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/label.h"

// Cuts a long list into pages. It hides itself where one page is enough.
//
//   pager.set_total(items.size(), filter_changed);
//   for (const Value& item : pager.window(items)) …
//   pager.page_changed.connect([=] { rebuild(); });
class UiInventoryPager : public Row {
 public:
  static constexpr int64_t PAGE_SIZE = 12;

  UiInventoryPager();

  Signal<> page_changed;  // by the player

  int64_t page() const { return page_; }  // from 0
  int64_t total() const { return total_; }
  // Takes the nearest page that there is, and the first one on a reset.
  void set_total(int64_t count, bool reset = false);
  void set_page(int64_t page) { page_ = page; }
  // The items of this page.
  Value window(const Value& items) const;

 private:
  Button& add_button(const char* name, const char* caption, int64_t step);
  void move(int64_t step);

  int64_t page_ = 0;
  int64_t total_ = 0;
  Button* previous_;
  Label* counter_;
  Button* following_;
};
