// The military institute: each of the four arms climbs ranks, and levels within a rank. Levels make its soldiers
// stronger. A level is reached mark by mark: the higher the rank, the more marks it takes.
#pragma once
#include "framework/table.h"
#include "game/building_config.h"
#include "game/proxy/basic_proxy.h"

struct MilitaryInfo {
  int type = 0;  // the arm, as `type` of ArmKindsConfig
  int rank = 1;
  int level = 0;    // within the rank
  int segment = 0;  // marks lit for the next level
  FIELDS(type, rank, level, segment)
};

// What the next step of an arm does: it lights a mark, or the last one, which brings a level, or it brings a rank.
enum class MilitaryAction { MARK = 1, LAST_MARK, RANK };
struct MilitaryStep {
  int arm = 0;
  MilitaryAction action{};
};

namespace AppEvent {
inline constexpr Event<MilitaryStep> PROXY_MILITARY_UPDATE;  // the step that was taken
}

class MilitaryProxy final : public BasicProxy {
 public:
  static constexpr BuildingPos building{20, 17};  // the institute itself

  MilitaryProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  MilitaryInfo getMilitaryInfoByType(int arm) const;
  // No second step is sent before the answer to the first: what it does and costs depends on that.
  void raiseLevel(int arm);  // lights one more mark
  void raiseRank(int arm);

  // Attributes of SoldierDefine and what they are raised by.
  using Bonus = std::map<int, double>;
  static Row getRankConfiInfo(int arm, int rank);
  static Row getLevelConfigInfo(int arm, int level, int rank);
  static Bonus getAttriTableByConfigInfo(Row row);
  Bonus getCurAttriTable(int arm) const;
  Bonus getDiffAttriTable(int arm) const;  // what the next level adds; empty when the rank has no further one

  // Command, which ranks raise: how many more men each post of a team holds.
  int getAddingLastCtrlByType(int arm) const;  // what the arm's rank gives now
  int getAllLastCtrlNum() const;
  int getNextLastCtrlByType(int arm) const;  // what the next rank adds

  int getMaxStagePosByType(int arm) const;                                       // how many marks bring a level
  int getMaxLevelByType(int arm, int rank = 0) const;                            // rank 0: the one that the arm has
  MilitaryAction getActionStateByType(int arm) const;                            // what its next step does
  static std::string getStagePosImgId(int arm, int rank, bool isLit, int slot);  // the picture of a mark

  // What the server is asked, and what it tells by itself.
  enum Command { LIGHT_MARK = 510000, RAISE_RANK = 510001, ARMS_CHANGED = 510002 };

 private:
  std::map<int, MilitaryInfo> infos_;
};
