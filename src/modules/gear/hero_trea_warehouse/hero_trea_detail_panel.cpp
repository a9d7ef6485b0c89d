#include "modules/gear/hero_trea_warehouse/hero_trea_detail_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "game/game_ui.h"
#include "game/modules/gear.h"
#include "game/text_words.h"
#include "game/words.h"

// Shares the layout of the panel for worn treasures. Only the buttons say something else.
HeroTreaDetailPanel::HeroTreaDetailPanel(const PanelPlace& place) : BasicPanel(place, "HeroTreasurePanel") {
  setTitle(TextWords::get(Words::treasures));
  setText("trainBtn", TextWords::get(800023));  // 分解
  setText("changeBtn", TextWords::get(3827));   // 佩戴
  onTap(find("trainBtn"), &HeroTreaDetailPanel::onResolve);
  onTap(find("changeBtn"), &HeroTreaDetailPanel::onWear);
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreaDetailPanel::updateView);
}

void HeroTreaDetailPanel::setSubject(int64_t id) {
  treasureId_ = id;
  updateView();
}

void HeroTreaDetailPanel::updateView() {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(treasureId_);
  if (!treasure || treasure->postId != 0) return hide();
  TreasureHead::on(find("head")).show(*treasure);
  TreasureFacts::on(getPanelRoot()).show(*treasure);
}

void HeroTreaDetailPanel::onWear() {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(treasureId_);
  hide();
  if (treasure) {
    GameUi::current().openModule(Modules::HeroTreaPutModule,
                                 {.part = HeroTreasureProxy::getPartByTypeid(treasure->typeid_), .id = treasureId_});
  }
}

void HeroTreaDetailPanel::onResolve() {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(treasureId_);
  hide();
  if (treasure) module().show<UIResolvePreview>(ResolvePreviewData::ofTreasures({*treasure}));
}
