/*
 * Records what an action changes by taking the same snapshot of the chapter before and after it. A
 * chapter has one slot with room for a draft, which is still being written, and a pending receipt,
 * which waits for the player. Beginning fills the draft with the first snapshot, finishing marks
 * it as ready, and sealing adds the second snapshot and moves it to pending. While either is
 * there, no new draft can begin. The snapshots are stored whole, and nothing here works out their
 * differences.
 */
#include "services/documents/interaction_feedback.h"

#include "services/documents/chapter_context.h"
#include "services/documents/experience.h"
#include "services/documents/receipt_texts.h"
#include "services/text/player_text.h"

namespace {

// Marks a receipt that was begun with the domain. Without it, all that stands there would seem new.
constexpr char kKnowsDomain[] = "knows_domain";

// The slot of a chapter, also of one that has none yet.
Value slot_of(const Value& chapter) {
  const Value slot = chapter["interaction_feedback"];
  return slot.is_object() ? slot : InteractionFeedback::empty();
}

// What is owned, with the definitions of the equipment in place of its pieces.
Value by_definition(Value owned) {
  // One id is added for each piece, so two swords of one kind stand there twice and losing one
  // still shows as a change.
  if (!owned["equipment_instances"].is_array()) return owned;
  Value ids = Value::array();
  for (const Value& piece : owned["equipment_instances"]) ids.push(piece["definition_id"]);
  owned.set("equipment_ids", ids);
  return owned;
}

// Whether something that came of the action still waits for the player.
bool has_open_choice(const Value& chapter) {
  // In an expedition only its open choice counts, and a level that is merely due does not hold the
  // receipt back. Outside one, a due level does, even before its choice has been offered.
  if (chapter["world_level_up"].is_object()) return true;
  const Value exploration = chapter["exploration"];
  return exploration.is_object() ? exploration["blocking_choice"].is_object()
                                 : Experience::is_level_due(chapter);
}

// Whether less help will come to the pursuer at the end of the week.
bool is_prepared(const Value& chapter, const Value& domain) {
  // The first chapter keeps this in its own flags, the others in the domain. Without a domain,
  // they read as not prepared.
  return ChapterContext::chapter_for_state(chapter) == 1
             ? chapter["flags"].flag("first_pursuer_prepared")
             : domain["pursuer"].flag("prepared");
}

// What has become of all that a receipt compares.
Value outcome(const Value& draft, const Value& chapter, const Value& domain) {
  // Both snapshots must rest on the same knowledge. If a receipt began without the domain and the
  // second snapshot used it, a partner freed long ago would look like a result of this action.
  return InteractionFeedback::capture(chapter, draft.flag(kKnowsDomain) ? domain : Object{});
}

// Who could walk with the prince if he asked.
Value free_partners(const Value& domain) {
  Value ids = Value::array();
  if (domain["karl"]["state"] == "rescued") ids.push("unit_ch2_partner_karl");
  if (domain["isaac"]["state"] == "released") ids.push("unit_ch3_partner_isaac");
  return ids;
}

}  // namespace

Value InteractionFeedback::empty() {
  return Object{
      {"version", 1}, {"serial", 0}, {"draft", nullptr}, {"pending", nullptr}, {"last_ack_id", ""}};
}

Value InteractionFeedback::pending(const Value& chapter) {
  return chapter["interaction_feedback"]["pending"].as_object();
}

void InteractionFeedback::begin(Value& chapter, const std::string& title,
                                const std::string& selection, const Value& domain) {
  Value slot = slot_of(chapter);
  // The earlier title and first snapshot stay, and no serial number is used up.
  if (slot["draft"].is_object() || slot["pending"].is_object()) return;
  // The number only grows and is saved with the slot, so that ids don't repeat: after serial 4
  // comes "feedback/5".
  const int64_t serial = slot.integer("serial") + 1;
  slot.set("serial", serial);
  slot.set("draft", Object{{"id", "feedback/" + std::to_string(serial)},
                           {"title", title},
                           {"selection", selection},
                           {"before", capture(chapter, domain)},
                           {"ready", false},
                           {"text_id", ""},
                           {"body", ""},
                           {"continuation", ""}});
  // An empty domain counts as none given, so the later snapshot will leave the domain out too.
  if (!domain.empty()) slot.set("draft", kKnowsDomain, true);
  chapter.set("interaction_feedback", slot);
}

