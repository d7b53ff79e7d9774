// What the prince gets for a chapter's last battle, and where he stands after it.
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/legacy_progress.h"
#include "services/content/content_db.h"
#include "services/text/attribute_names.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

using button_texts::kChoose;
using button_texts::kIntoChapter3;
using button_texts::kLearn;
using button_texts::kTakeAlong;
using button_texts::kToMenu;
using button_texts::kUpTheSteps;

// By the day of the battle: the dialog's title, what is said, and the way to the next morning.
struct Milestone {
  int64_t day;
  const char* title;
  const char* text;
  const char* go_on;
};
// The order matters, since milestone_of picks entries by index: 0 for day 7, 1 for day 14, 2 for
// day 21. A new row put in between would shift the texts of the days after it.
constexpr Milestone kMilestones[] = {
    {7, "text_code_ui_phase7_ui_9a95b881b73c", "text_code_ui_phase7_ui_1512840dcbee",
     "text_code_ui_phase7_ui_ad3920a4b69b"},
    {14, "text_code_ui_phase7_ui_9e5513a57bf2", "text_code_ui_phase7_ui_102561739086",
     "text_code_ui_phase7_ui_fcbc58d3b4c0"},
    {21, "text_code_ui_phase7_ui_54d9c57d25d2", "text_code_ui_phase7_ui_1921c2cad0a0",
     "text_code_ui_phase7_ui_60d3cde8495b"}};

constexpr char kSpoils[] = "text_code_ui_phase7_ui_fd9371293125";
constexpr char kGrown[] = "text_code_ui_phase7_ui_313e8aa6745c";

// What a choice is still good for when the last day is over.
constexpr char kOneMore[] = "text_code_ui_phase7_ui_one_more";
constexpr char kRelicIsLast[] = "text_code_ui_phase7_ui_relic_is_last";
constexpr char kRelicCounts[] = "text_code_ui_phase7_ui_relic_counts";
constexpr char kGrowthComesLate[] = "text_code_ui_phase7_ui_growth_comes_late";
constexpr char kOneMoreBattle[] = "text_code_ui_phase7_ui_one_more_battle";

constexpr char kCarried[] = "text_code_ui_phase7_ui_e0d0c4df3318";

// Whatever day is neither 7 nor 21 gets the middle entry, so a day outside the table still yields
// texts and the index stays within bounds.
const Milestone& milestone_of(int64_t day) {
  return day == 21 ? kMilestones[2] : day == 7 ? kMilestones[0] : kMilestones[1];
}

// Takes one of the rewards on offer.
Command choose(const Value& journal, const Value& selected) {
  const Value choice = journal["choice"];
  // The id is put together from the transaction and the choice, not from the reward taken. Two
  // clicks on different tiles of the same choice therefore carry the same operation id.
  const std::string operation =
      journal.text("transaction_id") + "/choice/" + choice.text("choice_id");
  // The day becomes part of the command's name, so day 7 sends
  // CampaignMilestoneService.choose_day7. Going through milestone_of keeps the ending to 7, 14 or
  // 21, the days in the table. The journal's revision goes along with the choice it was read with.
  return {"CampaignMilestoneService.choose_day" +
              std::to_string(milestone_of(journal.integer("milestone_day")).day),
          {operation, journal["revision"], choice["choice_id"], selected}};
}

// A click on the tile does not take the trait yet. It opens the description, and the command is
// sent from the button there. Trait and command are captured by value because both clicks come
// after this function has returned.
void add_trait(GameView& game, Control& grid, const Value& trait, const Command& command) {
  const auto show = [&game, trait, command] {
    ContentDetailPanel::open(game.dialogs, trait.text("name"), trait.text("description"),
                             trait.text("id"), kLearn, [&game, command] { game.send(command); });
  };
  ContentTile::add_named(game, grid, trait.text("id"), trait.text("name"), show,
                         trait.text("description"));
}

