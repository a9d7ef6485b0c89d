#include "game/proxy/player/honour_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"

namespace {

struct FrameInfo {
  int frameId = 0, time = 0, use = 0;
  FIELDS(frameId, time, use)
};

std::vector<Honour> honoursOf(const std::vector<FrameInfo>& frames) {
  std::vector<Honour> all;
  for (const FrameInfo& frame : frames) all.push_back({frame.frameId, frame.time, frame.use});
  return all;
}

struct Titles {
  std::vector<Honour> titleInfos;
  FIELDS(titleInfos)
};
struct OwnedFrames {
  std::vector<FrameInfo> frameInfos;
  FIELDS(frameInfos)
};
struct Frames {
  int rs = 0;
  std::vector<FrameInfo> frameInfos;
  FIELDS(rs, frameInfos)
};
struct TitleAnswer {
  int rs = 0, id = 0, use = 0;
  FIELDS(rs, id, use)
};
struct FrameRequest {
  int frameId = 0;
  FIELDS(frameId)
};
struct FrameAnswer {
  int rs = 0, frameId = 0, use = 0;
  FIELDS(rs, frameId, use)
};

}  // namespace

HonourProxy::HonourProxy(TableName table, Event<> changeEvent) : table_(table), changeEvent_(changeEvent) {
  setOwned({});
}

void HonourProxy::setOwned(const std::vector<Honour>& owned) {
  for (const auto& [id, honour] : honours_) removeRemainTime(std::to_string(id));
  for (Row row : ConfigDataManager::table(table_)) honours_[row.num("ID")] = {row.num("ID")};
  for (const Honour& honour : owned) {
    Honour* stored = lookUp(honours_, honour.id);
    if (!stored) continue;  // the table of this client lacks it
    *stored = honour;
    pushRemainTime(std::to_string(honour.id), honour.time, handler(this, &HonourProxy::timeEndCall, honour.id));
  }
}

void HonourProxy::timeEndCall(int id) {
  honours_[id] = {id};
  MsgCenter::delaySendNotification(changeEvent_);  // once for all that run out in the same second
}

void HonourProxy::setUse(int id, int use) {
  if (Honour* honour = lookUp(honours_, id)) honour->use = use;
}

std::vector<int> HonourProxy::getWorn() const {
  std::vector<int> worn;
  for (const auto& [id, honour] : honours_)
    if (honour.use == 1) worn.push_back(id);
  return worn;
}

TitleProxy::TitleProxy() : HonourProxy(ConfigData::TitleConfig, AppEvent::PROXY_TITLE_CHANGE) {
  onMessage<TITLES_CHANGED>([this](const Titles& push) {
    setOwned(push.titleInfos);
    MsgCenter::sendNotification(AppEvent::PROXY_TITLE_ADD_GOT);
  });
  onGranted<PUT_ON_TITLE>([this](const TitleAnswer& answer) {
    setUse(answer.id, answer.use);
    MsgCenter::sendNotification(AppEvent::PROXY_TITLE_CHANGE);
  });
}

void TitleProxy::initSyncData(const Message& snapshot) { setOwned(fromSnapshot<Titles>(snapshot).titleInfos); }
bool TitleProxy::putOnOrOff(int id) { return request<PUT_ON_TITLE>(IdRequest{id}); }

FrameProxy::FrameProxy() : HonourProxy(ConfigData::HeadFrameConfig, AppEvent::PROXY_FRAME_CHANGE) {
  onGranted<FRAMES_CHANGED>([this](const Frames& push) {
    setOwned(honoursOf(push.frameInfos));
    MsgCenter::sendNotification(AppEvent::PROXY_FRAME_ADD_GOT);
  });
  onGranted<PUT_ON_FRAME>([this](const FrameAnswer& answer) {
    const bool isPutOn = answer.use == 1;
    if (isPutOn) {  // only one frame can be worn
      for (int worn : getWorn()) setUse(worn, 0);
    }
    setUse(answer.frameId, answer.use);
    MsgCenter::sendNotification(AppEvent::PROXY_FRAME_CHANGE);
  });
}

void FrameProxy::initSyncData(const Message& snapshot) {
  setOwned(honoursOf(fromSnapshot<OwnedFrames>(snapshot).frameInfos));
}

int FrameProxy::getMyUsingFrameId() const {
  auto worn = getWorn();
  return worn.empty() ? 0 : worn[0];
}

bool FrameProxy::putOnOrOff(int frameId) { return request<PUT_ON_FRAME>(FrameRequest{frameId}); }
