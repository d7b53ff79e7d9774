/*
 * Builds a graph of the definitions in the required categories and reports broken references and
 * formal content that players cannot get to. The Graph constructor makes one node for each
 * definition and then connects them, using References to collect what each definition names. After
 * that, reach_from marks what the manifest's entry points lead to, and report_lost reads those
 * marks, so the calls must keep this order. Nodes hold views and pointers into the index, which
 * has to outlive the graph. Faults go into the error list that the manifest carries.
 */
#include "services/content_checks/reference_graph.h"

#include <algorithm>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "services/content/content_vocabulary.h"

namespace {

using Vocabulary = ContentVocabulary;

// Both parts are views, so the texts they point to must outlive the reference.
struct Reference {
  std::string_view category;
  std::string_view id;

  bool operator==(const Reference&) const = default;
  // Ordering by category and then id puts equal references next to each other, which std::unique
  // needs to drop the repeats.
  bool operator<(const Reference& other) const {
    return std::tie(category, id) < std::tie(other.category, other.id);
  }
};

// All that one definition refers to, each once.
class References {
 public:
  explicit References(const Value& definition) {
    // References written out by hand are taken as they stand. The walk below then adds those that
    // follow from field names, and the two may overlap until the duplicates are removed.
    if (const Value* listed = definition.find("references")) {
      for (const Value& reference : *listed) add(reference.text("category"), reference.text("id"));
    }
    walk(definition, "");
    std::sort(found_.begin(), found_.end());
    found_.erase(std::unique(found_.begin(), found_.end()), found_.end());
  }

  auto begin() const { return found_.begin(); }
  auto end() const { return found_.end(); }

 private:
  // An empty half means that there is no reference, so callers can pass on what they found without
  // testing it first.
  void add(std::string_view category, std::string_view id) {
    if (!category.empty() && !id.empty()) found_.push_back({category, id});
  }

  // A text is an id, and so is each text in an array.
  void add_ids(std::string_view category, const Value& value) {
    add(category, value.as_text());
    for (const Value& id : value) add(category, id.as_text());
  }

  // Finds the references in a value that stands under a name.
  void walk(const Value& value, std::string_view name) {
    if (value.is_array()) {
      // Some fields are known to list ids of one category. In other arrays the elements are walked
      // under the array's own name, so nested values keep the meaning of the field they stand in.
      const std::string_view listed = Vocabulary::field(name).lists;
      for (const Value& element : value) {
        if (listed.empty())
          walk(element, name);
        else
          add(listed, element.as_text());
      }
    }
    if (!value.is_object()) return;
    // Since elements are walked under the name of their array, an object inside encounter_pool can
    // be recognised here and its id read as an encounter.
    if (name == "encounter_pool") add("encounters", value.text("id"));
    for (const Member& member : value.members()) {
      // The constructor has already read the "references" list, with the category that each entry
      // states.
      if (member.name() != "references") walk_member(member.name(), member.value());
    }
  }

  void walk_member(const std::string& name, const Value& value) {
    add_ids(Vocabulary::field(name).refers_to, value);
    // The field name does not tell the category of a reward, so it is derived from the id itself.
    if (name == "reward_id") add(Vocabulary::_category_for_id(value.as_text()), value.as_text());
    // The members here are named after depths, which say nothing about what they hold. With {"1":
    // ["room_a"]} this adds rooms/room_a.
    if (name == "room_pools_by_depth") {
      for (const Member& depth : value.members()) add_ids("rooms", depth.value());
    }
    if (value.size() > 0) walk(value, name);
  }

  std::vector<Reference> found_;
};

// A node is referenced when a definition or an entry point names it, and reached when a path from
// an entry point leads to it. Two definitions that name only each other are both referenced, yet
// neither is reached.
struct Node {
  std::string_view category;
  std::string_view id;
  const Value* definition;
  std::vector<Node*> targets;
  bool referenced = false;
  bool reached = false;

  bool is_formal() const { return definition->text("coverage") == "formal"; }
  Value key() const { return std::string(category) + "/" + std::string(id); }
};

class Graph {
 public:
  Graph(const DefinitionIndex& index, Value& errors) : index_(index), errors_(errors) {
    // The reserve is needed for correctness, not just for speed. by_id_ and the targets point at
    // elements of nodes_, and growing past the reserved size would move them and leave those
    // pointers dangling.
    nodes_.reserve(static_cast<size_t>(index.count()));
    for (const std::string_view category : Vocabulary::REQUIRED_CATEGORIES) {
      for (const Member& member : index.all(category).members()) {
        nodes_.push_back({category, member.name(), &member.value(), {}});
        by_id_[member.name()] = &nodes_.back();
      }
    }
    // Connecting waits until all nodes exist, because a definition may refer to one that comes
    // later.
    for (Node& node : nodes_) connect(node);
  }

