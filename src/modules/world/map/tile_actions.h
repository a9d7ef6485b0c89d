// What a tap on a tile of the world map leads to, and what the buttons of its popups do: the checks that an attack, a
// spy or a move needs, and then the screen or the request.
#pragma once
#include "component/widget/army/map_attack.h"
#include "component/widget/question.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/proxy/world/world_proxy.h"

class BasicModule;

class TileActions : public Owner {
 public:
  explicit TileActions(BasicModule& map) : map_(map) {}
  void onTile(const WorldTileInfo& tile);
  // The server's answers about the tile that was tapped last. Requests of other screens bring the same ones.
  void onPlayerInfo(const PlayerBriefInfo& info);
  void onTown();
  void onEmperorCity();
  void onSpyOffer(const SpyOffer& offer);
  void onSpied(const MailOpen& report);
  void forget();  // the player doesn't wait for these answers any more

  void attackPlayer(const WorldTileInfo& tile);
  void attackResource(const WorldTileInfo& tile);
  void chooseTeamFor(const TeamOpen& target) { MapAttack::go(target); }  // to attack or hold a town or imperial city
  void openBanditSortie(const BanditDungeonInfo& camp);
  void goStation(const WorldTileInfo& tile) const;
  void spy(const WorldTileInfo& tile);
  static bool isInFront();  // no other screen covers the map

 private:
  // What can be done to a shielded city all the same, for an item. Numbered as in WorldHandleCostConfig.
  enum class Forced { ATTACK = 1, SPY };
  using Action = void (TileActions::*)(const TeamOpen&);
  // Calls `go`, but if the city on the tile is shielded, only once the player agrees to spend the item.
  void passShield(const WorldTileInfo& tile, Forced what, Action go);
  static std::vector<RewardItem> forceCost(Forced what);
  static bool hasItemFor(Forced what);

  void attackCity(const TeamOpen& target);
  void askSpyPrice(const TeamOpen& target);
  std::optional<Offer> spyingOffer(const SpyOffer& offer) const;
  void askToMove(WorldTile tile);
  std::optional<Offer> movingOffer(WorldTile tile) const;  // the player's city to that tile

  void openLordCity(int cityId);
  void openEmperorCity(const WorldTileInfo& tile);
  void openBandits(const BanditDungeonInfo& camp);

  std::optional<WorldTileInfo> takeAsked();

  BasicModule& map_;
  std::optional<WorldTileInfo> asked_;  // the tile whose popup waits for the server's answer
  std::optional<WorldTile> spied_;      // the tile for which the player has asked what a spy costs
};
