#pragma once

// What several commands of the world say, as keys of player texts.
namespace world_texts {

constexpr char kWorldIsClosed[] = "text_code_service_chapter1_service_30d567a60671";
constexpr char kFinishTalking[] = "text_code_service_chapter1_service_935369b2cc5d";
constexpr char kCannotTalk[] = "text_code_service_chapter1_service_69919d9e992d";
constexpr char kBattle[] = "text_code_service_chapter1_service_88d640b9b12e";
constexpr char kUnseenResult[] = "text_code_service_chapter1_service_fed2ecd3fb1d";

}  // namespace world_texts
