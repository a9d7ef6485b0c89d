#include "modules/world/map/map_search_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/image_paths.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/world/map/map_panel.h"

namespace {
// A resource point's iconId is its row in the table.
Row pointOf(const WorldSearchInfo& info) {
  return ConfigDataManager::find(ConfigData::ResourcePointConfig, info.iconId);
}
}  // namespace

MapSearchPanel::MapSearchPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(314));   // 附近搜索
  tabs_.add(TextWords::get(311));  // 城池
  tabs_.add(TextWords::get(322));  // 资源点
  tabs_.select(0);
  tabs_.onSelected = handler(this, &MapSearchPanel::showList);
  onTap(find("changeBtn"), &MapSearchPanel::onSearchOthers);
  listen(AppEvent::PROXY_WORLD_FOUND, &MapSearchPanel::updateTileInfos);
}

void MapSearchPanel::onShowHandler() {
  searchCentre_ = module().getPanel<MapPanel>().getCurTilePos();
  found_.reset();  // what was found near another place
  showList();
  proxy<ScoutProxy>().search(searchCentre_);
}

void MapSearchPanel::onSearchOthers() { proxy<ScoutProxy>().searchOthers(searchCentre_); }

void MapSearchPanel::updateTileInfos(const WorldFound& found) {
  if (found.around != searchCentre_) return;  // the answer to an earlier search
  found_ = found.infos;
  showList();
}

void MapSearchPanel::showList() {
  int type = std::max(0, tabs_.selected());  // the tabs have the order of WorldSearchInfo's types
  if (!found_) return list_.showWaiting();

  std::vector<WorldSearchInfo> shown;
  std::ranges::copy_if(*found_, std::back_inserter(shown), [type](auto& info) { return info.type == type; });
  if (type == WorldSearchInfo::RESOURCE)
    std::ranges::stable_sort(shown, {}, [](const WorldSearchInfo& info) { return pointOf(info).num("icon"); });

  fillRows(list_, std::move(shown), &MapSearchPanel::drawResult);
  list_.jumpToTop();
}

void MapSearchPanel::drawResult(ResultRow& row, const WorldSearchInfo& info) {
  bool isCity = info.type == WorldSearchInfo::CITY;
  row.head.setVisible(isCity);
  row.boom.setVisible(isCity);
  row.picture.setVisible(!isCity);

  if (isCity) {
    UIHeadImg::on(row.head).updateData({.icon = info.iconId, .playerId = info.playerId});
    ProgressBar& bar = row.boom.find("bar");
    bar.setProgress(info.devValue, info.devLimit);
    Text& num = row.boom.find("num");
    num.setText(std::to_string(info.devValue) + "/" + std::to_string(info.devLimit));
  } else {
    TextureManager::updateImageView(row.picture, ImagePaths::getWorldResourceUrl(pointOf(info).num("icon")));
  }

  row.name.setText(isCity ? info.playerName : pointOf(info).text("name"));
  row.levelOrPlace.setText(isCity ? TextWords::get(Words::level, info.level)
                                  : TextWords::get(Words::place, info.x, info.y));
  row.time.setText(TimeUtils::getStandardFormatTimeString6(info.time));
  onTap(row.watch, &MapSearchPanel::onWatch, WorldTile{info.x, info.y});
}

void MapSearchPanel::onWatch(WorldTile tile) {
  module().getPanel<MapPanel>().showTile(tile);
  hide();
}
