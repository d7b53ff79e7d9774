#pragma once

#include <memory>
#include <string>

#include "engine/control/box.h"
#include "engine/control/panel.h"
#include "engine/control/scroll_area.h"

// Every control, style and drawing operation on a few pages: what a new screen is copied from.
class Gallery : public Chained<Gallery, Panel> {
 public:
  Gallery();

  // Adds a page behind the others, for galleries that open later.
  static void add_page(const char* name, std::unique_ptr<Control> (*make)());

  // Shows a page, counted from 0.
  void open(int page);
  static int page_count();
  // The open page, or nothing if somebody took it away.
  Node* page() const;

 private:
  Row* tabs_;
  ScrollArea* body_;
};

// The pages, each made anew when it is opened.
std::unique_ptr<Control> texts_page();
std::unique_ptr<Control> inputs_page();
std::unique_ptr<Control> layouts_page();
std::unique_ptr<Control> styles_page();
std::unique_ptr<Control> drawings_page();
std::unique_ptr<Control> motion_page();
std::unique_ptr<Control> many_controls_page();

namespace paper {

constexpr Color kPaper = Color::hex(0xeee5d4);
constexpr Color kCard = Color::hex(0xe4d8c1);
constexpr Color kInk = Color::hex(0x382e27);
constexpr Color kFaded = Color::hex(0x6e6150);
constexpr Color kAccent = Color::hex(0x8e5244);
constexpr Color kLine = Color::hex(0xac9073);
constexpr Color kGreen = Color::hex(0x52654b);
constexpr Color kBlue = Color::hex(0x536d72);

// A card with a shadow.
Style card(float padding = 20);
// A column on a card, under a small heading.
Column& section(Control& parent, std::string heading);

}  // namespace paper
