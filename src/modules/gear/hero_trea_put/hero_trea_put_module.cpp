#include "modules/gear/hero_trea_put/hero_trea_put_module.h"

#include "game/modules/gear.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "modules/gear/hero_trea_put/hero_trea_put_panel.h"

HeroTreaPutModule::HeroTreaPutModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<HeroTreaPutPanel>();
  listen(AppEvent::PROXY_TREASURE_PUT, &HeroTreaPutModule::onPut);
}

void HeroTreaPutModule::onOpenModule(const ExtraMsg& extraMsg) {
  const HeroTreaPutOpen* slot = extraMsg.get(Modules::HeroTreaPutModule);
  slot_ = slot ? *slot : HeroTreaPutOpen{};
  // Without a post, as from the warehouse, the screen begins with the first hero whose slot is empty.
  for (int post = 1; slot_.position == 0 && post <= HeroProxy::ITEM_COUNT; ++post) {
    if (proxy<HeroProxy>().getHeroInfoWithPos(post) && !proxy<HeroTreasureProxy>().getWornTreasure(post, slot_.part))
      slot_.position = post;
  }
  if (slot_.position == 0) slot_.position = 1;
}

void HeroTreaPutModule::onPut() {
  if (!GameUi::current().hasPlayerMovedOn()) hideSelf();
}
