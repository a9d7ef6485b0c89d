// Lies between the client and the stand-in server, on real sockets, and treats their bytes as the networks of phones
// do. The server's name leads to a dead address first, and messages come in pieces.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "monkey/nonsense.h"

class BadNetwork {
 public:
  BadNetwork(uint16_t serverPort, Nonsense& luck);
  ~BadNetwork();
  std::string address() const;       // "name,port", as the list of servers tells it
  void leadTo(uint16_t serverPort);  // new links lead there
  void poll();                       // to be called each frame

  void hold(double seconds);          // nothing comes through for some seconds, and all of it after that
  void holdOldLinks(double seconds);  // the same, but new links work: the phone has changed its network
  void cut();                         // ends all links
  void calmDown();                    // what is held comes now, and no address is dead until something is held again
  double secondsHeld() const;         // how long the newest link will still be held; below 0: how long ago that ended
  bool takeLateRequest();             // whether a request has come over a link that the client had replaced by then

 private:
  struct State;
  std::unique_ptr<State> state_;
};
