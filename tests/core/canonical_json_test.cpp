/*
 * Checks the validation of values and the signing of documents. Validation may be given a value
 * accepted earlier, and its answer must equal that of a full check. Signing must give the same
 * text as writing the finished document.
 */
#include "core/canonical_json.h"

#include <gtest/gtest.h>

#include "core/testing/damage.h"

namespace {

Value document() {
  Value floors = Value::array();
  for (int64_t i = 0; i < 30; ++i) {
    floors.push(Object{{"number", i}, {"rooms", Value::array({Object{{"id", "cave"}}, i})}});
  }
  return Object{{"floors", floors}, {"prince", Object{{"level", 3}, {"gear", Object{}}}}};
}

// What was accepted before saves time, but never hides a fault in what has changed since.
TEST(CanonicalJson, AnAcceptedValueHidesNoFaultOfALaterOne) {
  std::mt19937 random(1);
  const Value accepted = document();
  ASSERT_EQ(CanonicalJson::validate_value(accepted)["requires_rewrite"], false);
  int faults = 0;
  for (int i = 0; i < 5000; ++i) {
    Value later = accepted;
    if (random() % 2 == 0) later.erase("floors", random() % 30);
    // An inserted floor moves those behind it, so equal floors no longer stand at equal indexes in
    // the two values.
    if (random() % 2 == 0)
      later.change("floors", [&](Value& floors) {
        floors.insert(random() % 30, with_other_kind(floors[random() % 30], random));
      });
    later = with_other_kind(later, random);
    const Value found = CanonicalJson::validate_value(later, accepted);
    faults += !found.flag("ok");
    ASSERT_EQ(found, CanonicalJson::validate_value(later)) << i;
  }
  // Without enough faults the comparison would say little, so more than a tenth of the 5000 rounds
  // must have one.
  EXPECT_GT(faults, 500);
}

// The text is written without the checksum, which then has to stand where it belongs.
TEST(CanonicalJson, ASignedTextIsThatOfItsDocument) {
  // In sorted order chapter stands before the checksum and checksums after it. The last document
  // has an old checksum to replace, and the same word within an array.
  for (const Value& content :
       {Value(Object{}), Value(Object{{"chapter", 1}}), Value(Object{{"checksums", "a"}}),
        Value(Object{{"z", document()}, {"checksum", "old"}, {"a", Value::array({"checksum"})}})}) {
    const Value made = CanonicalJson::with_checksum(content);
    EXPECT_EQ(made["text"], Json::write_canonical(made["document"]));
    EXPECT_EQ(made["checksum"], CanonicalJson::checksum_document(content)["hash"]);
    EXPECT_EQ(CanonicalJson::parse_document(made.text("text"))["document"], made["document"]);
  }
}

}  // namespace
