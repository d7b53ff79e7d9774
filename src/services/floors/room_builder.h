#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/floors/floor_request.h"
#include "services/floors/floor_topology.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_selection.h"

// Makes the rooms of one floor: chooses for each what it is, whom it holds and what it rewards.
class RoomBuilder {
 public:
  struct Built {
    Value failure = {};  // null when there is a room
    Value room = {};
  };

  RoomBuilder(const ContentDB& content, RngService& rng, const FloorRequest& request,
              const std::string& base_context, const Value& room_pool,
              const Value& category_profile, Value& stream_records)
      : content_(content),
        rng_(rng),
        request_(request),
        base_context_(base_context),
        room_pool_(room_pool),
        category_profile_(category_profile),
        stream_records_(stream_records) {}

  // An override says what was settled about the room beforehand; what it leaves open is drawn.
  Built _build_room_instance(const TopologyNode& node, const Value& special_override,
                             const RoomFilter& filter, const Value& excluded_kinds);
  // The room through which the prince may leave.
  Value _build_exit_point_instance(const TopologyNode& node, const std::string& kind) const;

 private:
  RoomSelection::Pick pick_room(const TopologyNode& node, const Value& special_override,
                                const RoomFilter& filter, const Value& excluded_kinds,
                                FloorStream& stream) const;

  const ContentDB& content_;
  RngService& rng_;
  const FloorRequest& request_;
  const std::string& base_context_;
  const Value room_pool_;
  const Value category_profile_;
  Value& stream_records_;
};
