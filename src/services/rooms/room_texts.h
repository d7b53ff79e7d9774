#pragma once

// What rooms say, as keys of player texts.
namespace room_texts {

constexpr char kNotOpen[] = "text_code_service_room_resolver_2d0f1c1be504";
constexpr char kSearched[] = "text_code_service_room_resolver_82b2c3cf9367";
constexpr char kTooTired[] = "text_code_service_room_resolver_a56a85540d7b";
constexpr char kNoTime[] = "text_code_service_room_resolver_fcc2b7042653";
constexpr char kAmbushedInBed[] = "text_code_service_room_resolver_7eefffbd671d";

// Of a fight in a room that looks like one before it on the same floor.
constexpr const char* kAnotherOne[] = {"text_code_service_room_resolver_0df5d0a8d760",
                                       "text_code_service_room_resolver_850666b7ca1a",
                                       "text_code_service_room_resolver_1e3e132383d8"};

constexpr char kAlreadySearched[] = "text_code_service_room_search_rules_82b2c3cf9367";
constexpr char kTooTiredToSearch[] = "text_code_service_room_search_rules_a56a85540d7b";
constexpr char kCannotSearch[] = "text_code_service_room_search_rules_536c7a8b8de2";

// What a hidden room holds.
constexpr char kNothingToClaim[] = "text_code_service_hidden_room_rules_2a8b00cc1ab5";
constexpr char kHiddenArtifact[] = "text_code_service_hidden_room_rules_6f0d4fda4066";
constexpr char kHiddenPassives[] = "text_code_service_hidden_room_rules_22257c745211";
constexpr char kHiddenRest[] = "text_code_service_hidden_room_rules_4a42d27aaf2f";
constexpr char kRestHurts[] = "text_code_service_hidden_room_rules_96d3992d84d2";
constexpr char kRestTires[] = "text_code_service_hidden_room_rules_e71d6f45ebde";
constexpr char kRestWeakens[] = "text_code_service_hidden_room_rules_40115fa24631";
constexpr char kHiddenLeftovers[] = "text_code_service_hidden_room_rules_57d9d5f6e51e";

// Why a floor cannot hide a room.
constexpr char kNowhereToHide[] = "text_code_service_hidden_room_rules_5a03b4e81de7";
constexpr char kNothingToHide[] = "text_code_service_hidden_room_rules_a2d2fdc52345";
constexpr char kCannotHide[] = "text_code_service_hidden_room_rules_4ad03fd743ca";

}  // namespace room_texts
