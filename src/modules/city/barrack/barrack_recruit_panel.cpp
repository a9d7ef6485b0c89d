#include "modules/city/barrack/barrack_recruit_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/army/ui_soldier_info.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/product_price.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/social/comment_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/city/barrack/barrack_product_panel.h"
#include "modules/city/barrack/barrack_tips.h"
#include "modules/city/barrack/recruiting_panel.h"

using Types = BuildingTypeConfig;

namespace {
int64_t ownedSoldiers(int soldierId) {
  return proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Soldier, soldierId);
}
}  // namespace

BarrackRecruitPanel::BarrackRecruitPanel(const PanelPlace& place) : ProductionPanel(place) {
  wheel_.onSelect = handler(this, &BarrackRecruitPanel::onArm);
  slider_.onChange = handler(this, &BarrackRecruitPanel::onCountChanged);
  for (int grade = 1; grade <= gradeCount; ++grade)
    onTap(gradeButtons_[size_t(grade - 1)].root, &BarrackRecruitPanel::onGrade, grade);
  onTap(find("army/info/infoBtn"), &BarrackRecruitPanel::onInfo);
  onTap(find("army/info/detailBtn"), &BarrackRecruitPanel::onDetail);
  onTap(find("army/stage/commentBtn"), &BarrackRecruitPanel::onComment);

  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &BarrackRecruitPanel::updateAffordable);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &BarrackRecruitPanel::updateAffordable);
  // The level of the barracks decides what the drill ground can make.
  listen(AppEvent::BUILDING_LEVEL_UP, &BarrackRecruitPanel::updateAffordable);
  listen(AppEvent::PROXY_BUILDING_PROD_UPDATE, &BarrackRecruitPanel::onOrdered);

  exposeToGuide("_btnRecruit", recruitBtn_);
  // The guide chooses the cavalry by a press on its figure. Fingers turn the wheel instead.
  constexpr int cavalry = 2;
  Node& rider = wheel_.getFigure(cavalry);
  onTap(rider, &BarrackRecruitPanel::onArm, cavalry);
  rider.setTouchEnabled(false);
  exposeToGuide("_guideQi", rider);
}

void BarrackRecruitPanel::refresh() {
  int typeBefore = building_ ? building_->buildingType : Types::EMPTY;
  building_ = building();
  int type = building_ ? building_->buildingType : Types::EMPTY;

  army_.setVisible(building_ && type != Types::MAKE);
  itemList_.setVisible(type == Types::MAKE);
  find("rest")->setVisible(false);  // the scene below the list: a short list shows it again
  if (!building_) return;
  if (type == Types::MAKE) return updateAffordable();

  guideCount_ = guideValue;  // what the guide's step has given with the tap on this tab
  guideValue.reset();
  if (type != typeBefore) shownGrades_.fill(lowestGrade());
  for (int arm = 1; arm <= RecruitWheel::armCount; ++arm) wheel_.setGrade(arm, shownGrades_[size_t(arm) - 1]);

  const auto& guidingTask = proxy<TaskProxy>().getBarrackRecruitGuide();
  auto wanted = guidingTask ? choiceForTask(guidingTask->conf) : std::nullopt;
  proxy<TaskProxy>().clearBarrackRecruitGuide();
  if (wanted) return choose(*wanted);
  const Choice* last = lookUp(lastChoices_, type);
  choose(last ? *last : Choice{1, lowestGrade()});
}

// The player's resources grow while he looks, and with them what he can order.
void BarrackRecruitPanel::updateAffordable() {
  if (!building_) return;
  if (building_->buildingType != Types::MAKE) {
    showGrades();
    return updateSoldier();
  }
  fillRows(itemList_, BuildingConfig::products(Types::MAKE).filter({}), &BarrackRecruitPanel::drawProduct);
}

// The soldiers that a task wants from this building.
std::optional<BarrackRecruitPanel::Choice> BarrackRecruitPanel::choiceForTask(Row task) const {
  if (task.text("reaches", "") != NAME || task.num("buildingType") != building_->buildingType) return {};
  auto numbers = StringUtils::splitString(task.text("markControl", ""), "[], ");  // "[2,1]": cavalry of the first grade
  if (numbers.size() != 2) return {};
  const int arm = std::atoi(numbers[0].c_str());
  const int grade = std::atoi(numbers[1].c_str());
  return Choice{std::clamp(arm, 1, RecruitWheel::armCount), std::clamp(grade, 1, gradeCount)};
}

