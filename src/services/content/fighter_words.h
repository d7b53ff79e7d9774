#pragma once

#include "services/content/word_list.h"

// What a fighter's attributes are called, and the rows and columns of a formation. These stay as
// they are; the words that authors add to stand in the `ContentVocabulary`.
struct FighterWords {
  static constexpr WordList ATTRIBUTE_TAGS = {"might", "dexterity", "constitution", "willpower"};
  static constexpr WordList POSITION_ROWS = {"front", "middle", "back"};
  static constexpr WordList POSITION_COLUMNS = {"left", "center", "right"};
};
