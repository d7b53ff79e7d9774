#include "services/descriptions/effect_names.h"

#include <algorithm>

#include "core/log.h"
#include "core/text_format.h"
#include "services/text/player_text.h"

std::string EffectNames::find(Names names, std::string_view id) {
  const auto found = std::ranges::find(names, id, &Name::id);
  return found == names.end() ? "" : PlayerText::text(found->text);
}

std::string EffectNames::name(Names names, std::string_view id, const char* general) {
  std::string text = find(names, id);
  if (!text.empty()) return text;
  Log::warning(TextFormat::concat({"No player text names '", id, "'"}));
  return general ? PlayerText::text(general) : std::string(id);
}