// Whether the journey ends with a chapter's last battle, once its rewards are chosen.
bool ends_journey(const Value& journal) {
  // Both must hold: day 21, and a cycle before the first one with a final challenge. The cycle is
  // read from the run inside the journal, not from game.run().
  return journal["milestone_day"] == 21 && CycleProgressionRules::number(journal["working_run"]) <
                                               CycleProgressionRules::FIRST_FINAL_CYCLE;
}

// Says what a reward of the last battle is still worth. With a battle to come, growth gets one
// line (kOneMoreBattle) and a relic two (kOneMoreBattle, kRelicCounts). When the journey is over,
// growth gets kGrowthComesLate and a relic kRelicIsLast and kRelicCounts.
void add_worth(Dialog& dialog, bool is_over, bool is_growth) {
  if (!is_over) dialog.add_text(kOneMoreBattle, UiDesign::META, UiDesign::GOLD);
  if (!is_growth) {
    if (is_over) dialog.add_text(kRelicIsLast, UiDesign::META, UiDesign::GOLD);
    // The number is filled in from LegacyProgress, so the sentence stays right when the rule
    // changes.
    dialog.add_text(
        TextFormat::fill(PlayerText::text(kRelicCounts), {LegacyProgress::PER_ARTIFACT}),
        UiDesign::META, UiDesign::GOLD);
  } else if (is_over) {
    dialog.add_text(kGrowthComesLate, UiDesign::META, UiDesign::GOLD);
  }
}

// Goes to the main shell without sending a command, unlike the buttons that end the campaign or go
// on with it.
void add_way_to_title(GameView& game, Dialog& dialog) {
  dialog.add_way_back(kToMenu, [&game] { game.open_shell("main"); });
}

void add_artifact(GameView& game, Dialog& dialog, const std::string& id) {
  // Checked before the grid is made, so that a missing artifact leaves no empty grid in the
  // dialog.
  if (id.empty()) return;
  ContentTile{"artifacts", id, kCarried}.add_to(game, ContentTile::add_grid(dialog.body));
}

// The last thing that was chosen, since the next choice otherwise looks the same.
void add_last_choice(GameView& game, Dialog& dialog, const Value& journal) {
  const Value rewards = journal["selected_rewards"];
  // Must come before the next line: with no rewards, size() - 1 would not be a valid index. This
  // is the case at the first choice, when the dialog has nothing to look back on.
  if (rewards.empty()) return;
  // The newest reward is taken to be at the end of the list. It holds just an id, so the name is
  // looked for among the upgrades and then among the journal's traits. If both know the id, the
  // trait's name wins.
  const std::string id = rewards[rewards.size() - 1].text("selected_id");
  std::string name;
  if (!game.content.get_definition("upgrades", id).empty()) name = game.name_of("upgrades", id);
  for (const Value& trait : journal["trait_snapshots"]) {
    if (trait["id"] == id) name = trait.text("name");
  }
  if (name.empty()) return;  // gold in place of a reward
  dialog.add_text(TextFormat::fill(PlayerText::text(kOneMore), {PlayerText::resolve(name)}),
                  UiDesign::META, UiDesign::GREEN);
}

}  // namespace

