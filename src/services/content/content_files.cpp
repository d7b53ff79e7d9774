/*
 * Loads a bundle from its files into one value. The manifest is read first, since it gives the
 * paths of all the rest; then come catalogs, texts, balance and chapter dialogues. Each step adds
 * its faults to one shared list, and that list alone decides whether the caller gets the bundle or
 * the sorted faults. A reader serves a single run, as its list is never emptied.
 */
#include "services/content/content_files.h"

#include <algorithm>
#include <vector>

#include "core/json.h"
#include "core/text_format.h"
#include "services/content/content_errors.h"
#include "services/content/content_place.h"
#include "services/content/content_vocabulary.h"

namespace {

class Reader {
 public:
  // Keeps references to `files` and `root`, so both must outlive the reader; `ContentFiles::read`
  // uses it up within one statement.
  Reader(const Files& files, const std::string& root, bool is_part)
      : files_(files), root_(root), is_part_(is_part) {}

  // Reads on after a fault, so that an author learns of all files at once.
  Value run() {
    const Value manifest = read_object("manifest.json", "manifest");
    // Without a sound manifest there are no paths to follow, so its fault is reported alone.
    if (!errors_.empty()) return failure();
    const Value catalogs = named_files(manifest, "catalogs", "Catalog map must be an object.");
    if (!errors_.empty()) return failure();

    Value bundle = Object{{"manifest", manifest}, {"catalogs", Object{}}, {"texts", Object{}}};
    for (const std::string_view category : ContentVocabulary::REQUIRED_CATEGORIES) {
      const std::string place = "manifest.catalogs." + std::string(category);
      // A part may leave a category out, but a path that it does give is checked and read like
      // that of a whole bundle.
      if (!catalogs.has(category)) {
        if (!is_part_) add("missing_category", place, "Required category is missing.");
      } else if (const Value path = catalogs[category];
                 is_path(path, place, "Catalog path must be a non-empty string.")) {
        bundle.set("catalogs", category,
                   read_object(path.as_text(), "catalogs." + std::string(category)));
      }
    }
    read_named(bundle, manifest, "texts", "Text map must be an object.",
               "Text path must be a non-empty string.");
    const Value balance = manifest["balance"];
    // Checked for a part as well: `is_part` excuses missing categories and nothing else.
    if (is_path(balance, "manifest.balance", "Balance path must be a non-empty string.")) {
      bundle.set("balance", read_object(balance.as_text(), "balance"));
    }
    // A manifest without this map leaves the bundle without a member `chapter_dialogues`, whereas
    // `catalogs` and `texts` are there from the start, if only as empty objects.
    read_named(bundle, manifest, "chapter_dialogues", "Chapter dialogue map must be an object.",
               "Chapter dialogue path must be a non-empty string.");
    return errors_.empty() ? Object{{"ok", true}, {"bundle", std::move(bundle)}} : failure();
  }

 private:
  void add(std::string_view code, std::string path, std::string message) {
    errors_.push(ContentErrors::_make_error(code, std::move(path), std::move(message)));
  }

  Value failure() {
    ContentErrors::_sort_errors(errors_);
    return Object{{"ok", false}, {"errors", errors_}};
  }

  // The manifest's map of files, empty when it has none.
  Value named_files(const Value& manifest, const char* field, const char* message) {
    const Value map = manifest.has(field) ? manifest[field] : Object{};
    if (!map.is_object()) add("invalid_structure", "manifest." + std::string(field), message);
    return map;
  }

  bool is_path(const Value& path, const std::string& place, const char* message) {
    if (Is::filled_text(path)) return true;
    add("invalid_structure", place, message);
    return false;
  }

  // Reads the files that the manifest names in a map of its own.
  void read_named(Value& bundle, const Value& manifest, const char* field, const char* map_message,
                  const char* path_message) {
    const Value map = named_files(manifest, field, map_message);
    for (const auto& [name, path] : map.members()) {
      const std::string place = std::string(field) + "." + name;
      if (is_path(path, "manifest." + place, path_message)) {
        bundle.set(field, name, read_object(path.as_text(), place));
      }
    }
  }

  // A file's object; a file without one is a fault at that place.
  Value read_object(const std::string& path, std::string place) {
    const std::string joined = ContentFiles::join(root_, path);
    const FileText file = files_.read(joined);
    std::string fault;
    Json::Parsed parsed;
    if (!file.ok()) {
      fault =
          TextFormat::fill("Cannot open '%s' (error %d).", {joined, static_cast<int>(file.error)});
    } else if (parsed = Json::parse(file.text.as_text()); !parsed.ok) {
      fault = TextFormat::fill("Invalid JSON in '%s' at line %d: %s",
                               {joined, parsed.line, parsed.error});
    } else if (!parsed.value.is_object()) {
      fault = TextFormat::fill("JSON root in '%s' must be an object.", {joined});
    }
    // The place tells the two kinds of fault apart: a units file that does not parse is reported
    // at "catalogs.units", a bad path to it at "manifest.catalogs.units".
    if (!fault.empty()) add("json_load_error", std::move(place), std::move(fault));
    // After a fault this value may still be put into the bundle, which `run` then withholds
    // because the list of faults is not empty.
    return parsed.value;
  }

  const Files& files_;
  const std::string& root_;
  const bool is_part_;
  Value errors_ = Value::array();
};

}  // namespace

Value ContentFiles::read(const Files& files, const std::string& root, bool is_part) {
  return Reader(files, root, is_part).run();
}

// Takes one slash off either side of the seam before putting its own: "data/" and "/units.json"
// give "data/units.json", as do "data" and "units.json". An empty root gives "/units.json".
std::string ContentFiles::join(const std::string& root, const std::string& path) {
  return root.substr(0, root.size() - root.ends_with('/')) + "/" +
         path.substr(path.starts_with('/') ? 1 : 0);
}
