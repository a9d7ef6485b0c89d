// Generals and their equipment wherever they are shown.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/gear/equip_proxy.h"
#include "platform/scene/text.h"

// Writes who leads. Null: nobody does, and the texts say so.
void showGeneral(const GeneralInfo* general, Text& name, Text& level);

// A piece of equipment: an "equipPiece" of a list, or any widget with these parts.
struct EquipPiece {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& bonus = root.find("bonusTxt");
  void show(const EquipInfo& equip);
  static void showIcon(Node& icon, const EquipInfo& equip);

  static std::string nameOf(const EquipInfo& equip);  // with its level
  static std::string attributeOf(int attribute);      // its name
  static std::string signOf(int attribute);           // the path of its picture
  static std::string percent(double bonus);           // "3.5%" for 0.035
  static std::string plus(double bonus) { return "+" + percent(bonus); }
};
