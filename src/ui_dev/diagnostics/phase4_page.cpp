// The page of the fourth phase's screen: the map, the state of the world, and what can be done.

#include <utility>

#include "core/is.h"
#include "core/text_format.h"
#include "engine/control/grid.h"
#include "engine/control/scroll_area.h"
#include "services/documents/chapter1_state.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/diagnostics/phase4_diagnostics.h"

using Dark = DiagnosticLook;

namespace {

// The size of a text where add_text() isn't told another; kTitle is for headings.
constexpr int kLine = 32;
constexpr int kTitle = 40;

// Keys of texts. Some are filled with values in a fixed order, kDay with one and kWhere with
// three, so a change in the values passed has to be matched in the text.
constexpr char kName[] = "text_code_ui_phase4_page_5215775d8f4a";
constexpr char kAbout[] = "text_code_ui_phase4_page_46ce8642f723";
constexpr char kDay[] = "text_code_ui_phase4_page_bd62a4c98de6";
constexpr char kDayCard[] = "text_code_ui_phase4_page_4cfbc3082a99";
constexpr char kTimeCard[] = "text_code_ui_phase4_page_8b6ff498515b";
constexpr char kGoldCard[] = "text_code_ui_phase4_page_d9217a23b69e";
constexpr char kSaveCard[] = "text_code_ui_phase4_page_addaaa91effc";

constexpr char kMap[] = "text_code_ui_phase4_page_41ab2e0ecbec";
constexpr char kHowToMove[] = "text_code_ui_phase4_page_b29659ec7f35";
constexpr char kRoad[] = "text_code_ui_phase4_page_b94a86ebff5e";
constexpr char kHere[] = "text_code_ui_phase4_page_b826d566acc5";
constexpr char kCost[] = "text_code_ui_phase4_page_9d9f2295c5aa";
constexpr char kTooLate[] = "text_code_ui_phase4_page_223a37be17da";
constexpr char kFar[] = "text_code_ui_phase4_page_c28bad7df4d0";
constexpr char kWhere[] = "text_code_ui_phase4_page_412ff0c5bfad";
constexpr char kWaits[] = "text_code_ui_phase4_page_127def11d798";
constexpr char kNothing[] = "text_code_ui_phase4_page_484d55613910";

// From kHearn to kStreams these are filled by add_state(), each with its own number of values.
constexpr char kState[] = "text_code_ui_phase4_page_f509ff296bec";
constexpr char kHearn[] = "text_code_ui_phase4_page_fd772d1313b5";
constexpr char kAilin[] = "text_code_ui_phase4_page_f5f1b269642b";
constexpr char kGrayWolf[] = "text_code_ui_phase4_page_83cff483eaf5";
constexpr char kMagic[] = "text_code_ui_phase4_page_7a87cbfb6c5f";
constexpr char kBones[] = "text_code_ui_phase4_page_76b7d0de3a1c";
constexpr char kParty[] = "text_code_ui_phase4_page_84a25b87d0c3";
constexpr char kEvening[] = "text_code_ui_phase4_page_c3e72560d12e";
constexpr char kStreams[] = "text_code_ui_phase4_page_53810a71a4b3";
constexpr char kNoStreams[] = "text_code_ui_phase4_page_2b4b20918a13";

constexpr char kControls[] = "text_code_ui_phase4_page_ed31fbb483ee";
constexpr char kRefresh[] = "text_code_ui_phase4_page_aee887434131";
constexpr char kNextDay[] = "text_code_ui_phase4_page_725768a30498";
constexpr char kRobbery[] = "text_code_ui_phase4_page_5750558894a0";
constexpr char kSeventhDay[] = "text_code_ui_phase4_page_6f357b2b5212";
constexpr char kLetters[] = "text_code_ui_phase4_page_07312b33f392";
constexpr char kFightPursuer[] = "text_code_ui_phase4_page_8d158f300500";
constexpr char kSettlePursuer[] = "text_code_ui_phase4_page_1f5b5161657e";
constexpr char kGrow[] = "text_code_ui_phase4_page_e27565f673ad";
constexpr char kReset[] = "text_code_ui_phase4_page_cc92cb4b8980";
constexpr char kStatus[] = "text_code_ui_phase4_page_8e7752dc078a";
constexpr char kFooter[] = "text_code_ui_phase4_page_6d776ccf7866";
constexpr char kBroken[] = "text_code_ui_phase4_page_3f6c407778bd";

// In the coordinates of the map's canvas, which the centres below share.
constexpr Vec2 kMapSize{912, 470};
constexpr Vec2 kPlaceSize{224, 86};
// These are centres, not corners. A button of 224 by 86 around {160, 100} reaches from 48 to 272
// across and from 57 to 143 down. To stay within the canvas, a centre needs 112 to the left and
// right and 43 above and below.
constexpr std::pair<std::string_view, Vec2> kPlaces[] = {{"map_ch1_refugee_settlement", {160, 100}},
                                                         {"map_ch1_adventurer_guild", {752, 100}},
                                                         {"map_ch1_temporary_base", {456, 245}},
                                                         {"map_ch1_wilderness_depths", {456, 390}}};

// Where a place stands on the map; one of another chapter stands in the corner.
Vec2 centre_of(const std::string& map_id) {
  // The ids are compared by their letters, as one side is a string_view. The list is short enough
  // to be searched from the front.
  for (const auto& [id, centre] : kPlaces) {
    if (id == map_id) return centre;
  }
  return {};
}

// A road between two places.
class Road : public Chained<Road> {
 public:
  // Covers the whole canvas, so that its own coordinates are those of the map and both ends can be
  // drawn as they were given.
  Road(Vec2 from, Vec2 to) : from_(from), to_(to) { cover(); }

