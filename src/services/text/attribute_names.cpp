/*
 * Picks the text key that belongs to an attribute's id and has `PlayerText` look it up.
 */
#include "services/text/attribute_names.h"

#include "services/text/player_text.h"

std::string AttributeNames::of(std::string_view attribute) {
  const char* const key = attribute == "might"          ? kMight
                          : attribute == "dexterity"    ? kDexterity
                          : attribute == "constitution" ? kConstitution
                          : attribute == "willpower"    ? kWillpower
                                                        : nullptr;
  // An unknown id skips the lookup, so no missing key is logged.
  return key ? PlayerText::text(key) : "";
}
