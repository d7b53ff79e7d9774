#pragma once

#include <utility>

#include "core/host.h"
#include "core/memory_files.h"
#include "core/testing/fake_http.h"
#include "core/testing/fake_page.h"
#include "core/testing/fixed_random.h"
#include "core/testing/set_clock.h"

// An outside world of a test's own, in place of the machine for as long as it lives:
//   TestHost world;
//   world.clock.date = 0;
//   host().tags = {"web"};
class TestHost {
 public:
  TestHost()
      : before_(std::exchange(::host(),
                              {&resources, &files, &clock, &random, &page, &http, {}, {}, {}})) {}
  TestHost(const TestHost&) = delete;
  ~TestHost() { ::host() = std::move(before_); }

  MemoryFiles resources;
  MemoryFiles files;
  SetClock clock;
  FixedRandom random;
  FakePage page;
  FakeHttp http;

 private:
  Host before_;
};