 protected:
  void draw(Canvas& canvas) override { canvas.line(from_, to_, Dark::BORDER, 6); }

 private:
  Vec2 from_;
  Vec2 to_;
};

// Takes keys and finished texts alike, since both go through resolve(). The label is returned so
// that the caller can go on setting it up.
Label& add_text(Control& parent, const std::string& text, const Color& color, int size = kLine) {
  return parent.add(Dark::text(PlayerText::resolve(text), size, color));
}

// is_fine colours the value and not the heading. Cards that know no bad state leave it out. Four
// cards of at least 214 with three gaps of 12 need 892, a little less than the map's 912.
void add_card(Control& row, const char* heading, const std::string& value, bool is_fine = true) {
  auto& lines = row.add<Panel>(Dark::card(Dark::CARD, 11, Sides::all(12)))
                    .set_min_size({214, 98})
                    .grow_width()
                    .add<Column>(4);
  add_text(lines, heading, Dark::GOLD);
  add_text(lines, value, Dark::verdict(is_fine));
}

// A raw value as text, or what stands for one that isn't there.
std::string raw(const Value& value, const char* otherwise) {
  // A false is a value that is there, so it is shown as "false" and not replaced. The replacement
  // is used only where the value's text is empty.
  if (value.is_bool()) return value.as_bool() ? "true" : "false";
  const std::string text = value.to_text();
  return text.empty() ? otherwise : text;
}

// How often each random stream was drawn from.
std::string draws(const Value& streams) {
  // Makes one part for each stream, such as "a:3" for one named "a" that was drawn from three
  // times.
  Value parts = Value::array();
  for (const Value& stream : streams) {
    parts.push(stream.text_or("stream_name", "unknown") + ":" + stream["raw_draw_count"].to_text());
  }
  // Sorted, so that the line stays the same for the same counts, whatever order the streams are
  // stored in.
  parts.sort([](const Value& a, const Value& b) { return a.as_text() < b.as_text(); });
  return parts.empty() ? kNoStreams : TextFormat::joined(parts, "，");
}

}  // namespace

