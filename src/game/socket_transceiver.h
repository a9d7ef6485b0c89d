// The web socket under the network channel: one connection to the chosen server. It tells the channel when the link
// opens or drops and what arrives, and offers a player who has lost it during the game to connect again.
#pragma once
#include <string>

class SocketTransceiver {
 public:
  static void connect();
  static void send(std::string frame);
  static size_t arrived();                        // bytes of the frame that is on its way here
  static void offerLink();                        // unless one is on its way, or the player hasn't asked for anything
  static void close();                            // by hand, at logout: no offer follows
  static void autoClose(const std::string& why);  // the link is of no use any more; the offer of a new one says why
};
