#include "ui_dev/game_screen/place_words.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <string_view>

#include "core/is.h"
#include "core/text_format.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/content/content_db.h"
#include "services/documents/fighters.h"
#include "services/text/attribute_names.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/game_view.h"

namespace {

struct Entry {
  std::string_view name;
  const char* text;
};

// The text of a name; the last entry is for all others.
template <size_t count>
std::string text_of(const Entry (&entries)[count], std::string_view name) {
  const auto* const last = std::end(entries) - 1;
  const auto* const found = std::find_if(std::begin(entries), last,
                                         [&](const Entry& entry) { return entry.name == name; });
  return PlayerText::text(found->text);
}

constexpr Entry kAbout[] = {
    {"训练空地", "text_ch1_base_training_intro"},
    {"营火", "text_code_ui_place_words_2f1a486c5334"},
    {"战术桌", "text_code_ui_place_words_cae27e36a06a"},
    {"架子上的罐子", "text_code_ui_place_words_2bc6cb95a824"},
    {"热食摊主", "text_code_ui_place_words_40c40a05f7aa"},
    {"聚落医师", "text_code_ui_place_words_0f22575159ca"},
    {"协会前台", "text_code_ui_place_words_5139437b34f9"},
    {"老佣兵", "text_code_ui_place_words_091c887eaf25"},
    {"鉴定员", "text_code_ui_place_words_d971089cd210"},
    {"赫恩", "text_code_ui_place_words_39a0478854a2"},
    {"艾琳", "text_code_ui_place_words_e96504db3198"},
    {"行商", "text_code_ui_place_words_43baff54641e"},
    {"小孩", "text_code_ui_place_words_071c5e270fec"},
    {"幸存者", "text_code_ui_place_words_2c10a699c6bd"},
    {"冒险者", "text_code_ui_place_words_7595bd6d46b6"},
    {"灰狼领队", "text_code_ui_place_words_fa4bd1ddb112"},
    {"老猎人", "text_code_ui_place_words_520ba683fb77"},
    {"进林子的路", "text_code_ui_place_words_1dfb6c010250"},
    {"海关的大门", "text_code_ui_place_words_fad505a846a8"},
    {"墓道口", "text_code_ui_place_words_e0633a37d4f9"},
    {"冷掉的车队", "text_code_ui_place_words_f3bfde4460a2"},
    {"会嗡嗡响的石头", "text_code_ui_place_words_a4fb3edcdc03"},
    {"有人招手", "text_code_ui_place_words_d53ea06c0bb1"},
    {"卡尔", "text_about_karl"},
    {"奥莉薇亚", "text_about_olivia"},
    {"调查员伊文", "text_about_ivan"},
    {"伊文", "text_about_ivan_in_the_city"},
    {"驻会教官", "text_about_instructor"},
    {"边境协会前台", "text_about_border_desk"},
    {"集镇医师", "text_about_physician"},
    {"伙房老板", "text_about_cookhouse"},
    {"货栈管事", "text_about_steward"},
    {"转运站管事", "text_about_depot_steward"},
    {"B级剑士", "text_about_swordsman_b"},
    {"炉子", "text_about_stove"},
    {"空钟架", "text_about_belfry"},
    {"外城工匠", "text_about_craftsman"},
    {"伙房掌勺人", "text_about_ladle"},
    {"外城医师", "text_about_surgeon"},
    {"王都外域协会前台", "text_about_city_desk"},
    {"伊萨克", "text_about_isaac"},
    {"院长玛莎", "text_about_martha"},
    {"外门探路人", "text_about_pathfinder"},
    {"名单", "text_about_list"},
    {"影卫", "text_about_bran"},
    {"布兰", "text_about_bran"},
    {"帝国巡逻兵", "text_about_patrol"},
    {"守路人", "text_about_road_warden"},
    {"去当铺的路", "text_about_way_to_ogre_fortress"},
    {"去修道院的路", "text_about_way_to_corrupted_abbey"},
    {"去铸钟坊的路", "text_about_way_to_forge"},
    {"去档案馆的路", "text_about_way_to_archive"},
    {"", "text_code_ui_place_words_d812b4465f54"},
};

constexpr Entry kReasons[] = {
    {"wrong_location", "text_code_ui_place_words_b9644d3fa3cf"},
    {"daily_limit", "text_code_ui_place_words_76efb8c4afca"},
    {"insufficient_time", "text_code_ui_place_words_57078dc167ac"},
    {"insufficient_gold", "text_code_ui_place_words_cdd41666be43"},
    {"admission_payment_unavailable", "text_code_ui_place_words_cdd41666be43"},
    {"flow_blocked", "text_code_ui_place_words_983b087004d2"},
    {"locked", "text_code_ui_place_words_1215442fffd6"},
    {"closed", "text_code_ui_place_words_1ba128a1a37c"},
    {"run_limit", "text_code_ui_place_words_e908c96f9115"},
    {"crystal_required", "text_code_ui_place_words_865d824c0ee7"},
    {"already_processed", "text_code_ui_place_words_9f89f5e7ad50"},
    {"availability_condition", "text_code_ui_place_words_1df7522f619d"},
    {"same_hireling", "text_code_ui_place_words_8f0db2ef5b6f"},
    {"", "text_code_ui_place_words_5bb0f89e59cc"},
};

constexpr char kNoReason[] = "text_code_ui_place_words_4ed71c2f333b";

constexpr Entry kDifficulties[] = {
    {"easy", "text_code_ui_place_words_21974b850f59"},
    {"hard", "text_code_ui_place_words_3bfad314cd7c"},
    {"extreme", "text_code_ui_place_words_af2259a02ec2"},
    {"", "text_code_ui_place_words_e736003cef19"},
};

constexpr char kOpensOnDay[] = "text_code_ui_place_words_opens_on_day";
constexpr char kTime[] = "text_code_ui_place_words_e0b680b7611e";
constexpr char kTimeToEvening[] = "text_code_ui_place_words_time_to_evening";
constexpr char kTimeToFight[] = "text_code_ui_place_words_time_to_fight";
constexpr char kGold[] = "text_code_ui_place_words_79a811fba03d";

constexpr char kFightAgainst[] = "text_fight_against";
constexpr char kEvening[] = "text_code_ui_place_words_evening";
constexpr char kFight[] = "text_code_ui_place_words_fight";
constexpr char kLastTime[] = "text_code_ui_place_words_last_time";
constexpr char kFightOutside[] = "text_code_ui_place_words_fight_outside";
constexpr char kBesideYou[] = "text_code_ui_place_words_beside_you";
constexpr char kNobodyBesideYou[] = "text_code_ui_place_words_nobody_beside_you";
constexpr char kTooHurt[] = "text_code_ui_place_words_too_hurt";
constexpr char kUpstairs[] = "text_code_ui_place_words_upstairs";
constexpr char kWithHealth[] = "text_code_ui_place_words_with_health";

// A companion's name, and his health where some of it is missing.
std::string name_with_health(const GameView& game, const std::string& unit, const Value& member) {
  const std::string name = PlayerText::resolve(game.name_of("units", unit));
  const int64_t health = member.integer("current_hp");
  const int64_t most = game.content.get_definition("units", unit).integer("max_hp");
  if (health >= most) return name;
  return TextFormat::fill(PlayerText::resolve(PlayerText::text(kWithHealth)), {name, health, most});
}

// Whether the Emperor waits behind tonight's fight.
bool leads_upstairs(const GameView& game) {
  return game.chapter()["day"] == 21 &&
         CycleProgressionRules::number(game.run()) >= CycleProgressionRules::FIRST_FINAL_CYCLE;
}

std::string costs_with(const char* time, const Value& option) {
  Value lines = Value::array();
  for (const auto& [field, text] : {std::pair{"time_cost", time}, {"gold_cost", kGold}}) {
    const int64_t cost = option.integer(field);
    if (cost > 0) lines.push(TextFormat::fill(PlayerText::text(text), {cost}));
  }
  return TextFormat::joined(lines, "\n");
}

}  // namespace

