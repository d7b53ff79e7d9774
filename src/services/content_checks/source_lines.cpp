#include "services/content_checks/source_lines.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "core/host.h"
#include "services/content/content_files.h"
#include "services/content/content_normal_form.h"
#include "services/content/content_vocabulary.h"
#include "services/content_checks/content_loader.h"
#include "services/text/text_tools.h"

namespace {

// These are found before the bundle is brought into its normal order.
constexpr WordList kEarlyFaults = {"integer_out_of_json_range", "non_finite_number",
                                   "invalid_numeric_type"};

// The element that a step such as "definitions[3]" leads to.
Value element(const Value& parent, std::string_view step) {
  const size_t bracket = std::min(step.find('['), step.size());
  const Value array = parent[step.substr(0, bracket)];
  return bracket == step.size() ? array : array[std::atoi(step.data() + bracket + 1)];
}

// Where a member of that name and value begins, whatever white space stands between them.
size_t find_member(const std::string& text, const std::string& name, const std::string& value,
                   size_t start = 0) {
  const std::string quoted = '"' + name + '"';
  for (size_t at = text.find(quoted, start); at != text.npos; at = text.find(quoted, at + 1)) {
    const size_t next = text.find_first_not_of(" \t\r\n:", at + quoted.size());
    if (value.empty() ||
        (next != text.npos && text.compare(next, value.size() + 2, '"' + value + '"') == 0)) {
      return at;
    }
  }
  return text.npos;
}

}  // namespace

// Keeps the content in both forms, since early faults speak of what was written.
SourceLines::SourceLines(const Files& files, const std::string& root, const Value& raw_bundle)
    : files_(files), root_(root), raw_(raw_bundle), normal_(ContentNormalForm::of(raw_bundle)) {}

std::string SourceLines::tell(const Value& errors) {
  const Files& files = *host().resources;
  const char* const root = ContentLoader::DEFAULT_ROOT;
  SourceLines lines(files, root, ContentFiles::read(files, root)["bundle"]);
  std::string all;
  for (const Value& error : errors) all += (all.empty() ? "" : "\n") + lines.describe(error);
  return all;
}

std::string SourceLines::describe(const Value& error) {
  std::string line = error.text("path") + ": " + error.text("code") + ": " + error.text("message");
  const std::string& id = error.text("content_id");
  if (line.find(id) == line.npos) line += " '" + id + "'";
  return line + find(error);
}

std::string SourceLines::find(const Value& error) {
  if (!raw_.is_object()) return "";
  const Mark mark = this->mark(error);
  if (mark.file.empty()) return "";
  const std::string& text = text_of(mark.file);
  size_t at = find_member(text, mark.name, mark.value);
  if (at == text.npos) return " (" + mark.file + ")";
  if (!mark.answer.empty()) at = find_member(text, "choice_id", mark.answer, at);
  // What nobody reads hardly stands anywhere else, so its own line can be found.
  if (error["code"] == "idle_field") {
    const std::string path = error.text("path");
    const size_t own = find_member(text, path.substr(path.rfind('.') + 1), "", at);
    if (own != text.npos) at = own;
  }
  const std::string_view before = std::string_view(text).substr(0, at);
  const auto line = 1 + std::count(before.begin(), before.end(), '\n');
  return " (" + mark.file + ":" + std::to_string(line) + ")";
}

// Finds what to search for, and in which file, by the path of a fault.
SourceLines::Mark SourceLines::mark(const Value& error) const {
  const std::string path = error.text("path");
  std::vector<std::string_view> steps = TextTools::split(path, ".");
  if (steps[0] == "$") steps.erase(steps.begin());
  if (steps.empty()) return {};
  const Value manifest = raw_["manifest"];
  const std::string part(steps[0]);
  const std::string last(steps.back().substr(0, steps.back().find('[')));

  if (part == "manifest") return {"manifest.json", last, ""};
  if (part == "balance") return {manifest.text("balance"), last, ""};
  const std::string id(steps[part == "dungeons" && steps.size() > 1]);
  const std::string_view category = ContentVocabulary::_category_for_id(id);
  if (!category.empty()) return {manifest["catalogs"].text(category), "id", id};
  if (steps.size() == 1) return {};
  // The program's own texts are not named in the manifest, and what stands beside its sources is no
  // content.
  const std::string own = part == "texts" ? "text/" + std::string(steps[1]) + ".json" : "";
  const std::string file = manifest[part].text_or(steps[1], own);
  if (part == "texts" || steps.size() == 2) return {file, last, ""};
  const Value& bundle = kEarlyFaults.contains(error.text("code")) ? raw_ : normal_;
  Value definition = element(bundle[part][steps[1]], steps[2]);
  for (const Value& node : bundle[part][steps[1]]["definitions"]) {
    if (node["id"] == steps[2]) definition = node;
  }
  if (!definition.has("id")) {
    return part == "catalogs" ? Mark{file, last, ""} : Mark{file, "id", std::string(steps[2])};
  }
  const Value answer = steps.size() > 3 ? element(definition, steps[3])["choice_id"] : Value();
  return {file, "id", definition["id"].to_text(), answer.as_text()};
}

// Reads each file once.
const std::string& SourceLines::text_of(const std::string& file) {
  const auto [entry, fresh] = texts_.try_emplace(file);
  if (fresh) entry->second = files_.read(ContentFiles::join(root_, file)).text.as_text();
  return entry->second;
}
