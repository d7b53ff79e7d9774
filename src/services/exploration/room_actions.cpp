/*
 * Carries out the prince's answers to a room and his searches. Both work on a copy of the chapter:
 * a feedback draft is opened, the room's rules are applied, the draft is settled, and the chapter
 * goes back into the run. Spent stamina then ends the expedition; an answer can also end it by
 * defeat or open a choice of upgrades. Whether a talk is stuck is found out by giving its answers
 * on copies of the run.
 */
#include "services/exploration/room_actions.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/stamina_rules.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/exploration_texts.h"
#include "services/exploration/level_choice.h"
#include "services/exploration/no_expedition.h"
#include "services/exploration/room_battles.h"
#include "services/exploration/room_talk.h"
#include "services/rooms/dialogue_data.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_scenes.h"
#include "services/rooms/room_search_rules.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"

using namespace exploration_texts;

namespace {

bool is_exhausted(const Value& exploration) {
  return StaminaRules::enabled(exploration) && exploration["stamina"].integer("current") == 0;
}

std::string with_hidden_room(std::string body, const Value& answer) {
  return answer.flag("hidden_revealed") ? body + PlayerText::text(kHiddenRoomFound) : body;
}

// While a talk goes on, its next words tell what came of an answer, and the screen shows beneath
// them what it has changed. After the last answer only a receipt is left to do so.
void tell_changes(Value& chapter, const Value& domain, bool goes_on) {
  if (goes_on || InteractionFeedback::is_unchanged(chapter, domain)) {
    chapter.set("interaction_feedback", "draft", nullptr);
    return;
  }
  InteractionFeedback::note(chapter, {{"speaker_id", ""}});
  InteractionFeedback::finish(chapter, "", "");
}

// Tells what came of an option, unless a battle is still to decide it.
void finish_receipt(const ContentDB& content, Value& chapter, const Value& domain,
                    const std::string& room_id, const std::string& option_id, const Value& answer) {
  if (answer.flag("menu_only")) {
    chapter.set("interaction_feedback", "draft", nullptr);
    return;
  }
  // The draft stays open here, whereas a mere menu drops it.
  if (answer.flag("battle_ready")) return;
  // The presence of the field marks a talk, and its value tells whether the talk goes on. False
  // therefore still leads to tell_changes, which then writes a receipt if something has changed.
  if (answer.has("dialogue_continues")) {
    return tell_changes(chapter, domain, answer.flag("dialogue_continues"));
  }
  // An answer without a check counts as a success.
  DialogueData::tag_reply(content, chapter, room_id, option_id,
                          answer.flag("check_succeeded", true));
  const bool goes_down = std::ranges::any_of(answer["effect_feedback"], [](const Value& entry) {
    return Is::one_of(entry["type"], {"advance_floor", "continue_deeper"});
  });
  const std::string text_id = answer.text("player_text_id");
  std::string body = answer.text("player_text");
  // The answer's own text comes before the one looked up by its id. The general line for a
  // finished room is used only if both are empty and no hidden room was found, since that sentence
  // is added first.
  if (body.empty() && !text_id.empty()) body = content.get_text(text_id);
  body = with_hidden_room(body, answer);
  InteractionFeedback::finish(chapter, "", body.empty() ? PlayerText::text(kRoomDone) : body,
                              goes_down ? "descend" : "");
}

// The way to search that the expedition's dungeon has. It doesn't find the same things every time.
Value search_option(const ContentDB& content, Value& chapter) {
  // Takes the first option with a search profile from the dungeon's search room, not from the room
  // he stands in. If the search room has scenes, the current room decides which scene's options
  // are looked through. Null means that there is nothing to search with.
  const Value exploration = chapter["exploration"];
  const Value dungeon =
      content.get_definition("dungeons", StaminaRules::definition_id(exploration));
  const Value room = content.get_definition("rooms", dungeon.text("search_room_id"));
  Value options = room["options"];
  if (!room["scenes"].empty()) {
    const Value here = RoomResolver::_current_room(exploration);
    options = RoomScenes::options(room, RoomScenes::enter(chapter, here, room));
  }
  for (Value option : options) {
    if (!option["search_profile"].is_object()) continue;
    option.set("search_anywhere", true);
    return option;
  }
  return {};
}

// Null means that he may search. The place is checked first, then whether this floor's search is
// used up, then stamina; having exactly the cost is enough.
Value refuse_search(const Value& exploration) {
  if (!exploration.is_object() || !RoomSearchRules::can_search(exploration)) {
    return refusal("search_unavailable", kNoSearchHere);
  }
  if (exploration["effect_flags"].flag(RoomSearchRules::floor_key(exploration))) {
    return refusal("search_used", kSearchedBefore);
  }
  return exploration["stamina"].integer("current") < RoomSearchRules::STAMINA_COST
             ? refusal("search_stamina", kTooTiredToSearch)
             : Value();
}

}  // namespace

