#include "services/rooms/event_resolver.h"

#include "services/builds/runtime_build_resolver.h"

Value EventResolver::_rule_context(const Value& chapter) {
  const Value prince = chapter["prince"];
  const Value hearn = chapter["series"]["hearn"];
  const Value ailin = chapter["series"]["ailin"];
  const Value wolf = chapter["series"]["gray_wolf"];
  const Value stats = Object{{"current_day", chapter.integer("day", 1)},
                             {"gold", chapter.integer("gold")},
                             {"level", prince.integer("level", 1)},
                             {"might", prince.integer("might")},
                             {"dexterity", prince.integer("dexterity")},
                             {"constitution", prince.integer("constitution")},
                             {"willpower", prince.integer("willpower")},
                             {"hearn_state", hearn.integer("state")},
                             {"hearn_battle_wins", hearn.integer("battle_wins")},
                             {"ailin_state", ailin.integer("state")},
                             {"ailin_d1_day", ailin.integer("d1_day")},
                             {"gray_wolf_ruins_day", wolf.integer("abandoned_day") + 1}};

  // While the prince travels alone, the partner whose story is further on counts as chosen.
  const std::string partner = chapter["party"].text("active_partner_id");
  const bool hearn_is_done = hearn.integer("state") == 3 && hearn.integer("battle_wins") >= 2;
  Value flags = chapter["flags"];
  flags.set("hearn_enhancement_selected",
            partner.empty() || partner == RuntimeBuildResolver::HEARN_ID);
  flags.set("ailin_enhancement_selected",
            partner.empty() ? !hearn_is_done : partner == RuntimeBuildResolver::AILIN_ID);
  flags.set("ailin_effective_healing_seen", ailin.flag("effective_healing_seen"));
  flags.set("ailin_four_bleed_seen", ailin.flag("four_bleed_seen"));
  flags.set("gray_wolf_abandoned", wolf.text("status") == "abandoned");
  flags.set("gray_wolf_ruins_scheduled", wolf.text("ruins_state") == "scheduled");
  return Object{{"stats", stats}, {"flags", flags}};
}
