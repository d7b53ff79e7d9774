#include "sweep_campaigns/answer_worth.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "services/saves/testing/played.h"

namespace {

// Calls `action` with each effect of an answer in a definition, however deep it stands.
template <class Action>
void for_each_effect(const Value& value, const Action& action) {
  for (const Value& element : value) for_each_effect(element, action);
  for (const auto& [name, member] : value.members()) {
    if (!name.ends_with("success_effects") && !name.ends_with("failure_effects")) {
      for_each_effect(member, action);
    } else {
      for (const Value& effect : member) action(effect);
    }
  }
}

// Whoever knows nothing of an effect passes it by, and the sweep tells of players that nobody is.
TEST(AnswerWorth, KnowsEachEffectThatAnAnswerHas) {
  ASSERT_EQ(ChosenContent::use("content", true), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Taste taste(content, "bleed");
  const AnswerWorth worth(played::run_on_day(3)["chapter1"], {"bleeding", "bleed"}, taste);
  for (const char* const category : {"events", "rooms"}) {
    for (const Value& definition : content.get_definitions(category)) {
      for_each_effect(definition, [&](const Value& effect) {
        EXPECT_TRUE(worth.of_effect(effect))
            << "answer_worth.cpp has no row for '" << effect.text_or("key", effect.text("type"))
            << "', which " << definition.text("id") << " does.";
      });
    }
  }
}

}  // namespace
