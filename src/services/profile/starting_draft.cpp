/*
 * Builds, changes and carries forward the draft from which a new run takes its first artifacts.
 * The draft lives in the cycle as `start_draft`: it is made with a first offer, then rerolled or
 * picked from until the picks are complete and the lifecycle moves from "start_draft" to
 * "activating". Each step works on a local draft and stores it in the cycle only once the next
 * offer has succeeded. The state of the random stream travels inside the draft, so offers continue
 * one sequence across calls.
 */
#include "services/profile/starting_draft.h"

#include <algorithm>

#include "core/host.h"
#include "core/is.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/profile/profile_texts.h"
#include "services/profile/run_activation.h"
#include "services/profile/weighted_draw.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_service.h"
#include "sim/rules/bounded_integer.h"

using namespace profile_texts;

namespace {

// Whether an artifact does anything for the prince.
bool has_effect(const Value& artifact) {
  constexpr const char* kEffects[] = {"integer_modifiers", "combat_modifiers", "precombat_scaling",
                                      "battle_effects"};
  // One filled group is enough; an artifact whose four groups are all empty is kept out of the
  // pool.
  return std::ranges::any_of(kEffects,
                             [&](const char* effects) { return !artifact[effects].empty(); });
}

Value without(const Value& artifacts, const Value& ids) {
  Value rest = Value::array();
  for (const Value& artifact : artifacts) {
    if (!ids.contains(artifact["id"])) rest.push(artifact);
  }
  return rest;
}

// The artifacts of a tier, or all of them when there are none of it.
Value of_tier(const Value& artifacts, const char* tier) {
  Value found = Value::array();
  for (const Value& artifact : artifacts) {
    if (artifact.text("acquisition_tier") == tier) found.push(artifact);
  }
  // Falling back to the whole input means that a draw from a tier that has run out still finds an
  // artifact, as long as any is left.
  return found.empty() ? artifacts : found;
}

// "campaign" where the content tells more than one chapter.
const char* campaign_mode(const ContentDB& content) {
  const Value chapters = content.get_manifest()["scope"]["chapter"];
  return Is::one_of(chapters, {"chapter_1_2", "chapter_1_2_3"}) ? "campaign" : "demo7";
}

// Puts the next offer before the player.
Value offer(const Value& settings, Value& draft, const Value& previous) {
  const Value offered = StartingDraft::starting_offer(settings, draft, previous);
  if (offered.flag("ok")) {
    draft.set("candidate_ids", offered["ids"]);
    draft.set("offer_rng", offered["rng"]);
  }
  return offered;
}

// What the draft of a run holds before the first offer.
Value new_draft(const ProfileChange& change, const std::string& seed, int64_t cycle_number) {
  const ContentDB& content = change.content;
  const Value settings = change.settings();
  const Value levels = change.cycle["levels"];
  const int64_t more = levels.integer("starting_candidates");
  // Levels, settings, pool and rule versions are stored with the draft, so later steps read them
  // from here and not from the current profile. The level counts twice: with 3 base candidates, an
  // increment of 1 and level 2, each offer shows 3 + 2 * 1 = 5 artifacts and the player picks 1 +
  // 2 = 3.
  return Object{{"run_id", RunActivation::new_run_id(change.cycle, "run-" + seed)},
                {"run_seed", seed},
                {"levels", levels},
                {"campaign_mode", campaign_mode(content)},
                {"candidate_count", settings.integer("base_candidates") +
                                        more * settings.integer("candidate_increment")},
                {"pick_count", 1 + more},
                {"selected_ids", Value::array()},
                {"selected_id", ""},
                {"pool", StartingDraft::legal_artifacts(content)},
                {"offer_version", 0},
                {"reroll_spent", 0},
                {"config", settings},
                {"content_version", content.get_content_version()},
                {"content_hash", content.get_content_hash()},
                {"battle_rules", StateFactory::BATTLE_RULES_VERSION},
                {"rng_rules", RngService::RNG_RULES_VERSION},
                {"difficulty", cycle_number},
                {"cycle_number", cycle_number},
                {"cycle_difficulty", CycleProgressionRules::difficulty_profile(cycle_number)}};
}

// The pool of a draft as this content has it; null when the draft cannot go on with it.
Value pool_in(const ContentDB& content, const Value& draft) {
  const Value current = StartingDraft::legal_artifacts(content);
  const auto find = [&](const Value& id) {
    return std::ranges::find(current, id, [](const Value& artifact) { return artifact["id"]; });
  };
  Value pool = Value::array();
  for (const Value& artifact : draft["pool"]) {
    const auto found = find(artifact["id"]);
    // An artifact that the content no longer has, or one that stands in the pool twice, ends the
    // attempt with null.
    if (found == current.end() || pool.contains(*found)) return {};
    // The current definition replaces the stored one, while the order of the old pool is kept.
    pool.push(*found);
  }
  const auto is_known = [&](const Value& id) { return find(id) != current.end(); };
  // The loop has found every pooled artifact once in the current content, so equal sizes mean that
  // nothing was added either. What is on offer or already picked must be known too, as those ids
  // are stored apart from the pool.
  const bool goes_on = pool.size() == current.size() &&
                       std::ranges::all_of(draft["candidate_ids"], is_known) &&
                       std::ranges::all_of(StartingDraft::starting_selected_ids(draft), is_known);
  return goes_on ? pool : Value();
}

}  // namespace

