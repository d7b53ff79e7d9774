// The half-dragon who asks for help, and the valley of her mother.
#include "services/content/content_db.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/daily_chat.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/offer_words.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

using button_texts::kLeave;

constexpr char kHalfDragon[] = "speaker_ch3_half_dragon";
constexpr char kHalfDragonName[] = "text_code_ui_dragon_dialogs_8563e744650d";
constexpr char kRedDragon[] = "speaker_ch3_red_dragon";
constexpr char kRedDragonName[] = "text_code_ui_dragon_dialogs_d711e8bcb607";

constexpr char kPlea[] = "text_code_ui_dragon_dialogs_1716179733a4";
constexpr char kHelp[] = "text_code_ui_dragon_dialogs_649c162953b6";
constexpr char kRefuse[] = "text_code_ui_dragon_dialogs_4d32f2f33c6e";
constexpr char kWaits[] = "text_code_ui_dragon_dialogs_c74c7d54db75";
constexpr char kGo[] = "text_code_ui_dragon_dialogs_adb86228592c";
constexpr char kQuiet[] = "text_code_ui_dragon_dialogs_978c74bc32c5";

constexpr char kValley[] = "text_code_ui_dragon_dialogs_be0ab989cc0a";
constexpr char kGuardian[] = "text_code_ui_dragon_dialogs_60ff48da0bd0";
constexpr char kFace[] = "text_code_ui_dragon_dialogs_cf43dbd8ca35";
constexpr char kFaceDetail[] = "text_code_ui_dragon_dialogs_ff7908cbc4f5";
constexpr char kAsleep[] = "text_code_ui_dragon_dialogs_24404d624e47";
constexpr char kExpects[] = "text_code_ui_dragon_dialogs_f63e6893aec8";
constexpr char kOffer[] = "text_code_ui_dragon_dialogs_1a9ba2e00f22";
constexpr char kOfferDetail[] = "text_code_ui_dragon_dialogs_72426555d8c5";
constexpr char kOfferTitle[] = "text_code_ui_dragon_dialogs_23a5c5b6bc17";
constexpr char kGive[] = "text_code_ui_dragon_dialogs_546e9112528d";
constexpr char kThanked[] = "text_code_ui_dragon_dialogs_82c03b1c821a";
constexpr char kReceived[] = "text_code_ui_dragon_dialogs_01d3a7e3e4cd";

Value quest_of(const GameView& game) {
  return DragonQuestRules::preview(game.chapter(), game.run().text("run_id"));
}

void add_task(GameView& game, Dialog& dialog, const char* title, const char* detail,
              const Command& command) {
  dialog.add_option("task", title, detail, [&game, command] {
    game.state.page.clear();
    game.send(command);
  });
}

void add_offer(GameView& game, Dialog& dialog, const Value& held) {
  Value names = Value::array();
  for (const Value& id : held) names.push(game.name_of("artifacts", id.as_text()));
  const std::string relics = TextFormat::joined(names, "、");
  const std::string gift = held.size() > 1 ? DragonQuestRules::BLESSING : DragonQuestRules::PRAISE;
  const std::string detail = TextFormat::fill(
      PlayerText::text(kOfferDetail),
      {relics, game.name_of("upgrades", gift), OfferWords::about(game, "upgrades", gift)});
  dialog.add_option("task", TextFormat::fill(PlayerText::text(kOffer), {relics}), detail,
                    [&game, detail] {
                      UiConfirmPanel::open(game.dialogs, kOfferTitle, detail, kGive, [&game] {
                        game.send({"Chapter1Service.offer_dragon_relics",
                                   {"dragon-offering/" + game.run().text("run_id")}});
                      });
                    });
}

}  // namespace

void half_dragon_dialog(GameView& game) {
  const ChatPartner partner{kHalfDragon, kHalfDragon, PlayerText::text(kHalfDragonName),
                            "half_dragon"};
  if (partner.show_answer(game)) return;
  const Value quest = quest_of(game);
  Dialog& dialog = game.open_person(kHalfDragon, partner.name);
  if (quest.flag("can_offer_help")) {
    dialog.add_speech(kPlea);
    add_task(game, dialog, kHelp, "", {"Chapter1Service.answer_dragon_help", {true}});
    add_task(game, dialog, kRefuse, "", {"Chapter1Service.answer_dragon_help", {false}});
  } else if (quest.flag("valley_unlocked")) {
    dialog.add_speech(kWaits);
    add_task(game, dialog, kGo, "", {"Chapter1Service.enter_dragon_valley"});
  } else {
    dialog.add_speech(kQuiet);
  }
  partner.add_question(game, dialog);
  dialog.add_way_back(kLeave, [&game] { game.turn_to(""); });
}

void dragon_valley_dialog(GameView& game) {
  const Value quest = quest_of(game);
  const ChatPartner partner{kRedDragon, kRedDragon, PlayerText::text(kRedDragonName),
                            "dragon_valley"};
  const bool is_guarded = quest.flag("can_face_guardian");
  if (!is_guarded && partner.show_answer(game)) return;
  Dialog& dialog = game.open_dialog(kValley);
  dialog.add_scene(DragonQuestRules::VALLEY);
  if (is_guarded) {
    dialog.add_speech(kGuardian);
    add_task(game, dialog, kFace, kFaceDetail, {"Chapter1Service.start_dragon_guardian"});
  } else {
    if (Phase8Art::has_portrait(kRedDragon)) {
      dialog.body.add(Phase8Art::dialogue_portrait(kRedDragon));
    }
    dialog.add_text(kRedDragonName, UiDesign::BODY, UiDesign::GOLD);
    if (quest.flag("can_offer_relics")) {
      dialog.add_speech(kExpects);
      add_offer(game, dialog, quest["held_relic_ids"]);
    } else if (quest.text("stage") == "completed") {
      const std::string gift = quest.text("reward_id");
      dialog.add_speech(kThanked);
      dialog.add_text(
          TextFormat::fill(PlayerText::text(kReceived), {game.name_of("upgrades", gift)}),
          UiDesign::META, UiDesign::GREEN);
      dialog.add_text(game.description_of("upgrades", gift), UiDesign::META, UiDesign::MUTED);
    } else {
      dialog.add_speech(kAsleep);
    }
    partner.add_question(game, dialog);
  }
  dialog.add_way_back(kLeave, [&game] {
    game.state.page.clear();
    game.send({"Chapter1Service.leave_dragon_valley"});
  });
}
