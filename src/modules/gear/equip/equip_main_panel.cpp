#include "modules/gear/equip/equip_main_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/words.h"
#include "modules/gear/equip/equip_hero_genghuan_panel.h"
#include "modules/gear/equip/equip_hero_up_panel.h"
#include "modules/gear/equip/equip_info_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

EquipMainPanelNewPanel::EquipMainPanelNewPanel(const PanelPlace& place) : BasicPanel(place) {
  for (size_t i = 0; i < slots_.size(); ++i) {
    int attribute = EquipProxy::ATTRIBUTES[i];
    TextureManager::updateImageView(slots_[i].sign, fmt::format("images/equip/equiptype{}", i + 1));
    onTap(slots_[i].root, &EquipMainPanelNewPanel::onSlot, attribute);
    bonuses_[i].label.setText(EquipPiece::attributeOf(attribute));
  }

  onTap(find("page/leftBtn"), &EquipMainPanelNewPanel::turnBy, -1);
  onTap(find("page/rightBtn"), &EquipMainPanelNewPanel::turnBy, 1);
  onTap(setsBtn_, &EquipMainPanelNewPanel::onSets);
  onTap(levelBtn_, &EquipMainPanelNewPanel::onLevelUp);
  onTap(changeBtn_, &EquipMainPanelNewPanel::onChangeGeneral);
  onTap(soulBtn_, &EquipMainPanelNewPanel::onSoul);
  exposeToGuide("yijianBtn", btnOneKey_);

  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipMainPanelNewPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipMainPanelNewPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipMainPanelNewPanel::refresh);  // souls were reset
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipMainPanelNewPanel::refresh);    // a soul has risen
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &EquipMainPanelNewPanel::refresh);   // a new level may open posts
  swipe_.watchTouches(handler(this, &EquipMainPanelNewPanel::onTouch));
}

void EquipMainPanelNewPanel::refresh() {
  const auto& equips = proxy<EquipProxy>();
  setTitleImg(std::to_string(position_));
  const GeneralInfo* general = equips.getGeneralinfoByPos(position_);
  showGeneral(general, name_, level_);
  auto piecesOfSets = equips.getTaozhuang(position_);
  setsBtn_.setText(fmt::format("套装 {}/{}", std::ranges::max(piecesOfSets), EquipProxy::PIECES));

  EquipProxy::Bonuses bonuses = equips.onGetSixAttrByPos(position_);
  for (size_t i = 0; i < slots_.size(); ++i) {
    drawSlot(slots_[i], EquipProxy::ATTRIBUTES[i]);
    bonuses_[i].value.setText(EquipPiece::plus(bonuses[EquipProxy::ATTRIBUTES[i]]));
  }

  bool isOpen = EquipProxy::isOpen(position_);
  const char* openFigure = general ? "images/equip/heroMa" : "images/equip/heroNone";
  TextureManager::updateImageView(figure_, isOpen ? openFigure : "images/equip/heroLock");
  lock_.setVisible(!isOpen);
  lockTxt_.setText(TextWords::get(Words::opensAtLordLevel, EquipProxy::getOpenLevel(position_)));
  onGuardedTap(btnOneKey_, &EquipMainPanelNewPanel::onWearBest, position_);
}

void EquipMainPanelNewPanel::drawSlot(Slot& slot, int attribute) {
  const auto& equips = proxy<EquipProxy>();
  const EquipInfo* worn = equips.getWorn(position_, attribute);
  slot.sign.setVisible(!worn);
  slot.icon.setVisible(worn);
  if (worn) EquipPiece::showIcon(slot.icon, *worn);
  slot.name.setText(worn ? fmt::format("Lv.{}", worn->level) : EquipPiece::attributeOf(attribute));

  auto inHouse = equips.getSoldiersByPos(EquipProxy::HOUSE);
  const int fittingCount = int(std::ranges::count(inHouse, attribute, &EquipInfo::upproperty));
  slot.badge.show(!worn && EquipProxy::isOpen(position_) ? fittingCount : 0);
}

