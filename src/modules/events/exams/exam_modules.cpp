#include "modules/events/exams/exam_modules.h"

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/events/exams/exam_answer_panel.h"

namespace {

RankPanelData panelDataOf(const std::optional<ExamRanking>& ranking, int firstTip, int lastTip) {
  RankPanelData data{.levelText = TextWords::get(360057)};  // 用时(秒)
  if (ranking) {
    data.myRankInfo = {.rank = ranking->myInfo.rank, .rankValue = ranking->myInfo.vlaue};
    data.activityRankInfos.emplace();
    for (const ExamRankInfo& player : ranking->infos)
      data.activityRankInfos->push_back({player.rank, player.name, player.time, player.value});
  }
  data.tipText = TextWords::get(firstTip);
  for (int tip = firstTip + 1; tip <= lastTip; ++tip) data.tipText += "\n" + TextWords::get(tip);
  return data;
}

bool isTaken(const ExamActivityProxy& exam) { return exam.getInfo().reward == ExamInfo::TAKEN; }

// The button of a reward that was taken is grey, but can be pressed: take() then says why.
void showTake(Button& button, const ExamActivityProxy& exam) {
  showClaim(button, claimOf(exam.getRewardCount() > 0, isTaken(exam)), greyClaim);
  if (isTaken(exam)) button.setPressable(true);
}

void take(ExamActivityProxy& exam) {
  if (isTaken(exam)) {
    say(360008);  // 奖励已领取，不能重复领取
  } else {
    exam.takeReward();
  }
}

}  // namespace

ProvincialExamModule::ProvincialExamModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<ProvincialExamPanel>();
}

PalaceExamModule::PalaceExamModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<PalaceExamPanel>();
}

// ---- the frames

ProvincialExamPanel::ProvincialExamPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("kekuxiangshi");
  tabs_.add<ProvExamAnswerPanel>(TextWords::get(360000));  // 答题
  tabs_.add<ProvlExamRanklistPanel>(TextWords::get(Words::ranking));
  tabs_.add<ProvExamRewardPanel>(TextWords::get(360007));  // 奖励
  tabs_.condition = handler(this, &ProvincialExamPanel::onTab);
  listen(AppEvent::PROXY_PROVEXAM_SHOW_VIEW, &ProvincialExamPanel::updateTips);
}

// Lists can't be read on the red background, so only the questions have it.
bool ProvincialExamPanel::onTab(std::string_view panel) {
  frame().setBgType(panel == ProvExamAnswerPanel::NAME ? ModulePanelBgType::ACTIVITY : ModulePanelBgType::NONE);
  return true;  // every tab may be opened
}

void ProvincialExamPanel::updateTips() {
  tabs_.setBadge<ProvExamRewardPanel>(proxy<ProvincialExamProxy>().getRewardCount());
}

PalaceExamPanel::PalaceExamPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("kejudianshi");
  tabs_.add<PalaceExamAnswerPanel>(TextWords::get(360000));  // 答题
  tabs_.add<PalaceExamRankPanel>(TextWords::get(Words::ranking));
  tabs_.condition = handler(this, &PalaceExamPanel::onTab);
  listen(AppEvent::PROXY_PALACEEXAM_SHOW_VIEW, &PalaceExamPanel::updateTips);
}

bool PalaceExamPanel::onTab(std::string_view panel) {
  frame().setBgType(panel == PalaceExamAnswerPanel::NAME ? ModulePanelBgType::ACTIVITY : ModulePanelBgType::NONE);
  return true;  // every tab may be opened
}

void PalaceExamPanel::updateTips() { tabs_.setBadge<PalaceExamRankPanel>(proxy<PalaceExamProxy>().getRewardCount()); }

// ---- the rankings

void ProvlExamRanklistPanel::onShowHandler() {
  showView();
  proxy<ProvincialExamProxy>().askRanking();
}

void ProvlExamRanklistPanel::showView() {
  rank_.updateData(panelDataOf(proxy<ProvincialExamProxy>().getRanking(), 362001, 362005));
}

PalaceExamRankPanel::PalaceExamRankPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(takeBtn_, &PalaceExamRankPanel::onTake);
  listen(AppEvent::PROXY_PALACEEXAM_SHOW_VIEW, &PalaceExamRankPanel::showView);
  listen(AppEvent::PROXY_PALACEEXAM_RANK_UPDATE, &PalaceExamRankPanel::showView);
}

void PalaceExamRankPanel::onShowHandler() {
  showView();
  proxy<PalaceExamProxy>().askRanking();
}

// The player's own score may be newer than the ranking.
void PalaceExamRankPanel::showView() {
  const auto& exam = proxy<PalaceExamProxy>();
  RankPanelData data = panelDataOf(exam.getRanking(), 364001, 364005);
  data.ownScore = std::max<int64_t>(data.myRankInfo.rankValue, exam.getInfo().integral);

  auto rewards = exam.getRewardRows();
  data.rankID = rewards.empty() ? 0 : rewards.front().num("rankingreward");  // the group of all these rewards
  rank_.updateData(data);
  showTake(takeBtn_, exam);
}

void PalaceExamRankPanel::onTake() { take(proxy<PalaceExamProxy>()); }

// ---- what points win

ProvExamRewardPanel::ProvExamRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(takeBtn_, &ProvExamRewardPanel::onTake);
  listen(AppEvent::PROXY_PROVEXAM_SHOW_VIEW, &ProvExamRewardPanel::updateListView);
}

void ProvExamRewardPanel::onShowHandler() {
  fillRows(find("list"), proxy<ProvincialExamProxy>().getRewardRows(), &ProvExamRewardPanel::drawTier);
  updateListView();
}

void ProvExamRewardPanel::updateListView() {
  const auto& exam = proxy<ProvincialExamProxy>();
  setText("own/scoreTxt", std::to_string(exam.getInfo().integral));
  showTake(takeBtn_, exam);
}

void ProvExamRewardPanel::drawTier(RewardTier& tier, const Row& reward) {
  int least = reward.num("integral1");
  int most = reward.num("integral2");
  Text& title = tier.root.find("titleTxt");
  const std::string single = std::to_string(least) + TextWords::get(360022);                        // 分
  const std::string range = std::to_string(least) + TextWords::get(360017) + std::to_string(most);  // ~
  title.setText(least == most ? single : range + TextWords::get(360023));                           // 分
  ComponentUtils::renderRewards(tier.root, reward.cells<RewardItem>("reward"));
}

void ProvExamRewardPanel::onTake() { take(proxy<ProvincialExamProxy>()); }
