/*
 * Binds names to the keys of player texts at compile time, so that code which has something to say
 * mentions a constant instead of repeating a long string. It holds neither wording nor logic. A
 * misspelt constant stops the build, whereas a mistyped character inside the quotes compiles and
 * simply makes another key, so the strings have to be kept letter for letter.
 */
#pragma once

// What special rooms say, as keys of player texts.
namespace special_room_texts {

// Rewards.
constexpr char kNothing[] = "text_code_service_special_room_rewards_29678b759f10";
// These are arrays with internal linkage: several source files can include them without clashing,
// but may each get a copy of their own. Compare a key by its content, as a std::string for
// example, since == between two plain arrays looks at addresses. sizeof also counts the closing
// zero.
constexpr char kSomeGold[] = "text_code_service_special_room_rewards_343db98c5feb";
constexpr char kHealing[] = "text_code_service_special_room_rewards_b65b55429bb8";
constexpr char kNoReward[] = "text_code_service_special_room_rewards_b309e47c74f2";
constexpr char kNoSuchEquipment[] = "text_code_service_special_room_rewards_a9919c04dd4e";
constexpr char kNoSuchArtifact[] = "text_code_service_special_room_rewards_0131e7d30fec";
constexpr char kPassiveKnown[] = "text_code_service_special_room_rewards_f797dd8d6ebc";
// The eight keys of this group share the stem that ends in `rewards_`. It is part of the key, so a
// constant that moves to another group keeps its string unchanged.
constexpr char kUnknownReward[] = "text_code_service_special_room_rewards_0f9b8abbcdf9";

// The rooms.
constexpr char kScene[] = "text_code_service_special_room_runtime_d6fe6390cb22";
// The stem changes to `runtime_` with this group, and the groups that follow largely keep it. The
// blank lines and headings sort the constants for readers only; all of them lie in one flat
// namespace, so a name can be used once.
constexpr char kBalance[] = "text_code_service_special_room_runtime_652b35d4da4e";
constexpr char kWell[] = "text_code_service_special_room_runtime_0f147b20394d";
constexpr char kMerchant[] = "text_code_service_special_room_runtime_f103a492f97e";
constexpr char kSacrifice[] = "text_code_service_special_room_runtime_a60462f1010f";
constexpr char kCamp[] = "text_code_service_special_room_runtime_afafb4ee936a";
constexpr char kBlackMarket[] = "text_code_service_special_room_runtime_163494a7ec5a";
constexpr char kRewardRoom[] = "text_code_service_special_room_runtime_6f5e29dad5a6";
constexpr char kStrangeRoom[] = "text_code_service_special_room_runtime_ea8e576c4809";
constexpr char kCannotEnter[] = "text_code_service_special_room_runtime_07f96b99faec";
constexpr char kNoWell[] = "text_code_service_special_room_runtime_fc8bd5686587";
constexpr char kNotHere[] = "text_code_service_special_room_runtime_028bd5382b39";
constexpr char kOver[] = "text_code_service_special_room_runtime_6500faed8787";
constexpr char kNotOffered[] = "text_code_service_special_room_runtime_62ef136a18a2";
constexpr char kNoSuchAction[] = "text_code_service_special_room_runtime_2699deb7eadb";
constexpr char kTooPoor[] = "text_code_service_special_room_runtime_5a1335b73e3e";
constexpr char kLeave[] = "text_code_service_special_room_runtime_f545172e86c5";
constexpr char kLeft[] = "text_code_service_special_room_runtime_0d19e6868b51";

// The well.
constexpr char kThrowIn[] = "text_code_service_special_room_runtime_d945e4b311b2";
constexpr char kHaulUp[] = "text_code_service_special_room_runtime_e13475a8eb2e";
// One letter apart from kThrowIn, but with a different key. Both are arrays of the same length, so
// the compiler accepts one in place of the other.
constexpr char kThrown[] = "text_code_service_special_room_runtime_85d8b37ba0b2";
constexpr char kHauled[] = "text_code_service_special_room_runtime_62d0b8c3d38e";
// A complete key of its own, not kHauled with something added; neither can be derived from the
// other.
constexpr char kHauledNothing[] = "text_code_service_special_room_runtime_1f1baf9c9432";
constexpr char kWellSilent[] = "text_code_service_special_room_runtime_79fd4a813109";
constexpr char kWellClicks[] = "text_code_service_special_room_runtime_326212ccc277";
constexpr char kWellThanks[] = "text_code_service_special_room_runtime_afccc9c45210";
constexpr char kWellHums[] = "text_code_service_special_room_runtime_adcf4cdc0fd2";
constexpr char kWellGenerous[] = "text_code_service_special_room_runtime_07b4fd007fe8";
constexpr char kWellRummages[] = "text_code_service_special_room_runtime_05076f8c3ba1";
constexpr char kWellContent[] = "text_code_service_special_room_runtime_2d5b7c761700";

// The merchant.
constexpr char kExchange[] = "text_code_service_special_room_runtime_cbd5feb46e5d";
constexpr char kMerchantOffers[] = "text_code_service_special_room_runtime_960933ad017d";
// Unlike its neighbours this key lacks `service` in its stem and ends in plain words. A search for
// `text_code_service_special_room` misses it, and code that expects one pattern for every key
// would too.
constexpr char kOnlyBarters[] = "text_code_special_room_only_barters";
constexpr char kAlreadyTraded[] = "text_code_service_special_room_runtime_e89fc6479519";
constexpr char kArtifactGone[] = "text_code_service_special_room_runtime_0ea67984bd16";
constexpr char kTraded[] = "text_code_service_special_room_runtime_805bca33da60";

// The sacrifice.
constexpr char kGiveNothing[] = "text_code_service_special_room_runtime_91299312aa11";
constexpr char kGive[] = "text_code_service_special_room_runtime_7b0bfe94966b";
// Differs from kGive by one letter in the name, yet holds another key.
constexpr char kGiven[] = "text_code_service_special_room_runtime_9252a5529b92";

// The camp.
constexpr char kFirstTake[] = "text_code_service_special_room_runtime_25ee452d9c66";
// The takes and the warnings come in threes as separate constants, not as arrays. Whatever chooses
// by a count has to name each one, and a fourth step would need a new constant in both sets.
constexpr char kSecondTake[] = "text_code_service_special_room_runtime_92024116a007";
constexpr char kThirdTake[] = "text_code_service_special_room_runtime_a1b22a73f7f1";
constexpr char kTakeDetail[] = "text_code_service_special_room_runtime_ec35bdfe3e54";
constexpr char kFirstWarning[] = "text_code_service_special_room_runtime_b20ada910b01";
constexpr char kSecondWarning[] = "text_code_service_special_room_runtime_7b5e23a04e97";
constexpr char kThirdWarning[] = "text_code_service_special_room_runtime_30e37012c2ce";
constexpr char kNothingLeft[] = "text_code_service_special_room_runtime_40e90bfc97ef";
constexpr char kTaken[] = "text_code_service_special_room_runtime_ddefc859efc7";
constexpr char kTrapped[] = "text_code_service_special_room_runtime_bbe7faa6004b";
constexpr char kCaught[] = "text_code_service_special_room_runtime_4e6d3a2450d8";

// The chest.
constexpr char kChoose[] = "text_code_service_special_room_runtime_1c58083e62c4";
constexpr char kOnlyOne[] = "text_code_service_special_room_runtime_5a0458a4b65c";
constexpr char kChosen[] = "text_code_service_special_room_runtime_5f946f85edb9";

// The market.
constexpr char kPrice[] = "text_code_service_special_room_runtime_e2f856d8f101";
constexpr char kBought[] = "text_code_service_special_room_runtime_a242431908e7";
// From here the stem is `shop_`, while kPrice and kBought above have `runtime_`, so searching by
// either stem finds only some of the market's keys.
constexpr char kMarketClosed[] = "text_code_service_special_room_shop_89cfdbf4e817";
constexpr char kNoGoods[] = "text_code_service_special_room_shop_aeda01a6beca";
// Not interchangeable with kNotOffered among the rooms, which has a different key. No table
// gathers the constants, so nothing here can go through them or notice a key that was entered
// twice.
constexpr char kNoSuchOffer[] = "text_code_service_special_room_shop_0c8f62b6bbed";

}  // namespace special_room_texts
