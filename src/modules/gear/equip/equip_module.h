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
