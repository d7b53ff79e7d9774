/*
 * Plays the game in a terminal or from a file of numbers. main() reads the arguments, puts the
 * content into use, begins a PlayedGame and hands it to play(), which prints a page, reads a
 * number, takes that step and prints the next page. The content is chosen before the game is made,
 * because the pages are written from the kept ContentDB. The exit code is 2 for bad arguments or
 * content, 1 when the run cannot begin, the file cannot be opened or a step is refused, and 0
 * otherwise.
 */
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <string>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "play_text/played_game.h"
#include "play_text/text_page.h"
#include "services/content_checks/content_loader.h"
#include "services/saves/testing/played.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"

namespace {

constexpr char kUsage[] =
    "usage: play_text [--day DAY] [--content DIR] [--chinese] [FILE]\n"
    "Shows the game as text and takes the number of what to do next, or a file of them.\n";

void show(const PlayedGame& game) {
  std::cout << '\n'
            << TextPage::of(KeptObject<ContentDB>::get(), game.run(), game.steps()) << std::flush;
}

// What is said to a prince whose question has led him to a service, as on its page.
void show_service(const std::string& id) {
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value service = content.get_definition("services", id);
  if (service.empty()) return;
  std::cout << PlayerText::resolve(content.get_text(service.text("description_text_id"))) << '\n';
}

// Takes one step after another until the numbers end; false when one of them was refused.
bool play(PlayedGame& game, std::istream& numbers) {
  show(game);
  // Reading stops at the end of the input and also at the first word that is not a number; both
  // count as a normal end. A number outside the list is only reported and the loop goes on.
  for (size_t number = 0; numbers >> number;) {
    if (number == 0 || number > game.steps().size()) {
      std::cout << "There is no [" << number << "].\n";
      continue;
    }
    // Kept by value, because take() fills the list of steps anew while this step is still needed
    // below.
    const Value step = game.steps()[number - 1];
    std::cout << "> " << step.text("text") << '\n';
    const Value answer = game.take(step);
    if (!answer.flag("ok")) {
      std::cout << step.text("call") << ": " << answer.text("code") << answer.text("step") << ": "
                << answer.text("error") << '\n';
      return false;
    }
    show_service(answer["ui_action"].text("service_id"));
    show(game);
  }
  return true;
}

}  // namespace

int main(int argc, char** argv) {
  std::string content = ContentLoader::DEFAULT_ROOT;
  std::string file;
  int64_t day = 0;
  DisplayLocale::set_language("en");
  for (int i = 1; i < argc; ++i) {
    const std::string name = argv[i];
    if (name == "--chinese") {
      DisplayLocale::set_language("zh");
    } else if (name == "--day" && i + 1 < argc) {
      day = std::atoll(argv[++i]);
    } else if (name == "--content" && i + 1 < argc) {
      content = argv[++i];
    } else if (name.starts_with("-") || !file.empty()) {
      // A final --day or --content without its value ends up here too, since the branches above
      // ask for a following argument.
      std::fputs(kUsage, stderr);
      return 2;
    } else {
      file = name;
    }
  }
  const Value errors = ChosenContent::use(content, true);
  for (const Value& error : errors) {
    std::fprintf(stderr, "%s: %s\n", error.text("path").c_str(), error.text("message").c_str());
  }
  // Day 0 begins as a new player, 1 to 21 with a run prepared for that day. All content errors
  // have been printed by now, so one start shows the whole list.
  if (!errors.empty() || day < 0 || day > 21) return 2;
  PlayedGame game;
  const Value begun = day == 0 ? game.begin() : game.begin(played::run_on_day(day));
  if (!begun.flag("ok")) {
    std::fprintf(stderr, "The run cannot begin: %s\n", begun.text("error").c_str());
    return 1;
  }
  if (file.empty()) return play(game, std::cin) ? 0 : 1;
  std::ifstream numbers(file);
  return numbers && play(game, numbers) ? 0 : 1;
}
