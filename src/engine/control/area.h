#pragma once

#include "engine/control/chained.h"

// An invisible control whose children stand where they are pinned or put.
//
//   auto& overlay = parent.add<Area>().cover().set_hits(Hits::kStop).set_level(30, true);
class Area : public Chained<Area> {};
