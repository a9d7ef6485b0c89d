#include "play/payments.h"

#include <fmt/format.h>

#include "game/game_power_config.h"
#include "game/player_power_define.h"
#include "platform/core/cause.h"
#include "server/player.h"
#include "server/stand_in_server.h"

namespace {

std::string asText(const std::vector<RewardItem>& goods) {
  std::string text;
  for (const auto& [kind, id, num] : goods)
    text += fmt::format("{}{} of {}/{}", text.empty() ? "" : ", ", num, kind, id);
  return text.empty() ? "nothing" : text;
}

bool isGold(const RewardItem& item) {
  return item.power == GamePowerConfig::Resource && item.typeid_ == PlayerPowerDefine::POWER_gold;
}

// Each thing once, in an order of its own, so that two lists of the same goods are equal.
std::vector<RewardItem> inOrder(std::vector<RewardItem> goods) {
  goods = summedUp(goods);
  std::erase_if(goods, [](const RewardItem& item) { return item.num == 0; });
  std::ranges::sort(goods, {}, [](const RewardItem& item) { return std::pair(item.power, item.typeid_); });
  return goods;
}

// Whether everything that was taken had been told, in at least this number.
bool isNoMoreThan(const std::vector<RewardItem>& taken, const std::vector<RewardItem>& told) {
  return std::ranges::all_of(taken, [&told](const RewardItem& item) {
    return std::ranges::any_of(told, [&item](const RewardItem& limit) {
      return item.power == limit.power && item.typeid_ == limit.typeid_ && item.num <= limit.num;
    });
  });
}

// None: the payment is what the button has told. Gold or goods of which it has told nothing aren't compared.
std::optional<Mispaid> compare(int command, const AgreedPrice& price, std::vector<RewardItem> taken) {
  if (!price.gold) std::erase_if(taken, isGold);
  if (!price.areGoodsNamed) std::erase_if(taken, std::not_fn(isGold));
  taken = inOrder(taken);

  std::vector<RewardItem> told;
  if (price.areGoodsNamed) told = price.goods;
  told.push_back({GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, price.gold.value_or(0)});
  told = inOrder(told);

  if (told == taken) return {};
  return Mispaid{command, asText(told), asText(taken), isNoMoreThan(taken, told)};
}

}  // namespace

PaymentJudge::PaymentJudge() {
  AgreedPrice::onAsked = [](int command, bool isFirst) {
    const Cause& cause = Cause::now();
    const bool isByItself = !cause.isPlayer;  // as when the client upgrades buildings for the player
    if (isFirst || isByItself) agreedPrices->erase(command);
    if (!isByItself) (*agreedPrices)[command].push_back(cause.agreed);
  };
}

void PaymentJudge::judgeFrame(StandInServer& server) {
  const AgreedPrice nothing{.gold = 0, .areGoodsNamed = true};
  for (const auto& [command, paid] : server.takePaid()) {
    const auto agreed = agreedPrices->find(command);
    if (agreed == agreedPrices->end()) continue;  // no press has led to it

    // The payment may be for any of the requests that are on their way.
    std::optional<Mispaid> wrong;
    for (const auto& price : agreed->second) {
      wrong = compare(command, price ? *price : nothing, paid);
      if (!wrong) break;
    }
    if (wrong) mispaid_.push_back(*wrong);
  }
}
