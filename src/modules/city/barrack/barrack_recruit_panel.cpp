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
int64_t heldOf(int soldier) { return proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Soldier, soldier); }
}  // namespace

BarrackRecruitPanel::BarrackRecruitPanel(const PanelPlace& place) : ProductionPanel(place) {
  wheel_.onSelect = handler(this, &BarrackRecruitPanel::onArm);
  slider_.onChange = handler(this, &BarrackRecruitPanel::onCount);
  for (int grade = 1; grade <= grades; ++grade)
    onHarmlessTap(gradeBtns_[size_t(grade - 1)].root, &BarrackRecruitPanel::onGrade, grade);
  onHarmlessTap(find("army/info/infoBtn"), &BarrackRecruitPanel::onInfo);
  onHarmlessTap(find("army/info/detailBtn"), &BarrackRecruitPanel::onDetail);
  onHarmlessTap(find("army/stage/commentBtn"), &BarrackRecruitPanel::onComment);

  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &BarrackRecruitPanel::showHoldings);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &BarrackRecruitPanel::showHoldings);
  // The level of the barracks decides what the drill ground can make.
  listen(AppEvent::BUILDING_LEVEL_UP, &BarrackRecruitPanel::showHoldings);
  listen(AppEvent::PROXY_BUILDING_PROD_UPDATE, &BarrackRecruitPanel::onOrdered);

  exposeToGuide("_btnRecruit", recruitBtn_);
  // The guide chooses the cavalry by a press on its figure. Fingers turn the wheel instead.
  constexpr int cavalry = 2;
  Node& rider = wheel_.getFigure(cavalry);
  onHarmlessTap(rider, &BarrackRecruitPanel::onArm, cavalry);
  rider.setTouchEnabled(false);
  exposeToGuide("_guideQi", rider);
}

void BarrackRecruitPanel::refresh() {
  int before = building_ ? building_->buildingType : Types::EMPTY;
  building_ = building();
  int type = building_ ? building_->buildingType : Types::EMPTY;

  army_.setVisible(building_ && type != Types::MAKE);
  itemList_.setVisible(type == Types::MAKE);
  find("rest")->setVisible(false);  // the scene below the list: a short list shows it again
  if (!building_) return;
  if (type == Types::MAKE) return showHoldings();

  guideCount_ = std::exchange(guideValue, {});  // what the guide's step has given with the tap on this tab
  if (type != before) shownGrades_.fill(lowestGrade());
  for (int arm = 1; arm <= RecruitWheel::arms; ++arm) wheel_.setGrade(arm, shownGrades_[size_t(arm) - 1]);

  const auto& ledBy = proxy<TaskProxy>().getBarrackRecruitGuide();
  auto asked = ledBy ? askedBy(ledBy->conf) : std::nullopt;
  proxy<TaskProxy>().clearBarrackRecruitGuide();
  if (asked) return choose(*asked);
  const Choice* last = lookUp(lastChoices_, type);
  choose(last ? *last : Choice{1, lowestGrade()});
}

// What can be ordered follows what the player has: resources grow while he looks.
void BarrackRecruitPanel::showHoldings() {
  if (!building_) return;
  if (building_->buildingType != Types::MAKE) {
    showGrades();
    return showSoldier();
  }
  const auto& products = BuildingConfig::products(Types::MAKE);
  fillRows(itemList_, std::vector<Row>(products.begin(), products.end()), &BarrackRecruitPanel::drawItem);
}

// The soldiers that a task wants from this building.
std::optional<BarrackRecruitPanel::Choice> BarrackRecruitPanel::askedBy(Row task) const {
  if (task.text("reaches", "") != NAME || task.num("buildingType") != building_->buildingType) return {};
  auto mark = StringUtils::splitString(task.text("markControl", ""), "[], ");  // "[2,1]": cavalry of the first grade
  if (mark.size() != 2) return {};
  return Choice{std::clamp(std::atoi(mark[0].c_str()), 1, RecruitWheel::arms),
                std::clamp(std::atoi(mark[1].c_str()), 1, grades)};
}

