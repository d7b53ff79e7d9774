#pragma once

#include "console/console.h"
#include "services/content/content_db.h"

// The content that every call works with: the game's own, unless the program has loaded another.
template <>
struct KeptObject<ContentDB> {
  static ContentDB& get() {
    static ContentDB content;
    return content;
  }
};
