#pragma once

#include <map>
#include <string>

// What the program itself names of its content: every word in quotes in its sources that has the
// form of a key or an id, with a file where it stands. Fields such as "text_id" are shorter.
std::map<std::string, std::string> source_words();
