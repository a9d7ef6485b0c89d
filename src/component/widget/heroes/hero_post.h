// A place of the lineup and the hero who stands there, on the style "heroPost" of a layout.
#pragma once
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

struct HeroPost {
  Node& root;
  Node& lock = root.find("imgLock");
  Node& head = root.find("bgImg");
  Node& numBg = root.find("numBg");
  // An arrow that invites to train the hero. Only the lineup shows it.
  Node& tip = root.find("tipImg");
  Node& selected = root.find("selected");
  Text& num = root.find("numBg/numLab");
  Sprite& mark = root.find("ImgKeShangZhen");
  void show(int position);
  static bool isUnlockedOrSay(int position);
};
