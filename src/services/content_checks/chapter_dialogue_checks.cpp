/*
 * Checks the authored conversations of each chapter that the manifest declares: that nodes,
 * answers, actions and effects fit together, and that the texts, maps, units and items they name
 * exist. The entry point first demands the chapters that the scope calls for, then runs one
 * Catalog for each declared chapter that was loaded with a definitions array. A Catalog gathers
 * before it judges: nodes first, then objects, events and partner profiles, and the contents of
 * the nodes last, because answers refer to both nodes and profiles. Ids need to be unique only
 * within one chapter, as each Catalog starts with empty sets.
 */
#include "services/content_checks/chapter_dialogue_checks.h"

#include <set>
#include <string>

#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

// Where a choice may lead instead of to a node.
constexpr WordList kSpecialTargets = {"$battle",
                                      "$chapter2_complete",
                                      "$close",
                                      "$day_end",
                                      "$exploration_defeat",
                                      "$exploration_entry_confirm",
                                      "$legacy_topic",
                                      "$loadout_return",
                                      "$milestone_choices",
                                      "$run_settlement",
                                      "$service",
                                      "$topics",
                                      ""};
// The empty text at the end lets an action pass whose type reads as empty.
constexpr WordList kActionTypes = {"attribute_check",   "battle",
                                   "meal_preview",      "daily_commission",
                                   "exploration_entry", "legacy_partner_upgrade_topic",
                                   "service",           ""};
constexpr WordList kEventTriggers = {"manual", "arrival_random", "arrival_mandatory",
                                     "chapter_start", "day_start"};

constexpr char kBadDialogue[] = "invalid_chapter_dialogue";
constexpr char kNoReference[] = "missing_reference";

// Whether an answer can do this, in the world or in a room.
bool is_known_effect(const std::string& type) {
  // Both runtimes are asked directly, so there is no separate list of effects here to keep in step
  // with them.
  return Chapter2WorldDialogueRuntime::effect_kind(type) ||
         Chapter2DialogueRuntime::knows_effect(type);
}

// One chapter's catalog under examination.
class Catalog {
 public:
  Catalog(const ContentPlace& place, const Value& strings, const DefinitionIndex& index)
      : place_(place), strings_(strings), index_(index) {}

  // Collects the nodes first, since everything else refers to them.
  void check() {
    const ContentPlace definitions = place_["definitions"];
    for (const ContentPlace& node : definitions) collect_node(node);
    if (place_.name() == "chapter_3") check_rooms();
    place_.require_if_given({"objects", "world_events", "partner_profiles"}, Is::array,
                            kBadDialogue, "Chapter dialogue field '%s' must be an array.");
    for (const Value& object : (*place_)["objects"]) check_object(object);
    for (const Value& event : (*place_)["world_events"]) check_event(event);
    // Must come before the nodes are judged, since check_effect looks up upgrades in the profiles
    // collected here.
    for (const Value& profile : (*place_)["partner_profiles"]) check_profile(profile);
    // Goes through the collected nodes and not the definitions, so a node that was refused for its
    // id is not examined further.
    for (const auto& [id, node] : nodes_.members()) check_node(place_.under(id, node));
  }

 private:
  bool is_node(const Value& id) const { return nodes_.has(id.to_text()); }
  bool is_a(std::string_view category, const Value& id) const {
    // The index answers with null for an id that the category does not hold, so an id found in
    // another category does not count.
    return !index_.find(category, id.to_text()).is_null();
  }
  void require_text(const ContentPlace& owner, std::string_view field, const char* message) const {
    const std::string& id = owner->text(field);
    // An empty id gets the same fault as one that the texts lack.
    if (id.empty() || !strings_.has(id)) owner[field].fault("dangling_reference", message);
  }

  // Nodes are known by their ids from here on.
  void collect_node(const ContentPlace& node) {
    if (!node.must_be_object(kBadDialogue, "Dialogue node must be an object.")) return;
    const std::string id = (*node)["id"].to_text();
    // The first node with an id keeps it; a later one is reported and its text and choices are
    // never looked at.
    if (id.empty() || nodes_.has(id)) {
      node["id"].fault(kBadDialogue, "Dialogue node ID must be non-empty and unique.");
    } else {
      nodes_.set(id, *node);
    }
  }

  // Rooms of the third chapter open conversations of their own.
  void check_rooms() const {
    for (const auto& [id, room] : index_.all("rooms").members()) {
      const Value* root = room.find("chapter3_dialogue_root");
      // A room without a root, or of another chapter, is passed over. A root that is given must be
      // a node of this very catalog.
      if (!root || room.text("chapter") != "chapter_3" || is_node(*root)) continue;
      // The fault is placed in the dialogue catalog under the room's id, and not at the room's own
      // definition.
      place_[id].fault("missing_chapter_dialogue", "Chapter3 room dialogue root does not exist.");
    }
  }

