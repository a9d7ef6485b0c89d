// The home city's rules within the client: a request of module 10 is answered at once, while it is on its way to the game
// server. What that one answers is compared: a refusal takes back what was granted here, and where the two differ, its list
// of all buildings is asked for. While automatic building runs, the game server alone answers; it is asked for each upgrade
// that begins by itself.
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

 private:
  struct Reply {
    NetMessage message;
    std::optional<BuildingPos> shown = {};  // the building that the answer carries
  };
  // A request that the game server has yet to answer.
  struct Asked {
    int command = 0;
    int answer = 0;  // the command of what was answered here, and its result
    int64_t rs = 0;
    bool isTold = false;  // the client has heard the answer
    double at = 0;
    std::map<local::Thing, int64_t> gained = {};  // below 0: paid
    std::vector<local::Site> before = {};         // as those were that it has changed
    local::City::AutoBuild autoBuild = {};        // automatic building before the request
  };

  Reply obey(const NetMessage& request);
  std::vector<NetMessage> newsSince(const local::City& before, std::optional<BuildingPos> known = {}) const;
  NetMessage timers() const;
  void remember(Asked asked, const local::City& before);
  void onLate();
  void buildByItself();

  std::vector<NetMessage> hear(const NetMessage& message);
  std::vector<NetMessage> hearTimers(const NetMessage& message);
  std::vector<NetMessage> hearBuildings(const NetMessage& message);
  std::vector<NetMessage> hearAnswer(const NetMessage& message);
  void refresh();
  void takeBack(const Asked& asked);
  void set(int kind, int id, int64_t amount);

  local::City city_;
  std::vector<Asked> asked_;
  bool isOld_ = false;      // the buildings here are not as the game server has them
  bool isBuilder_ = false;  // automatic building was begun by module 10
  int begun_ = 0;           // upgrades of it that have no answer yet
};
