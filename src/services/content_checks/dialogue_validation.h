#pragma once

#include <string>

#include "core/value.h"
#include "services/content_checks/definition_index.h"

// Examines the catalog of speakers, their conversations, and what they stand for.
class DialogueValidation {
 public:
  DialogueValidation(const Value& dialogue, const Value& strings, const DefinitionIndex& index);

  // The messages; none for a sound catalog, and none where there is no catalog at all.
  Value run();

 private:
  void add(std::string message) { messages_.push(std::move(message)); }
  // Whether the catalog has all its parts in the right form. Otherwise only the message about the
  // first faulty part remains.
  bool has_parts();
  void check_receipt_lines();
  void check_speaker(const std::string& id, const Value& speaker);
  void check_node(const std::string& id, const Value& node);
  void check_choice(const Value& choice, const Value& speaker_id);
  void check_bound_texts(const char* part, const char* message);
  void check_placement(const Value& placement);
  void check_journal_entry(const Value& entry);
  void check_distinct_texts();
  void check_bindings();

  bool is_text(const Value& id) const { return id.is_text() && strings_.has(id.as_text()); }
  bool is_speaker(const Value& id) const { return id.is_text() && speakers_.has(id.as_text()); }
  bool is_node_of(const Value& speaker_id, const Value& node_id) const;

  const Value& dialogue_;
  const Value& strings_;
  const DefinitionIndex& index_;
  const Value speakers_;
  const Value nodes_;
  const Value bindings_;
  Value messages_ = Value::array();
};
