// What a tap on a tile of the world map leads to, and what the buttons of its popups do: the checks that an attack, a spy
// or a move needs, and then the screen or the request.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/world/world_proxy.h"

class BasicModule;

class TileActions : public Owner {
 public:
  explicit TileActions(BasicModule& map) : map_(map) {}
  void onTile(const WorldTileInfo& tile);
  void onPlayerInfo(const PlayerBriefInfo& info);  // others ask for players, too: only the one tapped last counts
  void onTown();         // what the server tells of the town or city tapped
  void onEmperorCity();

  void attackPlayer(const WorldTileInfo& tile);
  void attackResource(const WorldTileInfo& tile);
  void attackTown(const TeamOpen& target) { openTeam(target); }
  void openBanditSortie(const BanditDungeonInfo& camp);
  void goStation(const WorldTileInfo& tile) const;
  void spy(const WorldTileInfo& tile);

 private:
  enum class Forced { ATTACK = 1, SPY };  // of WorldHandleCostConfig
  using Action = void (TileActions::*)(const TeamOpen&);
  void passShield(const WorldTileInfo& tile, Forced what, Action go, TeamOpen target);
  void openTeam(const TeamOpen& target);
  void sendSpy(const TeamOpen& target);
  void askToMove(WorldTile tile);
  void moveCity(WorldTile tile);
  void openLordCity(int cityId);
  void openEmperorCity(WorldTile tile);
  void openBandits(const BanditDungeonInfo& camp);

  BasicModule& map_;
  std::optional<WorldTileInfo> watched_;  // a city whose owner was asked for
  bool isEmperorAsked_ = false;
};
