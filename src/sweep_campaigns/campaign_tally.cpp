/*
 * Turns a finished tally into plain text tables. `report` puts the progress and the endings of the
 * runs first, then lost battles and what was met in each category, and last whatever the content
 * has that nobody met. Nearly all lines go through `row`, which keeps the columns in place, and
 * `faults` lists separately what went wrong.
 */
#include "sweep_campaigns/campaign_tally.h"

#include <algorithm>
#include <iterator>

#include "core/text_format.h"
#include "sweep_battles/sample_company.h"
#include "sweep_campaigns/traveller.h"

namespace {

constexpr size_t kNameWidth = 46;
constexpr size_t kWidth = 9;
// Text and not numbers, because the mornings in a record are keyed by the day as text.
constexpr const char* kMilestones[] = {"8", "15", "21"};
// These must be the names under which `Campaign` notes what it meets. With any other spelling, the
// whole category would be listed as never met.
constexpr const char* kCategories[] = {"maps",      "dungeons", "rooms",      "events",
                                       "talks",     "services", "encounters", "equipment",
                                       "artifacts", "skills",   "upgrades"};

// Everybody hears him, before the first day.
constexpr char kIntroSpeaker[] = "speaker_shadow_guard";

// Names are filled up on the right and cells on the left. Taking the smaller size first keeps the
// unsigned subtraction from wrapping round for a text that is too long; such a text is not cut but
// pushes the rest of the row along.
std::string row(const std::string& name, const std::vector<std::string>& cells) {
  std::string text = "  " + name + std::string(kNameWidth - std::min(kNameWidth, name.size()), ' ');
  for (const std::string& cell : cells) {
    text += std::string(kWidth - std::min(kWidth, cell.size()), ' ') + cell;
  }
  return text + "\n";
}

// Rounds down, so 95 over 10 runs gives 9. If nobody got there, the count is 0 and the divisor 1,
// which gives 0 instead of a division by zero.
std::string average(const Value& runs, const char* what) {
  return std::to_string(runs.integer(what) / std::max<int64_t>(1, runs.integer("count")));
}

// How many of a hundred see the morning after each pursuer, at which level, and how many of a
// hundred win who fight in each way.
std::string progress(const Value& runs) {
  std::vector<std::string> head = {"runs"};
  for (const char* const day : kMilestones) {
    head.insert(head.end(), {std::string("day ") + day, "level"});
  }
  head.push_back("won");
  std::string text = row("of a hundred", head);
  for (const auto& [name, record] : runs.members()) {
    const int64_t count = record.integer("count");
    std::vector<std::string> cells = {std::to_string(count)};
    for (const char* const day : kMilestones) {
      const Value reached = record["mornings"][day];
      // Out of all runs of the row, so 7 of 12 show as 58, while the level beside it is averaged
      // only over those who saw that morning. The division needs a count of at least 1, which each
      // record of a campaign has.
      cells.push_back(std::to_string(100 * reached.integer("count") / count));
      cells.push_back(average(reached, "level"));
    }
    cells.push_back(std::to_string(100 * record.integer("won") / count));
    text += row(name, cells);
  }
  const auto& ways = SampleCompany::kWays;
  text += "\n" + row("of a hundred that fight so, win", {ways.begin(), ways.end()});
  for (const auto& [name, record] : runs.members()) {
    std::vector<std::string> cells;
    for (const std::string_view way : ways) {
      const Value runs_so = record["ways"][way];
      // A way that nobody took shows 0, just like one that never won.
      const int64_t count = std::max<int64_t>(1, runs_so.integer("count"));
      cells.push_back(std::to_string(100 * runs_so.integer("won") / count));
    }
    // Rows without a single win are left out, and so are those with a run whose way has no name,
    // since no column could show it.
    if (!record["ways"].has("") && record.integer("won") > 0) text += row(name, cells);
  }
  return text + "\n";
}

// How the runs of each temper, cycle and try went.
std::string endings(const Value& runs) {
  std::string text = row("", {"runs", "won", "level", "gold", "growth", "pay", "steps"});
  for (const auto& [name, record] : runs.members()) {
    Value days = Value::array();
    for (const auto& [day, count] : record["days"].members()) {
      days.push(count.to_text() + " on day " + day);
    }
    text += row(name, {record["count"].to_text(), record["won"].to_text(), average(record, "level"),
                       average(record, "gold"), average(record, "growth"), average(record, "pay"),
                       average(record, "steps")});
    text += "    ended: " + TextFormat::joined(days, ", ") + "\n";
  }
  return text;
}

// A row for each id, with a number for each temper.
std::string by_temper(const Value& counts) {
  // The cells follow the order of `kTempers`, as does the heading that `report` builds, so the two
  // must go on using the same list.
  std::string text;
  for (const auto& [id, tempers] : counts.members()) {
    std::vector<std::string> cells;
    for (const std::string_view temper : Traveller::kTempers) {
      const int64_t count = tempers.integer(temper);
      cells.push_back(count == 0 ? "." : std::to_string(count));
    }
    text += row(id, cells);
  }
  return text;
}

// All that the content has of a category.
Value all_ids(const ContentDB& content, const std::string& category) {
  // Talks are gathered from the dialogue catalog and from the nodes of chapters 2 and 3. What is
  // disabled is left out, or it would stand under "never met" in every report; a definition that
  // says nothing about it counts as enabled.
  Value ids = Value::array();
  if (category == "talks") {
    for (const auto& [id, node] : content.get_dialogue_catalog()["nodes"].members()) {
      if (node["speaker_id"] != kIntroSpeaker) ids.push(id);
    }
    for (const char* const chapter : {"chapter_2", "chapter_3"}) {
      for (const std::string& id : content.get_chapter_dialogue_nodes(chapter).names()) {
        ids.push(id);
      }
    }
  }
  for (const Value& definition : content.get_definitions(category)) {
    const bool is_asleep = definition["source_kind"] == "expedition_skill";  // nobody teaches it
    if (definition.flag("enabled", true) && !is_asleep) ids.push(definition["id"]);
  }
  return ids;
}

}  // namespace

std::string CampaignTally::report(const ContentDB& content, const Value& tally) {
  std::string text = progress(tally["runs"]) + endings(tally["runs"]);
  std::vector<std::string> tempers(std::begin(Traveller::kTempers), std::end(Traveller::kTempers));
  text += "\nlost battles\n" + row("", tempers) + by_temper(tally["lost"]);
  // Gathered while the categories are written, but added at the very end, so that the gaps of all
  // categories stand together.
  std::string never;
  for (const std::string category : kCategories) {
    const Value met = tally["met"][category];
    text += "\n" + category + ", met in so many runs\n" + row("", tempers) + by_temper(met);
    for (const Value& id : all_ids(content, category)) {
      if (!met.has(id.as_text())) never += "  " + id.as_text() + "\n";
    }
  }
  return text + "\nnever met\n" + never;
}

// Gives an empty text when there were no faults. Campaign and step show where one of them
// happened, so that it can be played again.
std::string CampaignTally::faults(const Value& tally) {
  std::string text;
  for (const auto& [fault, seen] : tally["faults"].members()) {
    text += TextFormat::fill("%s\n  %d times, such as in campaign %s at step %s\n",
                             {fault, seen["count"], seen["campaign"], seen["step"]});
  }
  return text;
}
