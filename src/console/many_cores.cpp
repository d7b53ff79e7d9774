#include "console/many_cores.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "core/json.h"

namespace {

// A process that counts its share and sends a line through a pipe for each number that it is done
// with.
struct Counter {
  pid_t process;
  int pipe;
};

bool send(int pipe, const std::string& text) {
  size_t sent = 0;
  while (sent < text.size()) {
    const ssize_t count = write(pipe, text.data() + sent, text.size() - sent);
    if (count <= 0) return false;
    sent += static_cast<size_t>(count);
  }
  return true;
}

// Starts a process that counts every so many of the numbers.
Counter start_counter(int64_t first, int64_t limit, int64_t step, const ManyCores::Count& count) {
  int ends[2];
  if (pipe(ends) != 0) return {-1, -1};
  const pid_t process = fork();
  if (process != 0) {
    close(ends[1]);
    return {process, ends[0]};
  }
  close(ends[0]);
  for (int64_t number = first; number < limit; number += step) {
    if (!send(ends[1], Json::write(count(number)) + "\n")) _exit(1);
  }
  _exit(0);
}

}  // namespace

Value ManyCores::count(int64_t limit, const Count& count, const Lost& lost) {
  const int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  std::vector<Counter> counters;
  for (int64_t i = 0; i < cores; ++i) counters.push_back(start_counter(i, limit, cores, count));
  Value total;
  for (int64_t next = 0; next < cores; ++next) {
    const Counter& counter = counters[static_cast<size_t>(next)];
    std::string text;
    std::vector<char> part(1 << 16);
    int64_t number = next;
    for (ssize_t size; (size = read(counter.pipe, part.data(), part.size())) > 0;) {
      text.append(part.data(), static_cast<size_t>(size));
      size_t begin = 0;
      for (size_t end; (end = text.find('\n', begin)) != text.npos; begin = end + 1) {
        total = sum(total, Json::parse(text.substr(begin, end - begin)).value);
        number += cores;
      }
      text.erase(0, begin);
    }
    close(counter.pipe);
    if (counter.process > 0) waitpid(counter.process, nullptr, 0);
    if (number < limit) lost(number);
  }
  return total;
}

Value ManyCores::sum(const Value& one, const Value& other) {
  if (one.is_null()) return other;
  if (one.is_int()) return one.as_int() + other.as_int();
  Value both = one;
  for (const auto& [name, value] : other.members()) both.set(name, sum(one[name], value));
  return both;
}
