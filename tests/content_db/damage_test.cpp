#include <gtest/gtest.h>

#include <random>

#include "core/json.h"
#include "core/testing/memory_files.h"
#include "services/content/content_db.h"
#include "services/content/content_files.h"
#include "services/content/testing/sample_bundle.h"

namespace {

// Puts something of another kind at a random place within a document.
Value with_other_kind(const Value& document, std::mt19937& random) {
  static const std::vector<Value> kOthers = {nullptr,
                                             true,
                                             -1,
                                             0,
                                             INT64_MAX,
                                             0.5,
                                             1e300,
                                             "",
                                             "x",
                                             Value::array(),
                                             Object{},
                                             Value::array({nullptr}),
                                             Value::array({Object{}}),
                                             Object{{"", nullptr}}};
  if (document.empty() || random() % 12 == 0) return kOthers[random() % kOthers.size()];
  Value changed = document;
  const size_t index = random() % document.size();
  if (document.is_array()) {
    changed.set(index, with_other_kind(document[index], random));
  } else {
    const std::string name = document.names()[index];
    changed.set(name, with_other_kind(document[name], random));
  }
  return changed;
}

std::string damaged(const std::string& text, std::mt19937& random) {
  std::string damaged = text;
  const size_t at = random() % text.size();
  switch (random() % 4) {
    case 0:
      return text.substr(0, at);
    case 1:
      damaged[at] = static_cast<char>(random());
      return damaged;
    case 2:
      return damaged.insert(at, std::string(1000, random() % 2 ? '[' : '{'));
    default:
      return Json::write(with_other_kind(Json::parse(text).value, random));
  }
}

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
  std::mt19937 random(7);
  for (int i = 0; i < 500; ++i) {
    const std::string& path = paths[random() % paths.size()];
    const std::string sound = files.read(path).text;
    files.write(path, damaged(sound, random));
    const Value read = ContentFiles::read(files, "content");
    const Value result = read.flag("ok") ? ContentDB::validate_bundle(read["bundle"]) : read;
    ASSERT_EQ(result.flag("ok"), result["errors"].empty()) << path;
    files.write(path, sound);
  }
}

}  // namespace
