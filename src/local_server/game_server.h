// The home city's rules within the client: a request of module 10 is answered at once, while it is on its way to the
// game server, which is always the real one here, whatever this class is called. The two answers are then compared: a
// refusal takes back what was granted here, and after any difference the game server is asked for its list of all
// buildings. While automatic building runs, only the game server answers; this one asks it for each upgrade that begins
// by itself.
//
//   static GameServer server;
//   LocalServer::setCurrent(&server);
#pragma once
#include "game/local_server.h"
#include "local_server/city.h"

class GameServer final : public LocalServer, public Owner {
 public:
  void launch(const Message& snapshot, const Message& timers) override;
  void onSendNetMsg(const NetMessage& request) override;
  std::vector<NetMessage> onRespNetMsg(const NetMessage& message) override;
  void onTrigger30000() override;

  std::vector<BuildingPos> getCanAutoLevelBuild() const { return local::automaticUpgrades(city_); }

  // What it is asked, and what it tells by itself.
  enum Command {
    BUILDINGS = 100000,
    UPGRADE_BUILDING = 100001,
    CANCEL = 100003,  // an upgrade or an order
    SPEED_UP = 100004,
    DEMOLISH = 100005,
    PRODUCE = 100006,
    OFFER_QUEUE = 100009,  // tells what one more build queue costs
    BUY_QUEUE = 100010,
    BUY_AUTO_BUILD = 100011,
    SWITCH_AUTO_BUILD = 100012
  };

 private:
  struct Reply {
    NetMessage message;
    std::optional<BuildingPos> shown = {};  // the building that the message describes, if any
  };
  // A request that the game server has yet to answer.
  struct PendingRequest {
    int command = 0;
    int answerCommand = 0;                        // of this server's answer
    int64_t rs = 0;                               // the result in this server's answer
    bool isAnsweredHere = false;                  // the client has heard this server's answer
    double sentAt = 0;                            // by Clock::seconds
    std::map<local::Thing, int64_t> gained = {};  // what the request has brought; below 0: what it has cost
    std::vector<local::Site> sitesBefore = {};    // the sites that it has changed, as they were before
    local::City::AutoBuild autoBuildBefore = {};  // automatic building before the request
  };

  Reply carryOut(const NetMessage& request);
  std::vector<NetMessage> newsSince(const local::City& before, std::optional<BuildingPos> known = {}) const;
  NetMessage timers() const;
  void remember(PendingRequest request, const local::City& before);
  void dropLateRequests();
  void askForUpgrades();

  // These take in a message of the game server, and return what the client hears in its place.
  std::vector<NetMessage> hear(const NetMessage& message);
  std::vector<NetMessage> hearTimers(const NetMessage& message);
  std::vector<NetMessage> hearBuildings(const NetMessage& message);
  std::vector<NetMessage> hearAnswer(const NetMessage& message);
  void refreshBuildings();
  void takeBack(const PendingRequest& request);
  void set(int kind, int id, int64_t amount);

  local::City city_;
  std::vector<PendingRequest> pending_;  // the oldest first
  bool isOutdated_ = false;              // the buildings here may not be as the game server has them
  // Automatic building was begun by module 10, so this server asks for the upgrades. If the screens have begun it, by
  // module 28, BuildingProxy asks for them.
  bool asksForUpgrades_ = false;
  int unansweredUpgrades_ = 0;  // how many of these upgrades have no answer yet
};
