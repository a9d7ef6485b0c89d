#include "modules/gear/hero_trea_put/hero_trea_put_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/treasure_view.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/city/building_proxy.h"
#include "modules/gear/hero_trea_put/hero_trea_put_module.h"

HeroTreaPutPanel::HeroTreaPutPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("chuandai");
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post)
    onTap(posts_[size_t(post) - 1].root, &HeroTreaPutPanel::onPost, post, {.lockMs = 0});
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreaPutPanel::updateView);
  listen(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, &HeroTreaPutPanel::updateView);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroTreaPutPanel::updateView);
  listen(AppEvent::BUILDING_LEVEL_UP, &HeroTreaPutPanel::updateView);  // a new level may open posts
}

void HeroTreaPutPanel::onShowHandler() {
  updateView();
  const HeroTreaPutOpen& slot = module<HeroTreaPutModule>().slot();
  auto treasures = proxy<HeroTreasureProxy>().getTreasureInfosList(slot.part);
  auto wanted = std::ranges::find(treasures, slot.id, &TreasureInfo::id);
  list_.jumpToRow(wanted == treasures.end() ? 0 : int(wanted - treasures.begin()));
}

void HeroTreaPutPanel::updateView() {
  const HeroTreaPutOpen& slot = module<HeroTreaPutModule>().slot();
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post) {
    posts_[size_t(post) - 1].show(post);
    posts_[size_t(post) - 1].selected.setVisible(post == slot.position);
  }
  fillRows(list_, proxy<HeroTreasureProxy>().getTreasureInfosList(slot.part), &HeroTreaPutPanel::drawTreasure);
}

void HeroTreaPutPanel::drawTreasure(Line& line, const TreasureInfo& treasure) {
  bool isWorn = treasure.postId != 0;
  UIIcon::on(line.icon).updateWithName({GamePowerConfig::HeroTreasure, treasure.typeid_, 1}, line.name,
                                       {.showNum = false, .isTouchable = false});
  TreasureFacts::on(line.facts).show(treasure, TreasureFacts::SHORT);
  TreasureFacts::renderStars(line.stars, treasure);

  line.owner.setText(isWorn ? fmt::format("{}号位", treasure.postId) : "");
  TextureManager::updateImageView(
      line.post, isWorn ? fmt::format("images/component/hero_{}.png", treasure.postId) : "images/newGui1/none.png");

  line.put.setVisible(!isWorn);
  line.off.setVisible(isWorn);
  onGuardedTap(line.put, &HeroTreaPutPanel::onPut, treasure.id);
  onGuardedTap(line.off, &HeroTreaPutPanel::onTakeOff, treasure.id);
}

void HeroTreaPutPanel::onPost(int position) {
  if (!HeroPost::isUnlockedOrSay(position)) return;
  module<HeroTreaPutModule>().choosePosition(position);
  updateView();
}

void HeroTreaPutPanel::onPut(int64_t id) {
  proxy<HeroTreasureProxy>().putOn(id, module<HeroTreaPutModule>().slot().position);
}

void HeroTreaPutPanel::onTakeOff(int64_t id) { proxy<HeroTreasureProxy>().takeOff(id); }
