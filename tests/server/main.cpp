// game_server [PORT]: plays the game server on loopback until it is stopped.
#include <boost/system/system_error.hpp>
#include <chrono>
#include <cstdlib>
#include <iostream>
#include <thread>
#include <utility>

#include "game/proxy/game_proxys.h"
#include "platform/core/clock.h"
#include "server/stand_in_server.h"

int main(int count, char** arguments) try {
  GameProxys::create();                    // the client's models say for which refusals the player needs no words
  constexpr uint16_t standardPort = 7600;  // as in res/settings.txt
  StandInServer server(count > 1 ? uint16_t(std::atoi(arguments[1])) : standardPort);
  Clock::stepByHand(Clock::now());  // so that the developers' command "zb changeTime" can set the clock
  std::cout << "stand-in game server on port " << server.port() << std::endl;

  for (double last = Clock::steady();;) {
    const double now = Clock::steady();
    Clock::step(now - std::exchange(last, now));
    server.poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
} catch (const boost::system::system_error& error) {  // its what() ends with a line of the library
  std::cerr << "the stand-in game server has to stop: " << error.code().message() << '\n';
  return 1;
} catch (const std::exception& error) {
  std::cerr << "the stand-in game server has to stop: " << error.what() << '\n';
  return 1;
}
