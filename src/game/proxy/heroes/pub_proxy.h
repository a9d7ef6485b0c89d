// The tavern, where the player draws heroes and treasure at banquets and feasts. Both have the same rules with other
// numbers, so most functions take a Pub, which says at which of the two.
#pragma once
#include <array>

#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct RoleInfoChange;

enum class Pub { BANQUET = 1, FEAST };  // `ID` of PubDrawConfig

// Today's draws for gold: single ones, and nine at once.
struct PubLimitInfo {
  int oneLotteryTime = 0, nineLotteryTime = 0;  // how many are left
  int nextOneTime = 0, nextNimeTime = 0;        // the number of the next one, from 1: it sets the price
  FIELDS(oneLotteryTime, nineLotteryTime, nextOneTime, nextNimeTime)
};
struct PubNotice {  // what a player has drawn
  std::string name;
  RewardItem reward;
  FIELDS(name, reward)
};
struct PubOpened {
  Pub pub{};
  bool isNine = false;
  int rs = 0;  // below 0: refused, and nothing was drawn
  std::vector<RewardItem> rewards = {};
  bool isDoubled = false;  // the soldiers among the rewards were doubled
};
struct PubBought {
  Pub pub{};
  int rs = 0;
};

namespace AppEvent {
inline constexpr Event<Pub> PROXY_PUB_INFO_UPDATE;
inline constexpr Event<PubBought> PROXY_PUB_BUYITEM;  // the answer to buyToken
inline constexpr Event<PubOpened> PROXY_PUB_OPEN;
inline constexpr Event<Pub> PROXY_PUB_HISTORY_UPDATE;
inline constexpr Event<> PROXY_PUB_SHOP_UPDATE;
inline constexpr Event<> PROXY_PUB_ALL_UPDATE;  // a new day or link has begun: screens ask for everything again
}  // namespace AppEvent

class PubProxy final : public BasicProxy {
 public:
  static int tokenOf(Pub pub);  // the item that pays for its draws

  PubProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  int getPubFreeData(Pub pub) const { return stateOf(pub).free; }  // how many free draws are left
  // Today's limit; none before the server has told it.
  const std::optional<PubLimitInfo>& getLimit(Pub pub) const { return stateOf(pub).limit; }
  // Counts the draws of nine at the feast down to the one that doubles its soldiers; 1: the next one.
  int getDoubleTime() const { return doubleTime_; }
  const std::vector<PubNotice>& getHistoryInfos(Pub pub) const { return stateOf(pub).history; }
  // How often each row of DrinkChangeConfig was exchanged today; none before the server has told it.
  const std::optional<std::map<int, int>>& getExchanges() const { return exchanges_; }
  static int getTokenCount(Pub pub);  // how many tokens the player has
  static bool isFeastOpenOrSay();

  void askInfo(Pub pub) const;
  void askHistory(Pub pub) const;
  void askShop() const;

  // These return false if another request is under way.
  bool buyToken(Pub pub);
  bool drawOne(Pub pub);
  bool drawNine(Pub pub);
  bool exchange(int typeId);  // a row of DrinkChangeConfig

  // What the server is asked.
  enum Command {
    ASK_BANQUET = 450000,
    ASK_FEAST = 450001,
    BUY_BANQUET_TOKEN = 450002,
    BUY_FEAST_TOKEN = 450003,
    DRAW_AT_BANQUET = 450004,
    DRAW_NINE_AT_BANQUET = 450005,
    DRAW_AT_FEAST = 450006,
    DRAW_NINE_AT_FEAST = 450007,
    EXCHANGE = 450008,
    ASK_BANQUET_HISTORY = 450009,
    ASK_FEAST_HISTORY = 450010,
    ASK_SHOP = 450011,
  };

 private:
  void onRefused() override;
  struct State {
    int free = 0;  // free draws that are left
    std::optional<PubLimitInfo> limit;
    std::vector<PubNotice> history;
  };
  State& stateOf(Pub pub) { return states_.at(size_t(pub) - 1); }
  const State& stateOf(Pub pub) const { return states_.at(size_t(pub) - 1); }

  struct Banquet {
    int banquetFreeTime = 0;
    PubLimitInfo banquetInfo;
    FIELDS(banquetFreeTime, banquetInfo)
  };
  struct Feast {
    int feastFreeTime = 0;
    PubLimitInfo banquetInfo;
    int doubleTime = 0;
    FIELDS(feastFreeTime, banquetInfo, doubleTime)
  };
  struct BanquetAnswer {
    int rs = 0;
    Banquet banquetInfo;
    FIELDS(rs, banquetInfo)
  };
  struct FeastAnswer {
    int rs = 0;
    Feast feastInfo;
    FIELDS(rs, feastInfo)
  };
  void updateState(const Banquet& banquet);
  void updateState(const Feast& feast);
  void onRoleChanged(const RoleInfoChange& change);
  void updateRedPoint() const;
  int countDraws() const;

  std::array<State, 2> states_;  // by Pub
  int doubleTime_ = 0;
  std::optional<std::map<int, int>> exchanges_;
};
