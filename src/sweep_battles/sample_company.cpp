#include "sweep_battles/sample_company.h"

#include "services/content/fighter_words.h"
#include "services/documents/chapter1_state.h"

namespace {

// How much more often something is taken that serves the way.
constexpr int64_t kPreference = 10;
constexpr int64_t kUncommonFromLevel = 3;
constexpr int64_t kRareFromLevel = 8;
constexpr int64_t kLevelsPerArtifact = 3;
constexpr int64_t kLevelsPerPassive = 5;
constexpr int64_t kStoriesToldFromLevel = 6;
constexpr int64_t kLessonsPerWeek = 5;
constexpr size_t kSkills = 3;

// Whether a prince of that level has found things of that rarity.
bool is_within_reach(const std::string& rarity, int64_t level) {
  if (rarity == "rare") return level >= kRareFromLevel;
  return rarity == "common" || level >= kUncommonFromLevel;
}

// What most of that chapter's shops, rooms and people have to give.
bool is_found(const Value& artifact) {
  const std::string& tier = artifact.text("acquisition_tier");
  return !artifact.flag("quest_only") && (tier == "c" || tier == "b");
}

}  // namespace

Value SampleCompany::first_morning(int64_t chapter, int64_t growth) {
  Value levels = Object{};
  for (const std::string_view attribute : FighterWords::ATTRIBUTE_TAGS) {
    levels.set(attribute, growth);
  }
  Value morning = Chapter1State::create(0, levels);
  morning.set("day", 7 * chapter - 6);
  return morning;
}

int64_t SampleCompany::chapter_of(const Value& definition) {
  return definition.text("chapter").back() - '0';
}

// Draws one thing after the other.
SampleCompany::SampleCompany(const ContentDB& content, int64_t chapter, std::string_view way,
                             int64_t level, int64_t growth, Xoshiro128SS& dice)
    : content_(content),
      number_(chapter),
      way_(way),
      level_(level),
      dice_(dice),
      chapter_(first_morning(chapter, growth)) {
  equip();
  learn();
  remember();
  grow();
  collect();
  invite();
  chapter_.erase("prince", "current_hp");  // he has slept, and begins with all that he has by now
}

// Gives him something for every slot.
void SampleCompany::equip() {
  for (const std::string_view slot : Chapter1State::EQUIPMENT_SLOTS) {
    const Value piece = pick("equipment", [&](const Value& piece) {
      return piece.text("equipment_slot") == slot && is_within_reach(piece.text("rarity"), level_);
    });
    chapter_.set("prince", "equipment", slot, piece["id"]);
  }
}

// Teaches him as many skills as he can use.
void SampleCompany::learn() {
  Value ids = Value::array();
  while (ids.size() < kSkills) {
    const Value skill = pick("skills", [&](const Value& skill) {
      return skill.text("source_kind") == "learnable_skill" && !ids.contains(skill["id"]);
    });
    ids.push(skill["id"]);
  }
  // What waits for its moment goes before what can always be done.
  const auto waits = [&](const Value& id) {
    return content_.get_definition("skills", id.as_text())["trigger_rule"].text("op") != "always";
  };
  ids.sort([&](const Value& one, const Value& other) { return waits(one) && !waits(other); });
  chapter_.set("prince", "learned_skill_ids", ids);
  chapter_.set("prince", "equipped_skill_ids", ids);
}

// Adds what the weeks before have left: lessons in what his skills ask for, and the trait of his
// first pursuer.
void SampleCompany::remember() {
  if (number_ == 1) return;
  const Value skills = chapter_["prince"]["equipped_skill_ids"];
  for (int64_t lesson = 0; lesson < kLessonsPerWeek * (number_ - 1); ++lesson) {
    const std::string& skill = skills[dice_.next_bounded(kSkills)].as_text();
    const Value tags = content_.get_definition("skills", skill)["attribute_tags"];
    const std::string& attribute = tags[0].as_text();
    const int64_t taken = chapter_["prince"]["training_growth"].integer(attribute);
    chapter_.set("prince", "training_growth", attribute, taken + 1);
  }
  const Value traits = content_.get_balance()["meta_cycle"]["pursuer_traits"];
  const int64_t trait = dice_.next_bounded(static_cast<int64_t>(traits.size()));
  chapter_.set("prince", "pursuer_trait_ids", Value::array({traits[trait]["id"]}));
}

// Lets him choose an upgrade at each of his levels.
void SampleCompany::grow() {
  for (int64_t level = 1; level < level_; ++level) {
    const Value owned = chapter_["prince"]["upgrade_levels"];
    // One that asks for nothing else.
    const Value upgrade = pick("upgrades", [&](const Value& upgrade) {
      return upgrade.text("source_kind") == "level_upgrade" && !upgrade.has("required_skill_id") &&
             !upgrade.has("required_upgrade_id") &&
             owned.integer(upgrade.text("id")) < upgrade.integer("max_level");
    });
    const std::string& id = upgrade.text("id");
    chapter_.set("prince", "upgrade_levels", id, owned.integer(id) + 1);
  }
  chapter_.set("prince", "level", level_);
}

// Gives him what a prince of his level has found.
void SampleCompany::collect() {
  for (int64_t i = 0; i < level_ / kLevelsPerArtifact; ++i) {
    const Value artifact = pick("artifacts", is_found);
    chapter_.push("inventory", "artifact_ids", artifact["id"]);
  }
  for (int64_t i = 0; i < level_ / kLevelsPerPassive; ++i) {
    const Value passive = pick("upgrades", [&](const Value& upgrade) {
      return upgrade.text("source_kind") == "endpoint_passive" &&
             !chapter_["prince"]["endpoint_passive_ids"].contains(upgrade["id"]);
    });
    chapter_.push("prince", "endpoint_passive_ids", passive["id"]);
  }
}

// Lets others come along, or nobody.
void SampleCompany::invite() {
  // Alone, with a partner, with a hireling, or with both.
  const int64_t company = dice_.next_bounded(4);
  if (company % 2 == 1) {
    const Value partner =
        pick("units", [](const Value& unit) { return unit["tags"].contains("partner"); });
    const std::string& id = partner.text("id");
    chapter_.set("party", "active_partner_id", id);
    Value record = Chapter1State::_partner_record(partner.integer("max_hp"));
    record.set_all({{"recruited", true}, {"position", partner["default_slot"]}});
    chapter_.set("party", "recruited_partners", id, record);
    if (level_ >= kStoriesToldFromLevel) {
      chapter_.set("series", "hearn", "state", 5);
      chapter_.set("series", "ailin", "state", 5);
    }
  }
  if (company >= 2) {
    const Value hireling = pick("units", [&](const Value& unit) {
      return unit["tags"].contains("hireling") && chapter_of(unit) == number_;
    });
    if (hireling.empty()) return;
    chapter_.set("party", "hireling",
                 Object{{"unit_id", hireling["id"]},
                        {"instance_id", "hire/sample/0001"},
                        {"max_hp", hireling["max_hp"]},
                        {"current_hp", hireling["max_hp"]},
                        {"down_today", false},
                        {"position", hireling["default_slot"]}});
  }
}

Value SampleCompany::pick(std::string_view category, const Fits& fits) {
  Value candidates = Value::array();
  Value weights = Value::array();
  for (const Value& definition : content_.get_definitions(category)) {
    if (chapter_of(definition) > number_ || !fits(definition)) continue;
    candidates.push(definition);
    weights.push(definition["build_tags"].contains(way_) ? kPreference : 1);
  }
  return candidates.empty() ? Value(Object{}) : candidates[dice_.weighted_index(weights)];
}
