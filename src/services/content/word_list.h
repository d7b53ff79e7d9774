#pragma once

#include <algorithm>
#include <array>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

// A few words in an order of their own, as a constant.
class WordList {
 public:
  constexpr WordList(std::initializer_list<std::string_view> words) : size_(words.size()) {
    std::copy(words.begin(), words.end(), words_.begin());
  }

  constexpr const std::string_view* begin() const { return words_.data(); }
  constexpr const std::string_view* end() const { return words_.data() + size_; }
  constexpr size_t size() const { return size_; }
  constexpr bool contains(std::string_view word) const {
    return std::find(begin(), end(), word) != end();
  }

 private:
  std::array<std::string_view, 48> words_{};  // room for the longest list; more do not compile
  size_t size_;
};

// What a function takes for a few words: any list of them, or words written out in the call.
class Words {
 public:
  Words(const WordList& words) : words_(words.begin(), words.size()) {}
  Words(std::initializer_list<std::string_view> words) : words_(words.begin(), words.size()) {}
  Words(const std::vector<std::string_view>& words) : words_(words) {}

  const std::string_view* begin() const { return words_.data(); }
  const std::string_view* end() const { return words_.data() + words_.size(); }
  bool contains(std::string_view word) const { return std::find(begin(), end(), word) != end(); }

 private:
  std::span<const std::string_view> words_;
};

// Such a list with a name.
struct NamedWords {
  std::string_view name;
  WordList words;
};
