/*
 * Turns the battles of one laboratory run into something to keep. LabRun::row makes one row of
 * each answer, also where no battle came about; the rows then feed both the report, which adds
 * aggregates and hashes of the content, and the table. In both, B is the build that fought and A
 * the one it is compared with.
 */
#include "lab/lab_run.h"

#include "core/canonical_json.h"
#include "core/json.h"
#include "lab/battle_lab_service.h"
#include "services/text/player_text.h"

namespace {

constexpr char kNotFought[] = "text_code_lab_battle_lab_eeb0c684179b";

void add_cell(std::string& line, const std::string& text) {
  if (!line.empty()) line += ',';
  line += '"';
  // Doubling the quotes keeps a cell whole: a"b becomes "a""b". The JSON of the artifact
  // mechanisms needs this, as it has quotes and commas of its own.
  for (const char letter : text) line += letter == '"' ? "\"\"" : std::string(1, letter);
  line += '"';
}

// The order of the cells has to match the header in LabRun::table, thirteen columns in all; a new
// column goes into both.
void add_lines(std::string& table, const char* build, const Value& rows) {
  for (const Value& row : rows) {
    std::string line;
    add_cell(line, build);
    for (const char* name : {"sample", "step"}) add_cell(line, std::to_string(row.integer(name)));
    add_cell(line, row.text("result"));
    for (const char* name :
         {"prince_remaining", "actions", "prince_damage", "prince_summon_damage"})
      add_cell(line, std::to_string(row.integer(name)));
    for (const char* name : {"input_hash", "event_hash", "content_hash"}) {
      add_cell(line, row.text(name));
    }
    add_cell(line, Json::write_sorted(row["artifact_mechanisms"].as_object()));
    add_cell(line, row.text("error"));
    table += "\r\n" + line;
  }
}

}  // namespace

Value LabRun::row(const Value& fight, int64_t sample, int64_t step) {
  // A summary passes through unchanged, so sample and step are used only for a failed battle.
  if (fight["summary"].is_object()) return fight["summary"];
  const std::string error = fight.text("error");
  return Object{{"result", "simulation_failed"},
                {"sample", sample},
                {"step", step},
                {"prince_remaining", 0},
                {"error", error.empty() ? PlayerText::text(kNotFought) : error}};
}

Value LabRun::report(const ContentDB& content) const {
  Value report = Object{{"schema_version", 1},
                        {"lab_version", BattleLabService::VERSION},
                        {"mode", mode},
                        {"natural_route", false},
                        {"cancelled", cancelled},
                        {"requested_samples", requested},
                        {"content_version", content.get_content_version()},
                        {"content_hash", content.get_content_hash()},
                        {"balance_hash", CanonicalJson::hash(content.get_balance())},
                        {"preset_b", preset},
                        {"preset_a", other_preset},
                        {"rows_b", rows},
                        {"rows_a", other_rows},
                        {"aggregate_b", BattleLabService::aggregate(rows)},
                        {"aggregate_a", BattleLabService::aggregate(other_rows)}};
  // Left out unless the battles form a chain, so the key itself tells a consecutive run.
  if (chain.is_array()) report.set("encounter_queue", chain);
  return report;
}

std::string LabRun::table() const {
  // The escape takes exactly four hex digits, so the b of "build" is not swallowed. The header has
  // no line break, since each row brings its own in front.
  std::string table =
      "\uFEFFbuild,sample,step,result,prince_remaining,actions,prince_damage,summon_damage,"
      "input_hash,event_hash,content_hash,artifact_mechanisms,error";
  add_lines(table, "A", other_rows);
  add_lines(table, "B", rows);
  return table;
}