std::string PlaceWords::about(const GameView& game, const std::string& name) {
  const std::string text = text_of(kAbout, name);
  return text.starts_with("text_") ? game.content.get_text(text) : text;
}

std::string PlaceWords::reasons(const Value& codes) {
  if (!codes.is_array()) return PlayerText::resolve(kNoReason);
  Value texts = Value::array();
  for (const Value& code : codes) {
    std::string text = PlayerText::resolve(text_of(kReasons, code.as_text()));
    if (!texts.empty()) text = TextFormat::lowercase(text.substr(0, 1)) + text.substr(1);
    texts.push(text);
  }
  return DisplayLocale::listed(texts);
}

std::string PlaceWords::lasting_reasons(const Value& codes) {
  Value lasting = Value::array();
  for (const Value& code : codes) {
    if (!Is::one_of(code, {"insufficient_time", "insufficient_gold"})) lasting.push(code);
  }
  return reasons(lasting);
}

std::string PlaceWords::present_reasons(const Value& codes) {
  const bool is_had = std::ranges::any_of(codes, [](const Value& code) {
    return Is::one_of(code, {"daily_limit", "run_limit", "same_hireling", "already_processed"});
  });
  return is_had ? lasting_reasons(codes) : reasons(codes.as_array());
}

std::string PlaceWords::no_way_in(const GameView& game, const Value& entry) {
  const Value dungeon = game.content.get_definition("dungeons", entry.text("entry_id"));
  const int64_t first_day = dungeon["unlock"].integer("minimum_day");
  return first_day > game.chapter().integer("day")
             ? TextFormat::fill(PlayerText::text(kOpensOnDay), {first_day})
             : present_reasons(entry["reasons"]);
}

