/*
 * Sells one piece or a batch of equipment and writes the receipt for it. Both ways first ask
 * refuse, then begin a receipt on a chapter taken from the run, let EquipmentSelling make the
 * sale, and close the receipt on the chapter that comes back. The run gets that chapter only in
 * finish, so a refused sale leaves it without a half-written receipt.
 */
#include "services/world/equipment_sale.h"

#include "core/text_format.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/equipment_selling.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "services/world/world_texts.h"

using namespace world_texts;

namespace {

constexpr char kTalkFirst[] = "text_code_service_chapter1_service_6e638d8626c1";
constexpr char kSale[] = "text_code_service_chapter1_service_0e2ec97b804d";
constexpr char kSold[] = "text_code_service_chapter1_service_e99e9307d6cc";
constexpr char kNotByTheHeap[] = "text_code_service_chapter1_service_2d7fb6e66f89";
constexpr char kOnlyByItself[] = "text_code_service_chapter1_service_61a5543b1e8b";
constexpr char kSoldSeveral[] = "text_code_service_chapter1_service_727d24885254";
constexpr char kSoldOne[] = "text_code_service_chapter1_service_5ab31f7570bf";

// Why nobody can think of selling now; null when nothing is in the way.
Value refuse(const Value& run) {
  if (run["chapter1"]["flags"].flag("chapter3_action_lock")) {
    return refusal("chapter3_milestone", kWorldIsClosed, run);
  }
  return ChapterContext::has_open_dialogue(run) ? refusal("dialogue_pending", kTalkFirst) : Value();
}

// The first piece that must not go by the heap, or "".
std::string valuable_piece(const ContentDB& content, const Value& chapter, const Value& ids) {
  // Answers the first such id in the order asked for. An id that matches no piece is passed over
  // here and left to the sale itself.
  for (const Value& id : ids) {
    for (const Value& piece : chapter["inventory"]["equipment_instances"]) {
      if (piece["instance_id"] == id && !EquipmentBatchPolicy::allowed(content, chapter, piece)) {
        return id.to_text();
      }
    }
  }
  return "";
}

// Expects the chapter from the sale, with the receipt already begun on it.
Value finish(Value& run, Value chapter, const std::string& body) {
  InteractionFeedback::finish(chapter, "", body);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}

}  // namespace

Value EquipmentSale::sell_equipment(Value& run, const std::string& instance_id) {
  const Value refused = refuse(run);
  if (!refused.is_null()) return refused;
  Value chapter = run["chapter1"];
  // Must come before the sale, because the sale hands back the chapter that finish goes on with.
  InteractionFeedback::begin(chapter, PlayerText::text(kSale), instance_id);
  const Value sold = EquipmentSelling::sell_equipment(chapter, instance_id);
  if (!sold.flag("ok")) return sold;
  return finish(run, sold["chapter1"], TextFormat::fill(PlayerText::text(kSold), {sold["gold"]}));
}

Value EquipmentSale::sell_equipment_batch(const ContentDB& content, Value& run,
                                          const Value& instance_ids) {
  const Value refused = refuse(run);
  if (!refused.is_null()) return refused;
  Value chapter = run["chapter1"];
  // Tested before the receipt and the sale, so a single valuable piece stops the whole batch while
  // nothing has been sold.
  const std::string valuable = valuable_piece(content, chapter, instance_ids);
  if (!valuable.empty()) {
    // The list of skipped pieces names just the first one found; others may turn up when the
    // player tries again without it.
    Value kept = refusal(kNotByTheHeap);
    kept.push("skipped", Object{{"id", valuable}, {"reason", PlayerText::text(kOnlyByItself)}});
    return kept;
  }
  InteractionFeedback::begin(chapter, PlayerText::text(kSale), "batch");
  const Value sold = EquipmentSelling::sell_equipment_batch(chapter, instance_ids);
  if (!sold.flag("ok")) return sold;
  Value lines = Value::array();
  for (const Value& item : sold["sold"]) {
    const std::string name =
        ReceiptLines::definition_name(content, "equipment", item.text("definition_id"));
    lines.push(TextFormat::fill(PlayerText::text(kSoldOne), {name, item["price"]}));
  }
  // Two pieces give two lines. The text for several then takes the number 2, the sale's total_gold
  // and this bill, while a single piece shows its line alone.
  const std::string bill = TextFormat::joined(lines, "\n");
  // A single price needs no sum.
  return finish(run, sold["chapter1"],
                lines.size() == 1 ? bill
                                  : TextFormat::fill(PlayerText::text(kSoldSeveral),
                                                     {lines.size(), sold["total_gold"], bill}));
}
