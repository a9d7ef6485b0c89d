// The review of the player's own picture. It takes a while; every third picture is sent back.
#include "game/custom_head_manager.h"
#include "server/world.h"

void addPictureRules(World& world) {
  using Status = CustomHeadStatus;
  constexpr int uploaded = 140201, fetched = 140203;
  auto change = [&world](Status to) {
    world.player.info["customHeadStatus"] = int(to);
    world.push(140202, {{"rs", 0}, {"status", int(to)}});
  };
  auto review = [&world, change, sent = 0](int command, const Json& answer, const World::Gains&) mutable {
    constexpr int takes = 60, third = 3;
    const auto before = Status(world.player.info.value("customHeadStatus", 0));
    if (command != uploaded || answer["rs"] != 0 || before == Status::FIRST_AUDIT || before == Status::AGAIN_AUDIT)
      return;
    const bool hadNone = before == Status::NORMAL;
    change(hadNone ? Status::FIRST_AUDIT : Status::AGAIN_AUDIT);
    const Status then = ++sent % third != 0 ? Status::OWN : hadNone ? Status::NORMAL : Status::ONCE_OWN;
    world.after(takes, [change, then] { change(then); });
  };
  world.onAnswered.push_back(review);
  world.on(fetched, [&world](const Json&) {  // the picture from before is his again
    Json& info = world.player.info;
    if (info.value("customHeadStatus", 0) == int(Status::ONCE_OWN)) info["customHeadStatus"] = int(Status::OWN);
    return Json();
  });
}
