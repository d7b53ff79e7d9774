/*
 * Lists the sample pages, each a name with a function that brings fresh SampleServices to the
 * moment when that page is due. The functions write straight into run, cycle and screen state
 * instead of playing, so fields that belong together have to be kept in step by hand. Several
 * begin with a run from played, which replaces the whole run, so their own changes must come after
 * it. SamplePage::all joins the pages of the journey with the lists for profile, battles and
 * expeditions.
 */
#include "ui_dev/gallery/sample_pages.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/event_resolver.h"
#include "services/saves/testing/played.h"
#include "services/text/player_text.h"
#include "services/world/player_interaction_projection.h"
#include "ui_dev/time_sand/time_sand_story.h"

namespace {

using Game = SampleServices;

// Opens a page of the journey.
template <const char* page>
void open(Game& game) {
  game.state.page = page;
}

// The prince has found a bow and a second stone.
void show_receipt(Game& game) {
  const Value stone = "artifact_ch1_warm_stone";
  const Value bow =
      Object{{"instance_id", "thing/1"}, {"definition_id", "equipment_ch1_light_string_bow"}};
  const auto owned = [](const Value& equipment, const Value& artifacts) {
    return Object{{"equipment_instances", equipment}, {"artifact_ids", artifacts}};
  };
  // The receipt tells a difference, so both inventories are complete: the stone's id stands once
  // before and twice after, which makes one stone gained besides the bow. Likewise gold goes from
  // 30 to 42, a gain of 12, and health from 100 to 88, a loss of 12.
  const Value before = owned(Value::array(), Value::array({stone}));
  const Value after = owned(Value::array({bow}), Value::array({stone, stone}));
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/1"},
                      {"title", "text_map_ch1_refugee_settlement"},
                      {"body", "text_map_ch1_refugee_settlement_description"},
                      {"before", Object{{"gold", 30}, {"hp", 100}, {"inventory", before}}},
                      {"after", Object{{"gold", 42}, {"hp", 88}, {"inventory", after}}}});
}

void show_victory(Game& game) {
  show_receipt(game);
  // Has to follow show_receipt, which replaces the whole pending object and would drop the mark.
  game.run.set("chapter1", "interaction_feedback", "pending", "won", true);
}

// What a lesson has done, told by whoever gave it.
void show_answer(Game& game) {
  game.run.set("chapter1", "location_id", "map_ch1_refugee_settlement");
  // Here a speaker_id takes the place of the receipt's title. The lesson shows as 75 - 30 = 45
  // gold spent and one skill that the list before doesn't have.
  game.run.set("chapter1", "interaction_feedback", "pending",
               Object{{"id", "feedback/3"},
                      {"speaker_id", "speaker_cook"},
                      {"body", "text_map_ch1_refugee_settlement_description"},
                      {"before", Object{{"gold", 75}, {"skills", Value::array()}}},
                      {"after", Object{{"gold", 30},
                                       {"skills", Value::array({"skill_ch1_prince_lacerate"})}}}});
}

void show_move(Game& game) {
  game.state.page = "move";
  // Written by hand, not worked out from the map, so source, target and cost are simply what the
  // page is to show. show_last_move builds on the cost of 3.
  game.state.move = Object{{"enabled", true},
                           {"time_cost", 3},
                           {"source_map_id", "map_ch1_temporary_base"},
                           {"target_map_id", "map_ch1_refugee_settlement"}};
}

// Somebody who has come up to the prince.
void show_event(Game& game) {
  RngService rng;
  // The event is drawn with the streams that the run holds, not with a fresh generator. What the
  // draw uses up stays in this local service and isn't written back to the run.
  rng.import_state(game.run["rng_streams"]);
  game.run.set("chapter1", "current_event",
               EventResolver::create_diagnostic_instance(
                   game.content(), rng, game.run["chapter1"],
                   "event_ch1_settlement_hungry_child")["event_instance"]);
}

// A place with everybody who is there.
void visit(Game& game, const char* place) {
  game.run.set("chapter1", "location_id", place);
  game.run.set("chapter1", "location_panel_open", true);
}
constexpr char kCamp[] = "map_ch1_temporary_base";
constexpr char kSettlement[] = "map_ch1_refugee_settlement";
constexpr char kGuild[] = "map_ch1_adventurer_guild";

void meet(Game& game, const char* place, const std::string& name) {
  // Must come first: the objects below are projected from chapter1, which has to hold the new
  // place by then.
  visit(game, place);
  game.state.page = "npc";
  // The object is found by the name that the player reads, so callers pass the shown text and not
  // an id. If no name matches, state.npc stays as it was; if several do, the last one wins.
  for (const Value& object :
       PlayerInteractionProjection::objects(game.content(), game.run["chapter1"], Value::array())) {
    if (object.text("name") == name) game.state.npc = object;
  }
}

