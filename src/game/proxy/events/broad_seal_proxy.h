// The broken seal, a limited activity: enough pieces of each of nine kinds make soldiers.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct BroadSealInfo {
  struct Post {   // how many pieces of a kind the player has
    int pos = 0;  // the kind, from 1
    int num = 0;
    FIELDS(pos, num)
  };
  int activityId = 0;
  int freeTime = 0;  // free draws used today
  std::vector<Post> broadPostInfos = {};
  FIELDS(activityId, freeTime, broadPostInfos)

  int numOfPieces(int pos) const {  // how many pieces of this kind the player has
    const Post* post = lookUp(broadPostInfos, pos, &Post::pos);
    return post ? post->num : 0;
  }
};
struct SealDraw {
  int activityId = 0;
  std::vector<int> changePosInfos = {};  // the kinds of which the player has won pieces
};
struct SealComposed {
  int activityId = 0;
  std::vector<RewardItem> rewardList = {};
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_BROADSEALINFO;  // after every change
inline constexpr Event<SealDraw> PROXY_BROADSEAL_COLLECT;
inline constexpr Event<SealComposed> PROXY_BROADSEAL_COMPOSE;
}  // namespace AppEvent

class BroadSealProxy final : public ActivityRecords<&BroadSealInfo::activityId> {
 public:
  static constexpr int PIECES = 9;

  BroadSealProxy();
  int getPrice(int activityId, int times) const;
  int getBroadSealFreeTime(int activityId) const;         // the free draws that are left today
  int getBroadSealIsCanComposeNum(int activityId) const;  // how often the pieces are enough to make soldiers

  bool draw(int activityId, int times);  // times: 0 for the free draw, else 1 or 10
  bool buy(int activityId, int pos);     // pieces of this kind
  bool compose(int activityId);

  // What the server is asked.
  enum Command { DRAW = 230042, BUY_PIECES = 230043, COMPOSE = 230044 };

 private:
  void onNewDay(BroadSealInfo& info) const override { info.freeTime = 0; }
  int badge(const BroadSealInfo& info) const override { return getBroadSealFreeTime(info.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_BROADSEALINFO); }
  static void addPieces(BroadSealInfo& info, int pos, int num);
};
