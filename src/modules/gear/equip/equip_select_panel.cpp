#include "modules/gear/equip/equip_select_panel.h"

#include "game/text_words.h"
#include "platform/scene/action.h"

EquipSelectPanel::EquipSelectPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("equiphouse");
  onTap(changeBtn_, &EquipSelectPanel::onChange);
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipSelectPanel::wearResp);
}

void EquipSelectPanel::onShowHandler() {
  const EquipInfo* now = proxy<EquipProxy>().getWorn(at_.position, at_.attribute);
  worn_ = now ? now->id : 0;
  wornPiece_.stopActions();
  wornPiece_.setPosition(home_);
  wornPiece_.setOpacity(255);
  drawWorn();
  drawList();
}

// What is worn follows the model: the old piece leaves to the left, the new one comes from above.
void EquipSelectPanel::wearResp() {
  const EquipInfo* now = proxy<EquipProxy>().getWorn(at_.position, at_.attribute);
  int64_t before = std::exchange(worn_, now ? now->id : 0);
  drawList();
  if (before == worn_) return drawWorn();

  constexpr float time = 0.2f;
  constexpr Vec2 away{-120, 0}, above{0, 60};
  float leaveTime = before != 0 ? time : 0;
  wornPiece_.stopActions();
  wornPiece_.run(act::sequence(act::together(act::moveTo(leaveTime, home_ + away), act::fadeOut(leaveTime)),
                               act::call(handler(this, &EquipSelectPanel::drawWorn)), act::place(home_ + above),
                               act::together(act::moveTo(time, home_), act::fadeIn(time))));
}

void EquipSelectPanel::drawWorn() {
  const EquipInfo* now = proxy<EquipProxy>().getSoldierById(worn_);  // a "soldier" is a piece
  wornPiece_.setVisible(now);
  nobody_.setVisible(!now);
  nobody_.setText(fmt::format("第{}号武将未穿戴", at_.position));
  if (!now) return;
  wornPiece_.getOrAttach<EquipPiece>().show(*now);
  holder_.setText(fmt::format("第{}号武将穿戴中", at_.position));
}

void EquipSelectPanel::drawList() {
  const std::vector<EquipInfo> fitting = proxy<EquipProxy>().getSoldierByAttr(at_.attribute, at_.position);
  fillCells(list_, fitting, &EquipSelectPanel::drawCell, "item");
  onTap(takeOffBtn_, &EquipSelectPanel::onTakeOff, worn_);
  changeBtn_.setText(worn_ != 0 ? TextWords::get(420018) : "穿戴");  // 更换
}

void EquipSelectPanel::drawCell(Cell& cell, const EquipInfo& equip) {
  cell.piece.show(equip);
  cell.chosen.setVisible(equip.id == chosen_);
  cell.state.setText(equip.position == 0 ? "空闲" : std::to_string(equip.position) + TextWords::get(741));  // 号武将
  onTap(cell.root, &EquipSelectPanel::onPiece, equip.id);
}

void EquipSelectPanel::onPiece(int64_t id) {
  chosen_ = id;
  drawList();
}

void EquipSelectPanel::onChange() {
  const EquipInfo* chosen = proxy<EquipProxy>().getSoldierById(chosen_);
  if (!chosen) return GameUi::current().showSysMessage("请选择你需要更换的装备！");
  if (!EquipMainPanelNewPanel::isOpenOrSay(at_.position) || !proxy<EquipProxy>().wear(*chosen, at_.position)) return;
  chosen_ = 0;
  drawList();
}

void EquipSelectPanel::onTakeOff(int64_t piece) {
  if (piece == 0) return GameUi::current().showSysMessage("没有可卸下的装备！");
  proxy<EquipProxy>().takeOff(piece);
}
