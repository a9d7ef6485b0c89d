#include "modules/heroes/hero/hero_team_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "game/proxy/city/building_proxy.h"

HeroTeamPanel::HeroTeamPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle("武将布阵");
  drag_.isOpen = handler(this, &HeroTeamPanel::isPostOpen);
  drag_.onSwap = handler(this, &HeroTeamPanel::onSwap);
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroTeamPanel::initPosView);
  listen(AppEvent::BUILDING_LEVEL_UP, &HeroTeamPanel::initPosView);  // a new level may open places
  listen(AppEvent::PROXY_HERO_POS_CHANGE, &HeroTeamPanel::initPosView);
}

void HeroTeamPanel::initPosView() {
  auto open = proxy<HeroProxy>().getUnlockPos();
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post) {
    Tile& tile = drag_.slot(post).getOrAttach<Tile>();
    bool isOpen = open[size_t(post) - 1];
    const HeroInfo* hero = isOpen ? proxy<HeroProxy>().getHeroInfoWithPos(post) : nullptr;

    tile.lock.setVisible(!isOpen);
    tile.icon.setVisible(hero);
    tile.number.setVisible(isOpen && !hero);

    if (isOpen) {
      drawNumber(post);
    } else {
      tile.caption.setText(TextWords::get(3201));  // 未解锁
    }
    tile.caption.setColor(isOpen ? ColorUtils::wordWhiteColor : ColorUtils::wordBadColor);

    if (hero) {
      UIIcon::on(tile.icon).updateData({GamePowerConfig::Hero, hero->heroId, 1},
                                       {.showNum = false, .isTouchable = false});
    }
  }
}

void HeroTeamPanel::drawNumber(int post) {
  Tile& tile = drag_.slot(post).getOrAttach<Tile>();
  TextureManager::updateImageView(tile.number, fmt::format("images/newGui2/SpBuDuiNum{}.png", post));
  tile.caption.setText(fmt::format("{}号位", post));
}

bool HeroTeamPanel::isPostOpen(int post) { return proxy<HeroProxy>().getUnlockPos()[size_t(post) - 1]; }

bool HeroTeamPanel::onSwap(const DragSwap& swap) {
  auto& heroes = proxy<HeroProxy>();
  std::vector<HeroPlace> places;
  if (const HeroInfo* replaced = heroes.getHeroInfoWithPos(swap.to)) places.push_back({replaced->heroDbId, swap.from});
  if (const HeroInfo* dragged = heroes.getHeroInfoWithPos(swap.from)) places.push_back({dragged->heroDbId, swap.to});
  if (places.empty()) return false;
  const bool isSent = heroes.moveHeroes(places);
  if (!isSent) return false;
  for (int post : {swap.from, swap.to}) drawNumber(post);  // the tiles change places, the numbers don't
  return true;
}
