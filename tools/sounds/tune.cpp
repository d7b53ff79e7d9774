/*
 * Turns lines of a score into notes and plays them into a scene. Reading fills chords, figures and
 * sections, with times in beats; playing walks the sections in order, turns beats into seconds and
 * varies timing and strength. Names are looked up as lines arrive, so chords and figures have to
 * come before the parts that use them, and sections before the order of play.
 */
#include "tune.h"

#include <algorithm>
#include <cmath>

namespace {

struct Stroke {
  char name;
  double hz;
};
constexpr Stroke kStrokes[] = {{'D', 74}, {'t', 318}, {'k', 402}};

struct Player {
  const char* instrument;
  Signal (*play)(const Note& note, Random& random);
};
// The flute is missing because these play one note at a time, while it gets its whole part at
// once.
constexpr Player kPlayers[] = {
    {"string", Band::string}, {"bell", Band::bell}, {"drum", Band::drum}};

// Takes a mark from a word's end, if it is there.
bool take_mark(std::string& word, char mark) {
  // Also shortens the word, so callers test for a mark and strip it in one step.
  if (word.empty() || word.back() != mark) return false;
  word.pop_back();
  return true;
}

// Splits what stands on both sides of a sign; the second part is empty without one.
std::pair<std::string, std::string> split(const std::string& word, char sign) {
  // Cuts at the first sign: "d5:3/2" gives "d5" and "3/2".
  const size_t at = word.find(sign);
  if (at == std::string::npos) return {word, ""};
  return {word.substr(0, at), word.substr(at + 1)};
}

}  // namespace

// The line needs at least one word. Keywords go first; once a section is open, any other first
// word counts as an instrument, so false comes back only before that.
bool Tune::read(const Line& line) {
  const std::string& first = line.words[0];
  if (first == "tempo") {
    tempo_ = line.number_at(1);
  } else if (first == "bar") {
    bar_ = line.number_at(1);
  } else if (first == "chord") {
    Chord& chord = chords_[line.word(1)];
    for (size_t i = 2; i < line.words.size(); ++i) chord.push_back(line.pitch_in(line.words[i]));
  } else if (first == "figure") {
    Figure& figure = figures_[line.word(1)];
    figure.step = line.number_at(2);
    figure.items.assign(line.words.begin() + 3, line.words.end());
    // Items that begin with a digit are places in a chord. A figure without them can be played as
    // soon as it is named.
    figure.needs_chord = std::ranges::any_of(
        figure.items, [](const std::string& item) { return std::isdigit(item[0]); });
  } else if (first == "section") {
    // The section itself comes into being with its first part, so "play" refuses one that has
    // none.
    section_ = line.word(1);
  } else if (first == "play") {
    order_.assign(line.words.begin() + 1, line.words.end());
    for (const std::string& name : order_) {
      if (!sections_.contains(name)) line.fail("there is no section " + name);
    }
  } else if (!section_.empty()) {
    read_part(line);
  } else {
    return false;
  }
  return true;
}

// Reads the notes of one instrument.
void Tune::read_part(const Line& line) {
  Part part{line.words[0], 0, 0, {}, 0};
  size_t at = 1;
  // The colon stands after the name or after the last number. In "flute -2 0.3:" the first number
  // becomes the level and the second, whose colon ends the loop, the side.
  if (!take_mark(part.instrument, ':')) {
    std::string last;
    for (bool done = false; !done; ++at) {
      last = line.word(at);
      done = take_mark(last, ':');
      (at == 1 ? part.level : part.side) = line.number_in(last);
    }
  }
  const Figure* figure = nullptr;
  // Kept for the whole line, so a note without a length takes over the one before; the first gets
  // one beat.
  double length = 1;
  for (; at < line.words.size(); ++at) {
    const std::string& word = line.words[at];
    // A name is sought among figures, then chords, and only then read as a note, so a chord called
    // "d3" would hide that note.
    const auto [name, times] = split(word, '*');
    const int count = times.empty() ? 1 : static_cast<int>(line.number_in(times));
    if (word == "|") {
      const double bars = part.beats / bar_;
      // Lengths such as thirds don't add up exactly, hence the tolerance.
      if (std::abs(bars - std::round(bars)) > 0.001) {
        line.fail("the bar before word " + std::to_string(at + 1) +
                  " is not full: " + std::to_string(part.beats));
      }
    } else if (const auto found = figures_.find(name); found != figures_.end()) {
      figure = &found->second;
      // A figure that needs a chord is only remembered here and sounds with the chords that
      // follow; others are played at once.
      for (int i = 0; i < count && !figure->needs_chord; ++i) play_figure(line, *figure, {}, part);
    } else if (const auto chord = chords_.find(name); chord != chords_.end()) {
      if (!figure) line.fail("a chord needs a figure before it");
      for (int i = 0; i < count; ++i) play_figure(line, *figure, chord->second, part);
    } else {
      for (int i = 0; i < count; ++i) read_note(line, name, part, length);
    }
  }
  Section& section = sections_[section_];
  // Parts of a section start together, so it lasts as long as its longest one. This has to be read
  // before the part is moved away.
  section.beats = std::max(section.beats, part.beats);
  section.parts.push_back(std::move(part));
}

