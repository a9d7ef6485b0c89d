// Popular support: three rewards on offer, each for a point of it.
#include "framework/config_data_manager.h"
#include "game/global_config.h"
#include "game/proxy/war/popular_support_proxy.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;
enum Refusal { NO_SUPPORT = -1, NOT_OFFERED = -2, NO_GOLD = -3 };

// Gifts from the least to the best. Grades count the other way: the first one is the highest.
constexpr RewardItem kGifts[] = {{GamePowerConfig::Resource, Power::POWER_tael, 20'000},
                                 {GamePowerConfig::Item, 4014, 1},  // 寻访令
                                 {GamePowerConfig::Resource, Power::POWER_food, 60'000},
                                 {GamePowerConfig::Item, 3031, 1},  // 铁矿开采
                                 {GamePowerConfig::Item, 4045, 2},  // 将星玉
                                 {GamePowerConfig::Resource, Power::POWER_gold, 10},
                                 {GamePowerConfig::Item, 4046, 5}};  // 古阵图

constexpr PlayerPart OFFERS{"supportReward"};

struct Today {
  int refreshed = 0;
};

class Support {
 public:
  explicit Support(Player& player) : player_(player) {
    Json& offers = player_.part(OFFERS);
    if (offers.size() != 3) offers = {next(), next(), next()};
    if (player_.attr(Power::POWER_support) > 0) known_ = limit();  // he has been given some already
  }

  Json refresh() {
    Row row = ConfigDataManager::find(ConfigData::PopularsupportConfig, int(player_.attr(Power::POWER_militaryRank)));
    int& used = player_.today.of<Today>().refreshed;
    int paid = used + 1 - row.num("freetime");
    if (paid > 0 && !player_.payGold(std::min(GlobalConfig::maxRefreshPrice, paid * row.num("price"))))
      return {{"rs", NO_GOLD}};
    ++used;
    player_.part(OFFERS) = {next(), next(), next()};
    return {{"rs", 0}, {"supportReward", player_.part(OFFERS)}};
  }

  Json take(int id) {
    Json* offer = player_.part(OFFERS).lookUp("id", id);
    if (!offer) return {{"rs", NOT_OFFERED}};
    if (player_.attr(Power::POWER_support) <= 0) return {{"rs", NO_SUPPORT}};

    player_.add(Power::POWER_support, -1);
    const Json& gift = offer->at("infos");
    player_.add({gift["power"], gift["typeid"], gift["num"]});
    *offer = next();
    return {{"rs", 0}, {"id", id}, {"supportReward", *offer}};
  }

  int refreshed() const { return player_.today.of<Today>().refreshed; }
  // The higher the player's rank, the more support the people give him.
  int64_t limit() const { return (player_.attr(Power::POWER_militaryRank) + 1) / 2; }
  void recover() {
    player_.add(Power::POWER_support, std::max<int64_t>(0, limit() - player_.attr(Power::POWER_support)));
  }
  // The support that a new rank adds comes at once.
  void rise() {
    int64_t before = std::exchange(known_, limit());
    if (known_ > before) player_.add(Power::POWER_support, known_ - before);
  }

 private:
  Json next() {
    int id = ++lastId_;
    int kind = id % int(std::size(kGifts));
    const RewardItem& gift = kGifts[kind];
    return {{"id", id}, {"quality", 3 - kind * 3 / int(std::size(kGifts))}, {"infos", gift}};
  }
  Player& player_;
  int lastId_ = 100;
  int64_t known_ = 0;  // the limit up to which he has been given support
};

}  // namespace

void addPopularSupportRules(World& world) {
  auto support = std::make_shared<Support>(world.player);
  world.atLogin["actorInfo/supportRefresh"] = [support] { return support->refreshed(); };
  world.onNewDay.push_back([support] { support->recover(); });
  world.player.sources.push_back(
      [support](Player::Bonuses& sum) { sum[Power::POWER_supportLimit] += support->limit(); });
  support->rise();
  world.afterEach.push_back([support] { support->rise(); });
  world.on(PopularSupportProxy::REFRESH, [support](const Json&) { return support->refresh(); });
  world.on(PopularSupportProxy::TAKE, [support](const Json& request) { return support->take(request["id"]); });
}
