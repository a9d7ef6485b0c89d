// For what a button or a page asks whenever it is opened: while the same question waits for its answer, it is not sent
// again. On a slow link three equal ones in the queue would be taken for a player whom nobody hears, and close it.
#pragma once
#include "game/net_channel.h"

class SingleQuestion {
 public:
  template <int Command, class T = None>
  static void ask(const T& body = {}) {
    if (begins(Command, Message::of(Schemas::typeName(Command, Way::C2S), body).bytes()))
      NetChannel::send<Command>(body);
  }

 private:
  static bool begins(int command, const std::string& body);
};
