#include "console/calls.h"
#include "console/kept_content.h"
#include "lab/balance/balance_sample.h"
#include "lab/balance/build_audit.h"
#include "lab/balance/build_summary.h"
#include "lab/balance/formal_summary.h"
#include "lab/balance/phase3_balance_runner.h"
#include "lab/balance/phase3_build_resolver.h"

void add_balance_calls(Console& console) {
  console.add("Phase3BuildResolver.resolve_build", &Phase3BuildResolver::resolve_build);
  console.add("Phase3BuildResolver.resolve_bundle", &Phase3BuildResolver::resolve_bundle);
  console.add("Phase3BuildResolver._validate_build_shape", &BuildAudit::_validate_build_shape);

  console.add("Phase3BalanceRunner.load_bundle", &Phase3BalanceRunner::load_bundle);
  console.add("Phase3BalanceRunner.run_suite",
              +[](const ContentDB& content, const Value& bundle, int64_t requested_samples,
                  bool replay_every_sample) {
                return Phase3BalanceRunner::run_suite(content, bundle, requested_samples,
                                                      replay_every_sample);
              },
              {-1, true});
  console.add("Phase3BalanceRunner._validate_bundle", &Phase3BalanceRunner::_validate_bundle);
  console.add("Phase3BalanceRunner._gradient_ok", &Phase3BalanceRunner::_gradient_ok);
  console.add("Phase3BalanceRunner._prepared_coverage", &Phase3BalanceRunner::_prepared_coverage);

  console.add("Phase3BalanceRunner._run_sample", &BalanceSample::_run_sample);
  console.add("Phase3BalanceRunner._derive_seed", &BalanceSample::_derive_seed);
  console.add("Phase3BalanceRunner._verify_input", &BalanceSample::_verify_input);
  console.add("Phase3BalanceRunner._verify_result", &BalanceSample::_verify_result);
  console.add("Phase3BalanceRunner._same_result", &BalanceSample::_same_result);
  console.add("Phase3BalanceRunner._analyze_sample", &BalanceSample::_analyze_sample);
  console.add("Phase3BalanceRunner._damage_category", &BalanceSample::_damage_category);
  console.add("Phase3BalanceRunner._summarize_build", &BuildSummary::_summarize_build);
  console.add("Phase3BalanceRunner._damage_share_gate", &BuildSummary::_damage_share_gate);
  console.add("Phase3BalanceRunner._wilson_interval_bp", &BuildSummary::_wilson_interval_bp);
  console.add("FormalSummary.of", &FormalSummary::of);
}
