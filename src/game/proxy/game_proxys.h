// What the game root does with all proxies. A new one gets its line in the file of its subject: army/army_proxys.cpp.
#pragma once

struct NetMessage;

class GameProxys {
 public:
  static void create();  // at start-up, so that nobody misses a message
  static void recvNet(const NetMessage& message);
  // Whether every request that pays has its answer. If not, the player is told why his tap does nothing.
  static bool mayRequestOrSay();
  // To be called when answers may be lost, such as when the link breaks. If the player waits for one, the device
  // remembers what he holds now: so the next login can show him what has come meanwhile.
  static void prepareForLostAnswers();
  static void endRequests();  // called when the link is lost
  static void onReconnect();
  static void update();     // called every second
  static void resetAttr();  // called at logout

 private:
  static void createStart();
  static void createPlayer();
  static void createCity();
  static void createArmy();
  static void createHeroes();
  static void createGear();
  static void createWorld();
  static void createWar();
  static void createSocial();
  static void createLegion();
  static void createTrade();
  static void createEvents();
};