Value StartingDraft::begin(ProfileChange& change) {
  Value& cycle = change.cycle;
  const Value arguments = change.arguments;
  const Value number = arguments.has("cycle_number") ? arguments["cycle_number"]
                                                     : CycleProgressionRules::next_number(cycle);
  // The number may come from the caller, so it is checked for being positive before it is read as
  // an integer and compared with the highest unlocked cycle.
  if (!Is::positive(number) || number.as_int() > CycleProgressionRules::unlocked_max(cycle)) {
    return change.refuse("cycle_locked", kCycleLocked);
  }
  // A bonus that still waits would be lost with the new run, so the first request is refused until
  // the caller repeats it with `forfeit_ad`.
  if (cycle["settlement"].text("ad_status") == "available") {
    if (!arguments.flag("forfeit_ad")) return change.refuse("forfeit_confirmation", kBonusWaits);
    cycle.set("settlement", "ad_status", "forfeited");
    // The settlement is also kept by its id in `settlements`; both places must show the same
    // status.
    cycle.set("settlements", cycle["settlement"].text("id"), cycle["settlement"]);
  }
  std::string seed = RngService::generate_secure_run_seed();
  const std::string chosen_seed = arguments.text("development_seed");
  // A chosen seed counts only where the host has the "debug" tag; elsewhere it is ignored without
  // an error and the generated seed stands.
  if (!chosen_seed.empty() && has_tag("debug")) {
    seed = RngService::canonicalize_run_seed(chosen_seed);
    if (seed.empty()) return change.refuse("development_seed", kBadSeed);
  }
  Value draft = new_draft(change, seed, number.as_int());
  // The first offer has no predecessor, so the empty array switches off the rule that something
  // must differ.
  const Value offered = offer(change.settings(), draft, Value::array());
  if (!offered.flag("ok")) return offered;
  cycle.set("start_draft", draft);
  cycle.set("lifecycle", "start_draft");
  return change.done();
}

Value StartingDraft::reroll(ProfileChange& change) {
  Value& cycle = change.cycle;
  Value draft = cycle["start_draft"];
  // The version ties the request to the offer that the player saw. A request sent twice fails the
  // second time, since the first has raised the version, and is not charged again.
  if (change.arguments["offer_version"] != draft["offer_version"]) {
    return change.refuse("offer_changed", kOfferRerolled);
  }
  const int64_t balance = cycle.integer("balance");
  const int64_t cost = draft["config"].integer("reroll_cost");
  const int64_t spent = draft.integer("reroll_spent");
  if (balance < cost) return change.refuse("balance_low", kRerollTooDear);
  // The sum of all rerolls must stay representable, because `carry_over` pays it back from this
  // one field.
  if (!change.can_add(spent, cost)) return change.refuse("overflow", kTooManyRerolls);
  // The price and the tier weights come from the draft's own `config`. A refused offer returns
  // before anything is charged.
  const Value offered = offer(draft["config"], draft, draft["candidate_ids"]);
  if (!offered.flag("ok")) return offered;
  draft.set("reroll_spent", spent + cost);
  draft.set("offer_version", draft.integer("offer_version") + 1);
  cycle.set("balance", balance - cost);
  cycle.set("start_draft", draft);
  // Records the price in the arguments of the change, where it can be read after the reroll.
  change.arguments.set("actual_paid", cost);
  return change.done();
}

Value StartingDraft::select(ProfileChange& change) {
  Value& cycle = change.cycle;
  Value draft = cycle["start_draft"];
  const Value artifact = change.arguments["artifact_id"];
  // Both tests are needed: the version catches an old offer, the list catches an artifact that
  // this offer never held.
  if (change.arguments["offer_version"] != draft["offer_version"] ||
      !draft["candidate_ids"].contains(artifact)) {
    return change.refuse("offer_changed", kOfferChanged);
  }
  Value picks = draft["selected_ids"].as_array();
  if (picks.contains(artifact)) return change.refuse("already_selected", kPicked);
  picks.push(artifact);
  // Writes the count down for a draft that was stored without one, so that the comparison below
  // has a number to read.
  draft.set("pick_count", starting_pick_count(draft));
  draft.set("selected_id", artifact);
  // The picks must be in the draft before the next offer is drawn, since `starting_offer` takes
  // them out of the pool.
  draft.set("selected_ids", picks);
  if (static_cast<int64_t>(picks.size()) < draft.integer("pick_count")) {
    // Nothing is passed as previous, so artifacts that were passed over may be offered again at
    // once.
    const Value offered = offer(draft["config"], draft, Value::array());
    if (!offered.flag("ok")) return offered;
    draft.set("offer_version", draft.integer("offer_version") + 1);
  } else {
    cycle.set("lifecycle", "activating");
  }
  cycle.set("start_draft", draft);
  return change.done();
}