  // An object may stand at several places, but only once at each.
  void check_object(const Value& object) {
    if (!object.is_object()) {
      place_.fault("invalid_chapter_object", "Location object must be an object.");
      return;
    }
    const std::string id = object["id"].to_text();
    // An object "lamp" at "square" becomes "lamp/square". The same lamp at "market" is a new
    // placement, while a second one at "square" is a repeat.
    const std::string placement = id + "/" + object["location_id"].to_text();
    // Taken up before the other tests, so even a faulty object occupies its placement and a repeat
    // of it is reported too.
    const bool fresh = placements_.insert(placement).second;
    if (fresh && !id.empty() && is_node(object["dialogue_root"]) &&
        is_a("maps", object["location_id"])) {
      return;
    }
    // One message stands for four causes: a repeated placement, an empty id, an unknown root and
    // an unknown map.
    place_[placement].fault(
        "invalid_chapter_object",
        "Location object requires a unique placement, formal map and dialogue root.");
  }

  // A world event opens a conversation somewhere, for a reason that the game knows.
  void check_event(const Value& event) {
    const std::string id = event["id"].to_text();
    // The test for an empty id comes first so that it never enters the set. The later faults are
    // placed under the id, which is why an event without a usable one is left here.
    if (id.empty() || !events_.insert(id).second) {
      place_.fault("invalid_chapter_event", "World event ID must be unique.");
      return;
    }
    if (!is_node(event["dialogue_root"]) || !is_a("maps", event["location_id"])) {
      place_[id].fault("invalid_chapter_event", "World event root or location is unavailable.");
    }
    // Judged apart from the root and location, so one event can receive both faults.
    if (!kEventTriggers.contains(event.text("trigger"))) {
      place_[id].fault("invalid_chapter_event", "Unsupported world event trigger.");
    }
  }

  // A partner's profile adds to the stats of a unit.
  void check_profile(const Value& profile) {
    const std::string id = profile["id"].to_text();
    // The id is taken up before the unit and the additions are judged. An effect that names a
    // faulty profile is therefore not blamed for it as well.
    if (id.empty() || !profiles_.insert(id).second) {
      place_.fault("invalid_partner_profile", "Partner profile ID must be unique.");
    } else if (!is_a("units", profile["unit_id"]) || !profile["integer_additions"].is_object()) {
      place_.fault("invalid_partner_profile",
                   "Partner profile needs a formal unit and stat additions.");
    }
  }

  // What somebody says, and the answers that can be given.
  void check_node(const ContentPlace& node) const {
    require_text(node, "text_id", "Dialogue node text ID does not exist.");
    node.require({"speaker"}, Is::filled_text, kBadDialogue,
                 "Dialogue node speaker must be a non-empty string.");
    node.require({"choices"}, Is::array, kBadDialogue, "Dialogue node choices must be an array.");
    const ContentPlace choices = node["choices"];
    if (!choices->is_array()) return;
    // Made anew for each node, so the same choice ID may return in another node.
    std::set<std::string> ids;
    for (const ContentPlace& choice : choices) {
      if (!choice.must_be_object(kBadDialogue, "Dialogue choice must be an object.")) continue;
      const std::string id = (*choice)["choice_id"].to_text();
      if (id.empty() || !ids.insert(id).second) {
        choice["choice_id"].fault(
            kBadDialogue, "Dialogue choice ID must be non-empty and unique within its node.");
      }
      // Unlike a node, a choice with a bad ID is still examined, because nothing here looks
      // choices up by their ID.
      check_choice(choice);
    }
  }

  // An answer with what it leads to and what it changes.
  void check_choice(const ContentPlace& choice) const {
    require_text(choice, "label_text_id", "Dialogue choice text ID does not exist.");
    // Each continuation is optional. One that is given must be a special target, such as "$close",
    // or a node of the same catalog, so an answer cannot lead straight into another chapter's
    // nodes. An empty text passes because the special targets contain it.
    for (const char* field : {"next", "on_success", "on_failure"}) {
      const Value* target = choice->find(field);
      if (!target || kSpecialTargets.contains(target->to_text()) || is_node(*target)) continue;
      choice[field].fault(kBadDialogue, "Dialogue continuation target does not exist.");
    }
    choice.require_if_given({"action"}, Is::object, kBadDialogue,
                            "Dialogue action must be an object.");
    const ContentPlace action = choice["action"];
    if (action->is_object()) check_action(action);
    choice.require_if_given({"effects", "failure_effects"}, Is::array, kBadDialogue,
                            "Dialogue effects must be an array.");
    for (const char* field : {"effects", "failure_effects"}) {
      const ContentPlace effects = choice[field];
      // The wrong shape has been reported above; here it only must not be walked through.
      if (!effects->is_array()) continue;
      for (const ContentPlace& effect : effects) check_effect(choice, effect);
    }
  }

  // Each type of action needs something of its own.
  void check_action(const ContentPlace& action) const {
    const std::string type = (*action)["type"].to_text();
    // Known types without a branch below, such as "daily_commission", need nothing more from this
    // check.
    if (!kActionTypes.contains(type)) {
      action["type"].fault(kBadDialogue, "Unsupported authored dialogue action type.");
    } else if (type == "attribute_check") {
      if (ContentVocabulary::ATTRIBUTE_TAGS.contains(action->text("attribute"))) return;
      action["attribute"].fault(kBadDialogue,
                                "Dialogue attribute check uses an unsupported attribute.");
    } else if (type == "meal_preview") {
      const Value& service = index_.find("services", action->text("service_id"));
      // One test covers an unknown service and one of another kind, since the null found for an
      // unknown id has no kind "meal".
      if (service.text("service_kind") == "meal") return;
      action["service_id"].fault(kNoReference, "Meal preview requires a formal meal service.");
    } else if (type == "battle") {
      check_battle(action);
    }
  }

