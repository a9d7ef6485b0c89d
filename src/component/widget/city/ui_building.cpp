#include "component/widget/city/ui_building.h"

#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/city/speed_up.h"
#include "component/widget/city/ui_acceleration.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

using Types = BuildingTypeConfig;
using PayType = BuildingProxy::PayType;

namespace {

// Iron mines, lumber camps and quarries: the player chooses how many of each to have.
bool isChosenField(int type) { return type >= 3 && type <= 5; }

std::vector<Requirement> requirementsOf(const BuildingInfo& info) {  // for the next level
  return Requirement::forPlayer(BuildingConfig::level(info.buildingType, info.level));
}

bool lacksResources(const std::vector<Requirement>& all) {
  return std::ranges::any_of(
      all, [](const Requirement& requirement) { return !requirement.isLevel() && !requirement.isMet(); });
}

// The building as it was when the player was asked: it has neither risen nor begun to.
Building findIdle(BuildingPos at, int level) {
  Building now = proxy<BuildingProxy>().getBuildingInfo(at);
  return now && now->level == level && now->levelTime <= 0 ? now : nullptr;
}

int goldOf(BuildingPos at, int level) { return BuildingConfig::level(at.buildingType, level).num("gold"); }

std::vector<RewardItem> resourcesFor(BuildingPos at, int level) {
  return Requirement::priceOf(BuildingConfig::level(at.buildingType, level));
}

}  // namespace

UIBuilding::UIBuilding(Node& layout, BasicPanel& host) : BasicComponent(layout), host_(host) {
  host.exposeToGuide("upBtn", upBtn_);
  host.exposeTaskPlace("upBtn", upBtn_);  // a task to upgrade something marks this button
  host.exposeToGuide("quickBtn", quickBtn_);
  host.listen(AppEvent::PROXY_BUILDING_UPDATE, handler(this, &UIBuilding::updateInfo));
  host.listen(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UIBuilding::updateInfo));
  host.listen(AppEvent::PROXY_TASK_INFO_UPDATE, handler(this, &UIBuilding::updateInfo));
}

// ---- what is shown

void UIBuilding::show(BuildingPos at) {
  pos_ = at;
  updateInfo();
}

void UIBuilding::updateInfo() {
  Building current = proxy<BuildingProxy>().getBuildingInfo(pos_);
  if (!current) return;

  building_ = current;
  Row level = BuildingConfig::level(building_->buildingType, building_->level);
  upTime_ = proxy<BuildingProxy>().getBuildingUpLevelTime(building_->buildingType, building_->level);
  requirements_ = requirementsOf(*building_);

  showInfo(level);
  showState();
  host_.renderTaskIcon(building_->buildingType);
  fillRows(listView_, requirements_, &UIBuilding::drawRequirement);
}

void UIBuilding::showInfo(Row level) {
  int type = building_->buildingType;
  Size size = TextureManager::updateImageView(buildingImg_, fmt::format("images/mainScene/building_{}.png", type));
  constexpr float room = 230, largestScale = 1.3f;
  buildingImg_.setScale(std::min(largestScale, room / size.height));

  nameTxt_.setText(BuildingConfig::name(type));
  lvTxt_.setText(TextWords::get(Words::level, building_->level));
  countTxt_.setText(TextWords::get(8607, proxy<BuildingProxy>().getOneTypeBuildingInfo(type).size()));  // 已有{}座
  countTxt_.setVisible(isChosenField(type));

  RichLabel::on(infoTxt_).setString(level.cells<RichLine>("info"));
  timeTxt_.setText(TimeUtils::getStandardFormatTimeString6(upTime_));

  int tip = 18112;                          // 升级建筑可提升繁荣度
  if (type == Types::SCIENCE) tip = 18109;  // 太学院等级越高，研究速度越快
  if (type == Types::BARRACK) tip = 18110;  // 兵营等级越高，训练速度越快
  if (type == Types::REFORM) tip = 18111;   // 校场等级越高，改造速度越快
  tipTxt_.setText(TextWords::get(tip));

  bool isHighest = level.cells<AttrCell>("need").empty();
  maxLvTxt_.setVisible(isHighest);
  timePanel_.setVisible(!isHighest);
  downPanel_.setVisible(!isHighest);
}

