#include "engine/control/grid.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/text/player_text.h"
#include "ui_dev/art/feature_icon_art.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/character_tabs.h"
#include "ui_dev/inventory/ui_draft.h"
#include "ui_dev/ui_motion.h"
#include "ui_dev/ui_paper_dialog.h"

namespace {

using button_texts::kSettleSkills;

constexpr int64_t kPlaces = 3;

constexpr char kTitle[] = "text_code_ui_skills_tab_e5de00fda953";
constexpr char kChanged[] = "text_code_ui_skills_tab_217f5541b9bc";
constexpr char kEquipped[] = "text_code_ui_skills_tab_0d4764005ea5";
constexpr char kLearned[] = "text_code_ui_skills_tab_597c6dc6e696";
constexpr char kEmpty[] = "text_code_ui_skills_tab_902c8fb577af";
constexpr char kPlace[] = "text_code_ui_skills_tab_eeaab7b336bf";
constexpr char kPutAt[] = "text_code_ui_skills_tab_112e3652b5e2";
constexpr char kPushesOut[] = "text_code_ui_skills_tab_pushes_out";
constexpr char kForgotten[] = "text_code_ui_skills_tab_466340a736f0";
constexpr char kTakeOut[] = "text_code_ui_skills_tab_a2b54b76620d";

void change_draft(GameView& game, const Value& skills) {
  game.state.draft_skills = skills;
  game.redraw();
}

// The button that puts a skill at a place; it names the one that would have to go.
std::string caption_of(const GameView& game, const Value& draft, const Value& changed,
                       int64_t place) {
  std::string caption = TextFormat::fill(PlayerText::text(kPutAt), {place + 1});
  for (const Value& id : draft) {
    if (changed.contains(id)) continue;
    const std::string name = PlayerText::resolve(game.name_of("skills", id.as_text()));
    caption += "\n" + TextFormat::fill(PlayerText::text(kPushesOut), {name});
  }
  return caption;
}

// Tells about a skill, and where among the others it can stand.
void show_skill(GameView& game, const std::string& id) {
  constexpr float kButtonHeight = 104;
  const Value draft = game.state.draft_skills;
  UiPaperDialog panel(game.dialogs, 850, 100, 24);
  panel.overlay().set_level(20);
  panel.header().set_gap(20);
  panel.header().add(FeatureIconArt::view(id, {112, 112}));
  panel.add_title(game.name_of("skills", id), 42, UiDesign::GOLD);
  auto body = std::make_unique<Column>(20);
  body->add(UiDesign::text(game.story_of("skills", id), 34));
  body->add(UiDesign::text(game.description_of("skills", id), 34));
  const Weak<Control> overlay(&panel.overlay());
  const auto add_choice = [&](Control& parent, const std::string& caption, const Value& changed,
                              bool stands_out = false) {
    auto& button = game.add_action(parent, caption, [&game, overlay, changed] {
      UiMotion::dismiss(overlay, [&game, changed] { change_draft(game, changed); });
    });
    Phase8Art::decorate_button(button, stands_out).set_font_size(32).set_min_height(kButtonHeight);
  };
  // Another place would cost the skill that stands there.
  const int64_t free_place = draft.contains(id) ? kPlaces : static_cast<int64_t>(draft.size());
  auto& places = body->add<Row>(14);
  for (int64_t place = 0; place < kPlaces; ++place) {
    const Value changed =
        UiDraft::place_skill(draft, game.chapter()["prince"]["learned_skill_ids"], id, place);
    add_choice(places, caption_of(game, draft, changed, place), changed, place == free_place);
  }
  if (draft.contains(id) && draft.size() > 1) {
    Value others = draft;
    others.erase(draft.index_of(id));
    add_choice(*body, kTakeOut, others);
  }
  panel.open(std::move(body), panel.add_button(button_texts::kBack, kButtonHeight));
}

void add_place(GameView& game, Control& grid, int64_t place) {
  const Value draft = game.state.draft_skills;
  const bool is_taken = place < static_cast<int64_t>(draft.size());
  const std::string id = is_taken ? draft[place].as_text() : "skill_empty";
  auto& tile = game.add_action(
      grid, "", [&game, id] { show_skill(game, id); }, is_taken);
  tile.set_min_height(220);
  auto& column = tile.add<Column>(8);
  column.set_content_align(Align::kCenter);
  auto& icon = column.add(FeatureIconArt::view(id, {104, 112}));
  icon.set_align(Align::kCenter, Align::kStart);
  if (!is_taken) icon.set_opacity(0.45f);
  const std::string name =
      is_taken ? std::to_string(place + 1) + "  " + PlayerText::resolve(game.name_of("skills", id))
               : PlayerText::text(kEmpty);
  column.add(UiDesign::text(name, 30)).set_text_align(Align::kCenter, Align::kStart);
}

}  // namespace

// The three skills that the prince tries in battle, in their order, and all that he could use.
void skills_tab(GameView& game, Dialog& dialog) {
  const Value prince = game.chapter()["prince"];
  const Value draft = game.state.draft_skills;
  const bool is_changed = draft != prince["equipped_skill_ids"];
  Column& head = dialog.head();
  head.add(UiDesign::text(
      PlayerText::resolve(kTitle) + (is_changed ? PlayerText::resolve(kChanged) : ""),
      UiDesign::META, UiDesign::GOLD));
  const Value usable = RuntimeBuildResolver::usable_skills(game.content, game.chapter());
  if (usable != prince["equipped_skill_ids"]) {
    head.add(UiDesign::text(kForgotten, UiDesign::META, UiDesign::RED));
  }
  head.add(UiDesign::section_heading(kEquipped));
  auto& places = head.add<Grid>(static_cast<int>(kPlaces), Vec2{14, 14}).grow_width();
  for (int64_t place = 0; place < kPlaces; ++place) add_place(game, places, place);

  dialog.body.add(UiDesign::section_heading(kLearned));
  auto& grid = ContentTile::add_grid(dialog.body);
  for (const Value& skill : prince["learned_skill_ids"]) {
    const std::string id = skill.as_text();
    std::string name = PlayerText::resolve(game.name_of("skills", id));
    if (draft.contains(skill)) {
      name += PlayerText::resolve(
          TextFormat::fill(PlayerText::text(kPlace), {draft.index_of(skill) + 1}));
    }
    ContentTile::add_named(game, grid, id, name, [&game, id] { show_skill(game, id); });
  }
  dialog.add_way_on(
      kSettleSkills,
      [&game] {
        const char* const command = game.in_expedition() ? "ExplorationService.set_equipped_skills"
                                                         : "Chapter1Service.set_equipped_skills";
        game.send({command, {game.state.draft_skills}});
      },
      is_changed && !draft.empty());
}
