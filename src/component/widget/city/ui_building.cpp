#include "component/widget/city/ui_building.h"

#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/texture_manager.h"
#include "component/widget/city/haste.h"
#include "component/widget/city/ui_acceleration.h"
#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/rich_label.h"
#include "component/widget/trade/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/say.h"
#include "game/text_words.h"

using Types = BuildingTypeConfig;
using PayType = BuildingProxy::PayType;

namespace {

void ask(const std::string& question, const Handler<void()>& onOk) {
  GameUi::current().showMessageBox({.content = question, .onOk = onOk});
}

// Iron mines, lumber camps and quarries: the player chooses how many of each to have.
bool isChosenField(int type) { return type >= 3 && type <= 5; }

// The level at which a new player loses his protection, if this is the step that takes it. Whoever has attacked another
// player has none any more.
std::optional<int> protectionLost(const BuildingInfo& info) {
  int level = ConfigDataManager::find(ConfigData::MiscellanyConfig, 1).num("protectLevel");
  bool isLost =
      info.buildingType == Types::COMMAND && info.level + 1 == level && proxy<MarchProxy>().getAttackPlayerTimes() == 0;
  return isLost ? std::optional(level) : std::nullopt;
}

}  // namespace

UIBuilding::UIBuilding(Node& layout, BasicPanel& host) : BasicComponent(layout), host_(host) {
  onTap(upBtn, &UIBuilding::onUpgrade);
  onTap(quickBtn, &UIBuilding::onQuick);
  onTap(cancelBtn, &UIBuilding::onCancel);
  onTap(demolishBtn, &UIBuilding::onDemolish);
  host.publish("upBtn", upBtn);
  host.publishTaskPlace("upBtn", upBtn);
  host.publish("quickBtn", quickBtn);
  MsgCenter::addEventListener(AppEvent::CUR_BUILDING_UPDATE, handler(this, &UIBuilding::refresh));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UIBuilding::refresh));
  MsgCenter::addEventListener(AppEvent::PROXY_TASK_INFO_UPDATE, handler(this, &UIBuilding::refresh));
}

// ---- what is shown

void UIBuilding::refresh() {
  if (host_.isSeen()) updateInfo();
}

void UIBuilding::updateInfo() {
  Building current = proxy<BuildingProxy>().getCurBuildingInfo();
  if (!current) return;
  building_ = current;
  Row level = BuildingConfig::level(building_->buildingType, building_->level);
  upTime_ = proxy<BuildingProxy>().getBuildingUpLevelTime(building_->buildingType, building_->level);
  requirements_ = Requirement::of(level);
  for (Requirement& one : requirements_)
    if (!one.isLevel()) one.needed.num = proxy<BuildingProxy>().getNeedNumberByDiscount(one.needed.num);
  showInfo(level);
  showState();
  host_.renderTaskIcon(building_->buildingType);
  rows(listView, requirements_, &UIBuilding::drawRequirement);
}

void UIBuilding::showInfo(Row level) {
  int type = building_->buildingType;
  Size size = TextureManager::updateImageView(buildingImg, fmt::format("images/mainScene/building_{}.png", type));
  buildingImg.setScale(std::min(1.3f, 230 / size.height));
  nameTxt.setText(BuildingConfig::name(type));
  lvTxt.setText(TextWords::get(529, building_->level));
  countTxt.setText(TextWords::get(8607, proxy<BuildingProxy>().getOneTypeBuildingInfo(type).size()));
  countTxt.setVisible(isChosenField(type));
  RichLabel::on(infoTxt).setString(level.cells<RichLine>("info"));
  timeTxt.setText(TimeUtils::getStandardFormatTimeString6(upTime_));
  bool hasOwnTip = type == Types::SCIENCE || type == Types::BARRACK || type == Types::REFORM;
  tipTxt.setText(TextWords::get(hasOwnTip ? 18101 + type : 18112));

  bool isHighest = level.cells<AttrCell>("need").empty();
  maxLvTxt.setVisible(isHighest);
  timePanel.setVisible(!isHighest);
  downPanel.setVisible(!isHighest);
}

void UIBuilding::showState() {
  const BuildingInfo& info = *building_;
  bool isUpgrading = info.levelTime > 0;
  timeBar.setVisible(isUpgrading);
  cancelBtn.setVisible(isUpgrading);
  quickBtn.setVisible(isUpgrading);
  upBtn.setVisible(!isUpgrading);
  demolishBtn.setVisible(!isUpgrading && isChosenField(info.buildingType));
  upBtn.setX(demolishBtn.isVisible() ? quickBtn.x() : downPanel.width() / 2);
  bool isPoor = std::ranges::any_of(requirements_, [](auto& r) { return !r.isLevel() && !r.isMet(); });
  upBtn.setText(TextWords::get(info.level == 0 ? 801 : isPoor ? 819 : 810));

  if (pos() == lastPos_ && info.level > lastLevel_) play("rpg-upgrade", {-20, -20}, {.once = true});
  lastPos_ = pos();
  lastLevel_ = info.level;
  showWork(isUpgrading);
  mark("nextWidget", true);
  mark("nextAccWidget", !speedUp_ || !speedUp_->isVisible());
  update();
}

