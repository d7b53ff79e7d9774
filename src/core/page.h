#pragma once

#include <string>

#include "core/value.h"

// The web page that the game runs in. Where there is none, every answer is empty.
class Page {
 public:
  virtual ~Page() = default;

  // Evaluates script text in the page's global scope. Gives the answer as text: "" for null,
  // undefined and exceptions.
  virtual std::string evaluate(const std::string& script) = 0;

  std::string query_parameter(const std::string& name);
  void set_data_attribute(const std::string& key, const std::string& value);
  void set_data_attributes(const Value& values);
  void set_title(const std::string& title);
  void reload();
  std::string stored(const std::string& key);
  bool store(const std::string& key, const std::string& text);
  void offer_file(const std::string& name, const std::string& text, const std::string& type);
  bool wants_less_motion();

  static std::string quoted(const std::string& text);
};
