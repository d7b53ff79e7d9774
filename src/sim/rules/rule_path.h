#pragma once

#include <string>
#include <string_view>

// A place inside a rule, written out only when a fault is found there.
class RulePath {
 public:
  RulePath(std::string_view root) : name_(root) {}
  RulePath(const RulePath& parent, std::string_view member) : parent_(&parent), name_(member) {}
  RulePath(const RulePath& parent, size_t index) : parent_(&parent), index_(index) {}

  // As in "condition.conditions[2].left".
  std::string text() const {
    if (!parent_) return std::string(name_);
    if (name_.data()) return parent_->text() + "." + std::string(name_);
    return parent_->text() + "[" + std::to_string(index_) + "]";
  }

 private:
  const RulePath* parent_ = nullptr;
  std::string_view name_;
  size_t index_ = 0;
};