// Shows one choice at a time from the journal in game.cycle. The type of the choice decides which
// tiles are built, and each tile leads to a command made by choose.
void milestone_rewards_dialog(GameView& game) {
  const Value journal = game.cycle["campaign_transition"];
  const Value choice = journal["choice"];
  const std::string type = choice.text("type");
  const Milestone& milestone = milestone_of(journal.integer("milestone_day"));
  Dialog& dialog = open_profile_dialog(game, milestone.title);
  dialog.add_text(milestone.text, 34);
  // With no choice open there is nothing to pick, so the dialog offers just the way on and returns
  // before tiles are built.
  if (choice.empty()) {
    dialog.add_way_on(milestone.go_on, [&game] { game.retry_profile(); });
    return;
  }
  add_last_choice(game, dialog, journal);
  const bool is_over = ends_journey(journal);
  // Follows the table's day, not the journal's own number. On days 7 and 14 nothing is said about
  // how long a reward will last.
  if (milestone.day == 21) add_worth(dialog, is_over, type == "level_up");
  // Levels come from the journal's run, the same one ends_journey reads, and not from game.run().
  const Value known = journal["working_run"]["chapter1"]["prince"]["upgrade_levels"];
  auto& grid = ContentTile::add_choices(dialog.body);
  for (const Value& candidate : choice["candidate_ids"]) {
    const std::string id = candidate.as_text();
    // Built anew for each candidate and held by value in the lambda, since the click comes when
    // the loop and the journal variable are gone.
    const Command command = choose(journal, candidate);
    const auto take = [&game, command] { game.send(command); };
    if (type == "pursuer_trait") {
      // A candidate is just an id, while the tile needs name and description. These come from the
      // snapshot with the same id; a candidate without a snapshot gets no tile.
      for (const Value& trait : journal["trait_snapshots"]) {
        if (trait["id"] == candidate) add_trait(game, grid, trait, command);
      }
    } else if (type == "level_up") {
      // The tile is given the level he would reach, not the one he has: an upgrade at level 2 is
      // offered with 3.
      ContentTile{"upgrades", id, kGrown, kLearn, take, known.integer(id) + 1}.add_to(game, grid);
    } else {
      // Whoever goes nowhere any more takes nothing along.
      ContentTile{"artifacts", id, kSpoils, is_over ? kChoose : kTakeAlong, take}.add_to(game,
                                                                                         grid);
    }
  }
}

// The second chapter is over; the prince may rest here.
void chapter2_complete_dialog(GameView& game) {
  constexpr char kTitle[] = "text_code_ui_phase7_ui_69524efad3b4";
  constexpr char kText[] = "text_code_ui_phase7_ui_62b4e3c40fd2";
  constexpr char kAhead[] = "text_code_ui_phase7_ui_c627bc0efcfa";
  constexpr char kNoMore[] = "text_code_ui_phase7_ui_62397b315624";
  constexpr char kEnd[] = "text_code_ui_phase7_ui_e597fd46fa53";
  // These four are static because the lambda named end uses them without capturing them, and it
  // runs after this function has returned. The texts above are needed only while the dialog is
  // built.
  static constexpr char kAsk[] = "text_code_ui_phase7_ui_a953112ed37b";
  static constexpr char kAskText[] = "text_code_ui_phase7_ui_b0a4ae23bba0";
  static constexpr char kYes[] = "text_code_ui_phase7_ui_65a1e36a1baf";
  static constexpr char kNo[] = "text_code_ui_phase7_ui_68d85f140499";

  // Whether there is a third chapter is read from the content: it counts as present once this map
  // is defined. The answer picks the text, adds the way into chapter 3 and decides where the
  // ending button goes.
  const bool goes_on = !game.content.get_definition("maps", "map_ch3_hideout").empty();
  Dialog& dialog = open_profile_dialog(game, kTitle);
  dialog.add_text(kText, 38, UiDesign::GOLD);
  dialog.add_text(goes_on ? kAhead : kNoMore, UiDesign::META, UiDesign::MUTED);
  add_artifact(game, dialog,
               game.run()["campaign"]["milestones"]["day14"].text("selected_artifact_id"));
  if (goes_on) {
    dialog.add_way_on(kIntoChapter3,
                      [&game] { game.send({"CampaignMilestoneService.continue_day15"}); });
  }
  add_way_to_title(game, dialog);
  // Ending the campaign is asked about once more. The command goes out from kYes in the confirm
  // panel, not from the dialog's own button.
  const auto end = [&game] {
    UiConfirmPanel::open(
        game.dialogs, kAsk, kAskText, kYes,
        [&game] { game.send({"Chapter1Service.end_completed_campaign"}); }, kNo);
  };
  // The dialog gets exactly one way on in either case. If chapter 3 has taken it, ending becomes a
  // way back; otherwise ending is the way on.
  goes_on ? dialog.add_way_back(kEnd, end) : dialog.add_way_on(kEnd, end);
}

