#include "game/proxy/player/real_name_proxy.h"

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/say.h"
#include "platform/core/clock.h"

namespace {

struct RealNameAnswer {
  int rs = 0;
  RealNameInfo info;
  FIELDS(rs, info)
};
struct Registration {
  std::string name, idNum;
  FIELDS(name, idNum)
};
struct Switch {
  int switchState = 0;  // 1: the client believes that players have to register
  FIELDS(switchState)
};

}  // namespace

RealNameProxy::RealNameProxy() {
  onGranted<REGISTER_NAME>([this](const RealNameAnswer& answer) {
    setInfo(answer.info);
    say(461018);  // 实名认证成功
    MsgCenter::sendNotification(AppEvent::PROXY_REALNAME_REGISTERED);
  });
  onGranted<ASK_STATE>([this](const RealNameAnswer& answer) {
    GameConfig::run().isOpenRealNameVerify = answer.info.state != RealNameInfo::NOT_ASKED_FOR;
    setInfo(answer.info);
  });
}

// The snapshot doesn't tell the state, so it is asked for after each login.
void RealNameProxy::initSyncData(const Message&) { info_.reset(); }

void RealNameProxy::resetAttr() {
  info_.reset();  // another account may log in
}

void RealNameProxy::resetCountSyncData() {
  if (!info_ || info_->state == RealNameInfo::NOT_ASKED_FOR) return;
  info_->onlineTime = info_->recharge = info_->debuff = 0;
  receivedAt_ = Clock::now();
  MsgCenter::sendNotification(AppEvent::PROXY_REALNAME_UPDATE);
}

void RealNameProxy::setInfo(const RealNameInfo& info) {
  info_ = info;
  receivedAt_ = Clock::now();
  MsgCenter::sendNotification(AppEvent::PROXY_REALNAME_UPDATE);
}

bool RealNameProxy::registerName(const std::string& name, const std::string& idNum) {
  return request<REGISTER_NAME>(Registration{name, idNum});
}

void RealNameProxy::askForState() const {
  send<ASK_STATE>(Switch{GameConfig::run().isOpenRealNameVerify.value_or(false)});
}

int RealNameProxy::getMaxDailyCharge() const {
  return ConfigDataManager::find(ConfigData::RealNameConfig, 1).num("nonageRechargeLimit");
}

bool RealNameProxy::isShowDebuff() const {
  return GameConfig::run().isOpenRealNameVerify.value_or(false) && getIsPunish();
}

double RealNameProxy::getDebuff() const {
  if (!info_) return 0;

  int64_t onlineTime = Clock::now() - receivedAt_ + info_->onlineTime;
  for (Row row : ConfigDataManager::filter(ConfigData::RealNameBuffConfig, {{"type1", info_->state}})) {
    const auto& range = row.cells<int>("param");  // seconds online: from and to, or only from
    const bool isWithin = range.size() == 2 && range[0] <= onlineTime && onlineTime <= range[1];
    const bool isBeyond = range.size() == 1 && onlineTime > range[0];
    if (isWithin || isBeyond) return row.num("buffValue") / 100.0;
  }
  return 0;
}
