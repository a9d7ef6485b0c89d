// Military exploits and the plans for the central plains. Exploits are the day's score (今日战功): at each milestone the
// player may open boxes, and for gold he resets the score and the boxes. The exploits among the tasks (TaskProxy) have
// points and boxes of their own. The plans are chapters of goals in the world, each with its reward.
#pragma once
#include "framework/table.h"
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct MilitaryExploitInfo {
  int64_t value = 0;    // today's exploits
  int totalReward = 0;  // boxes opened today
  int rewardNum = 0;    // boxes that the player may open by now
  int usedTimes = 0;    // resets that the player has bought today
  int groupId = 1;      // the player's group of milestones, in MilitaryExploitTaskConfig
  FIELDS(value, totalReward, rewardNum, usedTimes, groupId)
};

struct ExploitRewards {
  struct Draw {
    int multiple = 1;
    std::vector<RewardItem> rewards;
    FIELDS(multiple, rewards)
  };
  int rs = 0;
  MilitaryExploitInfo info;
  std::vector<Draw> rewards;
  FIELDS(rs, info, rewards)
  std::vector<RewardItem> allRewards() const;  // the rewards of all draws together
};

struct PlainsChapterInfo {
  enum State { RUNNING, READY, TAKEN };  // of the chapter and of each task
  struct Task {
    int id = 0, num = 0, state = RUNNING;
    FIELDS(id, num, state)
  };
  int id = 0;  // a row of CentralPlainsChapterConfig; 0: no chapter is known
  int state = RUNNING;
  std::vector<Task> taskInfo;
  FIELDS(id, state, taskInfo)
};

namespace AppEvent {
inline constexpr Event<> PROXY_MAP_MILITARY_UPDATE;
inline constexpr Event<ExploitRewards> PROXY_MAP_MILITARY_PLAY_ANIM;
inline constexpr Event<> PROXY_MAP_MILITARY_PLAINSCHAPTER_UPDATE;
}  // namespace AppEvent

class MapMilitaryProxy final : public BasicProxy {
 public:
  MapMilitaryProxy();
  void initSyncData(const Message& snapshot) override;
  void resetCountSyncData() override;
  void resetAttr() override;

  const MilitaryExploitInfo& getExploits() const { return exploits_; }
  // How many boxes the player can open; 0 as long as exploits aren't open to him.
  int getRewardNum() const;
  std::vector<Row> getMilitaryAwardGroup() const;  // the milestones, in their order
  bool openBoxes(int times);                       // opens as many as there are if `times` is more

  // The exploits that the screen has shown last: its bar goes on from there.
  double getOldMilitaryValue() const { return shownExploits_; }
  void setOldMilitaryValue(double value) { shownExploits_ = value; }

  // After a reset, the day's exploits begin at 0 again. Higher VIP levels have more resets.
  struct Reset {
    enum State { CAN_BUY, NEEDS_GOLD, NEEDS_VIP, ALL_USED } state = ALL_USED;
    int price = 0;
    int allowed = 0, left = 0;  // how many the VIP level has in a day, and how many are left today
  };
  // Whether the player can buy a reset now, and what it costs.
  Reset getReset() const;
  bool reset() { return request<RESET>(); }

  // The central plains.
  const PlainsChapterInfo& getPlainsChapterInfo() const { return chapter_; }
  int getPlainsChapterRewardNum() const;
  bool takeTask(int id) { return requestFree<TAKE_TASK>(IdRequest{id}); }
  bool takeChapter(int id) { return requestFree<TAKE_CHAPTER>(IdRequest{id}); }

  // What the server is asked, and what it tells by itself.
  enum Command {
    OPEN_BOXES = 530000,
    RESET = 530001,
    EXPLOITS_CHANGED = 530002,
    TAKE_TASK = 580000,
    TAKE_CHAPTER = 580001,
    CHAPTER_CHANGED = 580002
  };

 private:
  void setExploits(const MilitaryExploitInfo& info);
  void setChapter(const PlainsChapterInfo& chapter);
  int sumRedPoints() const { return getRewardNum() + getPlainsChapterRewardNum(); }

  MilitaryExploitInfo exploits_;
  PlainsChapterInfo chapter_;
  double shownExploits_ = 0;  // the exploits that the screen has shown last
};
