#include "services/commands/exploration_service.h"

#include "core/failure.h"
#include "services/documents/interaction_feedback.h"
#include "services/exploration/expedition_choices.h"
#include "services/exploration/exploration_screen.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/field_actions.h"
#include "services/text/player_text.h"

using namespace exploration_texts;

namespace {

constexpr char kAnotherCommand[] = "another exploration command is still running";

}  // namespace

Task<Value> ExplorationService::snapshot() {
  const Value loaded = co_await _load_run();
  co_return loaded.flag("ok") ? _response(loaded["document"]) : loaded;
}

Task<Value> ExplorationService::choose_hidden_passive(std::string choice_id,
                                                      std::string upgrade_id) {
  return alone(PlayerText::text(kStillBusy), change_run([=, this](Value& run) {
                 return ExpeditionChoices::choose_hidden_passive(*content_, run, choice_id,
                                                                 upgrade_id);
               }));
}

Task<Value> ExplorationService::set_equipped_skills(Value skill_ids) {
  return alone(kAnotherCommand, change_run([=](Value& run) {
                 return FieldActions::set_equipped_skills(run, skill_ids);
               }));
}

// While a result waits to be seen, the player can look at everything but do nothing.
Value ExplorationService::open_run(Value run) const {
  if (is_locked() && !InteractionFeedback::pending(run["chapter1"]).empty()) {
    return failure("result_confirmation", PlayerText::text(kUnseenResult), run);
  }
  if (run["chapter1"]["exploration"].is_object()) {
    run.set("chapter1", "exploration", "source_run_id", run["run_id"]);
  }
  return Object{{"ok", true}, {"document", run}};
}

Value ExplorationService::_response(const Value& run) const {
  return ExplorationScreen::model(run, Value::array());
}
