#include "console/many_cores.h"

#include <poll.h>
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
  int64_t next;  // the number that it is at
  std::string text = "";
  Value total = {};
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
  if (pipe(ends) != 0) return {-1, -1, first};
  const pid_t process = fork();
  if (process != 0) {
    close(ends[1]);
    return {process, ends[0], first};
  }
  close(ends[0]);
  for (int64_t number = first; number < limit; number += step) {
    if (!send(ends[1], Json::write(count(number)) + "\n")) _exit(1);
  }
  _exit(0);
}

// Takes in what a process has sent. False when nothing more will come.
bool receive(Counter& counter, int64_t step) {
  char part[1 << 16];
  const ssize_t size = read(counter.pipe, part, sizeof part);
  if (size <= 0) return false;
  counter.text.append(part, static_cast<size_t>(size));
  size_t begin = 0;
  for (size_t end; (end = counter.text.find('\n', begin)) != std::string::npos; begin = end + 1) {
    const std::string line = counter.text.substr(begin, end - begin);
    counter.total = ManyCores::sum(counter.total, Json::parse(line).value);
    counter.next += step;
  }
  counter.text.erase(0, begin);
  return true;
}

// Listens to all of them at once, since one whose pipe is full would stand still.
void receive_all(std::vector<Counter>& counters) {
  std::vector<pollfd> pipes;
  for (const Counter& counter : counters) pipes.push_back({counter.pipe, POLLIN, 0});
  const auto is_open = [](const pollfd& pipe) { return pipe.fd >= 0; };
  while (std::ranges::any_of(pipes, is_open)) {
    if (poll(pipes.data(), pipes.size(), -1) < 0) continue;
    for (size_t i = 0; i < pipes.size(); ++i) {
      if (pipes[i].revents == 0 || receive(counters[i], std::ssize(counters))) continue;
      close(pipes[i].fd);
      pipes[i].fd = -1;
    }
  }
}

}  // namespace

Value ManyCores::count(int64_t limit, const Count& count, const Lost& lost) {
  const int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  std::vector<Counter> counters;
  for (int64_t i = 0; i < cores; ++i) counters.push_back(start_counter(i, limit, cores, count));
  receive_all(counters);
  Value total;
  for (const Counter& counter : counters) {
    if (counter.process > 0) waitpid(counter.process, nullptr, 0);
    if (counter.next < limit) lost(counter.next);
    total = sum(total, counter.total);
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
