#include <map>

#include "engine/control/button.h"
#include "engine/control/scroll_area.h"
#include "ui_dev/paper_fixture.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_interaction_feedback.h"
#include "ui_dev/ui_narrative_text.h"

namespace {

using Feedback = UiInteractionFeedback;

class PaperButtonTest : public PaperFixture {
 protected:
  PaperButtonTest() {
    list_.set_size({400, 300});
    auto& column = list_.add<Column>();
    for (int i = 0; i < 8; ++i) {
      column.add<Button>(std::to_string(i)).set_min_height(100).on_press([&] { ++presses_; });
    }
    button_ = static_cast<Button*>(column.children()[1].get());
    Feedback::bind(Feedback::bind(*button_));
    frames(1);
  }

  ScrollArea& list_ = screen_.add<ScrollArea>();
  Button* button_;
  int presses_ = 0;
};

TEST_F(PaperButtonTest, APressDarkensAtOnceAndFadesWhenItEnds) {
  EXPECT_EQ(button_->children().size(), 1u);
  const Vec2 place = button_->stage_rect().center();
  player_.mouse_down(place);
  EXPECT_EQ(button_->own_tint(), Feedback::PRESS_TINT);
  frames(1);
  player_.mouse_up(place);
  frames(1);
  const float fading = button_->own_tint().blue;
  EXPECT_GT(fading, Feedback::PRESS_TINT.blue);
  EXPECT_LT(fading, Feedback::FOCUS_TINT.blue);
  frames(12);
  EXPECT_EQ(button_->own_tint(), Feedback::FOCUS_TINT);
  EXPECT_EQ(presses_, 1);

  player_.mouse_down(place);
  player_.move_mouse({900, 900});
  frames(1);
  EXPECT_EQ(button_->own_tint(), Feedback::FOCUS_TINT);  // without fading
  player_.mouse_up({900, 900});
  button_->set_disabled(true);
  frames(1);
  EXPECT_EQ(button_->own_tint(), Feedback::DISABLED_TINT);
  button_->hide();
  EXPECT_EQ(button_->own_tint(), kWhite);
}

TEST_F(PaperButtonTest, AFingerOnAButtonScrollsItsList) {
  const Vec2 place = button_->stage_rect().center();
  player_.finger_down(place);
  EXPECT_EQ(button_->own_tint(), Feedback::PRESS_TINT);
  player_.move_finger(place - Vec2{0, 60});
  frames(1);
  EXPECT_NE(button_->own_tint(), Feedback::PRESS_TINT);
  player_.finger_up(place - Vec2{0, 60});
  EXPECT_EQ(presses_, 0);
  EXPECT_GT(list_.offset(), 0);

  EXPECT_EQ(button_->hits(), Hits::kPass);
  screen_.add(button_->take_out());
  EXPECT_EQ(button_->hits(), Hits::kStop);
}

class PaperTextTest : public PaperFixture {};

TEST_F(PaperTextTest, CharactersAppearInTimeWithRestsAfterMarks) {
  auto& speech = screen_.add<UiNarrativeText>("你好，王子。走");
  std::map<int, int> milliseconds;  // at which so many characters were there first
  for (int now = 0; speech.is_revealing(); ++now) {
    loop().advance(now == 0 ? 0 : 0.001);
    const int shown = speech.text_label->shown_characters();
    milliseconds.emplace(shown < 0 ? 7 : shown, now);
  }
  EXPECT_EQ(milliseconds,
            (std::map<int, int>{{1, 0}, {2, 28}, {3, 56}, {4, 154}, {5, 182}, {6, 209}, {7, 397}}));
  EXPECT_FALSE(speech.finish_reveal());
}

TEST_F(PaperTextTest, ATapShowsTheWholeText) {
  auto& speech = screen_.add<UiNarrativeText>("一二三四五六七八九十");
  frames(2);
  player_.finger_down({20, 20});
  player_.move_finger({20, 40});  // as one does to scroll
  player_.finger_up({20, 40});
  EXPECT_TRUE(speech.is_revealing());
  player_.finger_down({20, 20});
  player_.finger_up({20, 22});
  EXPECT_FALSE(speech.finish_reveal());
  EXPECT_EQ(speech.text_label->shown_characters(), -1);
  EXPECT_FALSE(screen_.add<UiNarrativeText>("").is_revealing());
  EXPECT_FALSE(screen_.add<UiNarrativeText>("快", 0).is_revealing());
  EXPECT_FALSE(UiNarrativeText("还没上台").is_revealing());

  speech.characters_per_second = 100;
  speech.start_again();
  frames(1);
  EXPECT_EQ(speech.text_label->shown_characters(), 2);
  speech.characters_per_second = 0;
  speech.start_again();
  EXPECT_EQ(speech.text_label->shown_characters(), -1);
}

}  // namespace
