/*
 * Takes one expedition through three floors, each opened by a new page load, and keeps it in the
 * saved run between them. `install` starts a run for step 1 or loads the stored one, lets
 * `obstacle` judge whether the floor may follow, and has `build_step` make it. `keep` writes the
 * run when the floor is done with, so that the next load finds it finished. The chapter's FLAG
 * ties these together: it holds the step last built, and `obstacle` measures the requested one
 * against it.
 */
#include "services/test_entries/hidden_room_observation_fixture.h"

#include <string>

#include "core/host.h"
#include "services/documents/interaction_feedback.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/test_entries/seven_ui_test_fixture.h"
#include "services/test_entries/staged_expedition.h"
#include "services/test_entries/staged_profile.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNoStep[] = "text_code_service_hidden_room_observation_fixture_55e7f37a7aab";
constexpr char kNotFirst[] = "text_code_service_hidden_room_observation_fixture_c63e46223f8f";
constexpr char kBusy[] = "text_code_service_hidden_room_observation_fixture_59f7aa59f9de";
constexpr char kForeign[] = "text_code_service_hidden_room_observation_fixture_934b37946870";
constexpr char kSkipped[] = "text_code_service_hidden_room_observation_fixture_2bad34d9813b";
constexpr char kUnfinished[] = "text_code_service_hidden_room_observation_fixture_5551eb21f1c8";
constexpr char kRefused[] = "text_code_service_hidden_room_observation_fixture_4783cea7c88a";
constexpr char kNoStreams[] = "text_code_service_hidden_room_observation_fixture_1c4ebd1a8b9a";
constexpr char kNoRoom[] = "text_code_service_hidden_room_observation_fixture_ed4323337c38";

constexpr char kId[] = "exploration/hidden-observer/0001";
constexpr char kDungeon[] = "dungeon_ch1_goblin_camp";
constexpr int64_t kLastStep = 3;

Value refuse(const char* text) {
  return refusal("hidden_room_observation", text);
}

// Why the floor can't follow on what was seen before; null when it can.
const char* obstacle(const Value& run, int64_t step) {
  const Value chapter = run["chapter1"];
  const int64_t previous = chapter["flags"].integer(HiddenRoomObservationFixture::FLAG);
  // The flag is set by `build_step`, so 0 means that this run wasn't begun for the observer.
  if (previous == 0) return kForeign;
  // After floor 1, steps 1 and 2 pass and step 3 is refused as skipped.
  if (step != previous && step != previous + 1) return kSkipped;
  // Done takes all three: the hidden room is claimed, no battle is under way and no feedback still
  // waits to be shown. Staying on the same step asks for none of this.
  const bool is_done = chapter["exploration"]["hidden_room"].flag("claimed") &&
                       run["battle_in_progress"].empty() &&
                       InteractionFeedback::pending(chapter).empty();
  return step == previous || is_done ? nullptr : kUnfinished;
}

// Closes the floor that he leaves.
void leave_floor(Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  // Must run before the next floor is made, while `current_floor_graph` is still the one he
  // leaves. The movements go into the history with their floor, and the list starts empty for the
  // next.
  exploration.push("floor_history", Object{{"floor", exploration["current_floor"]},
                                           {"graph_hash", graph.text("graph_hash")},
                                           {"graph_snapshot", graph},
                                           {"movement_history", exploration["movement_history"]}});
  exploration.set("movement_history", Value::array());
}

// Makes sure that the first floors show a trap.
void set_trap(Value& hidden_room) {
  hidden_room.set_all(
      {{"outcome", "trap"}, {"trap", "hp"}, {"artifact_id", ""}, {"passive_ids", Value::array()}});
}

// Hides a room on each floor that is still to be seen, whatever was drawn for this expedition.
void plan_hidden_rooms(Value& schedule) {
  Value records = Value::array();
  for (Value record : schedule["floor_records"]) {
    const int64_t floor = record.integer("floor");
    // Floors 2 and 3 get a hidden room. Floor 1 is left blank because it is already furnished when
    // this runs, and what had been drawn for the others is wiped along with it. `extra_room_count`
    // below is therefore 3 - 1 = 2.
    record.set_all({{"source_kind", floor > 1 && floor <= kLastStep ? "hidden_reward" : ""},
                    {"spawned", false},
                    {"room_id", ""},
                    {"group", ""},
                    {"definition_snapshot", Object{}}});
    records.push(record);
  }
  schedule.set_all({{"floor_records", records},
                    {"planned_groups", Value::array()},
                    {"extra_room_count", kLastStep - 1}});
}

// Lets the prince stand where the hidden room can be found.
void stand_beside_hidden_room(Value& exploration) {
  const std::string entry = exploration.text("entry_node_id");
  const std::string anchor = exploration["hidden_room"].text("anchor_id");
  // The anchor is the room next to the hidden one. It may be the entry itself, which then is
  // listed once.
  Value known = Value::array({entry});
  if (anchor != entry) known.push(anchor);
  exploration.set("current_room_instance_id", anchor);
  // The three lists and the status of the nodes tell the same story, so they have to be changed
  // together.
  for (const char* const list : {"discovered_node_ids", "resolved_node_ids", "cleared_node_ids"}) {
    exploration.set(list, known);
  }
  for (const Value& id : known) {
    exploration.set("current_floor_graph", "nodes", id.as_text(), "status", "safe");
  }
}

