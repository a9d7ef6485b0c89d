#include "game/proxy/legion/legion_shop_proxy.h"

#include "framework/look_up.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/say.h"

namespace {

enum Opt { TELL, EXCHANGE };
struct ShopRequest {
  int id = 0, opt = TELL, type = 0;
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
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionShopProxy::forget));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, [this](const RoleInfoChange& change) {
                                if (offered_ && change.has(PlayerPowerDefine::POWER_legionLevel)) askShop();
                              }));
  onMessage<220002>(&LegionShopProxy::onShop);
}

void LegionShopProxy::resetAttr() { forget(); }

void LegionShopProxy::forget() {
  offered_.reset();
  level_ = 0;
}

void LegionShopProxy::resetCountSyncData() {
  if (proxy<RoleProxy>().hasLegion()) askShop();
}

void LegionShopProxy::askShop() const { query<220002>(ShopRequest{}); }
bool LegionShopProxy::exchange(const Row& goods) { return request<220002>(ShopRequest{goods.num("ID"), EXCHANGE}); }

void LegionShopProxy::onShop(const Answer& answer) {
  if (answer.rs == Answer::CHANGED) say(3305);  // 商品已更新，请重新选择

  const bool isWhole = answer.rs == 0 || answer.rs == Answer::CHANGED;  // a refusal may leave out all the rest
  auto hold = [&](int currency, const std::optional<int64_t>& told) {
    if (told || isWhole) proxy<RoleProxy>().setRoleAttrValue(currency, told.value_or(0));
  };

  if (answer.legionlv) level_ = *answer.legionlv;
  hold(PlayerPowerDefine::POWER_contribute, answer.myContribute);
  hold(salaryAttribute, answer.mySalary);
  if (isWhole) {
    offered_.emplace();
    for (const Offered& offer : answer.canGet) (*offered_)[offer.canGetId] = offer.num;
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_SHOP_INFO_UPDATE);
}

int64_t LegionShopProxy::getHeld(Currency currency) {
  return currency == SALARY ? proxy<RoleProxy>().getRoleAttrValue(salaryAttribute) : LegionProxy::getMineContribute();
}

std::optional<int> LegionShopProxy::getTodayNum(const Row& goods) const {
  const int* times = offered_ ? lookUp(*offered_, goods.num("ID")) : nullptr;
  return times && goods.num("legionlv") <= level_ ? std::optional(*times) : std::nullopt;
}
