#include "modules/world/map/map_goal_info_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/army/map_attack.h"
#include "component/widget/image_paths.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/world/map/map_module.h"

MapGoalInfoPanel::MapGoalInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(320));                         // 目标信息
  setText("goal/fightCaption", TextWords::get(290062));  // 守军战力：
  setText("goal/richTipTxt", TextWords::get(8788));      // 占领富饶的资源点，采集更快

  onTap(find("goal/attackBtn"), &MapGoalInfoPanel::onAttack);
  onGuardedTap(find("goal/spyBtn"), &MapGoalInfoPanel::onSpy);
  onTap(find("goal/collectBtn"), &MapGoalInfoPanel::showPage, Page::MARK);
  onTap(find("goal/richTipBtn"), &MapGoalInfoPanel::onRichTip);
  onTap(shareBtn_, &MapGoalInfoPanel::onShare);
  onTap(find("mark/backBtn"), &MapGoalInfoPanel::showPage, Page::GOAL);
  onGuardedTap(find("mark/saveBtn"), &MapGoalInfoPanel::onSave);
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag)
    onGuardedTap(find("mark/tag" + std::to_string(tag)), &MapGoalInfoPanel::onTag, tag);

  listen(AppEvent::PROXY_WORLD_TILES, &MapGoalInfoPanel::onTilesChanged);
  listen(AppEvent::PROXY_WORLD_CITY_MOVED, &MapGoalInfoPanel::refreshGoal);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MapGoalInfoPanel::refreshGoal);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &MapGoalInfoPanel::refreshGoal);
}

void MapGoalInfoPanel::refreshGoal() {
  if (find("goal")->isVisible()) showGoal();
}

// The holder and the riches of a resource point can change, and a player's city can be gone.
void MapGoalInfoPanel::onTilesChanged() {
  WorldTileInfo current = proxy<WorldProxy>().tile(tile_.place());
  if (owner_) {
    if (current.buildingInfo && current.buildingInfo->playerId == owner_->playerId) return;
    say(Words::cityMoved);
    return hide();
  }
  if (current.tileType != WorldTileType::Resource) return hide();
  if (current == tile_) return;
  tile_ = current;
  refreshGoal();
}

void MapGoalInfoPanel::setSubject(const WorldTileInfo& tile, Page page) {
  tile_ = tile;
  owner_.reset();
  showPage(page);
}

void MapGoalInfoPanel::setSubject(const WorldTileInfo& tile, const PlayerBriefInfo& owner) {
  tile_ = tile;
  owner_ = owner;
  showPage(Page::MARK);
}

void MapGoalInfoPanel::showPage(Page page) {
  find("goal")->setVisible(page == Page::GOAL);
  find("mark")->setVisible(page == Page::MARK);

  Node& back = find("mark/backBtn");
  Node& save = find("mark/saveBtn");
  back.setVisible(!owner_);
  save.setX(owner_ ? find("mark")->width() / 2 : find("mark")->width() - back.x());

  showMarkedTags();
  setText("nameTxt", currentMark().name);
  showNameColor();
  setText("posTxt", TextWords::get(Words::place, tile_.x, tile_.y));

  Sprite& picture = find("picture");
  if (owner_) {
    TextureManager::updateImageView(picture, ImagePaths::getWorldBuildingUrl(tile_.buildingInfo->buildIcon));
  } else {
    Row point = tile_.resInfo.config();
    TextureManager::updateImageView(picture,
                                    ImagePaths::getWorldResourceUrl(point ? point.num("icon") : tile_.resInfo.restype));
  }

  if (page == Page::GOAL) showGoal();
}

void MapGoalInfoPanel::showGoal() {
  const RoleProxy& role = proxy<RoleProxy>();
  int seconds = role.calcNeedTime(MarchingType::World, role.getWorldTilePos(), tile_.place());
  setText("goal/timeTxt", TimeUtils::getStandardFormatTimeString6(seconds));

  Row point = tile_.resInfo.config();
  Row guards = ConfigDataManager::find(ConfigData::MonsterGroupConfig, tile_.monsterGroupId);
  int64_t force = guards ? guards.num("force") : point.num("fitCombat");
  Text& fight = find("goal/fightTxt");
  fight.setText(StringUtils::formatNumberByK(double(force)));
  bool areGuardsWeaker = force < role.getRoleAttrValue(PlayerPowerDefine::POWER_highestCapacity);
  fight.setColor(areGuardsWeaker ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor);

  showRiches(tile_.loyaltyCount);
  showNameColor();
}