bool StartingDraft::carry_over(const ContentDB& content, Value& cycle) {
  Value draft = cycle["start_draft"];
  // Leaves alone a draft that is not in progress, one that already holds its `activation_run`, and
  // one whose content hash is still compatible.
  if (!Is::one_of(cycle["lifecycle"], {"start_draft", "activating"}) ||
      draft.has("activation_run") ||
      content.is_starting_draft_compatible(draft.text("content_hash"))) {
    return false;
  }
  const Value pool = pool_in(content, draft);
  if (pool.is_null()) {
    // Only rerolls cost balance in a draft, so `reroll_spent` is the whole refund. With a balance
    // of 40 and two rerolls at 10, the player gets back to 60.
    cycle.set("balance", cycle.integer("balance") + draft.integer("reroll_spent"));
    cycle.set("start_draft", Object{});
    cycle.set("lifecycle", "meta_ready");
    return true;
  }
  // Only the pool and the content marks change. Offer, picks, prices and random state stay, so the
  // player finds the same choice as before.
  draft.set("pool", pool);
  draft.set("content_hash", content.get_content_hash());
  draft.set("content_version", content.get_content_version());
  cycle.set("start_draft", draft);
  return true;
}

Value StartingDraft::legal_artifacts(const ContentDB& content) {
  Value artifacts = Value::array();
  for (Value artifact : content.get_definitions("artifacts")) {
    if (!ArtifactAcquisitionRules::starting_candidate(artifact) || !has_effect(artifact)) continue;
    artifact.set("display_name", content.get_text(artifact.text("text_id")));
    artifact.set("display_description", content.get_text(artifact.text("description_text_id")));
    artifacts.push(artifact);
  }
  return artifacts;
}

// Each place first draws a tier and then an artifact of it.
Value StartingDraft::starting_offer(const Value& settings, const Value& draft,
                                    const Value& previous) {
  Value pool = without(draft["pool"], starting_selected_ids(draft));
  const auto count = static_cast<size_t>(draft.integer("candidate_count"));
  if (pool.size() < count) return ProfileChange::refuse("pool_short", kFewArtifacts);
  // With no more artifacts than places, every offer would hold the same ones. For example, 3 left
  // for 3 places leaves nothing to exchange, so the reroll is refused before it is paid.
  if (!previous.empty() && pool.size() <= count) {
    return ProfileChange::refuse("pool_fixed", kNoOtherOffer);
  }
  RngService rng(draft.text("run_seed"));
  // The first offer has no saved state and starts from the run seed. Later ones import the state
  // that the last offer exported; without this each reroll would repeat the first draw.
  const bool is_damaged =
      draft.has("offer_rng") && rng.import_state(draft["offer_rng"]) != RngService::Status::kOk;
  Xoshiro128SS* const stream =
      rng.get_stream(RngService::STREAM_STARTING_ARTIFACTS, draft.text("run_id"));
  if (is_damaged || !stream) return ProfileChange::refuse("rng_invalid", kDamagedOffer);

  const Value tiers = settings["tier_weights"];
  const int64_t common = tiers.integer("c");
  Value ids = Value::array();
  while (ids.size() < count) {
    // The draw runs from 1 to the sum of both weights, and the first `common` numbers mean tier
    // "c". With weights 70 and 30, a 70 gives "c" and a 71 gives "b".
    const int64_t draw =
        stream->next_int_closed(1, BoundedInteger::add(common, tiers.integer("b")));
    const Value available = of_tier(pool, draw <= common ? "c" : "b");
    const Value picked = weighted_draw(*stream, available, "selection_weight");
    ids.push(picked["id"]);
    // Removing what was drawn keeps the ids of an offer distinct.
    pool = without(pool, ids);
  }
  // Order does not matter here: after a, b, c the draw c, a, b counts as the same offer.
  const bool is_the_same = !previous.empty() && std::ranges::all_of(ids, [&](const Value& id) {
    return previous.contains(id);
  });
  if (is_the_same) {
    // Gives the last place to an artifact from outside the previous offer, whatever its tier. The
    // size check above leaves at least one. In the example b makes way for a d.
    ids.set(count - 1, weighted_draw(*stream, without(pool, previous), "selection_weight")["id"]);
  }
  // Exported after the last draw, including the replacement, so that the next offer continues from
  // there.
  return Object{{"ok", true}, {"ids", ids}, {"rng", rng.export_state()}};
}

int64_t StartingDraft::starting_pick_count(const Value& draft) {
  // A stored count wins; otherwise it follows from the levels in the draft, such as 1 + 2 = 3 at
  // level 2.
  return draft.integer("pick_count", 1 + draft["levels"].integer("starting_candidates"));
}

// A draft from before several could be picked has no list.
Value StartingDraft::starting_selected_ids(const Value& draft) {
  if (draft.has("selected_ids")) return draft["selected_ids"];
  const Value selected = draft["selected_id"];
  return selected.as_text().empty() ? Value::array() : Value::array({selected});
}