BuildingProxy::Condition BarrackRecruitPanel::condition(int product) const {
  const int type = building_->buildingType;
  return proxy<BuildingProxy>().getProductConditionResult(type, building_->index,
                                                          BuildingConfig::products(type).find(product));
}

// ---- the choice

void BarrackRecruitPanel::onArm(int arm) {
  if (arm != choice_.arm) choose({arm, shownGrades_[size_t(arm) - 1]});
}

void BarrackRecruitPanel::onGrade(int grade) { choose({choice_.arm, grade}); }

void BarrackRecruitPanel::choose(Choice choice) {
  if (!building_) return;  // gone while the wheel was turning
  shownGrades_[size_t(choice.arm) - 1] = choice.grade;
  choice_ = lastChoices_[building_->buildingType] = choice;
  wheel_.setGrade(choice.arm, choice.grade);
  wheel_.select(choice.arm);
  showGrades();
  showSoldier();
}

void BarrackRecruitPanel::showGrades() {
  auto asked = askedBy(proxy<TaskProxy>().getOpenMainTask());
  for (int grade = 1; grade <= grades; ++grade) {
    Grade& shown = gradeBtns_[size_t(grade - 1)];
    int soldier = Choice{choice_.arm, grade}.soldier();
    // The barracks can't train the highest grade, but show it, too.
    bool isMade = bool(BuildingConfig::products(building_->buildingType).find(soldier));
    shown.root.setVisible(isMade || !isDrillGround());
    shown.root.setTouchEnabled(isMade);

    TextureManager::updateImageView(shown.icon, fmt::format("images/barrack2Icon/{}.png", soldier));
    shown.lock.setVisible(!isMade || !condition(soldier).isMet);
    shown.source.setVisible(isDrillGround());
    shown.source.setText(StringUtils::formatNumberByK(double(heldOf(soldier - 1))));
    shown.chosen.setVisible(grade == choice_.grade);
    shown.task.setVisible(asked && asked->arm == choice_.arm && asked->grade == grade);
  }
}

void BarrackRecruitPanel::showSoldier() {
  int soldier = choice_.soldier();
  int type = building_->buildingType;
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, soldier);

  nameTxt_.setText(kind.text("name"));
  heldTxt_.setText(isDrillGround() ? "可改造：" + std::to_string(heldOf(soldier - 1))
                                   : TextWords::get(Words::held, heldOf(soldier)));
  fightTxt_.setText(std::to_string(std::lround(proxy<TroopPowerProxy>().getOneSoldierFightById(soldier))));
  hpTxt_.setText(std::to_string(kind.num("hpmax")));
  atkTxt_.setText(std::to_string(kind.num("atk")));
  loadTxt_.setText(std::to_string(kind.num("load")));
  recruitBtn_.setText(TextWords::get(isDrillGround() ? 8102 : 802));  // 改造 / 训练

  auto [isMet, why] = condition(soldier);
  wheel_.setLocked(isMet ? "" : why);

  price_ = productPrice(type, BuildingConfig::products(type).find(soldier));
  int most = guideCount_.value_or(mostToOrder(price_));
  // Other soldiers begin with the most that can be ordered. For the same ones the player's choice stays.
  if (countedSoldier_ == soldier) {
    slider_.followMost(most);
  } else {
    countedSoldier_ = soldier;
    slider_.setEnterCount(most);
  }
  NodeUtils::setEnable(recruitBtn_, isMet && most > 0);
}

// ---- the order

void BarrackRecruitPanel::onCount(int count) {
  count_ = std::max(1, count);
  if (!building_) return;

  offerOn(recruitBtn_, this, &BarrackRecruitPanel::newOrderOffer, Order{choice_.soldier(), count_});
  showCosts();
  countTxt_.setText(TextWords::get(Words::amountOf, count_));
  int seconds = proxy<BuildingProxy>().getBuildingProductionTime(building_->buildingType, building_->index,
                                                                 choice_.soldier(), count_);
  timeTxt_.setText(TimeUtils::getStandardFormatTimeString6(seconds));
}

