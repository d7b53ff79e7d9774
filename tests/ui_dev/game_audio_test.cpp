/*
 * Tests how GameAudio turns screens, fights and command results into music, ambience, danger and
 * effects. The fixture writes a made-up wave for each file in the cue catalog, and heard tells
 * from length and volume which cues are playing. Time moves only when pass advances the loop, so
 * fades and the ends of sounds have to be waited out. Steps within a test build on each other:
 * GameAudio remembers the last screen, battle and feedback, so their order matters.
 */
#include "ui_dev/audio/game_audio.h"

#include <gtest/gtest.h>

#include <set>

#include "core/json.h"
#include "core/loop.h"
#include "core/testing/test_host.h"
#include "engine/control/stage.h"
#include "ui_dev/art/art_stream.h"

namespace {

// A WAV file of so many seconds.
std::string wave(double seconds) {
  constexpr uint32_t kRate = 8000;
  // Two bytes for each sample of the single channel: 0.5 seconds make 4000 samples, or 8000 bytes.
  std::string samples(2 * static_cast<size_t>(kRate * seconds), '\x10');
  std::string file = "RIFF";
  const auto put = [&](uint32_t number, int bytes) {
    // Lowest byte first, as WAV wants it: 8000 is 0x1F40 and is written as 40 1F, then zeros up to
    // the width asked for.
    for (int i = 0; i < bytes; ++i) file += static_cast<char>(number >> 8 * i);
  };
  // The size in a RIFF header leaves out the first eight bytes. What remains before the samples is
  // 4 for "WAVE", 24 for the format chunk and 8 for the head of the data chunk, together 36.
  put(static_cast<uint32_t>(36 + samples.size()), 4);
  file += "WAVEfmt ";
  // In order: length of the chunk, PCM, one channel, samples per second, bytes per second, bytes
  // per sample and bits per sample. The rates and widths depend on each other, so they change
  // together.
  for (const auto& [number, bytes] : std::initializer_list<std::pair<uint32_t, int>>{
           {16, 4}, {1, 2}, {1, 2}, {kRate, 4}, {2 * kRate, 4}, {2, 2}, {16, 2}}) {
    put(number, bytes);
  }
  file += "data";
  put(static_cast<uint32_t>(samples.size()), 4);
  return file + samples;
}

class PaperAudioTest : public testing::Test {
 protected:
  // The members exist before this body runs, GameAudio among them, so it has been created before
  // there is a single sound file.
  PaperAudioTest() {
    for (const char* const folder : {"music", "ambience", "sfx"}) {
      world.resources.make_folder(std::string("assets/audio/") + folder);
    }
    for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES) {
      double& length = lengths[cue.path];
      // Cues may share a file, which is written once and keeps its first length.
      if (length > 0) continue;
      // The entry has just been made, so the size is at least 1: a first short file lasts 0.41
      // seconds, a first loop 20.01. Each further file is 0.01 longer than its number before, well
      // above the tolerance of 0.001 in heard.
      length = (cue.loop ? 20 : 0.4) + 0.01 * static_cast<double>(lengths.size());
      world.resources.write("assets/audio/" + std::string(cue.path), wave(length));
    }
  }

  static void pass(double seconds) {
    // Steps of 0.02 seconds, fifty to a second. The added half rounds to the nearest count, so a
    // product just under a whole number doesn't lose a step.
    for (int i = 0; i < static_cast<int>(seconds * 50 + 0.5); ++i) loop().advance(0.02);
  }
  // The screen of a run at a place, where the prince has so much health of a hundred.
  static Value screen(const std::string& location, int hp = 100, const std::string& run = "run-a") {
    return Object{
        {"document",
         Object{{"run_id", run},
                {"chapter1", Object{{"location_id", location},
                                    {"prince", Object{{"current_hp", hp}, {"max_hp", 100}}}}}}}};
  }
  static Value in_battle(Value model, const std::string& id) {
    model.set("document", "battle_in_progress", "battle_id", id);
    return model;
  }
  static Value snapshot(const std::string& id, int hp, bool complete = false) {
    return Object{{"battle_id", id},
                  {"complete", complete},
                  {"units", Value::array({Object{{"team", "player"},
                                                 {"definition_id", "unit_ch1_prince"},
                                                 {"hp", hp},
                                                 {"max_hp", 100}}})}};
  }
  // The effects that a call begins. Each file has its own length, and each of its cues its own
  // level.
  std::set<std::string_view> heard(const std::function<void()>& call) {
    // Lets the short effects of earlier steps run out first, so that only what the call begins is
    // found. No time passes after the call.
    pass(1);
    call();
    std::set<std::string_view> cues;
    const auto look = [&](const SoundPlayer& player) {
      for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES) {
        // The volume is compared exactly, so a player that is being faded or turned down isn't
        // counted.
        if (player.playing() && std::abs(player.sound()->length() - lengths[cue.path]) < 0.001 &&
            player.volume() == SoundPlayer::volume_of(cue.gain_db)) {
          cues.insert(cue.id);
        }
      }
    };
    for (const SoundPlayer& player : audio->effect_players) look(player);
    look(audio->result_player);
    return cues;
  }

  std::map<std::string_view, double> lengths;
  // Declared before the stage, so the host is there when GameAudio is made and is destroyed only
  // after it.
  TestHost world;
  Stage stage;
  GameAudio* audio = &stage.add<GameAudio>();
};

}  // namespace

