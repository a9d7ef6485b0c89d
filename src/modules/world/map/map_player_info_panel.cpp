#include "modules/world/map/map_player_info_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/image_paths.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "game/game_ui.h"
#include "game/modules/army.h"
#include "game/modules/city.h"
#include "game/modules/legion.h"
#include "game/modules/social.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/world/map/map_goal_info_panel.h"
#include "modules/world/map/map_module.h"

MapPlayerInfoPanel::MapPlayerInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::playerInfo));
  setText("powerCaption", TextWords::get(Words::power));
  setText("legionCaption", TextWords::get(Words::legionOf));
  setText("posCaption", TextWords::get(138));          // 坐标：
  tabs_.add(find("actions"), TextWords::get(291001));  // 操作
  tabs_.add(find("skills"), TextWords::get(291002));   // 城主技能

  onTap(attackBtn_, &MapPlayerInfoPanel::onAttack);
  onTap(helpBtn_, &MapPlayerInfoPanel::onHelp);
  onGuardedTap(friendBtn_, &MapPlayerInfoPanel::onFriend);
  onGuardedTap(find("actions/others/spyBtn"), &MapPlayerInfoPanel::onSpy);
  onTap(find("actions/others/collectBtn"), &MapPlayerInfoPanel::onMark);
  onGuardedTap(find("actions/others/writeBtn"), &MapPlayerInfoPanel::onWrite);
  onGuardedTap(find("actions/others/chatBtn"), &MapPlayerInfoPanel::onPrivateChat);
  onGuardedTap(find("actions/own/sceneBtn"), &MapPlayerInfoPanel::onHome);
  onGuardedTap(find("actions/own/legionBtn"), &MapPlayerInfoPanel::onLegion);
  onTap(find("shareBtn"), &MapPlayerInfoPanel::onShare);

  listen(AppEvent::PROXY_WORLD_TILES, &MapPlayerInfoPanel::updateOrClose);
  listen(AppEvent::PROXY_LORDCITY_SKILL, &MapPlayerInfoPanel::onSkillInfoUpdate);
  listen(AppEvent::PROXY_FRIEND_INFO_UPDATE, &MapPlayerInfoPanel::showRelation);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &MapPlayerInfoPanel::showRelation);
}

bool MapPlayerInfoPanel::isOwn() const { return proxy<RoleProxy>().getWorldTilePos() == tile_.place(); }
bool MapPlayerInfoPanel::isLegionMate() const { return isOwnLegion(owner_.legion); }

void MapPlayerInfoPanel::setSubject(const WorldTileInfo& tile, const PlayerBriefInfo& owner) {
  tile_ = tile;
  owner_ = owner;
  tabs_.strip().select(0);

  int cityIcon = owner.cityIcon > 0 ? owner.cityIcon : tile.buildingInfo->buildIcon;
  TextureManager::updateImageView(find("picture"), ImagePaths::getWorldBuildingUrl(cityIcon));
  setText("nameTxt", owner.name);
  setText("lvTxt", TextWords::get(Words::level, owner.level));
  setText("vipTxt", "VIP" + std::to_string(owner.vipLv));
  find("vipTxt")->setVisible(owner.vipLv > 0);

  setText("powerTxt", StringUtils::formatNumberByK3(double(owner.capacity)));
  setText("legionTxt", owner.legion.empty() ? TextWords::get(Words::none) : owner.legion);
  setText("posTxt", TextWords::get(Words::place, tile.x, tile.y));
  setText("boom/num", std::to_string(owner.boom) + "/" + std::to_string(owner.boomUpLimit));
  ProgressBar& boom = find("boom/bar");
  boom.setProgress(owner.boom, owner.boomUpLimit);

  find("actions/own")->setVisible(isOwn());
  find("actions/others")->setVisible(!isOwn());
  showRelation();
  showSkills();
}

// Help takes the place of attack when both players have come into one legion. It is a button of its own, so that a tap
// that was meant to attack doesn't help.
void MapPlayerInfoPanel::showRelation() {
  NodeUtils::setEnable(find("actions/own/legionBtn"), proxy<RoleProxy>().hasLegion());
  attackBtn_.setVisible(!isLegionMate());
  helpBtn_.setVisible(isLegionMate());
  // 删除好友 / 加为好友
  friendBtn_.setText(TextWords::get(proxy<FriendProxy>().isFriend(owner_.playerId) ? 1109 : 1105));
}

// The city's truce may have begun or ended, or the city may have moved.
void MapPlayerInfoPanel::updateOrClose() {
  WorldTileInfo current = proxy<WorldProxy>().tile(tile_.place());
  if (current.buildingInfo && current.buildingInfo->playerId == tile_.buildingInfo->playerId) {
    tile_ = current;
    return;
  }

  say(Words::cityMoved);
  module().getPanel<MapUseCitySkillPanel>().hide();
  hide();
}

