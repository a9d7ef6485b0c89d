// Where the battles and exams are played that the server opens for everybody.
//
//   BattleDoor::open(ServerAction::REBELS);
#pragma once
#include <span>
#include <string_view>

#include "game/proxy/war/battle_activity_proxy.h"

struct BattleDoor {
  ServerAction kind{};
  const char* picture = "";  // on its button in the home city
  std::string_view module;

  static std::span<const BattleDoor> all();
  static void open(ServerAction kind);
};
