/*
 * Fights a battle's input up to twenty times more from fixed seeds, and stops once enough wins and
 * losses are in or out of reach.
 */
#include "sweep_battles/rematch.h"

#include "core/text_format.h"
#include "sim/battle/battle_simulator.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr int64_t kRematches = 20;
constexpr int64_t kNowAndThen = 3;

}  // namespace

bool Rematch::is_open(const Value& battle_input) {
  Value input = battle_input;
  input.erase("input_hash");
  int64_t won = 0;
  for (int64_t i = 1; i <= kRematches; ++i) {
    // Whatever is not a victory counts as lost. Without a win after 18 rounds, 0 + 2 stays below 3
    // and the answer is no; three of each after 6 rounds settle it as yes.
    const int64_t lost = i - 1 - won;
    const int64_t left = kRematches - i + 1;
    if (won + left < kNowAndThen || lost + left < kNowAndThen) return false;
    if (won >= kNowAndThen && lost >= kNowAndThen) return true;
    RngService luck(TextFormat::fill("00000000-00000000-00000000-%08d", {i}));
    input.set("battle_rng_start",
              luck.get_stream(RngService::STREAM_BATTLE, "rematch")->snapshot());
    won += BattleSimulator::simulate(input)["result"]["code"] == "victory";
  }
  // The loop checks before it fights, so the last round is judged here.
  return won >= kNowAndThen && kRematches - won >= kNowAndThen;
}
