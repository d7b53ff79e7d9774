#include "console/calls.h"
#include "sim/battle/battle_simulator.h"

void add_battle_calls(Console& console) {
  console.add("BattleSimulator.simulate", &BattleSimulator::simulate);
  console.add("BattleSimulator.accept", &BattleSimulator::accept);
}
