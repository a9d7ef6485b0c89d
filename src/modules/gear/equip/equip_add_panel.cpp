#include "modules/gear/equip/equip_add_panel.h"

#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/gear/equip/equip_info_panel.h"

EquipAddPanel::EquipAddPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("equiphouse");
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipAddPanel::refresh);
  listen(AppEvent::PROXY_EQUIP_HOUSE, &EquipAddPanel::updateNums);
}

void EquipAddPanel::refresh() {
  auto pieces = proxy<EquipProxy>().getEquipAllHome();
  fillCells(list_, pieces, &EquipAddPanel::drawCell, "item");
  updateNums(proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_EQUIPCOUNT));
}

void EquipAddPanel::updateNums(int room) {
  const auto pieces = proxy<EquipProxy>().getSoldiersByPos(EquipProxy::HOUSE);  // a "soldier" is a piece
  num_.setText(fmt::format("{}/{}", pieces.size(), room));
  offerOn(addBtn_, this, &EquipAddPanel::moreRoomOffer);
}

void EquipAddPanel::drawCell(Cell& cell, const EquipInfo& equip) {
  cell.piece.show(equip);
  // What the piece does, such as 提升武将攻击.
  cell.state.setText(ConfigDataManager::find(ConfigData::WarriorsConfig, equip.typeid_).text("massage"));
  onTap(cell.root, &EquipAddPanel::onPiece, equip.id);
}

void EquipAddPanel::onPiece(int64_t id) { module().show<EquipInfoPanel>(EquipInfoPanel::Open{*this, id}); }

std::optional<Offer> EquipAddPanel::moreRoomOffer() const {
  constexpr int price = 50;  // the question's text names it, too
  return Offer{.key = {"room"},
               .level = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_EQUIPCOUNT),
               .gold = price,
               .content = TextWords::get(745),  // 是否花费50元宝扩充装备库？
               .onYes = handler([] { proxy<EquipProxy>().enlargeHouse(); })};
}
