#include "ui_dev/game_screen/saved_response.h"

#include <algorithm>

#include "core/file_error.h"
#include "platform/cloud_store.h"
#include "services/commands/exploration_service.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/experience.h"
#include "services/saves/web_persistence_bridge.h"
#include "ui_dev/game_screen/battle_replay.h"

namespace {

constexpr char kNoRoom[] = "text_code_ui_saved_response_e8e9acbf3e48";
constexpr char kNoEntry[] = "text_code_ui_saved_response_0167514cd61c";
constexpr char kNewer[] = "text_code_ui_saved_response_newer";
constexpr char kDamaged[] = "text_code_ui_saved_response_damaged";

// Whether the prince has learned enough for a new level and nothing keeps him from it.
bool growth_is_due(const Value& chapter) {
  return !chapter["exploration"].is_object() && !chapter["world_level_up"].is_object() &&
         !chapter["current_event"].is_object() && !chapter.flag("resolution_pending") &&
         ActionGateRules::milestone_reason(chapter).empty() && Experience::is_level_due(chapter);
}

// Whether the world is still closed for a chapter's last battle that is over. The first morning of
// the next chapter begins with opening it.
bool chapter_begins(Value run) {
  const auto is_closed = [&run] { return run["chapter1"]["flags"].flag("milestone_action_lock"); };
  if (!is_closed()) return false;
  ActionGateRules::sync_milestone_lock(run);
  return !is_closed();
}

}  // namespace

bool can_be_shown(const Value& response) {
  const Value run = response["document"];
  const Value chapter = run["chapter1"];
  if (!response.flag("ok") || chapter.empty()) return false;
  // The profile moves on with these.
  if (response.flag("campaign_milestone") || run.has("phase7_terminal") ||
      run.has("phase7_terminal_pending")) {
    return false;
  }
  const bool event_is_over = chapter.flag("resolution_pending") &&
                             chapter["current_event"].is_object() &&
                             chapter["event_battle_context"].is_null();
  if (chapter.flag("arrival_resolution_pending") || event_is_over || growth_is_due(chapter) ||
      ExplorationService::goes_on(run) || chapter_begins(run)) {
    return false;
  }
  const Value battle = run["battle_in_progress"];
  return battle.is_null() ? !BattleReplay::is_pending_in_world(run)
                          : battle.text("status") == "resolved";
}

std::string storage_trouble(const Value& failure) {
  if (failure.has("cause")) return storage_trouble(failure["cause"]);  // of a fight
  switch (static_cast<FileError>(failure.integer("error_code"))) {
    case FileError::kDiskFull:
      return kNoRoom;
    case FileError::kAlreadyExists:  // as a file, where the folder should be
    case FileError::kNotAllowed:
    case FileError::kCannotCreate:
    case FileError::kCannotWrite:
      return kNoEntry;
    default:
      return "";
  }
}

std::string reason_of(const Value& failure, const std::string& otherwise) {
  const std::string trouble = storage_trouble(failure);
  if (!trouble.empty()) return trouble;
  if (failure.text("step") == "future_schema") return kNewer;
  if (failure.text("status") == "meta_confirmation_required") return kDamaged;
  const std::string& error = failure.text("error");
  const bool is_for_players =
      failure.text("step") == "cloud_unavailable" || error.starts_with("text_") ||
      std::ranges::any_of(error, [](char part) { return static_cast<unsigned char>(part) > 127; });
  return is_for_players ? error : otherwise;
}

// A portal with a storage of its own keeps the saves, whatever the browser does.
bool plays_for_now() {
  return !CloudStore::enabled() && !WebPersistenceBridge::can_survive_restart();
}

std::string after_closing(const std::string& kept) {
  return plays_for_now() ? WebPersistenceBridge::describe().text("message") : kept;
}
