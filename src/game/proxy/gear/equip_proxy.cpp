#include "game/proxy/gear/equip_proxy.h"

namespace {

struct EquipSnapshot {
  std::vector<EquipInfo> equipinfos;
  FIELDS(equipinfos)
};

}  // namespace

void EquipProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  equips_.update(fromSnapshot<EquipSnapshot>(snapshot).equipinfos);
}
void EquipProxy::resetAttr() {
  BasicProxy::resetAttr();
  equips_.clear();
}
