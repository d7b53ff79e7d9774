#include "ui_dev/art/character_visuals.h"

#include "services/text/text_tools.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/art/art_table.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/texture_budget.h"

namespace {

// People who fight and talk share their files. Each has one id as a speaker.
constexpr ArtName kSharedCharacters[] = {
    {"unit_ch1_prince", "leon"},
    {"speaker_intro_prince", "leon"},
    {"speaker_hearn", "hearn"},
    {"unit_ch1_partner_hearn", "hearn"},
    {"speaker_ailin", "ailin"},
    {"unit_ch1_partner_ailin", "ailin"},
    {"speaker_ch2_karl", "karl"},
    {"unit_ch2_partner_karl", "karl"},
    {"speaker_ch3_isaac", "isaac"},
    {"unit_ch3_partner_isaac", "isaac"},
    {"speaker_ch2_victor", "victor"},
    {"unit_ch2_pursuer_victor", "victor"},
    {"speaker_ch2_b_swordsman", "swordsman_b"},
    {"unit_ch2_hireling_swordsman_b", "swordsman_b"},
};

// These come before a file of somebody's own …
constexpr ArtRegion kRevisedPortraits[] = {
    {"speaker_ch3_craftsman", "sep28-portraits-cast-1.png", {{5, 5}, {616, 616}}},
    {"speaker_adventurer", "sep28-portraits-cast-1.png", {{634, 5}, {616, 616}}},
    {"speaker_beggar", "sep28-portraits-cast-1.png", {{5, 634}, {616, 616}}},
    {"speaker_merchant", "sep28-portraits-cast-1.png", {{634, 634}, {616, 616}}},
    {"speaker_survivor", "sep28-portraits-cast-2.png", {{5, 5}, {616, 616}}},
    {"speaker_ch2_ivan", "sep28-portraits-cast-2.png", {{634, 5}, {616, 616}}},
    {"speaker_healer", "sep28-portraits-cast-2.png", {{5, 634}, {616, 616}}},
    {"speaker_ch3_matron", "sep28-portraits-cast-2.png", {{634, 634}, {616, 616}}},
    {"speaker_shadow_guard", "sep28-portraits-cast-3.png", {{5, 5}, {616, 616}}},
    {"speaker_ch2_olivia", "sep28-portraits-cast-3.png", {{634, 5}, {616, 616}}},
    {"speaker_ch3_half_dragon", "sep28-portraits-cast-3.png", {{5, 634}, {616, 616}}},
    {"speaker_ch3_clerk", "sep28-portraits-cast-3.png", {{634, 634}, {616, 616}}},
    {"speaker_hearn", "sep28-portraits-cast-4.png", {{5, 5}, {616, 616}}},
    {"speaker_cook", "sep28-portraits-cast-4.png", {{634, 5}, {616, 616}}},
    {"speaker_veteran", "sep28-portraits-cast-4.png", {{5, 634}, {616, 616}}},
    {"speaker_appraiser", "sep28-portraits-cast-4.png", {{634, 634}, {616, 616}}},
    {"speaker_ch3_red_dragon", "sep28-portraits-cast-5.png", {{5, 5}, {616, 616}}},
    {"speaker_clerk", "sep28-portraits-cast-5.png", {{634, 5}, {616, 616}}},
    {"speaker_child", "sep28-portraits-cast-5.png", {{5, 634}, {616, 616}}},
    {"speaker_ailin", "sep28-portraits-priority-a.png", {{27, 18}, {586, 595}}},
    {"speaker_ch2_b_swordsman", "sep28-portraits-priority-a.png", {{641, 18}, {588, 595}}},
    {"speaker_ch2_frontdesk", "sep28-portraits-priority-a.png", {{27, 638}, {586, 595}}},
    {"speaker_ch3_isaac", "sep28-portraits-priority-a.png", {{641, 638}, {588, 595}}},
    {"speaker_gray_wolf_foreman", "sep28-portraits-priority-b.png", {{31, 164}, {678, 704}}},
    {"speaker_old_hunter", "sep28-portraits-priority-b.png", {{741, 164}, {679, 704}}},
    {"speaker_ch2_trainer", "sep28-portraits-trainer.png", {{0, 0}, {1254, 1254}}},
    {"speaker_ch2_cart_driver", "sep28-portraits-new-seven-a.png", {{49, 41}, {540, 544}}},
    {"speaker_ch2_patrol", "sep28-portraits-new-seven-a.png", {{665, 41}, {539, 544}}},
    {"speaker_ch2_warehouse_worker", "sep28-portraits-new-seven-a.png", {{49, 661}, {540, 542}}},
    {"speaker_ch2_messenger", "sep28-portraits-new-seven-a.png", {{665, 661}, {539, 542}}},
    {"speaker_ch2_bandit", "sep28-portraits-new-seven-b.png", {{65, 61}, {523, 522}}},
    {"speaker_ch2_road_guard", "sep28-portraits-new-seven-b.png", {{666, 61}, {522, 522}}},
    {"speaker_ch2_coachman", "sep28-portraits-new-seven-b.png", {{356, 655}, {542, 529}}},
};

// … and these after it.
constexpr ArtRegion kAtlasPortraits[] = {
    {"speaker_ch2_karl", "sep27-portrait-revision-b.png", {{653, 638}, {573, 586}}},
    {"speaker_ch2_victor", "sep27-portrait-revision-c.png", {{911, 29}, {834, 828}}},
    {"speaker_ch3_severin", "sep27-portrait-revision-a.png", {{31, 637}, {573, 586}}},
    {"speaker_ch2_cart_driver", "sep27-portrait-new-npcs.png", {{31, 28}, {397, 396}}},
    {"speaker_ch2_patrol", "sep27-portrait-new-npcs.png", {{447, 28}, {398, 396}}},
    {"speaker_ch2_warehouse_worker", "sep27-portrait-new-npcs.png", {{31, 447}, {397, 394}}},
    {"speaker_ch2_messenger", "sep27-portrait-new-npcs.png", {{447, 447}, {398, 394}}},
    {"speaker_ch2_bandit", "sep27-portrait-new-npcs.png", {{928, 28}, {398, 396}}},
    {"speaker_ch2_road_guard", "sep27-portrait-new-npcs.png", {{1346, 28}, {398, 396}}},
    {"speaker_ch2_coachman", "sep27-portrait-new-npcs.png", {{928, 447}, {398, 394}}},
    {"speaker_beggar", "sep27-quest-portraits.png", {{303, 47}, {491, 539}}},
    {"speaker_ch3_half_dragon", "sep27-quest-portraits.png", {{64, 711}, {469, 533}}},
    {"speaker_ch3_red_dragon", "sep27-quest-portraits.png", {{588, 711}, {465, 533}}},
};

// Who looks different from a day on.
struct LaterLook {
  std::string_view speaker;
  int64_t from_day;
  std::string_view look;
};
constexpr LaterLook kLaterLooks[] = {
    {"speaker_merchant", 7, "speaker_merchant_without_coats"},
    {"speaker_ailin", 8, "speaker_ch2_ailin"},
    {"speaker_cook", 8, "speaker_ch2_cook"},  // three brothers, of whom each has a week
    {"speaker_cook", 15, "speaker_ch3_cook"},
    {"speaker_child", 9, "speaker_ch2_child_by_post"},
    {"speaker_child", 10, "speaker_ch2_child"},
    {"speaker_ch2_trainer", 14, "speaker_ch2_trainer_standing"},
    {"speaker_adventurer", 15, "speaker_ch3_pathfinder"},
    {"speaker_ch2_ivan", 15, "speaker_ch3_ivan"},
    {"speaker_ch2_ivan", 21, "speaker_ch3_ivan_last"},
    {"speaker_ch2_olivia", 14, "speaker_ch2_olivia_without_ball"},
    {"speaker_ch2_olivia", 15, "speaker_ch3_olivia"},
    {"speaker_ch2_patrol", 15, "speaker_ch3_patrol"},
    {"speaker_ch2_warehouse_manager", 15, "speaker_ch3_steward"},
};

// What was looked up last.
struct Found : TextureCache {
  Found() : TextureCache(CharacterVisuals::CACHE_LIMIT) {}
};

// The id under which somebody talks.
std::string speaker_of(const std::string& content_id) {
  const std::string key = name_of(kSharedCharacters, content_id);
  if (key.empty() || !content_id.starts_with("unit_")) return content_id;
  for (const ArtName& row : kSharedCharacters) {
    if (row.name == key && row.id.starts_with("speaker_")) return std::string(row.id);
  }
  return content_id;
}

std::shared_ptr<Picture> cut_out(std::span<const ArtRegion> rows, const std::string& id) {
  const ArtRegion* const row = find_row(rows, id);
  return row ? Phase8Art::region(*row) : nullptr;
}

// Looks in the revised sheets, then for a file, then in the older sheets.
std::shared_ptr<Picture> look_up(const std::string& content_id, const std::string& path,
                                 bool is_portrait) {
  const std::string speaker = is_portrait ? speaker_of(content_id) : "";
  std::shared_ptr<Picture> picture = cut_out(kRevisedPortraits, speaker);
  if (!picture && ArtStream::exists(path)) picture = ArtStream::texture(path);
  if (!picture) picture = cut_out(kAtlasPortraits, speaker);
  return picture;
}

}  // namespace

std::string CharacterVisuals::look_of(const std::string& speaker_id, int64_t day) {
  std::string look = speaker_id;
  for (const LaterLook& later : kLaterLooks) {
    if (later.speaker == speaker_id && later.from_day <= day) look = later.look;
  }
  return look;
}

std::string CharacterVisuals::path_for(const std::string& content_id, const std::string& role) {
  if (role != "portrait" && role != "battle") return "";
  std::string key = name_of(kSharedCharacters, content_id);
  if (key.empty()) {
    key = content_id;
    for (const std::string_view kind : {"speaker_", "unit_"}) {
      if (key.starts_with(kind)) key.erase(0, kind.size());
    }
  }
  return ROOT + key + "_" + role + ".png";
}

std::shared_ptr<Picture> CharacterVisuals::texture_for(const std::string& content_id,
                                                       const std::string& role) {
  TextureCache& cache = TextTools::catalog<Found>();
  const std::string path = path_for(content_id, role);
  if (path.empty()) return nullptr;
  if (cache.has(path)) return TextureBudget::read(cache, path);
  return TextureBudget::store(cache, path, look_up(content_id, path, role == "portrait"));
}
