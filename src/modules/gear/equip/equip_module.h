// The generals who command the army's posts, and their equipment. The overview leads to a general, he to his equipment,
// and each panel back to the one before.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipModule : public BasicModule {
 public:
  EquipModule();

 private:
  void onEquipsChanged();
  void onGeneralsChanged();
  void onRefused();
};

void showGeneral(const GeneralInfo* general, Text& name, Text& level);  // none: that nobody is there

// A piece of equipment wherever one is shown: "EquipPiece" of a list, or any widget with these parts.
struct EquipPiece {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& bonus = root.find("bonusTxt");
  void show(const EquipInfo& equip);
  static void showIcon(Node& icon, const EquipInfo& equip);

  static std::string nameOf(const EquipInfo& equip);  // with its level
  static std::string attributeOf(int attribute);
  static std::string percent(double bonus);           // "+3.5%"
};
