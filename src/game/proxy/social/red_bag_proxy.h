// Red packets.
#pragma once
#include "game/proxy/basic_proxy.h"

struct RedPacketGift {
  enum Channel { PRIVATE, WORLD, LEGION };
  int itemId = 0;
  int channel = WORLD;
  std::string name = {};  // to whom, of a private one
  FIELDS(itemId, channel, name)
};

class RedBagProxy final : public BasicProxy {
 public:
  void give(const RedPacketGift& gift) const { send<540000>(gift); }
};
