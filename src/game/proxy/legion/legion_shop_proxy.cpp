#include "game/proxy/legion/legion_shop_proxy.h"

#include "framework/look_up.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/say.h"

namespace {

enum Opt { GET, EXCHANGE };
struct ShopRequest {
  int id = 0, opt = GET, type = 0;
  FIELDS(id, opt, type)
};
struct Offered {
  int canGetId = 0, num = 0;
  FIELDS(canGetId, num)
};

}  // namespace

struct LegionShopProxy::Answer {
  static constexpr int CHANGED = 100;  // the shop is another one than the player saw
  int rs = 0;
  std::optional<int> legionlv;
  std::optional<int64_t> myContribute, mySalary;
  std::vector<Offered> canGet;
  FIELDS(rs, legionlv, myContribute, mySalary, canGet)
};

LegionShopProxy::LegionShopProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionShopProxy::resetAttr));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, [this](const RoleInfoChange& change) {
                                if (exchangeCounts_ && change.has(PlayerPowerDefine::POWER_legionLevel)) askShop();
                              }));
  onMessage<GET_SHOP_OR_EXCHANGE>(&LegionShopProxy::onShop);
}

void LegionShopProxy::resetAttr() {
  exchangeCounts_.reset();
  legionLevel_ = 0;
}

void LegionShopProxy::resetCountSyncData() {
  if (proxy<RoleProxy>().hasLegion()) askShop();
}

void LegionShopProxy::askShop() const { query<GET_SHOP_OR_EXCHANGE>(ShopRequest{}); }
bool LegionShopProxy::exchange(const Row& goods) {
  return request<GET_SHOP_OR_EXCHANGE>(ShopRequest{goods.num("ID"), EXCHANGE});
}

void LegionShopProxy::onShop(const Answer& answer) {
  if (answer.rs == Answer::CHANGED) say(3305);  // 商品已更新，请重新选择

  const bool isWhole = answer.rs == 0 || answer.rs == Answer::CHANGED;  // a refusal may leave out all the rest
  auto setBalance = [&](int attribute, const std::optional<int64_t>& balance) {
    if (balance || isWhole) proxy<RoleProxy>().setRoleAttrValue(attribute, balance.value_or(0));
  };

  if (answer.legionlv) legionLevel_ = *answer.legionlv;
  setBalance(PlayerPowerDefine::POWER_contribute, answer.myContribute);
  setBalance(salaryAttribute, answer.mySalary);
  if (isWhole) {
    exchangeCounts_.emplace();
    for (const Offered& offer : answer.canGet) (*exchangeCounts_)[offer.canGetId] = offer.num;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_SHOP_INFO_UPDATE);
}

int64_t LegionShopProxy::getOwned(Currency currency) {
  return currency == SALARY ? proxy<RoleProxy>().getRoleAttrValue(salaryAttribute) : LegionProxy::getMineContribute();
}

std::optional<int> LegionShopProxy::getTodayNum(const Row& goods) const {
  const int* count = exchangeCounts_ ? lookUp(*exchangeCounts_, goods.num("ID")) : nullptr;
  const bool isOffered = count && goods.num("legionlv") <= legionLevel_;
  return isOffered ? std::optional(*count) : std::nullopt;
}