// Writes the run beside its profile, which otherwise keeps only mornings, and has the profile see
// it.
Task<Value> rewrite(DailyCheckpointSaveService& saves, Value run) {
  const Value written = co_await StagedProfile::write_run(saves, run);
  // After a failed write the profile keeps the run that it knows.
  if (written.flag("ok")) saves.read_run_anew();
  co_return written;
}

}  // namespace

int64_t HiddenRoomObservationFixture::requested_step() {
  if (!Chapter3TestEntry::enabled_on_page()) return 0;
  const std::string step = host().page->query_parameter("observer-step");
  // Just these three texts count; "0", "4" or "02" give 0. The digit is taken from its character:
  // '2' - '0' = 2.
  return step == "1" || step == "2" || step == "3" ? step[0] - '0' : 0;
}

Value HiddenRoomObservationFixture::build_step(const ContentDB& content, Value& run, int64_t step) {
  if (!Chapter3TestEntry::enabled_on_page() || step < 1 || step > kLastStep) {
    return refuse(kRefused);
  }
  StagedExpedition trip(content, run, kId, kDungeon, run.text("run_seed"));
  // Goes on with the run's own random streams where it has any. If they can't be read, the floor
  // is refused rather than drawn from a fresh start.
  const Value streams = run["rng_streams"];
  if (!streams.empty() && trip.rng.import_state(streams) != RngService::Status::kOk) {
    return refuse(kNoStreams);
  }
  const Value prince = run["chapter1"]["prince"];
  // The first step notes what the prince wears as he sets out. Later steps take over the stored
  // expedition, and with it this note and the planned schedule.
  if (step == 1) {
    trip.state.set("formal_equipment_baseline",
                   Object{{"equipment", prince["equipment"]},
                          {"equipped_instance_ids", prince["equipped_instance_ids"]}});
  } else {
    trip.state = run["chapter1"]["exploration"];
    leave_floor(trip.state);
  }
  if (!trip.make_floor(step)) return refuse(kRefused);
  // A later floor inherits the state of the one before, so its room, choice and status are cleared
  // before furnishing.
  trip.state.set_all(
      {{"room_resolution", nullptr}, {"blocking_choice", nullptr}, {"status", "active"}});
  const Value furnished = StagedExpedition::furnish(content, trip.rng, run["chapter1"], trip.state);
  if (!furnished.flag("ok")) return furnished;
  // Furnishing can succeed without giving a hidden room, and then there would be nothing to stand
  // beside.
  if (trip.state["hidden_room"]["node"].empty()) return refuse(kNoRoom);
  if (step == 1) trip.state.change("special_room_schedule", plan_hidden_rooms);
  // The last floor keeps the outcome that was drawn for it.
  if (step < kLastStep) trip.state.change("hidden_room", set_trap);
  stand_beside_hidden_room(trip.state);
  // Set only after all that can be refused is behind, so the flag names a floor that was really
  // built.
  run.set("chapter1", "flags", FLAG, step);
  // Feedback left over from earlier would keep `obstacle` from seeing this floor as done.
  run.set("chapter1", "interaction_feedback", InteractionFeedback::empty());
  trip.put_into(run);
  return Object{{"ok", true}};
}

Task<> HiddenRoomObservationFixture::keep(DailyCheckpointSaveService& saves, Value run) {
  const int64_t step = requested_step();
  // Asks whether the next step could follow, which is how a finished floor is recognised. On floor
  // 3 that means step 4, which is asked about here but not built. A failed write isn't reported,
  // as the result is dropped.
  if (step == 0 || !run.is_object() || obstacle(run, step + 1)) co_return;
  (void)co_await rewrite(saves, run);
}

Task<Value> HiddenRoomObservationFixture::install(DailyCheckpointSaveService& saves,
                                                  const ContentDB& content, Value meta) {
  const int64_t step = requested_step();
  if (step == 0 || !StagedProfile::is_at(saves, Chapter3TestEntry::ROOT)) co_return refuse(kNoStep);
  if (StagedProfile::is_free(meta)) {
    if (step != 1) co_return refuse(kNotFirst);
    Value run = Chapter3TestEntry::fixture(content, meta);
    // Begins the first chapter anew and adds three spare things to the inventory. It also places
    // the prince in the guild, so the location has to be set after it.
    SevenUiTestFixture::apply(content, run, "guild");
    run.set("chapter1", "location_id", "map_ch1_wilderness_depths");
    run.set("chapter1", "time_current", run["chapter1"]["time_max"]);
    const Value built = build_step(content, run, step);
    co_return built.flag("ok") ? co_await StagedProfile::begin(saves, meta, run) : built;
  }
  if (meta["cycle"].text("lifecycle") != "active_run") co_return refuse(kBusy);
  const Value loaded = co_await saves.load("run");
  if (!loaded.flag("ok")) co_return loaded;
  Value run = loaded["document"];
  if (const char* const reason = obstacle(run, step)) co_return refuse(reason);
  // The same page opened again: the floor stays as stored instead of being built a second time.
  if (run["chapter1"]["flags"].integer(FLAG) == step) co_return Object{{"ok", true}};
  const Value built = build_step(content, run, step);
  co_return built.flag("ok") ? co_await rewrite(saves, run) : built;
}
