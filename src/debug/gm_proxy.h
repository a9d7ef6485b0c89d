// Sends the game master's commands. They are lines of the world chat that the server takes as orders. Each waits for
// the answer to the last one, so that a slow link isn't flooded.
#pragma once
#include <deque>

#include "debug/gm_commands.h"
#include "game/proxy/basic_proxy.h"

class GmProxy final : public BasicProxy {
 public:
  GmProxy();
  void sendGm(const GmLines& lines);  // lines after a "closeNet" wait until the link is back
  void closeNet();                    // drops the link half a second later
  void resetAttr() override;

 private:
  void sendNext();
  void dropLink();

  std::deque<std::string> lines_;
};
