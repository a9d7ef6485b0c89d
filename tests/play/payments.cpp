#include "play/payments.h"

#include <fmt/format.h>

#include "game/game_power_config.h"
#include "game/player_power_define.h"
#include "platform/core/cause.h"
#include "server/player.h"
#include "server/stand_in_server.h"

namespace {
std::string textOf(const std::vector<RewardItem>& goods) {
  std::string text;
  for (const auto& [power, id, num] : goods)
    text += fmt::format("{}{} of {}/{}", text.empty() ? "" : ", ", num, power, id);
  return text.empty() ? "nothing" : text;
}

bool isGold(const RewardItem& one) {
  return one.power == GamePowerConfig::Resource && one.typeid_ == PlayerPowerDefine::POWER_gold;
}

std::vector<RewardItem> inOrder(std::vector<RewardItem> goods) {
  goods = summedUp(goods);
  std::erase_if(goods, [](const RewardItem& one) { return one.num == 0; });
  std::ranges::sort(goods, {}, [](const RewardItem& one) { return std::pair(one.power, one.typeid_); });
  return goods;
}

// None: the payment is what the button has told. Gold or goods of which it has told nothing aren't compared.
std::optional<Mispaid> compare(int command, const AgreedPrice& price, std::vector<RewardItem> taken) {
  std::vector<RewardItem> told = price.areGoodsNamed ? price.goods : std::vector<RewardItem>();
  if (!price.gold) std::erase_if(taken, isGold);
  if (!price.areGoodsNamed) std::erase_if(taken, std::not_fn(isGold));
  told.push_back({GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, price.gold.value_or(0)});
  told = inOrder(told);
  taken = inOrder(taken);
  if (told == taken) return {};
  const bool isLess = std::ranges::all_of(taken, [&](const RewardItem& one) {
    return std::ranges::any_of(told, [&](const RewardItem& other) {
      return one.power == other.power && one.typeid_ == other.typeid_ && one.num <= other.num;
    });
  });
  return Mispaid{command, textOf(told), textOf(taken), isLess};
}
}  // namespace

PaymentJudge::PaymentJudge() {
  AgreedPrice::onAsked = [](int command, bool areEarlierAnswered) {
    const Cause& cause = Cause::now();
    const bool isByItself = !cause.isPlayer;  // as the client upgrades buildings
    if (areEarlierAnswered || isByItself) agreedPrices->erase(command);
    if (!isByItself) (*agreedPrices)[command].push_back(cause.agreed);
  };
}

void PaymentJudge::look(StandInServer& server) {
  const AgreedPrice nothing{.gold = 0, .areGoodsNamed = true};
  for (const auto& [command, paid] : server.takePaid()) {
    auto agreed = agreedPrices->find(command);
    if (agreed == agreedPrices->end()) continue;  // no press has led to it
    std::optional<Mispaid> wrong;
    for (const auto& price : agreed->second) {
      wrong = compare(command, price ? *price : nothing, paid);
      if (!wrong) break;
    }
    if (wrong) mispaid_.push_back(*wrong);
  }
}
