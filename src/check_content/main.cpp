#include <cstdio>

#include "check_content/lint/content_lint.h"
#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/host.h"
#include "services/content/content_files.h"
#include "services/content/content_vocabulary.h"
#include "services/content_checks/content_loader.h"
#include "services/content_checks/source_lines.h"

namespace {

// Prints each record with the file and line of what it speaks of.
void print(const Value& records, SourceLines& lines) {
  for (const Value& record : records) {
    std::printf("%s\n", lines.describe(record).c_str());
  }
}

}  // namespace

// Checks the content in a folder and prints its faults, what there is of each category, and the
// content hash. Ends with 1 when the game would refuse the content. Content without faults is
// looked over for what could still spoil a run.
int main(int argc, char** argv) {
  const Value errors = ChosenContent::use(argc > 1 ? argv[1] : ContentLoader::DEFAULT_ROOT, false);
  const Value bundle = ContentFiles::read(*host().resources, ContentLoader::DEFAULT_ROOT)["bundle"];
  SourceLines lines(*host().resources, ContentLoader::DEFAULT_ROOT, bundle);
  print(errors, lines);
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value findings = errors.empty() ? ContentLint::run(content) : Value();
  print(findings, lines);
  if (!errors.empty()) {
    std::printf("refused for %zu fault%s\n", errors.size(), errors.size() == 1 ? "" : "s");
    return 1;
  }

  for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
    const size_t count = bundle["catalogs"][category]["definitions"].size();
    std::printf("%-10s %5zu\n", std::string(category).c_str(), count);
  }
  if (!findings.empty()) std::printf("%zu findings\n", findings.size());
  std::printf("content hash %s\n", content.get_content_hash().c_str());
}
