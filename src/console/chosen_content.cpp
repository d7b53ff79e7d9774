#include "console/chosen_content.h"

#include <filesystem>
#include <memory>
#include <vector>

#include "console/kept_content.h"
#include "core/host.h"
#include "services/content/content_files.h"
#include "services/content_checks/content_loader.h"

namespace {

constexpr std::string_view kContent = "content/";

// Whether a path leads into the content.
bool is_content(const std::string& path) {
  return path.starts_with(kContent);
}

}  // namespace

// Puts a folder in the place of the game's content, and loads it.
Value ChosenContent::use(const std::string& folder, bool unchecked) {
  // Earlier ones stay: somebody may put them back when his own world ends.
  static std::vector<std::unique_ptr<ChosenContent>> chosen;
  const std::string absolute = std::filesystem::absolute(folder);
  chosen.emplace_back(new ChosenContent(absolute));
  host().resources = chosen.back().get();
  host().number = Host::latest_number++;
  const Value read = ContentFiles::read(DiskFiles("/"), absolute, unchecked);
  if (!read.flag("ok")) return read["errors"];
  ContentDB& content = KeptObject<ContentDB>::get();
  if (!unchecked) return ContentLoader::load_bundle(content, read["bundle"])["errors"];
  content.load_unchecked(read["bundle"]);
  return Value::array();
}

// Reads a file, of the content from the chosen folder.
FileText ChosenContent::read(const std::string& path) const {
  return is_content(path) ? content_.read(path.substr(kContent.size())) : DiskFiles::read(path);
}

// Looks for a file in the same way.
bool ChosenContent::exists(const std::string& path) const {
  return is_content(path) ? content_.exists(path.substr(kContent.size())) : DiskFiles::exists(path);
}

// Lists a folder in the same way.
std::vector<std::string> ChosenContent::list(const std::string& path) const {
  return is_content(path) ? content_.list(path.substr(kContent.size())) : DiskFiles::list(path);
}
