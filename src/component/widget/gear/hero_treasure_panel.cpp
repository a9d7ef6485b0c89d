#include "component/widget/gear/hero_treasure_panel.h"

#include "component/widget/gear/treasure_view.h"
#include "game/game_ui.h"
#include "game/modules/gear.h"
#include "game/text_words.h"
#include "game/words.h"

HeroTreasurePanel::HeroTreasurePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::treasures));
  onTap(find("trainBtn"), &HeroTreasurePanel::onTrain);
  onTap(find("changeBtn"), &HeroTreasurePanel::onChange);
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreasurePanel::updateView);
  listen(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, &HeroTreasurePanel::updateView);
}

void HeroTreasurePanel::setSubject(int64_t id) {
  treasureDbId_ = id;
  updateView();
}

void HeroTreasurePanel::updateView() {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(treasureDbId_);
  if (!treasure || treasure->postId == 0) return hide();
  TreasureHead::on(find("head")).show(*treasure);
  TreasureFacts::on(getPanelRoot()).show(*treasure);
}

void HeroTreasurePanel::onTrain() { GameUi::current().openModule(Modules::HeroTreaTrainModule, {treasureDbId_}); }

void HeroTreasurePanel::onChange() {
  if (const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(treasureDbId_)) {
    GameUi::current().openModule(Modules::HeroTreaPutModule,
                                 {treasure->postId, HeroTreasureProxy::getPartByTypeid(treasure->typeid_)});
  }
}
