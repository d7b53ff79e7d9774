/*
 * Shows the prince's sheet: a card with his level, health and experience, a row of tabs, and the
 * content of the tab that game.state.character_tab names. A press on a tab stores its id and
 * redraws, and character_dialog then runs the build function from the matching row of kTabs.
 * Passives and artifacts are built here, the other three tabs come from character_tabs.h. Drafts
 * for skills and equipment live in the screen state, so they outlast these redraws and are reset
 * only when the sheet is entered from another context.
 */
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/experience.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/content_detail_panel.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/character_tabs.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBack;

constexpr char kName[] = "text_player_leonna_name";
constexpr char kPrince[] = "unit_ch1_prince";
constexpr char kLevel[] = "text_code_ui_character_dialog_d5e764306d6b";
constexpr char kHealth[] = "text_code_ui_character_dialog_b880b1b3099e";
constexpr char kExperience[] = "text_code_ui_character_dialog_2c52f4a01212";

constexpr char kNothingLearned[] = "text_code_ui_character_dialog_5f86ee55e05b";
constexpr char kLearned[] = "text_code_ui_character_dialog_7e0e60a0eb15";
constexpr char kBlessing[] = "text_code_ui_character_dialog_2e4daef568d0";
constexpr char kFromBelow[] = "text_code_ui_character_dialog_cbb61024d1ef";
constexpr char kBeggarBlessing[] = "text_code_ui_character_dialog_f6d6f6529be0";
constexpr char kBeggar[] = "text_code_ui_character_dialog_5f8ba717ef5d";
constexpr char kTrait[] = "text_code_ui_character_dialog_df697b61da31";

constexpr char kNoArtifacts[] = "text_code_ui_character_dialog_43b664ab331b";
constexpr char kOwned[] = "text_code_ui_character_dialog_44ef666b3d15";
constexpr char kPending[] = "text_code_ui_character_dialog_241f676e051c";

void add_prince(GameView& game, Control& head) {
  const Value prince = game.chapter()["prince"];
  auto& card = head.add<Panel>(Phase8Art::frame(20)).add<Row>(24);
  card.add(Phase8Art::portrait(kPrince, {180, 205}));
  auto& about = card.add<Column>(10).grow_width();
  about.set_content_align(Align::kCenter);
  const auto add_line = [&](const char* text, const std::vector<Value>& values) {
    about.add(UiDesign::text(TextFormat::fill(PlayerText::text(text), values), UiDesign::META));
  };
  // Writes the two numbers and draws the same pair as a bar, so the line and the bar can't
  // disagree.
  const auto add_share = [&](const char* text, int64_t value, int64_t most) {
    add_line(text, {value, most});
    GameView::add_bar(about, value, most, UiDesign::GREEN);
  };
  add_line(kLevel, {prince.integer("level")});
  add_share(kHealth, prince.integer("current_hp"), prince.integer("max_hp"));
  // The goal depends on the current level; a prince without one counts as level 1.
  add_share(kExperience, prince.integer("xp"), Experience::xp_required(prince.integer("level", 1)));
}

// What the prince has learned for good, and what others have left him.
void passives_tab(GameView& game, Dialog& dialog) {
  const Value chapter = game.chapter();
  const Value prince = chapter["prince"];
  const std::string beggar = beggars_help(chapter);
  const Value traits = prince["pursuer_trait_snapshots"];
  const Value levels = prince["upgrade_levels"];
  // Has to name each source that is shown below, or the tab would claim that nothing was learned
  // above a filled grid.
  if (prince["endpoint_passive_ids"].empty() && levels.empty() &&
      prince["demon_blessing_ids"].empty() && traits.empty() && beggar.empty()) {
    dialog.add_text(kNothingLearned, UiDesign::BODY, UiDesign::MUTED);
  }
  auto& grid = ContentTile::add_grid(dialog.body);
  // For what has its words here or in a snapshot instead of in the upgrades of the content. The
  // texts are captured by value, because the press comes long after this function has returned.
  const auto add_told = [&](const std::string& id, const std::string& title,
                            const std::string& about) {
    ContentTile::add_named(game, grid, id, title, [&game, id, title, about] {
      ContentDetailPanel::open(game.dialogs, title, about, id);
    });
  };
  if (!beggar.empty()) {
    add_told("passive_beggar_blessing", PlayerText::text(kBeggarBlessing), beggar);
  }
  // The tiles differ only in the line that tells where the upgrade came from.
  const auto add_upgrade = [&](const std::string& id, const std::string& state) {
    ContentTile{"upgrades", id, state}.add_to(game, grid);
  };
  for (const Value& id : prince["endpoint_passive_ids"]) add_upgrade(id.as_text(), kFromBelow);
  // Here the keys are the upgrade ids and the values their levels, unlike the plain lists of ids
  // around it: a member with the value 3 puts 3 into kLearned.
  for (const auto& [id, level] : levels.members()) {
    add_upgrade(std::string(id), TextFormat::fill(PlayerText::text(kLearned), {level}));
  }
  for (const Value& id : prince["demon_blessing_ids"]) add_upgrade(id.as_text(), kBlessing);
  // Traits are snapshots that carry their own name and description, so nothing is looked up by
  // their id.
  for (const Value& trait : traits) {
    add_told(trait.text("id"), trait.text("name"),
             PlayerText::text(kTrait) + "\n\n" + trait.text("description"));
  }
}

