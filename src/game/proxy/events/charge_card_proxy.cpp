#include "game/proxy/events/charge_card_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

struct Cards {
  ChargeCardOpenInfo chargeCardOpenInfo;
  FIELDS(chargeCardOpenInfo)
};
struct Taken {
  int rs = 0, id = 0, remainTimes = 0;
  FIELDS(rs, id, remainTimes)
};

bool isWeekCard(int id) { return ConfigDataManager::find(ConfigData::ChargeCardConfig, id).num("cardType") == 1; }

}  // namespace

ChargeCardProxy::ChargeCardProxy() {
  proxy<RedPointProxy>().addCounter(RedPointType::ACTIVITY, handler(this, [this] { return int(isRewardReady()); }));
  onGranted<ORDER>([](const ResultAnswer&, const IdRequest& asked) {
    MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_CANBUY_WEEKCARD, int(asked.id));
  });

  onMessage<TAKE_REWARD>([this](const Taken& answer) {
    if (answer.rs < 0) return;  // here a result above 0 is granted, too

    std::vector<ChargeCardInfo>& ownCards = cards_.chargeCardInfo;
    for (ChargeCardInfo& card : ownCards) {
      if (card.id == answer.id) {
        card.remainTimes = answer.remainTimes;
        card.isGet = 1;
      }
    }
    std::erase_if(ownCards, [](const ChargeCardInfo& card) { return card.remainTimes == 0; });
    notifyScreens();
  });

  onMessage<CARDS_CHANGED>([this](const Cards& push) {
    cards_ = push.chargeCardOpenInfo;
    notifyScreens();
  });
}

void ChargeCardProxy::initSyncData(const Message& snapshot) {
  cards_ = fromSnapshot<Cards>(snapshot).chargeCardOpenInfo;
}

void ChargeCardProxy::resetCountSyncData() {
  for (ChargeCardInfo& card : cards_.chargeCardInfo) card.isGet = 0;
  notifyScreens();
}

void ChargeCardProxy::resetAttr() { cards_ = {}; }

void ChargeCardProxy::notifyScreens() {
  MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE);
  proxy<RedPointProxy>().recount(RedPointType::ACTIVITY);
}

int ChargeCardProxy::getWeekCardOpenInfo() const {
  auto found = std::ranges::find_if(cards_.id, isWeekCard);
  return found != cards_.id.end() ? *found : 0;
}

const ChargeCardInfo* ChargeCardProxy::getWeekCardInfo() const {
  auto found = std::ranges::find_if(cards_.chargeCardInfo, isWeekCard, &ChargeCardInfo::id);
  return found != cards_.chargeCardInfo.end() ? &*found : nullptr;
}

bool ChargeCardProxy::isRewardReady() const {
  const ChargeCardInfo* card = getWeekCardInfo();
  return card && card->isGet == 0;
}