  // In chapter 3 a battle may take up the opponent that was drawn for it earlier.
  void check_battle(const ContentPlace& action) const {
    // Elsewhere than in chapter 3 the flag changes nothing and a single encounter is demanded.
    // With the flag, chapter 3 reads the pool instead and encounter_id is not looked at.
    if (place_.name() != "chapter_3" || !action->flag("use_saved_opponent")) {
      if (is_a("encounters", (*action)["encounter_id"])) return;
      action["encounter_id"].fault(kNoReference, "Dialogue battle encounter does not exist.");
      return;
    }
    const ContentPlace opponents = action["encounter_choices"];
    // An empty pool must be refused here, because the loop below would find nothing wrong with it.
    if (!Is::filled_array(*opponents)) {
      opponents.fault(kNoReference,
                      "Saved opponent battle requires a nonempty formal encounter pool.");
      return;
    }
    // Goes on after an unknown encounter, so two of them give two faults, both placed on the pool
    // as a whole.
    for (const Value& id : *opponents) {
      if (is_a("encounters", id)) continue;
      opponents.fault(kNoReference, "Saved opponent encounter does not exist.");
    }
  }

  // What an effect gives must exist.
  void check_effect(const ContentPlace& choice, const ContentPlace& effect) const {
    const std::string type = (*effect)["type"].to_text();
    // Past this branch the effect is an object of a known type. Types without a branch of their
    // own are accepted as they are.
    if (!effect->is_object() || !is_known_effect(type)) {
      effect.fault(kBadDialogue, "Unsupported authored dialogue effect.", {}, type);
    } else if (type == "grant_item_once") {
      const std::string& item = effect->text("item_id");
      // The id's beginning chooses the category: "artifact_x" is looked up among the artifacts and
      // anything else among the equipment, so an item of a third category is not found.
      if (is_a(item.starts_with("artifact_") ? "artifacts" : "equipment", item)) return;
      choice.fault(kNoReference, "Dialogue reward is not a formal item.");
    } else if (type == "recruit_partner") {
      if (is_a("units", (*effect)["unit_id"])) return;
      choice.fault(kNoReference, "Dialogue partner is not a formal unit.");
    } else if (type == "partner_profile_upgrade") {
      // Only profiles declared in this chapter's catalog count, even if another chapter declares
      // the same id.
      if (profiles_.contains((*effect)["profile_id"].to_text())) return;
      choice.fault(kNoReference, "Dialogue partner profile is not declared.");
    }
  }

  // These three are references, so what the caller passes must outlive the object. The entry point
  // creates and uses each Catalog within one expression.
  const ContentPlace& place_;
  const Value& strings_;
  const DefinitionIndex& index_;
  Value nodes_ = Object{};  // by id
  std::set<std::string> placements_;
  std::set<std::string> events_;
  std::set<std::string> profiles_;
};

}  // namespace

void ChapterDialogueChecks::_validate_chapter_dialogues(const ContentPlace& manifest,
                                                        const ContentPlace& dialogues,
                                                        const Value& strings,
                                                        const DefinitionIndex& index) {
  const ContentPlace declared = manifest["chapter_dialogues"];
  // A declaration that is no object ends the check without a fault from here. An absent one goes
  // on, so that a scope that calls for later chapters is still faulted below.
  if (manifest->has("chapter_dialogues") && !declared->is_object()) return;
  const std::string scope = (*manifest)["scope"].text("chapter");
  const bool third = scope == "chapter_1_2_3";
  // "chapter_1_2" calls for chapter 2 alone and "chapter_1_2_3" for both; any other scope demands
  // nothing here.
  if ((third || scope == "chapter_1_2") && !declared->has("chapter_2")) {
    declared["chapter_2"].fault(
        "missing_chapter_dialogue",
        "Chapter 2 campaign content requires its authored dialogue catalog.");
  }
  if (third && !declared->has("chapter_3")) {
    declared["chapter_3"].fault(
        "missing_chapter_dialogue",
        "Chapter 3 campaign content requires its authored dialogue catalog.");
  }
  // The declaration leads, and not what was loaded: a catalog that the manifest does not declare
  // is never examined.
  for (const Member& chapter : declared->members()) {
    const ContentPlace catalog = dialogues[chapter.name()];
    if (!dialogues->has(chapter.name())) {
      catalog.fault("missing_chapter_dialogue",
                    "Declared chapter dialogue catalog was not loaded.");
    } else if (!(*catalog)["definitions"].is_array()) {
      catalog.fault(kBadDialogue, "Chapter dialogue catalog must contain a definitions array.");
    } else {
      Catalog(catalog, strings, index).check();
    }
  }
}
