// What a tap on a tile of the world map leads to, and what the buttons of its popups do: the checks that an attack, a
// spy or a move needs, and then the screen or the request.
#pragma once
#include "component/widget/question.h"
#include "game/proxy/army/march_proxy.h"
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
  void onTownAnswer();
  void onEmperorCityAnswer();
  void onSpyOffer(const SpyOffer& offer);
  void onSpied(const MailOpen& report);
  void forgetRequests();  // the player doesn't wait for these answers any more

  void attackPlayer(const WorldTileInfo& tile);
  void attackResource(const WorldTileInfo& tile);
  void spy(const WorldTileInfo& tile);
  static bool isInFront();  // whether no other screen covers the map

 private:
  // What can be done to a shielded city all the same, for an item. Numbered as in WorldHandleCostConfig.
  enum class Forced { ATTACK = 1, SPY };
  using Action = void (TileActions::*)(const TeamOpen&);
  // Calls `action`. If the city on the tile is shielded, the player first has to agree to spend the item.
  void passShield(const WorldTileInfo& tile, Forced forced, Action action);
  static std::vector<RewardItem> forceCost(Forced forced);
  static bool hasItemFor(Forced forced);

  void attackCity(const TeamOpen& target);
  void askSpyPrice(const TeamOpen& target);
  std::optional<Offer> sendSpyOffer(const SpyOffer& offer) const;
  void askToMove(WorldTile tile);
  std::optional<Offer> moveCityOffer(WorldTile tile) const;  // to move the player's city to that tile

  void openLordCity(int cityId);
  void openEmperorCity(const WorldTileInfo& tile);
  void openBandits(const BanditDungeonInfo& camp);

  std::optional<WorldTileInfo> takeTappedTile();

  BasicModule& map_;
  std::optional<WorldTileInfo> tappedTile_;  // the tile whose popup waits for the server's answer
  std::optional<WorldTile> spyPriceTile_;    // the tile for which the player has asked what a spy costs
};
