/*
 * Picks the picture for a way out by its kind: "portal" and "rune" share one, and anything else,
 * even an empty kind, gets the plain exit. ArtStream is asked once per file; later calls return
 * the pointer kept then.
 */
#include "ui_dev/art/expedition_art.h"

#include <map>

#include "services/text/text_tools.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/phase8_art.h"

namespace {

// Both pictures stay at hand once they were shown.
struct Exits {
  std::map<std::string, std::shared_ptr<Picture>> by_file;
};

}  // namespace

std::shared_ptr<Picture> ExpeditionArt::exit_texture(const std::string& kind) {
  const bool is_portal = kind == "portal" || kind == "rune";
  const std::string file = is_portal ? "scene-expedition-portal.png" : "scene-expedition-exit.png";
  const auto [exit, is_new] = TextTools::catalog<Exits>().by_file.try_emplace(file);
  if (is_new) exit->second = ArtStream::texture(Phase8Art::ROOT + file);
  return exit->second;
}