using Heard = std::set<std::string_view>;

TEST_F(PaperAudioTest, FollowsTheScreen) {
  // The first screen is no change of page, so it makes no sound.
  EXPECT_EQ(heard([&] { audio->sync_context("main", {}, false); }), Heard());
  EXPECT_EQ(audio->music_channel.requested_cue, "menu");
  EXPECT_EQ(heard([&] { audio->sync_context("settings", {}, false); }), Heard({"page"}));
  EXPECT_EQ(audio->music_channel.requested_cue, "menu");
  EXPECT_EQ(heard([&] { audio->sync_context("", screen("map_ch1_temporary_base"), false); }),
            Heard({"page"}));
  // heard waits only before its call, so the change of music begun there needs this time to reach
  // its full level.
  pass(3);
  EXPECT_EQ(audio->music_channel.requested_cue, "journey");
  EXPECT_EQ(audio->ambience_channel.requested_cue, "amb_fire");
  EXPECT_NEAR(audio->music_channel.gain, SoundPlayer::volume_of(-3), 0.001);
  EXPECT_EQ(heard([&] { audio->sync_context("", screen("map_ch1_temporary_base"), false); }),
            Heard());
  EXPECT_EQ(heard([&] { audio->sync_context("", screen("map_ch1_adventurer_guild"), false); }),
            Heard({"move"}));
  // The place changes here as well, but with another run, so it isn't a move of the prince.
  EXPECT_EQ(heard([&] { audio->sync_context("", screen("map_ch2_pass", 100, "run-b"), false); }),
            Heard());
  audio->stop_all();
  audio->sync_context("settings", {}, false);
  EXPECT_EQ(audio->music_channel.requested_cue, "menu");
}

TEST_F(PaperAudioTest, LetsDangerBeHeard) {
  // The order of the calls below is part of the test, since danger has two limits. It begins at 25
  // of 100 and, once there, lasts through 39 and ends at 40; 26 coming from full health is not yet
  // danger. At 0 there is none either.
  const auto health = [&](int hp) {
    audio->sync_context("", screen("map_ch2_pass", hp), false);
    pass(2);
    return audio->danger_channel.requested_cue == "danger_pulse";
  };
  EXPECT_FALSE(health(26));
  EXPECT_TRUE(health(25));
  EXPECT_NEAR(audio->danger_channel.gain, SoundPlayer::volume_of(-6), 0.001);
  // The music steps back to 0.72 of its level while danger is heard.
  EXPECT_NEAR(audio->music_channel.gain, 0.72f * SoundPlayer::volume_of(-3), 0.001);
  EXPECT_TRUE(health(39));
  EXPECT_FALSE(health(40));
  EXPECT_FALSE(health(0));

  // Health is full here, so the pulse can come only from the boss's room, and it is softer than
  // the one for low health: -13 instead of -6.
  Value room = screen("map_ch2_pass");
  room.set("exploration",
           Json::parse(R"({"dungeon_id": "dungeon_ch1_goblin_camp", "exploration_id": "e",
      "current_room_instance_id": "r", "current_floor_graph": {"nodes": {"r": {"danger": "boss"}}}})")
               .value);
  room = in_battle(room, "b");
  audio->sync_context("", room, true);
  pass(2);
  EXPECT_EQ(audio->danger_channel.requested_cue, "danger_pulse");
  EXPECT_NEAR(audio->danger_channel.gain, SoundPlayer::volume_of(-13), 0.001);
  // Ten of a hundred would be critical, but the snapshot belongs to a battle other than the one on
  // the screen and is passed over.
  audio->update_playback(snapshot("another", 10));
  EXPECT_FALSE(audio->audio_state().flag("critical"));
  audio->update_playback(snapshot("b", 10));
  EXPECT_TRUE(audio->audio_state().flag("critical"));
  // A complete snapshot ends the pulse although health is still at 10.
  audio->update_playback(snapshot("b", 10, true));
  EXPECT_EQ(audio->danger_channel.requested_cue, "");
}

