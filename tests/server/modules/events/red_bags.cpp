// Red bags of the server: now and then there is one, with a few shares that can be opened one after another.
#include "game/proxy/events/red_bag_proxy.h"
#include "server/world.h"

namespace {

using enum RedBagProxy::Command;
constexpr int kFirstAfter = 60, kNextAfter = 900, kBagLasts = 600;  // s
constexpr int kPause = 15, kOthersPause = 100;  // s between two shares that the player opens, and that others open
constexpr int kShares = 5;

class RedBags {
 public:
  explicit RedBags(World& world) : world_(world) {
    world_.after(kFirstAfter, [this] { begin(); });
  }

  Json list() const {
    Json all = Json::array();
    if (num_ > 0) all.push_back(info());
    return all;
  }

  Json open(int id) {
    constexpr int over = -1, waits = -2;
    if (id != id_ || num_ == 0) return {{"rs", over}};
    if (world_.now() < ready_) return {{"rs", waits}};

    ready_ = world_.now() + kPause;
    RewardItem silver{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, 2000 * num_};
    world_.player.won({silver});
    --num_;
    if (num_ == 0) tell(ENDED);
    return {{"rs", 0}, {"id", id}, {"time", kPause}, {"rewards", {silver}}};
  }

 private:
  enum Change { ENDED, RUNS };
  Json info() const { return {{"id", id_}, {"num", num_}, {"time", end_ - world_.now()}, {"endTime", end_}}; }
  void tell(Change change) {
    world_.push(RED_BAG_CHANGED, {{"rs", 0}, {"opt", int(change)}, {"newRedBagInfo", info()}});
  }

  void begin() {
    ++id_;
    num_ = kShares;
    end_ = world_.now() + kBagLasts;
    tell(RUNS);

    world_.after(kBagLasts, [this] {
      if (num_ == 0) return;
      num_ = 0;
      tell(ENDED);
    });

    letOthersOpen();
    world_.after(kNextAfter, [this] { begin(); });
  }

  void letOthersOpen() {
    world_.after(kOthersPause, [this] {
      if (num_ == 0) return;
      --num_;
      world_.push(SHARES_CHANGED, {{"rs", 0}, {"id", id_}, {"num", num_}});
      letOthersOpen();
    });
  }

  World& world_;
  int id_ = 0, num_ = 0;         // num: shares that are left
  int64_t end_ = 0, ready_ = 0;  // ready: when the player can open the next share
};

}  // namespace

void addRedBagRules(World& world) {
  auto redBags = std::make_shared<RedBags>(world);
  world.atLogin["newRedBagInfos"] = [redBags] { return redBags->list(); };
  world.on(OPEN_SHARE, [redBags](const Json& request) { return redBags->open(request["id"]); });
}
