/*
 * Flattens the state of the game into named values and writes them as data attributes on two
 * elements of the web page. publish() gathers the full set, publish_battle() refreshes just the
 * playback values, and publish_controls() adds a map of the buttons after a short wait. All three
 * end in write(), which turns the values into text and runs a script only for those that differ
 * from what it last wrote to the same element. Without the web tag nothing reaches the page, and
 * some fields need the debug tag as well.
 */
#include "ui_dev/game_screen/web_contract.h"

#include <cmath>

#include "core/host.h"
#include "core/json.h"
#include "core/loop.h"
#include "engine/control/button.h"
#include "engine/control/stage.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/settings/game_preferences.h"
#include "ui_dev/ui_caption.h"

namespace {

// The first two are script expressions that write() puts in front of ".dataset". They also serve
// as the keys of written_, so each element has its own record of what it was given.
constexpr char kRoot[] = "document.documentElement";
constexpr char kBody[] = "document.body";
constexpr char kTitle[] = "text_code_ui_phase7_ui_c0172d7d6c48";

const char* build_kind() {
  return has_tag("debug") ? "debug" : "release";
}

// Without a flag each element of the list counts, with one only those that have it set. For a, b
// and c with the flag on a and c, the result is "a,c".
std::string ids_of(const Value& list, const char* field, const char* flag = nullptr) {
  Value ids = Value::array();
  for (const Value& one : list) {
    if (!flag || one.flag(flag)) ids.push(one.text(field));
  }
  return TextFormat::joined(ids, ",");
}

Value world_fields(const GameView& game) {
  const Value chapter = game.chapter();
  const Value trip = game.expedition().as_object();
  const Value nodes = game.model["graph_model"]["nodes"];
  const Value battle = game.run()["battle_in_progress"];
  const Value loot = trip["pending_loot"];
  // The names follow the rules of dataset, which turns a capital into a hyphen and a small letter:
  // currentRoomId appears in the page as data-current-room-id. Renaming a field here therefore
  // renames the attribute that scripts look for.
  Value fields = Object{{"phase5Status", "ready"},
                        {"buildKind", build_kind()},
                        {"day", chapter.integer("day")},
                        {"timeCurrent", chapter.integer("time_current")},
                        {"locationId", chapter.text("location_id")},
                        {"explorationActive", game.in_expedition()},
                        {"entryIds", ids_of(game.model["entries"], "entry_id")},
                        {"explorationId", trip.text("exploration_id")},
                        {"explorationType", trip.text("exploration_type")},
                        {"dungeonId", trip.text("dungeon_id")},
                        {"floor", trip.integer("current_floor")},
                        {"strengthStage", trip.integer("strength_stage")},
                        {"currentRoomId", trip.text("current_room_instance_id")},
                        {"nodeIds", ids_of(nodes, "instance_id")},
                        {"adjacentNodeIds", ids_of(nodes, "instance_id", "adjacent")},
                        {"moveConfirmTarget", ""},
                        {"roomResolutionType", trip["room_resolution"].text("type")},
                        {"roomResolutionStatus", trip["room_resolution"].text("status")},
                        {"blockingChoiceType", trip["blocking_choice"].text("type")},
                        {"pendingGold", loot.integer("gold")},
                        {"pendingEquipmentCount", loot["equipment_instances"].size()},
                        {"battlePending", battle.is_object()},
                        {"battleStatus", battle.text("status")},
                        {"playbackLoaded", game.replay.loaded},
                        {"devSpeedsVisible", false}};
  // Without the debug tag these attributes are absent, not empty.
  if (has_tag("debug")) {
    fields.set("graphHash", game.model["graph_model"].text("graph_hash"));
    fields.set("playbackEventHash", battle.text("event_hash"));
    fields.set("playbackFinalStateHash", battle.text("final_state_hash"));
    fields.set("playbackResultHash", battle.text("result_hash"));
  }
  return fields;
}

// Who is seen in a battle, cell by cell from the top.
Value units_with_pictures(const Value& snapshot) {
  // The enemy's rows run from back to front and the player's from front to back, so the two front
  // rows follow one another in the middle of the list, as the two sides face each other.
  constexpr struct {
    const char* team;
    const char* rows[3];
  } kSides[] = {{"enemy", {"back", "middle", "front"}}, {"player", {"front", "middle", "back"}}};
  Value ids = Value::array();
  for (const auto& [team, rows] : kSides) {
    for (const char* const row : rows) {
      for (const char* const column : {"left", "center", "right"}) {
        const Value at_cell = snapshot["formations"][team][row][column];
        // A cell names a unit by its instance id, so the unit itself is looked up here. One
        // without a battle picture is left out, and an empty cell leaves no gap, so a position in
        // the result does not tell the cell.
        for (const Value& unit : snapshot["units"]) {
          const std::string id = unit.text("definition_id");
          if (unit["instance_id"] == at_cell && Phase8Art::battle_unit(id)) ids.push(id);
        }
      }
    }
  }
  return ids;
}

Value battle_fields(const BattleReplay& replay) {
  // Playback is not asked before a replay is loaded. The empty object lets the fields below be
  // written all the same, with the values that missing entries yield.
  const Value status = replay.loaded ? replay.playback.playback_status() : Value(Object{});
  Value fields = Object{{"playbackCursor", status.integer("cursor")},
                        {"playbackEventCount", status.integer("event_count")},
                        {"playbackComplete", status.flag("complete")},
                        {"playbackPaused", false},
                        {"playbackSpeed", status.integer("speed")}};
  if (!has_tag("debug")) return fields;
  fields.set("playbackDeterministicHash",
             replay.loaded ? replay.playback.deterministic_hash() : "");
  // Without a loaded replay the hash is reset to empty text, but battleArtIds is not among the
  // fields at all. The page then keeps the ids it was last given, since write() touches only the
  // fields it receives.
  if (replay.loaded) {
    fields.set("battleArtIds",
               Json::write(units_with_pictures(replay.playback.presentation_snapshot())));
  }
  return fields;
}

Value screen_fields(const GameView& game, const std::string& dialog_key) {
  const ScreenState& state = game.state;
  const Value receipt = InteractionFeedback::pending(game.chapter());
  // Without a pending receipt the lines are an empty array, which makes resultLines empty and so
  // clears the result shown before.
  const Value lines = receipt.empty() ? Value::array() : ReceiptLines::lines(receipt, game.content);
  Value fields = Object{{"playerPage", state.page},
                        {"resultId", receipt.text("id")},
                        {"resultBody", receipt.text("body")},
                        {"resultLines", TextFormat::joined(lines, "\n")},
                        {"debugOpen", state.debug_open},
                        {"interactionRefinement", "1"},
                        {"uiTone", "parchment-tarrow-v1"},
                        {"characterTab", state.character_tab},
                        {"uiDraftSkills", Json::write(state.draft_skills)},
                        {"uiDraftFormation", Json::write(state.draft_formation)}};
  // It keeps its last value while no dialog is open.
  const std::string& surface = dialog_key.empty() ? state.shell_page : dialog_key;
  // An open dialog wins over the shell page. With neither, the field is left out, and that is what
  // leaves the attribute untouched.
  if (!surface.empty()) fields.set("uiSurface", surface);
  // The graph is not removed when an expedition ends, so a reader has to check explorationActive
  // before relying on it.
  if (game.in_expedition()) {
    fields.set("publicGraph", Json::write(PlayerInteractionProjection::local_graph(
                                  game.content, game.expedition())));
  }
  return fields;
}

Value body_fields(const GameView& game) {
  // A cycle that has no lifecycle is reported as "error".
  Value fields = Object{{"phase", "phase7"},
                        {"lifecycle", game.cycle.text_or("lifecycle", "error")},
                        {"balance", game.cycle.integer("balance")},
                        {"ready", true},
                        {"buildKind", build_kind()},
                        {"menuPage", game.state.shell_page},
                        {"gameTitle", PlayerText::resolve(kTitle)}};
  if (has_tag("debug")) {
    fields.set("preferences", Json::write(game.preferences.values));
    fields.set("artVersion", "phase8-v2-items-chapter2-3");
  }
  return fields;
}

// Walks the tree depth first, a parent before its children. A hidden control ends the walk at that
// point, so visible buttons beneath it are left out too. Nodes that are no buttons add nothing
// themselves but are still searched.
void collect_buttons(const Node& node, Value& controls) {
  const auto* const control = const_cast<Node&>(node).as_control();
  if (control && !control->visible()) return;
  const auto* const button = dynamic_cast<const Button*>(&node);
  const Rect place = button ? button->stage_rect() : Rect{};
  // Anything but a button has the empty rectangle here, so this one test drops it together with
  // buttons that have no real extent: one of 0.6 by 40 is left out, one of 1 by 40 is listed.
  if (place.size.x >= 1 && place.size.y >= 1) {
    const auto rounded = [](float value) { return static_cast<int64_t>(std::lround(value)); };
    controls.push(Object{{"name", button->name()},
                         {"text", UiCaption::of(*button)},
                         {"x", rounded(place.position.x)},
                         {"y", rounded(place.position.y)},
                         {"w", rounded(place.size.x)},
                         {"h", rounded(place.size.y)},
                         {"disabled", button->disabled()}});
  }
  for (const auto& child : node.children()) collect_buttons(*child, controls);
}

}  // namespace

