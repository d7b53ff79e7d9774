#include "sweep_battles/rematch.h"

#include "sim/battle/battle_simulator.h"
#include "sim/rng/xoshiro128ss.h"

namespace {

constexpr uint32_t kRematches = 20;
constexpr uint32_t kNowAndThen = 3;

}  // namespace

bool Rematch::is_open(const Value& battle_input) {
  Value input = battle_input;
  input.erase("input_hash");
  uint32_t won = 0;
  for (uint32_t i = 1; i <= kRematches; ++i) {
    const uint32_t lost = i - 1 - won;
    const uint32_t left = kRematches - i + 1;
    if (won + left < kNowAndThen || lost + left < kNowAndThen) return false;
    if (won >= kNowAndThen && lost >= kNowAndThen) return true;
    input.set("battle_rng_start",
              Xoshiro128SS(Xoshiro128SS::State{i, 0x9e3779b9, 0x7f4a7c15, 1}).snapshot());
    won += BattleSimulator::simulate(input)["result"]["code"] == "victory";
  }
  return won >= kNowAndThen && kRematches - won >= kNowAndThen;
}
