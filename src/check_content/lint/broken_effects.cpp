#include <string>

#include "check_content/lint/chapter_talks.h"
#include "check_content/lint/content_lint.h"
#include "core/dotted_path.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/world/chapter2_world_dialogue_runtime.h"

namespace {

constexpr char kBroken[] = "broken_effect";

// How messages call the kinds of values.
constexpr const char* kKinds[] = {"nothing", "true or false", "a number", "a number",
                                  "a text",  "a list",        "an object"};

// What the answers of a chapter's conversations change, in the world or in a room.
class Effects {
 public:
  Effects(const ChapterTalks& talks, bool in_room)
      : talks_(talks), in_room_(in_room), domain_(talks.domain()) {}

  void check(const ContentPlace& node) const {
    const ContentPlace choices = node["choices"];
    for (const ContentPlace& choice : choices) {
      for (const char* const outcome : {"effects", "failure_effects"}) {
        const ContentPlace effects = choice[outcome];
        for (const ContentPlace& effect : effects) check_effect(effect);
      }
    }
  }

 private:
  void check_effect(const ContentPlace& effect) const {
    const std::string& type = effect->text("type");
    const auto* const kind = Chapter2WorldDialogueRuntime::effect_kind(type);
    if (in_room_ ? !Chapter2DialogueRuntime::knows_effect(type) : !kind) {
      effect["type"].fault(kBroken,
                           in_room_ ? "Rooms know no '%s', so nobody can answer this."
                                    : "Only rooms know '%s', so nobody can answer this.",
                           {type});
    } else if (type == "set") {
      check_set(effect, effect->text("path"), (*effect)["value"]);
    } else if (type == "recruit_partner") {
      check_partner(effect["unit_id"]);
    } else if (kind && *kind->amount) {
      effect.require({kind->amount}, Is::integer, kBroken,
                     "This changes nothing unless '%s' says how much.");
    }
  }

  void check_set(const ContentPlace& effect, const std::string& path, const Value& value) const {
    Value domain = domain_;
    if (!path.starts_with("Q.") ||
        !Chapter2DialogueRuntime::_set_path(domain, path.substr(2), value)) {
      effect["path"].fault(kBroken, "The chapter has no place '%s', so nobody can answer this.",
                           {path});
      return;
    }
    const Value before = DottedPath::get(domain_, path.substr(2));
    const bool is_day = value == "$day" && !in_room_;
    if (!before.is_null() && before.kind() != (is_day ? Value::Kind::kInt : value.kind())) {
      effect["value"].fault(kBroken, "'%s' must be %s, or the run could not be saved.",
                            {path, kKinds[static_cast<size_t>(before.kind())]});
    } else if (path == "Q.pursuer.state" && !(talks_.is_third && value == "prepared")) {
      effect["value"].fault(kBroken, talks_.is_third
                                         ? "Day 21 only ends with a pursuer who is \"prepared\"."
                                         : "Day 14 never ends when a talk changes its pursuer.");
    }
  }

  // The prince would not fight without him, and no battle begins with somebody else beside him.
  void check_partner(const ContentPlace& id) const {
    const Value unit = talks_.content.get_definition("units", id->as_text());
    if (unit["tags"].contains("partner")) return;
    id.fault(kBroken, "'%s' is no partner, so no battle would begin with him.", {*id});
  }

  const ChapterTalks& talks_;
  const bool in_room_;
  const Value domain_;
};

}  // namespace

void ContentLint::find_broken_effects(const ContentDB& content, Value& errors) {
  ChapterTalks::for_each(content, errors, [](const ChapterTalks& talks) {
    const Effects in_world(talks, false);
    talks.for_each_node(talks.in_world, [&](const ContentPlace& node) { in_world.check(node); });
    const Effects in_room(talks, true);
    talks.for_each_node(talks.in_rooms, [&](const ContentPlace& node) { in_room.check(node); });
  });
}
