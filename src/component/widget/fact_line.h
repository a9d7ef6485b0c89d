// A line of a list of facts: a picture, what it is about, and how much of it there is.
#pragma once
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

struct FactLine {
  Node& root;
  Sprite& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& value = root.find("valueTxt");
  void show(const std::string& picture, std::string_view title, const std::string& amount);
};
