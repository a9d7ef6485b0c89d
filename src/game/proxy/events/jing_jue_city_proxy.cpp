#include "game/proxy/events/jing_jue_city_proxy.h"

#include "game/winnings.h"

namespace {

struct Lists {
  std::vector<JingJueInfo> tombInfos;
  FIELDS(tombInfos)
};
struct OpenRequest {
  enum { ONE, ALL };
  int activityId = 0, type = ONE, pos = 0;
  FIELDS(activityId, type, pos)
};
struct ExchangeRequest {
  int activityId = 0, typeId = 0;
  FIELDS(activityId, typeId)
};
struct ExchangeAnswer {
  int rs = 0;
  std::vector<JingJueInfo::Merge> mergeList;
  int num = 0;
  FIELDS(rs, mergeList, num)
};
struct OpenAnswer {
  int rs = 0, freeTimes = 0;
  std::vector<JingJueInfo::Item> itemList;
  int num = 0, buy = 0, integral = 0;
  FIELDS(rs, freeTimes, itemList, num, buy, integral)
};

}  // namespace

JingJueCityProxy::JingJueCityProxy() : ActivityRecords(ActivityDefine::LIMIT_JINGJUECITY_ID, &Lists::tombInfos) {
  onGranted<TAKE_TRY>([this](const ResultAnswer&, int activityId) {
    bool isFree = getJingJueFreeTime(activityId) > 0;
    JingJueInfo& info = editRecord(activityId);
    info.buy = 1;
    if (isFree) ++info.freeTimes;
    notifyScreens();
  });

  onGranted<OPEN_DOORS>([this](const OpenAnswer& answer, int activityId) {
    JingJueInfo& info = editRecord(activityId);
    JingJueOpened opened{activityId, answer.itemList};
    for (const auto& [pos, item] : answer.itemList) {
      const bool isDoor = pos > 0 && pos <= DOORS;
      const bool wasOpen = lookUp(info.itemList, pos, &JingJueInfo::Item::pos);
      if (!isDoor || wasOpen) continue;
      opened.doors.push_back(pos);
      opened.won.push_back(item);
    }
    showWinnings(AppEvent::PROXY_JINGJUECITY_OPEN, opened, opened.won);

    info.freeTimes = answer.freeTimes;
    info.itemList = answer.itemList;
    info.num = answer.num;
    info.buy = answer.buy;
    info.integral = answer.integral;
    notifyScreens();
  });

  onGranted<RESET>([this](const ResultAnswer&, int activityId) {
    editRecord(activityId).itemList.clear();
    notifyScreens();
  });

  onGranted<EXCHANGE>([this](const ExchangeAnswer& answer, int activityId) {
    JingJueInfo& info = editRecord(activityId);
    info.mergeList = answer.mergeList;
    info.num = answer.num;
    notifyScreens();
  });
}

int JingJueCityProxy::getJingJueFreeTime(int activityId) const {
  return freeLeft(activityId, getRules(activityId).num("freeTime"), recordOf(activityId).freeTimes);
}

int JingJueCityProxy::getJingJueMergeByActIdAndID(int activityId, int typeId) const {
  const JingJueInfo::Merge* merge = lookUp(recordOf(activityId).mergeList, typeId, &JingJueInfo::Merge::typeId);
  return merge ? merge->times : 0;
}

// A free try needn't wait for other answers. One whose price the player has agreed to is sent like every payment.
bool JingJueCityProxy::takeTry(int activityId) {
  return requestFreeWithContext<TAKE_TRY>(activityId, WhichActivity{activityId});
}

bool JingJueCityProxy::openDoor(int activityId, int pos) {
  return requestWithContext<OPEN_DOORS>(activityId, OpenRequest{activityId, OpenRequest::ONE, pos});
}

bool JingJueCityProxy::openAllDoors(int activityId) {
  return requestWithContext<OPEN_DOORS>(activityId, OpenRequest{activityId, OpenRequest::ALL});
}

bool JingJueCityProxy::resetDoors(int activityId) {
  return requestWithContext<RESET>(activityId, WhichActivity{activityId});
}

bool JingJueCityProxy::exchange(int activityId, int typeId) {
  return requestWithContext<EXCHANGE>(activityId, ExchangeRequest{activityId, typeId});
}
