#include "modules/heroes/hero/treasure_slots.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/hero_treasure_panel.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/ui_icon.h"
#include "game/game_ui.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"

TreasureSlots::TreasureSlots(BasicPanel& owner, Node& place) : BasicComponent(place), owner_(owner) {
  for (int part = 0; part < HeroTreasureProxy::PARTS; ++part)
    onTap(slots_[size_t(part)].root, &TreasureSlots::onSlot, part);
}

void TreasureSlots::draw(int position) {
  position_ = position;
  for (int part = 0; part < HeroTreasureProxy::PARTS; ++part) {
    Slot& slot = slots_[size_t(part)];
    if (slot.root.isVisible()) drawSlot(slot, part);
  }
}

void TreasureSlots::drawSlot(Slot& slot, int part) {
  const auto& treasures = proxy<HeroTreasureProxy>();
  bool isOpen = proxy<RoleProxy>().isOpen(FunctionId::TREASURES);
  const TreasureInfo* worn = isOpen ? treasures.getWornTreasure(position_, part) : nullptr;
  int level = treasures.getSlot(position_, part).level;
  slot.lock.setVisible(!isOpen);
  slot.level.setVisible(isOpen && level > 0);
  slot.level.setText("+" + std::to_string(level));
  slot.tip.setVisible(isOpen && !worn && treasures.isCanPutOn(part));
  slot.icon.setVisible(worn);
  slot.stars.setVisible(worn);
  if (!worn) return;

  UIIcon::on(slot.icon).updateData({GamePowerConfig::HeroTreasure, worn->typeid_, 1},
                                   {.showNum = false, .isTouchable = false});
  TreasureFacts::renderStars(slot.stars, *worn);
}

void TreasureSlots::onSlot(int part) {
  if (!proxy<RoleProxy>().isOpenOrSay(FunctionId::TREASURES)) return;
  if (const TreasureInfo* worn = proxy<HeroTreasureProxy>().getWornTreasure(position_, part)) {
    owner_.module().show<HeroTreasurePanel>(worn->id);
  } else {
    GameUi::current().openModule(Modules::HeroTreaPutModule, {position_, part});
  }
}
