#include "modules/gear/equip/equip_select_panel.h"

#include "game/text_words.h"
#include "platform/scene/action.h"

EquipSelectPanel::EquipSelectPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("equiphouse");
  onGuardedTap(changeBtn_, &EquipSelectPanel::onChange);
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipSelectPanel::wearResp);
}

void EquipSelectPanel::onShowHandler() {
  const EquipInfo* worn = proxy<EquipProxy>().getWorn(place_.position, place_.attribute);
  wornId_ = worn ? worn->id : 0;
  wornPiece_.stopActions();
  wornPiece_.setPosition(wornHome_);
  wornPiece_.setOpacity(255);
  drawWorn();
  drawList();
}

// What is worn follows the model: the old piece leaves to the left, the new one comes from above.
void EquipSelectPanel::wearResp() {
  const EquipInfo* worn = proxy<EquipProxy>().getWorn(place_.position, place_.attribute);
  const int64_t formerId = wornId_;
  wornId_ = worn ? worn->id : 0;
  drawList();
  if (wornId_ == formerId) return drawWorn();

  constexpr float time = 0.2f;
  constexpr Vec2 away{-120, 0}, above{0, 60};
  float leaveTime = formerId != 0 ? time : 0;
  wornPiece_.stopActions();
  wornPiece_.run(act::sequence(act::together(act::moveTo(leaveTime, wornHome_ + away), act::fadeOut(leaveTime)),
                               act::call(handler(this, &EquipSelectPanel::drawWorn)), act::place(wornHome_ + above),
                               act::together(act::moveTo(time, wornHome_), act::fadeIn(time))));
}

void EquipSelectPanel::drawWorn() {
  const EquipInfo* worn = proxy<EquipProxy>().getSoldierById(wornId_);  // a "soldier" is a piece
  wornPiece_.setVisible(worn);
  nobody_.setVisible(!worn);
  nobody_.setText(fmt::format("第{}号武将未穿戴", place_.position));
  if (!worn) return;
  wornPiece_.getOrAttach<EquipPiece>().show(*worn);
  holder_.setText(fmt::format("第{}号武将穿戴中", place_.position));
}

void EquipSelectPanel::drawList() {
  const std::vector<EquipInfo> fitting = proxy<EquipProxy>().getSoldierByAttr(place_.attribute, place_.position);
  fillCells(list_, fitting, &EquipSelectPanel::drawCell, "item");
  onGuardedTap(takeOffBtn_, &EquipSelectPanel::onTakeOff, wornId_);
  changeBtn_.setText(wornId_ != 0 ? TextWords::get(420018) : "穿戴");  // 更换
}

void EquipSelectPanel::drawCell(Cell& cell, const EquipInfo& equip) {
  cell.piece.show(equip);
  cell.chosen.setVisible(equip.id == chosenId_);
  cell.state.setText(equip.position == 0 ? "空闲" : std::to_string(equip.position) + TextWords::get(741));  // 号武将
  onGuardedTap(cell.root, &EquipSelectPanel::onPiece, equip.id);
}

void EquipSelectPanel::onPiece(int64_t id) {
  chosenId_ = id;
  drawList();
}

void EquipSelectPanel::onChange() {
  const EquipInfo* chosen = proxy<EquipProxy>().getSoldierById(chosenId_);
  if (!chosen) return GameUi::current().showSysMessage("请选择你需要更换的装备！");
  if (!EquipMainPanelNewPanel::isOpenOrSay(place_.position)) return;
  const bool isSent = proxy<EquipProxy>().wear(*chosen, place_.position);
  if (!isSent) return;
  chosenId_ = 0;
  drawList();
}

void EquipSelectPanel::onTakeOff(int64_t id) {
  if (id == 0) return GameUi::current().showSysMessage("没有可卸下的装备！");
  proxy<EquipProxy>().takeOff(id);
}
