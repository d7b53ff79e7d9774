/*
 * Keeps the presets between sessions and hands out texts as files. On the web both go through the
 * page, elsewhere through a folder among the user's files. Loading and storing choose the place by
 * the same tag, so a change to one needs the same in the other.
 */
#include "ui_dev/battle_lab/lab_files.h"

#include "core/canonical_json.h"
#include "core/host.h"
#include "core/json.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"

namespace {

constexpr char kFolder[] = "battle_lab";
constexpr char kPresets[] = "presets.json";

constexpr char kOffered[] = "text_code_ui_lab_files_4cad7c3f871d";
constexpr char kWritten[] = "text_code_ui_lab_files_b34d07938f78";
constexpr char kNotWritten[] = "text_code_lab_battle_lab_946a09125786";

std::string path_of(const std::string& name) {
  return std::string(kFolder) + "/" + name;
}

bool write(const std::string& name, const std::string& text) {
  Files& files = *host().user_files;
  // The folder comes first; if it can't be made, no write is tried and the result is false.
  return files.make_folder(kFolder) == FileError::kNone &&
         files.write(path_of(name), text) == FileError::kNone;
}

}  // namespace

Value LabFiles::load_presets() {
  const std::string text = has_tag("web")
                               ? host().page->stored(STORAGE_KEY)
                               : host().user_files->read(path_of(kPresets)).text.as_text();
  Value presets = Object{};
  const Value stored = CanonicalJson::_normalize_parsed_numbers(Json::parse(text).value);
  // Only objects are taken over: of {"a": {}, "b": 3} just "a" remains. Where nothing was stored,
  // the result is an object without presets.
  for (const auto& [name, preset] : stored.members()) {
    if (preset.is_object()) presets.set(name, preset);
  }
  return presets;
}

bool LabFiles::store_presets(const Value& presets) {
  const std::string text = Json::write_sorted(presets);
  return has_tag("web") ? host().page->store(STORAGE_KEY, text) : write(kPresets, text);
}

std::string LabFiles::pretty(const Value& value) {
  // Writing sorted and parsing again puts the keys in order before the indented form is made.
  const Value sorted = Json::parse(Json::write_sorted(value), Json::Numbers::kExact).value;
  const std::string indented = Json::write_indented(sorted);
  std::string text;
  for (const std::string_view line : TextTools::split(indented, "\n")) {
    const size_t blanks = line.find_first_not_of(' ');
    if (!text.empty()) text += '\n';
    // Two leading blanks become one tab, so a line indented by four blanks gets two tabs.
    text.append(blanks / 2, '\t').append(line.substr(blanks));
  }
  return text;
}

std::string LabFiles::hand_out(const std::string& name, const std::string& text,
                               const std::string& mime_type) {
  if (has_tag("web")) {
    host().page->offer_file(name, text, mime_type);
    return PlayerText::resolve(kOffered) + name;
  }
  // Failure comes back as a text to show, just as success does, so a caller can't tell them apart
  // by type.
  if (!write(name, text)) return PlayerText::resolve(kNotWritten);
  return PlayerText::resolve(kWritten) + host().user_files->absolute(path_of(name));
}
