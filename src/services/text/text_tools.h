#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/host.h"
#include "core/value.h"

// What the text catalogs and the display language share.
namespace TextTools {

// The older name of the legacy currency, which the catalogs may still hold.
constexpr char kOldCurrencyName[] = "遗志";

std::string replace_all(std::string text, std::string_view from, std::string_view to);
// Whole shares without a decimal: "75%" for "75.0%".
std::string short_shares(std::string text);
std::vector<std::string_view> split(std::string_view text, std::string_view separator);

// A JSON object from the game's own files; null when it cannot be read or is none.
Value read_catalog(const std::string& path);

// What a Catalog reads from the game's own files when it is made. That happens once, unless a test
// or a tool brings other files.
template <class Catalog>
Catalog& catalog() {
  static std::pair<int, const Files*> source;
  static std::unique_ptr<Catalog> catalog;
  const std::pair now(host().number, host().resources);
  if (!catalog || source != now) {
    source = now;
    catalog = std::make_unique<Catalog>();
  }
  return *catalog;
}

}  // namespace TextTools
