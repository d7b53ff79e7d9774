#include "services/exploration/expedition_endings.h"

#include "services/documents/chapter_context.h"
#include "services/text/player_text.h"

namespace {

constexpr char kCarriedHome[] = "text_code_service_exploration_service_d859d5d16533";
constexpr char kDayGoesOn[] = "text_code_service_exploration_service_67ffeb72b993";
constexpr char kPursuersCome[] = "text_code_service_exploration_service_db09682d6161";
constexpr char kNightFalls[] = "text_code_service_exploration_service_51cee2fed9e2";

}  // namespace

std::string ExpeditionEndings::rescue_description(int64_t day, bool day_ends) {
  const char* const evening = !day_ends                                  ? kDayGoesOn
                              : ChapterContext::BOUNDARIES.contains(day) ? kPursuersCome
                                                                         : kNightFalls;
  return PlayerText::text(kCarriedHome) + PlayerText::text(evening);
}
