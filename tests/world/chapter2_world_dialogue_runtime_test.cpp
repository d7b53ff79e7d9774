/*
 * Puts invented answers into a copy of the game's content and plays them through the dialogue
 * runtime: a talk is opened, the answer chosen, and the returned chapter, domain, error code or
 * receipt examined. The runtime returns the changed state and leaves `before` and `domain` as they
 * were, so the rows of a table don't influence each other. A test that wants to go on from a
 * result has to store it itself. `changed` is loaded anew for each answer and keeps the last one.
 */
#include "services/world/chapter2_world_dialogue_runtime.h"

#include <set>

#include "core/dotted_path.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/text/player_text.h"
#include "world/world_fixture.h"

namespace {

using Talks = Chapter2WorldDialogueRuntime;

// Somebody with an answer that a test makes up.
class DialogueTest : public WorldFixture {
 protected:
  // The random streams come from the same day as the chapter below, so both belong to one state of
  // the game.
  DialogueTest() { rng.import_state(played::run_on_day(9)["rng_streams"]); }

  // What comes of that answer, at the beginning of a talk.
  Value answer(const Value& choice) { return answer_at("C2-E-TEST", choice); }
  Value answer_at(const char* root, const Value& choice) {
    Value bundle = content().export_bundle();
    Value told = choice;
    // Every answer gets the same id, so choose() finds it whatever the test has put into it.
    told.set("choice_id", "IT");
    bundle.push("chapter_dialogues", "chapter_2", "definitions",
                Object{{"id", root},
                       {"speaker", "卡尔"},
                       {"text_id", "text_campaign_hello"},
                       {"completion_text_id", "text_campaign_won"},
                       {"choices", Value::array({told})}});
    // Loading accepts even answers that lead nowhere, so it is left to choose() to refuse them.
    changed.load_unchecked(bundle);
    const Value opened = Talks::open(changed, before, domain, root);
    // Opening has to succeed for refused answers too; otherwise a test could take an error from
    // here for the refusal it expects.
    EXPECT_TRUE(opened.flag("ok")) << opened.text("error");
    return Talks::choose(changed, rng, before, opened["chapter2"], "IT");
  }
  // The lines of the receipt for what has changed since `before`.
  std::string told_of(const Value& after) const {
    const Value receipt = Object{{"before", InteractionFeedback::capture(before)},
                                 {"after", InteractionFeedback::capture(after)}};
    std::string told;
    for (const Value& line : ReceiptLines::typed_lines(receipt, content())) {
      told += line.text("text") + "\n";
    }
    return told;
  }
  Value effect(const Value& effect) { return answer(Object{{"effects", Value::array({effect})}}); }