// Needs a snapshot_ that was read successfully, as the parts below take their values from it.
void Phase4Diagnostics::show_page() {
  // Everything is built anew, so the ids and flags held by the buttons belong to the snapshot that
  // is shown. References to the old labels or buttons must not be kept beyond this.
  page_->clear();
  add_text(*page_, "DEVELOPMENT DIAGNOSTICS", Dark::GOLD);
  add_text(*page_, kName, Dark::PASS, kTitle);
  add_text(*page_, kAbout, Dark::MUTED);
  page_->add<Panel>(Style::flat(Dark::BORDER)).set_min_height(3);
  add_overview(*page_);
  add_map(*page_);
  add_state(*page_);
  add_controls(*page_);
  add_text(*page_, filled_text(kStatus, {status_}), Dark::GOLD).set_name("Status");
  add_text(*page_, kFooter, Dark::GOLD).set_text_align(Align::kCenter, Align::kStart);
  // The popup is drawn from the same snapshot, so it can't show an event that the page behind it
  // no longer has.
  draw_popup();
}

// Clears the popups too, or an old one would go on covering the message. No button is left
// afterwards, so this screen offers no way on from here.
void Phase4Diagnostics::show_error() {
  popups_->clear();
  page_->clear();
  add_text(*page_, kBroken, Dark::FAIL, 60);
  add_text(*page_, status_, Dark::FAIL);
}

void Phase4Diagnostics::add_overview(Column& page) {
  const Value chapter = snapshot_["chapter1"];
  const Value prince = chapter["prince"];
  auto& cards = page.add<Row>(12);
  add_card(cards, kDayCard, filled_text(kDay, {chapter["day"]}));
  // With 2 of 6 left the card reads "2 / 6" in the colour for good; at 0 it takes the other one.
  add_card(cards, kTimeCard,
           TextFormat::fill("%d / %d", {chapter["time_current"], chapter["time_max"]}),
           chapter.integer("time_current") > 0);
  // Gold stands on the first line, the prince's current and highest hit points on the second.
  add_card(
      cards, kGoldCard,
      TextFormat::fill("%d G\n%d/%d", {chapter["gold"], prince["current_hp"], prince["max_hp"]}));
  add_card(cards, kSaveCard, snapshot_["document"]["save_generation"].to_text());
  const std::string result = content_.get_text(chapter["diagnostic"].text("last_player_text_id"));
  // The last operation need not have left a text; then the line is left out altogether.
  if (!result.empty()) add_text(page, result, Dark::PASS);
}

void Phase4Diagnostics::add_map(Column& page) {
  add_text(page, kMap, Dark::GOLD, kTitle);
  add_text(page, kHowToMove, Dark::MUTED);
  // The outer panel centres the canvas, which keeps its fixed size, so the map's coordinates hold
  // however wide the page is.
  auto& canvas = page.add<Panel>(Style::flat(Dark::NOTICE))
                     .set_align(Align::kCenter, Align::kStart)
                     .add<Area>()
                     .set_min_size(kMapSize);
  const Value map = snapshot_["map_graph"];
  // The roads go in before the places. They run from centre to centre, and the buttons added later
  // cover their ends.
  for (const Value& edge : map["edges"]) {
    const Vec2 from = centre_of(edge.text("from"));
    const Vec2 to = centre_of(edge.text("to"));
    canvas.add<Road>(from, to);
    // The cost stands at the middle of the road, moved by half of roughly the label's size. For a
    // road from {160, 100} to {456, 245} the middle is {308, 172.5} and the label starts at {278,
    // 156.5}. Wrapping is off so that it stays on one line.
    add_text(canvas, filled_text(kRoad, {edge["time_cost"]}), Dark::INK, 24)
        .set_wraps(false)
        .set_position((from + to) * 0.5f - Vec2{30, 16});
  }
  for (const Value& place : map["nodes"]) add_place(canvas, place);

  const Value chapter = snapshot_["chapter1"];
  // The same two kinds that page_facts() counts as an arrival. A side quest under way doesn't
  // count as somebody waiting.
  const bool somebody_waits = Is::one_of(chapter["current_event"].text("interaction_type"),
                                         {"arrival_random", "mandatory"});
  // Here the bad colour means that something must be answered first, not that something failed.
  add_text(
      page,
      filled_text(kWhere, {name_of(chapter.text("location_id")), snapshot_["side_quests"].size(),
                           somebody_waits ? kWaits : kNothing}),
      Dark::verdict(!somebody_waits));
}

