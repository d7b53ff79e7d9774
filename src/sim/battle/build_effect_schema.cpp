/*
 * Holds a build effect against the field table in the header and reports the first fault it meets.
 * The type is looked up first, because it decides which fields must be there; then come unknown
 * fields, missing fields, identifiers, shares and last the list of scopes. The later checks rely
 * on the earlier ones, so their order matters.
 */
#include "sim/battle/build_effect_schema.h"

#include <algorithm>
#include <span>
#include <vector>

#include "sim/rng/rng_service.h"

using std::string_view;

namespace {

constexpr int64_t kWhole = 10000;  // in basis points
constexpr string_view kIdentifiers[] = {"instance_id", "source_id", "stack_group"};
constexpr string_view kShares[] = {"rate_bp", "ratio_bp", "per_summon_bp"};
constexpr string_view kDamageScopes[] = {"normal", "active", "counter"};
constexpr string_view kDamageKinds[] = {"direct", "bleed"};

const BuildEffectSchema::Effect* find_effect(string_view type) {
  const auto& all = BuildEffectSchema::FIELDS;
  const auto found =
      std::find_if(all.begin(), all.end(), [&](const auto& effect) { return effect.type == type; });
  return found == all.end() ? nullptr : &*found;
}

// What is wrong with a list of scopes, or nothing.
string_view scope_fault(const Value& scopes, std::span<const string_view> allowed) {
  if (!scopes.is_array() || scopes.empty()) return "Missing damage scope";
  for (const Value* scope = scopes.begin(); scope != scopes.end(); ++scope) {
    const bool known = scope->is_text() && std::ranges::count(allowed, scope->as_text()) > 0;
    // The search covers only the entries before this one, so a repeated scope is caught at its
    // second place: normal, active, normal fails at the third entry.
    if (!known || std::find(scopes.begin(), scope, *scope) != scope) {
      return "Invalid/duplicate damage scope";
    }
  }
  return {};
}

// The first fault of an effect, or nothing.
std::string first_fault(const Value& value) {
  const BuildEffectSchema::Effect* effect = find_effect(value.text("type"));
  if (!effect) return "Unknown build effect";
  std::vector<string_view> fields = {"type", "instance_id", "source_id"};
  // A type with fewer than three fields of its own leaves empty names in the array. Kept, they
  // would be demanded as fields.
  std::ranges::copy_if(effect->fields, std::back_inserter(fields),
                       [](string_view field) { return !field.empty(); });
  for (const auto& [name, content] : value.members()) {
    if (!std::ranges::count(fields, name)) return "Unknown build effect field: " + name;
  }
  for (const string_view field : fields) {
    if (!value.has(field)) return "Missing build effect field: " + std::string(field);
  }
  for (const string_view field : kIdentifiers) {
    if (!RngService::is_valid_context_id(value.text(field)))
      return "Invalid build effect identifier";
  }
  for (const string_view field : kShares) {
    // A share that is absent here does not belong to the type, since missing fields were caught
    // above, so it counts as 0 and passes. Both 0 and 10000 are allowed.
    const int64_t share = value.has(field) ? value.integer(field, -1) : 0;
    if (share < 0 || share > kWhole) return "Build effect basis points must be 0..10000";
  }
  // Returning at once skips nothing, as no type in the table has both kinds of list.
  if (const Value* scopes = value.find("damage_scopes")) {
    return std::string(scope_fault(*scopes, kDamageScopes));
  }
  if (const Value* kinds = value.find("damage_kinds")) {
    return std::string(scope_fault(*kinds, kDamageKinds));
  }
  return {};
}

}  // namespace

bool BuildEffectSchema::supports(string_view type) {
  return find_effect(type) != nullptr;
}

RuleResult BuildEffectSchema::validate(const Value& value, string_view path) {
  std::string fault = first_fault(value);
  if (fault.empty()) return {};
  return {false, {}, std::string(path), std::move(fault)};
}
