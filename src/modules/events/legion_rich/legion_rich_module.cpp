#include "modules/events/legion_rich/legion_rich_module.h"

#include "component/widget/component_utils.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/module_jump_manager.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

struct Target {
  int resource = 0;
  int64_t amount = 0;
};

Target targetOf(int missionId) {
  const auto& content =
      ConfigDataManager::find(ConfigData::LegionRichMissionConfig, missionId).cells<int64_t>("missionContent");
  return content.size() < 2 ? Target{} : Target{int(content[0]), content[1]};
}

Claim stateOf(const LegionRichMission& mission) {
  const bool isReached = mission.gather >= targetOf(mission.id).amount;
  const bool isTaken = isReached && mission.remainTimes <= 0;  // no reward waits any more
  return claimOf(isReached, isTaken);
}

}  // namespace

LegionRichPanel::LegionRichPanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("legionRich");
  tabs_.add<LegionRichGatherPanel>(TextWords::get(394000));  // 采集
  addRanking<LegionRichRankPanel>(TextWords::get(Words::ranking));
  listen(AppEvent::PROXY_LEGIONRICH_UPDATE_VIEW, &LegionRichPanel::updateTips);
}

void LegionRichPanel::onShowHandler() {
  RankedActivityPanel::onShowHandler();
  updateTips();
}

void LegionRichPanel::updateTips() {
  tabs_.setBadge<LegionRichGatherPanel>(proxy<RedPointProxy>().getRedPointById(activityId()));
}

// ---- the targets

LegionRichGatherPanel::LegionRichGatherPanel(const PanelPlace& place) : ActivityPanel(place) {
  setText("infoTxt", TextWords::get(394004));  // 同盟成员在世界地图采集资源，达到目标后人人有赏
  onGuardedTap(find("goBtn"), &LegionRichGatherPanel::onGo);
  listen(AppEvent::PROXY_LEGIONRICH_UPDATE_VIEW, &LegionRichGatherPanel::draw);
}

void LegionRichGatherPanel::onShowHandler() {
  draw();
  proxy<LegionRichProxy>().askOverview(activityId());
}

void LegionRichGatherPanel::draw() {
  if (!activity()) return;
  showPeriod("timeTxt");
  fillRows(list_, proxy<LegionRichProxy>().recordOf(activityId()).missionInfos, &LegionRichGatherPanel::drawMission);
}

void LegionRichGatherPanel::drawMission(Mission& row, const LegionRichMission& mission) {
  Target target = targetOf(mission.id);
  Row config = ConfigDataManager::find(ConfigData::LegionRichMissionConfig, mission.id);
  row.name.setText(config.text("missonName"));
  UIIcon::on(row.icon).updateData({GamePowerConfig::Resource, target.resource}, {.showNum = false});
  const RichLine amount = ComponentUtils::ownedOfNeeded(std::min(mission.gather, target.amount), target.amount,
                                                        StringUtils::formatNumberByK3);
  RichLabel::on(row.amount).setString({amount});
  row.bar.setProgress(mission.gather, target.amount);

  row.btn.setText(textOf(stateOf(mission), {.ahead = 394016, .ready = 394016}));  // 查看奖励
  row.badge.show(stateOf(mission) == Claim::READY ? mission.remainTimes : 0);
  onTap(row.btn, &LegionRichGatherPanel::onReward, mission.id);
  onTap(row.root, &LegionRichGatherPanel::onMembers, mission.id);
}

void LegionRichGatherPanel::onMembers(int missionId) { module().show<LegionRichDetailPanel>(missionId); }

void LegionRichGatherPanel::onReward(int missionId) {
  auto rewardButton = [this, missionId] {
    const auto* mission =
        lookUp(proxy<LegionRichProxy>().recordOf(activityId()).missionInfos, missionId, &LegionRichMission::id);
    const Claim state = mission ? stateOf(*mission) : Claim::AHEAD;
    UIShowReward::Button button{.caption = textOf(state, greyClaim),
                                .isReady = state == Claim::READY,
                                .title = TextWords::get(394015)};  // 任务奖励
    if (button.isReady) button.onTap = handler(this, &LegionRichGatherPanel::claim, missionId);
    return button;
  };
  UIShowReward::show(
      ConfigDataManager::find(ConfigData::LegionRichMissionConfig, missionId).cells<RewardItem>("reward"),
      handler(this, rewardButton));
}

void LegionRichGatherPanel::onGo() { ModuleJumpManager::jump(Modules::MapModule); }

// ---- what each member has gathered

LegionRichDetailPanel::LegionRichDetailPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitle(TextWords::get(394002));  // 成员贡献
  listen(AppEvent::PROXY_LEGIONRICH_UPDATE_MEMBERVIEW, &LegionRichDetailPanel::draw);
}

void LegionRichDetailPanel::setSubject(int missionId) {
  missionId_ = missionId;
  draw();
  proxy<LegionRichProxy>().askMembers(activityId(), missionId);
}

void LegionRichDetailPanel::draw() {
  const LegionRichGatherInfo* gathering = proxy<LegionRichProxy>().getLegionRichMemberInfoById(missionId_);
  for (const char* ownFact : {"own/rankTxt", "own/gatherTxt"}) find(ownFact)->setVisible(gathering != nullptr);
  if (!gathering) return list_.showWaiting();
  setText("own/rankTxt", ComponentUtils::placeText(gathering->myRank));
  setText("own/gatherTxt", StringUtils::formatNumberByK3(double(gathering->myGather)));
  fillRows(list_, gathering->gatherInfos, &LegionRichDetailPanel::drawMember);
}

void LegionRichDetailPanel::drawMember(Member& row, const LegionRichGatherInfo::Member& member) {
  ComponentUtils::renderPlace(row.medal, row.rank, member.rank);
  row.root.find("own")->setVisible(member.name == proxy<RoleProxy>().getRoleName());
  row.name.setText(member.name);
  row.gather.setText(StringUtils::formatNumberByK3(double(member.gather)));
}