// The five resources; in the drill ground the soldiers who are retrained have the place of the first.
void BarrackRecruitPanel::showCosts() {
  for (size_t i = 0; i < costs_.size(); ++i) {
    bool isSoldier = i == 0 && isDrillGround();
    int resource = PlayerPowerDefine::POWER_tael + int(i);  // the five follow each other
    auto part = std::ranges::find_if(price_, [&](const RewardItem& asked) {
      if (isSoldier) return asked.power == GamePowerConfig::Soldier;
      return asked.power == GamePowerConfig::Resource && asked.typeid_ == resource;
    });
    int64_t num = part == price_.end() ? 0 : part->num * count_;
    bool isHeld = num == 0 || proxy<RoleProxy>().getRolePowerValue(*part) >= num;

    costs_[i].num.setText(StringUtils::formatNumberByK(double(num)));
    costs_[i].num.setColor(isHeld ? ColorUtils::commonColor::White : ColorUtils::wordRedColor);
    TextureManager::updateImageView(costs_[i].icon,
                                    isSoldier ? fmt::format("images/barrack2Icon/{}.png", choice_.soldier() - 1)
                                              : fmt::format("images/newGui1/IconRes{}.png", i + 1));
    costs_[i].icon.setScale(34 / costs_[i].icon.height());
  }
}

void BarrackRecruitPanel::onInfo() { module().show<BarrackSoldierTipPanel>(choice_.soldier()); }
void BarrackRecruitPanel::onDetail() { UISoldierInfo::show(choice_.soldier()); }

void BarrackRecruitPanel::onComment() {
  int soldier = choice_.soldier();
  CommentProxy::toCommentModule(CommentSubject::SOLDIER, soldier,
                                std::string(ConfigDataManager::find(ConfigData::ArmKindsConfig, soldier).text("name")));
}

std::optional<Offer> BarrackRecruitPanel::newOrderOffer(const Order& order) {
  if (!building_) return {};
  const int type = building_->buildingType;
  Row product = BuildingConfig::products(type).find(order.soldier);  // the wheel may show other soldiers by now
  if (!product) return {};

  return Offer{.key = {order.soldier},
               .costs = multiplied(productPrice(type, product), order.count),
               .onYes = handler(this, &BarrackRecruitPanel::recruit, order)};
}

void BarrackRecruitPanel::recruit(const Order& order) {
  AudioManager::playEffect("yx01");
  auto& city = proxy<BuildingProxy>();
  BuildingPos pos{building_->buildingType, building_->index};
  if (!isDrillGround() && city.isQueueFull(pos)) return module().show<BarrackTipPanel>();
  city.produce(pos, order.soldier, order.count);
}

// The player sees the order in the queue, unless he has turned to other soldiers meanwhile.
void BarrackRecruitPanel::onOrdered(const AcceptedOrder& order) {
  bool isShown = building_ && order.at == pos() && order.product == choice_.soldier();
  if (isShown && army_.isVisible()) module().getMainPanel()->selectTab(RecruitingPanel::NAME);
}

// ---- the workshop

void BarrackRecruitPanel::drawItem(Item& item, const Row& product) {
  int id = product.num("ID");
  auto [isMet, why] = condition(id);
  Row made = ConfigDataManager::find(ConfigData::ItemConfig, id);

  UIIcon::on(item.icon).updateData({GamePowerConfig::Other, product.num("icon"), 1},
                                   {.name = std::string(product.text("name")), .dec = std::string(made.text("info"))});
  item.name.setText(product.text("name"));
  item.name.setColor(ColorUtils::getColorByQuality(made.num("color")));
  item.held.setText(TextWords::get(Words::held, proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Item, id)));

  for (Node* shown : std::initializer_list<Node*>{&item.clock, &item.time, &item.make}) shown->setVisible(isMet);
  item.why.setText(isMet ? "" : why);
  int seconds = proxy<BuildingProxy>().getBuildingProductionTime(building_->buildingType, building_->index, id, 1);
  item.time.setText(TimeUtils::getStandardFormatTimeString6(seconds));

  onHarmlessTap(item.make, &BarrackRecruitPanel::onItem, product);
  onHarmlessTap(item.root, &BarrackRecruitPanel::onItem, product);
}

void BarrackRecruitPanel::onItem(const Row& product) {
  if (condition(product.num("ID")).isMet) module().show<BarrackProductPanel>(product);
}
