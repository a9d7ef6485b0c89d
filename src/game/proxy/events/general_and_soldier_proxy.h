// Celestial soldiers, a limited activity: recruiting brings pieces of two kinds of soldiers, and enough of them make a
// troop.
#pragma once
#include "game/proxy/events/activity_records.h"

struct TheleaguePiece {
  int type = 0;
  int value = 0;  // how many pieces of this type the player has
  FIELDS(type, value)
};
struct TheleagueInfo {
  int activityId = 0;
  int free = 0;                      // free recruits left today
  std::vector<TheleaguePiece> attr;  // the player's pieces
  FIELDS(activityId, free, attr)
};
struct GainedPieces {  // how many pieces of a type the player has won
  int type = 0, times = 0;
  FIELDS(type, times)
};
struct SoldierRecruit {
  int activityId = 0;
  std::vector<GainedPieces> pieces;
};
struct SoldierTraining {
  int activityId = 0, id = 0;  // id: a row of SynthesizeItemConfig
};

namespace AppEvent {
inline constexpr Event<> PROXY_GENERAL_SOLDIER_UPDATE;
inline constexpr Event<SoldierRecruit> PROXY_GENERAL_SOLDIER_RECRUIT;
inline constexpr Event<SoldierTraining> PROXY_GENERAL_SOLDIER_TRAIN;
}  // namespace AppEvent

class GeneralAndSoldierProxy final : public ActivityRecords<&TheleagueInfo::activityId> {
 public:
  GeneralAndSoldierProxy();

  // The pieces of a kind of soldiers: how many the player has, and how many make a troop.
  struct Pieces {
    int id = 0;  // the row of SynthesizeItemConfig
    int currentNum = 0, needNum = 0, soldierType = 0;
  };
  std::vector<Pieces> getSuipianInfos(int activityId) const;  // for each kind of soldiers
  struct Price {
    int one = 0, ten = 0;
  };
  Price getPrice(int activityId) const;

  bool recruit(int activityId, int times);
  bool train(int activityId, int id);

  // What the server is asked.
  enum Command { RECRUIT = 230024, TRAIN = 230025 };

 private:
  void updatePieces(int activityId, const std::vector<TheleaguePiece>& changed);
  void onNewDay(TheleagueInfo& info) const override { info.free = 1; }
  int badge(const TheleagueInfo& info) const override { return info.free; }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_GENERAL_SOLDIER_UPDATE); }
};
