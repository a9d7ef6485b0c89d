// The web socket under the network channel: one connection to the chosen server. It tells the channel of opens, drops
// and frames, and offers a logged-in player who lost the link to connect again.
#pragma once
#include <string>

class SocketTransceiver {
 public:
  static void connect();
  static void send(std::string frame);
  static void close();                      // by hand, at logout: no offer follows
  static void autoClose();                  // the link is of no use any more
  static void resetNetChannelMsgBoxFlag();  // a game state has begun; boxes of the last one are gone
};
