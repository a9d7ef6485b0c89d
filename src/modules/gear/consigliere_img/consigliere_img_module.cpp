#include "modules/gear/consigliere_img/consigliere_img_module.h"

#include "component/widget/ui_adviser_info.h"
#include "framework/table_utils.h"

ConsigliereImgModule::ConsigliereImgModule() {
  moduleLevel = ModuleLevel::FREE_LEVEL;
  uiLayerName = ModuleLayer::UI_3_LAYER;
  showActionType = ModuleShowType::LEFT;
  reshowPanels = true;  // somebody may have come meanwhile
  panels<ConsigliereImgAllPanel>();
}

ConsigliereImgAllPanel::ConsigliereImgAllPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setTitleImg("tujian");
}

void ConsigliereImgAllPanel::onShowHandler() {
  rows(list, TableUtils::splitData(ConsigliereProxy::getAllSortConsig(), 3), &ConsigliereImgAllPanel::drawRow);
}
void ConsigliereImgAllPanel::drawRow(AdviserRow& row, const std::vector<Row>& kinds, int) {
  for (size_t i = 0; i < std::size(row.cells); ++i) {
    AdviserRow::Cell& cell = row.cells[i];
    cell.root.setVisible(i < kinds.size());
    if (i >= kinds.size()) continue;
    int typeId = kinds[i].num("ID");
    bool isOwned = proxy<ConsigliereProxy>().getInfoByTypeId(typeId);
    AdviserCard::on(cell.card).show({.typeId = typeId, .showGround = true, .greyed = !isOwned});
    onTap(cell.root, &ConsigliereImgAllPanel::onLook, typeId);
  }
}
void ConsigliereImgAllPanel::onLook(int typeId) {
  module().show<UIAdviserInfo>(AdviserInfoOpen{.adviser = {.typeId = typeId}});
}
