// A place of the lineup with who stands there: the style "heroPost".
#pragma once
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

struct HeroPost {
  Node& root;
  Node& lock = root.find("imgLock");
  Node& head = root.find("bgImg");
  Node& numBg = root.find("numBg");
  Node& tip = root.find("tipImg");  // an arrow that invites to train the hero; only the lineup shows it
  Node& selected = root.find("selected");
  Text& num = root.find("numBg/numLab");
  Sprite& mark = root.find("ImgKeShangZhen");
  void show(int position);
  static bool isUnlockedOrSay(int position);
};