void Phase4Diagnostics::add_place(Control& canvas, const Value& place) {
  const std::string id = place.text("map_id");
  const bool is_here = place.flag("current");
  const bool is_near = place.flag("adjacent");
  // Changes the words and not the button. A neighbour that is too far for today can still be
  // pressed, and the popup then tells how much time is missing.
  const bool is_late = place.text("disabled_reason") == "insufficient_time";
  // Being here goes before being near, and the cost is told for neighbours only. A place that is
  // neither is just called far.
  const std::string about = is_here ? PlayerText::resolve(kHere)
                            : is_near
                                ? filled_text(kCost, {place["time_cost"], is_late ? kTooLate : ""})
                                : PlayerText::resolve(kFar);
  // The press holds copies of id and is_here, because `place` belongs to a snapshot that may be
  // gone by then. The current place opens its panel by a command; a neighbour is only previewed,
  // and the move itself needs a second press in the popup.
  auto& button = Dark::add_button(
      canvas, PlayerText::resolve(name_of(id)) + "\n" + about,
      [this, id, is_here] {
        if (is_here) {
          send(id, world_.open_location_panel());
        } else {
          start(preview_move(id));
        }
      },
      is_here || is_near);
  // Follows the same ranking as the words above, so that the edge and the text agree.
  const Color& edge = is_here ? Dark::PASS : is_near ? Dark::GOLD : Dark::MUTED;
  // The position is the upper left corner, hence half the size is taken off: the centre {456, 245}
  // gives {344, 202}. The size is set along with the least size, so a long name doesn't decide how
  // large the button is.
  button.set_font_size(20)
      .set_line_spacing(0)
      .set_style(Part::kNormal, Dark::card(Dark::CARD, 11, Sides::all(4), 3, edge))
      .set_min_size(kPlaceSize)
      .set_position(centre_of(id) - kPlaceSize * 0.5f)
      .set_size(kPlaceSize);
}

void Phase4Diagnostics::add_state(Column& page) {
  add_text(page, kState, Dark::GOLD, kTitle);
  const Value chapter = snapshot_["chapter1"];
  const Value series = chapter["series"];
  const Value hearn = series["hearn"];
  const Value ailin = series["ailin"];
  const Value wolves = series["gray_wolf"];
  const Value magic = series["magic_disaster"];
  const Value dungeons = chapter["dungeons"];
  const Value party = chapter["party"];
  // The random streams lie in the run's document and not in the chapter like the rest.
  const Value streams = snapshot_["document"]["rng_streams"]["streams"];
  // Each text stands beside its values, in the order in which it is filled. The second argument of
  // raw() is what a run shows that hasn't got the member yet, so it should be the state such a run
  // is really in.
  const std::pair<const char*, std::vector<Value>> lines[] = {
      {kHearn,
       {raw(hearn["state"], "0"), raw(hearn["battle_wins"], "0"),
        raw(hearn["scheduled_hook"], "false")}},
      {kAilin,
       {raw(ailin["state"], "0"), raw(ailin["d1_day"], "0"),
        raw(ailin["scheduled_hook"], "false")}},
      {kGrayWolf, {raw(wolves["status"], "missed"), raw(wolves["ruins_state"], "none")}},
      {kMagic, {raw(magic["status"], "inactive"), raw(magic["scheduled_hook"], "false")}},
      {kBones,
       {raw(dungeons["bone_unlocked"], "false"), raw(dungeons["bone_unlock_guaranteed"], "false")}},
      {kParty,
       {raw(party["active_partner_id"], kNothing), raw(party["hireling"]["unit_id"], kNothing)}},
      {kEvening,
       {raw(chapter["pending_day_end"], "false"), raw(chapter["day7_pursuer_state"], "inactive")}},
      {kStreams, {draws(streams)}}};
  for (const auto& [text, values] : lines) add_text(page, filled_text(text, values), Dark::MUTED);
}

