#pragma once

#include "engine/control/chained.h"

// The demon's room, dark and slowly breathing, behind the contract that he offers.
class DemonRoomAtmosphere : public Chained<DemonRoomAtmosphere> {
 public:
  DemonRoomAtmosphere();

 protected:
  void ready() override;
};