  // Marks all that the entry points lead to.
  void reach_from(const ContentPlace& entry_points) {
    // Without a list of entry points nothing is reached, so report_lost then reports every formal
    // definition.
    if (!entry_points->is_array()) return;
    std::vector<Node*> open;
    for (const ContentPlace& entry : entry_points) {
      if (Node* root = entry_node(entry)) open.push_back(root);
    }
    // Roots are marked before the walk starts, so a reference that leads back to one does not put
    // it on the stack again.
    for (Node* root : open) root->referenced = root->reached = true;
    while (!open.empty()) {
      Node* const node = open.back();
      open.pop_back();
      for (Node* const target : node->targets) {
        // A target is pushed only while it is unmarked and is marked right after, so a cycle such
        // as A to B to A comes to an end.
        if (!target->reached) open.push_back(target);
        target->reached = true;
      }
    }
  }

  // Reports the formal content that nobody would ever see.
  void report_lost() {
    for (const Node& node : nodes_) {
      if (!node.is_formal() || node.reached) continue;
      // If formal A refers to formal B and no entry point leads to either, A is reported as
      // unreferenced and B as unreachable. The place to repair is usually where the chain begins,
      // at A.
      if (node.referenced) {
        fault(node, "unreachable_content",
              "Formal content '%s' cannot be reached from a manifest entry point.", {node.key()},
              node.id);
      } else {
        fault(node, "unreferenced_formal_content",
              "Formal content '%s' has no inbound reference and is not an entry point.",
              {node.key()}, node.id);
      }
    }
  }

 private:
  void fault(const Node& node, std::string_view code, std::string_view message,
             const std::vector<Value>& words, std::string_view content_id) {
    const std::string path = index_.path(node.category, node.id);
    ContentPlace(path, *node.definition, errors_).fault(code, message, words, content_id);
  }

  Node* find(const Reference& reference) const {
    const auto found = by_id_.find(reference.id);
    // An id that exists under another category does not resolve. The category must match as well
    // as the id.
    const bool fits = found != by_id_.end() && found->second->category == reference.category;
    return fits ? found->second : nullptr;
  }

  // Follows a definition's references, as far as they lead somewhere.
  void connect(Node& node) {
    for (const Reference& reference : References(*node.definition)) {
      Node* const target = find(reference);
      if (!target) {
        fault(node, "dangling_reference", "Reference '%s/%s' does not resolve.",
              {reference.category, reference.id}, reference.id);
        continue;
      }
      // The fault does not cut the link. Content behind the extension definition still counts as
      // reached, so one wrong reference does not make all that follows it look lost.
      if (node.is_formal() && !target->is_formal()) {
        fault(node, "formal_scope_violation",
              "Formal content cannot depend on extension content '%s/%s'.",
              {reference.category, reference.id}, reference.id);
      }
      node.targets.push_back(target);
      target->referenced = true;
    }
  }

  // The definition that an entry point names, if it can be one.
  Node* entry_node(const ContentPlace& entry) const {
    if (!entry->is_object()) {
      entry.fault("dangling_reference", "Entry point must be an explicit category/ID reference.");
      return nullptr;
    }
    const std::string category = (*entry)["category"].to_text();
    const std::string id = (*entry)["id"].to_text();
    // The reference only views the two local strings, which is enough because find does not keep
    // it.
    Node* const node = find({category, id});
    if (!node) {
      entry.fault("dangling_reference", "Entry point '%s/%s' does not exist.", {category, id}, id);
    } else if (!node->is_formal()) {
      // Returning nothing here keeps extension content from becoming a root, so what only it leads
      // to stays unreached.
      entry.fault("formal_scope_violation", "Demo entry points must reference formal content.", {},
                  id);
      return nullptr;
    }
    return node;
  }

  const DefinitionIndex& index_;
  Value& errors_;
  std::vector<Node> nodes_;
  std::unordered_map<std::string_view, Node*> by_id_;
};

}  // namespace

void ReferenceGraph::check(const ContentPlace& manifest, const DefinitionIndex& index) {
  Graph graph(index, manifest.errors());
  graph.reach_from(manifest["entry_points"]);
  graph.report_lost();
}