// Without an open draft the members are dropped, so callers need not check for one. A member that
// the draft already has is replaced.
void InteractionFeedback::note(Value& chapter, std::initializer_list<Member> members) {
  if (!chapter["interaction_feedback"]["draft"].is_object()) return;
  chapter.change("interaction_feedback", "draft", [&](Value& draft) { draft.set_all(members); });
}

// Moves the starting point to the present state, while title, selection and id stay. If gold went
// from 10 to 15 before this call and to 12 after it, the receipt tells of a loss of 3.
void InteractionFeedback::leave_out_earlier(Value& chapter, const Value& domain) {
  const Value draft = chapter["interaction_feedback"]["draft"];
  if (!draft.is_object()) return;
  chapter.set("interaction_feedback", "draft", "before", outcome(draft, chapter, domain));
}

void InteractionFeedback::finish(Value& chapter, const std::string& text_id,
                                 const std::string& body, const std::string& continuation) {
  // Changes nothing if the action has begun its receipt. Otherwise the first snapshot is taken
  // only now, without the domain, and the receipt will tell of the text but not of changes made
  // before.
  begin(chapter, PlayerText::text(receipt_texts::kResult));
  note(chapter,
       {{"ready", true}, {"text_id", text_id}, {"body", body}, {"continuation", continuation}});
}

// Takes a fresh snapshot and compares it as a whole, so a difference in any one member is enough.
// The domain has to be given if the receipt began with it.
bool InteractionFeedback::is_unchanged(const Value& chapter, const Value& domain) {
  const Value draft = chapter["interaction_feedback"]["draft"];
  return draft["before"] == outcome(draft, chapter, domain);
}

void InteractionFeedback::seal(Value& chapter, const ContentDB& content, const Value& domain) {
  Value receipt = chapter["interaction_feedback"]["draft"];
  // Leaves the draft untouched, so sealing can be tried at every save until the receipt is
  // finished and the last choice is made.
  if (!receipt.flag("ready") || has_open_choice(chapter)) return;
  const std::string text_id = receipt.text("text_id");
  const std::string text = text_id.empty() ? "" : content.get_text(text_id);
  // A text that is empty or merely repeats its id is no real text, and the body given to finish
  // stays.
  if (!text.empty() && text != text_id) receipt.set("body", text);
  // Has to come before the mark is erased, as outcome reads the mark to decide whether the domain
  // counts.
  receipt.set("after", outcome(receipt, chapter, domain));
  receipt.erase("ready");
  receipt.erase(kKnowsDomain);
  // The receipt is the same object with its id kept; clearing the draft afterwards leaves just one
  // of the two places filled.
  chapter.set("interaction_feedback", "pending", receipt);
  chapter.set("interaction_feedback", "draft", nullptr);
}

// The attributes stand under the names that runs have always saved them by.
Value InteractionFeedback::capture(const Value& chapter, const Value& domain) {
  // Whatever is missing here can't show up in a receipt. Defaults keep absence from looking like a
  // change: a prince without a level compares equal to one at level 1.
  const Value prince = chapter["prince"];
  const Value series = chapter["series"];
  return Object{{"time", chapter["time_current"]},
                {"time_max", chapter["time_max"]},
                {"gold", chapter["gold"]},
                {"hp", prince["current_hp"]},
                {"max_hp", prince["max_hp"]},
                {"xp", prince["xp"]},
                {"level", prince.integer("level", 1)},
                {"inventory", by_definition(chapter["inventory"])},
                {"pending_loot", by_definition(chapter["exploration"]["pending_loot"].as_object())},
                {"skills", prince["learned_skill_ids"]},
                {"upgrades", prince["upgrade_levels"]},
                {"passives", prince["endpoint_passive_ids"]},
                {"party", chapter["party"]},
                {"attributes", Object{{"力量", prince["might"]},
                                      {"灵巧", prince["dexterity"]},
                                      {"体质", prince["constitution"]},
                                      {"意志", prince["willpower"]}}},
                {"weakness", prince["next_battle_weakness"]},
                {"stamina", chapter["exploration"]["stamina"]["current"]},
                {"resistance", chapter["flags"]["next_battle_status_resistance_bonus_bp"]},
                {"hire_discount", chapter["flags"]["next_hire_discount"]},
                {"day", chapter["day"]},
                {"is_prepared", is_prepared(chapter, domain)},
                {"trust", Object{{"unit_ch1_partner_hearn", series["hearn"].integer("state")},
                                 {"unit_ch1_partner_ailin", series["ailin"].integer("state")}}},
                {"free_partners", free_partners(domain)},
                {"lessons", domain["partner_profile_ids"].as_array()}};
}
