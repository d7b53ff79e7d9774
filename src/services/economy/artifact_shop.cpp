/*
 * Tells whether an artifact on offer can be bought and carries the purchase out on a copy of the
 * chapter. artifact_offer_availability() wraps the first obstacle found;
 * commit_artifact_purchase() does not look for obstacles again, so the availability has to be
 * asked beforehand. Both use the same usage key, by which a purchase blocks the next one of that
 * artifact.
 */
#include "services/economy/artifact_shop.h"

#include "core/dotted_path.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/text/player_text.h"

namespace {

constexpr char kMustBeEarned[] = "text_code_service_location_service_b81cb3806e19";
constexpr char kNotForSale[] = "text_code_service_location_service_2a8a7a5e5f09";
constexpr char kBoughtToday[] = "text_code_service_location_service_4431108b7437";
constexpr char kOwned[] = "text_code_service_location_service_e426348e25af";
constexpr char kComesLater[] = "text_code_service_location_service_b8abf3c2db73";
constexpr char kTooExpensive[] = "text_code_service_location_service_e55f88c1ebbc";

// Some can be had again and again, some once; nobody sells the others.
bool is_for_sale(const Value& artifact, const Value& offer) {
  const std::string& tier = artifact.text("acquisition_tier");
  // All of these have to hold; an offer without a positive price is not for sale either.
  return (tier == "c" || tier == "b") && artifact.text("acquisition_status") == "available" &&
         artifact.flag("enabled") && artifact.text("coverage") == "formal" &&
         offer.integer("gold_cost") > 0;
}

// Why the player cannot have it now, or "".
std::string obstacle(const ContentDB& content, const Value& chapter, const Value& offer) {
  const std::string& id = offer.text("artifact_id");
  const Value artifact = content.get_definition("artifacts", id);
  // The order decides which reason the player reads, as only the first is told: lasting ones come
  // before those that time or gold can remove.
  if (artifact.flag("quest_only")) return PlayerText::text(kMustBeEarned);
  if (!is_for_sale(artifact, offer)) return PlayerText::text(kNotForSale);
  const Value used = chapter["daily_service_usage"];
  if (used.integer(ArtifactShop::artifact_shop_usage_key(id)) > 0) {
    return PlayerText::text(kBoughtToday);
  }
  // Only this tier is limited to one. Copies in pending loot count too, so one found on the
  // expedition already blocks the purchase.
  if (artifact.text("acquisition_tier") == "b" &&
      ArtifactAcquisitionRules::owned_count(chapter, id) > 0) {
    return PlayerText::text(kOwned);
  }
  const int64_t day = offer.integer("minimum_day", 1);
  // An offer from day 3 is refused on day 2 and the text names day 3. A missing day counts as 1 on
  // either side.
  if (chapter.integer("day", 1) < day)
    return TextFormat::fill(PlayerText::text(kComesLater), {day});
  // Gold that exactly equals the price is enough.
  return chapter.integer("gold") < offer.integer("gold_cost") ? PlayerText::text(kTooExpensive)
                                                              : "";
}

}  // namespace

Value ArtifactShop::artifact_offer_availability(const ContentDB& content, const Value& chapter,
                                                const Value& offer) {
  const std::string reason = obstacle(content, chapter, offer);
  return Object{{"enabled", reason.empty()}, {"reason", reason}};
}

Value ArtifactShop::commit_artifact_purchase(const ContentDB& content, const Value& chapter,
                                             const Value& offer, bool pending) {
  Value next = chapter;
  // While pending, the artifact joins the loot of the expedition instead of the inventory.
  const char* const place =
      pending ? "exploration.pending_loot.artifact_ids" : "inventory.artifact_ids";
  Value owned = DottedPath::get(next, place).as_array();
  SortedIds::add(owned, offer["artifact_id"]);
  DottedPath::set(next, place, owned);
  const std::string key = artifact_shop_usage_key(offer.text("artifact_id"));
  // Counts up the very entry that obstacle() reads; a different key here would let the same
  // artifact be bought again.
  next.set("daily_service_usage", key, next["daily_service_usage"].integer(key) + 1);
  // Comes last, so that the health rule sees the new artifact among the chapter's things.
  return RuntimeBuildResolver::apply_equipment_health_rule(content, next);
}

std::string ArtifactShop::artifact_shop_usage_key(const std::string& artifact_id) {
  // The prefix keeps these entries apart from other services in the same usage record.
  return "artifact_shop/" + artifact_id;
}