void UIBuilding::showState() {
  const BuildingInfo& info = *building_;
  bool isUpgrading = info.levelTime > 0;
  timeBar_.setVisible(isUpgrading);
  cancelBtn_.setVisible(isUpgrading);
  quickBtn_.setVisible(isUpgrading);
  upBtn_.setVisible(!isUpgrading);
  demolishBtn_.setVisible(!isUpgrading && isChosenField(info.buildingType));
  upBtn_.setX(demolishBtn_.isVisible() ? quickBtn_.x() : downPanel_.width() / 2);

  Step step{pos_, info.level};
  offerOn(upBtn_, this, &UIBuilding::nextLevelOffer, step.at);
  onGuardedTap(demolishBtn_, &UIBuilding::onDemolish, step);
  onTap(quickBtn_, &UIBuilding::onSpeedUp, step);
  onGuardedTap(cancelBtn_, &UIBuilding::onCancel, step);

  int text = lacksResources(requirements_) ? 819 : Words::upgrade;  // 元宝升级
  if (info.level == 0) text = 801;                                  // 建造
  upBtn_.setText(TextWords::get(text));

  if (pos_ == lastPos_ && info.level > lastLevel_) play("rpg-upgrade", {-20, -20}, {.once = true});
  lastPos_ = pos_;
  lastLevel_ = info.level;

  showWork(isUpgrading);
  letGuideSkipItemStep(true);
  update();
}

void UIBuilding::update() {
  if (building_->levelTime == 0) return;
  int seconds = secondsLeft();
  remainTxt_.setText(TimeUtils::getStandardFormatTimeString6(seconds));
  bar_.setProgress(upTime_ - seconds, upTime_);

  SpeedUpWay way = nextSpeedUp(pos_);
  showSpeedUp(quickBtn_, way);
  letGuideSkipItemStep(way == SpeedUpWay::FREE);
}

void UIBuilding::drawRequirement(RequirementRow& row, const Requirement& requirement) {
  row.show(requirement);
  bool isPaid = building_->levelTime > 0;
  if (isPaid) row.showPaid();
  row.addBtn.setVisible(!isPaid && !requirement.isMet());
  onTap(row.addBtn, &UIBuilding::onAdd, requirement);
}

void UIBuilding::letGuideSkipItemStep(bool on) {
  constexpr auto mark = "nextWidget";  // any widget does: the guide only looks whether there is one
  if (on) {
    host_.exposeToGuide(mark, timeBar_);
  } else {
    host_.hideFromGuide(mark);
  }
}

Effect& UIBuilding::play(std::string_view effect, Vec2 offset, const EffectOptions& options) {
  Effect& played = Effects::play(effect, topPanel_, options);
  played.setPosition(buildingImg_.position() + offset);
  return played;
}

void UIBuilding::showWork(bool on) {
  if (on && !workEffect_) workEffect_ = &play("rgb-jzsj-xunhuan", {0, -20}, {});
  if (workEffect_) workEffect_->setVisible(on);
}

// ---- upgrade

bool UIBuilding::canBeginOrSay(const Step& step) {
  bool isAsked = proxy<BuildingProxy>().isAsked(step.at);
  bool isIdle = bool(findIdle(step.at, step.level));
  if (isAsked || !isIdle) say(isAsked ? Words::underWay : Words::changedMeanwhile);
  return !isAsked && isIdle;
}

std::optional<Offer> UIBuilding::nextLevelOffer(const BuildingPos& at) {
  if (at != pos_ || !building_) return {};

  const Step step{at, building_->level};
  const OfferKey key{at.buildingType, at.index};
  if (proxy<BuildingProxy>().isAsked(at)) return Offer{.key = key, .level = step.level, .whyNot = Words::underWay};
  Building now = findIdle(step.at, step.level);
  if (!now) return {};

  auto needs = requirementsOf(*now);
  auto isMissingLevel = [](const auto& requirement) { return requirement.isLevel() && !requirement.isMet(); };
  auto missing = std::ranges::find_if(needs, isMissingLevel);
  if (missing != needs.end()) return goToBuildingOffer(missing->needed);
  if (lacksResources(needs)) return upgradeForGoldOffer(step);

  return Offer{.key = key,
               .level = step.level,
               .costs = resourcesFor(at, step.level),
               .onYes = handler(this, &UIBuilding::confirmAndUpgrade, step)};
}

std::optional<Offer> UIBuilding::goToBuildingOffer(const RewardItem& building) {
  Requirement needed(building);
  if (needed.isMet()) return {};
  std::string name = BuildingConfig::name(building.typeid_);
  return Offer{.key = {building.typeid_, building.num},
               .content = TextWords::get(827, name, name),  // {}等级不足，是否前往升级{}？
               .onYes = handler(this, &UIBuilding::onAdd, needed)};
}

