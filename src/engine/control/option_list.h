#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/control/button.h"

class Layer;

// Chooses one of several texts from a list that drops down.
//
//   row.add<OptionList>().set_options({"全部品质", "普通"}).on_choose([=](int index) { … });
class OptionList : public ChainedText<OptionList, Button> {
 public:
  explicit OptionList(int font_size = 0);

  Signal<int> chosen;  // by the player
  Signal<> opening;    // before the list drops down
  Signal<> closed;
  template <class Function>
  OptionList& on_choose(Function call) {
    chosen.connect(std::move(call));
    return *this;
  }

  const std::vector<std::string>& options() const { return options_; }
  OptionList& set_options(std::vector<std::string> options);
  int choice() const { return choice_; }
  // Tells nobody.
  OptionList& set_choice(int index);

  bool is_open() const { return static_cast<bool>(list_); }
  void open();
  void close();

 protected:
  Sides padding() const override;
  void draw(Canvas& canvas) override;
  void left() override;
  const Look Theme::*look_in_theme() const override { return &Theme::option_list; }

 private:
  void choose(int index);

  std::vector<std::string> options_;
  int choice_ = 0;
  Weak<Layer> list_;
};
