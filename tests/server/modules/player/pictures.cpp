// The player's own picture: he pays for it, may send one a day, and it is reviewed, which takes a while. Every third one is
// sent back.
#include "framework/config_data_manager.h"
#include "game/custom_head_manager.h"
#include "platform/core/clock.h"
#include "server/world.h"

namespace {

using enum CustomHeadManager::Command;

using Status = CustomHeadStatus;

class Pictures {
 public:
  explicit Pictures(World& world) : world_(world) {}

  int64_t wait() const { return std::max<int64_t>(0, next_ - Clock::now()); }
  Json ask() const {
    constexpr int tooEarly = -1, noGold = -2;
    int rs = world_.player.attr(PlayerPowerDefine::POWER_gold) >= price() ? 0 : noGold;
    if (wait() > 0) rs = tooEarly;
    return {{"rs", rs}, {"customCoolTime", wait()}};
  }

  // A client that hasn't heard the answer announces the same picture again, and the player pays only once.
  Json send() {
    constexpr int noGold = -1, day = 86'400;
    if (wait() == 0) {
      if (!world_.player.payGold(price())) return {{"rs", noGold}, {"customCoolTime", 0}};
      next_ = Clock::now() + day;
      review();
    }
    return {{"rs", 0}, {"customCoolTime", wait()}};
  }

  void restore() {  // the picture from before is his again
    if (status() == Status::ONCE_OWN) world_.player.info["customHeadStatus"] = int(Status::OWN);
  }

 private:
  static int price() { return ConfigDataManager::find(ConfigData::CustomIconConfig, 1).num("price"); }
  Status status() const { return Status(world_.player.info.value("customHeadStatus", 0)); }
  void review() {
    constexpr int takes = 60, round = 3;  // s; of a round of pictures the last one is refused
    const bool hadNone = status() == Status::NORMAL;
    change(hadNone ? Status::FIRST_AUDIT : Status::AGAIN_AUDIT);
    const Status refused = hadNone ? Status::NORMAL : Status::ONCE_OWN;
    ++sent_;
    const Status then = sent_ % round == 0 ? refused : Status::OWN;
    world_.after(takes, [this, then] { change(then); });
  }

  void change(Status to) {
    world_.player.info["customHeadStatus"] = int(to);
    world_.push(REVIEWED, {{"rs", 0}, {"status", int(to)}});
  }

  World& world_;
  int64_t next_ = 0;  // when he may send another one
  int sent_ = 0;      // how many he has sent
};

}  // namespace

void addPictureRules(World& world) {
  auto pictures = std::make_shared<Pictures>(world);
  world.atLogin["actorInfo/customCoolTime"] = [pictures] { return pictures->wait(); };
  world.on(BEGIN_UPLOAD, [pictures](const Json&) { return pictures->ask(); });
  world.on(TELL_UPLOADED, [pictures](const Json&) { return pictures->send(); });
  world.on(TELL_DOWNLOADED, [pictures](const Json&) {
    pictures->restore();
    return Json();
  });
}
