#include "modules/gear/equip/equip_main_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "game/modules.h"
#include "modules/gear/equip/equip_hero_genghuan_panel.h"
#include "modules/gear/equip/equip_hero_up_panel.h"
#include "modules/gear/equip/equip_info_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "platform/scene/action.h"
#include "platform/scene/touch.h"

EquipMainPanelNewPanel::EquipMainPanelNewPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 1; i <= EquipProxy::POSITIONS; ++i) {
    int attribute = EquipProxy::ATTRIBUTES[size_t(i) - 1];
    slots[size_t(i) - TextureManager::updateImageView(1].sign, fmt::format("images/equip/equiptype{}", i));
    onTap(slots[size_t(i) - 1].root, &EquipMainPanelNewPanel::onSlot, attribute);
    setText(fmt::format("bonuses/bonus{}/labelTxt", i), EquipPiece::attributeOf(attribute));
    bonuses.push_back(&find(fmt::format("bonuses/bonus{}/valueTxt", i)).operator Text&());
  }
  onTap(find("page/leftBtn"), &EquipMainPanelNewPanel::turn, -1);
  onTap(find("page/rightBtn"), &EquipMainPanelNewPanel::turn, 1);
  onTap(btnOneKey, &EquipMainPanelNewPanel::onWearBest);
  onTap(setBtn, &EquipMainPanelNewPanel::onSets);
  onTap(levelBtn, &EquipMainPanelNewPanel::onLevelUp);
  onTap(changeBtn, &EquipMainPanelNewPanel::onChangeGeneral);
  onTap(soulBtn, &EquipMainPanelNewPanel::onSoul);
  publish("yijianBtn", btnOneKey);
  page.watchTouches(handler(this, &EquipMainPanelNewPanel::onTouch));
}

void EquipMainPanelNewPanel::refresh() {
  const auto& equips = proxy<EquipProxy>();
  setTitleImg(std::to_string(position_));
  showGeneral(equips.getGeneralinfoByPos(position_), name, level);
  auto sets = equips.getTaozhuang(position_);
  setBtn.setText(fmt::format("套装 {}/{}", std::ranges::max(sets), EquipProxy::POSITIONS));
  auto all = equips.onGetSixAttrByPos(position_);
  for (size_t i = 0; i < slots.size(); ++i) {
    drawSlot(slots[i], EquipProxy::ATTRIBUTES[i]);
    bonuses[i]->setText(EquipPiece::percent(all[EquipProxy::ATTRIBUTES[i]]));
  }
  bool isOpen = EquipProxy::isOpen(position_);
  TextureManager::updateImageView(figure, isOpen ? "images/equip/heroMa" : "images/equip/heroLock");
  lock.setVisible(!isOpen);
  lockTxt.setText(fmt::format("主公{}级开启", EquipProxy::getOpenLevel(position_)));
}

void EquipMainPanelNewPanel::drawSlot(Slot& slot, int attribute) {
  const auto& equips = proxy<EquipProxy>();
  const EquipInfo* worn = equips.getWorn(position_, attribute);
  slot.sign.setVisible(!worn);
  slot.icon.setVisible(worn);
  if (worn) EquipPiece::showIcon(slot.icon, *worn);
  slot.name.setText(worn ? fmt::format("Lv.{}", worn->level) : EquipPiece::attributeOf(attribute));
  auto house = equips.getSoldiersByPos(0);
  auto fitting = std::ranges::count(house, attribute, &EquipInfo::upproperty);
  slot.badge.setVisible(!worn && fitting > 0 && EquipProxy::isOpen(position_));
  slot.num.setText(std::to_string(fitting));
}

void EquipMainPanelNewPanel::onSlot(int attribute) {
  if (const EquipInfo* worn = proxy<EquipProxy>().getWorn(position_, attribute))
    module().show<EquipInfoPanel>(EquipInfoPanel::Open{*this, *worn});
  else
    module().showInstead<EquipSelectPanel>(*this, EquipPlace{position_, attribute});
}

// Buttons in the way of a swipe hear it, too.
bool EquipMainPanelNewPanel::onTouch(const TouchEvent& touch) {
  constexpr float swipe = 30;
  float way = touch.at.x - touch.start.x;
  if (touch.kind == TouchEvent::Release && isSeen() && std::abs(way) > swipe) turn(way > 0 ? -1 : 1);
  return page.hitTest(touch.start);
}
void EquipMainPanelNewPanel::turn(int by) {
  constexpr float out = 0.12f, in = 0.18f, small = 0.9f;
  page.stopActions();
  page.run(act::sequence(act::together(act::fadeOut(out), act::scaleTo(out, small)), act::call(handler(this, [this, by] {
                           position_ = (position_ - 1 + by + EquipProxy::POSITIONS) % EquipProxy::POSITIONS + 1;
                           refresh();
                         })),
                         act::together(act::fadeIn(in), act::scaleTo(in, 1))));
}

void EquipMainPanelNewPanel::onWearBest() {
  if (EquipProxy::isOpen(position_))
    proxy<EquipProxy>().wearBest(position_);
  else
    GameUi::current().showSysMessage(
        fmt::format("{}号将领,角色等级{}开放！", position_, EquipProxy::getOpenLevel(position_)));
}
void EquipMainPanelNewPanel::onSets() {
  auto sets = proxy<EquipProxy>().getTaozhuang(position_);
  RichLabelLines lines;
  for (int i = 0; i < int(sets.size()); ++i)
    lines.push_back({{fmt::format("{} ({}/{})", ConfigDataManager::find(ConfigData::SuitsConfig, i + 1).text("name"),
                                  sets[size_t(i)], EquipProxy::POSITIONS)}});
  auto whole = std::ranges::find(sets, EquipProxy::POSITIONS);
  UITip::show(lines, whole == sets.end() ? "无"
                                         : std::string(ConfigDataManager::find(ConfigData::SuitsConfig,
                                                                               int(whole - sets.begin()) + 1)
                                                           .text("name")));
}
void EquipMainPanelNewPanel::onLevelUp() {
  if (proxy<EquipProxy>().getGeneralinfoByPos(position_))
    module().show<EquipHeroUpPanel>(position_);
  else
    GameUi::current().showSysMessage("请上阵武将！");
}
void EquipMainPanelNewPanel::onChangeGeneral() { module().showInstead<EquipHeroGenghuanPanel>(*this, position_); }
void EquipMainPanelNewPanel::onSoul() {
  if (const GeneralInfo* general = proxy<EquipProxy>().getGeneralinfoByPos(position_))
    GameUi::current().openModule(Modules::EquipSoulModule, general->generalId);
  else
    GameUi::current().showSysMessage("武将未上阵");
}
