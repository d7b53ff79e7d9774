#pragma once

// What the commands of an expedition say, as keys of player texts.
namespace exploration_texts {

constexpr char kStillBusy[] = "text_code_service_exploration_service_117e76afa400";
constexpr char kUnseenResult[] = "text_code_service_exploration_service_fed2ecd3fb1d";

constexpr char kHiddenPassive[] = "text_code_service_exploration_service_62e819261799";
constexpr char kPassiveTaken[] = "text_code_service_exploration_service_6ad736306e54";
constexpr char kStalePassive[] = "text_code_service_exploration_service_25d409ea37c0";

}  // namespace exploration_texts
