// Draws of generals' equipment: for gold, or free now and then. The server is asked once a free draw is due again.
#pragma once
#include <array>

#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct EquipLotterInfo {
  int type = 0;  // the kind of draw, 1 to KINDS
  int freeTimes = 0;
  int time = 0;     // seconds until the next free draw, when the infos came; 0: there is none to wait for
  int cost = 0;     // how much gold one draw costs
  int willNum = 0;  // how many draws come before one that is sure to bring the best quality
  FIELDS(type, freeTimes, time, cost, willNum)
};
struct LotteryDraw {
  int rs = 0, type = 0;
  std::vector<int> equips;  // the kinds of the pieces drawn, in the order of the draws
  std::vector<EquipLotterInfo> equipLotterInfos;
  FIELDS(rs, type, equips, equipLotterInfos)
  std::vector<RewardItem> won() const;
};

namespace AppEvent {
inline constexpr Event<> PROXY_LOTTERY_INFOS_CHANGE;
inline constexpr Event<LotteryDraw> PROXY_BUY_LOTTERY;  // a draw was granted; getInfo tells the new state already
}  // namespace AppEvent

class LotteryProxy final : public BasicProxy {
 public:
  static constexpr int KINDS = 3;
  static constexpr int NINE = 4;  // for draw(), in place of a kind: nine draws of the last kind

  LotteryProxy();
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const EquipLotterInfo* getInfo(int kind) const;                           // null before the server has told it
  int64_t getTimeLeft(int kind) const { return getRemainTime(key(kind)); }  // seconds until a draw is free

  void askInfos();
  bool draw(int type);  // a kind, or NINE. False while another draw has no answer

  // What the server is asked.
  enum Command { ASK_INFOS = 150000, DRAW = 150001 };

 private:
  void onRefused() override { askInfos(); }
  static std::string key(int kind) { return "Lottery_infos" + std::to_string(kind); }
  void storeInfos(const std::vector<EquipLotterInfo>& infos);

  std::array<EquipLotterInfo, KINDS> infos_;
};
