#include "game/proxy/arena_proxy.h"

namespace {

struct TeamSnapshot {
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
  FIELDS(info)
};

}  // namespace

void ArenaProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  auto teams = fromSnapshot<TeamSnapshot>(snapshot).info;
  hasTeam_ = std::ranges::any_of(teams, [](const TeamSnapshot::Team& team) {
    auto isManned = [](const TeamSnapshot::Slot& slot) { return slot.num > 0; };
    return team.type == TeamSnapshot::Team::ARENA && std::ranges::any_of(team.members_, isManned);
  });
}
