/*
 * Runs a visit to a special room from entry to exit, with its state kept in the chapter under
 * `exploration`. `begin` draws a record for the room, marks it active and writes the first menu;
 * `choose` finds the picked row in the stored menu, lets a `Visit` act on copies, settles them and
 * returns a new chapter. The caller's chapter is const, so a step that fails midway leaves nothing
 * behind. Settling must store the record, with its raised revision, before the menu is written
 * anew, since the rows are made from it.
 */
#include "services/rooms/special_room_menu.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "core/failure.h"
#include "core/text_format.h"
#include "services/builds/level_up_service.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/documents/receipt_lines.h"
#include "services/rooms/room_effects.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/special_room_contents.h"
#include "services/rooms/special_room_exchange.h"
#include "services/rooms/special_room_rewards.h"
#include "services/rooms/special_room_rows.h"
#include "services/rooms/special_room_rules.h"
#include "services/rooms/special_room_shop.h"
#include "services/rooms/special_room_texts.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "sim/rules/bounded_integer.h"

namespace {

using namespace special_room_texts;

constexpr int64_t kTrapDamage = 5;
constexpr int64_t kRestBp = 2500;

// How much gold the well wants for each of its answers, and what it says to that.
constexpr std::pair<int64_t, const char*> kWellAnswers[] = {
    {280, kWellContent}, {230, kWellRummages}, {150, kWellGenerous}, {110, kWellHums},
    {60, kWellThanks},   {30, kWellClicks},    {0, kWellSilent}};
// The count of prices reached is the tier of the haul: 160 gold reaches 60 and 150, so it is tier
// 2 and the reward is `well_2`.
constexpr int64_t kWellTiers[] = {60, 150, 280};

const Value& done() {
  static const Value& kDone = *new Value(Object{{"ok", true}});
  return kDone;
}

Value refuse(const char* text_key) {
  return refusal("special_room", text_key);
}

std::string text(const char* key, const std::vector<Value>& words = {}) {
  return TextFormat::fill(PlayerText::text(key), words);
}

// The prince at work in a room. The expedition is kept in the chapter.
struct Visit {
  // A reference, so the content must outlive the visit. Chapter, record and row below are the
  // visit's own copies, which can be changed and then dropped.
  const ContentDB& content;
  Value chapter;
  Value record;
  Value row;
  std::string reply = "";
  bool is_battle = false;
  bool is_menu_only = false;

  std::string label(const Value& reward) const {
    return SpecialRoomRewards::label(content, reward);
  }
  void close() { record.set("closed", true); }
  // Gives a reward for something that can be done only once in the room.
  Value grant(const Value& reward, const std::string& occasion) {
    // The instance id of a piece of equipment is built from token and occasion, so two gifts in
    // one room need different occasions, as with `/merchant/artifact/0` and
    // `/merchant/artifact/1`.
    return SpecialRoomRewards::grant(content, chapter, reward, record.text("token") + occasion);
  }
  // Refuses if the gold falls short of the row's amount. Exactly enough leaves 0, and an amount of
  // 0 passes with an empty purse.
  Value pay() {
    const int64_t amount = row.integer("amount");
    if (chapter.integer("gold") < amount) return refuse(kTooPoor);
    chapter.set("gold", chapter.integer("gold") - amount);
    return done();
  }

  Value leave() {
    reply = text(kLeft);
    close();
    return done();
  }

  // The scales work on the chapter and record themselves. Their answer is passed on whole, so that
  // `choose` sees a refusal and stops before settling.
  Value trade() {
    const Value traded = SpecialRoomExchange::apply(content, chapter, record, row);
    reply = traded.text("text");
    is_menu_only = traded.flag("menu_only");
    return traded;
  }

  // The total and the reply are written even when `pay` refuses, but the refusal is returned and
  // `choose` then drops the whole visit, so gold that was not paid does not count.
  Value throw_in() {
    const Value paid = pay();
    const int64_t invested = BoundedInteger::add(record.integer("invested"), row.integer("amount"));
    record.set("invested", invested);
    reply = text(kThrown, {row["amount"], SpecialRoomMenu::_well_feedback(invested)});
    return paid;
  }

