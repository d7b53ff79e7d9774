/*
 * Turns entries of the item catalogue into controls that show one thing out of a sheet. The
 * catalogue is read through TextTools and looked up by id; view hands the entry to cut_out, which
 * scales its shares to the sheet's pixels and picks a plain rectangle or an outlined shape. Since
 * the shares need the sheet's size, nothing can be cut before the sheet is there.
 */
#include "ui_dev/art/phase8_item_art.h"

#include "services/text/text_tools.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_atlas_view.h"

namespace {

struct Bindings {
  Value items = TextTools::read_catalog(Phase8ItemArt::CATALOG_PATH)["items"];
};

// The picture of a binding, or what lies within its outline.
std::unique_ptr<Control> cut_out(const Value& binding, Vec2 dimensions) {
  const std::string& file = binding.text("file");
  std::shared_ptr<Picture> sheet = Phase8Art::texture(file);
  if (!sheet) return Phase8Art::texture_view(nullptr, dimensions);
  const Rect rect = Phase8ItemArt::source_rect(binding, *sheet);
  std::vector<Vec2> outline;
  for (const Value& point : binding["polygon"]) {
    // Shares are of the whole sheet, not of the region: {0.25, 0.5} on a sheet of 1000 by 800
    // becomes the pixel {250, 400}.
    const Vec2 share{static_cast<float>(point[0].as_real()),
                     static_cast<float>(point[1].as_real())};
    outline.push_back(sheet->size() * share);
  }
  if (outline.empty()) return Phase8Art::texture_view(Phase8Art::region(file, rect), dimensions);
  return std::make_unique<Phase8AtlasView>(std::move(sheet), rect, std::move(outline));
}

}  // namespace

const Value& Phase8ItemArt::bindings() {
  return TextTools::catalog<Bindings>().items;
}

Rect Phase8ItemArt::source_rect(const Value& binding, const Picture& source) {
  const Rect shares = rect_of(binding["region"]);
  return {source.size() * shares.position, source.size() * shares.size};
}

std::unique_ptr<Control> Phase8ItemArt::view(const std::string& id, Vec2 dimensions) {
  const Value& binding = bindings()[id];
  // An unknown id gives an empty control, without size or note, so callers needn't check for null.
  if (!binding.is_object()) return std::make_unique<Control>();
  std::unique_ptr<Control> view = cut_out(binding, dimensions);
  view->set_min_size(dimensions);
  // Multiplying by white changes nothing, so a light ground fades into the page behind it.
  if (!binding.flag("transparent")) view->set_blend(Blend::kMultiply);
  view->set_note("item_art_id", id);
  return view;
}

void Phase8ItemArt::fetch(const std::string& id) {
  if (has_item(id)) Phase8Art::texture(bindings()[id].text("file"));
}
