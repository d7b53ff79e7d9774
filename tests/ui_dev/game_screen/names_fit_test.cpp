// Names that have a narrow place, in both languages.
#include <set>

#include "services/rooms/exploration_exit_rules.h"
#include "services/saves/testing/played.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/battle_card.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/phase8_floor_map.h"

namespace {

class NamesFitTest : public GameScreenFixture {
 protected:
  // Notes the texts below a control that end in an ellipsis: they would take more lines.
  void find_cut(Node& node) {
    const auto* const label = dynamic_cast<const Label*>(&node);
    if (label && label->font()) {
      const TextBreaker whole{*label->font(), label->font_size(), label->size().x};
      const int lines = static_cast<int>(whole.lines(label->text()).size());
      if (!label->text().empty() && label->line_count() < lines) cut_.insert(label->text());
    }
    for (const auto& child : node.children()) find_cut(*child);
  }
  template <class T>
  static T* first(Node& node) {
    if (auto* const found = dynamic_cast<T*>(&node)) return found;
    for (const auto& child : node.children()) {
      if (T* const found = first<T>(*child)) return found;
    }
    return nullptr;
  }

  std::set<std::string> cut_;
};

TEST_F(NamesFitTest, OnTheMapOfAFloor) {
  for (const char* const language : {"zh", "en"}) {
    open("floor");
    DisplayLocale::set_language(language);
    const ContentDB& content = game().content;
    Value expedition = game().expedition();
    const std::string here = expedition.text("current_room_instance_id");
    auto& map = stage_.add<Phase8FloorMap>();
    const auto show = [&](const Value& id, const Value& room) {
      expedition.set("exploration_id", id);
      expedition.set("current_floor_graph", "nodes", here, room);
      map.configure(content, expedition, false);
      frames(1);
      find_cut(map);
    };
    for (const Value& room : content.get_definitions("rooms")) {
      show(room["id"], Object{{"room_id", room["id"]}});
    }
    for (const std::string_view kind : ExplorationExitRules::KINDS) {
      show(kind, Object{{"room_kind", "exit_point"},
                        {"exit_point", Object{{"title", ExplorationExitRules::title(kind)}}}});
    }
  }
  EXPECT_EQ(cut_, std::set<std::string>());
}

// On his card, and in the line that tells what somebody does.
TEST_F(NamesFitTest, InABattle) {
  for (const char* const language : {"zh", "en"}) {
    open("battle");
    DisplayLocale::set_language(language);
    auto* const card = first<BattleCard>(game().dialogs);
    auto* const heading = game().dialogs.find<Label>("BattleHeading");
    ASSERT_TRUE(card && heading);
    for (const Value& definition : game().content.get_definitions("units")) {
      for (const Value& skill : definition["skill_priority"]) {
        const Value unit = Object{{"definition_id", definition["id"]},
                                  {"instance_id", definition["id"]},
                                  {"team", "enemy"},
                                  {"alive", true},
                                  {"intent", Object{{"skill_id", skill}}}};
        const Value snapshot = Object{{"units", Value::array({unit})},
                                      {"cursor", 1},
                                      {"active_unit_id", unit["instance_id"]},
                                      {"current_skill_id", skill}};
        card->show_unit(game(), unit, false);
        heading->set_text(PlayerText::resolve(BattleWords::heading(game(), snapshot)));
        frames(1);
        find_cut(*card);
        find_cut(*heading);
      }
    }
  }
  EXPECT_EQ(cut_, std::set<std::string>());
}

// Whoever can stand beside the prince has his place there.
TEST_F(NamesFitTest, OnTheTableWhereThePrincePlacesHisCompany) {
  for (const char* const language : {"zh", "en"}) {
    open("tactics_table");
    const Value units = game().content.get_definitions("units");
    for (const Value& unit : units) {
      const std::string id = unit.text("id");
      if (id.find("_partner_") == id.npos && id.find("_hireling_") == id.npos) continue;
      open("tactics_table", [&](SampleServices& services) {
        services.run.set("chapter1", "party", "hireling",
                         Object{{"unit_id", unit["id"]}, {"current_hp", 40}});
      });
      DisplayLocale::set_language(language);
      game().redraw();
      frames(2);
      find_cut(*stage_.scene());
    }
  }
  EXPECT_EQ(cut_, std::set<std::string>());
}

TEST_F(NamesFitTest, OnTheMapOfTheWorld) {
  for (const int64_t day : {1, 9, 16}) {
    for (const char* const language : {"zh", "en"}) {
      open("map", [day](SampleServices& services) { services.run = played::run_on_day(day); });
      DisplayLocale::set_language(language);
      game().redraw();
      frames(2);
      find_cut(*stage_.scene());
    }
  }
  EXPECT_EQ(cut_, std::set<std::string>());
}

}  // namespace
