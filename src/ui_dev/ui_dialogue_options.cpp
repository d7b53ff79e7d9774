#include "ui_dev/ui_dialogue_options.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "core/is.h"
#include "services/content/content_db.h"
#include "services/text/display_locale.h"
#include "ui_dev/ui_design.h"

namespace {

struct Kind {
  std::string_view id;
  int priority;  // the lowest comes first
  const char* caption;
};

constexpr Kind kKinds[] = {
    {"task", 0, "text_code_ui_dialogue_options_task"},
    {"trade", 10, "text_code_ui_dialogue_options_trade"},
    {"hire", 10, "text_code_ui_dialogue_options_hire"},
    {"train", 10, "text_code_ui_dialogue_options_train"},
    {"rest", 10, "text_code_ui_dialogue_options_rest"},
    {"explore", 10, "text_code_ui_dialogue_options_explore"},
    {"action", 15, "text_code_ui_dialogue_options_action"},
    {"battle", 15, "text_code_ui_dialogue_options_battle"},
    {"talk", 50, "text_code_ui_dialogue_options_talk"},
    {"back", 80, "text_code_ui_dialogue_options_back"},
    {"leave", 90, "text_code_ui_dialogue_options_leave"},
};

constexpr int kFirstWayOut = 80;  // from that priority on

const Kind& kind_of(std::string_view id) {
  const auto kind = std::ranges::find(kKinds, id, &Kind::id);
  return kind == std::end(kKinds) ? *std::ranges::find(kKinds, "talk", &Kind::id) : *kind;
}

// What the type of a choice's action says of it.
constexpr std::pair<std::string_view, const char*> kActions[] = {
    {"meal_preview", "talk"},         {"legacy_partner_upgrade_topic", "train"},
    {"daily_commission", "task"},     {"battle", "battle"},
    {"exploration_entry", "explore"}, {"attribute_check", "action"},
};

constexpr std::pair<std::string_view, const char*> kServices[] = {
    {"artifact_shop", "trade"}, {"equipment_sell", "trade"},     {"equipment_shop", "trade"},
    {"hire", "hire"},           {"attribute_training", "train"}, {"meal", "rest"},
    {"rest", "rest"},
};

template <size_t kCount>
const char* look_up(const std::pair<std::string_view, const char*> (&table)[kCount],
                    std::string_view name) {
  for (const auto& [id, kind] : table) {
    if (id == name) return kind;
  }
  return nullptr;
}

bool is_for_quest(const Value& effect) {
  return effect.text("path").starts_with("Q.") || effect.text("type") == "pending_story_item";
}

// Whether a dialogue's node is only there while a quest runs.
bool is_quest_node(const Value& node) {
  const Value& conditions = node["conditions"];
  return std::any_of(conditions.begin(), conditions.end(), [](const Value& condition) {
    const std::string& path = condition.text("path");
    return path.starts_with("Q.") && path.ends_with(".state") && condition.text("op") == "eq" &&
           Is::one_of(condition["value"], {"accepted", "helped"});
  });
}

}  // namespace

std::string UiDialogueOptions::service_kind(const Value& definition) {
  const char* const kind = look_up(kServices, definition.text("service_kind"));
  return kind ? kind : "action";
}

std::string UiDialogueOptions::chapter_choice(const Value& choice, const ContentDB& db,
                                              const std::string& chapter_key, const Value& context,
                                              std::vector<std::string> visited) {
  constexpr size_t kFarthest = 3;
  const std::string& root = context.text("root_id");
  if (visited.empty() && !root.empty()) visited.push_back(root);

  const Value& effects = choice["effects"];
  if (std::any_of(effects.begin(), effects.end(), is_for_quest)) return "task";
  if (!choice.text("source_claim_id").empty()) return "task";
  const Value& action = choice["action"];
  if (action.text("type") == "service") {
    return service_kind(db.get_definition("services", action.text("service_id")));
  }
  if (const char* const kind = look_up(kActions, action.text("type"))) return kind;
  if (!effects.empty()) return "action";

  const std::string& next = choice.text("next");
  if (next == "$close" || next == "$day_end") return "leave";
  if (next == "$topics" || (!root.empty() && next == root)) return "back";
  if (next.empty() || next.starts_with("$") || visited.size() >= kFarthest ||
      std::ranges::find(visited, next) != visited.end()) {
    return "talk";
  }
  const Value node = db.get_chapter_dialogue_node(chapter_key, next);
  if (is_quest_node(node)) return "task";
  visited.push_back(next);
  std::string best = "talk";
  for (const Value& later : node["choices"]) {
    std::string kind = chapter_choice(later, db, chapter_key, context, visited);
    if (kind_of(kind).priority < kind_of(best).priority) best = std::move(kind);
  }
  return best;
}

Button& UiDialogueOptions::mark(Button& button, const std::string& id) {
  constexpr float kLeastHeight = 152;
  const Kind& kind = kind_of(id);
  button.set_note("npc_option_kind", std::string(kind.id));
  button.set_note("confirm_while_revealing", kind.priority >= kFirstWayOut);
  const auto column = button.note<Weak<Control>>("choice_column");
  if (!column) return button;
  const Color tint = kind.priority == 0   ? UiDesign::GOLD
                     : kind.priority < 50 ? UiDesign::GREEN
                                          : UiDesign::MUTED;
  column->insert(0, UiDesign::tag(kind.caption, tint)).set_name("DialogueOptionKind");
  return button.set_min_height(kLeastHeight);
}

void UiDialogueOptions::arrange(Node& parent) {
  std::vector<Button*> cards;
  for (const auto& child : parent.children()) {
    if (auto* const card = dynamic_cast<Button*>(child.get())) cards.push_back(card);
  }
  if (cards.empty()) return;
  const size_t first = cards.front()->index();
  std::ranges::stable_sort(cards, {}, [](const Button* card) {
    return kind_of(card->note<std::string>("npc_option_kind")).priority;
  });
  for (size_t i = 0; i < cards.size(); ++i) cards[i]->move_to(first + i);
}