Value RoomActions::choose_room_option(const ContentDB& content, RngService& rng, Value& run,
                                      const std::string& option_id) {
  Value chapter = run["chapter1"];
  if (!chapter["exploration"].is_object()) {
    return no_expedition(run);
  }
  // Leaving is granted only while no other answer works. It resolves the room without a receipt
  // and without touching the random streams. Otherwise the id goes on to RoomResolver like any
  // other.
  if (option_id == LEAVE && is_stuck(content, run)) {
    run.set("chapter1", "exploration", RoomResolver::mark_current_resolved(chapter["exploration"]));
    return Object{{"ok", true}};
  }
  const std::string room_id = RoomResolver::_current_room(chapter["exploration"]).text("room_id");
  // Opened while the chapter and its domain still show the state before the answer.
  InteractionFeedback::begin(chapter, PlayerText::text(kInTheRoom), option_id,
                             ChapterContext::domain(run));
  RoomTalk::_tag_room_speaker(content, chapter);
  const Value chosen = RoomResolver::choose(content, rng, chapter, chapter["exploration"],
                                            option_id, ChapterContext::domain(run));
  if (!chosen.flag("ok")) return chosen;
  chapter = chosen["chapter1"];
  // Stored before the receipt is finished, because the receipt reads the domain from the run and
  // has to see what the answer changed.
  if (chosen.has("chapter2")) run.set(ChapterContext::domain_key(run), chosen["chapter2"]);
  finish_receipt(content, chapter, ChapterContext::domain(run), room_id, option_id, chosen);
  run.set("chapter1", chapter);
  // Reads the run, so the chapter had to be put there first. An answer that leads to a battle
  // which can't begin counts as failed, and this is how is_stuck comes to pass over it.
  if (RoomBattles::is_broken_talk(content, run)) {
    return failure("dialogue_battle", "the battle of this answer cannot begin", run);
  }

  // Exhaustion goes before defeat, and both go before gained levels, so an answer that ends the
  // expedition opens no choice of upgrades here.
  if (is_exhausted(chapter["exploration"])) {
    return ExpeditionEndings::begin_stamina_exhaustion(content, run);
  }
  if (chosen.flag("defeated")) return ExpeditionEndings::begin_defeat(content, rng, run);
  // Works on the local chapter and may draw from the streams. Their state is therefore saved
  // afterwards, and the chapter is put into the run a second time.
  const Value raised = LevelChoice::open(content, rng, chapter, chosen.integer("levels_gained"),
                                         LevelChoice::NOTHING);
  if (!raised.flag("ok")) return raised;
  chapter.set("exploration", "exploration_rng_state", rng.export_state());
  run.set("chapter1", chapter);
  return Object{{"ok", true},
                {"effect_feedback", chosen["effect_feedback"].as_array()},
                {"player_text_id", chosen.text("player_text_id")}};
}

bool RoomActions::is_stuck(const ContentDB& content, const Value& run) {
  const Value talk = run["chapter1"]["exploration"]["room_resolution"];
  // Only talks of this kind that wait for an answer can be stuck. One without any options counts
  // as stuck, since none of them succeeds.
  if (!talk.flag("chapter2_dialogue") || talk.text("type") != "room_choice") return false;
  return std::ranges::none_of(talk["options"], [&](const Value& option) {
    const std::string& id = option.text("id");
    // Each trial gets its own copy of the run and its own streams, set to the run's saved state,
    // so that asking changes neither the run nor the real streams.
    Value trial = run;
    RngService rng;
    rng.import_state(run["rng_streams"]);
    // LEAVE has to be ruled out before the call: choose_room_option asks is_stuck about it, and
    // the two would call each other without end.
    return id != LEAVE && choose_room_option(content, rng, trial, id).flag("ok");
  });
}

Value RoomActions::talk_again(const ContentDB& content, Value& run) {
  Value chapter = run["chapter1"];
  // Cleared before the room is begun anew, so that the session of the battle that couldn't begin
  // isn't carried into the talk.
  chapter.set("exploration", "active_battle_session_id", "");
  const Value talk =
      RoomResolver::begin(content, chapter, chapter["exploration"], ChapterContext::domain(run));
  if (!talk.flag("ok")) return talk;
  chapter = talk["chapter1"];
  // The draft belongs to the answer that came to nothing, so it is dropped without a receipt.
  chapter.set("interaction_feedback", "draft", nullptr);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

Value RoomActions::search_current_room(const ContentDB& content, RngService& rng, Value& run) {
  Value chapter = run["chapter1"];
  const Value exploration = chapter["exploration"];
  const Value refused = refuse_search(exploration);
  if (!refused.is_null()) return refused;
  const Value option = search_option(content, chapter);
  if (option.is_null()) {
    return refusal("search_definition", kNothingToSearch);
  }
  InteractionFeedback::begin(chapter, PlayerText::text(kSearch), "search");
  const Value room = RoomResolver::_current_room(exploration);
  // The check is rolled before anything is found, and RoomSearchRules learns only whether it
  // succeeded. The full record is kept further down.
  const Value check = EventResolver::perform_check(
      rng, chapter, Object{{"instance_id", room["instance_id"]}}, option, &content);
  if (!check.flag("ok")) return check;
  const Value found = RoomSearchRules::resolve(content, rng, chapter, exploration, room, option,
                                               check.flag("success"));
  if (!found.flag("ok")) return found;
  chapter = found["chapter1"];
  Value next = found["exploration"];
  // At stairs and deeper exits a search also resolves the room, as "safe". Other rooms keep the
  // state that the search rules gave them.
  if (Is::one_of(room["room_kind"], {"stairs", "deeper_exit"})) {
    next = RoomResolver::mark_current_resolved(next, "safe");
  }
  // The record is kept for each floor, on floor 3 under `hidden_search_check/floor/3`.
  next.set("effect_flags",
           TextFormat::fill("hidden_search_check/floor/%d", {next["current_floor"]}),
           check["record"].as_object());
  next.set("exploration_rng_state", rng.export_state());
  // The search rules hand back chapter and exploration apart, so the changed exploration has to be
  // joined to the chapter before the receipt is finished.
  chapter.set("exploration", next);
  const std::string text = content.get_text(found.text("player_text_id"));
  InteractionFeedback::finish(chapter, "", with_hidden_room(text, found));
  run.set("chapter1", chapter);
  // The ending begins from the run, which by now holds the finds, the receipt and the spent
  // stamina.
  return next["stamina"].integer("current") == 0
             ? ExpeditionEndings::begin_stamina_exhaustion(content, run)
             : Object{{"ok", true}};
}