// Reads a note, several at once, or a rest.
void Tune::read_note(const Line& line, std::string word, Part& part, double& length) const {
  // The length is split off first, so a mark belongs before the colon, as in "d5!:2".
  const auto [name, beats] = split(word, ':');
  if (!beats.empty()) length = line.number_in(beats);
  word = name;
  const double strength = take_mark(word, '!') ? 0.95 : take_mark(word, '?') ? 0.42 : 0.68;
  add(part, pitches(line, word, {}), length, strength);
}

void Tune::play_figure(const Line& line, const Figure& figure, const Chord& chord,
                       Part& part) const {
  // Works on a copy of the item, since the marks have to stay in the figure for its next use.
  for (std::string item : figure.items) {
    const double strength = take_mark(item, '!') ? 0.9 : take_mark(item, '?') ? 0.4 : 0.62;
    add(part, pitches(line, item, chord), figure.step, strength);
  }
}

// The frequencies of notes with "+" between them; none for "-".
std::vector<double> Tune::pitches(const Line& line, const std::string& word,
                                  const Chord& chord) const {
  std::vector<double> all;
  for (std::string rest = word; !rest.empty() && rest != "-";) {
    const auto [name, others] = split(rest, '+');
    rest = others;
    // The first letter decides, and case matters: "D" is a stroke, "d3" a note.
    const auto* const stroke = std::ranges::find(kStrokes, name[0], &Stroke::name);
    if (stroke != std::end(kStrokes)) {
      all.push_back(stroke->hz);
    } else if (std::isdigit(name[0])) {
      // Places count from 1: with the chord d3 a3 d4 f4, "3+4" gives d4 and f4. Single notes come
      // with an empty chord, so a number fails there.
      const auto place = static_cast<size_t>(line.number_in(name));
      if (place < 1 || place > chord.size()) line.fail("a chord has no note " + name);
      all.push_back(chord[place - 1]);
    } else {
      all.push_back(line.pitch_in(name));
    }
  }
  return all;
}

// Writes down what is played at once, the first beat of a bar a little stronger. A string rings on
// until the next one is plucked.
void Tune::add(Part& part, const std::vector<double>& pitches, double length,
               double strength) const {
  // The small addition catches sums that fall just short of a beat. In a bar of 4, beat 4 gains
  // 0.07, beat 1 nothing, and beat 1.5 loses 0.06.
  const double in_bar = std::fmod(part.beats + 0.001, bar_);
  const double accent = in_bar < 0.01 ? 0.07 : std::fmod(in_bar, 1) < 0.01 ? 0 : -0.06;
  for (const double hz : pitches) part.notes.push_back({part.beats, length, hz, strength + accent});
  if (pitches.empty() && part.instrument == "string" && !part.notes.empty()) {
    // Notes struck together carry the very same time, so comparing exactly finds the whole chord,
    // and a rest lengthens all of it.
    const double last = part.notes.back().at;
    for (Note& note : part.notes) {
      if (note.at == last) note.seconds += length;
    }
  }
  part.beats += length;
}

double Tune::seconds() const {
  double beats = 0;
  for (const std::string& name : order_) beats += sections_.at(name).beats;
  // At tempo 88, 32 beats last about 21.8 seconds.
  return beats * 60 / tempo_;
}

void Tune::play(Scene& scene, Random& random) const {
  double from = 0.05;  // the first beat isn't cut in two where the end meets the beginning
  for (const std::string& name : order_) {
    const Section& section = sections_.at(name);
    for (const Part& part : section.parts) play(part, from, scene, random);
    from += section.beats * 60 / tempo_;
  }
}

// Plays a part as people do: never quite on time, and never twice the same.
void Tune::play(const Part& part, double from, Scene& scene, Random& random) const {
  const double beat = 60 / tempo_;
  std::vector<Note> notes;
  for (const Note& written : part.notes) {
    // Looks at the note before in the written part; the first note has none, which the test for
    // empty guards.
    const bool together = !notes.empty() && written.at == (&written)[-1].at;
    const double late = together ? 0.016 + 0.008 * random.next() : 0.012 * random.next();
    // Later notes of a chord follow the one just played by 16 to 24 milliseconds, so a third comes
    // 32 to 48 after the first, like a strum.
    const double before = together ? notes.back().at : written.at * beat;
    notes.push_back({before + late, written.seconds * beat, written.hz,
                     std::clamp(written.strength + 0.1 * (random.next() - 0.5), 0.15, 1.0)});
  }
  const Place place{part.level, part.side, 0.15};
  if (part.instrument == "flute") {
    // Takes the lateness back, so the flute's notes start on their written beats; their varied
    // strength stays.
    for (size_t i = 0; i < notes.size(); ++i) notes[i].at = part.notes[i].at * beat;
    scene.add(Band::flute(notes, random), from, place);
    return;
  }
  const auto* const player = std::ranges::find_if(
      kPlayers, [&](const Player& one) { return part.instrument == one.instrument; });
  // An instrument's name is checked here for the first time, not while reading.
  if (player == std::end(kPlayers)) {
    Line{}.fail("nobody plays the " + part.instrument);
  }
  for (const Note& note : notes) scene.add(player->play(note, random), from + note.at, place);
}
