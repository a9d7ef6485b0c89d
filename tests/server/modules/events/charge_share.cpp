// Packages that other members of the legion share.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/charge_share_proxy.h"
#include "server/activities.h"

namespace {

constexpr int kActivityId = 802, kEffect = 1;
constexpr int64_t kPackageLasts = 7200;  // s that a package waits

// One mate after another pays.
void shareSoon(World& world, const std::function<void(int id, int64_t seconds)>& share, int64_t seconds) {
  constexpr int largePackage = 3;  // a row of LegionShareConfig
  constexpr int64_t pause = 3600;
  world.after(seconds, [&world, share] {
    share(largePackage, kPackageLasts);
    world.activities->tellAgain(kActivityId);
    shareSoon(world, share, pause);
  });
}

}  // namespace

void addChargeShareRules(World& world) {
  constexpr int64_t firstAfter = 300;
  struct Package {
    int id;
    std::string player;
    int64_t end;
  };

  auto rewardOf = [](int id) {
    return ConfigDataManager::find(ConfigData::LegionShareConfig, id).cells<int>("reward");
  };

  auto packages = std::make_shared<std::vector<Package>>();
  auto share = [&world, packages, turn = std::make_shared<size_t>(0)](int id, int64_t seconds) {
    const auto mates = world.cast.othersOf(world.cast.self().legionName());
    if (mates.empty()) return;
    const Cast::Person* payer = mates[*turn % mates.size()];
    ++*turn;
    packages->push_back({id, payer->name, world.now() + seconds});
  };

  constexpr int smallest = 6, small = 5;  // rows of LegionShareConfig
  if (world.cast.ownLegion()) {
    share(smallest, kPackageLasts / 2);
    share(smallest, kPackageLasts / 2);
    share(small, kPackageLasts);
  }

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_ACTION_LEGIONSHARE_ID,
                         .effectId = kEffect,
                         .mailedAtEnd =
                             [&world, packages, rewardOf] {
                               std::vector<RewardItem> left;
                               for (const Package& package : *packages)
                                 if (world.cast.ownLegion() && package.end > world.now())
                                   append(left, fixedRewards(rewardOf(package.id)));
                               return left;
                             },
                         .beginAnew = anew(packages)});
  shareSoon(world, share, firstAfter);

  world.on(LegionShareProxy::GET_PACKAGES, [&world, packages](const Json&) {
    std::erase_if(*packages,
                  [&](const Package& package) { return package.end <= world.now() || !world.cast.ownLegion(); });
    Json all = Json::array();
    for (const Package& package : *packages)
      all.push_back({{"id", package.id}, {"player", package.player}, {"timeLeft", package.end - world.now()}});
    return Json{{"rs", 0}, {"legionShareInfo", all}};
  });

  world.on(LegionShareProxy::TAKE_PACKAGE, [&world, packages, rewardOf](const Json& request) {
    auto package = std::ranges::find(*packages, request["id"].get<int>(), &Package::id);
    if (package == packages->end() || !world.cast.ownLegion()) return Json{{"result", -1}};
    world.player.add(fixedRewards(rewardOf(package->id)));
    packages->erase(package);
    return Json{{"result", 0}};
  });
}
