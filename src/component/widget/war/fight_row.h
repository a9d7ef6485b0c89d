// A fight of a war over cities that can be watched again: "fightRow" of a list.
//
//   row.show({.attacker = f.attackerName, .defender = f.defenderName, .time = f.time, .hasWon = f.result != lost});
//   onTap(row.watch, &X::onWatch, f.battleId);
#pragma once
#include "component/screen/texture_manager.h"
#include "framework/time_utils.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

struct FightLine {
  std::string attacker = {}, attackerLegion = {}, defender = {}, defenderLegion = {};
  std::optional<int64_t> time = {};
  // Whether the player has won or, in a report of others' fights, the attacker.
  bool hasWon = false;
};

struct FightRow {
  Node& root;
  Text& time = root.find("timeTxt");
  Text& attacker = root.find("attacker");
  Text& attackerLegion = root.find("attackerLegion");
  Text& defender = root.find("defender");
  Text& defenderLegion = root.find("defenderLegion");
  Sprite& result = root.find("result");
  Node& watch = root.find("watchBtn");

  void show(const FightLine& line) {
    time.setText(line.time ? TimeUtils::setTimestampToString5(*line.time) : "");
    attacker.setText(line.attacker);
    attackerLegion.setText(line.attackerLegion);
    defender.setText(line.defender);
    defenderLegion.setText(line.defenderLegion);
    TextureManager::updateImageView(result, line.hasWon ? "images/component/win.png" : "images/component/fail.png");
  }
};
