#include "component/ui_building.h"

#include <fmt/format.h>

#include "component/basic_module.h"
#include "component/effects.h"
#include "component/game_base_state.h"
#include "component/texture_manager.h"
#include "component/ui_acceleration.h"
#include "component/ui_recharge.h"
#include "component/ui_resource_buy.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "framework/timer_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/proxy/legion_help_proxy.h"
#include "game/proxy/role_proxy.h"
#include "game/proxy/soldier_proxy.h"
#include "game/text_words.h"
#include "platform/scene/audio.h"

using Types = BuildingTypeConfig;

namespace {

void ask(const std::string& question, const Handler<void()>& onOk) {
  GameUi::current().showMessageBox({.content = question, .onOk = onOk});
}

// Reaching that level ends the protection of a new player; one who has attacked others has none any more.
std::optional<int> protectionLost(const BuildingInfo& info) {
  int level = ConfigDataManager::find(ConfigData::MiscellanyConfig, 1).num("protectLevel");
  bool isLost = info.buildingType == Types::COMMAND && info.level + 1 == level &&
                proxy<SoldierProxy>().getAttackPlayerTimes() == 0;
  return isLost ? std::optional(level) : std::nullopt;
}

}  // namespace

UIBuilding::UIBuilding(Node& layout, BasicPanel& host) : BasicComponent(layout), host_(host) {
  onTap(upBtn, &UIBuilding::onUpgrade);
  onTap(quickBtn, &UIBuilding::onQuick);
  onTap(cancelBtn, &UIBuilding::onCancel);
  onTap(demolishBtn, &UIBuilding::onDemolish);
  host.publish("upBtn", upBtn);
  host.publish("quickBtn", quickBtn);
  MsgCenter::addEventListener(AppEvent::CUR_BUILDING_UPDATE, handler(this, &UIBuilding::refresh));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UIBuilding::refresh));
}

// ---- what is shown

void UIBuilding::refresh() {
  if (host_.isVisible() && host_.module().isVisible()) updateInfo();
}

void UIBuilding::updateInfo() {
  building_ = proxy<BuildingProxy>().getCurBuildingInfo();
  if (!building_) return;
  Row level = BuildingConfig::level(building_->buildingType, building_->level);
  upTime_ = proxy<BuildingProxy>().getBuildingUpLevelTime(building_->buildingType, building_->level);
  requirements_ = Requirement::of(level, true);
  showInfo(level);
  showState();
  rows(listView, requirements_, &UIBuilding::drawRequirement);
}

void UIBuilding::showInfo(Row level) {
  int type = building_->buildingType;
  TextureManager::updateImageView(buildingImg, fmt::format("images/mainScene/building_{}.png", type));
  nameTxt.setText(BuildingConfig::name(type));
  lvTxt.setText(TextWords::get(529, building_->level));
  infoTxt.setLines(level.cells<RichLine>("info"));
  timeTxt.setText(TimeUtils::getStandardFormatTimeString6(upTime_));
  bool hasOwnTip = type == Types::SCIENCE || type == Types::BARRACK || type == Types::REFORM;
  tipTxt.setText(TextWords::get(hasOwnTip ? 18101 + type : 18112));
  bool isOneOfMany = type >= 3 && type <= 5;
  countTxt.setVisible(isOneOfMany);
  if (isOneOfMany) countTxt.setText(TextWords::get(8607, proxy<BuildingProxy>().getOneTypeBuildingInfo(type).size()));

  bool isHighest = level.cells<AttrCell>("need").empty();
  maxLvTxt.setVisible(isHighest);
  timePanel.setVisible(!isHighest);
  downPanel.setVisible(!isHighest);
}

void UIBuilding::showState() {
  const BuildingInfo& info = *building_;
  bool isUpgrading = info.levelTime > 0;
  bool isResource = BuildingConfig::isField(info.buildingType) && info.buildingType != Types::MINT && info.buildingType != 6;
  timeBar.setVisible(isUpgrading);
  cancelBtn.setVisible(isUpgrading);
  quickBtn.setVisible(isUpgrading);
  upBtn.setVisible(!isUpgrading);
  demolishBtn.setVisible(!isUpgrading && isResource);
  upBtn.setText(TextWords::get(info.level == 0 ? 801 : hasResources() ? 810 : 819));

  BuildingPos pos{info.buildingType, info.index};
  if (pos == shownPos_ && info.level > shownLevel_) play("rpg-upgrade", {-20, -20});
  shownPos_ = pos;
  shownLevel_ = info.level;
  showWork(isUpgrading);
  markForGuide();
  update();
}