  ContentDB changed;
  RngService rng;
  Value before = chapter(9);
  Value domain = ChapterContext::create_chapter2();
};

// An answer's effect and what it changes, as places in the chapter or, with "Q.", in its domain.
struct Effect {
  Value effect;
  const char* place;
  Value after;
};

// Each kind of effect has a row here, and the player learns of it by the line that it names.
TEST_F(DialogueTest, ChangesWhatAnAnswerSaysAndTellsOfIt) {
  constexpr char kKarl[] = "unit_ch2_partner_karl";
  // An upgrade of Karl's profile needs him in the party; without him it is refused as
  // "partner_missing".
  before.set("party", "recruited_partners", kKarl,
             Object{{"recruited", true}, {"max_hp", 50}, {"current_hp", 50}});
  // These values let the amounts below run into their limits: 10 health less 50 stops at 1, 5000
  // more stops at the maximum, and 20 gold less 50 stops at 0.
  before.set("prince", "current_hp", 10);
  before.set("gold", 20);
  // Two items, so that consuming one also shows that the other stays.
  before.set("inventory", "story_item_ids", Value::array({"story_a", "story_b"}));
  const int64_t max_hp = before["prince"].integer("max_hp");
  const Effect effects[] = {
      {Object{{"type", "set"}, {"path", "Q.olivia.helped_day"}, {"value", "$day"}},
       "Q.olivia.helped_day", 9},
      {Object{{"type", "gold"}, {"amount", -50}}, "gold", 0},
      {Object{{"type", "xp"}, {"amount", 4}}, "prince.xp", 4},
      {Object{{"type", "next_hire_discount"}, {"amount", 9}}, "flags.next_hire_discount", 9},
      {Object{{"type", "hp_delta_nonlethal"}, {"amount", -50}}, "prince.current_hp", 1},
      {Object{{"type", "hp_delta_nonlethal"}, {"amount", 5000}}, "prince.current_hp", max_hp},
      {Object{{"type", "consume_story_item"}, {"item_id", "story_a"}}, "inventory.story_item_ids",
       Value::array({"story_b"})},
      {Object{{"type", "grant_item_once"}, {"item_id", "artifact_ch1_warm_stone"}},
       "inventory.artifact_ids", Value::array({"artifact_ch1_warm_stone"})},
      {Object{{"type", "next_battle_modifier"}, {"status_resistance_bp", 900}},
       "flags.next_battle_status_resistance_bonus_bp", 900},
      {Object{{"type", "recruit_partner"}, {"unit_id", "unit_ch1_partner_hearn"}},
       "party.recruited_partners.unit_ch1_partner_hearn.recruited", true},
      {Object{{"type", "partner_profile_upgrade"}, {"profile_id", "profile_karl"}},
       "Q.partner_profile_ids", Value::array({"profile_karl"})},
      {Object{{"type", "world_defeat_end_day"}}, "location_id", "map_ch2_guild"},
      {Object{{"type", "noop"}}, "gold", 20},
      {Object{{"type", ""}}, "gold", 20}};
  std::set<std::string_view> tried;
  for (const Effect& row : effects) {
    const Value after = effect(row.effect);
    const std::string place = row.place;
    const auto* const kind = Talks::effect_kind(row.effect.text("type"));
    // Notes the kind as the runtime lists it, for the search at the end for kinds without a row.
    tried.insert(kind->type);
    for (const auto& [field, value] : row.effect.members()) {
      // A whole number in a row says how much, so its field must be the one that the kind names as
      // its amount, such as "status_resistance_bp" for the battle modifier. Texts like "$day" are
      // passed over.
      if (!value.is_int()) continue;
      EXPECT_EQ(field, kind->amount)
          << "The row of '" << kind->type << "' doesn't name the field that says how much.";
    }
    const std::string told = told_of(after["chapter1"]);
    const std::string key = kind->receipt_line;
    const std::string line = key.empty() ? "" : PlayerText::text(key);
    // Only the part of the line before its first '%' is looked for, since a value is filled in
    // there. Without a '%', find() gives npos and substr() takes the whole line. A kind that names
    // no line must leave the receipt empty.
    EXPECT_TRUE(line.empty() ? told.empty()
                             : told.find(line.substr(0, line.find('%'))) != told.npos)
        << "The receipt of '" << kind->type << "' should "
        << (line.empty() ? "tell nothing" : "have the line " + line) << ", but says: " << told;
    ASSERT_TRUE(after.flag("ok")) << place << after.text("error");
    // "Q.olivia.helped_day" is looked up as "olivia.helped_day" in the domain; a place without
    // "Q." is looked up in the chapter.
    EXPECT_EQ(place.starts_with("Q.") ? DottedPath::get(after["chapter2"], place.substr(2))
                                      : DottedPath::get(after["chapter1"], place),
              row.after)
        << place;
    // None of these answers names a next node, so the talk must be over.
    EXPECT_TRUE(after["chapter2"]["world_dialogue"].is_null());
  }
  // A kind added to the runtime fails here until it gets a row above.
  for (const Talks::EffectKind& kind : Talks::effect_kinds()) {
    EXPECT_TRUE(tried.contains(kind.type)) << "No row here tries '" << kind.type << "'.";
  }
}

// An answer that choose() must turn down, and the error code that it gives as the reason.
struct Refusal {
  Value choice;
  const char* code;
};

TEST_F(DialogueTest, RefusesBeforeAnythingIsLost) {
  const auto with = [](const Value& effect) { return Object{{"effects", Value::array({effect})}}; };
  // An answer that starts a battle, with one effect waiting in the list named by `outcome`. Nobody
  // has "story_none", so an effect that consumes it can't succeed.
  const auto fight = [](const char* encounter, const char* outcome, const char* type) {
    return Object{{"action", Object{{"type", "battle"}, {"encounter_id", encounter}}},
                  {outcome, Value::array({Object{{"type", type}, {"item_id", "story_none"}}})}};
  };
  constexpr const char* kRobber = "encounter_ch1_event_sorry_robber";
  // The first row lacks both gold and time, which fixes the order: gold is checked first.
  // "story_a" is missing here because, unlike in the test above, nobody has put it into the
  // inventory.
  const Refusal refusals[] = {
      {Object{{"gold_cost", 1000}, {"time_cost", 1000}}, "insufficient_gold"},
      {Object{{"time_cost", 1000}}, "insufficient_time"},
      {Object{{"next", "nowhere"}}, "chapter2_dialogue_missing"},
      {Object{{"conditions",
               Value::array({Object{{"path", "BUILD.might"}, {"op", "gt"}, {"value", 999}}})}},
       "dialogue_choice_unavailable"},
      {with(Object{{"type", "set"}, {"path", "R.gold"}, {"value", 9}}), "chapter2_dialogue_effect"},
      {with(Object{{"type", "consume_story_item"}, {"item_id", "story_a"}}), "story_item_missing"},
      {with(Object{{"type", "grant_item_once"}, {"item_id", "equipment_none"}}), "item_missing"},
      {with(Object{{"type", "partner_profile_upgrade"}, {"profile_id", "profile_karl"}}),
       "partner_missing"},
      // What could only fail after the battle is refused before it.
      {fight("encounter_none", "effects", "noop"), "dialogue_opponent_missing"},
      {fight(kRobber, "effects", "consume_story_item"), "story_item_missing"},
      {fight(kRobber, "failure_effects", "nonsense"), "chapter2_dialogue_effect"}};
  for (const Refusal& row : refusals) EXPECT_EQ(answer(row.choice).text("code"), row.code);
}

TEST_F(DialogueTest, LeadsWhereAnAnswerSays) {
  // "$topics" returns to the node where the talk began if that is C2-N-TEST. The same answer under
  // C2-E-TEST ends the talk.
  EXPECT_EQ(
      answer_at("C2-N-TEST", Object{{"next", "$topics"}})["chapter2"]["world_dialogue"]["node_id"],
      "C2-N-TEST");
  EXPECT_TRUE(answer(Object{{"next", "$topics"}})["chapter2"]["world_dialogue"].is_null());
  EXPECT_TRUE(answer(Object{{"next", "$day_end"}})["chapter1"].flag("pending_day_end"));
  // The effect already ends the day, so "$day_end" must not leave another ending pending.
  const Value carried = answer(Object{
      {"next", "$day_end"}, {"effects", Value::array({Object{{"type", "world_defeat_end_day"}}})}});
  // The second argument is what a missing flag would count as, so the flag has to be there and be
  // false.
  EXPECT_FALSE(carried["chapter1"].flag("pending_day_end", true));
  EXPECT_FALSE(carried["chapter1"]["flags"].has("rescue_pending_ack"));
  // The action decides here: the answer hands the screen an entry to open and closes the talk,
  // although it also names a next node.
  const Value shop = answer(
      Object{{"next", "morning"},
             {"action", Object{{"type", "exploration_entry"}, {"dungeon_id", "dungeon_a"}}}});
  EXPECT_EQ(shop["ui_action"], (Object{{"type", "entry"}, {"entry_id", "dungeon_a"}}));
  EXPECT_TRUE(shop["chapter2"]["world_dialogue"].is_null());
}

TEST_F(DialogueTest, RemembersWhenThePrinceTalkedToWhom) {
  const char* const place = "Q.last_talks.C2-N-TEST";
  // Takes `before` by reference, so a day that is set later counts in the next question.
  const auto asks = [&](const Value& condition, const Value& now) {
    return Talks::conditions_match(content(), Value::array({condition}), before, now);
  };
  const Value met = Object{{"path", place}, {"op", "gte"}, {"value", 1}};
  // "gt_path" compares with what stands at another path instead of with a fixed value. Here it
  // asks whether today is later than the last talk.
  const Value not_today = Object{{"path", "R.day"}, {"op", "gt_path"}, {"value", place}};
  EXPECT_FALSE(asks(met, domain));
  // Before the first talk there is no day to compare with, and then this condition fails as well.
  EXPECT_FALSE(asks(not_today, domain));
  const Value after = answer_at("C2-N-TEST", Object{{"next", "$topics"}});
  ASSERT_TRUE(after.flag("ok")) << after.text("error");
  // The talk on day 9 has left a 9: at least 1 holds, while 9 is not later than 9. On day 10 the
  // second condition holds too.
  EXPECT_TRUE(asks(met, after["chapter2"]));
  EXPECT_FALSE(asks(not_today, after["chapter2"]));
  before.set("day", 10);
  EXPECT_TRUE(asks(not_today, after["chapter2"]));
}

TEST_F(DialogueTest, ThanksWhoeverHasHelped) {
  const Value paid =
      answer(Object{{"source_claim_id", "test"},
                    {"effects", Value::array({Object{{"type", "gold"}, {"amount", 3}}})}});
  // An answer with a claim marks its task as completed, under the id of the node where the talk
  // began.
  EXPECT_TRUE(paid["chapter1"]["flags"].flag("completed_task/C2-E-TEST"));
  // The domain remembers the claim. Without this line Karl would have nothing to give thanks for,
  // and the answer at the end would be accepted again.
  domain = paid["chapter2"];
  const Value karl = Talks::find_node(changed, before, "C2-N-KARL");
  const auto text = [&](const char* root) {
    return Talks::opening_text(changed, karl, Talks::context_at(before, root, "C2-N-KARL"), before,
                               domain);
  };
  // A talk that begins at another root lacks the thanks, so its text serves as the plain greeting
  // that must follow them.
  EXPECT_EQ(text("C2-N-KARL"), changed.get_text("text_campaign_won") + "\n\n" + text("elsewhere"));
  EXPECT_EQ(answer(Object{{"source_claim_id", "test"}}).text("code"), "dialogue_consumed");
}

TEST_F(DialogueTest, LetsTheMostPressingBegin) {
  Value bundle = content().export_bundle();
  const auto add = [&](const char* id, const char* trigger, int64_t priority) {
    bundle.push("chapter_dialogues", "chapter_2", "world_events",
                Object{{"id", id},
                       {"trigger", trigger},
                       {"location_id", before["location_id"]},
                       {"dialogue_root", "C2-N-GRAY"},
                       {"selection_weight", 0},
                       {"priority", priority},
                       {"once_per_chapter", true}});
  };
  // Priority 2 goes before 1, and between equals the id decides: "a" wins although "b" was added
  // first. Weights don't matter for mandatory events, as all of them are 0 here.
  add("late", "arrival_mandatory", 1);
  add("b", "arrival_mandatory", 2);
  add("a", "arrival_mandatory", 2);
  add("weightless", "arrival_random", 0);
  changed.load_unchecked(bundle);
  // Each call starts from the same domain, so an event that one call has used up is still there
  // for the next.
  const auto begin = [&](const char* moment) {
    return Talks::trigger(changed, rng, before, domain, Value::array({moment}));
  };
  const Value begun = begin("arrival_mandatory");
  EXPECT_EQ(begun["chapter2"]["consumed_events"], Value::array({"a"}));
  EXPECT_FALSE(begin("arrival_random").flag("ok"));  // nothing can be drawn
  // No event here waits for this moment, and the result has to say so explicitly, since a missing
  // flag would count as true.
  EXPECT_FALSE(begin("manual").flag("triggered", true));
}

}  // namespace
