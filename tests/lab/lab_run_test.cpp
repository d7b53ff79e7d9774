/*
 * Checks how a run's rows become one CSV text, with a failed battle among them and with no rows at
 * all.
 */
#include "lab/lab_run.h"

#include "lab/lab_fixture.h"

namespace {

TEST(LabRun, ATableKeepsWhatSpreadsheetsWouldSplit) {
  LabRun run;
  run.rows.push(LabRun::row(Object{{"ok", false}, {"error", "no \"floor\", no battle"}}, 2, 1));
  run.other_rows.push(Object{{"result", "victory"},
                             {"actions", 7},
                             {"artifact_mechanisms", Object{{"ring", Object{{"overheal", 3}}}}}});
  const std::string table = run.table();
  // The header line is skipped here. The other rows come first as A, an inner quote is doubled,
  // and CRLF stands between lines but not after the last.
  EXPECT_EQ(table.substr(table.find('\n') + 1),
            "\"A\",\"0\",\"0\",\"victory\",\"0\",\"7\",\"0\",\"0\",\"\",\"\",\"\","
            "\"{\"\"ring\"\":{\"\"overheal\"\":3}}\",\"\"\r\n"
            "\"B\",\"2\",\"1\",\"simulation_failed\",\"0\",\"0\",\"0\",\"0\",\"\",\"\",\"\",\"{}\","
            "\"no \"\"floor\"\", no battle\"");
  EXPECT_EQ(LabRun().table().find('\n'), std::string::npos);
}

}  // namespace
