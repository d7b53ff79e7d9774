/*
 * Checks in each chapter's talks that the quest states set by answers match those asked for by
 * conditions, and that the rooms of the story can move it on. QuestStates first collects the
 * states of the whole catalog by path, then walks it again to compare the two sides. After that
 * come the errands whose room begins its talk in this chapter: the talk must give the expected
 * item, and in the third chapter the room must also name the expected quest and item.
 */
#include <algorithm>
#include <map>
#include <string>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "services/exploration/story_rooms.h"
#include "services/journal/journal_copy.h"
#include "services/journal/quest_journal.h"

namespace {

constexpr char kLost[] = "lost_quest";

// The states that the program sets or asks for, by where they stand.
constexpr NamedWords kSecondStates[] = {
    {"Q.karl.state", {"unmet", "accepted", "declined", "rescued", "joined", "trained"}},
    {"Q.gray.state", {"derive_from_rescued", "available", "unavailable", "accepted", "released"}},
    {"Q.magic.state",
     {"derive_from_handed_to_guild", "available", "unavailable", "accepted", "sample_brought_out"}},
    {"Q.olivia.state", {"unmet", "helped"}}};
// Both tables must have the same number of entries: the constructor picks one of them with a
// conditional expression, where arrays of different length would turn into pointers, and a
// range-based loop can't walk those.
constexpr NamedWords kThirdStates[] = {
    {"Q.isaac.state", {"unmet", "accepted", "released", "joined"}},
    {"Q.gray.state", {"available", "unavailable", "accepted", "brought_out"}},
    {"Q.magic.state", {"available", "unavailable", "accepted", "brought_out"}},
    {"Q.olivia.state", {"available", "unavailable", "helped", "ready"}}};

// Finds the states of quests that only one side knows: answers that set them, or conditions that
// ask for them.
class QuestStates {
 public:
  explicit QuestStates(const ChapterTalks& talks) : catalog_(talks.catalog) {
    for (const auto& [path, states] : talks.is_third ? kThirdStates : kSecondStates) {
      Names& known = known_[std::string(path)];
      known.insert(states.begin(), states.end());
      known.insert(std::begin(QuestJournal::ENDED), std::end(QuestJournal::ENDED));
      // In "Q.karl.state" the last dot is at index 6, so the 4 characters from index 2 on give
      // "karl".
      const std::string quest(path.substr(2, path.rfind('.') - 2));
      const Value told = JournalCopy::file()["chapters"][talks.is_third ? "3" : "2"][quest];
      for (const std::string& state : told["stages"].names()) known.insert(state);
    }
  }

  void check() {
    // An entry with an "op" is a condition, one without it an effect.
    for_each(catalog_, [&](const ContentPlace& place, const std::string& state) {
      (place->has("op") ? asked_ : set_)[place->text("path")].insert(state);
    });
    // Only a second walk can judge, since an effect may stand after the condition that asks for
    // its state. A state passes if the program or the journal knows it, or if the other side names
    // it too.
    for_each(catalog_, [&](const ContentPlace& place, const std::string& state) {
      const std::string& path = place->text("path");
      const bool is_asked = place->has("op");
      if (known_[path].contains(state) || (is_asked ? set_ : asked_)[path].contains(state)) return;
      place["value"].fault(kLost,
                           is_asked ? "Nothing ever makes '%s' \"%s\"."
                                    : "Nothing ever asks whether '%s' is \"%s\".",
                           {path, state});
    });
  }

 private:
  using Names = std::set<std::string, std::less<>>;

  // Calls `action` for each state that an effect or a condition names.
  template <class Action>
  void for_each(const ContentPlace& place, const Action& action) const {
    // The keys of known_ decide what is looked at: a path missing from the chapter's table is
    // passed over, whatever its states are.
    if (known_.contains(place->text("path"))) {
      const Value value = (*place)["value"];
      // The value may be a list of states; a single one is wrapped in a list so that both go the
      // same way.
      for (const Value& state : value.is_array() ? value : Value::array({value})) {
        action(place, state.as_text());
      }
    }
    for (const ContentPlace& inner : place) for_each(inner, action);
  }

  const ContentPlace& catalog_;
  std::map<std::string, Names> known_;  // by path, as are the others
  std::map<std::string, Names> set_;
  std::map<std::string, Names> asked_;
};

void must_be(const ContentPlace& place, const char* expected) {
  if (*place == expected) return;
  place.fault(kLost, "This must be '%s', or the story never goes on.", {expected});
}

// The room of a story must wait for its quest, and its talk must give what the story needs.
void check_errand(const ChapterTalks& talks, const StoryRooms::Errand& errand,
                  const ContentPlace& room) {
  if (talks.is_third) {
    must_be(room["quest_key"], errand.quest);
    must_be(room["story_item_id"], errand.item);
  }
  bool is_given = false;
  const ChapterTalks::Ids heard = talks.heard_from(room->text(talks.room_root), true);
  talks.for_each_node(heard, [&](const ContentPlace& node) {
    const ContentPlace choices = node["choices"];
    for (const ContentPlace& choice : choices) {
      for (const char* const outcome : {"effects", "failure_effects"}) {
        const ContentPlace effects = choice[outcome];
        for (const ContentPlace& effect : effects) {
          if (effect->text("type") != "pending_story_item") continue;
          // A wrong item is reported here and still counts as given, so that one mistake doesn't
          // bring the fault below as well.
          must_be(effect["item_id"], errand.item);
          is_given = true;
        }
      }
    }
  });
  if (!is_given) {
    room.fault(kLost, "Its talk never gives '%s', so the story never goes on.", {errand.item});
  }
}

}  // namespace

void ContentLint::find_lost_quests(const ContentDB& content, Value& errors) {
  ChapterTalks::for_each(content, errors, [&](const ChapterTalks& talks) {
    QuestStates(talks).check();
    for (const StoryRooms::Errand& errand : StoryRooms::ERRANDS) {
      const Value room = content.get_definition("rooms", errand.room_id);
      // The same errands are gone through for each chapter, and this leaves out those whose room
      // begins no talk in the current one.
      if (!talks.nodes.has(room.text(talks.room_root))) continue;
      check_errand(talks, errand, ContentPlace(errand.room_id, room, errors));
    }
  });
}