void ask_for(Game& game, const char* place, const char* service_id) {
  visit(game, place);
  // Only the page and the service change, so a person chosen before by meet stays in state.npc.
  game.state.page = "service";
  game.state.service_id = service_id;
}

// The border guild, and a prince who carries a blade with an effect of its own.
void show_armoury(Game& game) {
  // Replaces the run that the constructor made, so gold, blade and intro flag can only be set
  // afterwards.
  game.run = played::run_on_day(11);
  game.run.set("chapter1", "gold", 500);
  game.run.set("chapter1", "prince", "equipment", "weapon", "equipment_ch1_last_watch_blade");
  game.run.set("chapter2", "intro_seen", true);
  ask_for(game, "map_ch2_guild", "service_ch2_equipment_shop");
}

// More than one has been learned to choose from, and one of it isn't new.
void show_choice(Game& game) {
  // Dexterity already has level 1 and is offered again below, beside two upgrades that get no
  // level here. That puts a known and a new upgrade side by side in one choice.
  game.run.set("chapter1", "prince", "upgrade_levels", "upgrade_ch1_dexterity", 1);
  game.run.set("chapter1", "world_level_up", "blocking_choice",
               Object{{"type", "level_up"},
                      {"schema_version", 3},
                      {"choice_id", "level/2"},
                      {"candidate_ids", Value::array({"upgrade_ch1_might", "upgrade_ch1_dexterity",
                                                      "upgrade_ch1_constitution"})}});
}

void show_pursuer(Game& game) {
  game.run.set("chapter1", "day", 7);
  game.run.set("chapter1", "day7_pursuer_state", "preparation");
}

// Fourteen things, one of them rare and one worn.
void show_sale(Game& game) {
  game.state.page = "equipment_sale";
  Value things = Value::array();
  const Value definitions = game.content().get_definitions("equipment");
  // Numbers start at 10 and follow the size of the list before the push, so fourteen things get
  // thing/10 to thing/23. All have two digits, which keeps their order the same whether compared
  // as text or as numbers.
  const auto add = [&](const Value& definition) {
    const std::string id = "thing/" + std::to_string(things.size() + 10);
    things.push(Object{{"instance_id", id},
                       {"definition_id", definition["id"]},
                       {"rarity", definition["rarity"]}});
  };
  // Common things fill at most thirteen places.
  for (const Value& definition : definitions) {
    if (definition.text("rarity") == "common" && things.size() < 13) add(definition);
  }
  // With thirteen common things there is room for just one rare one, because the limit is now 14.
  // Were there fewer common definitions, more rare ones would fill the gap.
  for (const Value& definition : definitions) {
    if (definition.text("rarity") == "rare" && things.size() < 14) add(definition);
  }
  game.run.set("chapter1", "inventory", "equipment_instances", things);
  // Refers to the first thing added above, whose number is 0 + 10. It has to change along with the
  // numbering in add.
  game.run.set("chapter1", "prince", "equipped_instance_ids", Object{{"weapon", "thing/10"}});
}

// Named arrays rather than literals, since a string literal can't be a template argument. Each use
// of the template is then a plain function without captures, as SamplePage::prepare needs.
constexpr char kNextDay[] = "next_day";
constexpr char kJournal[] = "journal";

// Opens a part of the prince's sheet, when he has learned and found a few things.
template <const char* tab>
void open_sheet(Game& game) {
  game.state.page = "character";
  game.state.character_tab = tab;
  // Both levels are gathered in this value and reach the run with the one set below; without that
  // set they would be lost.
  Value prince = game.run["chapter1"]["prince"];
  prince.set("upgrade_levels", "upgrade_ch1_might", 2);
  prince.set("upgrade_levels", "upgrade_ch1_keen_edge", 1);
  game.run.set("chapter1", "prince", prince);
  // Appends to what the run already owns instead of replacing it, so the sheet shows the starting
  // things too.
  game.run.push("chapter1", "inventory", "artifact_ids", "artifact_ch1_blood_crystal");
  for (const char* const id : {"equipment_ch1_goblin_cleaver", "equipment_ch1_wolf_tooth_knife"}) {
    // The definition's id serves as the instance's id as well, which is unique only as long as
    // each definition is listed once.
    game.run.push("chapter1", "inventory", "equipment_instances",
                  Object{{"instance_id", id}, {"definition_id", id}});
  }
}
// The state holds a tab by its Chinese label, not by a number or an English key, so these have to
// agree with the labels of the sheet.
constexpr char kStatus[] = "状态";
constexpr char kGear[] = "装备";
constexpr char kSkills[] = "技能";
constexpr char kPassives[] = "被动";
constexpr char kArtifacts[] = "魔具";