void EquipMainPanelNewPanel::onSlot(int attribute, const Tap& tap) {
  if (tap.direction != 0) return;  // a swipe
  if (const EquipInfo* worn = proxy<EquipProxy>().getWorn(position_, attribute)) {
    module().show<EquipInfoPanel>(EquipInfoPanel::Open{*this, worn->id});
  } else {
    module().showInstead<EquipSelectPanel>(*this, EquipPlace{position_, attribute});
  }
}

// The area for swipes lies over the page, whose widgets hear the finger, too.
FollowsFinger EquipMainPanelNewPanel::onTouch(const TouchEvent& touch) {
  constexpr float leastSwipe = 30;
  const int direction = touch.swipeDirection(leastSwipe);
  if (touch.kind == TouchEvent::Release && direction != 0) turnBy(-direction);
  return swipe_.hitTest(touch.start);
}

// The general and what he wears make way for the next one; the table and the arrows stay.
void EquipMainPanelNewPanel::turnBy(int posts) {
  constexpr float leaveTime = 0.12f, enterTime = 0.18f, smallScale = 0.9f;
  std::vector<Node*> leaving{&stand_, &lock_};
  for (Slot& slot : slots_) leaving.push_back(&slot.root);
  for (Node* part : leaving) {
    part->stopActions();
    part->run(act::sequence(act::together(act::fadeOut(leaveTime), act::scaleTo(leaveTime, smallScale)),
                            act::together(act::fadeIn(enterTime), act::scaleTo(enterTime, 1))));
  }

  page_.stopActions();
  const auto showPost = [this, posts] {
    position_ = inRing(position_ + posts, EquipProxy::POSITIONS);
    refresh();
  };
  page_.run(act::after(leaveTime, handler(this, showPost)));
}

bool EquipMainPanelNewPanel::isOpenOrSay(int position) {
  if (EquipProxy::isOpen(position)) return true;
  GameUi::current().showSysMessage(
      fmt::format("{}号将领，角色等级{}开放！", position, EquipProxy::getOpenLevel(position)));
  return false;
}

void EquipMainPanelNewPanel::onWearBest(int position) {
  if (isOpenOrSay(position)) proxy<EquipProxy>().wearBest(position);
}

void EquipMainPanelNewPanel::onSets() { UITip::show(handler(this, &EquipMainPanelNewPanel::setsTip)); }

UITip::Content EquipMainPanelNewPanel::setsTip() const {
  auto piecesOfSets = proxy<EquipProxy>().getTaozhuang(position_);
  RichLabelLines lines;
  for (int i = 0; i < int(piecesOfSets.size()); ++i) {
    const Row set = ConfigDataManager::find(ConfigData::SuitsConfig, i + 1);
    lines.push_back({{fmt::format("{} ({}/{})", set.text("name"), piecesOfSets[size_t(i)], EquipProxy::PIECES)}});
  }

  const auto complete = std::ranges::find(piecesOfSets, EquipProxy::PIECES);
  if (complete == piecesOfSets.end()) return {lines, "套装"};
  const int completeSet = int(complete - piecesOfSets.begin()) + 1;
  return {lines, std::string(ConfigDataManager::find(ConfigData::SuitsConfig, completeSet).text("name"))};
}

void EquipMainPanelNewPanel::onLevelUp() {
  if (proxy<EquipProxy>().getGeneralinfoByPos(position_)) {
    module().show<EquipHeroUpPanel>(position_);
  } else {
    GameUi::current().showSysMessage("请上阵武将！");
  }
}

void EquipMainPanelNewPanel::onChangeGeneral() { module().showInstead<EquipHeroGenghuanPanel>(*this, position_); }

void EquipMainPanelNewPanel::onSoul() {
  const GeneralInfo* general = proxy<EquipProxy>().getGeneralinfoByPos(position_);
  if (!general) return GameUi::current().showSysMessage("武将未上阵");
  GameUi::current().openModule(Modules::EquipSoulModule, {general->generalId});
}