// The last day is over.
void chapter3_complete_dialog(GameView& game) {
  constexpr char kTitle[] = "text_code_ui_phase7_ui_be1d0fee1be0";
  constexpr char kText[] = "text_code_ui_phase7_ui_cf1938841cd3";
  constexpr char kCycles[] = "text_code_ui_phase7_ui_f34b875533db";
  constexpr char kGold[] = "text_code_ui_phase7_ui_426e3feec22e";
  constexpr char kEnd[] = "text_code_ui_phase7_ui_3a72fd0bdd43";

  const int64_t cycle = CycleProgressionRules::number(game.run());
  Dialog& dialog = open_profile_dialog(game, kTitle);
  dialog.add_speech(kText);
  // Names this cycle and the next: in cycle 2 the text is filled with 2 and 3.
  dialog.add_text(TextFormat::fill(PlayerText::text(kCycles), {cycle, cycle + 1}), UiDesign::META,
                  UiDesign::GOLD);
  const Value reward = game.run()["campaign"]["milestones"]["day21"]["reward"];
  // Gold gets a line of text and an artifact a tile. A reward of another kind, or none, adds
  // nothing.
  if (reward.text("kind") == "gold") dialog.add_text(kGold, UiDesign::META);
  if (reward.text("kind") == "artifact") add_artifact(game, dialog, reward.text("id"));
  add_way_to_title(game, dialog);
  // Ends the campaign at once, without the confirm panel the second chapter puts in between.
  dialog.add_way_on(kEnd, [&game] { game.send({"Chapter1Service.end_completed_campaign"}); });
}

// From the fourth cycle on somebody still waits behind the gate.
void final_challenge_dialog(GameView& game) {
  constexpr char kCycle[] = "text_code_ui_phase7_ui_b602a67c471b";
  constexpr char kText[] = "text_code_ui_phase7_ui_1690a76a3bd6";
  constexpr char kReady[] = "text_code_ui_phase7_ui_325c838e3219";
  constexpr char kReadyDetail[] = "text_code_ui_phase7_ui_7aa470c9be36";
  static constexpr char kYou[] = "text_code_ui_phase7_ui_e03b07153dbf";
  static constexpr char kState[] = "text_code_ui_phase7_ui_6837e1f663a0";

  const std::string place = CycleProgressionRules::FINAL_MAP_ID;
  Dialog& dialog = open_profile_dialog(game, game.name_of("maps", place).c_str());
  dialog.add_scene(place);
  dialog.add_text(
      TextFormat::fill(PlayerText::text(kCycle), {CycleProgressionRules::number(game.run())}), 38,
      UiDesign::GOLD);
  dialog.add_speech(game.description_of("maps", place));
  dialog.add_text(kText, 34);
  // Everything in the card is read at the click, so the panel shows the prince as he is then, not
  // as he was when the dialog opened.
  dialog.add_card(kReady, kReadyDetail, [&game] {
    const Value prince = game.chapter()["prince"];
    // The attributes are the final values of his build, while health and skills come from the
    // chapter's prince.
    const Value stats = game.prince_build()["profile"]["final_stats"];
    Value attributes = Value::array();
    for (const char* const key : {"might", "dexterity", "constitution", "willpower"}) {
      attributes.push(AttributeNames::of(key) + " " + stats[key].to_text());
    }
    Value skills = Value::array();
    for (const Value& id : prince["equipped_skill_ids"]) {
      skills.push(game.name_of("skills", id.as_text()));
    }
    // The four values fill the text in this order: current health, greatest health, attributes
    // side by side, skills one to a line. The text's placeholders have to keep to it.
    ContentDetailPanel::open(
        game.dialogs, kYou,
        TextFormat::fill(PlayerText::text(kState),
                         {prince["current_hp"], prince["max_hp"],
                          TextFormat::joined(attributes, "  "), TextFormat::joined(skills, "\n")}));
  });
  add_way_to_title(game, dialog);
  dialog.add_way_on(kUpTheSteps, [&game] { game.send({"FinalChallengeService.start"}); })
      .set_style(Part::kNormal, Phase8Art::frame(20, Color::hex(0xe4c7b0)));
}
