// The bodies of the two kinds of shops.
#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/economy/artifact_shop.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_shop.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_item_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/offer_words.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/inventory/equipment_detail.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

using button_texts::kBack;

constexpr char kPurse[] = "text_code_ui_shop_dialogs_a8db1b3dec1a";
constexpr char kDaily[] = "text_code_ui_shop_dialogs_51ffae120b53";
constexpr char kNothing[] = "text_code_ui_shop_dialogs_e34c2016254f";
constexpr char kPrice[] = "text_code_ui_shop_dialogs_2883ef543360";
constexpr char kBuy[] = "text_code_ui_shop_dialogs_e513cdcd4e15";
constexpr char kOffer[] = "text_code_ui_shop_dialogs_49b1536e9d9d";
constexpr char kTake[] = "text_code_ui_shop_dialogs_6721684e8787";
constexpr char kIfWorn[] = "text_code_ui_shop_dialogs_if_worn";
constexpr char kTier[] = "text_code_ui_shop_dialogs_88749239f226";

// A thing on the shelf.
struct Offer {
  std::string id;
  std::string item_id;
  std::string category;
  int64_t price;
  bool enabled;
  std::string reason;  // why it can't be bought
};

void buy(GameView& game, const Offer& offer) {
  game.state.return_after_receipt = Object{{"page", "service"},
                                           {"service_id", game.state.service_id},
                                           {"location_id", game.chapter()["location_id"]}};
  use_service(game, game.state.service_id, offer.id);
}

// What a thing does, and where it is worn.
std::string about(const GameView& game, const Offer& offer) {
  if (offer.category != "equipment") return OfferWords::about(game, offer.category, offer.item_id);
  const Value definition = game.content.get_definition("equipment", offer.item_id);
  return EquipmentDetail::kind_of(definition) + "\n" +
         game.description_of(offer.category, offer.item_id);
}

// What it would change for the prince, before he pays for it: as if he had it already.
std::string changes(const GameView& game, const Offer& offer) {
  if (offer.category != "equipment") return "";
  const Value piece = Object{{"instance_id", "shelf"}, {"definition_id", offer.item_id}};
  Value chapter = game.chapter();
  chapter.push("inventory", "equipment_instances", piece);
  EquipmentDetail detail;
  detail.compare(game.content, chapter, piece);
  std::string text = "\n" + PlayerText::text(kIfWorn);
  for (const std::string& change : detail.changes) text += "\n" + change;
  return text;
}

void add_offer(GameView& game, Dialog& dialog, const Offer& offer) {
  const std::string name = game.name_of(offer.category, offer.item_id);
  const std::string about = ::about(game, offer);
  auto& row = dialog.body.add<Row>(18);
  if (Phase8ItemArt::has_item(offer.item_id)) {
    row.add(Phase8ItemArt::view(offer.item_id, {156, 170}));
  }
  game.add_card(
      row,
      // What was bought has no price any more.
      offer.price > 0 ? TextFormat::fill(PlayerText::text(kPrice), {name, offer.price}) : name,
      offer.reason.empty() ? about : about + "\n" + offer.reason,
      [&game, offer, name, about] {
        UiConfirmPanel::open(
            game.dialogs, TextFormat::fill(PlayerText::text(kBuy), {name}),
            TextFormat::fill(PlayerText::text(kOffer), {offer.price, about + changes(game, offer)}),
            kTake, [&game, offer] { buy(game, offer); }, UiConfirmPanel::CANCEL, offer.item_id);
      },
      offer.enabled);
}

void add_purse(const GameView& game, Dialog& dialog) {
  dialog.add_text(TextFormat::fill(PlayerText::text(kPurse), {game.chapter()["gold"]}),
                  UiDesign::META, UiDesign::GOLD);
}

}  // namespace

void add_artifact_shop(GameView& game, Dialog& dialog, const Value& gate) {
  std::string& tier = game.state.artifact_shop_tier;
  add_purse(game, dialog);
  auto& tabs = dialog.body.add<Row>(20);
  for (const char* const other : {"c", "b"}) {
    const std::string caption =
        TextFormat::fill(PlayerText::text(kTier), {TextFormat::uppercase(other)});
    auto& tab = game.add_action(
        tabs, caption,
        [&game, other] {
          game.state.artifact_shop_tier = other;
          game.redraw();
        },
        tier != other);
    if (tier != other) continue;
    Phase8Art::decorate_button(tab, true)
        .set_style(Part::kDisabled, tab.style(Part::kNormal))
        .set_color(Part::kDisabled, UiDesign::INK);
  }
  const Value shop = game.content.get_definition("services", game.state.service_id);
  bool is_empty = true;
  for (const Value& offer :
       BalanceRevisionRules::daily_offers(game.chapter(), shop, &game.content)) {
    const std::string artifact = offer.text("artifact_id");
    if (game.content.get_definition("artifacts", artifact).text("acquisition_tier") != tier) {
      continue;
    }
    const Value own =
        ArtifactShop::artifact_offer_availability(game.content, game.chapter(), offer);
    add_offer(
        game, dialog,
        {offer.text("id"), artifact, "artifacts", offer.integer("gold_cost"),
         gate.flag("enabled") && own.flag("enabled"),
         gate.flag("enabled") ? own.text("reason") : PlaceWords::present_reasons(gate["reasons"])});
    is_empty = false;
  }
  if (is_empty) dialog.add_text(kNothing, UiDesign::BODY, UiDesign::MUTED);
  dialog.add_way_back(kBack, [&game] { back_to_person(game); });
}

void add_equipment_shop(GameView& game, Dialog& dialog, const Value& gate) {
  add_purse(game, dialog);
  dialog.add_text(kDaily, UiDesign::META, UiDesign::MUTED);
  for (const Value& offer : EquipmentShop::daily_equipment_offers(game.content, game.chapter())) {
    const std::string id = offer.text("id");
    const Value own = EquipmentShop::equipment_offer_availability(
        game.content, game.chapter(), ChapterContext::domain(game.run()), id);
    add_offer(game, dialog,
              {id, id, "equipment", own.integer("gold_cost"),
               gate.flag("enabled") && own.flag("enabled"), own.text("reason")});
  }
  dialog.add_way_back(kBack, [&game] { back_to_person(game); });
}