std::string PlaceWords::costs(const Value& option) {
  return costs_with(kTime, option);
}

std::string PlaceWords::costs(const GameView& game, const Value& option) {
  return costs_with(!takes_last_time(game, option) ? kTime
                    : is_last_evening(game)        ? kTimeToFight
                                                   : kTimeToEvening,
                    option);
}

std::string PlaceWords::shortage(const GameView& game, const Value& option) {
  Value codes = Value::array();
  for (const auto& [cost, owned, code] :
       {std::tuple{"time_cost", "time_current", "insufficient_time"},
        {"gold_cost", "gold", "insufficient_gold"}}) {
    if (option.integer(cost) > game.chapter().integer(owned)) codes.push(code);
  }
  return reasons(codes);
}

std::string PlaceWords::last_time(const GameView& game, const Value& option) {
  if (!takes_last_time(game, option)) return "";
  const std::string closed = PlayerText::resolve(PlayerText::text(kLastTime));
  if (!is_last_evening(game)) return closed;
  return closed + "\n" + PlayerText::resolve(PlayerText::text(kFightOutside)) + "\n" +
         company_tonight(game);
}

std::string PlaceWords::last_time_outside(const GameView& game, const Value& option) {
  if (!takes_last_time(game, option)) return "";
  if (!is_last_evening(game)) return PlayerText::text(kEvening);
  return PlayerText::resolve(PlayerText::text(kFight)) + "\n" + company_tonight(game);
}

bool PlaceWords::takes_last_time(const GameView& game, const Value& option) {
  const int64_t cost = option.integer("time_cost");
  return cost > 0 && cost == game.chapter().integer("time_current");
}

bool PlaceWords::is_last_evening(const GameView& game) {
  return game.chapter().integer("day") % 7 == 0;
}

std::string PlaceWords::company_tonight(const GameView& game) {
  const Value party = game.chapter()["party"];
  const std::string& partner = party.text("active_partner_id");
  const Value hireling = party["hireling"];
  Value able = Value::array();
  Value hurt = Value::array();
  for (const auto& [unit, member] : {std::pair{partner, party["recruited_partners"][partner]},
                                     std::pair{hireling.text("unit_id"), hireling}}) {
    if (unit.empty()) continue;
    if (Fighters::can_fight(member)) {
      able.push(name_with_health(game, unit, member));
    } else {
      hurt.push(PlayerText::resolve(game.name_of("units", unit)));
    }
  }
  const auto tell = [](const char* text, const Value& names) {
    return TextFormat::fill(PlayerText::resolve(PlayerText::text(text)),
                            {DisplayLocale::listed(names)});
  };
  std::string told = able.empty() ? PlayerText::resolve(PlayerText::text(kNobodyBesideYou))
                                  : tell(kBesideYou, able);
  if (!hurt.empty()) told += "\n" + tell(kTooHurt, hurt);
  if (leads_upstairs(game)) told += "\n" + PlayerText::resolve(PlayerText::text(kUpstairs));
  return told;
}

std::string PlaceWords::fight(const GameView& game, const std::string& encounter_id) {
  std::map<std::string, int64_t> counts;
  Value units = Value::array();  // in the order in which they stand
  for (const Value& member : game.content.get_definition("encounters", encounter_id)["members"]) {
    if (counts[member.text("unit_id")]++ == 0) units.push(member["unit_id"]);
  }
  Value names = Value::array();
  for (const Value& unit : units) {
    const int64_t count = counts[unit.as_text()];
    const std::string name = PlayerText::resolve(game.name_of("units", unit.as_text()));
    names.push(count == 1 ? name : name + " ×" + std::to_string(count));
  }
  return TextFormat::fill(PlayerText::resolve(PlayerText::text(kFightAgainst)),
                          {DisplayLocale::listed(names)});
}

std::string PlaceWords::check(const Value& option) {
  const std::string attribute = option.text_or("check_type", "none");
  if (attribute == "none") return "";
  return AttributeNames::of(attribute) + text_of(kDifficulties, option.text("check_difficulty"));
}

std::string PlaceWords::with_outlook(const Value& price, const std::string& outlook) {
  const std::string line = TextFormat::joined(price, "  ");
  if (line.empty() || outlook.empty()) return line + outlook;
  constexpr size_t kShort = 90;  // bytes, more than a line in either language
  const bool is_short = line.size() + outlook.size() < kShort;
  return line + (is_short && outlook.find('\n') == std::string::npos ? "  " : "\n") + outlook;
}
