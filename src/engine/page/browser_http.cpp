#include "engine/page/browser_http.h"

#include <emscripten.h>

#include "core/wait.h"

// clang-format off

// Begins a request and gives its number. Its error is one of HttpError. `cache` says what the browser's own copy of
// the answer is good for.
EM_JS(int, http_begin, (const char* url, double most_bytes, const char* cache), {
  const requests = Module.httpRequests = Module.httpRequests || [];
  const request = {status: -1, error: 1, body: [], size: 0, aborter: new AbortController()};
  (async() => {
    const response = await fetch(UTF8ToString(url), {signal: request.aborter.signal, cache: UTF8ToString(cache)});
    request.error = 2;
    const reader = response.body && response.body.getReader();
    for (let part; reader && !(part = await reader.read()).done;) {
      request.size += part.value.length;
      if (request.size > most_bytes) {
        request.error = 3;
        throw new Error("too large");
      }
      request.body.push(part.value);
    }
    request.error = 0;
    request.status = response.status;
  })().catch(() => {
    request.aborter.abort();
    request.size = 0;
    request.status = 0;
  });
  return requests.push(request) - 1;
});

// Gives the answer's status, or -1 while it is on its way.
EM_JS(int, http_status, (int number), { return Module.httpRequests[number].status; });

EM_JS(int, http_error, (int number), { return Module.httpRequests[number].error; });

EM_JS(size_t, http_size, (int number), { return Module.httpRequests[number].size; });

EM_JS(void, http_copy_body, (int number, char* target), {
  for (const part of Module.httpRequests[number].body) {
    HEAPU8.set(part, target);
    target += part.length;
  }
});

// Ends a request, whether it was answered or not.
EM_JS(void, http_end, (int number), {
  Module.httpRequests[number].aborter.abort();
  delete Module.httpRequests[number];
});

// clang-format on

namespace {

// A request on its way, which ends when this goes.
struct Request {
  explicit Request(int number) : number(number) {}
  Request(const Request&) = delete;
  ~Request() { http_end(number); }

  int number;
};

Task<HttpAnswer> answer_of(std::string url, size_t most_bytes, const char* cache) {
  const Request request(http_begin(url.c_str(), static_cast<double>(most_bytes), cache));
  while (http_status(request.number) < 0) co_await next_frame();
  HttpAnswer answer{http_status(request.number), std::string(http_size(request.number), '\0'),
                    static_cast<HttpError>(http_error(request.number))};
  if (answer.status != 0) http_copy_body(request.number, answer.body.data());
  co_return answer;
}

}  // namespace

Task<HttpAnswer> BrowserHttp::get(std::string url, size_t most_bytes) {
  return answer_of(std::move(url), most_bytes, "default");
}

Task<HttpAnswer> BrowserHttp::get_anew(std::string url, size_t most_bytes) {
  return answer_of(std::move(url), most_bytes, "reload");
}
