#pragma once

#include <array>
#include <utility>

#include "core/value.h"

// Remembers what was found out about the last few documents. They are recognised by their identity,
// which costs nothing; a changed document is another one.
template <class Answer, size_t kSize = 4>
class Memo {
 public:
  // The answer for a document, worked out by `find_out` when it is not remembered.
  template <class Function>
  Answer of(const Value& document, const Function& find_out) {
    for (const auto& [known, answer] : known_) {
      if (!document.is_null() && known.same(document)) return answer;
    }
    Answer answer = find_out();
    remember(document, answer);
    return answer;
  }
  void remember(const Value& document, Answer answer) {
    known_[next_++ % kSize] = {document, std::move(answer)};
  }

 private:
  std::array<std::pair<Value, Answer>, kSize> known_;
  size_t next_ = 0;
};
