#include "services/diagnostics/content_faults.h"

#include "core/text_format.h"

Value content_faults(const Value& loaded) {
  Value lines = Value::array();
  if (loaded.flag("ok")) return lines;
  for (const Value& error : loaded["errors"]) {
    lines.push(TextFormat::concat(
        {"CONTENT · ", error.text_or("code", "unknown"), " · ", error.text_or("path", "$")}));
  }
  if (lines.empty()) lines.push("CONTENT · manifest failed to load");
  return lines;
}
