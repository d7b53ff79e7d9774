#include "happenings.h"

#include "band.h"
#include "things.h"

bool Happenings::read(const Line& line) {
  const std::string& when = line.words[0];
  if (when == "always") {
    happenings_.push_back({true, {}, -1, {read_sound(line, 1)}});
  } else if (when == "every") {
    happenings_.push_back({false, line.range_in(line.word(1)), -1, {read_sound(line, 2)}});
  } else if (when == "at") {
    happenings_.push_back({false, {}, line.number_at(1), {read_sound(line, 2)}});
  } else if (when == "and" && !happenings_.empty()) {
    happenings_.back().sounds.push_back(read_sound(line, 1));
  } else {
    return false;
  }
  return true;
}

// Reads what is heard, with all that is said about it.
Happenings::Sound Happenings::read_sound(const Line& line, size_t from) {
  Sound sound{line, line.word(from), {}};
  for (size_t i = from + 1; i < line.words.size(); i += 2) {
    sound.traits[line.words[i]] = line.word(i + 1);
  }
  return sound;
}

Range Happenings::Sound::bounds(const std::string& name, const Range& usual) const {
  const auto found = traits.find(name);
  return found == traits.end() ? usual : line.range_in(found->second);
}

double Happenings::Sound::trait(const std::string& name, const Range& usual, Random& random) const {
  return random.in(bounds(name, usual));
}

Place Happenings::Sound::place(Random& random) const {
  return {trait("level", {}, random), trait("side", {}, random), trait("far", {}, random)};
}

Signal Happenings::Sound::play(Random& random) const {
  const auto get = [&](const char* name, double usual) {
    return trait(name, {usual, usual}, random);
  };
  if (kind == "noise") {
    return Things::noise(bounds("hz", {100, 8000}), get("rises", 0.002), get("fades", 0.2), random);
  }
  const auto note = traits.find("note");
  const double hz = note == traits.end() ? get("hz", 440) : line.pitch_in(note->second);
  const double lasts = get("lasts", 1);
  if (kind == "struck") {
    const auto like = traits.find("like");
    return Things::struck(hz, like == traits.end() ? "wood" : like->second, get("rings", 0.3),
                          get("strength", 0.7), random);
  }
  if (kind == "whistle") return Things::whistle(hz, get("to", hz), lasts, get("warble", 0), random);
  if (kind == "voice" || kind == "chant") return Things::voice(hz, lasts, kind == "chant", random);
  const Note played{0, lasts, hz, get("strength", 0.7)};
  if (kind == "string") return Band::string(played, random);
  if (kind == "bell") return Band::bell(played, random);
  if (kind == "drum") return Band::drum(played, random);
  if (kind == "flute") return Band::flute({played}, random);
  line.fail("nothing sounds like " + kind);
}

void Happenings::play(Scene& scene, double seconds, Random& random) const {
  for (const Happening& one : happenings_) {
    if (one.always) {
      play_always(one.sounds[0], scene, seconds, random);
    } else if (one.at >= 0) {
      play_once(one, scene, one.at, random);
    } else {
      // The pause that is left at the end is not cut short either: the first one begins it.
      const double first = random.in(one.pause) / 2;
      for (double at = first; at < seconds - first; at += random.in(one.pause))
        play_once(one, scene, at, random);
    }
  }
}

// Both ears hear a noise of their own, so it is all around.
void Happenings::play_always(const Sound& sound, Scene& scene, double seconds, Random& random) {
  Place place = sound.place(random);
  const double swell = sound.trait("swell", {0, 0}, random);
  for (const double side : {-0.8, 0.8}) {
    place.side = side;
    scene.add_lasting(
        Things::lasting_noise(sound.bounds("hz", {100, 8000}), seconds + Scene::kOverlap, swell,
                              sound.bounds("over", {3, 8}), random),
        place);
  }
}

// Several times in a row come from one place.
void Happenings::play_once(const Happening& happening, Scene& scene, double at, Random& random) {
  const Sound& first = happening.sounds[0];
  const Place place = first.place(random);
  const int times = static_cast<int>(first.trait("times", {1, 1}, random) + 0.5);
  for (int i = 0; i < times; ++i) {
    for (const Sound& sound : happening.sounds) {
      Place own = sound.place(random);
      if (!sound.traits.contains("side")) own.side = place.side;
      if (!sound.traits.contains("far")) own.far = place.far;
      scene.add(sound.play(random), at + sound.trait("after", {}, random), own);
    }
    at += first.trait("apart", {0.5, 0.5}, random);
  }
}
