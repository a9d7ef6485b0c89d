#include "modules/gear/consigliere_img/consigliere_img_module.h"

#include "component/widget/gear/ui_adviser_info.h"

ConsigliereImgAllPanel::ConsigliereImgAllPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("tujian");
  listen(AppEvent::PROXY_GET_CONINFO, &ConsigliereImgAllPanel::onShowHandler);
}

void ConsigliereImgAllPanel::onShowHandler() {
  fillCells(list_, ConsigliereProxy::getAllSortConsig(), &ConsigliereImgAllPanel::drawCell);
}

void ConsigliereImgAllPanel::drawCell(AdviserCell& cell, const Row& kind) {
  int typeId = kind.num("ID");
  bool isOwned = proxy<ConsigliereProxy>().getInfoByTypeId(typeId);
  AdviserCard::on(cell.card).show({.typeId = typeId, .showGround = true, .greyed = !isOwned});
  onTap(cell.root, &ConsigliereImgAllPanel::onAdviser, typeId);
}

void ConsigliereImgAllPanel::onAdviser(int typeId) {
  module().show<UIAdviserInfo>(AdviserInfoOpen{.adviser = {.typeId = typeId}});
}
