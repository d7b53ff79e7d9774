#include <cstdio>
#include <string>

#include "check_content/lint/content_lint.h"
#include "check_content/published_ids.h"
#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/disk_files.h"
#include "core/json.h"
#include "core/log.h"
#include "publish/richest_morning.h"
#include "services/content_checks/content_loader.h"

namespace {

// Writes a file of the checkout.
bool write(const std::string& path, const std::string& text) {
  DiskFiles files(".");
  files.make_folder(path.substr(0, path.rfind('/')));
  if (files.write(path, text) == FileError::kNone) return true;
  std::printf("%s cannot be written.\n", path.c_str());
  return false;
}

}  // namespace

// Notes what players will hold once this version is out: publish VERSION. From then on the ids of
// today's content stay, and so does the form of what is saved.
int main(int argc, char** argv) {
  const std::string folder = std::string("tests/fixtures/saves/") + (argc == 2 ? argv[1] : "");
  if (argc != 2 || folder.ends_with('/') || DiskFiles(".").exists(folder)) {
    std::puts(argc == 2 ? "That version was published before." : "usage: publish VERSION");
    return 2;
  }
  const bool is_sound = ChosenContent::use(ContentLoader::DEFAULT_ROOT, false).empty();
  const ContentDB& content = KeptObject<ContentDB>::get();
  if (!is_sound || !ContentLint::run(content).empty()) {
    std::puts("The content has faults: tools/check-content");
    return 1;
  }
  const std::string ids = Json::write_indented(PublishedIds::with_todays(content)) + "\n";
  const RichestMorning saves = RichestMorning::find(content);
  const bool is_written = write(PublishedIds::PATH, ids) &&
                          write(folder + "/run_save.json", saves.run) &&
                          write(folder + "/meta_save.json", saves.profile);
  return is_written ? 0 : 1;
}