void UIBuilding::update() {
  if (building_->levelTime == 0) return;
  int seconds = left();
  remainTxt.setText(TimeUtils::getStandardFormatTimeString6(seconds));
  bar.setPercent(upTime_ > 0 ? std::max(0.f, 100 - 100 * float(seconds) / float(upTime_)) : 0);
  Haste haste = hasteOf(pos());
  showHaste(quickBtn, haste);
  mark("nextWidget", haste == Haste::FREE);
}

void UIBuilding::drawRequirement(RequirementRow& row, const Requirement& requirement) {
  row.show(requirement);
  row.addBtn.setVisible(!requirement.isMet());
  onTap(row.addBtn, &UIBuilding::onAdd, requirement);
}

void UIBuilding::mark(const std::string& field, bool on) {
  on ? host_.publish(field, timeBar) : host_.unpublish(field);
}

Effect& UIBuilding::play(std::string_view effect, Vec2 offset, const EffectOptions& options) {
  Effect& played = Effects::play(effect, topPanel, options);
  played.setPosition(buildingImg.position() + offset);
  return played;
}
void UIBuilding::showWork(bool on) {
  if (on && !work_) work_ = &play("rgb-jzsj-xunhuan", {0, -20}, {});
  if (work_) work_->setVisible(on);
}

// ---- upgrade

void UIBuilding::onUpgrade() {
  AudioManager::playEffect("yx02");
  auto unmet = [](bool level) { return [level](const Requirement& r) { return r.isLevel() == level && !r.isMet(); }; };
  auto lower = std::ranges::find_if(requirements_, unmet(true));
  if (lower != requirements_.end()) {
    std::string name = BuildingConfig::name(lower->needed.typeid_);
    return ask(TextWords::get(827, name, name), handler(this, &UIBuilding::onAdd, *lower));
  }
  if (std::ranges::none_of(requirements_, unmet(false))) return confirm(PayType::RESOURCE);
  int gold = BuildingConfig::level(building_->buildingType, building_->level).num("gold");
  ask(TextWords::get(818, gold), handler(this, &UIBuilding::confirm, PayType::GOLD));
}

void UIBuilding::confirm(PayType pay) {
  if (auto level = protectionLost(*building_))
    ask(TextWords::get(828, *level), handler(this, &UIBuilding::upgrade, pay));
  else
    upgrade(pay);
}

void UIBuilding::upgrade(PayType pay) {
  int gold = BuildingConfig::level(building_->buildingType, building_->level).num("gold");
  if (pay == PayType::GOLD && !UIRecharge::canPay(gold)) return;
  proxy<BuildingProxy>().upgrade(pos(), pay);
  play("rgb-jzsj-kaishi", {0, -20}, {.once = true});
}

// ---- cancel, demolish

void UIBuilding::onCancel() {
  ask(TextWords::get(808), handler(this, [this] { proxy<BuildingProxy>().cancelUpgrade(pos()); }));
}

void UIBuilding::onDemolish() {
  ask(TextWords::get(809), handler(this, [this] {
        proxy<BuildingProxy>().demolish(building_->index);
        host_.hide();
      }));
}

// ---- speed up

int UIBuilding::left() const { return proxy<BuildingProxy>().getBuildingUpReTime(pos().buildingType, pos().index); }

void UIBuilding::onQuick() {
  if (!hasten(pos())) openSpeedUp();
}

void UIBuilding::openSpeedUp() {
  mark("nextAccWidget", false);
  host_.module().show<UIAcceleration>(building_);
  speedUp_ = &host_.module().getPanel<UIAcceleration>();
  for (const char* field : {"accUpBtn", "accQuickBtn", "accFreeBtn"}) host_.publish(field, *speedUp_->published(field));
}

// ---- what is missing

// Resources are offered; to another building the player is taken, and from the command building back again.
void UIBuilding::onAdd(const Requirement& requirement) {
  auto [power, type, amount] = requirement.needed;
  BasicModule& module = host_.module();
  if (!requirement.isLevel()) return module.show<UIResourceBuy>(UIResourceBuy::listFor(type));
  Row place = ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"type", type}});
  if (!place) return say(823);
  std::string target(place.text("jumpmodule")), panel(place.text("reaches"));
  std::string from = fmt::format("{}{}_{}", module.name, pos().buildingType, pos().index), fromPanel(host_.getName());
  bool isInCity = module.name == Modules::MainSceneModule.name;
  isInCity ? host_.hide() : module.hideSelf();
  if (!ModuleJumpManager::jump(target, panel) || power != GamePowerConfig::Command) return;
  if (BasicPanel* command = GameBaseState::current().getModule(Modules::MainSceneModule.name)->getPanel(panel))
    command->setCloseCallBack(handler([from, fromPanel] { ModuleJumpManager::jump(from, fromPanel); }));
}
