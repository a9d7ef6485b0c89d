#include "game/proxy/war/popular_support_proxy.h"

#include "framework/config_data_manager.h"
#include "game/global_config.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

namespace {

struct SupportSnapshot {
  struct Actor {
    int supportRefresh = 0;
    FIELDS(supportRefresh)
  };
  std::vector<SupportReward> supportReward;
  Actor actorInfo;
  FIELDS(supportReward, actorInfo)
};
struct Offers {
  int rs = 0;
  std::vector<SupportReward> supportReward;
  FIELDS(rs, supportReward)
};
struct Taken {
  int rs = 0, id = 0;
  SupportReward supportReward;  // the next reward, in place of the taken one
  FIELDS(rs, id, supportReward)
};

}  // namespace

PopularSupportProxy::PopularSupportProxy() {
  onGranted<REFRESH>([this](const Offers& answer) {
    setOffers(answer.supportReward);
    ++refreshCount_;
    MsgCenter::sendNotification(AppEvent::PROXY_SUPPORT_OFFERS);
  });
  onGranted<TAKE>([this](const Taken& answer) {
    auto taken = std::ranges::find(offers_, answer.id, &SupportReward::id);
    if (taken == offers_.end()) return;
    *taken = answer.supportReward;
    MsgCenter::sendNotification(AppEvent::PROXY_SUPPORT_TAKEN, int(taken - offers_.begin()));
  });
}

void PopularSupportProxy::initSyncData(const Message& snapshot) {
  auto login = fromSnapshot<SupportSnapshot>(snapshot);
  setOffers(std::move(login.supportReward));
  refreshCount_ = std::clamp(login.actorInfo.supportRefresh, 0, 10'000);  // nobody refreshes more often
}

void PopularSupportProxy::setOffers(std::vector<SupportReward> offers) {
  offers_ = std::move(offers);
  if (offers_.size() > OFFERS) offers_.resize(OFFERS);
}

void PopularSupportProxy::resetAttr() {
  offers_.clear();
  refreshCount_ = 0;
}

void PopularSupportProxy::resetCountSyncData() {
  refreshCount_ = 0;
  auto& role = proxy<RoleProxy>();
  int64_t support = role.getRoleAttrValue(PlayerPowerDefine::POWER_support);
  int64_t full = role.getRoleAttrValue(PlayerPowerDefine::POWER_supportLimit);
  if (support < full) role.setRoleAttrValue(PlayerPowerDefine::POWER_support, full);
}

int PopularSupportProxy::RefreshTimes::cost() const {
  return free > 0 ? 0 : std::min((1 - free) * price, GlobalConfig::maxRefreshPrice);
}

PopularSupportProxy::RefreshTimes PopularSupportProxy::getRefreshTimes() const {
  // On a newer server the player's rank may be higher than all that the table has. The price would then read 0, so the
  // highest row counts for him.
  const Table& ranks = ConfigDataManager::table(ConfigData::PopularsupportConfig);
  const int rank = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_militaryRank);
  Row row = ranks.find(std::min(rank, ranks.length()));

  RefreshTimes times{.free = row.num("freetime") - refreshCount_, .price = row.num("price")};
  const auto& resources = row.cells<RewardItem>("resource");
  if (resources.empty()) return times;

  const RewardItem& price = resources[0];
  const KindIconInfo config = RewardManager::getConfigByPowerAndID(price.power, price.typeid_);
  times.offerPrice = TextWords::get(70101, price.num, config.name);  // 每份献礼需要{}点{}
  return times;
}

bool PopularSupportProxy::take(int id) {
  return std::ranges::count(offers_, id, &SupportReward::id) > 0 && request<TAKE>(IdRequest{id});
}
