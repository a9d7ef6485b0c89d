// The web socket under the network channel: one connection to the chosen server. It tells the channel of opens, drops
// and frames, and offers a player in the game who lost the link to connect again.
#pragma once
#include <string>

class SocketTransceiver {
 public:
  static void connect();
  static void send(std::string frame);
  static size_t arrived();                        // bytes of the frame that is on its way here
  static void offerLink();                        // unless one is on its way, or only the client wants something
  static void close();                            // by hand, at logout: no offer follows
  static void autoClose(const std::string& why);  // it is of no use any more; the offer says why
};
