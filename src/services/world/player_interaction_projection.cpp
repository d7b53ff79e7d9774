#include "services/world/player_interaction_projection.h"

#include <algorithm>

namespace {

// What a service's id holds, and who that means. The first that fits counts.
constexpr std::pair<std::string_view, const char*> kHosts[] = {
    {"base_train_", "训练空地"}, {"base_rest", "营火"},   {"base_", "战术桌"},
    {"meal", "热食摊主"},        {"healing", "聚落医师"}, {"train_", "老佣兵"},
    {"purification", "鉴定员"},  {"", "协会前台"}};

}  // namespace

std::string PlayerInteractionProjection::npc_for_service(const std::string& service_id,
                                                         const ContentDB& content) {
  if (service_id.starts_with("service_ch2_") || service_id.starts_with("service_ch3_")) {
    const Value service = content.get_definition("services", service_id);
    return service.text_or("interaction_actor", service.text("speaker"));
  }
  return std::ranges::find_if(
             kHosts,
             [&](const auto& host) { return service_id.find(host.first) != service_id.npos; })
      ->second;
}
