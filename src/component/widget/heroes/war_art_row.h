// The war arts that a hero may have, as his screens list them: the style "warArt".
#pragma once
#include <vector>

#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

struct WarArt {
  int id = 0, level = 0;  // level 0: not learnt
  static std::vector<WarArt> of(const HeroInfo& hero);
  static Row rowOf(int id, int level);  // of StrategicsLvConfig
  Row config() const;                   // of StrategicsConfig
  bool isAtTop() const { return level >= config().num("lvmax"); }
  std::string picture() const;
};

struct WarArtRow {
  Node& root;
  Sprite& picture = root.find("iconImg/img");
  Text& name = root.find("nameLab");
  Text& level = root.find("lvLab");
  Text& info = root.find("lockLab");
  Node& top = root.find("imgMax");
  void show(const WarArt& art);
};
