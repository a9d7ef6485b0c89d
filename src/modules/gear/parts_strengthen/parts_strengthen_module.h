// One ordnance part is improved: strengthened, remoulded or evolved. All three tabs show the same part.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/parts_proxy.h"

class PartsStrengthenModule : public BasicModule {
 public:
  PartsStrengthenModule();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  const OrdnanceInfo* part() const { return proxy<PartsProxy>().getInfoById(id_); }

 private:
  bool hasSubject() const override { return part(); }
  void onEvolved(const PartsEvolved& part) {
    if (part.from == id_) id_ = part.into;  // else the player has opened another part meanwhile
  }
  void onPartsUpdate();
  void draw();

  int64_t id_ = 0;
};
