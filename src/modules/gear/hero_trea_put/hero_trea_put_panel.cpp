#include "modules/gear/hero_trea_put/hero_trea_put_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/ui_icon.h"
#include "game/game_ui.h"
#include "game/text_words.h"
#include "modules/gear/hero_trea_put/hero_trea_put_module.h"

HeroTreaPutPanel::HeroTreaPutPanel(const PanelPlace& place) : BasicPanel(place) { frame().setTitleImg("chuandai"); }

void HeroTreaPutPanel::onShowHandler() {
  updateView();
  if (tipsPanel.isVisible()) GameUi::current().showSysMessage(TextWords::get(3809));
}
void HeroTreaPutPanel::updateView() {
  auto all = proxy<HeroTreasureProxy>().getTreasureInfosList(module<HeroTreaPutModule>().slot().part);
  tipsPanel.setVisible(all.empty());
  rows(list, all, &HeroTreaPutPanel::drawTreasure);
}

void HeroTreaPutPanel::drawTreasure(Line& line, const TreasureInfo& treasure, int) {
  bool isWorn = treasure.postId != 0;
  UIIcon& icon = UIIcon::on(line.icon);
  icon.updateData({GamePowerConfig::HeroTreasure, treasure.typeid_, 1}, {.showNum = false, .isTouchable = false});
  icon.writeName(line.name);
  TreasureFacts::on(line.facts).show(treasure, TreasureFacts::SHORT);
  TreasureFacts::renderStars(line.stars, treasure);
  line.owner.setText(isWorn ? fmt::format("{}号位", treasure.postId) : "");
  TextureManager::updateImageView(
      line.post, isWorn ? fmt::format("images/component/hero_{}.png", treasure.postId) : "images/newGui1/none.png");
  line.put.setVisible(!isWorn);
  line.off.setVisible(isWorn);
  onTap(line.put, &HeroTreaPutPanel::onPut, treasure.id);
  onTap(line.off, &HeroTreaPutPanel::onOff, treasure.id);
}

void HeroTreaPutPanel::onPut(int64_t id) {
  proxy<HeroTreasureProxy>().putOn(id, module<HeroTreaPutModule>().slot().position);
}
void HeroTreaPutPanel::onOff(int64_t id) { proxy<HeroTreasureProxy>().putOn(id, 0); }
