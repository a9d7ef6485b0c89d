// Who a hero is, wherever a screen describes him: his icon, his name in the colour of his quality, his level and his
// stars.
//
//   HeroHead{find("top")}.show(hero);
#pragma once
#include "game/proxy/heroes/hero_proxy.h"
#include "platform/scene/text.h"

struct HeroHead {
  Node& root;
  Node& icon = root.find("icon");
  Node& stars = root.find("stars");
  Text& name = root.find("nameTxt");
  Text& level = root.find("lvTxt");
  void show(const HeroInfo& hero);
};
