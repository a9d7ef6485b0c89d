#include "modules/gear/hero_trea_warehouse/hero_trea_detail_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "game/text_words.h"

// It looks as it does when it is worn, but for the buttons.
HeroTreaDetailPanel::HeroTreaDetailPanel(const PanelPlace& place) : BasicPanel(place, "HeroTreasurePanel") {
  setTitle(TextWords::get(3803));
  find("changeBtn")->setVisible(false);
  Button& resolveBtn = find("trainBtn");
  resolveBtn.setText("分解");
  resolveBtn.setX(getPanelRoot().width() / 2);
  onTap(resolveBtn, &HeroTreaDetailPanel::onResolve);
}

void HeroTreaDetailPanel::onShow(int64_t id) {
  id_ = id;
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(id);
  if (!treasure) return;
  TreasureHead::on(find("head")).show(*treasure);
  TreasureFacts::on(getPanelRoot()).show(*treasure);
}

void HeroTreaDetailPanel::onResolve() {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(id_);
  hide();
  if (treasure) module().show<UIResolvePreview>(ResolvePreviewData::ofTreasures({*treasure}));
}
