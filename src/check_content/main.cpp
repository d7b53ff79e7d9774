#include <cstdio>
#include <filesystem>

#include "check_content/source_lines.h"
#include "core/disk_files.h"
#include "services/content/content_db.h"
#include "services/content/content_files.h"

// Checks the content in a folder and prints its faults, what there is of each category, and the
// content hash. Ends with 1 when the game would refuse the content.
int main(int argc, char** argv) {
  const DiskFiles files("/");
  const std::string folder = argc > 1 ? argv[1] : "content";
  const std::string root = std::filesystem::absolute(folder);
  const Value read = ContentFiles::read(files, root);
  const Value bundle = read["bundle"];
  ContentDB content;
  const Value result = read.flag("ok") ? content.load_bundle(bundle) : read;

  SourceLines lines(files, root, bundle);
  for (const Value& error : result["errors"]) {
    const std::string line = bundle.is_object() ? " (" + lines.find(error) + ")" : "";
    std::printf("%s: %s: %s%s\n", error.text("path").c_str(), error.text("code").c_str(),
                error.text("message").c_str(), line.c_str());
  }
  for (const std::string_view category : ContentDB::REQUIRED_CATEGORIES) {
    const size_t count = bundle["catalogs"][category]["definitions"].size();
    std::printf("%-10s %5zu\n", std::string(category).c_str(), count);
  }
  if (!result.flag("ok")) {
    std::printf("refused for %zu faults\n", result["errors"].size());
    return 1;
  }
  std::printf("content hash %s\n", content.get_content_hash().c_str());
}
