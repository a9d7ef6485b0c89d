// The web socket under the network channel: one connection to the chosen server. It tells the channel when the link
// opens or drops and what arrives, and offers a player who has lost it during the game to connect again.
#pragma once
#include <string>

class SocketTransceiver {
 public:
  static void connect();
  static void send(std::string frame);
  static size_t arrived();  // bytes that have come of the frame that is on its way here

  // Offers to connect again, unless the client does so already, or the player hasn't asked for anything.
  static void offerLink();
  // Closes the link because the player logs out. No offer follows.
  static void close();
  // Closes a link that is of no use any more. The offer to connect again says why.
  static void autoClose(const std::string& reason);
};
