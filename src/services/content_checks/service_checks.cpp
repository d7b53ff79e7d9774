/*
 * Checks a single service of a location: first the fields that services share, then the rules of
 * its kind. The entry method hands an artifact shop to the check of its offers and a crystal
 * purification to a check against fixed ids, prices and outcomes. A fault seldom ends the work, so
 * one service can collect several; a check returns early only where its later steps would have
 * nothing to judge.
 */
#include "services/content_checks/service_checks.h"

#include <vector>

namespace {

// The fault texts below repeat the time and both sums of gold in words, so a changed number needs
// a changed text.
constexpr int64_t kPurificationTime = 3;
constexpr int64_t kPurificationGold = 80;
constexpr int64_t kHandoverGold = 130;
// The service must require this crystal, and the keep option must grant the purified one; they are
// two separate ids.
constexpr char kCrystal[] = "story_ch1_anomalous_crystal";
constexpr char kPurifiedCrystal[] = "artifact_ch1_purified_crystal";

// A meal may raise an attribute, drawn from those that the character sheet shows.
bool is_sound_attribute_pool(const Value& service) {
  const Value pool = service["random_attribute_pool"];
  // The test for emptiness is needed because all_of is true for an empty range. The gain stands on
  // the service beside the pool and must be exactly 1.
  return pool.is_array() && !pool.empty() && service["attribute_gain"] == 1 &&
         std::all_of(pool.begin(), pool.end(), [](const Value& attribute) {
           return ContentVocabulary::ATTRIBUTE_TAGS.contains(attribute.as_text());
         });
}

// Judges one of the two options and files it under its id.
void check_purification_option(const ContentPlace& option, Value& by_id) {
  if (!option.must_be_object("invalid_structure", "Purification option must be an object.")) return;
  const std::string id = (*option)["id"].to_text();
  // by_id holds the options seen so far, so the second of two options with the same id is the one
  // faulted.
  if (id.empty() || by_id.has(id)) {
    option["id"].fault("duplicate_id", "Purification option IDs must be unique.");
  }
  // The option is filed even if its id was faulted. Two options called keep therefore lead to a
  // further fault in the caller, which finds no hand_to_guild.
  by_id.set(id, *option);
  option.require({"text_id", "result_text_id", "magic_disaster_status"}, Is::filled_text,
                 "invalid_structure",
                 "Purification option text and status fields must be explicit strings.");
  // This is only the general rule for the reward; the exact sums, 0 for keeping and 130 for
  // handing over, are compared by the caller.
  option.require({"gold_reward"}, Is::not_negative, "invalid_value",
                 "Purification option gold reward must be a non-negative integer.");
}

void check_purification_options(const ContentPlace& options) {
  // With exactly two options, finding both expected ids below also proves that there is no third
  // choice.
  if (!options->is_array() || options->size() != 2) {
    options.fault("invalid_structure",
                  "Crystal purification requires exactly the keep and guild options.");
    return;
  }
  Value by_id = Object{};
  for (const ContentPlace& option : options) check_purification_option(option, by_id);
  // Looked up by id, so the options may stand in either order. If one is missing, the outcomes are
  // not compared at all.
  const Value keep = by_id["keep"];
  const Value hand_over = by_id["hand_to_guild"];
  if (keep.is_null() || hand_over.is_null()) {
    options.fault("invalid_value",
                  "Purification options must use keep and hand_to_guild stable IDs.");
    return;
  }
  // Status, artifact and reward are judged together, so any mixture of wrong values gives this one
  // fault.
  if (keep.text("magic_disaster_status") != "purified_kept" ||
      keep.text("grant_artifact_id") != kPurifiedCrystal || keep["gold_reward"] != 0) {
    options["keep"].fault("invalid_value",
                          "Keep must grant the purified crystal with no gold reward.");
  }
  // An option that hands the crystal over may leave out grant_artifact_id altogether.
  if (hand_over.text("magic_disaster_status") != "handed_to_guild" ||
      (hand_over.has("grant_artifact_id") && hand_over["grant_artifact_id"] != "") ||
      hand_over["gold_reward"] != kHandoverGold) {
    options["hand_to_guild"].fault("invalid_value",
                                   "Guild handover must grant 130 gold and no artifact.");
  }
}

}  // namespace

