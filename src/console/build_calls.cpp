#include "console/calls.h"
#include "services/builds/artifact_schema.h"
#include "services/builds/modifier_checks.h"
#include "sim/battle/build_effect_schema.h"

void add_build_calls(Console& console) {
  console.add("BuildEffectSchema.supports", &BuildEffectSchema::supports);
  console.add("BuildEffectSchema.validate", &BuildEffectSchema::validate);
  console.add("BattleInputBuilder._validate_modifier", &ModifierChecks::_validate_modifier);
  console.add("ArtifactSchema.validate", &ArtifactSchema::validate);
}
