/*
 * Builds a single static screen out of cards in one go, without waiting for anything. The
 * persistence card is the only one whose outcome can be a failure: it runs the storage probe while
 * the screen is being built and shows either the count of starts or the step and error code. Rows
 * land in the column in the order in which they are added.
 */
#include "ui_dev/diagnostics/phase0_diagnostics.h"

#include "core/host.h"
#include "core/text_format.h"
#include "engine/control/centered.h"
#include "engine/control/panel.h"
#include "services/diagnostics/phase0_storage_probe.h"
#include "ui_dev/diagnostics/diagnostic_look.h"
#include "ui_dev/ui_motion.h"

namespace {

using Dark = DiagnosticLook;

// Adds a card with a heading and what it is about.
void add_status(Column& rows, const char* key, const std::string& value,
                const Color& color = Dark::INK) {
  auto& card = rows.add<Panel>(Dark::card(Dark::CARD, 18, {30, 20, 30, 20})).set_min_height(126);
  auto& lines = card.add<Column>(7).set_align(Align::kFill, Align::kCenter);
  lines.add(Dark::text(key, 22, Dark::GOLD));
  lines.add(Dark::text(value, 30, color));
}

void add_persistence(Column& rows) {
  // The probe is run once and both outcomes are read from that one result. A failure becomes a red
  // card and doesn't stop the rest of the screen.
  const Value probe = Phase0StorageProbe::run();
  if (probe.flag("ok")) {
    add_status(rows, "PERSISTENCE",
               "PASS \n user folder read + write\n boot " + probe["boot_count"].to_text(),
               Dark::PASS);
  } else {
    add_status(rows, "PERSISTENCE",
               "FAIL \n step " + probe.text("step") + "\n error " + probe["error_code"].to_text(),
               Dark::FAIL);
  }
}

}  // namespace

// Tells which build this is and whether it can keep something.
void Phase0Diagnostics::ready() {
  // What is added later lies on top, so the order is ground, glow, then the panel with the texts.
  add<Panel>(Style::flat(Dark::GROUND)).cover();
  Style glow = Style::flat({0.17f, 0.29f, 0.39f, 0.18f});
  // The shadow takes the colour of the fill, so the glow fades out at its edges.
  glow.shadow = glow.fill;
  glow.shadow_size = 120;
  add<Centered>().cover().add<Panel>(glow).set_min_size({660, 1520});
  auto& column = add<Centered>()
                     .cover()
                     .add<Panel>(Dark::card(Dark::PANEL, 32, {68, 76, 68, 70}, 4))
                     .set_min_size({896, 1500})
                     .add<Column>(30);
  column.add(Dark::text("DEVELOPMENT DIAGNOSTICS", 27, Dark::GOLD));
  column.add(Dark::text("PHASE 0", 76, Dark::INK)).set_outline(Color::hex(0x0b1118), 10);
  column.add(Dark::text("EXPORTABLE PROJECT SHELL", 30, Dark::MUTED));
  column.add<Panel>(Style::flat(Dark::BORDER)).set_min_height(3);
  auto& rows = column.add<Column>(18);
  add_status(rows, "GAME VERSION", "0.0.1-phase0");
  add_status(rows, "BUILD TYPE", has_tag("debug") ? "DEBUG" : "RELEASE");
  add_status(rows, "PLATFORM", TextFormat::uppercase(Phase0StorageProbe::platform()));
  add_persistence(rows);
  // Takes up the spare height, so that the notice sits at the bottom.
  column.add<Column>().grow_height();
  column.add<Panel>(Dark::card(Dark::NOTICE, 18, {28, 25, 28, 25}, 2))
      .add(Dark::text("DIAGNOSTIC BUILD\nNO GAMEPLAY SYSTEMS LOADED", 24, Dark::MUTED))
      .set_text_align(Align::kCenter, Align::kStart);
  // Comes last, when every card is in place.
  UiMotion::finish_boot(*this);
}
