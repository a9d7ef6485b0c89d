// A server within the client, for developers: it answers what the home city asks ahead of the real one. None is there
// unless the start-up has set it.
#pragma once
#include "framework/frame_codec.h"

class LocalServer {
 public:
  virtual ~LocalServer() = default;
  // Comes with each login, a reconnect's too. Before, the local server hears and answers nothing.
  virtual void launch(const Message& snapshot, const Message& timers) = 0;
  // The request goes to the real server, too. What the local one says to it goes out with NetChannel::answer.
  virtual void onSendNetMsg(const NetMessage& request) = 0;
  virtual std::vector<NetMessage> onRespNetMsg(const NetMessage& message) = 0;  // what the client is to hear of it
  virtual void onTrigger30000() = 0;  // one of the client's timers has run down

  static LocalServer* current();  // null = none
  static void setCurrent(LocalServer* server);
};
