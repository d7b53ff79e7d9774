#include <algorithm>
#include <set>

#include "check_content/lint/content_lint.h"
#include "services/campaign/chapter3_state.h"
#include "services/documents/chapter_context.h"
#include "services/rooms/chapter2_dialogue_runtime.h"

namespace {

// The conversations of one of the later chapters.
class Talks {
 public:
  Talks(const ContentPlace& catalog, bool is_third)
      : catalog_(catalog),
        is_third_(is_third),
        domain_(is_third ? Chapter3State::create() : ChapterContext::create_chapter2()) {
    for (const Value& node : (*catalog)["definitions"]) nodes_.set(node.text("id"), node);
  }

  void check() {
    for (const ContentPlace& event : catalog_["world_events"]) check_event(event);
    for (const ContentPlace& node : catalog_["definitions"]) {
      for (const ContentPlace& choice : node["choices"]) {
        for (const char* const outcome : {"effects", "failure_effects"}) {
          for (const ContentPlace& effect : choice[outcome]) check_effect(effect);
        }
      }
      if (must_end_.contains(node->text("id")) && !can_be_left(*node)) {
        node["choices"].fault("lost_talk", "Nobody can leave here at any time and for nothing.");
      }
    }
  }

 private:
  // Somebody who comes up to the prince, or never can.
  void check_event(const ContentPlace& event) {
    const std::string& trigger = event->text("trigger");
    const Value root = (*event)["dialogue_root"];
    const Value places = nodes_[root.as_text()]["allowed_locations"];
    const bool comes_anywhere = trigger == "day_start";
    if (trigger == "arrival_random" && event->integer("selection_weight") <= 0) {
      event["selection_weight"].fault("lost_talk", "What weighs nothing cannot be drawn.");
    }
    if (!comes_anywhere && !places.empty() && !places.contains((*event)["location_id"])) {
      event["location_id"].fault("lost_talk", "'%s' is never said there.", {root});
    }
    if ((comes_anywhere || trigger == "chapter_start") && !event->flag("once_per_chapter") &&
        (*event)["conditions"].empty()) {
      event.fault("lost_talk", "This begins again as soon as it is over.");
    }
    const Value others = (*catalog_)["world_events"];
    const auto is_in_the_way = [&](const Value& other) {
      return other["dialogue_root"] == root &&
             (!is_third_ || other["location_id"] == (*event)["location_id"]);
    };
    if (std::ranges::count_if(others, is_in_the_way) > 1) {
      event["dialogue_root"].fault(
          "lost_talk", "Another event leads to '%s' too, and forbids it elsewhere.", {root});
    }
    if (is_third_ && trigger != "arrival_random" && trigger != "manual") follow(root.as_text());
  }

  // Finds all that is said in a conversation that only an answer can end.
  void follow(const std::string& node_id) {
    if (!nodes_.has(node_id) || !must_end_.insert(node_id).second) return;
    for (const Value& choice : nodes_[node_id]["choices"]) {
      for (const char* const way : {"next", "on_failure"}) follow(choice.text(way));
    }
  }

  static bool can_be_left(const Value& node) {
    return std::ranges::any_of(node["choices"], [](const Value& choice) {
      return choice.integer("time_cost") == 0 && choice.integer("gold_cost") == 0 &&
             choice.text("source_claim_id").empty();
    });
  }

  void check_effect(const ContentPlace& effect) const {
    const std::string& path = effect->text("path");
    Value domain = domain_;
    if (effect->text("type") != "set" ||
        (path.starts_with("Q.") && Chapter2DialogueRuntime::_set_path(domain, path.substr(2), 1))) {
      return;
    }
    effect["path"].fault("lost_talk", "The chapter has no place '%s', so nobody can answer this.",
                         {path});
  }

  const ContentPlace& catalog_;
  const bool is_third_;
  const Value domain_;
  Value nodes_ = Object{};  // by id
  std::set<std::string> must_end_;
};

}  // namespace

void ContentLint::find_lost_talks(const ContentDB& content, Value& errors) {
  for (const auto& [chapter, catalog] : content.export_bundle()["chapter_dialogues"].members()) {
    const ContentPlace place(chapter, catalog, errors);
    Talks(place, chapter == "chapter_3").check();
  }
}
