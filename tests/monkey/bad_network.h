// Lies between the client and the stand-in server, on real sockets, and treats their bytes as the networks of phones do.
// The server's name leads to a dead address first, and messages come in pieces.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "monkey/nonsense.h"

class BadNetwork {
 public:
  BadNetwork(uint16_t server, Nonsense& luck);
  ~BadNetwork();
  std::string address() const;  // "name,port", as the list of servers tells it
  void lead(uint16_t server);   // new links lead to this port
  void poll();                  // to be called each frame

  void hold(double seconds);          // nothing comes through for some seconds, and all of it after that
  void holdOldLinks(double seconds);  // the same, but new links work: the phone has changed its network
  void cut();                         // ends all links
  void calmDown();         // what is held up comes now, and no address is dead until something is held up again
  double heldFor() const;  // for how many seconds the newest link will be silent; below 0: it has spoken since then
  bool takeLate();         // whether a request has reached the server over a link that the client had replaced by then

 private:
  struct State;
  std::unique_ptr<State> state_;
};
