// Friends, and the blessings that they send each other once a day.
#include "server/modules/social/chat.h"

namespace {

constexpr int unknown = -1, done = -2, enough = -3, mostADay = 10;

class Friends {
 public:
  explicit Friends(World& world) : world_(world) {}

  Json all() { return {{"rs", 0}, {"friendInfos", list("friendInfos")}, {"blessInfos", list("blessInfos")}}; }
  Json add(const Json& request) {
    const Cast::Person* who = findOther(world_, request, "roleName");
    if (!who) return {{"rs", unknown}};
    if (!find("friendInfos", who->playerId)) list("friendInfos").push_back(info(*who));
    return {{"rs", 0}, {"friendInfo", *find("friendInfos", who->playerId)}};
  }
  Json search(const Json& request) {
    const Cast::Person* who = findOther(world_, request, "roleName");
    if (!who) return {{"rs", unknown}};
    Json* known = find("friendInfos", who->playerId);
    return {{"rs", 0}, {"friendInfo", known ? *known : info(*who)}};
  }
  Json remove(const std::string& id) {
    Json& all = list("friendInfos");
    for (size_t i = all.size(); i-- > 0;)
      if (all[i]["playerId"] == id) all.erase(i);
    return {{"rs", 0}, {"playerId", id}};
  }

  // They return it after a while.
  Json bless(const Json& ids) {
    constexpr int returnedAfter = 4;
    Json blessed = Json::array();
    for (const Json& id : ids)
      if (Json* one = find("friendInfos", id); one && (*one)["blessState"] == 0) {
        (*one)["blessState"] = 1;
        blessed.push_back(id);
        world_.player.did(Player::BLESS, 0);
        world_.after(returnedAfter, [this, id] { beBlessed(id); });
      }
    return blessed.empty() ? Json{{"rs", done}} : Json{{"rs", 0}, {"playerIds", blessed}};
  }
  Json collect(const Json& ids) {
    Json taken = Json::array();
    for (const Json& id : ids)
      if (Json* one = find("blessInfos", id); one && (*one)["getState"] == 0 && collected() < mostADay) {
        (*one)["getState"] = 1;
        taken.push_back(id);
        world_.player.add({GamePowerConfig::Resource, PlayerPowerDefine::POWER_energy, 1});
      }
    return taken.empty() ? Json{{"rs", enough}} : Json{{"rs", 0}, {"playerIds", taken}};
  }

  void beginDay() {
    for (Json& one : list("friendInfos")) one["blessState"] = 0;
    Json& all = list("blessInfos");
    for (size_t i = all.size(); i-- > 0;)
      if (all[i]["getState"] == 1) all.erase(i);
  }

 private:
  static Json info(const Cast::Person& who) {
    Json one = who.as({"playerId", "name", "level", "iconId", "pendantId"});
    one["blessState"] = 0;
    return one;
  }
  Json& list(const char* name) {
    Json& all = world_.player.part("friBleInfos")[name];
    if (all.is_null()) all = Json::array();
    return all;
  }
  Json* find(const char* in, const std::string& id) {
    for (Json& one : list(in))
      if (one["playerId"] == id) return &one;
    return nullptr;
  }
  int collected() {
    return int(std::ranges::count_if(list("blessInfos"), [](const Json& one) { return one["getState"] == 1; }));
  }
  void beBlessed(const std::string& id) {
    const Cast::Person* who = world_.cast.find(id);
    if (!who || find("blessInfos", id)) return;
    Json blessing = who->as({"playerId", "name", "level", "iconId", "pendantId"});
    blessing["getState"] = 0;
    list("blessInfos").push_back(blessing);
    world_.push(170005, {{"blessInfos", {blessing}}});
  }

  World& world_;
};

}  // namespace

void addFriendRules(World& world) {
  auto friends = std::make_shared<Friends>(world);
  world.onNewDay.push_back([friends] { friends->beginDay(); });
  world.on(170000, [friends](const Json&) { return friends->all(); });
  world.on(170001, [friends](const Json& request) { return friends->add(request); });
  world.on(170002, [friends](const Json& request) { return friends->search(request); });
  world.on(170003, [friends](const Json& request) { return friends->remove(request["playerId"]); });
  world.on(170004, [friends](const Json& request) { return friends->bless(request["playerIds"]); });
  world.on(170006, [friends](const Json& request) { return friends->collect(request["playerIds"]); });
}
