#include "engine/page/browser_page.h"

#include <emscripten.h>

// clang-format off

// Evaluates a script, keeps its answer as text and gives the length of that.
EM_JS(size_t, page_evaluate, (const char* script), {
  let answer = null;
  try {
    answer = (0, eval)(UTF8ToString(script));
  } catch (error) {
  }
  Module.pageAnswer = answer == null ? "" : String(answer);
  return lengthBytesUTF8(Module.pageAnswer);
});

EM_JS(void, page_copy_answer, (char* target, size_t size), {
  stringToUTF8(Module.pageAnswer, target, size);
});

// clang-format on

std::string BrowserPage::evaluate(const std::string& script) {
  std::string answer(page_evaluate(script.c_str()), '\0');
  page_copy_answer(answer.data(), answer.size() + 1);
  return answer;
}
