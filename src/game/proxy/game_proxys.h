// What the game root does with all proxies. A new proxy is named in create().
#pragma once

struct NetMessage;

class GameProxys {
 public:
  static void create();  // at start-up, so that nobody misses a message
  static void recvNet(const NetMessage& message);
  static void onReconnect();
  static void update();     // every second
  static void resetAttr();  // logout
};
