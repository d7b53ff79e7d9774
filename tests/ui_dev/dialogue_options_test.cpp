#include "core/json.h"
#include "services/content/content_db.h"
#include "ui_dev/paper_fixture.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_dialogue_options.h"

namespace {

using PaperOptionsTest = PaperFixture;

TEST_F(PaperOptionsTest, AnOptionIsWhatItLeadsTo) {
  ContentDB db;
  Value bundle = Json::parse(R"({"manifest": {}, "texts": {}, "balance": {}, "catalogs": {
      "services": {"definitions": [{"id": "service_a", "service_kind": "equipment_shop"}]}},
      "chapter_dialogues": {"chapter_2": {"definitions": [
        {"id": "market", "choices": [{"next": "chat"}, {"action": {"type": "service",
                                                                  "service_id": "service_a"}}]},
        {"id": "chat", "choices": [{"next": "$close"}, {"next": "chat"}]},
        {"id": "help", "conditions": [{"path": "Q.wolf.state", "op": "eq", "value": "helped"}],
         "choices": [{"next": "$close"}]}]}}})")
                     .value;
  db.load_unchecked(bundle);
  const std::pair<const char*, const char*> kCases[] = {
      {R"({"action": {"type": "battle"}, "effects": [{"path": "Q.wolf"}]})", "task"},
      {R"({"action": {"type": "battle"}})", "battle"},
      {R"({"action": {"type": "meal_preview"}})", "talk"},
      {R"({"source_claim_id": "a"})", "task"},
      {R"({"effects": [{"path": "gold"}], "next": "$close"})", "action"},
      {R"({"next": "$day_end"})", "leave"},
      {R"({"next": "$topics"})", "back"},
      {R"({"next": "root"})", "back"},
      {R"({"next": "market"})", "trade"},
      {R"({"next": "chat"})", "talk"},
      {R"({"next": "help"})", "task"},
      {R"({"next": "nowhere"})", "talk"},
      {"{}", "talk"}};
  for (const auto& [choice, kind] : kCases) {
    EXPECT_EQ(UiDialogueOptions::chapter_choice(Json::parse(choice).value, db, "chapter_2",
                                                Object{{"root_id", "root"}}),
              kind)
        << choice;
  }
}

TEST_F(PaperOptionsTest, QuestsComeFirstAndLeavingLast) {
  const std::pair<std::vector<const char*>, const char*> kCases[] = {
      {{"#heading", "talk", "task", "leave", "trade"}, "#heading task trade talk leave "},
      {{"talk", "#note", "leave", "task"}, "task talk leave #note "}};
  for (const auto& [names, arranged] : kCases) {
    auto& column = screen_.add<Column>();
    for (const std::string name : names) {
      if (name.front() == '#') {
        column.add<Label>().set_name(name);
      } else {
        UiDialogueOptions::mark(column.add<Button>().set_name(name), name);
      }
    }
    UiDialogueOptions::arrange(column);
    std::string order;
    for (const auto& child : column.children()) order += child->name() + " ";
    EXPECT_EQ(order, arranged);
  }
}

TEST_F(PaperOptionsTest, ACardIsTaggedWithItsKind) {
  auto& card = screen_.add<Button>();
  auto& column = card.add<Column>();
  column.add(UiDesign::text("你好"));
  card.set_note("choice_column", Weak<Control>(&column));
  UiDialogueOptions::mark(card, "something");
  frames(1);
  EXPECT_EQ(player_.read(), "闲聊\n你好\n");
  EXPECT_EQ(card.min_size().y, 152);
  EXPECT_EQ(column.children()[0]->name(), "DialogueOptionKind");
}

}  // namespace
