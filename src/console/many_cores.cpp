#include "console/many_cores.h"

#include <poll.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

#include "core/json.h"

namespace {

// A process that counts, and sends each number with what it came to through a pipe.
struct Counter {
  pid_t process;
  int pipe;
  std::string text = "";
};

// The number that is to be counted next. All processes share it, so that whoever is done with his
// takes another one.
std::atomic<int64_t>* share_next() {
  void* const shared = mmap(nullptr, sizeof(std::atomic<int64_t>), PROT_READ | PROT_WRITE,
                            MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  return shared == MAP_FAILED ? nullptr : new (shared) std::atomic<int64_t>(0);
}

bool send(int pipe, const std::string& text) {
  size_t sent = 0;
  while (sent < text.size()) {
    const ssize_t count = write(pipe, text.data() + sent, text.size() - sent);
    if (count <= 0) return false;
    sent += static_cast<size_t>(count);
  }
  return true;
}

Counter start_counter(std::atomic<int64_t>& next, int64_t limit, const ManyCores::Count& count) {
  int ends[2];
  if (pipe(ends) != 0) return {-1, -1};
  const pid_t process = fork();
  if (process != 0) {
    close(ends[1]);
    return {process, ends[0]};
  }
  close(ends[0]);
  for (int64_t number; (number = next++) < limit;) {
    if (!send(ends[1], Json::write(Value::array({number, count(number)})) + "\n")) _exit(1);
  }
  _exit(0);
}

// Takes in what a process has sent. False when nothing more will come.
bool receive(Counter& counter, std::vector<Value>& counted) {
  char part[1 << 16];
  const ssize_t size = read(counter.pipe, part, sizeof part);
  if (size <= 0) return false;
  counter.text.append(part, static_cast<size_t>(size));
  size_t begin = 0;
  for (size_t end; (end = counter.text.find('\n', begin)) != std::string::npos; begin = end + 1) {
    const Value line = Json::parse(counter.text.substr(begin, end - begin)).value;
    counted[static_cast<size_t>(line[0].as_int())] = line[1];
  }
  counter.text.erase(0, begin);
  return true;
}

// Listens to all of them at once, since one whose pipe is full would stand still.
void receive_all(std::vector<Counter>& counters, std::vector<Value>& counted) {
  std::vector<pollfd> pipes;
  for (const Counter& counter : counters) pipes.push_back({counter.pipe, POLLIN, 0});
  const auto is_open = [](const pollfd& pipe) { return pipe.fd >= 0; };
  while (std::ranges::any_of(pipes, is_open)) {
    if (poll(pipes.data(), pipes.size(), -1) < 0) continue;
    for (size_t i = 0; i < pipes.size(); ++i) {
      if (pipes[i].revents == 0 || receive(counters[i], counted)) continue;
      close(pipes[i].fd);
      pipes[i].fd = -1;
    }
  }
}

}  // namespace

Value ManyCores::count(int64_t limit, const Count& count, const Lost& lost) {
  std::vector<Value> counted(static_cast<size_t>(limit));
  const int64_t cores = std::max(1u, std::thread::hardware_concurrency());
  if (std::atomic<int64_t>* const next = share_next()) {
    std::vector<Counter> counters;
    for (int64_t i = 0; i < cores; ++i) counters.push_back(start_counter(*next, limit, count));
    receive_all(counters, counted);
    for (const Counter& counter : counters) {
      if (counter.process > 0) waitpid(counter.process, nullptr, 0);
    }
    munmap(next, sizeof *next);
  }
  // Tables show what was counted first above, so the order stays whoever has counted what.
  Value total;
  for (int64_t first = 0; first < cores; ++first) {
    for (int64_t number = first; number < limit; number += cores) {
      const Value& one = counted[static_cast<size_t>(number)];
      if (one.is_null()) lost(number);
      total = sum(total, one);
    }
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
