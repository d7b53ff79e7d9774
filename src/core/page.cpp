#include "core/page.h"

#include <cstdio>

// Gives a parameter of the page's address.
std::string Page::query_parameter(const std::string& name) {
  return evaluate("new URLSearchParams(window.location.search).get(" + quoted(name) + ")");
}

// Sets a data attribute of the document, where automation reads the game's state. The key is in
// camel case.
void Page::set_data_attribute(const std::string& key, const std::string& value) {
  set_data_attributes(Object{{key, value}});
}

// Sets several at once, so that nobody sees some of them without the others.
void Page::set_data_attributes(const Value& values) {
  std::string script;
  for (const auto& [key, value] : values.members()) {
    if (!script.empty()) script += ";";
    script += "document.documentElement.dataset[" + quoted(key) + "]=" + quoted(value.to_text());
  }
  evaluate(script);
}

// Sets what the browser shows as the page's title.
void Page::set_title(const std::string& title) {
  evaluate("document.title=" + quoted(title));
}

// Loads the page anew, and the game with it.
void Page::reload() {
  evaluate("window.location.reload()");
}

// Reads from the page's local storage.
std::string Page::stored(const std::string& key) {
  return evaluate("window.localStorage.getItem(" + quoted(key) + ")");
}

// Writes to the page's local storage, which the browser may refuse.
bool Page::store(const std::string& key, const std::string& text) {
  return evaluate("window.localStorage.setItem(" + quoted(key) + "," + quoted(text) + "),true") ==
         "true";
}

// Has the browser save a text as a file, as after a click on a download. The type is a MIME type.
void Page::offer_file(const std::string& name, const std::string& text, const std::string& type) {
  evaluate("{const link=document.createElement('a');link.download=" + quoted(name) +
           ";link.href=URL.createObjectURL(new Blob([" + quoted(text) + "],{type:" + quoted(type) +
           "}));link.click();setTimeout(()=>URL.revokeObjectURL(link.href),60000)}");
}

// Tells whether the player's machine is set to show as few animations as possible.
bool Page::wants_less_motion() {
  return evaluate("window.matchMedia('(prefers-reduced-motion: reduce)').matches") == "true";
}

// Writes a text as a script's string literal, so that no text can become script.
std::string Page::quoted(const std::string& text) {
  std::string result = "\"";
  for (const char letter : text) {
    if (letter == '"' || letter == '\\') {
      result += {'\\', letter};
    } else if (static_cast<unsigned char>(letter) < 0x20) {
      char escaped[8];
      std::snprintf(escaped, sizeof escaped, "\\u%04x", static_cast<unsigned>(letter));
      result += escaped;
    } else {
      result += letter;
    }
  }
  return result + "\"";
}