// A talk of the later chapters, at one of its nodes.
void talk(Game& game, int64_t day, const char* place, const char* node) {
  game.run = played::run_on_day(day);
  // Asked only after the run has been replaced, because the key depends on the run. show_carter
  // counts on its being chapter2 on day 8.
  const std::string domain = ChapterContext::domain_key(game.run);
  game.run.set("chapter1", "location_id", place);
  game.run.set(domain, "intro_seen", true);
  // The talk is placed at its node without the steps that lead there. Root and node are the same
  // here, which fits a talk that starts at this node; a later node needs its root set afterwards,
  // as in show_carter.
  game.run.set(domain, "world_dialogue",
               Object{{"root_id", node}, {"node_id", node}, {"day", day}, {"location_id", place}});
}

// The carter who takes the prince over the pass, once he has been paid.
void show_carter(Game& game) {
  talk(game, 8, "map_ch2_relay", "first_paid");
  // Only the root changes. The current node stays first_paid, so the talk is shown in its middle
  // and still knows where it began.
  game.run.set("chapter2", "world_dialogue", "root_id", "C2-E-FIRST-MORNING");
}

// The clerk behind the pass, when one of her fighters has been paid already.
void show_clerk(Game& game) {
  talk(game, 9, "map_ch2_guild", "C2-N-CLERK");
  // Set after talk, which has put a new run in place.
  game.run.set("chapter1", "gold", 500);
  game.run.set("chapter1", "party", "hireling",
               Object{{"unit_id", "unit_ch2_hireling_archer_b"}, {"current_hp", 40}});
}

// The border guild, once the pledge house has nothing left to offer.
void show_border_guild(Game& game) {
  game.run = played::run_on_day(11);
  visit(game, "map_ch2_guild");
  game.run.set("chapter1", "flags", "guild_fee_notice_seen", true);
  game.run.set("chapter2", "intro_seen", true);
  // Written to chapter2 directly, whereas the fee notice above is a flag of chapter1; the page
  // needs the marks from both parts of the run.
  game.run.set("chapter2", "fortress", "closed", true);
}

// The evening of the auction, when somebody has bidden for the prince.
void show_auctioneer(Game& game) {
  game.run = played::run_on_day(14);
  // Each chapter keeps its pursuer elsewhere: the first in chapter1's day7_pursuer_state, this one
  // under chapter2 and the next under chapter3. The names of their states differ too.
  game.run.set("chapter2", "pursuer", "state", "preparation");
  game.run.set("chapter2", "bid", "horse");
}

// The same on the way to the outer gate.
void show_gatekeeper(Game& game) {
  game.run = played::run_on_day(21);
  game.run.set("chapter3", "pursuer", "state", "waiting");
  game.run.set("chapter1", "flags", "chapter3_action_lock", true);
}

// Who would walk into the evening of the seventh day.
void show_last_move(Game& game) {
  show_move(game);
  game.run.set("chapter1", "day", 7);
  // Equals the time_cost of 3 that show_move has set, so this walk takes exactly 3 out of 3.
  // Change the two numbers together.
  game.run.set("chapter1", "time_current", 3);
}

// Two who could come along, and one place.
void show_companions(Game& game) {
  for (const char* const id : {"unit_ch1_partner_hearn", "unit_ch1_partner_ailin"}) {
    game.run.set("chapter1", "party", "recruited_partners", id, "recruited", true);
  }
  // Both are recruited, but this field holds a single id, so the second partner is left without
  // the place.
  game.run.set("chapter1", "party", "active_partner_id", "unit_ch1_partner_hearn");
  game.run.set("chapter1", "series", "ailin", "state", 5);
  // Comes last, so that the object for the table is projected from a chapter1 that already knows
  // both partners.
  meet(game, kCamp, "战术桌");
}

// The gate, after the last pursuer of a first campaign, or of one that ends with a final battle.
template <int64_t cycle_number, size_t page = 0>
void tell_time_sand(Game& game) {
  game.run = played::finished_campaign(cycle_number);
  // The cycle still names the run from the constructor, so it has to be pointed at the new one.
  game.cycle.set("active_run_id", game.run["run_id"]);
  // The key is the profile's id, a slash and the identity of the run, here "sample/" and the rest.
  // It must be built from the finished run, and in the same form as the entries of sand_told.
  game.state.sand_story = game.cycle.text("profile_id") + "/" + TimeSandStory::identity(game.run);
  // Pages count from 0, so tell_time_sand<1, 4> opens the fifth.
  game.state.sand_page = page;
}