void MapPlayerInfoPanel::showSkills() {
  const auto& skills = proxy<LordCityBattleProxy>().getSkillInfos();
  setText("skills/emptyTxt", TextWords::get(370102));  // 占领郡城的城主才拥有技能
  fillRows(find("skills/list"), skills, &MapPlayerInfoPanel::drawSkill);
}

void MapPlayerInfoPanel::drawSkill(SkillRow& row, const LordCitySkillInfo& skill) {
  Row config = ConfigDataManager::find(ConfigData::CityBattleSkillConfig, skill.typeId);
  const std::string timesLeft = TextWords::get(291006, skill.leesNum);  // 剩余{}次
  UIIcon::on(row.icon).updateData(
      {GamePowerConfig::CitySkill, config.num("icon"), skill.leesNum},
      {.name = std::string(config.text("name")), .dec = std::string(config.text("describe")), .tipNum = timesLeft});
  row.name.setText(config.text("name"));
  row.info.setText(timesLeft);
  NodeUtils::setEnable(row.use, skill.leesNum > 0);
  onTap(row.use, &MapPlayerInfoPanel::onUse, skill);
}

void MapPlayerInfoPanel::onUse(const LordCitySkillInfo& skill) {
  if (isOwn()) return say(291008);  // 不能对自己使用
  module().show<MapUseCitySkillPanel>(skill, owner_.playerId);
}

void MapPlayerInfoPanel::onSkillInfoUpdate(const AppEvent::CitySkillUsed& used) {
  Row skill = ConfigDataManager::find(ConfigData::CityBattleSkillConfig, used.typeId);
  if (skill && used.target == owner_.playerId)                  // the player may look at somebody else by now
    say(291011, owner_.name, std::string(skill.text("name")));  // 已对{}使用{}
  showSkills();
}

void MapPlayerInfoPanel::onAttack() {
  hide();
  module<MapModule>().actions.attackPlayer(tile_);
}

void MapPlayerInfoPanel::onHelp() {
  hide();
  GameUi::current().openModule(Modules::StationModule, tile_.place());
}

void MapPlayerInfoPanel::onSpy() {
  hide();
  module<MapModule>().actions.spy(tile_);
}

void MapPlayerInfoPanel::onMark() {
  hide();
  module().show<MapGoalInfoPanel>(tile_, owner_);
}

void MapPlayerInfoPanel::onFriend() {
  if (proxy<FriendProxy>().changeFriendship(owner_.playerId)) hide();
}

void MapPlayerInfoPanel::onWrite() {
  if (!MailProxy::mayWriteOrSay()) return;
  hide();
  GameUi::current().openModule(Modules::MailModule, {.writeTo = {{owner_.name}}});
}

void MapPlayerInfoPanel::onPrivateChat() {
  hide();
  proxy<ChatProxy>().enterPrivate(owner_.playerId);
}

void MapPlayerInfoPanel::onShare() {
  // RESOURCE_TYPE shares any place of the map.
  UISharePanel::show(find("shareBtn"), {.type = ChatShareType::RESOURCE_TYPE, .postinfo = tile_.place()});
}

void MapPlayerInfoPanel::onHome() {
  hide();
  GameUi::current().openModule(Modules::MainSceneModule);
}

void MapPlayerInfoPanel::onLegion() {
  hide();
  GameUi::current().openModule(Modules::LegionSceneModule);
}

MapUseCitySkillPanel::MapUseCitySkillPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::notice));
  onGuardedTap(find("yesBtn"), &MapUseCitySkillPanel::onYes);
  onGuardedTap(find("noBtn"), &MapUseCitySkillPanel::onNo);
  listen(AppEvent::PROXY_LORDCITY_SKILL, &MapUseCitySkillPanel::redrawOrClose);
}

void MapUseCitySkillPanel::redrawOrClose() {
  auto* current = lookUp(proxy<LordCityBattleProxy>().getSkillInfos(), typeId_, &LordCitySkillInfo::typeId);
  if (!current || current->leesNum <= 0) return hide();
  setText("lessNum", TextWords::get(291007, current->leesNum));  // 剩余使用次数：{}
}

void MapUseCitySkillPanel::setSubject(const LordCitySkillInfo& skill, Id target) {
  typeId_ = skill.typeId;
  target_ = target;
  Row config = ConfigDataManager::find(ConfigData::CityBattleSkillConfig, skill.typeId);
  setText("titleTxt", TextWords::get(291004, std::string(config.text("name"))));  // 使用{}
  RichLabel::on(find("infoTxt")).setString(config.cells<RichLine>("tipDescribe"));
  setText("lessNum", TextWords::get(291007, skill.leesNum));  // 剩余使用次数：{}
  moveFromUnderThumb(find("yesBtn"));
}

void MapUseCitySkillPanel::onYes() {
  if (proxy<LordCityBattleProxy>().useSkill(typeId_, target_)) hide();
}
