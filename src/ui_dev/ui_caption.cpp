#include "ui_dev/ui_caption.h"

#include "engine/control/text_control.h"

std::string UiCaption::of(const Node& button) {
  const auto* const written = dynamic_cast<const TextControl*>(&button);
  if (written && !written->text().empty()) return written->text();
  for (const auto& child : button.children()) {
    const std::string text = of(*child);
    if (!text.empty()) return text;
  }
  return "";
}
