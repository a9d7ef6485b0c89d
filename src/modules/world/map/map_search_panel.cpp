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
  onHarmlessTap(find("changeBtn"), &MapSearchPanel::onChange);
  listen(AppEvent::PROXY_WORLD_FOUND, &MapSearchPanel::updateTileInfos);
}

void MapSearchPanel::onShowHandler() {
  around_ = module().getPanel<MapPanel>().getCurTilePos();
  found_.reset();  // was found near another place
  showList();
  proxy<ScoutProxy>().search(around_);
}

void MapSearchPanel::onChange() { proxy<ScoutProxy>().searchOthers(around_); }

void MapSearchPanel::updateTileInfos(const WorldFound& found) {
  if (found.around != around_) return;  // the answer to an earlier search
  found_ = found.infos;
  showList();
}

void MapSearchPanel::showList() {
  int type = std::max(0, tabs_.selected());
  if (!found_) return list_.showWaiting();

  std::vector<WorldSearchInfo> shown;
  std::ranges::copy_if(*found_, std::back_inserter(shown), [type](auto& info) { return info.type == type; });
  if (type == WorldSearchInfo::RESOURCE)
    std::ranges::stable_sort(shown, {}, [](const WorldSearchInfo& info) { return pointOf(info).num("icon"); });

  fillRows(list_, std::move(shown), &MapSearchPanel::draw);
  list_.jumpToTop();
}

void MapSearchPanel::draw(Line& line, const WorldSearchInfo& info) {
  bool isCity = info.type == WorldSearchInfo::CITY;
  line.head.setVisible(isCity);
  line.boom.setVisible(isCity);
  line.picture.setVisible(!isCity);

  if (isCity) {
    UIHeadImg::on(line.head).updateData({.icon = info.iconId, .playerId = info.playerId});
    ProgressBar& bar = line.boom.find("bar");
    bar.setProgress(info.devValue, info.devLimit);
    Text& num = line.boom.find("num");
    num.setText(std::to_string(info.devValue) + "/" + std::to_string(info.devLimit));
  } else {
    TextureManager::updateImageView(line.picture, ImagePaths::getWorldResourceUrl(pointOf(info).num("icon")));
  }

  line.name.setText(isCity ? info.playerName : pointOf(info).text("name"));
  line.levelOrPlace.setText(isCity ? TextWords::get(Words::level, info.level)
                                   : TextWords::get(Words::place, info.x, info.y));
  line.time.setText(TimeUtils::getStandardFormatTimeString6(info.time));
  onHarmlessTap(line.watch, &MapSearchPanel::onWatch, WorldTile{info.x, info.y});
}

void MapSearchPanel::onWatch(WorldTile tile) {
  module().getPanel<MapPanel>().showTile(tile);
  hide();
}
