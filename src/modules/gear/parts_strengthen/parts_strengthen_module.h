// One ordnance part is improved: strengthened, remoulded or evolved. All three tabs show the same part.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/gear/parts_proxy.h"

class PartsStrengthenModule : public BasicModule {
 public:
  PartsStrengthenModule();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  const OrdnanceInfo* part() const { return proxy<PartsProxy>().getInfoById(partId_); }

 private:
  bool hasSubject() const override { return part(); }
  void onEvolved(const PartsEvolved& part) {
    if (part.from == partId_) partId_ = part.into;  // otherwise the player has opened another part meanwhile
  }
  void onPartsUpdate();
  void draw();

  int64_t partId_ = 0;
};