// Gold pays for the next level in place of the resources, as long as some of them are missing.
std::optional<Offer> UIBuilding::upgradeForGoldOffer(const Step& step) {
  Building now = findIdle(step.at, step.level);
  if (!now || !lacksResources(requirementsOf(*now))) return {};

  int gold = goldOf(step.at, step.level);
  return Offer{.key = {step.at.buildingType, step.at.index, step.level},
               .gold = gold,
               .content = TextWords::get(818, gold),  // 资源不足，是否花费{}元宝代替？
               .onYes = handler(this, &UIBuilding::confirmAndUpgrade, Step{step.at, step.level, PayType::GOLD})};
}

void UIBuilding::confirmAndUpgrade(const Step& step) {
  AudioManager::playEffect("yx02");
  Building now = findIdle(step.at, step.level);
  if (now && BuildingProxy::endsProtection(*now)) return Question::ask(this, &UIBuilding::endProtectionOffer, step);
  upgrade(step);
}

std::optional<Offer> UIBuilding::endProtectionOffer(const Step& step) {
  if (!findIdle(step.at, step.level)) return {};

  const bool isForGold = step.pay == PayType::GOLD;
  return Offer{.key = {step.at.buildingType, step.at.index, step.level},
               .gold = isForGold ? goldOf(step.at, step.level) : 0,
               .costs = isForGold ? std::vector<RewardItem>() : resourcesFor(step.at, step.level),
               .content = TextWords::get(828, step.level + 1),  // 官邸升到{}级后将失去新手保护，请先布置城防。
               .onYes = handler(this, &UIBuilding::upgrade, step)};
}

void UIBuilding::upgrade(const Step& step) {
  if (proxy<BuildingProxy>().upgrade(step.at, step.pay)) play("rgb-jzsj-kaishi", {0, -20}, {.once = true});
}

// ---- cancel, demolish

void UIBuilding::onCancel(const Step& step) {
  Question::ask(this, &UIBuilding::cancelOffer, RunningUpgrade{step.at, step.level});
}

void UIBuilding::onDemolish(const Step& step) {
  if (canBeginOrSay(step)) Question::ask(this, &UIBuilding::pullDownOffer, step);
}

std::optional<Offer> UIBuilding::pullDownOffer(const Step& step) {
  if (!findIdle(step.at, step.level)) return {};
  return Offer{.key = {step.at.buildingType, step.at.index, step.level},
               .content = TextWords::get(809),  // 拆除后该建筑的等级不会保留，确定拆除吗？
               .onYes = handler(this, [this, index = step.at.index] {
                 if (proxy<BuildingProxy>().demolish(index)) host_.hide();
               })};
}

// ---- speed up

int UIBuilding::secondsLeft() const { return proxy<BuildingProxy>().getBuildingUpReTime(pos_); }

void UIBuilding::onSpeedUp(const Step& step) {
  if (!speedUpFree(step.at)) openSpeedUp();
}

void UIBuilding::openSpeedUp() {
  host_.module().show<UIAcceleration>(building_);
  auto& speedUp = host_.module().getPanel<UIAcceleration>();  // its constructor has exposed its buttons
  for (const char* field : {"accUpBtn", "accQuickBtn", "accFreeBtn"})
    host_.exposeToGuide(field, *speedUp.exposed(field));
}

// ---- what is missing

// Missing resources are offered. If another building's level is missing, the player is taken to that building, and from
// the residence back again.
void UIBuilding::onAdd(const Requirement& requirement) {
  auto [power, type, amount] = requirement.needed;
  BasicModule& module = host_.module();
  if (!requirement.isLevel()) return module.show<UIResourceBuy>(UIResourceBuy::listFor(type));

  Row place = ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"type", type}});
  if (!place) return say(823);  // 前置建筑等级不足

  std::string target(place.text("jumpmodule"));
  std::string panel(place.text("reaches"));

  // The way back, as ModuleJumpManager::jump() wants it.
  std::string from = fmt::format("{}{}_{}", module.name, pos_.buildingType, pos_.index);
  std::string fromPanel(host_.getName());

  bool isInCity = module.name == Modules::MainSceneModule.name;
  if (isInCity) {
    host_.hide();
  } else {
    module.hideSelf();
  }

  if (!ModuleJumpManager::jump(target, panel) || power != GamePowerConfig::Command) return;
  // The residence is a panel of the city's own module, which the jump has opened.
  if (BasicPanel* residence = BasicModule::getModule(Modules::MainSceneModule.name)->getPanel(panel))
    residence->setCloseCallBack(handler([from, fromPanel] { ModuleJumpManager::jump(from, fromPanel); }));
}