BuildingProxy::Condition BarrackRecruitPanel::conditionFor(int product) const {
  return proxy<BuildingProxy>().getProductConditionResult(
      building_->pos(), BuildingConfig::products(building_->buildingType).find(product));
}

// ---- the choice

void BarrackRecruitPanel::onArm(int arm) {
  if (arm != choice_.arm) choose({arm, shownGrades_[size_t(arm) - 1]});
}

void BarrackRecruitPanel::onGrade(int grade) { choose({choice_.arm, grade}); }

void BarrackRecruitPanel::choose(Choice choice) {
  if (!building_) return;  // gone while the wheel was turning
  shownGrades_[size_t(choice.arm) - 1] = choice.grade;
  lastChoices_[building_->buildingType] = choice;
  choice_ = choice;
  wheel_.setGrade(choice.arm, choice.grade);
  wheel_.select(choice.arm);
  showGrades();
  updateSoldier();
}

void BarrackRecruitPanel::showGrades() {
  auto wanted = choiceForTask(proxy<TaskProxy>().getOpenMainTask());
  for (int grade = 1; grade <= gradeCount; ++grade) {
    GradeButton& button = gradeButtons_[size_t(grade - 1)];
    int soldierId = Choice{choice_.arm, grade}.soldierId();
    // The barracks can't train the highest grade, but show it, too.
    bool isMade = bool(BuildingConfig::products(building_->buildingType).find(soldierId));
    button.root.setVisible(isMade || !isDrillGround());
    button.root.setTouchEnabled(isMade);

    TextureManager::updateImageView(button.icon, fmt::format("images/barrack2Icon/{}.png", soldierId));
    button.lock.setVisible(!isMade || !conditionFor(soldierId).isMet);
    button.source.setVisible(isDrillGround());
    button.source.setText(StringUtils::formatNumberByK(double(ownedSoldiers(soldierId - 1))));
    button.chosen.setVisible(grade == choice_.grade);
    button.task.setVisible(wanted && wanted->arm == choice_.arm && wanted->grade == grade);
  }
}

void BarrackRecruitPanel::updateSoldier() {
  int soldierId = choice_.soldierId();
  int type = building_->buildingType;
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, soldierId);

  nameTxt_.setText(kind.text("name"));
  heldTxt_.setText(isDrillGround() ? "可改造：" + std::to_string(ownedSoldiers(soldierId - 1))
                                   : TextWords::get(Words::owned, ownedSoldiers(soldierId)));
  fightTxt_.setText(std::to_string(std::lround(proxy<TroopPowerProxy>().getOneSoldierFightById(soldierId))));
  hpTxt_.setText(std::to_string(kind.num("hpmax")));
  atkTxt_.setText(std::to_string(kind.num("atk")));
  loadTxt_.setText(std::to_string(kind.num("load")));
  recruitBtn_.setText(TextWords::get(isDrillGround() ? 8102 : 802));  // 改造 / 训练

  auto [isMet, missing] = conditionFor(soldierId);
  wheel_.setLocked(isMet ? "" : missing);

  unitPrice_ = productPrice(type, BuildingConfig::products(type).find(soldierId));
  int maxCount = guideCount_.value_or(maxOrderCount(unitPrice_));
  // For other soldiers than before, the slider begins at its end. For the same ones the player's choice stays.
  if (sliderSoldierId_ == soldierId) {
    slider_.followMost(maxCount);
  } else {
    sliderSoldierId_ = soldierId;
    slider_.setEnterCount(maxCount);
  }
  NodeUtils::setEnable(recruitBtn_, isMet && maxCount > 0);
}

// ---- the order

void BarrackRecruitPanel::onCountChanged(int count) {
  count_ = std::max(1, count);
  if (!building_) return;

  offerOn(recruitBtn_, this, &BarrackRecruitPanel::newOrderOffer, Order{choice_.soldierId(), count_});
  showCosts();
  countTxt_.setText(TextWords::get(Words::amountOf, count_));
  int seconds = proxy<BuildingProxy>().getBuildingProductionTime(building_->pos(), choice_.soldierId(), count_);
  timeTxt_.setText(TimeUtils::getStandardFormatTimeString6(seconds));
}

