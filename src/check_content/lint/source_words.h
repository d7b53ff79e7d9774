#pragma once

#include <functional>
#include <map>
#include <string>

// Gives the path and the text of each of the game's own sources.
using SourceReader = std::function<void(const std::string& path, const std::string& text)>;
void for_each_source(const SourceReader& read);

// What the program itself names of its content: every word in quotes in its sources that has the
// form of a key or an id, with a file where it stands. Fields such as "text_id" are shorter.
std::map<std::string, std::string> source_words();