std::vector<SamplePage> world_pages() {
  // The entry for the map prepares nothing, because fresh services already stand at that moment.
  // Lambdas in this table can't capture, since prepare is a plain function pointer. Names should
  // be unique: the search in SamplePage::at stops at the first match.
  return {
      {"intro", [](Game& game) { game.run.set("chapter1", "intro_seen", false); }},
      {"error", [](Game& game) { game.state.error = "text_code_ui_phase7_ui_a1da3b5c2a0e"; }},
      {"choice", show_choice},
      {"receipt", show_receipt},
      {"victory", show_victory},
      {"event", show_event},
      {"day7_pursuer", show_pursuer},
      {"day14_pursuer", show_auctioneer},
      {"day21_pursuer", show_gatekeeper},
      {"person_receipt", show_answer},
      {"npc", [](Game& game) { meet(game, kSettlement, PlayerText::text("text_speaker_healer")); }},
      {"npc_clerk", [](Game& game) { meet(game, kGuild, PlayerText::text("text_speaker_clerk")); }},
      {"npc_child",
       [](Game& game) { meet(game, kSettlement, PlayerText::text("text_speaker_child")); }},
      {"training_yard", [](Game& game) { meet(game, kCamp, "训练空地"); }},
      {"tactics_table", show_companions},
      {"service",
       [](Game& game) {
         // meet goes first, because it sets the page to npc and ask_for then turns it into
         // service. The other way round the person's page would stay open.
         meet(game, kSettlement, PlayerText::text("text_speaker_cook"));
         ask_for(game, kSettlement, "service_ch1_settlement_meal");
       }},
      {"training", [](Game& game) { ask_for(game, kCamp, "service_ch1_base_train_might"); }},
      {"lesson", [](Game& game) { ask_for(game, kGuild, "service_ch1_guild_train_sweep"); }},
      {"healing", [](Game& game) { ask_for(game, kSettlement, "service_ch1_settlement_healing"); }},
      {"hirelings",
       [](Game& game) {
         // The menu for hiring isn't a page of its own but a flag on top of the clerk's npc page.
         meet(game, kGuild, PlayerText::text("text_speaker_clerk"));
         game.state.hire_menu = true;
       }},
      {"hire", [](Game& game) { ask_for(game, kGuild, "service_ch1_guild_hire_archer"); }},
      {"crystals",
       [](Game& game) { ask_for(game, kGuild, "service_ch1_guild_crystal_purification"); }},
      {"shop", [](Game& game) { ask_for(game, kGuild, "service_ch1_guild_artifact_shop"); }},
      {"equipment_shop", show_armoury},
      {"location", [](Game& game) { visit(game, kSettlement); }},
      {"location_camp", [](Game& game) { visit(game, kCamp); }},
      {"location_guild", [](Game& game) { visit(game, kGuild); }},
      {"location_border_guild", show_border_guild},
      {"talk_clerk", show_clerk},
      {"talk_on_the_way", show_carter},
      {"talk_menu", [](Game& game) { talk(game, 9, "map_ch2_town", "cook_menu"); }},
      {"talk_menu_late", [](Game& game) { talk(game, 16, "map_ch3_market", "ladle_menu"); }},
      {"move", show_move},
      {"move_last", show_last_move},
      {"next_day", open<kNextDay>},
      {"journal", open<kJournal>},
      {"equipment_sale", show_sale},
      {"map", [](Game&) {}},
      {"time_sand", tell_time_sand<1>},
      {"time_sand_looks_back", tell_time_sand<1, 1>},
      {"time_sand_turns", tell_time_sand<1, 4>},
      {"time_sand_fails", tell_time_sand<4, 4>},
      {"character", open_sheet<kStatus>},
      {"character_effects",
       [](Game& game) {
         // The covenant is added to the things that open_sheet has already put into the inventory.
         open_sheet<kStatus>(game);
         game.run.push("chapter1", "inventory", "artifact_ids", "artifact_ch1_blood_covenant");
         game.state.shows_effects = true;
       }},
      {"character_gear", open_sheet<kGear>},
      {"character_skills", open_sheet<kSkills>},
      {"character_passives", open_sheet<kPassives>},
      {"character_artifacts", open_sheet<kArtifacts>},
  };
}

}  // namespace

const std::vector<SamplePage>& SamplePage::all() {
  // Built at the first call, so it doesn't depend on the order in which the files' statics are set
  // up. Later calls return the same vector, which SamplePage::at needs when it compares an
  // iterator from one call with the end from another.
  static const std::vector<SamplePage> pages = [] {
    std::vector<SamplePage> all = world_pages();
    for (const auto& more : {profile_pages(), battle_pages(), expedition_pages()}) {
      all.insert(all.end(), more.begin(), more.end());
    }
    return all;
  }();
  return pages;
}
