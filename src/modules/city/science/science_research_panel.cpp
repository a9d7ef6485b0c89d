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

namespace {

// What the next level takes stands in the present level's row. The highest level has none.
Row rowOfNext(int science, int level) {
  return ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", science}, {"level", level}});
}

}  // namespace

// Most sciences stand further down than can be seen at first. The one that a task has led to comes into sight.
void ScienceResearchPanel::onShowHandler() {
  refresh();
  auto& tasks = proxy<TaskProxy>();
  const int asked = tasks.getBarrackRecruitGuide() ? tasks.getBarrackRecruitGuide()->science() : 0;
  if (!academy_ || asked == 0) return;

  tasks.clearBarrackRecruitGuide();
  auto all = sciences();
  list_.jumpToRow(int(std::ranges::find(all, asked, &Science::type) - all.begin()));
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

  std::ranges::stable_sort(
      all, {}, [](const Science& s) { return s.order ? std::pair(0, s.order->order) : std::pair(1, s.type); });
  return all;
}

int ScienceResearchPanel::timeOf(const Science& science) const {
  constexpr int levels = 1;
  return proxy<BuildingProxy>().getBuildingProductionTime(academy_->buildingType, academy_->index, science.type,
                                                          levels);
}

void ScienceResearchPanel::drawScience(Line& line, const Science& science, int index) {
  line.science = science;
  Row next = rowOfNext(science.type, science.level);
  int needed = science.row.num("reqSCenterLv");
  bool isRunning = science.order && science.order->state == ProductionInfo::RUNNING;
  bool isOpen = academy_->level >= needed;
  bool canRise = !science.order && isOpen && next;

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, science.row.num("icon")}, {.isTouchable = false});
  line.name.setText(science.row.text("name"));
  std::string level = TextWords::get(Words::level, science.level);
  line.level.setText(isRunning ? level + "→" + TextWords::get(Words::level, science.level + 1) : level);
  std::string whyNot = isOpen ? TextWords::get(Words::topLevel) : TextWords::get(8310, needed);  // 太学院达到{}级开放
  line.limit.setText(science.order || canRise ? "" : whyNot);
  line.time.setText(TimeUtils::getStandardFormatTimeString6(timeOf(science)));

  for (Node* shown : std::initializer_list<Node*>{&line.clock, &line.time, &line.upgrade}) shown->setVisible(canRise);
  for (Node* shown : std::initializer_list<Node*>{&line.timeBar, &line.cancel, &line.quick})
    shown->setVisible(science.order.has_value());
  NodeUtils::setEnable(line.quick, isRunning);
  NodeUtils::setEnable(line.upgrade, canRise && std::ranges::all_of(Requirement::ofScience(next), &Requirement::isMet));
  drawTime(line);

  onHarmlessTap(line.root, &ScienceResearchPanel::onTip, science);
  offerOn(line.upgrade, this, &ScienceResearchPanel::nextLevelOffer, science.type);
  if (science.order)
    offerOn(line.cancel, this, &ScienceResearchPanel::cancelOffer, RunningOrder{pos(), *science.order});
  if (science.order) onHarmlessTap(line.quick, &ScienceResearchPanel::onSpeedUp, *science.order);
  exposeToGuide("itemPanel" + std::to_string(index + 1), line.root);
  exposeTaskPlace("itemPanel" + std::to_string(science.type), line.root);  // wherever the science stands in the list
}

void ScienceResearchPanel::drawTime(Line& line) {
  const auto& order = line.science.order;
  if (!order) return;

  bool isRunning = order->state == ProductionInfo::RUNNING;
  int whole = timeOf(line.science);
  int left = proxy<BuildingProxy>().getBuildingProLineReTime(academy_->index, order->order);
  line.left.setText(isRunning ? TimeUtils::getStandardFormatTimeString6(left) : TextWords::get(8309));  // 等待中
  line.bar.setProgress(isRunning ? whole - left : 0, whole);
}

void ScienceResearchPanel::update() {
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}

// ---- taps

void ScienceResearchPanel::onTip(const Science& science) { UIBuildingTip::showScience(science.type); }

std::optional<Offer> ScienceResearchPanel::nextLevelOffer(int science) const {
  // The request names the present level, where orders of other products have their number.
  int fromLevel = proxy<TechnologyProxy>().getTechnologyLevel(science);
  return Offer{
      .key = {science},
      .level = fromLevel,
      .costs = Requirement::priceOfScience(rowOfNext(science, fromLevel)),
      .onYes = handler([at = pos(), science, fromLevel] { proxy<BuildingProxy>().produce(at, science, fromLevel); })};
}

// The science that was ordered stands first in the list now.
void ScienceResearchPanel::onOrdered(const AcceptedOrder& order) {
  if (order.at != pos()) return;
  list_.jumpToTop();
  say(Words::done);
}

void ScienceResearchPanel::onSpeedUp(const ProductionInfo& order) { module().show<UIAcceleration>(academy_, order); }
