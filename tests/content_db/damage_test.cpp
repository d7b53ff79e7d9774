/*
 * Damages one content file at a time, 500 times over, and loads the whole content after each
 * damage. A bundle that can be read goes on to the validator.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/memory_files.h"
#include "core/testing/damage.h"
#include "services/content/content_db.h"
#include "services/content/content_files.h"
#include "services/content/testing/sample_bundle.h"
#include "services/content_checks/content_validator.h"

namespace {

// Whatever happens to a file, the content loads or says why it does not.
TEST(ContentDB, SurvivesAnyDamageToItsFiles) {
  MemoryFiles files;
  const Value bundle = SampleBundle::all_chapters();
  SampleBundle::write(bundle, files);
  std::vector<std::string> paths = {"content/manifest.json", "content/balance.json"};
  for (const char* part : {"catalogs", "texts", "chapter_dialogues"}) {
    for (const auto& [name, path] : bundle["manifest"][part].members()) {
      paths.push_back("content/" + path.as_text());
    }
  }
  // The fixed seed gives the same damage in each run, so a failure can be repeated.
  std::mt19937 random(7);
  for (int i = 0; i < 500; ++i) {
    const std::string& path = paths[random() % paths.size()];
    const std::string sound = files.read(path).text.as_text();
    files.write(path, damaged(sound, random));
    const Value read = ContentFiles::read(files, "content");
    const Value result = read.flag("ok") ? ContentValidator::validate_bundle(read["bundle"]) : read;
    // Both results have the same form. Success with errors is as wrong as failure without any.
    ASSERT_EQ(result.flag("ok"), result["errors"].empty()) << path;
    // Damage must not add up from round to round.
    files.write(path, sound);
  }
}

}  // namespace
