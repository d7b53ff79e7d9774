/*
 * Makes the basic services callable by name from a line of JSON: canonical JSON, random numbers,
 * rules, and the texts and language shown to the player. Most entries pair a name with the address
 * of a function, and some add values in braces as defaults for arguments that a line leaves out.
 * The two create entries are lambdas, since a constructor has no address to register. Nothing is
 * drawn or computed while the calls are being added; that happens when a line asks for it.
 */
#include "console/calls.h"
#include "core/canonical_json.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "sim/rng/rng_golden_vectors.h"

// Naming a function by its address needs that address to be unambiguous. Giving one of these
// functions an overload can stop its line from compiling until a cast picks the one that is meant.
void add_core_calls(Console& console) {
  console.add("CanonicalJson.encode", &CanonicalJson::encode);
  // The default is null and not an empty text or object, so a shortened call hands the function a
  // null value.
  console.add("CanonicalJson.validate_value", &CanonicalJson::validate_value, {nullptr});
  console.add("CanonicalJson.sha256", &CanonicalJson::sha256);
  console.add("CanonicalJson.checksum_document", &CanonicalJson::checksum_document);
  console.add("CanonicalJson.with_checksum", &CanonicalJson::with_checksum, {false});
  console.add("CanonicalJson.verify_document", &CanonicalJson::verify_document);
  console.add("CanonicalJson.parse_document", &CanonicalJson::parse_document);
  // Helpers with a leading underscore are registered like the others. Changing their parameters
  // therefore also changes what a line has to pass in its args.
  console.add("CanonicalJson._normalize_parsed_numbers", &CanonicalJson::_normalize_parsed_numbers);
  console.add("CanonicalJson._normalize_owned_parsed_numbers",
              &CanonicalJson::_normalize_owned_parsed_numbers);

  // Answers with the snapshot of a new generator, not with the generator itself, which is gone
  // when the lambda returns. Both parameters have a default, an empty array and 0, so the call
  // also works with no arguments.
  console.add("Xoshiro128SS.create",
              +[](const Value& words, int64_t raw_draw_count) {
                return Xoshiro128SS(words, raw_draw_count).snapshot();
              },
              {Value::array(), 0});
  // A draw changes the state from which the next one starts, so the order of draws decides the
  // numbers. The same draws made in another order need not give the same results.
  console.add("Xoshiro128SS.next_u32", &Xoshiro128SS::next_u32);
  console.add("Xoshiro128SS.next_bounded", &Xoshiro128SS::next_bounded);
  console.add("Xoshiro128SS.sample_int_closed", &Xoshiro128SS::sample_int_closed);
  console.add("Xoshiro128SS.next_int_closed", &Xoshiro128SS::next_int_closed);
  console.add("Xoshiro128SS.chance_fixed", &Xoshiro128SS::chance_fixed, {10000});
  console.add("Xoshiro128SS.weighted_index", &Xoshiro128SS::weighted_index);
  console.add("Xoshiro128SS.choose_index", &Xoshiro128SS::choose_index);
  console.add("Xoshiro128SS.shuffle_in_place", &Xoshiro128SS::shuffle_in_place);
  console.add("Xoshiro128SS.get_state_words", &Xoshiro128SS::get_state_words);
  console.add("Xoshiro128SS.get_state_hex", &Xoshiro128SS::get_state_hex);
  console.add("Xoshiro128SS.get_raw_draw_count", &Xoshiro128SS::get_raw_draw_count);
  console.add("Xoshiro128SS.restore_state", &Xoshiro128SS::restore_state);
  console.add("Xoshiro128SS.restore_state_hex", &Xoshiro128SS::restore_state_hex);
  console.add("Xoshiro128SS.snapshot", &Xoshiro128SS::snapshot);
  console.add("RngGoldenVectors.verify", &RngGoldenVectors::verify);

  // Unlike the create above, this returns the whole service by value, built anew from the seed it
  // is given.
  console.add("RngService.create",
              +[](const std::string& run_seed) { return RngService(run_seed); }, {""});
  console.add("RngService.configure_run_seed", &RngService::configure_run_seed);
  console.add("RngService.get_run_seed", &RngService::get_run_seed);
  console.add("RngService.get_stream", &RngService::get_stream);
  console.add("RngService.has_stream", &RngService::has_stream);
  // The default here is stable_instance_id, while the two entries below default to id. The same
  // shortened call therefore does not mean the same for all three.
  console.add("RngService.choose_stable_candidate", &RngService::choose_stable_candidate,
              {"stable_instance_id"});
  console.add("RngService.choose_weighted_stable_candidate",
              &RngService::choose_weighted_stable_candidate, {"id", "weight"});
  console.add("RngService.shuffle_stable_candidates", &RngService::shuffle_stable_candidates,
              {"id"});
  console.add("RngService.export_state", &RngService::export_state);
  console.add("RngService.import_state", &RngService::import_state);
  console.add("RngService.derive_state_words", &RngService::derive_state_words);
  console.add("RngService.derive_digest_hex", &RngService::derive_digest_hex);
  console.add("RngService.canonicalize_run_seed", &RngService::canonicalize_run_seed);
  console.add("RngService.generate_secure_run_seed", &RngService::generate_secure_run_seed);
  console.add("RngService.is_valid_stream_name", &RngService::is_valid_stream_name);
  console.add("RngService.is_valid_context_id", &RngService::is_valid_context_id);

  // The three validate entries of RuleInterpreter each bring a different default text: formula,
  // condition and effects. A line copied for another check needs its own.
  console.add("RuleInterpreter.validate_formula", &RuleInterpreter::validate_formula, {"formula"});
  console.add("RuleInterpreter.evaluate_formula", &RuleInterpreter::evaluate_formula, {Object{}});
  console.add("RuleInterpreter.validate_condition", &RuleInterpreter::validate_condition,
              {"condition"});
  console.add("RuleInterpreter.evaluate_condition", &RuleInterpreter::evaluate_condition,
              {Object{}});
  console.add("RuleInterpreter.validate_effects", &RuleInterpreter::validate_effects, {"effects"});
  // Defaults are matched by position and differ in kind: first an empty object, then an empty
  // array. Swapping them would still compile but pass the wrong kind of value to each parameter.
  console.add("RuleInterpreter.apply_effects_atomically",
              &RuleInterpreter::apply_effects_atomically, {Object{}, Value::array()});
  console.add("RuleInterpreter.apply_known_cap", &RuleInterpreter::apply_known_cap);

  console.add("PlayerText.text", &PlayerText::text);
  console.add("PlayerText.resolve", &PlayerText::resolve);
  console.add("DisplayLocale.language", &DisplayLocale::language);
  console.add("DisplayLocale.set_language", &DisplayLocale::set_language);
  console.add("DisplayLocale.is_english", &DisplayLocale::is_english);
  console.add("DisplayLocale.translate", &DisplayLocale::translate);
}
