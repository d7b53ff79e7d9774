#include "lab/lab_damage_ledger.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <vector>

#include "sim/battle/bleeding.h"

namespace {

constexpr size_t kMostLayers = battles::kMaxBleedLayers;
constexpr int64_t kFreshActions = 3;

// One of the wounds that make a unit bleed.
struct Layer {
  std::string id;
  std::string source;
  int64_t snapshot_damage;
  int64_t remaining_actions;
  int64_t applied_order;
};

using Layers = std::vector<Layer>;

// Takes a layer from an event or from a status; they name its parts alike.
Layer read_layer(const Value& layer, int64_t applied_order) {
  return {layer.text("layer_id"), layer.text("source_unit"), layer.integer("snapshot_damage"),
          layer.integer("remaining_actions"), applied_order};
}

// Takes the layers of one unit.
Layers read_layers(const Value& layers) {
  Layers read;
  for (const Value& layer : layers) {
    read.push_back(read_layer(layer, layer.integer("applied_order")));
  }
  return read;
}

// The wounds of all units as they change from event to event.
class Wounds {
 public:
  // Begins with the wounds that units bring into the battle.
  explicit Wounds(const Value& teams) {
    for (const char* team : {"player", "enemy"}) {
      for (const Value& unit : teams[team]) {
        by_unit_[unit.text("instance_id")] = read_layers(unit["initial"]["statuses"]["bleed"]);
      }
    }
  }

  // Lets one event change them.
  void follow(const Value& event) {
    const std::string& type = event.text("type");
    if (type == "bleed_layer_added" || type == "bleed_layer_reapplied") {
      of(event).push_back(read_layer(event, ++serial_));
    } else if (type == "bleed_layer_expired" || type == "bleed_removed") {
      std::erase_if(of(event), [&](const Layer& layer) { return names(event, layer); });
    } else if (type == "bleed_refreshed") {
      const int64_t duration = event.integer("duration", kFreshActions);
      for (Layer& layer : of(event)) {
        if (names(event, layer)) {
          layer.remaining_actions = std::max(layer.remaining_actions, duration);
        }
      }
    } else if (type == "unit_died") {
      const Value layers = event["death_snapshot"]["statuses"]["bleed"];
      if (!layers.empty()) of(event) = read_layers(layers);
    } else if (type == "bleed_transferred") {
      transfer(event);
    }
  }

  // Divides what a unit lost by bleeding among those who wounded it, and lets its wounds age.
  Value share(const Value& event, int64_t amount) {
    Layers& layers = of(event);
    Value weights = Object{};
    for (Layer& layer : layers) {
      weights.set(layer.source, weights.integer(layer.source) + layer.snapshot_damage);
      --layer.remaining_actions;
    }
    if (layers.empty()) weights.set(event.text("source_unit"), 1);
    return LabDamageLedger::proportional(amount, weights);
  }

 private:
  // The wounds of the unit that an event is about.
  Layers& of(const Value& event) {
    return by_unit_[event.has("target_unit") ? event.text("target_unit") : event.text("unit_id")];
  }

  // Whether an event is about this layer, alone or among others.
  static bool names(const Value& event, const Layer& layer) {
    return event.text("layer_id") == layer.id || event["layer_ids"].contains(layer.id);
  }

  // Copies the worst wounds of a fallen unit to another, as many as it has room for.
  void transfer(const Value& event) {
    Layers worst = by_unit_[event.text("from_unit")];
    Layers& receiver = by_unit_[event.text("to_unit")];
    const auto rank = [](const Layer& layer) {
      return std::tuple(-layer.snapshot_damage, -layer.remaining_actions, layer.applied_order);
    };
    std::stable_sort(worst.begin(), worst.end(),
                     [&](const Layer& a, const Layer& b) { return rank(a) < rank(b); });
    const size_t room = kMostLayers - std::min(kMostLayers, receiver.size());
    const auto requested =
        static_cast<size_t>(std::max<int64_t>(0, event.integer("requested_layers")));
    worst.resize(std::min({worst.size(), room, requested}));
    for (Layer& layer : worst) {
      layer.remaining_actions = kFreshActions;
      receiver.push_back(layer);
    }
  }

  std::map<std::string, Layers> by_unit_;
  int64_t serial_ = 0;
};

}  // namespace

// Follows the wounds through the whole battle, since an event only names one of those who opened
// them.
Value LabDamageLedger::read(const Value& record, const Value& teams) {
  Value credits = Object{};
  Wounds wounds(record["input_snapshot"]["teams"]);
  for (const Value& event : record["events"]) {
    wounds.follow(event);
    const std::string& type = event.text("type");
    const bool is_direct = type == "direct_damage";
    const bool is_bleeding = type == "status_damage" && event.text("kind") == "bleed";
    if (!is_direct && !is_bleeding) continue;
    if (teams.text(event.text("target_unit")) != "enemy") continue;
    const int64_t amount =
        std::max<int64_t>(0, event.integer("hp_before") - event.integer("hp_after"));
    const Value parts =
        is_direct ? Object{{event.text("source_unit"), amount}} : wounds.share(event, amount);
    for (const auto& [source, part] : parts.members()) {
      if (part.as_int() > 0) {
        _add(credits, teams, source, is_direct ? "direct" : "bleed", part.as_int());
      }
    }
  }
  return credits;
}

// Rounds every share down first, then gives one more to each until nothing is left.
Value LabDamageLedger::proportional(int64_t amount, const Value& weights) {
  struct Share {
    std::string id;
    int64_t whole;
    int64_t remainder;
  };
  __int128 total = 0;
  for (const auto& [id, weight] : weights.members()) total += weight.as_int();
  Value result = Object{};
  if (total <= 0) return result;

  std::vector<Share> shares;
  int64_t left = amount;
  for (const auto& [id, weight] : weights.members()) {
    const __int128 product = __int128{amount} * weight.as_int();
    shares.push_back(
        {id, static_cast<int64_t>(product / total), static_cast<int64_t>(product % total)});
    left -= shares.back().whole;
  }
  std::ranges::sort(shares, {},
                    [](const Share& share) { return std::tuple(-share.remainder, share.id); });
  for (Share& share : shares) {
    if (left > 0) ++share.whole, --left;
  }
  std::ranges::sort(shares, {}, &Share::id);
  for (const Share& share : shares) result.set(share.id, share.whole);
  return result;
}

void LabDamageLedger::_add(Value& credits, const Value& teams, const std::string& source,
                           const std::string& kind, int64_t amount) {
  if (teams.text(source) != "player") return;
  if (!credits.has(source)) {
    credits.set(source, Object{{"direct", 0}, {"bleed", 0}, {"total", 0}});
  }
  credits.set(source, kind, credits[source].integer(kind) + amount);
  credits.set(source, "total", credits[source].integer("total") + amount);
}
