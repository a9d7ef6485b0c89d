#include "game/proxy/war/arena_proxy.h"

namespace {

struct ArenaSnapshot {
  struct Slot {
    int num = 0;
    FIELDS(num)
  };
  struct Team {
    static constexpr int ARENA = 3;
    int type = 0;
    std::vector<Slot> members_;
    FIELDS(type, members_)
  };
  std::vector<Team> info;
  std::optional<ArenaInfo> areaInfo;
  FIELDS(info, areaInfo)
};

}  // namespace

void ArenaProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto login = fromSnapshot<ArenaSnapshot>(snapshot);
  info_ = login.areaInfo;
  hasTeam_ = std::ranges::any_of(login.info, [](const ArenaSnapshot::Team& team) {
    auto isManned = [](const ArenaSnapshot::Slot& slot) { return slot.num > 0; };
    return team.type == ArenaSnapshot::Team::ARENA && std::ranges::any_of(team.members_, isManned);
  });
}

bool ArenaProxy::havaTimesOrReward() const {
  bool isKnown = info_ && info_->money != 0;
  return isKnown && hasTeam_ && (info_->challengetimes != 0 || info_->lastReward == ArenaInfo::REWARD);
}
