#include "game/proxy/events/emperor_award_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

struct Lists {
  std::vector<KindReward> kindreward;
  FIELDS(kindreward)
};
struct Request {
  int id = 0, activityId = 0;
  std::vector<int> choiceIds;
  FIELDS(id, activityId, choiceIds)
};
struct Taken {
  int rs = 0, id = 0;
  std::vector<int> choiceIds;
  FIELDS(rs, id, choiceIds)
};

}  // namespace

EmperorAwardProxy::EmperorAwardProxy()
    : ActivityRecords(ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID, &Lists::kindreward) {
  followRole({PlayerPowerDefine::POWER_today_charge});
  onGranted<TAKE_AWARD>([this](const Taken& answer, int activityId) {
    KindReward& record = editRecord(activityId);
    record.hasgetId.push_back(answer.id);
    record.choiceInfo.push_back({answer.id, answer.choiceIds});
    notifyScreens();
  });
}

void EmperorAwardProxy::resetCountSyncData() {
  chosen_.clear();
  ActivityRecords::resetCountSyncData();
}

void EmperorAwardProxy::resetAttr() {
  ActivityRecords::resetAttr();
  chosen_.clear();
}

std::vector<Row> EmperorAwardProxy::awardsOf(int activityId) {
  const LimitActivityInfo* activity = proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId);
  if (!activity) return {};
  return ConfigDataManager::filter(ConfigData::EmperorEnfeoffsConfig, {{"effectgroup", activity->effectId}});
}

int64_t EmperorAwardProxy::getChargeValue() {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_today_charge);
}

bool EmperorAwardProxy::isTaken(int activityId, int award) const {
  return std::ranges::count(recordOf(activityId).hasgetId, award) > 0;
}

std::vector<int> EmperorAwardProxy::getChoice(int activityId, int award) const {
  const KindReward& record = recordOf(activityId);
  if (isTaken(activityId, award)) {
    const RewardChoice* taken = lookUp(record.choiceInfo, award, &RewardChoice::id);
    return taken ? taken->choiceIds : std::vector<int>();
  }
  const std::vector<int>* chosen = lookUp(chosen_, {activityId, award});
  return chosen ? *chosen : std::vector<int>();
}

void EmperorAwardProxy::choose(int activityId, int award, const std::vector<int>& ids) {
  chosen_[{activityId, award}] = ids;
  sendUpdate();
}

bool EmperorAwardProxy::take(int activityId, int award) {
  const Request chosen{award, activityId, getChoice(activityId, award)};
  const Request anyChoice{award, activityId, {}};  // an award isn't asked for twice, whatever is chosen
  return requestFreeWithContext<TAKE_AWARD>(activityId, chosen, anyChoice);
}

void EmperorAwardProxy::onNewDay(KindReward& record) const {
  record.hasgetId.clear();
  record.choiceInfo.clear();
}

int EmperorAwardProxy::badge(const KindReward& record) const {
  auto isReady = [&](const Row& award) {
    return award.num("recharge") <= getChargeValue() && !isTaken(record.activityId, award.num("ID"));
  };
  return int(std::ranges::count_if(awardsOf(record.activityId), isReady));
}
