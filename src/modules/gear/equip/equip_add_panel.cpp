#include "modules/gear/equip/equip_add_panel.h"

#include "component/widget/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "framework/table_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/gear/equip/equip_info_panel.h"

EquipAddPanel::EquipAddPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("equiphouse");
  onTap(addBtn, &EquipAddPanel::onEnlarge);
}

void EquipAddPanel::refresh() {
  auto all = proxy<EquipProxy>().getEquipAllHome();
  emptyTxt.setVisible(all.empty());
  rows(list, TableUtils::splitData(all, 2), &EquipAddPanel::drawLine);
  updateNums(proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_EQUIPCOUNT));
}
void EquipAddPanel::updateNums(int room) {
  num.setText(fmt::format("{}/{}", proxy<EquipProxy>().getSoldiersByPos(0).size(), room));
}

void EquipAddPanel::drawLine(Line& line, const std::vector<EquipInfo>& equips, int) {
  for (size_t i = 0; i < std::size(line.cells); ++i) {
    Cell& cell = line.cells[i];
    cell.root.setVisible(i < equips.size());
    if (i >= equips.size()) continue;
    cell.piece.show(equips[i]);
    cell.state.setText(
        std::string(ConfigDataManager::find(ConfigData::WarriorsConfig, equips[i].typeid_).text("massage")));
    onTap(cell.root, &EquipAddPanel::onPiece, equips[i]);
  }
}
void EquipAddPanel::onPiece(const EquipInfo& equip) {
  module().show<EquipInfoPanel>(EquipInfoPanel::Open{*this, equip});
}

void EquipAddPanel::onEnlarge() {
  constexpr int price = 50;
  GameUi::current().showMessageBox({.content = TextWords::get(745), .onOk = handler(this, [] {
                                                                      if (UIRecharge::canPay(price))
                                                                        proxy<EquipProxy>().enlargeHouse();
                                                                    })});
}
