#include "ui_dev/inventory/ui_inventory_pager.h"

#include <algorithm>
#include <string>

#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/ui_design.h"

UiInventoryPager::UiInventoryPager() : Row(16) {
  set_name("InventoryPager");
  previous_ = &add_button("PreviousPage", "text_code_ui_inventory_pager_previous", -1);
  counter_ = &add(UiDesign::text("", 28, UiDesign::MUTED, false));
  counter_->set_text_align(Align::kCenter, Align::kCenter).grow_width();
  following_ = &add_button("NextPage", "text_code_ui_inventory_pager_next", 1);
  set_total(0);
}

Button& UiInventoryPager::add_button(const char* name, const char* caption, int64_t step) {
  auto& button = add<Button>(PlayerText::resolve(caption), 28).set_name(name);
  button.set_min_size({196, 88}).on_press([this, step] { move(step); });
  return Phase8Art::decorate_button(button);
}

void UiInventoryPager::set_total(int64_t count, bool reset) {
  total_ = std::max<int64_t>(0, count);
  const int64_t last = std::max<int64_t>(0, (total_ - 1) / PAGE_SIZE);
  page_ = reset ? 0 : std::clamp<int64_t>(page_, 0, last);
  const int64_t begin = page_ * PAGE_SIZE;
  const int64_t end = std::min(begin + PAGE_SIZE, total_);
  previous_->set_disabled(page_ == 0);
  following_->set_disabled(end >= total_);
  const std::string range =
      total_ > 0 ? std::to_string(begin + 1) + "–" + std::to_string(end) : "0";
  counter_->set_text(range + " / " + std::to_string(total_));
  set_visible(total_ > PAGE_SIZE);
}

Value UiInventoryPager::window(const Value& items) const {
  Value page = Value::array();
  const auto end = std::min((page_ + 1) * PAGE_SIZE, static_cast<int64_t>(items.size()));
  for (int64_t i = page_ * PAGE_SIZE; i < end; ++i) page.push(items[i]);
  return page;
}

void UiInventoryPager::move(int64_t step) {
  const int64_t before = page_;
  page_ += step;
  set_total(total_);
  if (page_ != before) page_changed.emit();
}
