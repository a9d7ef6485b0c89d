// Friends, and the blessings that they send each other once a day.
#include "game/proxy/social/friend_proxy.h"
#include "server/world.h"

namespace {

using enum FriendProxy::Command;
enum Refusal { UNKNOWN = -1, DONE = -2, ENOUGH = -3 };
constexpr int kBlessingsADay = 10;

struct Today {
  std::set<std::string> blessed;   // ids of friends whom the player has blessed
  Json collected = Json::array();  // blessings that he has collected
};

constexpr PlayerPart FRIENDS{"friBleInfos"};  // the lists of friends, and of the blessings that wait

class Friends {
 public:
  explicit Friends(World& world) : world_(world) {
    for (const Json& person : list("friendInfos"))
      if (person["blessState"] == 1) today().blessed.insert(person["playerId"].get<std::string>());
  }

  Json lists() {
    Json friends = list("friendInfos");
    Json blessings = list("blessInfos");
    for (Json& person : friends) person = asFriend(person);
    for (const Json& blessing : today().collected) blessings.push_back(blessing);
    return {{"friendInfos", friends}, {"blessInfos", blessings}};
  }
  Json all() {
    Json answer = lists();
    answer["rs"] = 0;
    return answer;
  }
  Json add(const Json& request) {
    const Cast::Person* who = world_.cast.findOther(request["playerId"]);
    if (!who) return {{"rs", UNKNOWN}};
    if (!find("friendInfos", who->playerId)) list("friendInfos").push_back(info(*who));
    world_.player.did(Player::ADD_FRIEND);
    return {{"rs", 0}, {"friendInfo", asFriend(*find("friendInfos", who->playerId))}};
  }
  Json search(const Json& request) {
    const Cast::Person* who = world_.cast.find(request["roleName"]);  // the player finds himself, too
    if (!who) return {{"rs", UNKNOWN}};
    Json* known = find("friendInfos", who->playerId);
    return {{"rs", 0}, {"friendInfo", asFriend(known ? *known : info(*who))}};
  }
  Json remove(const std::string& id) {
    erase("friendInfos", id);
    return {{"rs", 0}, {"playerId", id}};
  }

  // Friends return a blessing after a while.
  Json bless(const Json& ids) {
    constexpr int returnedAfter = 4;
    Json blessed = Json::array();
    for (const Json& id : ids) {
      if (!find("friendInfos", id)) continue;
      const bool isFirstToday = today().blessed.insert(id.get<std::string>()).second;
      if (!isFirstToday) continue;

      blessed.push_back(id);
      world_.player.did(Player::BLESS);
      world_.after(returnedAfter, [this, id] { beBlessed(id); });
    }
    return blessed.empty() ? Json{{"rs", DONE}} : Json{{"rs", 0}, {"playerIds", blessed}};
  }
  Json collect(const Json& ids) {
    Json taken = Json::array();
    for (const Json& id : ids) {
      if (Json* blessing = find("blessInfos", id); blessing && today().collected.size() < kBlessingsADay) {
        today().collected.push_back(*blessing);
        today().collected.back()["getState"] = 1;
        erase("blessInfos", id);
        taken.push_back(id);
        world_.player.add({{GamePowerConfig::Resource, PlayerPowerDefine::POWER_energy, 1}});
      }
    }
    return taken.empty() ? Json{{"rs", ENOUGH}} : Json{{"rs", 0}, {"playerIds", taken}};
  }

 private:
  Today& today() const { return world_.player.today.of<Today>(); }
  Json asFriend(Json who) const {
    who["blessState"] = int(today().blessed.contains(who["playerId"].get<std::string>()));
    return who;
  }
  static Json info(const Cast::Person& who) { return who.as({"playerId", "name", "level", "iconId", "pendantId"}); }
  Json& list(const char* name) {
    Json& all = world_.player.part(FRIENDS)[name];
    if (all.is_null()) all = Json::array();
    return all;
  }
  Json* find(const char* in, const std::string& id) { return list(in).lookUp("playerId", id); }
  void erase(const char* in, const std::string& id) {
    if (const Json* person = find(in, id)) list(in).erase(person);
  }
  void beBlessed(const std::string& id) {
    const Cast::Person* who = world_.cast.find(id);
    if (!who || find("blessInfos", id) || today().collected.lookUp("playerId", id)) return;

    Json blessing = info(*who);
    blessing["getState"] = 0;
    list("blessInfos").push_back(blessing);
    world_.push(BLESSINGS_RECEIVED, {{"blessInfos", Json::array({blessing})}});
  }

  World& world_;
};

}  // namespace

void addFriendRules(World& world) {
  auto friends = std::make_shared<Friends>(world);
  world.atLogin[FRIENDS] = [friends] { return friends->lists(); };
  world.on(ASK_FRIENDS, [friends](const Json&) { return friends->all(); });
  world.on(ADD_FRIEND, [friends](const Json& request) { return friends->add(request); });
  world.on(SEARCH_PLAYER, [friends](const Json& request) { return friends->search(request); });
  world.on(REMOVE_FRIEND, [friends](const Json& request) { return friends->remove(request["playerId"]); });
  world.on(BLESS_FRIENDS, [friends](const Json& request) { return friends->bless(request["playerIds"]); });
  world.on(COLLECT_BLESSINGS, [friends](const Json& request) { return friends->collect(request["playerIds"]); });
}