void artifacts_tab(GameView& game, Dialog& dialog) {
  const Value owned = game.chapter()["inventory"]["artifact_ids"];
  // Loot of the expedition is listed apart from what is owned. An artifact that is in both lists
  // gets two tiles, one for each state.
  const Value pending = game.expedition()["pending_loot"]["artifact_ids"];
  if (owned.empty() && pending.empty()) {
    dialog.add_text(kNoArtifacts, UiDesign::BODY, UiDesign::MUTED);
  }
  auto& grid = ContentTile::add_grid(dialog.body);
  for (const Value& id : owned) ContentTile{"artifacts", id.as_text(), kOwned}.add_to(game, grid);
  for (const Value& id : pending) {
    ContentTile{"artifacts", id.as_text(), kPending}.add_to(game, grid);
  }
}

// The parts of the sheet, by the names that the screen remembers.
struct Tab {
  // Does two jobs: it is the value kept in character_tab and the caption wherever the display
  // isn't English. Changing it also changes which stored tab is recognised.
  const char* id;
  const char* english;
  void (*build)(GameView& game, Dialog& dialog);
};
// The order of the rows is the order of the buttons.
constexpr Tab kTabs[] = {{"状态", "Status", status_tab},
                         {"装备", "Gear", gear_tab},
                         {"技能", "Skills", skills_tab},
                         {"被动", "Passives", passives_tab},
                         {"魔具", "Relics", artifacts_tab}};

void add_tabs(GameView& game, Control& head) {
  const bool english = DisplayLocale::is_english();
  auto& row = head.add<Row>(10);
  for (const Tab& tab : kTabs) {
    // Captures only the pointer to the id, which stays valid because it points to a literal. The
    // stored id is the same in both languages, so switching the language keeps the tab.
    auto& button = game.add_action(row, english ? tab.english : tab.id, [&game, id = tab.id] {
      game.state.character_tab = id;
      game.redraw();
    });
    // English captions are set smaller, 28 instead of 36.
    Phase8Art::decorate_button(button, game.state.character_tab == tab.id)
        .set_font_size(english ? 28 : 36)
        .set_min_height(100);
  }
}

// Has the pictures of all tabs come while the player still looks at the first.
void fetch_pictures(const Value& chapter) {
  const Value prince = chapter["prince"];
  const Value inventory = chapter["inventory"];
  for (const auto& [id, level] : prince["upgrade_levels"].members()) {
    Phase8ItemArt::fetch(std::string(id));
  }
  // All four lists hold plain ids and can share a loop; the learned upgrades above are keyed by id
  // and need their own.
  for (const Value& ids : {prince["endpoint_passive_ids"], prince["demon_blessing_ids"],
                           prince["learned_skill_ids"], inventory["artifact_ids"]}) {
    for (const Value& id : ids) Phase8ItemArt::fetch(id.as_text());
  }
  // Pictures belong to the kind of equipment, hence the definition and not the instance.
  for (const Value& piece : inventory["equipment_instances"]) {
    Phase8ItemArt::fetch(piece.text("definition_id"));
  }
}

}  // namespace

// The flag decides whether there is a helper at all, and the gold in hand how strong he is. So the
// text has to be made anew for each drawing, as his numbers can change with the gold.
std::string beggars_help(const Value& chapter) {
  if (chapter["flags"][BeggarQuestRules::BLESSING_KEY].empty()) return "";
  const Value stats = BeggarQuestRules::summon_stats(chapter.integer("gold"));
  return TextFormat::fill(PlayerText::text(kBeggar),
                          {stats["max_hp"], stats["attack"], stats["defense"], stats["agility"]});
}

// Who the prince is by now: what he can do, wears, has learned and owns.
void character_dialog(GameView& game) {
  ScreenState& state = game.state;
  // Runs only on entering the sheet. Without this test each change of tab would throw away the
  // skills being drafted, the filters and the page of equipment.
  if (state.draft_context_id != "character") {
    state.draft_context_id = "character";
    // The draft starts from the skills that the prince can use now.
    state.draft_skills = RuntimeBuildResolver::usable_skills(game.content, game.chapter());
    state.equipment_filters = {};
    state.equipment_page = 0;
  }
  Dialog& dialog = game.open_dialog(kName, PlayerText::text(kName) + "/" + state.character_tab);
  dialog.keeps_height = true;
  fetch_pictures(game.chapter());
  add_prince(game, dialog.head());
  add_tabs(game, dialog.head());
  // A stored name that matches no row builds nothing, which leaves the card and the tabs to choose
  // from.
  for (const Tab& tab : kTabs) {
    if (state.character_tab == tab.id) tab.build(game, dialog);
  }
  dialog.add_way_back(kBack, [&game] { game.turn_to(""); });
}
