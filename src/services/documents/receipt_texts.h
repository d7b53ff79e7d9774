/*
 * Gives names to the text keys that the receipt lines pass to PlayerText::text(), so that the code
 * need not spell them out. Some of the texts are labels to which the caller appends a name or
 * number, others are filled by TextFormat::fill() with values in a fixed order. Whoever changes
 * such a text or its call has to keep both in step.
 */
#pragma once

// What receipts say, as keys of player texts.
namespace receipt_texts {

constexpr char kResult[] = "text_code_service_interaction_feedback_f62360f6e574";

// What has changed. A label is followed by what it speaks of.
constexpr char kTime[] = "text_code_service_interaction_feedback_8b6ff498515b";
constexpr char kGold[] = "text_code_service_interaction_feedback_bbece6f829af";
constexpr char kHealth[] = "text_code_service_interaction_feedback_45bc77bc1c58";
constexpr char kExperience[] = "text_code_service_interaction_feedback_922ce59232f4";
// Filled with the level reached.
constexpr char kLevel[] = "text_code_service_interaction_feedback_cac80c2c33d6";
// Filled with the number of units added to the maximum, not with the new maximum.
constexpr char kLongerDays[] = "text_code_service_interaction_feedback_longer_days";
constexpr char kWeakness[] = "text_code_service_interaction_feedback_weakness";
constexpr char kStamina[] = "text_code_service_interaction_feedback_stamina";
constexpr char kResistance[] = "text_code_service_interaction_feedback_resistance";
// Gets the present percentage first and the earlier one second.
constexpr char kOtherResistance[] = "text_code_service_interaction_feedback_other_resistance";
// Gets the earlier percentage first, the reverse of the text above.
constexpr char kLessResistance[] = "text_code_service_interaction_feedback_less_resistance";
constexpr char kHireDiscount[] = "text_code_service_interaction_feedback_hire_discount";
constexpr char kNoMoreWeakness[] = "text_code_service_interaction_feedback_c42156cc04a7";
// The caller adds a full-width colon and the name of the skill.
constexpr char kLearned[] = "text_code_service_interaction_feedback_38f22a308695";
constexpr char kGrowth[] = "text_code_service_interaction_feedback_growth";
constexpr char kNewPassive[] = "text_code_service_interaction_feedback_154101006a38";
// Filled with the name and a suffix, which is empty for things already in the inventory.
constexpr char kNewItem[] = "text_code_service_interaction_feedback_83907c251fcc";
// Filled with a plus or nothing, the signed amount and the suffix below.
constexpr char kPendingGold[] = "text_code_service_interaction_feedback_8a132876b761";
constexpr char kStillPending[] = "text_code_service_interaction_feedback_27e5d2c6784f";
constexpr char kNewPartner[] = "text_code_service_interaction_feedback_ca1f5f7be061";
// This text and the next two are filled alike: name, a plus or nothing, signed change.
constexpr char kPartnerHealth[] = "text_code_service_interaction_feedback_61db6165c9d1";
constexpr char kPartnerDown[] = "text_code_service_interaction_feedback_partner_down";
constexpr char kPartnerRested[] = "text_code_service_interaction_feedback_partner_rested";
// Gets only the name and the negative health change from the battle, without a separate sign.
constexpr char kPartnerWellAgain[] = "text_code_service_interaction_feedback_partner_well_again";
constexpr char kNewHireling[] = "text_code_service_interaction_feedback_f7399948d6b5";

// Names of what the content has none for.
constexpr char kCrystal[] = "text_code_service_interaction_feedback_50213b9a567d";
constexpr char kHerb[] = "text_code_service_interaction_feedback_3c583211c8e9";
constexpr char kStoryItem[] = "text_code_service_interaction_feedback_63ca26c86eb3";
constexpr char kNameless[] = "text_code_service_interaction_feedback_7c89d6ebe1f9";

// How events went that have no text of their own.
constexpr char kAilinLeftAlone[] = "text_code_service_interaction_feedback_93d9313d3be5";
constexpr char kAilinHelped[] = "text_code_service_interaction_feedback_c388b0c5e091";
constexpr char kAilinHindered[] = "text_code_service_interaction_feedback_388c421853d1";
constexpr char kAilinRemembers[] = "text_code_service_interaction_feedback_13e3325466a6";
constexpr char kChildFed[] = "text_code_service_interaction_feedback_018c27a7e438";
constexpr char kChildLeftHungry[] = "text_code_service_interaction_feedback_353c759ea8fa";
// Filled with the option's own text and one of the three outcomes below.
constexpr char kEventOutcome[] = "text_code_service_interaction_feedback_f6c250c2af48";
constexpr char kSuccess[] = "text_code_service_interaction_feedback_5b02d43397b9";
constexpr char kFailure[] = "text_code_service_interaction_feedback_2208348f2b3b";
// Stands for options without a check, where neither success nor failure applies.
constexpr char kDone[] = "text_code_service_interaction_feedback_6aafff12dfac";

}  // namespace receipt_texts