  // What the well can no longer give, it pays in gold.
  Value haul_up() {
    close();
    const int64_t tier = std::ranges::count_if(
        kWellTiers, [&](int64_t price) { return record.integer("invested") >= price; });
    if (tier == 0) {
      reply = text(kHauledNothing);
      return done();
    }
    Value reward = record["rewards"]["well_" + std::to_string(tier)];
    // An empty reward, or an artifact that may be owned once and has been found since the draw,
    // would be refused by `grant`. Testing first puts 60 gold in its place, so the haul goes
    // through.
    if (!SpecialRoomRewards::can_grant(content, chapter, reward)) {
      reward = Object{{"kind", "gold"}, {"amount", 60}};
    }
    reply = text(kHauled, {label(reward)});
    return grant(reward, "/well");
  }

  // Barters one copy of an artifact for both pieces of equipment, once in a room. The artifact is
  // taken before the pieces are granted; if either is refused, the error goes back and `choose`
  // drops the copy, lost artifact included. The room stays open afterwards, and the entry in
  // `used` prevents a second barter.
  Value swap_artifact() {
    if (record.text("kind") != "mysterious_merchant" || row.text("value") != "artifact") {
      return refuse(kOnlyBarters);
    }
    if (record["used"].contains("artifact")) return refuse(kAlreadyTraded);
    const int64_t place = chapter["inventory"]["artifact_ids"].index_of(row["artifact_id"]);
    if (place < 0) return refuse(kArtifactGone);
    chapter.erase("inventory", "artifact_ids", place);
    Value labels = Value::array();
    for (const char* name : {"merchant_equipment", "merchant_equipment_2"}) {
      const Value reward = record["rewards"][name];
      const Value granted = grant(reward, "/merchant/artifact/" + std::to_string(labels.size()));
      if (!granted.flag("ok")) return granted;
      labels.push(label(reward));
    }
    record.push("used", "artifact");
    reply = text(kTraded, {TextFormat::joined(labels, "、")});
    return done();
  }

  // The price is taken before the gift is granted. The gifts already lie in the record and the
  // amount picks one of them: 40 gold gives `sacrifice_2`.
  Value sacrifice() {
    const Value paid = pay();
    if (!paid.flag("ok")) return paid;
    const Value reward = SpecialRoomRewards::for_sacrifice(record, row.integer("amount"));
    reply = text(kGiven, {label(reward)});
    close();
    return grant(reward, "/sacrifice");
  }

  // Takes the next of three hauls. The gold goes to the pending loot before the event of that haul
  // is looked at, so a trap or battle does not hold it back. An event other than `safe` closes the
  // camp, and so does the third haul.
  Value take_from_camp() {
    const int64_t taken = record.integer("taken");
    if (taken >= 3) return refuse(kNothingLeft);
    const int64_t gold = SpecialRoomRows::CAMP_GOLD[taken];
    const int64_t pending = chapter["exploration"]["pending_loot"].integer("gold");
    chapter.set("exploration", "pending_loot", "gold", BoundedInteger::add(pending, gold));
    record.set("taken", taken + 1);
    reply = text(kTaken, {gold});
    const std::string event = record["camp_events"][taken].as_text();
    if (event == "trap") {
      const int64_t health = chapter["prince"].integer("current_hp");
      // The trap leaves at least 1 health: with 4 the loss is 3, with 1 it is 0, and from 6
      // upwards it is the full 5.
      const int64_t loss = std::clamp<int64_t>(health - 1, 0, kTrapDamage);
      chapter.set("prince", "current_hp", health - loss);
      reply += text(kTrapped, {loss});
    }
    is_battle = event == "battle";
    if (event != "safe" || taken == 2) close();
    return done();
  }