void Phase4Diagnostics::add_controls(Column& page) {
  add_text(page, kControls, Dark::GOLD, kTitle);
  auto& grid = page.add<Grid>(2, Vec2{14, 14});
  // Holds the grid by reference, which is fine as it is called only while this method runs. The
  // presses live longer and therefore capture `this` or copies.
  const auto add = [&](const char* caption, std::function<void()> press, bool enabled = true) {
    Dark::add_button(grid, PlayerText::resolve(caption), std::move(press), enabled);
  };
  const Value chapter = snapshot_["chapter1"];
  const std::string pursuer = chapter.text("day7_pursuer_state");
  // Starts directly instead of through send(), so it isn't dropped while a command runs and
  // doesn't set a status of its own when it succeeds.
  add(kRefresh, [this] { start(refresh()); });
  // The day can't be ended while the chapter names a reason against it; an empty reason enables
  // the button.
  add(
      kNextDay, [this] { send(kNextDay, world_.next_day()); },
      Chapter1State::blocking_reason(chapter).empty());
  // Puts the world into a given situation by a command, so the outcome is saved and shown like
  // that of a normal press.
  add(kRobbery, [this] {
    send(kRobbery, world_.setup_diagnostic_event("event_ch1_settlement_night_robbery", 2,
                                                 "map_ch1_refugee_settlement"));
  });
  add(kSeventhDay, [this] { send(kSeventhDay, world_.setup_diagnostic_day7()); });
  // Nothing in the run changes, so the popups alone are drawn again. The letters rank last there
  // and stay hidden while something else is open.
  add(kLetters, [this] {
    shows_letters_ = true;
    draw_popup();
  });
  // The two buttons for the pursuer are absent, not disabled, outside their moment. "preparation"
  // offers the fight, "battle" offers the settling, and other states offer neither.
  if (pursuer == "preparation") {
    add(kFightPursuer, [this] { send(kFightPursuer, world_.start_day7_pursuer()); });
  }
  // The chapter stays in "battle" after the fight is over, so the battle's own status has to be
  // asked as well.
  if (pursuer == "battle" &&
      snapshot_["document"]["battle_in_progress"].text("status") == "resolved") {
    add(kSettlePursuer, [this] { send(kSettlePursuer, world_.complete_day7_pursuer()); });
  }
  // One button for each candidate. Without a pending choice the list is empty and nothing is
  // added.
  for (const Value& id : chapter["world_level_up"]["blocking_choice"]["candidate_ids"]) {
    const std::string caption = filled_text(kGrow, {name_of(id.as_text())});
    // The caption is already filled, so it skips the helper, which would resolve a key. It is
    // copied together with the id, as both loop variables are gone when the button is pressed, and
    // it also serves as the label in the status.
    Dark::add_button(grid, caption, [this, caption, id] {
      send(caption, world_.choose_world_level_up(id.as_text()));
    });
  }
  // Goes through reset() and not straight to reset_run(), so that a waiting move and the letters
  // go away too.
  add(kReset, [this] { reset(); });
}

std::string Phase4Diagnostics::name_of(const std::string& id) const {
  // Two steps: the definition gives the key of the name, and the content gives its text. Where
  // this ends in nothing the id comes back, so a caller gets something to show even for content
  // without a name.
  const std::string name = content_.get_text(content_.get_definition(id).text("text_id"));
  return name.empty() ? id : name;
}
