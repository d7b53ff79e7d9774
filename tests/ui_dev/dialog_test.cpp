#include <array>
#include <random>
#include <vector>

#include "engine/control/button.h"
#include "engine/control/scroll_area.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/gallery/paper_page.h"
#include "ui_dev/paper_fixture.h"
#include "ui_dev/ui_confirm_panel.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_modal_input.h"
#include "ui_dev/ui_paper_dialog.h"

namespace {

class PaperDialogTest : public PaperFixture {
 protected:
  PaperDialogTest() {
    below_.set_size({300, 100}).take_focus();
    below_.set_hears(Hearing::kShortcuts, false);
  }

  Control& ask(const std::string& message = "真的走吗？") {
    return UiConfirmPanel::open(screen_, "离开", message, "走", [this] { ++confirmed_; });
  }
  // The first scroll area below a node: the dialog's text.
  static ScrollArea* text_of(const Node& node) {
    for (const auto& child : node.children()) {
      if (auto* const scroll = dynamic_cast<ScrollArea*>(child.get())) return scroll;
      if (auto* const found = text_of(*child)) return found;
    }
    return nullptr;
  }
  std::string focused() const {
    const auto* const button = dynamic_cast<Button*>(stage_.focused());
    return button ? button->text() : "";
  }

  Button& below_ = screen_.add<Button>("下面");
  int confirmed_ = 0;
};

TEST_F(PaperDialogTest, AQuestionIsAnsweredOnceAndLeavesTheScreenAsItWas) {
  const Weak<Control> question = &ask();
  frames(30);
  EXPECT_EQ(player_.read(), "[下面]\n离开\n真的走吗？\n[取消]\n[走]\n");
  EXPECT_EQ(focused(), "取消");
  EXPECT_FALSE(player_.press("下面"));
  player_.press_key(Key::kTab);
  player_.press_key(Key::kTab);
  EXPECT_EQ(focused(), "取消");  // the keys don't lead out of the dialog
  EXPECT_FALSE(below_.hears(Hearing::kInput));

  EXPECT_EQ(&ask("另一个问题"), question.get());
  EXPECT_TRUE(player_.press("走"));
  EXPECT_FALSE(player_.press("走"));
  EXPECT_EQ(confirmed_, 1);
  EXPECT_EQ(focused(), "下面");
  EXPECT_TRUE(below_.hears(Hearing::kInput));
  EXPECT_FALSE(below_.hears(Hearing::kShortcuts));

  Control& next = ask("下一个问题");  // while the first one is still leaving
  EXPECT_NE(&next, question.get());
  frames(30);
  EXPECT_FALSE(question);
  EXPECT_TRUE(player_.press("取消"));
  frames(30);
  EXPECT_EQ(player_.read(), "[下面]\n");
  EXPECT_EQ(confirmed_, 1);
}

TEST_F(PaperDialogTest, DialogsOverEachOtherGoInAnyOrder) {
  for (const bool upper_first : {true, false}) {
    below_.take_focus();
    Control& lower = ask();
    Control& upper = ContentDetailPanel::open(screen_, "绳子", "够长。", "rope", "剪断");
    auto& later = screen_.add<Button>("后来");
    EXPECT_EQ(focused(), "返回");
    EXPECT_TRUE(later.focusable());  // what comes later is not locked
    if (upper_first) {
      UiMotion::dismiss(&upper);
      EXPECT_EQ(focused(), "取消");
      EXPECT_FALSE(below_.focusable());
      lower.free();  // without a word of farewell
    } else {
      UiMotion::dismiss(&lower);
      EXPECT_EQ(focused(), "返回");
      EXPECT_FALSE(below_.focusable());
      frames(30);
      EXPECT_TRUE(player_.press("剪断"));
    }
    frames(30);
    EXPECT_EQ(focused(), "下面");
    EXPECT_TRUE(below_.focusable());
    later.free();
    frames(1);
  }
}

// The button that had the focus may have been scrolled out of sight.
TEST_F(PaperDialogTest, AListStaysWhereItWas) {
  auto& list = UiDesign::configure_scroll(screen_.add<ScrollArea>());
  list.set_size({300, 200});
  auto& column = list.add<Column>();
  column.add<Button>("第一页").take_focus();
  column.add<Area>().set_min_height(1000);
  frames(1);
  list.set_offset(500);
  ask();
  frames(30);
  EXPECT_TRUE(player_.press("取消"));
  EXPECT_EQ(focused(), "第一页");
  EXPECT_EQ(list.offset(), 500);
}

TEST_F(PaperDialogTest, AnAnswerMayOpenTheNextDialog) {
  UiConfirmPanel::open(screen_, "一", "", "继续",
                       [&] { ContentDetailPanel::open(screen_, "二", ""); });
  frames(30);
  EXPECT_TRUE(player_.press("继续"));
  EXPECT_EQ(focused(), "返回");
  frames(30);
  EXPECT_TRUE(player_.press("返回"));
  frames(30);
  EXPECT_EQ(focused(), "下面");
}

TEST_F(PaperDialogTest, ATextGetsTheHeightThatItNeedsOrThatThereIs) {
  std::string text;
  for (int i = 0; i < 12; ++i) text += "风从山口下来，带着雪的味道。\n";
  std::string long_text;
  for (int i = 0; i < 12; ++i) long_text += text;
  struct Case {
    std::string text;
    float least;
    float most;
    bool scrolls;
  };
  for (const Case& one : {Case{"短。", 96, 96, false}, Case{text, 400, 800, false},
                          Case{long_text, 1000, 1808, true}}) {
    Control& dialog = ask(one.text);
    frames(1);
    const float at_once = text_of(dialog)->size().y;
    frames(10);
    const ScrollArea& scroll = *text_of(dialog);
    EXPECT_EQ(scroll.size().y, at_once);  // it doesn't jump
    EXPECT_GE(scroll.size().y, one.least);
    EXPECT_LE(scroll.size().y, one.most);
    EXPECT_EQ(scroll.most_offset() > 0, one.scrolls);
    dialog.free();
    frames(1);
  }
}

TEST_F(PaperDialogTest, ABodyOfSeveralPartsIsAsHighAsTheyAre) {
  UiPaperDialog dialog(screen_, 800, 112, 20);
  auto parts = std::make_unique<Column>(20);
  for (const char* const line : {"已穿上", "攻击 +3", "护甲 +1"}) {
    parts->add(UiDesign::text(line)).set_min_height(100);
  }
  Control& overlay = dialog.open(std::move(parts), dialog.add_button("关闭", 104));
  frames(1);
  EXPECT_EQ(player_.read(), "[下面]\n已穿上\n攻击 +3\n护甲 +1\n[关闭]\n");
  EXPECT_GE(text_of(overlay)->size().y, 340);
  EXPECT_EQ(text_of(overlay)->most_offset(), 0);
}

TEST_F(PaperDialogTest, WithLessMotionADialogGoesAtOnce) {
  UiMotion::reduced_motion = true;
  const Weak<Control> question = &ask();
  EXPECT_EQ(question->opacity(), 1);
  frames(1);
  EXPECT_TRUE(player_.press("走"));
  EXPECT_EQ(confirmed_, 1);
  EXPECT_FALSE(question);
}

// Somebody opens and closes dialogs without any plan while parts of the screen are freed. The
// address sanitizer watches.
TEST_F(PaperDialogTest, AnythingMayBeFreedWhileADialogIsOpen) {
  for (unsigned seed = 0; seed < 30; ++seed) {
    std::mt19937 random(seed);
    const auto pick = [&](size_t count) { return random() % count; };
    Stage stage({1080, 1920});
    Player player(stage);
    Canvas canvas;
    for (int frame = 0; frame < 150; ++frame) {
      if (!stage.scene() || pick(30) == 0) {
        stage.change_scene(std::make_unique<Area>());
        static_cast<Area&>(*stage.scene()).cover().add(paper_page());
      }
      constexpr std::array kButtons = {"确认", "说明", "翻页", "取消", "回去", "返回", "带上"};
      if (pick(3) == 0) {
        player.press_key(pick(2) ? Key::kTab : Key::kEnter);
      } else {
        player.press(kButtons[pick(kButtons.size())]);
      }
      // The scene, the page or a dialog, a part of these, and layers anywhere.
      std::vector<Node*> parts = {stage.scene()};
      for (size_t i = 0; i < parts.size() && parts.size() < 20; ++i) {
        for (const auto& child : parts[i]->children()) parts.push_back(child.get());
      }
      Node* const part = parts[pick(parts.size())];
      if (pick(8) == 0) {
        part->free();
      } else if (pick(8) == 0) {
        part->take_out();
      }
      loop().advance(0.05 * static_cast<double>(pick(4)));
      canvas.clear(1);
      stage.draw(canvas);
    }
  }
}

}  // namespace