  // Healing and passives are applied here, because `SpecialRoomRewards::grant` refuses both kinds
  // as unknown; the rest go through it.
  Value take_reward() {
    const Value reward = row["reward"];
    const std::string kind = reward.text("kind");
    reply = text(kChosen, {label(reward)});
    close();
    if (kind == "healing") {
      chapter.set("prince", RoomEffects::_heal_record(chapter["prince"], kRestBp)["record"]);
      return done();
    }
    if (kind != "passive") return grant(reward, "/reward");
    const Value learned = LevelUpService::apply_bonus_passive(content, chapter, reward.text("id"));
    if (learned.flag("ok")) chapter.set("prince", learned["chapter1"]["prince"]);
    return learned;
  }

  Value buy() {
    const Value bought = SpecialRoomShop::purchase(content, chapter, row.text("value"));
    if (!bought.flag("ok")) return bought;
    // The shop returns a whole new chapter in place of this one. The record is held apart from it
    // and is written back in `settle`.
    chapter = bought["chapter1"];
    reply = text(kBought,
                 {bought["charged_gold"],
                  ReceiptLines::definition_name(content, "artifacts", bought.text("artifact_id"))});
    return done();
  }

  // Does what the row says.
  Value act() {
    static const std::map<std::string_view, Value (Visit::*)()>& kActions =
        *new std::map<std::string_view, Value (Visit::*)()>{{"well_add", &Visit::throw_in},
                                                            {"well_finish", &Visit::haul_up},
                                                            {"merchant", &Visit::swap_artifact},
                                                            {"sacrifice", &Visit::sacrifice},
                                                            {"camp_take", &Visit::take_from_camp},
                                                            {"reward", &Visit::take_reward},
                                                            {"buy", &Visit::buy}};
    // Leaving is looked at first so that it works at the scales too, where the other rows go to
    // `trade` whatever their action says.
    if (row.text("action") == "leave") return leave();
    if (record.text("kind") == "balance") return trade();
    const auto action = kActions.find(row.text("action"));
    return action == kActions.end() ? refuse(kNoSuchAction) : (this->*action->second)();
  }

  // Leaves the room as the step has made it: open, settled, or a battlefield.
  void settle() {
    const std::string token = record.text("token");
    // The raised revision gives the new rows other ids, so an id from the previous menu matches
    // nothing. The record is a separate copy and has to be stored before `refresh`, which reads it
    // from the chapter.
    record.set("revision", record.integer("revision") + 1);
    chapter.set("exploration", "special_rooms", "rooms", token, record);
    if (!is_battle && !record.flag("closed")) {
      SpecialRoomMenu::refresh(content, chapter);
      return;
    }
    // Both a finished room and a battle clear the active node, so `choose` takes no further step
    // here.
    chapter.set("exploration", "special_rooms", "active_node_id", "");
    if (!is_battle) {
      chapter.set("exploration", RoomResolver::mark_current_resolved(chapter["exploration"]));
      return;
    }
    Value battle =
        RoomResolver::_battle_resolution(RoomResolver::_current_room(chapter["exploration"]),
                                         Object{}, Object{}, record.text("encounter_id"), false);
    battle.set("prebattle_effect_feedback",
               Value::array({Object{{"type", "text"}, {"text", text(kCaught)}}}));
    chapter.set("exploration", "room_resolution", battle);
  }
};

}  // namespace

bool SpecialRoomMenu::handles(const Value& chapter, const Value& exploration) {
  const Value room = RoomResolver::_current_room(exploration);
  const std::string kind = room.text("special_room_kind");
  const int64_t knowledge =
      chapter["prince"]["upgrade_levels"].integer("upgrade_ch1_treasure_discernment");
  return SpecialRoomRules::can_be_entered(kind) ||
         (room.text("room_kind") == "equipment" && knowledge > 0);
}

