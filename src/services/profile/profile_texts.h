#pragma once

// What the player's profile says when it refuses something, as keys of player texts.
namespace profile_texts {

constexpr char kBusy[] = "text_code_service_meta_cycle_service_2398b897baf7";
constexpr char kNoOperation[] = "text_code_service_meta_cycle_service_5de1ece6a57e";
constexpr char kOtherOperation[] = "text_code_service_meta_cycle_service_3207f2aae69b";
constexpr char kStale[] = "text_code_service_meta_cycle_service_55fb7afc7a45";
constexpr char kUnknownAction[] = "text_code_service_meta_cycle_service_0193e45b5ff0";

constexpr char kOnlyBetweenRuns[] = "text_code_service_meta_cycle_service_dc8baf01873b";
constexpr char kUnknownDirection[] = "text_code_service_meta_cycle_service_da5e58109c05";
constexpr char kGrownUp[] = "text_code_service_meta_cycle_service_7a4e31ed60d6";
constexpr char kTooDear[] = "text_code_service_meta_cycle_service_202216914788";
constexpr char kTooMuchInvested[] = "text_code_service_meta_cycle_service_7da3599df305";
constexpr char kUnknownInvestments[] = "text_code_service_meta_cycle_service_ebbcc6aee507";
constexpr char kTooMuchRefund[] = "text_code_service_meta_cycle_service_ca4044cafd8b";
constexpr char kTooMuchBalance[] = "text_code_service_meta_cycle_service_3b2c13dfa734";
constexpr char kResetTooDear[] = "text_code_service_meta_cycle_service_fecc74fbe688";

constexpr char kUnderWay[] = "text_code_service_meta_cycle_service_71bb11ca722d";
constexpr char kCycleLocked[] = "text_code_service_meta_cycle_service_796f0e061e51";
constexpr char kBonusWaits[] = "text_code_service_meta_cycle_service_7b7d25137c38";
constexpr char kBadSeed[] = "text_code_service_meta_cycle_service_37b56c37d140";
constexpr char kNothingToReroll[] = "text_code_service_meta_cycle_service_fe577fe6c18b";
constexpr char kNothingToPick[] = "text_code_service_meta_cycle_service_c8a1dea34b5c";
constexpr char kOfferRerolled[] = "text_code_service_meta_cycle_service_ee6104854e19";
constexpr char kOfferChanged[] = "text_code_service_meta_cycle_service_9e708883a71e";
constexpr char kRerollTooDear[] = "text_code_service_meta_cycle_service_660a3169856e";
constexpr char kTooManyRerolls[] = "text_code_service_meta_cycle_service_39cafe43de16";
constexpr char kPicked[] = "text_code_service_meta_cycle_service_f91aa683730f";
constexpr char kFewArtifacts[] = "text_code_service_meta_cycle_rules_e6bf177b00b7";
constexpr char kNoOtherOffer[] = "text_code_service_meta_cycle_rules_95e26f975bf1";
constexpr char kDamagedOffer[] = "text_code_service_meta_cycle_rules_6bbc100309a7";
constexpr char kNotAsChosen[] = "text_code_service_meta_cycle_service_9131abe8b1ae";

constexpr char kNothingToChoose[] = "text_code_service_meta_cycle_service_a17b8be50770";
constexpr char kNothingToSettle[] = "text_code_service_meta_cycle_service_2b5d146ba269";
constexpr char kBattleGoesOn[] = "text_code_service_meta_cycle_service_3b8ce85adcf4";
constexpr char kChoicesLeft[] = "text_code_service_meta_cycle_service_1f5e4506a161";
constexpr char kTooMuchReward[] = "text_code_service_meta_cycle_service_caf65b2225c7";
constexpr char kSettledBefore[] = "text_code_service_meta_cycle_service_957cc2a22ae8";
constexpr char kNoWayBack[] = "text_code_service_meta_cycle_service_9bc3ebd92799";
constexpr char kNoRevive[] = "text_code_service_meta_cycle_service_5fba8b8507ce";

constexpr char kBadRequest[] = "text_code_service_meta_cycle_service_9e57fdc679f6";
constexpr char kOtherAd[] = "text_code_service_meta_cycle_service_da93242aa0ac";
constexpr char kNoBonus[] = "text_code_service_meta_cycle_service_78627516fb68";
constexpr char kNoRun[] = "text_code_service_meta_cycle_service_3832570bc449";
constexpr char kAdUsed[] = "text_code_service_meta_cycle_service_1189b874a33f";
constexpr char kNoReviveNow[] = "text_code_service_meta_cycle_service_87eb56660b4a";
constexpr char kUnknownAd[] = "text_code_service_meta_cycle_service_4370711da111";
constexpr char kLostAd[] = "text_code_service_meta_cycle_service_15140de69270";
constexpr char kBadOutcome[] = "text_code_service_meta_cycle_service_a6e73d8d4d43";
constexpr char kNoLevelUp[] = "text_code_service_meta_cycle_rules_74fe10e9e81b";
constexpr char kFewUpgrades[] = "text_code_service_meta_cycle_rules_826181b870e9";

}  // namespace profile_texts