TEST_F(PaperAudioTest, TellsWhatHappensInAFight) {
  const auto step = [&](const std::string& visuals, bool complete = false,
                        const char* winner = "") {
    return heard([&] { audio->playback_events(Json::parse(visuals).value, complete, winner); });
  };
  audio->sync_context("", in_battle(screen("map_ch2_pass"), "b"), true);
  audio->begin_playback("b");
  // Events of one step compete: a hit drowns a shield, and healing drowns the magic of its action.
  // Two shields make one sound, while summon and resist are both heard.
  EXPECT_EQ(step(R"([{"visual_kind": "damage"}, {"visual_kind": "shield"}])"), Heard({"hit"}));
  EXPECT_EQ(step(R"([{"visual_kind": "shield"}, {"visual_kind": "shield"}])"), Heard({"shield"}));
  EXPECT_EQ(
      step(R"([{"visual_kind": "action", "motion_type": "magic"}, {"visual_kind": "healing"}])"),
      Heard({"heal"}));
  EXPECT_EQ(step(R"([{"visual_kind": "action", "motion_type": "magic"}])"), Heard({"magic"}));
  EXPECT_EQ(step(R"([{"visual_kind": "summon"}, {"visual_kind": "resist"}])"),
            Heard({"summon", "resist"}));
  EXPECT_EQ(step("[]", true, "enemy"), Heard({"defeat"}));
  // Asked for while the defeat still sounds, so it waits its turn and is still playing after the
  // second that step lets pass. The end of the battle, reported again, adds nothing.
  audio->play_sfx("level_up");
  EXPECT_EQ(step("[]", true, "enemy"), Heard({"level_up"}))
      << "after the defeat, which is told once";
  pass(1);
  // A replay of the same battle gives no result sound again, even with another winner.
  audio->begin_playback("b");
  EXPECT_EQ(step("[]", true, "player"), Heard());
}

TEST_F(PaperAudioTest, AnswersCommands) {
  // Makes the answer to a command whose receipt has this id and these two states. The id matters:
  // a receipt that has been heard once stays silent.
  const auto command = [&](int id, const std::string& before, const std::string& after) {
    return heard([&] {
      audio->command_finished(
          Json::parse(R"({"ok": true, "document": {"chapter1": {"interaction_feedback":
          {"pending": {"id": "feedback/)" +
                      std::to_string(id) + R"(", "before": )" + before + R"(, "after": )" + after +
                      "}}}}}")
              .value);
    });
  };
  EXPECT_EQ(heard([&] { audio->command_finished(Object{{"ok", false}}); }), Heard({"denied"}));
  EXPECT_EQ(command(1, R"({"gold": 3})", R"({"gold": 4})"), Heard({"reward"}));
  EXPECT_EQ(command(1, R"({"gold": 3})", R"({"gold": 4})"), Heard());
  // Losing gold isn't rewarded with a sound, though the receipt is new.
  EXPECT_EQ(command(2, R"({"gold": 3})", R"({"gold": 2})"), Heard());
  // Gold rises too, but the new level takes its place, so only one effect is heard.
  EXPECT_EQ(command(3, R"({"level": 1, "gold": 3})", R"({"level": 2, "gold": 4})"),
            Heard({"level_up"}));
  // Checks the target because no time has passed since the call, so the gain itself hasn't moved
  // yet. The target is back at the full level by the next command, whose reward doesn't lower the
  // music.
  EXPECT_NEAR(audio->music_channel.target_gain, 0.65f * SoundPlayer::volume_of(-3), 0.001);
  EXPECT_EQ(command(4, R"({"pending_loot": {"artifact_ids": []}})",
                    R"({"pending_loot": {"artifact_ids": ["a"]}})"),
            Heard({"reward"}));
  EXPECT_NEAR(audio->music_channel.target_gain, SoundPlayer::volume_of(-3), 0.001);
}

TEST_F(PaperAudioTest, LetsTheMusicBeTried) {
  EXPECT_TRUE(audio->play_preview());  // there is none yet, so it gets a voice of its own
  pass(1);
  EXPECT_TRUE(audio->preview_player.playing());
  audio->stop_preview();
  pass(1);
  EXPECT_FALSE(audio->preview_player.playing());

  audio->sync_context("", screen("map_ch2_pass", 10), false);
  // The settings are opened on top of a journey in danger, with 10 of 100 health, so there are
  // music, ambience and pulse for the preview to deal with.
  audio->sync_context("settings", screen("map_ch2_pass", 10), false);
  pass(2);
  EXPECT_TRUE(audio->play_preview());
  pass(2);
  // With music already playing the preview uses its channel and not the extra player. Ambience and
  // danger fall silent, and the music rises from its lowered level to the full one.
  EXPECT_FALSE(audio->preview_player.playing());
  EXPECT_EQ(audio->ambience_channel.gain, 0);
  EXPECT_NEAR(audio->music_channel.gain, SoundPlayer::volume_of(-3), 0.001);
  EXPECT_EQ(audio->danger_channel.requested_cue, "");
  // Sixteen seconds after its start the preview is over, and danger comes back without a new call.
  pass(14);
  EXPECT_EQ(audio->danger_channel.requested_cue, "danger_pulse") << "a preview ends by itself";
}

TEST_F(PaperAudioTest, KeepsFewSoundsAndNotesWhatIsMissing) {
  world.resources.remove("assets/audio/music/menu.ogg");
  world.resources.remove("assets/audio/music/journey.ogg");
  world.resources.write("assets/audio/music/journey_ch1.wav", wave(3));
  EXPECT_EQ(audio->stream_for("menu"), nullptr);
  EXPECT_NEAR(audio->stream_for("journey")->length(), 3, 0.001) << "an older package's";
  EXPECT_FALSE(audio->play_preview());
  // The file is there now, but the failed search has been remembered and still answers.
  world.resources.write("assets/audio/music/menu.ogg", wave(3));
  EXPECT_EQ(audio->stream_for("menu"), nullptr) << "it isn't looked for again";
  for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES)
    audio->stream_for(std::string(cue.id));
  EXPECT_EQ(audio->audio_state().integer("cache_size"), 12);
  // After all the other cues have passed through the cache, which holds twelve, the file is looked
  // for again and found.
  EXPECT_NE(audio->stream_for("menu"), nullptr);
  EXPECT_EQ(audio->stream_for("nothing"), nullptr);
}

