/*
 * Holds the keys under which the wording at the scales is looked up, in one group for what is
 * offered or reported and one for what is refused, so that code names a constant instead of
 * repeating a key.
 */
#pragma once

// What is said at the scales, as keys of player texts.
namespace special_room_exchange_texts {

// These are constexpr arrays at namespace scope, so each source file that includes the header gets
// its own copy and no definition is needed elsewhere. An array decays to a `const char*` that
// stays valid for the whole run, so a key can be kept or returned by pointer.
constexpr char kArtifactMode[] = "text_code_service_special_room_exchange_96818aae5472";
constexpr char kPairMode[] = "text_code_service_special_room_exchange_4a51e298a3f3";
constexpr char kEnhanceMode[] = "text_code_service_special_room_exchange_9f1ba4301ee1";
constexpr char kEquipmentMode[] = "text_code_service_special_room_exchange_711693fb52f7";
constexpr char kPassiveMode[] = "text_code_service_special_room_exchange_57a78d726542";
constexpr char kBack[] = "text_code_service_special_room_exchange_f16d5152b6b3";

constexpr char kLayDown[] = "text_code_service_special_room_exchange_b8fc51e96a2d";
constexpr char kArtifactTrade[] = "text_code_service_special_room_exchange_3d8d5225d86d";
constexpr char kHandOver[] = "text_code_service_special_room_exchange_cbd5feb46e5d";
constexpr char kEnhanceTrade[] = "text_code_service_special_room_exchange_90ebc8f39819";
constexpr char kPickEquipment[] = "text_code_service_special_room_exchange_f0c10395523e";
constexpr char kTakeSlot[] = "text_code_service_special_room_exchange_8e87ba017494";
constexpr char kWeapon[] = "text_code_service_special_room_exchange_4fe131173e23";
constexpr char kArmor[] = "text_code_service_special_room_exchange_c18d8f09cb26";
constexpr char kNecklace[] = "text_code_service_special_room_exchange_f0286578ebbd";
constexpr char kRing[] = "text_code_service_special_room_exchange_77b187d6e2f5";
constexpr char kPickPassive[] = "text_code_service_special_room_exchange_3b706887803a";
constexpr char kForget[] = "text_code_service_special_room_exchange_ec6a429cb08d";
constexpr char kForgotten[] = "text_code_service_special_room_exchange_092f31e279ba";
constexpr char kLearnedInstead[] = "text_code_service_special_room_exchange_33fd02142f38";
// The room menu uses a `kTraded` too, which it gets from `special_room_texts` through a using
// directive. A scope that pulled in both namespaces that way would have to write out which one is
// meant.
constexpr char kTraded[] = "text_code_service_special_room_exchange_5c7443640820";

// Refusals.
constexpr char kPickedTwice[] = "text_code_service_special_room_exchange_856c7572b03b";
constexpr char kNothingInReturn[] = "text_code_service_special_room_exchange_0d8651e6a746";
constexpr char kCannotEnhance[] = "text_code_service_special_room_exchange_717e0739d542";
constexpr char kTooFewArtifacts[] = "text_code_service_special_room_exchange_a0eea10d4fa3";
constexpr char kNeedsTwoPieces[] = "text_code_service_special_room_exchange_f44671fb676a";
constexpr char kNeedsTwoPassives[] = "text_code_service_special_room_exchange_524d7b1f2793";
constexpr char kPassiveUnknown[] = "text_code_service_special_room_exchange_5a29466dc935";
constexpr char kPassivesChanged[] = "text_code_service_special_room_exchange_4809e56f26ab";
constexpr char kNoSuchTrade[] = "text_code_service_special_room_exchange_585f9cbb8900";

}  // namespace special_room_exchange_texts
