#include <emscripten.h>

#include <cstdlib>

#include "core/host.h"
#include "core/json.h"
#include "core/loop.h"
#include "core/task.h"
#include "engine/sound/sound_player.h"
#include "game/outside_world.h"
#include "services/text/display_locale.h"

namespace {

// Tells the test what came of a check, in a data attribute of the page.
void tell(const std::string& check, const std::string& result) {
  host().page->set_data_attribute(check, result);
}

// Goes through what the game asks of its page.
Task<> check_all() {
  Page& page = *host().page;
  for (const char* const script : {"1 + 1", "null", "undefined", "missing.name", "'“王子”'",
                                   "var kept = 5; kept", "kept === 5"}) {
    tell("script", page.evaluate("document.documentElement.dataset.script || ''") + "[" +
                       page.evaluate(script) + "]");
  }

  page.evaluate(R"(HTMLAnchorElement.prototype.click = async function() {
    const text = await (await fetch(this.href)).text();
    document.documentElement.dataset.offered = this.download + ': ' + text;
  })");
  page.offer_file("战果.csv", "王子,\"1\"\n</script>", "text/csv");
  tell("lessMotion", page.wants_less_motion() ? "yes" : "no");
  if (DisplayLocale::is_english()) tell("english", Json::write(DisplayLocale::authored_english()));

  const struct {
    const char* url;
    size_t most_bytes;
  } requests[] = {{"page_checks.html", 100000},
                  {"page_checks.html", 100},
                  {"missing", 1000},
                  {"http://127.0.0.1:1/", 9}};
  std::string answers;
  for (const auto& [url, most_bytes] : requests) {
    const HttpAnswer answer = co_await host().http->get(url, most_bytes);
    answers += std::to_string(answer.status) + "/" +
               std::to_string(static_cast<int>(answer.error)) +
               (answer.body.starts_with("<!DOCTYPE") ? " page;" : ";");
  }
  tell("http", answers);

  Files& files = *host().user_files;
  const std::string before = files.read("visits").text.as_text();
  tell("promiseBefore", page.evaluate("window.before = userFolder.synced, typeof before.then"));
  files.write("visits", before + "I");
  tell("replacedAtOnce", page.evaluate("before !== userFolder.synced"));
  tell("visits", files.read("visits").text.as_text());
}

// Plays a sound without an end, and tells how far it is. It rises and falls so slowly that whatever
// breaks off shows as a leap.
void play() {
  static SoundPlayer player(Bus::kMusic);
  static const Booking telling =
      loop().each_frame([](double) { tell("sound", std::to_string(player.position())); });
  mixer().open();
  std::vector<int16_t> samples(100 * 8000);
  for (int i = 0; i < static_cast<int>(samples.size()); ++i) {
    samples[static_cast<size_t>(i)] = static_cast<int16_t>(std::abs(i % 20000 - 10000));
  }
  player.set_sound(Sound::make(samples, 8000));
  player.play();
}

}  // namespace

// Checks in a browser what only a browser can do.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  play();
  start(check_all());
  emscripten_set_main_loop([] { loop().advance(0.016); }, 0, false);
  return 0;
}
