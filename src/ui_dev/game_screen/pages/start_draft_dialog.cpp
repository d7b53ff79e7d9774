#include "services/content/content_db.h"
#include "services/profile/starting_draft.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kTakeAlong;

constexpr char kTitle[] = "text_code_ui_phase7_ui_0b0bf0029d5b";
constexpr char kPick[] = "text_code_ui_phase7_ui_abf154b592bb";
constexpr char kWhatYouCan[] = "text_code_ui_start_draft_what_you_can";
constexpr char kLaidAnew[] = "text_code_ui_start_draft_laid_anew";
constexpr char kOffered[] = "text_code_ui_phase7_ui_6e8f45a519e4";
constexpr char kPicked[] = "text_code_ui_phase7_ui_4bd8761241d5";
constexpr char kTier[] = "text_code_ui_phase7_ui_e5bcf82b9cde";
constexpr char kReroll[] = "text_code_ui_phase7_ui_c2ec98e2547b";
constexpr char kLeft[] = "text_code_ui_phase7_ui_a27ff98e183c";

void add_offer(GameView& game, Dialog& dialog, const Value& draft) {
  auto& tiles = ContentTile::add_choices(dialog.body);
  for (const Value& id : draft["candidate_ids"]) {
    const std::string tier = TextFormat::uppercase(
        game.content.get_definition("artifacts", id.as_text()).text("acquisition_tier"));
    ContentTile{
        "artifacts", id.as_text(), tier + PlayerText::text(kTier), kTakeAlong,
        [&game, id, version = draft["offer_version"]] {
          game.send_profile("select", Object{{"artifact_id", id}, {"offer_version", version}});
        }}
        .add_to(game, tiles);
  }
}

void add_reroll(GameView& game, Dialog& dialog, const Value& draft) {
  const int64_t cost = draft["config"].integer("reroll_cost");
  const auto offered = static_cast<size_t>(draft.integer("candidate_count"));
  dialog.add_text(
      TextFormat::fill_named(game.content.get_text("text_phase7_reroll"), Object{{"cost", cost}}),
      30, UiDesign::MUTED);
  dialog.add_action(
      filled_text(kReroll, {cost}),
      [&game, version = draft["offer_version"]] {
        game.send_profile("reroll", Object{{"offer_version", version}});
      },
      game.cycle.integer("balance") >= cost && draft["pool"].size() > offered);
}

}  // namespace

// What the prince takes along from the beginning. With the last pick he sets out.
void start_draft_dialog(GameView& game) {
  const Value draft = game.cycle["start_draft"];
  const Value picked = draft["selected_ids"];
  const int64_t count = StartingDraft::starting_pick_count(draft);
  const auto done = static_cast<int64_t>(picked.size());
  Dialog& dialog = open_profile_dialog(game, kTitle);
  add_balance(game, dialog);
  dialog.add_text(filled_text(kPick, {done + 1, count}), 36);
  dialog.add_text(kWhatYouCan, 30, UiDesign::MUTED);
  if (done + 1 < count) dialog.add_text(kLaidAnew, 30, UiDesign::MUTED);
  dialog.add_text(filled_text(kOffered, {draft["candidate_count"]}), 30, UiDesign::MUTED);
  if (done > 0) {
    Value names = Value::array();
    for (const Value& id : picked) names.push(game.name_of("artifacts", id.as_text()));
    dialog.add_text(PlayerText::text(kPicked) + TextFormat::joined(names, "、"), 30,
                    UiDesign::GOLD);
  }
  add_offer(game, dialog, draft);
  add_reroll(game, dialog, draft);
  dialog.footer.add(UiDesign::text(filled_text(kLeft, {count - done}), 30, UiDesign::MUTED))
      .set_text_align(Align::kCenter, Align::kCenter)
      .grow_width();
}