void WebContract::publish(const GameView& game, const std::string& dialog_key,
                          const Value& checkpoint) {
  if (!has_tag("web")) return;
  Value fields = world_fields(game);
  // The groups are merged first, so that the root element gets them in one script call. If a name
  // occurred twice, the later group would win.
  for (const Value& more : {battle_fields(game.replay), screen_fields(game, dialog_key)}) {
    for (const auto& [name, value] : more.members()) fields.set(name, value);
  }
  // An empty checkpoint leaves savePolicy on the page as it was last written.
  if (!checkpoint.empty()) fields.set("savePolicy", Json::write(checkpoint));
  // The root is written before the body. A script that waits for the body's first "ready"
  // therefore finds the fields of the root already in place.
  write(kRoot, fields);
  write(kBody, body_fields(game));
}

void WebContract::publish_battle(const GameView& game) {
  // These are the same names on the same element as in publish(), so both share one record of
  // written values and neither repeats what the other has just sent.
  if (has_tag("web")) write(kRoot, battle_fields(game.replay));
}

void WebContract::publish_controls(const Control& screen, bool is_new_page) {
  constexpr double kRest = 0.35;
  // A call during the wait is ignored and does not put it off, so steady redrawing cannot keep the
  // map from being written. Calls at 0, 0.1 and 0.2 lead to one map at 0.35, and the next call
  // after that books another. A new page does not wait for the pending one: at 0.2 it books for
  // 0.55.
  if (!has_tag("web") || !has_tag("debug") || (controls_.pending() && !is_new_page)) return;
  // The screen is held by reference until the wait is over and has to live that long. If it has
  // left the stage by then, nothing is written.
  controls_ = loop().after(kRest, [this, &screen] {
    if (!screen.stage()) return;
    Value controls = Value::array();
    collect_buttons(screen, controls);
    const Vec2 size = screen.stage()->size();
    // The whole map is one JSON text in one attribute. The size of the stage goes with it because
    // the positions are in stage units, and a reader needs both to convert them to places on the
    // page.
    write(kRoot,
          Object{{"controlMap", Json::write(Object{{"logicalWidth", static_cast<int64_t>(size.x)},
                                                   {"logicalHeight", static_cast<int64_t>(size.y)},
                                                   {"controls", controls}})}});
  });
}

// Writes all changed attributes of a place in the page at once.
void WebContract::write(const char* place, const Value& fields) {
  Value changed = Object{};
  for (const auto& [name, value] : fields.members()) {
    // Attributes hold text only, so booleans are spelled out here as the two words that scripts
    // compare with.
    const std::string text =
        value.is_bool() ? (value.as_bool() ? "true" : "false") : value.to_text();
    // The fallback is a control character, which stands for "never written". With an empty
    // fallback, a field whose first value is empty would count as unchanged and its attribute
    // would never appear.
    if (written_[place].text_or(name, "\1") == text) continue;
    written_.set(place, name, text);
    changed.set(name, text);
  }
  if (changed.empty()) return;
  // Names and values pass through Json::write(), so quotes and line breaks in a text are escaped
  // and cannot end the literal early. The place is pasted in as it is and has to be a valid
  // expression for an element.
  host().page->evaluate("Object.assign(" + std::string(place) + ".dataset, " +
                        Json::write(changed) + ");");
}
