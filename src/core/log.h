#pragma once

#include <functional>
#include <string>

// The game's one log. Faults that a player can go on playing with are told here and nowhere else.
namespace Log {

enum class Level { kInfo, kWarning, kError };
using Sink = std::function<void(Level, const std::string&)>;

void info(const std::string& message);
void warning(const std::string& message);
void error(const std::string& message);

// Sends all later messages to `sink` and returns the sink before it. With an empty one, information
// goes to stdout and the rest to stderr.
Sink redirect(Sink sink);

}  // namespace Log
