#include "modules/city/science/science_research_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/city/ui_acceleration.h"
#include "component/widget/city/ui_building_tip.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

// If a task has led the player here, the list scrolls to the science that it is about.
void ScienceResearchPanel::onShowHandler() {
  refresh();
  auto& tasks = proxy<TaskProxy>();
  const int wanted = tasks.getBarrackRecruitGuide() ? tasks.getBarrackRecruitGuide()->science() : 0;
  if (!academy_ || wanted == 0) return;

  tasks.clearBarrackRecruitGuide();
  auto all = sciences();
  list_.jumpToRow(int(std::ranges::find(all, wanted, &Science::type) - all.begin()));
}

void ScienceResearchPanel::refresh() {
  academy_ = building();
  if (!academy_) return;
  renderTaskIcon();
  fillRows(list_, sciences(), &ScienceResearchPanel::drawScience);
}

std::vector<ScienceResearchPanel::Science> ScienceResearchPanel::sciences() const {
  std::vector<Science> all;
  for (Row row : ConfigDataManager::table(ConfigData::MuseumConfig)) {
    int type = row.num("scienceType");
    auto order = std::ranges::find(academy_->productionInfos, type, &ProductionInfo::typeid_);
    all.push_back({row, type, proxy<TechnologyProxy>().getTechnologyLevel(type)});
    if (order != academy_->productionInfos.end()) all.back().order = *order;
  }

  // Those that were ordered come first, in the order of the queue.
  auto position = [](const Science& s) { return s.order ? std::pair(0, s.order->order) : std::pair(1, s.type); };
  std::ranges::stable_sort(all, {}, position);
  return all;
}

int ScienceResearchPanel::researchSeconds(const Science& science) const {
  constexpr int levels = 1;
  return proxy<BuildingProxy>().getBuildingProductionTime(academy_->pos(), science.type, levels);
}

void ScienceResearchPanel::drawScience(ScienceRow& row, const Science& science, int index) {
  row.science = science;
  Row costs = TechnologyProxy::stepFrom(science.type, science.level);
  int neededLevel = science.row.num("reqSCenterLv");
  bool isRunning = science.order && science.order->state == ProductionInfo::RUNNING;
  bool isUnlocked = academy_->level >= neededLevel;
  bool canRise = !science.order && isUnlocked && costs;

  UIIcon::on(row.icon).updateData({GamePowerConfig::Other, science.row.num("icon")}, {.isTouchable = false});
  row.name.setText(science.row.text("name"));
  std::string level = TextWords::get(Words::level, science.level);
  row.level.setText(isRunning ? level + "→" + TextWords::get(Words::level, science.level + 1) : level);
  std::string reason =
      isUnlocked ? TextWords::get(Words::topLevel) : TextWords::get(8310, neededLevel);  // 太学院达到{}级开放
  row.limit.setText(science.order || canRise ? "" : reason);
  row.time.setText(TimeUtils::getStandardFormatTimeString6(researchSeconds(science)));

  for (Node* shown : std::initializer_list<Node*>{&row.clock, &row.time, &row.upgrade}) shown->setVisible(canRise);
  for (Node* shown : std::initializer_list<Node*>{&row.timeBar, &row.cancel, &row.quick})
    shown->setVisible(science.order.has_value());
  NodeUtils::setEnable(row.quick, isRunning);
  NodeUtils::setEnable(row.upgrade, canRise && std::ranges::all_of(Requirement::ofScience(costs), &Requirement::isMet));
  drawProgress(row);

  onTap(row.root, &ScienceResearchPanel::onTip, science.type);
  offerOn(row.upgrade, this, &ScienceResearchPanel::nextLevelOffer, science.type);
  if (science.order) offerOn(row.cancel, this, &ScienceResearchPanel::cancelOffer, RunningOrder{pos(), *science.order});
  if (science.order) onTap(row.quick, &ScienceResearchPanel::onSpeedUp, *science.order);
  exposeToGuide("itemPanel" + std::to_string(index + 1), row.root);
  exposeTaskPlace("itemPanel" + std::to_string(science.type), row.root);  // wherever the science stands in the list
}

void ScienceResearchPanel::drawProgress(ScienceRow& row) {
  const auto& order = row.science.order;
  if (!order) return;

  bool isRunning = order->state == ProductionInfo::RUNNING;
  int totalSeconds = researchSeconds(row.science);
  int secondsLeft = proxy<BuildingProxy>().getBuildingProLineReTime(academy_->pos(), order->order);
  row.timeLeft.setText(isRunning ? TimeUtils::getStandardFormatTimeString6(secondsLeft)
                                 : TextWords::get(8309));  // 等待中
  row.bar.setProgress(isRunning ? totalSeconds - secondsLeft : 0, totalSeconds);
}

void ScienceResearchPanel::update() {
  eachShown<ScienceRow>(list_, [this](ScienceRow& row) { drawProgress(row); });
}

// ---- taps

void ScienceResearchPanel::onTip(int science) { UIBuildingTip::showScience(science); }

std::optional<Offer> ScienceResearchPanel::nextLevelOffer(int science) const {
  // An order of a science carries the present level, where other orders carry a count.
  int fromLevel = proxy<TechnologyProxy>().getTechnologyLevel(science);
  return Offer{
      .key = {science},
      .level = fromLevel,
      .costs = Requirement::priceOfScience(TechnologyProxy::stepFrom(science, fromLevel)),
      .onYes = handler([at = pos(), science, fromLevel] { proxy<BuildingProxy>().produce(at, science, fromLevel); })};
}

// The science that was ordered stands first in the list now.
void ScienceResearchPanel::onOrdered(const AcceptedOrder& order) {
  if (order.at != pos()) return;
  list_.jumpToTop();
  say(Words::done);
}

void ScienceResearchPanel::onSpeedUp(const ProductionInfo& order) { module().show<UIAcceleration>(academy_, order); }