void ServiceChecks::check_service(const ContentPlace& service) {
  const std::string& kind = service->text("service_kind");
  _validate_enum_field(service, "service_kind", SERVICE_KINDS);
  _validate_typed_fields(
      service, {"location_id", "hire_unit_id", "learn_skill_id", "dungeon_id", "unlock_state_key"},
      Value::Kind::kText);
  _validate_typed_fields(service, {"availability_conditions", "effects"}, Value::Kind::kArray);
  _validate_typed_fields(
      service, {"time_cost", "gold_cost", "usage_limit", "prince_heal_bp", "active_party_heal_bp"},
      Value::Kind::kInt);
  _validate_typed_fields(service, {"clear_next_battle_weakness"}, Value::Kind::kBool);
  if (kind == "artifact_shop") _validate_artifact_shop_service(service);
  // The pool is optional, but once its key is there, pool and gain must both be right.
  if (service->has("random_attribute_pool") && !is_sound_attribute_pool(*service)) {
    service["random_attribute_pool"].fault("invalid_value",
                                           "Meal grants one point from the four panel attributes.");
  }
  service.require_if_given({"unlock_state_key"}, {"goblin_unlocked", "bone_unlocked"},
                           "illegal_enum", "Service unlock state key is not allowed.");
  service.require({"time_cost", "gold_cost", "usage_limit"}, Is::not_below_zero, "invalid_value",
                  "Service costs and usage limits must be non-negative.");
  // Only the outer kind is judged here; RulePayloadChecks sends every member called price_formula
  // that it meets to the formula check.
  service.require({"price_formula"}, Is::object_or_null, "invalid_structure",
                  "Price formula must be an object or null.");
  // Only formal services are held to this. A single condition that is constantly false is enough
  // for a fault, while one that has no constant value passes, as it may still come true in play.
  if (service->text("coverage") == "formal") {
    for (const Value& condition : (*service)["availability_conditions"]) {
      if (_constant_condition(condition) != false) continue;
      service["availability_conditions"].fault(
          "unreachable_content", "Formal service availability cannot be explicitly false.");
    }
  }
  if (kind == "crystal_purification") _validate_crystal_purification_service(service);
}

// Faults are all placed on the service itself rather than on the offer, under one code.
void ServiceChecks::_validate_artifact_shop_service(const ContentPlace& service) {
  const auto fault = [&](std::string_view message) {
    service.fault("invalid_shop_offer", message);
  };
  const Value offers = (*service)["offers"];
  // Without offers there is nothing further to judge, so this is the only fault such a shop gets
  // here.
  if (!Is::filled_array(offers)) return fault("Shop requires a nonempty offers array.");
  std::vector<Value> ids;
  std::vector<Value> artifact_ids;
  // Files the id whether or not it is a repeat, so each further use of it is recognised too. The
  // search is linear and compares whole values.
  const auto is_new = [](std::vector<Value>& seen, const Value& id) {
    const bool repeated = std::find(seen.begin(), seen.end(), id) != seen.end();
    seen.push_back(id.is_null() ? Value("") : id);
    return !repeated;
  };
  for (const Value& offer : offers) {
    if (!offer.is_object()) {
      fault("Offer must be an object.");
      continue;
    }
    // Both calls must run before the test. Inside the condition, a repeated offer id would cut the
    // evaluation short, the artifact id would not be filed, and a later repeat of that artifact
    // would go unnoticed.
    const bool new_id = is_new(ids, offer["id"]);
    const bool new_artifact = is_new(artifact_ids, offer["artifact_id"]);
    if (!new_id || !new_artifact || !Is::filled_text(offer["id"]) ||
        !offer["artifact_id"].is_text()) {
      fault("Offer and artifact IDs must be unique strings.");
    }
    // Price and day are judged separately, so an offer with 0 for both gets two faults.
    for (const char* field : {"gold_cost", "minimum_day"}) {
      if (!Is::positive(offer[field])) {
        fault("Offer price and opening day must be positive integers.");
      }
    }
  }
}

void ServiceChecks::_validate_crystal_purification_service(const ContentPlace& service) {
  // Any chapter text other than chapter_2 is treated as the first chapter. Only the service id and
  // the guild depend on it; cost, crystal and options are the same for both.
  const bool second_chapter = service->text("chapter") == "chapter_2";
  const char* id =
      second_chapter ? "service_ch2_late_crystal" : "service_ch1_guild_crystal_purification";
  const char* guild = second_chapter ? "map_ch2_guild" : "map_ch1_adventurer_guild";
  service.require({"id"}, {id}, "invalid_value",
                  "The Chapter 1 crystal purification service uses its frozen stable ID.");
  service.require({"location_id"}, {guild}, "invalid_value",
                  "Crystal purification is an Adventurer Guild service.");
  // Time and gold share one fault, so a service that has both wrong is still reported once.
  if ((*service)["time_cost"] != kPurificationTime ||
      (*service)["gold_cost"] != kPurificationGold) {
    service.fault("invalid_value", "Crystal purification must cost exactly 3 time and 80 gold.");
  }
  service.require({"required_crystal_id"}, {kCrystal}, "invalid_value",
                  "Crystal purification must require the anomalous crystal.");
  service.require({"consume_crystal"}, Is::yes, "invalid_value",
                  "The anomalous crystal must be consumed exactly once.");
  check_purification_options(service["options"]);
}
