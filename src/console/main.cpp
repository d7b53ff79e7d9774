#include <cstdio>
#include <iostream>
#include <string>

#include "console/calls.h"

// Answers each line of JSON with another until the input ends.
int main() {
  Console console;
  add_all_calls(console);
  std::ios::sync_with_stdio(false);
  for (std::string line; std::getline(std::cin, line);) {
    std::cout << console.answer_line(line) << '\n';
    if (std::cin.rdbuf()->in_avail() <= 0) std::cout.flush();
  }
}
