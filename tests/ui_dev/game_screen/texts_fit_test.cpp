// Every text and every name has the room that it needs, in both languages.
#include <sstream>

#include "core/is.h"
#include "engine/control/label.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/saves/testing/played.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/battle_card.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/phase8_floor_map.h"

namespace {

// The texts that have less room than they need, a line for each.
std::string cut_off(const Control& control) {
  // What is hidden takes no room, and neither does anything beneath it, so the whole branch is
  // left out.
  if (!control.visible()) return "";
  std::string texts;
  const auto* const label = dynamic_cast<const Label*>(&control);
  if (label && !label->text().empty() && !label->text().starts_with("……")) {  // leaders are cut
    float length = 0;
    std::istringstream lines(label->text());
    for (std::string line; std::getline(lines, line);) {
      // The lines are measured one by one and added up, which gives the length that the text would
      // have if it were written in a single row.
      length += label->font()->width(line, label->font_size());
    }
    // Chinese breaks anywhere; words don't.
    std::istringstream words(DisplayLocale::is_english() ? label->text() : "");
    bool is_broken = false;
    for (std::string word; words >> word;) {
      // A word wider than its label has to be split somewhere. One unit is allowed for rounding:
      // in a label 100 wide, a word of 100.8 still fits and one of 101.5 does not.
      is_broken |= label->font()->width(word, label->font_size()) > label->size().x + 1;
    }
    // A little more than the label's own size, so that rounding in the layout is not taken for a
    // missing piece.
    const Vec2 room = label->size() + Vec2{2, 3};
    // The third condition finds text that was dropped without a sign of it. A label 98 wide counts
    // as 100, so two lines hold 200 at most, and a text 230 long cannot be shown whole.
    if (is_broken || label->is_cut_off() ||
        static_cast<float>(label->line_count()) * room.x < length ||
        label->needed_height(label->size().x) > room.y || label->needed_width() > room.x) {
      texts += label->text() + "\n";
    }
  }
  // Children are looked at even when the label itself fits. A child that is no control is passed
  // over together with all that hangs below it.
  for (const auto& child : control.children()) {
    if (const Control* const part = child->as_control()) texts += cut_off(*part);
  }
  return texts;
}

// Looks through the tree branch by branch and gives the first node of the type, or null if there
// is none. The node that it starts from is not considered itself.
template <class T>
T* first(const Node& node) {
  for (const auto& child : node.children()) {
    if (auto* const found = dynamic_cast<T*>(child.get())) return found;
    if (T* const found = first<T>(*child)) return found;
  }
  return nullptr;
}

class TextsFitTest : public GameScreenFixture {
 protected:
  // Looks at something in both languages.
  static void in_both(const std::function<void()>& look) {
    // The language is set before look() runs, and each look opens its page anew, so the page is
    // built with the words of that language.
    for (const char* const language : {"zh", "en"}) {
      DisplayLocale::set_language(language);
      look();
    }
  }
  std::string cut_off_here() { return cut_off(*stage_.scene()->as_control()); }
};

TEST_F(TextsFitTest, OnEveryPage) {
  in_both([&] {
    for (const SamplePage& page : SamplePage::all()) {
      open(page.name);
      EXPECT_EQ(cut_off_here(), "") << page.name;
    }
  });
}

TEST_F(TextsFitTest, OnTheMapOfTheWorld) {
  in_both([&] {
    for (const int64_t day : {1, 9, 16}) {
      open("map", [day](SampleServices& services) { services.run = played::run_on_day(day); });
      EXPECT_EQ(cut_off_here(), "") << day;
    }
  });
}

TEST_F(TextsFitTest, OnTheMapOfAFloor) {
  in_both([&] {
    open("floor");
    const ContentDB& content = game().content;
    Value expedition = game().expedition();
    const std::string here = expedition.text("current_room_instance_id");
    // A map of its own is laid on the stage, so it can be given any room without playing the way
    // there.
    auto& map = stage_.add<Phase8FloorMap>();
    const auto show = [&](const Value& id, const Value& room) {
      expedition.set("exploration_id", id);
      // Every room is put in the place where the player stands, so a single floor is enough to
      // show them all.
      expedition.set("current_floor_graph", "nodes", here, room);
      map.configure(content, expedition, false);
      frames(1);
      EXPECT_EQ(cut_off(map), "") << id.as_text();
    };
    for (const Value& room : content.get_definitions("rooms")) {
      show(room["id"], Object{{"room_id", room["id"]}});
    }
    for (const std::string_view kind : ExplorationExitRules::KINDS) {
      // An exit brings its title inside the node, while the rooms above carry only an id by which
      // their definition is found.
      show(kind, Object{{"room_kind", "exit_point"},
                        {"exit_point", Object{{"title", ExplorationExitRules::title(kind)}}}});
    }
  });
}

// On his card, and in the line that tells what somebody does.
TEST_F(TextsFitTest, InABattle) {
  in_both([&] {
    open("battle_party");
    auto* const card = first<BattleCard>(*stage_.scene());
    auto* const heading = game().dialogs.find<Label>("BattleHeading");
    // Both are used without a further check below. A failure leaves only this look, and the other
    // language is still tried.
    ASSERT_TRUE(card && heading);
    for (const Value& definition : game().content.get_definitions("units")) {
      Value skills = definition["skill_priority"];
      // A unit without skills would otherwise skip the inner loop and never be measured. With this
      // it gets one round.
      if (skills.empty()) skills.push("normal_attack");
      for (const Value& skill : skills) {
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
        // The new texts need a frame to be laid out before they can be measured.
        frames(1);
        EXPECT_EQ(cut_off(*card) + cut_off(*heading), "") << definition.text("id");
      }
    }
  });
}

TEST_F(TextsFitTest, BeforeABattle) {
  in_both([&] {
    open("room_battle");
    for (const Value& encounter : game().content.get_definitions("encounters")) {
      Column& body = game().dialog()->body;
      // One page serves for every encounter, so the preview before must go first, or the two would
      // be measured together.
      body.clear();
      add_enemy_preview(game(), body, encounter.text("id"), "normal");
      frames(1);
      EXPECT_EQ(cut_off(body), "") << encounter.text("id");
    }
  });
}

// Whoever can stand beside the prince has his place there.
TEST_F(TextsFitTest, OnTheTableWhereThePrincePlacesHisCompany) {
  in_both([&] {
    open("tactics_table");
    // Kept in a value of its own, since the loop opens the page again while it walks through the
    // list.
    const Value units = game().content.get_definitions("units");
    for (const Value& unit : units) {
      if (!Is::one_of(unit["source_kind"], {"partner", "hireling"})) continue;
      open("tactics_table", [&](SampleServices& services) {
        // Partners are put in the hireling's place as well, so one place at the table is enough to
        // try every name.
        services.run.set("chapter1", "party", "hireling",
                         Object{{"unit_id", unit["id"]},
                                {"instance_id", "hire/1"},
                                {"max_hp", 40},
                                {"current_hp", 40}});
      });
      EXPECT_EQ(cut_off_here(), "") << unit.text("id");
    }
  });
}

}  // namespace