Value SpecialRoomMenu::begin(const ContentDB& content, RngService* rng, const Value& chapter,
                             const Value& exploration) {
  if (!rng) return refuse(kCannotEnter);
  Value next = chapter;
  next.set("exploration", exploration);
  const Value node = RoomResolver::_current_room(exploration);
  const std::string token = exploration.text("current_room_instance_id");
  // The draw happens once for a token. Coming back finds the stored record, with its rewards and
  // revision, and draws nothing more from the generator.
  if (!exploration["special_rooms"]["rooms"].has(token)) {
    const Value drawn = SpecialRoomContents::draw(content, *rng, next);
    if (!drawn.flag("ok")) return drawn;
    next.set("exploration", "special_rooms", "rooms", token, drawn["record"]);
  }
  next.set("exploration", "special_rooms", "active_node_id", token);
  next.set("exploration", "room_resolution",
           Object{{"schema_version", 1},
                  {"type", "room_choice"},
                  {"status", "awaiting_choice"},
                  {"special_room", true},
                  {"room_instance_id", token},
                  {"room_id", node["room_id"]},
                  {"room_kind", node["room_kind"]},
                  {"options", Value::array()},
                  {"player_text", ""}});
  // The shop has to be set up before `refresh`, because the market's rows are read from its
  // snapshot.
  if (next["exploration"]["special_rooms"]["rooms"][token].text("kind") == "black_market") {
    const Value opened = SpecialRoomShop::create(content, next);
    if (!opened.flag("ok")) return opened;
    next = opened["chapter1"];
  }
  refresh(content, next);
  return Object{{"ok", true}, {"chapter1", next}, {"exploration", next["exploration"]}};
}

void SpecialRoomMenu::refresh(const ContentDB& content, Value& chapter) {
  const Value exploration = chapter["exploration"];
  const Value record =
      exploration["special_rooms"]["rooms"][exploration.text("current_room_instance_id")];
  const Value rows = SpecialRoomRows::of(content, chapter, record);
  chapter.set("exploration", "room_resolution", "options", rows);
  chapter.set("exploration", "room_resolution", "player_text",
              SpecialRoomRows::scene(content, exploration, record));
}

Value SpecialRoomMenu::choose(const ContentDB& content, const Value& chapter,
                              const Value& exploration, const std::string& option_id) {
  const Value special = exploration["special_rooms"];
  const std::string token = exploration.text("current_room_instance_id");
  if (special.text("active_node_id") != token) return refuse(kNotHere);
  const Value record = special["rooms"][token];
  if (!record.is_object() || record.flag("closed")) return refuse(kOver);
  // The row comes from the stored menu, so amount and reward are those that were offered; the
  // caller gives just the id. A row without `enabled` counts as enabled, as with leaving and
  // hauling up.
  const Value row =
      RoomResolver::_find_option(exploration["room_resolution"]["options"], option_id);
  if (row.empty() || !row.flag("enabled", true)) return refuse(kNotOffered);

  Visit visit{content, chapter, record, row};
  visit.chapter.set("exploration", exploration);
  const Value acted = visit.act();
  if (!acted.flag("ok")) return acted;
  visit.settle();
  // The rule runs on the settled chapter and may return another one, so the exploration in the
  // answer is read from its result. A failure here discards the whole step.
  const Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content, visit.chapter);
  if (!healthy.flag("ok")) return healthy;
  return Object{{"ok", true},
                {"chapter1", healthy["chapter1"]},
                {"exploration", healthy["chapter1"]["exploration"]},
                {"battle_ready", visit.is_battle},
                {"menu_only", visit.is_menu_only},
                {"player_text", visit.reply}};
}

std::string SpecialRoomMenu::_well_feedback(int64_t invested) {
  // Negative sums count as 0, which the last answer accepts, so the search finds one for any sum.
  // The answers run from the highest price down: 160 passes over 280 and 230 and stops at 150.
  invested = std::max<int64_t>(0, invested);
  const auto* const answer = std::ranges::find_if(
      kWellAnswers, [&](const auto& candidate) { return invested >= candidate.first; });
  return text(answer->second);
}