// The five resources; in the drill ground the soldiers who are retrained have the place of the first.
void BarrackRecruitPanel::showCosts() {
  constexpr float iconHeight = 34;
  for (size_t i = 0; i < costs_.size(); ++i) {
    bool isSoldier = i == 0 && isDrillGround();
    int resource = PlayerPowerDefine::POWER_tael + int(i);  // the five follow each other
    auto cost = std::ranges::find_if(unitPrice_, [&](const RewardItem& part) {
      if (isSoldier) return part.power == GamePowerConfig::Soldier;
      return part.power == GamePowerConfig::Resource && part.typeid_ == resource;
    });
    int64_t needed = cost == unitPrice_.end() ? 0 : cost->num * count_;
    bool isAffordable = needed == 0 || proxy<RoleProxy>().getRolePowerValue(*cost) >= needed;

    costs_[i].num.setText(StringUtils::formatNumberByK(double(needed)));
    costs_[i].num.setColor(isAffordable ? ColorUtils::commonColor::White : ColorUtils::wordRedColor);
    const std::string picture = isSoldier ? fmt::format("images/barrack2Icon/{}.png", choice_.soldierId() - 1)
                                          : fmt::format("images/newGui1/IconRes{}.png", i + 1);
    TextureManager::updateImageView(costs_[i].icon, picture);
    costs_[i].icon.setScale(iconHeight / costs_[i].icon.height());
  }
}

void BarrackRecruitPanel::onInfo() { module().show<BarrackSoldierTipPanel>(choice_.soldierId()); }
void BarrackRecruitPanel::onDetail() { UISoldierInfo::show(choice_.soldierId()); }

void BarrackRecruitPanel::onComment() {
  int soldierId = choice_.soldierId();
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, soldierId);
  CommentProxy::toCommentModule(CommentSubject::SOLDIER, soldierId, std::string(kind.text("name")));
}

std::optional<Offer> BarrackRecruitPanel::newOrderOffer(const Order& order) {
  if (!building_) return {};
  const int type = building_->buildingType;
  Row product = BuildingConfig::products(type).find(order.soldierId);  // the wheel may show other soldiers by now
  if (!product) return {};

  return Offer{.key = {order.soldierId},
               .costs = multiplied(productPrice(type, product), order.count),
               .onYes = handler(this, &BarrackRecruitPanel::recruit, order)};
}

void BarrackRecruitPanel::recruit(const Order& order) {
  AudioManager::playEffect("yx01");
  auto& city = proxy<BuildingProxy>();
  if (!isDrillGround() && city.isQueueFull(pos())) return module().show<BarrackTipPanel>();
  city.produce(pos(), order.soldierId, order.count);
}

// The player sees the order in the queue, unless he has turned to other soldiers meanwhile.
void BarrackRecruitPanel::onOrdered(const AcceptedOrder& order) {
  bool isShown = building_ && order.at == pos() && order.product == choice_.soldierId();
  if (isShown && army_.isVisible()) module().getMainPanel()->selectTab(RecruitingPanel::NAME);
}

// ---- the workshop

void BarrackRecruitPanel::drawProduct(ProductRow& row, const Row& product) {
  int id = product.num("ID");
  auto [isMet, missing] = conditionFor(id);
  Row item = ConfigDataManager::find(ConfigData::ItemConfig, id);

  UIIcon::on(row.icon).updateData({GamePowerConfig::Other, product.num("icon"), 1},
                                  {.name = std::string(product.text("name")), .dec = std::string(item.text("info"))});
  row.name.setText(product.text("name"));
  row.name.setColor(ColorUtils::getColorByQuality(item.num("color")));
  row.owned.setText(TextWords::get(Words::owned, proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Item, id)));

  for (Node* widget : std::initializer_list<Node*>{&row.clock, &row.time, &row.makeBtn}) widget->setVisible(isMet);
  row.missing.setText(isMet ? "" : missing);
  int seconds = proxy<BuildingProxy>().getBuildingProductionTime(building_->pos(), id, 1);
  row.time.setText(TimeUtils::getStandardFormatTimeString6(seconds));

  onTap(row.makeBtn, &BarrackRecruitPanel::onProduct, product);
  onTap(row.root, &BarrackRecruitPanel::onProduct, product);
}

void BarrackRecruitPanel::onProduct(const Row& product) {
  if (conditionFor(product.num("ID")).isMet) module().show<BarrackProductPanel>(product);
}
