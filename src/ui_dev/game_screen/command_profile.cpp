#include "ui_dev/game_screen/command_profile.h"

#include "core/host.h"
#include "core/interaction_metrics.h"
#include "core/json.h"

CommandProfile::CommandProfile(const std::string& label)
    : part_began_(host().clock->microseconds()),
      record_(Object{{"id", ++count_}, {"label", label}}) {
  InteractionMetrics::mark("command", label);
}

void CommandProfile::end_part(const char* name) {
  const int64_t now = host().clock->microseconds();
  const double milliseconds = static_cast<double>(now - part_began_) / 1000;
  part_began_ = now;
  total_ += milliseconds;
  record_.set(name, milliseconds);
}

void CommandProfile::publish(const Value& answer, const Value& model) {
  record_.set("ok", answer.flag("ok"));
  record_.set("code", answer.text("code"));
  record_.set("total_ms", total_);
  InteractionMetrics::mark("ui_input_unblocked");
  InteractionMetrics::mark("context",
                           Object{{"day", model["chapter1"].integer("day")},
                                  {"depth", model["exploration"].integer("current_floor")}});
  InteractionMetrics::mark("command_profile", record_);
  InteractionMetrics::mark("command_end");
  if (has_tag("web") && has_tag("debug")) {
    host().page->set_data_attribute("commandProfile", Json::write(record_));
  }
}
