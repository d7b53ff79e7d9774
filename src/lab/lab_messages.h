/*
 * Gives the faults of a preset constants of their own, so that PresetResolver picks a reason by
 * name and spells out no key. The wording lives elsewhere: PlayerText::text looks it up by the
 * key, and the resolver then joins it with an id, a field name or numbers, or lets it stand alone.
 * How a text is joined is settled where the constant is used, so new wording has to suit that
 * place. Being constexpr at namespace scope, the arrays can be included by several source files
 * without clashing at link time.
 */
#pragma once

// What can be wrong with a preset of the battle laboratory, as keys of player texts. A text that
// ends in a colon is followed by what it speaks of; one that begins with a blank follows the name
// of a field.
namespace lab_messages {

constexpr char kUnknownSource[] = "text_code_lab_battle_lab_service_e3661bd2dfad";
constexpr char kOldMetadata[] = "text_code_lab_battle_lab_service_71075a393a68";
constexpr char kUnknownField[] = "text_code_lab_battle_lab_service_14ab1d739091";
// This key and the next three, with kNoText, belong to the table of rules in check_shape, which
// puts the name of the field before the text.
constexpr char kNoObject[] = "text_code_lab_battle_lab_service_fa056d06956f";
constexpr char kNoList[] = "text_code_lab_battle_lab_service_39126d86f263";
constexpr char kNoInteger[] = "text_code_lab_battle_lab_service_0cea8387216b";
constexpr char kNoTruth[] = "text_code_lab_battle_lab_service_d4f26bedb184";
constexpr char kNoText[] = "text_code_lab_battle_lab_service_89da1d1ec23f";
constexpr char kUnknownSchema[] = "text_code_lab_battle_lab_service_049dbf08443a";
constexpr char kUnknownMode[] = "text_code_lab_battle_lab_service_c6fa7fe19072";
constexpr char kInvalidSeed[] = "text_code_lab_battle_lab_service_57ddf0f7b1e4";
constexpr char kInvalidLevel[] = "text_code_lab_battle_lab_service_e3deaa131522";
constexpr char kInvalidDay[] = "text_code_lab_battle_lab_service_b88f7756e0a7";
constexpr char kUnknownSlot[] = "text_code_lab_battle_lab_service_383501ff5667";
constexpr char kWrongSlot[] = "text_code_lab_battle_lab_service_4895baf46b9e";
// Stands for an entry that is no text as well as for a repeated one, because _unique tests both at
// once.
constexpr char kRepeatedEntry[] = "text_code_lab_battle_lab_service_55afdacca6d4";
constexpr char kTooManySkills[] = "text_code_lab_battle_lab_service_10abb79bf763";
constexpr char kUnlearnableSkill[] = "text_code_lab_battle_lab_service_cf3a4dc7be68";
constexpr char kUnlearnedSkill[] = "text_code_lab_battle_lab_service_6bd280084073";
constexpr char kInvalidUpgradeLevel[] = "text_code_lab_battle_lab_service_085ff79aafb9";
constexpr char kNoLevelUpgrade[] = "text_code_lab_battle_lab_service_cdb707f25030";
constexpr char kOncePerRun[] = "text_code_lab_battle_lab_service_3e5998abf4d8";
constexpr char kRetiredUpgrade[] = "text_code_lab_battle_lab_service_2a08107446e0";
constexpr char kRequiredSkill[] = "text_code_lab_battle_lab_service_d0d01030ffcf";
// The one text that the resolver fills with numbers: the level, the choices it allows and the
// choices made. For level 5 with three choices these are 5, 4 and 3, in that order.
constexpr char kUpgradeBudget[] = "text_code_lab_battle_lab_service_59598f336675";
constexpr char kRepeatedArtifact[] = "text_code_lab_battle_lab_service_88fc3a20f553";
constexpr char kLabArtifact[] = "text_code_lab_battle_lab_service_fb51c5f1f3c3";
constexpr char kNoEndpointPassive[] = "text_code_lab_battle_lab_service_2db7ab5e9b6e";
constexpr char kSameEndpoint[] = "text_code_lab_battle_lab_service_86470d8c8386";
constexpr char kMalformedTraining[] = "text_code_lab_battle_lab_service_509d039454c9";
constexpr char kInvalidTraining[] = "text_code_lab_battle_lab_service_ce4c8934b791";
constexpr char kNoTraining[] = "text_code_lab_battle_lab_service_9df2813f1770";
constexpr char kUnknownAttribute[] = "text_code_lab_battle_lab_service_65569fa5ec6b";
constexpr char kInvalidAttribute[] = "text_code_lab_battle_lab_service_72cd5cf8fb47";
constexpr char kNoPartner[] = "text_code_lab_battle_lab_service_b7b00b6a9673";
constexpr char kEnhancedNobody[] = "text_code_lab_battle_lab_service_1471162b2d5f";
constexpr char kNoHireling[] = "text_code_lab_battle_lab_service_69ce93481b8a";
constexpr char kUnknownMember[] = "text_code_lab_battle_lab_service_dfc60126af57";
constexpr char kInvalidCell[] = "text_code_lab_battle_lab_service_62a49bb7b508";
// Only a fallback, as kNoUnits is: fight_ready prefers the error that the build resolver itself
// gives.
constexpr char kNoProfile[] = "text_code_lab_battle_lab_service_59b1c046cf1d";
constexpr char kInvalidHealth[] = "text_code_lab_battle_lab_service_b64d2c93a958";
constexpr char kNoUnits[] = "text_code_lab_battle_lab_service_54bd9ba3d08b";
constexpr char kSharedCell[] = "text_code_lab_battle_lab_service_0ad611b21cb3";
constexpr char kNoEncounter[] = "text_code_lab_battle_lab_service_817065f05557";
constexpr char kFallenPrince[] = "text_code_lab_battle_lab_service_7f3b5de25ec0";

}  // namespace lab_messages
