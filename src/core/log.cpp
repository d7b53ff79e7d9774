#include "core/log.h"

#include <cstdio>
#include <utility>

namespace Log {
namespace {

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

void info(const std::string& message) {
  write(Level::kInfo, message);
}
void warning(const std::string& message) {
  write(Level::kWarning, message);
}
void error(const std::string& message) {
  write(Level::kError, message);
}

Sink redirect(Sink sink) {
  return std::exchange(current_sink(), std::move(sink));
}

}  // namespace Log
