/*
 * Builds a page of four cards with the controls that take input: buttons, choices, values and text
 * fields. Most stand in a state set beforehand, such as chosen, disabled or half filled, so that
 * their looks can be compared without touching them. Two callbacks write into a button or label of
 * the same page; they hold plain references, so those controls must live as long as the callbacks
 * can run.
 */
#include "engine/control/button.h"
#include "engine/control/check_box.h"
#include "engine/control/label.h"
#include "engine/control/number_field.h"
#include "engine/control/option_list.h"
#include "engine/control/progress_bar.h"
#include "engine/control/slider.h"
#include "engine/control/text_field.h"
#include "engine/gallery/gallery.h"

// Whatever the player can use.
std::unique_ptr<Control> inputs_page() {
  auto page = std::make_unique<Column>(24);

  auto& buttons = paper::section(*page, "按钮");
  auto& row = buttons.add<Row>(16);
  auto& counted = row.add<Button>("按一下", 34).grow_width();
  // The count lives inside the callback, which is why it is mutable. It is raised before it is
  // shown, so the first press says 1, and each newly made page starts again from 0.
  counted.on_press([&counted, times = 0]() mutable {
    counted.set_text("按了 " + std::to_string(++times) + " 次");
  });
  row.add<Button>("选中", 34).set_toggles(true).set_on(true).grow_width();
  row.add<Button>("不可用", 34).set_disabled(true).grow_width();
  // The chain ends in the row inside the button, so card is that row, and what is added to it
  // becomes content of the button.
  auto& card = buttons.add<Button>().set_tooltip("整张卡片都可以按").add<Row>(20);
  card.add<Label>("剑", 56).set_color(paper::kAccent).set_align(Align::kFill, Align::kCenter);
  auto& lines = card.add<Column>(4).grow_width();
  lines.add<Label>("旧王的长剑", 36);
  lines.add<Label>("按钮里可以放任何内容，按钮会随内容变高。", 28)
      .set_wraps(true)
      .set_color(paper::kFaded);

  auto& choices = paper::section(*page, "选择");
  auto& lists = choices.add<Row>(16);
  lists.add<OptionList>(30).set_options({"全部品质", "普通", "精良", "稀有"}).grow_width();
  lists.add<OptionList>(30).set_options({"全部部位", "武器", "护甲"}).set_choice(1).grow_width();
  choices.add<CheckBox>("静音", 32).set_on(true);
  choices.add<CheckBox>("减少动态效果", 32);

  auto& values = paper::section(*page, "数值");
  // Written by hand to agree with the slider's starting value of 65; the callback takes over at
  // the first change.
  auto& volume = values.add<Label>("音量 65%", 32);
  values.add<Slider>(0, 100).set_value(65).set_min_height(62).on_change([&volume](double value) {
    // The cast cuts the fraction off, so 65.9 shows as 65.
    volume.set_text("音量 " + std::to_string(static_cast<int>(value)) + "%");
  });
  values.add<Slider>(0, 3).set_value(1).set_picture(
      Part::kKnob, Picture::radial_gradient(44, paper::kInk, paper::kAccent.with_alpha(0)));
  values.add<ProgressBar>(38, 60).set_min_height(14);
  values.add<ProgressBar>(1, 4).set_min_height(14).set_style(Part::kFilled,
                                                             Style::flat(paper::kGreen));

  auto& fields = paper::section(*page, "输入");
  fields.add<TextField>("", 32).set_hint("种子");
  fields.add<TextField>("0123456789abcdef", 32);
  fields.add<NumberField>(1, 100, 32).set_value(21);
  return page;
}
