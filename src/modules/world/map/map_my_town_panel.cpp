#include "modules/world/map/map_my_town_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/badge.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/module_jump_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

// Towns at war come first. A town that isn't open yet, or whose state this client doesn't know, counts as open.
auto sortRank(const TownInfo& town) {
  using enum TownInfo::Status;
  constexpr std::array order{AT_WAR, IN_BATTLE, OPEN, RESTS, PROTECTED};
  const bool isKnown = town.townStatus >= OPEN && town.townStatus <= PROTECTED;
  return std::ranges::find(order, isKnown ? town.townStatus : OPEN) - order.begin();
}

}  // namespace

MapMyTownPanel::MapMyTownPanel(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  MsgCenter::addEventListener(AppEvent::PROXY_WARCITY_TOWN_MINE, handler(this, &MapMyTownPanel::onUpdateMyTownPanel));
  MsgCenter::addEventListener(AppEvent::PROXY_WARCITY_RED_POINT, handler(this, &MapMyTownPanel::onWarsChanged));
  if (proxy<RoleProxy>().hasLegion()) {
    listView_.showWaiting();
  } else {
    setText("emptyTxt", TextWords::get(Words::legionFirst));
    fillRows(listView_, std::vector<TownInfo>(), &MapMyTownPanel::drawTown);
  }
  proxy<CityWarProxy>().askOwnTowns();
  showBadge();
}

// When a war has begun or ended, the legion may hold other towns.
void MapMyTownPanel::onWarsChanged() {
  showBadge();
  proxy<CityWarProxy>().askOwnTowns();
}

void MapMyTownPanel::showBadge() { Badge{find("dot")}.show(proxy<CityWarProxy>().getMyTownRedPoint()); }

void MapMyTownPanel::onUpdateMyTownPanel() {
  const auto& wars = proxy<CityWarProxy>();
  const TownTimes& times = wars.getWarOnTimes();
  Text& tip = find("countTipTxt");
  Text& remain = find("remainTxt");
  Text& maximum = find("maxTxt");
  tip.setText(TextWords::get(550035));  // 今日可宣战：
  remain.setText(std::to_string(times.remainTimes));
  remain.setColor(times.remainTimes == 0 ? ColorUtils::wordBadColor : ColorUtils::wordGreenColor);
  maximum.setText("/" + std::to_string(times.maxTimes));
  NodeUtils::alignNodeL2R({&tip, &remain, &maximum}, 4);

  auto towns = wars.getTownInfoList();
  std::ranges::sort(towns, {}, [](const TownInfo& town) { return std::pair(sortRank(town), town.townId); });
  fillRows(listView_, towns, &MapMyTownPanel::drawTown);
}

void MapMyTownPanel::drawTown(TownRow& row, const TownInfo& town) {
  Row place = ConfigDataManager::find(ConfigData::TownWarConfig, town.townId);
  row.nameTxt.setText(place.text("stateName"));
  row.posTxt.setText(TextWords::get(Words::place, town.x, town.y));
  TextureManager::updateImageView(row.townImg,
                                  "images/miniMapIcon/btnCityNormal" + std::to_string(place.num("cityIcon")) + ".png");
  TextureManager::updateImageView(row.stateImg,
                                  "images/map/font_town_state" + std::to_string(town.townStatus) + ".png");
  onTap(row.root, &MapMyTownPanel::onItemImg, town.place());
}

void MapMyTownPanel::onItemImg(WorldTile tile) {
  ModuleJumpManager::showTile(tile);
  close();
}
