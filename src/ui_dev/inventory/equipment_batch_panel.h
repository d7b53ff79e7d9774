#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/control/box.h"
#include "engine/control/button.h"
#include "engine/control/grid.h"
#include "engine/control/label.h"
#include "engine/control/panel.h"
#include "services/content/content_db.h"
#include "ui_dev/inventory/equipment_inventory_filters.h"
#include "ui_dev/inventory/ui_inventory_pager.h"

// The equipment that the prince can sell, cheapest first. Ordinary pieces are chosen and sold by
// the heap, the others one by one. Nothing is sold here: after the player's yes the host does it.
class EquipmentBatchPanel : public Column {
 public:
  struct Sale {
    std::function<void(Value instance_ids)> batch;
    std::function<void(std::string instance_id)> single;  // none: these can't be sold here
  };

  // What was chosen and its button go into the footer; dialogs open above `dialogs`.
  static EquipmentBatchPanel& attach(Control& parent, Control& footer, Control& dialogs,
                                     const ContentDB& content, const Value& chapter, Sale sale);

  EquipmentBatchPanel(Control& footer, Control& dialogs, const ContentDB& content,
                      const Value& chapter, Sale sale);

 private:
  struct Card {
    std::string id;
    Panel* paper;
    Button* toggle;
  };

  static Button& add_button(Control& parent, const std::string& caption);
  void filter();
  void show_page();
  void add_card(const Value& instance);
  void show_detail(const Value& instance);
  void select(const std::string& id, bool selected);
  void select_all();
  void show_selection();
  void confirm_batch();
  void confirm_single(const Value& instance);
  bool is_selected(const std::string& id) const;

  const ContentDB& content_;
  Control& dialogs_;
  Value chapter_;
  Sale sale_;
  Value candidates_ = Value::array();
  Value filtered_ = Value::array();
  std::vector<std::string> selection_;  // in the order of choosing
  std::vector<Card> cards_;             // of this page, as far as they can be chosen
  EquipmentInventoryFilters::State filters_;
  UiInventoryPager* pager_;
  Grid* grid_;
  Label* nothing_;
  Label* summary_;
  Button* confirm_;
};
