#include "core/log.h"

#include <cstdio>
#include <utility>

namespace Log {
namespace {

// Whoever listens to the log just now.
Sink& current_sink() {
  static Sink sink;
  return sink;
}

// Hands one message to whoever listens.
void write(Level level, const std::string& message) {
  if (current_sink()) {
    current_sink()(level, message);
    return;
  }
  static const char* const kNames[] = {"", "warning: ", "error: "};
  std::FILE* const stream = level == Level::kInfo ? stdout : stderr;
  std::fprintf(stream, "%s%s\n", kNames[static_cast<int>(level)], message.c_str());
  std::fflush(stream);
}

}  // namespace

// Tells what is good to know.
void info(const std::string& message) {
  write(Level::kInfo, message);
}
// Tells what somebody should look at.
void warning(const std::string& message) {
  write(Level::kWarning, message);
}
// Tells what went wrong.
void error(const std::string& message) {
  write(Level::kError, message);
}

// Lets somebody else listen.
Sink redirect(Sink sink) {
  return std::exchange(current_sink(), std::move(sink));
}

}  // namespace Log