// Each level of riches has an equal part of the bar, however many points it spans.
void MapGoalInfoPanel::showRiches(int loyalty) {
  struct Bounds {
    int least = 0, most = 0;
    FIELDS(least, most)
  };

  int levels = 0, reachedLevel = 0;
  float partReached = 0;  // how far the point has come within that level, from 0 to 1
  Row currentLevel = WorldProxy::getLoyaltyConfigInfo(loyalty);
  for (Row level : ConfigDataManager::table(ConfigData::WorldHeavyResConfig)) {
    const auto& bounds = level.cell<Bounds>("loyaltyNeed");
    ++levels;
    if (level == currentLevel) {
      reachedLevel = levels;
      partReached = float(loyalty - bounds.least) / float(std::max(1, bounds.most - bounds.least));
    }
    Text& label = find("goal/levelTxt" + std::to_string(levels));
    label.setText(TextWords::get(401300, levels, StringUtils::formatNumberByK(bounds.least)));  // {}级 {}
    label.setColor(ColorUtils::getColorByQuality(level.num("type")));
  }

  ProgressBar& bar = find("goal/richBar/bar");
  const float reachedLevels = float(reachedLevel - 1) + partReached;
  bar.setPercent(reachedLevel ? 100 * reachedLevels / float(std::max(1, levels)) : 0);
  setText("goal/richBar/num", StringUtils::formatNumberByK3(loyalty));

  Text& riches = find("goal/richTxt");
  constexpr int beforeLevels = 8700;           // 8701: 富饶1级，采集效率
  std::string caption = TextWords::get(8789);  // 富饶度
  if (currentLevel)
    caption = fmt::format("{}{}%", TextWords::get(beforeLevels + reachedLevel), currentLevel.num("collectAdd") + 100);
  riches.setText(caption);
  riches.setColor(ColorUtils::getColorByQuality(currentLevel.num("type")));
}

void MapGoalInfoPanel::showNameColor() {
  Row riches = owner_ ? Row() : WorldProxy::getLoyaltyConfigInfo(tile_.loyaltyCount);
  Text& name = find("nameTxt");
  name.setColor(riches ? ColorUtils::getColorByQuality(riches.num("type")) : name.ownColor());
}

// A place that is marked already keeps its tags unless the player changes them.
void MapGoalInfoPanel::showMarkedTags() {
  const WorldCollectionInfo* savedMark = proxy<FriendProxy>().findMark(currentMark());
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag) {
    tags_[tag - 1] = savedMark && std::ranges::count(savedMark->tags, tag) > 0;
    showTag(tag);
  }
}

void MapGoalInfoPanel::onTag(int tag) {
  tags_[tag - 1] = !tags_[tag - 1];
  showTag(tag);
}

void MapGoalInfoPanel::showTag(int tag) { find("mark/tag" + std::to_string(tag) + "/on")->setVisible(tags_[tag - 1]); }

WorldCollectionInfo MapGoalInfoPanel::currentMark() const {
  WorldCollectionInfo mark{.tileX = tile_.x, .tileY = tile_.y};
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag)
    if (tags_[tag - 1]) mark.tags.push_back(tag);

  if (owner_) {
    mark.name = tile_.buildingInfo->name;
    mark.level = tile_.buildingInfo->level;
    mark.iconId = owner_->iconId;
    mark.power = owner_->capacity;
    mark.legionName = owner_->legion;
    mark.playerId = owner_->playerId;
    return mark;
  }

  Row point = tile_.resInfo.config();
  mark.name = point.text("name");
  mark.level = tile_.resInfo.level;
  mark.isPerson = WorldCollectionInfo::RESOURCE;
  mark.iconId = 1;  // isn't shown: the mark has the picture of buildingType
  mark.buildingType = point.num("restype");
  return mark;
}

void MapGoalInfoPanel::onAttack() {
  if (!MapAttack::isInReachOrSay(tile_.resInfo.level)) return;
  // 不能攻打自己或盟友占领的资源点
  if (proxy<MarchProxy>().isTeammateRes({.tile = tile_.place(), .legionName = tile_.legionName})) return say(342);
  hide();
  module<MapModule>().actions.attackResource(tile_);
}

void MapGoalInfoPanel::onSpy() {
  hide();
  module<MapModule>().actions.spy(tile_);
}

void MapGoalInfoPanel::onShare() {
  UISharePanel::show(shareBtn_, {.type = ChatShareType::RESOURCE_TYPE, .postinfo = tile_.place()});
}

void MapGoalInfoPanel::onSave() {
  proxy<FriendProxy>().saveWorldCollectionInfo(currentMark());
  hide();
}

// 资源点的富饶度会提高采集效率 and what else there is to know of it
void MapGoalInfoPanel::onRichTip() { UITip::showTexts(8706, 8710, Words::notice); }