TEST_F(PaperAudioTest, FetchesInTheBrowserWhatIsHeardAndNoPictureKeepsBack) {
  // A second host with resources of its own, which hold no sounds, so these can come only through
  // http.
  TestHost page;
  host().tags = {"web", "asset_streaming"};
  struct : FakeHttp {
    Task<HttpAnswer> get(std::string url, size_t most_bytes) override {
      // Far longer than the whole test, so other sounds arrive only if downloads don't queue
      // behind this one.
      if (url.ends_with("page.wav?1")) co_await seconds(1000);  // the others don't wait for it
      if (url.ends_with("picture")) co_await seconds(1);
      co_return co_await FakeHttp::get(url, most_bytes);
    }
  } http;
  host().http = &http;
  Value addresses;
  for (const AudioCueCatalog::Cue& cue : AudioCueCatalog::CUES) {
    const std::string path(cue.path);
    // The ending sets an address apart from its path, so a sound fetched by the bare path would
    // get no answer.
    addresses.set(path, path + "?1");
    http.answers[path + "?1"] = {200, wave(5)};
  }
  for (const char* const folder : {"assets/audio", "content"}) page.resources.make_folder(folder);
  page.resources.write("assets/audio/addresses.json", Json::write(addresses));
  page.resources.write("content/art_streams.json",
                       R"({"textures": {"a": {"url": "picture", "width": 8, "height": 4}}})");
  // Stands for a download that fails; it is replaced by a good answer further down.
  http.answers["music/journey.ogg?1"] = {0, ""};
  // Muted before the audio is made, so the sound of the fire isn't wanted yet and shouldn't be
  // fetched.
  mixer().set_muted(Bus::kAmbience, true);
  stage.add<ArtStream>();
  const auto picture = ArtStream::texture("a");
  GameAudio& late = stage.add<GameAudio>();
  EXPECT_NEAR(late.click_player.sound()->length(), 0.09, 0.001) << "made in memory until then";
  late.sync_context("", screen("map_ch1_temporary_base"), false);
  pass(0.5);
  // The picture is noted in asked only after its second of waiting. Empty at half a second
  // therefore means that no sound has been asked for in the meantime.
  EXPECT_TRUE(http.asked.empty()) << "the picture comes first";
  pass(2);
  EXPECT_EQ(http.asked[0], "picture");
  EXPECT_EQ(http.asked.back(), "music/journey.ogg?1") << "after all short sounds";
  // The picture, the music and seven short sounds between them. The slow page.wav isn't counted,
  // because it is noted only after its wait.
  EXPECT_EQ(http.asked.size(), 9u);
  EXPECT_NEAR(late.click_player.sound()->length(), 5, 0.001);
  EXPECT_FALSE(late.music_channel.dominant_player()->playing());
  http.answers["music/journey.ogg?1"] = {200, wave(5)};
  mixer().set_muted(Bus::kAmbience, false);
  pass(8);
  EXPECT_TRUE(late.music_channel.dominant_player()->playing());
  EXPECT_TRUE(late.ambience_channel.dominant_player()->playing());
  // Two more than before: the music, tried again after its failure, and the fire, wanted since its
  // bus is no longer muted.
  EXPECT_EQ(http.asked.size(), 11u) << "nothing that is only heard elsewhere";
}
