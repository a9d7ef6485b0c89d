// The player whom the stand-in server keeps: what he has, and what stands in his city. He begins as
// his file in world/players/ tells, goes by the client's own design tables, and lives as long as the server does.
#pragma once
#include <functional>
#include <map>
#include <set>
#include <vector>

#include "game/building_config.h"
#include "game/player_power_define.h"
#include "game/world_tile.h"
#include "server/deeds.h"
#include "server/holdings.h"
#include "server/period.h"

struct CityBuilding {
  struct Order {
    int typeId = 0, num = 0;  // what is made, and how many
    int number = 0;           // by which requests name the order
    int64_t end = 0;          // Unix time; 0 while it waits
  };
  int type = 0, index = 0, level = 0;
  int64_t end = 0;  // when the running upgrade ends; 0: none runs
  std::vector<Order> orders = {};
  int levelBefore = 0;  // the level of the highest building that was pulled down in this place
};

// Attributes of the player's that no message tells. Most are in percent, those for fights and losses in 1/10000.
struct UntoldPower {
  static constexpr int FIRST = 1000;
  static constexpr int EXPERIENCE = 1001, BATTLE_EXPERIENCE = 1002;
  static constexpr int MOST_LEVEL = 1003;  // the level above which nobody can rise yet
  static constexpr int GATHERING = 1004, MARCH_FOOD = 1006, DAILY_GOLD = 1007;
  static constexpr int REBEL_MARCH = 1008;
  static constexpr int MAP_LOSSES = 1009;  // of those who fall on the world map, this part can't be healed
  // Damage in fights for a city: SIEGE for the side that attacks it, HOME for the one that defends it.
  static constexpr int SIEGE_DEALS_MORE = 1010, SIEGE_TAKES_LESS = 1011, HOME_DEALS_MORE = 1012, HOME_TAKES_LESS = 1013;
};

// Soldiers of a kind that fell. The wounded among them can be healed.
struct SoldierLoss {
  int typeId = 0, num = 0, wounded = 0;
};

// A field of the login's snapshot in which the rule for its subject keeps what it knows. Its name is written only once,
// beside that rule:
//
//   inline constexpr PlayerPart MARCHES{"list"};
class PlayerPart {
 public:
  explicit constexpr PlayerPart(const char* name) : name_(name) {}
  operator std::string() const { return name_; }

 private:
  const char* name_;
};

class Player {
 public:
  explicit Player(Json snapshot);
  Json snapshot();             // all that a login tells of him now
  void settle(int64_t until);  // adds what the city has yielded since the last call
  Period today, thisWeek;
  void beginDay(int64_t now, bool isMonday);
  Json& part(PlayerPart part) { return snapshot_[std::string(part)]; }
  Json info;  // who he is: the snapshot's actorInfo without the attributes
  std::string name() const { return info.value("name", ""); }
  std::string legionName() const { return info.value("legionName", ""); }      // empty: he is in none
  WorldTile home() const { return {info["worldTileX"], info["worldTileY"]}; }  // where his city stands
  void rename(const std::string& name);
  // For rules that know the player by his name: he has a new one.
  std::vector<std::function<void(const std::string& from, const std::string& to)>> onRenamed;
  Holdings holdings;

  // Amounts. Nobody owes anything: none falls below 0.
  int64_t attr(int id) const;
  Row vip() const;                   // what his VIP level gives: its row of VipDataConfig
  void add(int id, int64_t amount);  // to an attribute; the client doesn't show it as a gain
  // Things that he gets must be shown to him, and only once. Rewards and goods come with add(): the client lets them fly
  // into his bag.
  void add(const std::vector<RewardItem>& gains);
  void add(const RewardItem& gain) { add(std::vector{gain}); }
  // For gains that an answer tells itself, as after a draw: the screen that asked shows them.
  void won(const std::vector<RewardItem>& gains);
  void addWelcomeGift(const std::vector<RewardItem>& gift);  // the client has an animation only for this gift
  void book(const std::vector<RewardItem>& things);  // for what is no gain: it is paid back, healed or brought home
  // All that he has got, except by book(), and all that he has paid. Tests compare it with what his screen shows.
  std::vector<RewardItem> gained, paid;
  // A request of his is being answered. What he gets at other times must not cover his screen.
  bool isAsking = false;
  bool raiseLevel();  // by one; false: he can't rise yet
  int64_t held(int kind, int typeId) const;
  bool has(const std::vector<RewardItem>& price, int times = 1) const;
  void take(const std::vector<RewardItem>& price, int times = 1);
  // False when he can't pay: then nothing is taken. With payOrBuy(), gold stands in for items that he lacks, if the shop
  // sells them.
  [[nodiscard]] bool pay(const std::vector<RewardItem>& price, int times = 1);
  [[nodiscard]] bool payOrBuy(const std::vector<RewardItem>& price);
  [[nodiscard]] bool payGold(int64_t gold) {
    return pay({{GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, gold}});
  }
  // An item's price, from the one that its table lists: the world's level lowers it for items that bring resources.
  int64_t priced(int item, int64_t listed) const;

  void lose(const std::vector<SoldierLoss>& fallen);
  std::map<int, int> wounded;  // wounded soldiers, by kind

  // What the player has done since his world began. All that counts deeds reads it: tasks, exploits, legion missions.
  using Deed = PlayerDeeds::Deed;
  using enum PlayerDeeds::Deed;
  void did(Deed deed, int what = 0, int64_t times = 1) { deeds[{deed, what}] += times; }
  void didTimes(Deed deed, int64_t times) { did(deed, 0, times); }
  int64_t done(int deed) const;  // how often he did this, whatever it was about
  // How often he did each thing, by the deed and `what` it was about (deeds.h); 0 if it was about nothing special.
  std::map<std::pair<int, int>, int64_t> deeds;

  // What the player has and belongs to raises his attributes: sciences, advisers in office, a town that his legion
  // holds. Each subject adds its gifts to one sum, a part of attr(), which fights, yields, durations and marches read.
  //
  //   player.sources.push_back([&player](Player::Bonuses& sum) { sum[Power::POWER_atkRate] += 100 * levelOf(player); });
  using Bonuses = std::map<int, int64_t>;  // values by attribute
  std::vector<std::function<void(Bonuses& sum)>> sources;
  void sumUp();  // called after every message and event

  // What an item or an honour does for a time: it raises an attribute by `value` percent. Several on one add up.
  struct Boost {
    int item = 0;  // the item that gives it, or the honour's row in BuffShowConfig
    int attribute = 0, value = 0;
    int64_t end = 0, time = 0;  // time: how many seconds it lasts from its beginning
  };
  void boost(Boost boost, int64_t seconds);  // a second one of the same strength makes it last longer
  void endBoost(int attribute);              // ends it before its time
  const std::vector<Boost>& boosts() const { return boosts_; }

  // Time for building by itself: it runs out while automatic building is on. At `since`, `seconds` of it were left.
  struct AutoBuild {
    bool on = false;
    int64_t seconds = 0, since = 0;
    int64_t left(int64_t now) const;
    void change(int64_t now, bool isOn, int64_t more = 0);
  } autoBuild;

  // The city.
  std::vector<CityBuilding> buildings;
  CityBuilding* find(int type, int index);
  Json buildingInfo(const CityBuilding& building) const;  // the building as messages tell of it
  CityBuilding* field(int index);  // what stands on this field slot, perhaps an EMPTY one; null: the slot isn't open
  int highestLevel(int type) const;
  int runningUpgrades() const;
  int64_t buildQueues() const;  // queues of his own, and those that help for a time
  void levelUp(CityBuilding& building);
  std::map<int, int> sciences;
  void learn(int science);

  std::map<int, int64_t> cooldowns;  // by group of items: until when they can't be used again
  std::map<int, int64_t> regrowth;   // by attribute: when its next point grows back

  // All that was added or taken since the last call, as the messages that tell the client.
  std::vector<std::pair<int, Json>> takeChanges();

 private:
  void gainExperience(int64_t amount);
  void yield(int64_t until);
  void set(int id, int64_t value);
  Json attrList(const std::set<int>& ids) const;
  void change(int id, int64_t amount);
  void change(const std::vector<RewardItem>& things);
  // How the client shows a change: rows of ShowControlConfig.
  enum Shown { RISING = 1, FLYING = 3, NOT = 4, WELCOME = 58 };
  void tellAs(Shown shown);  // for what changes from now on
  void tell();               // writes the message about all that has changed since the last one

  Json snapshot_;
  std::map<int, double> attrs_;  // by attribute; resources grow by fractions
  std::set<int> changedAttrs_;
  // Since the last message: what was added to each attribute, and how the client shows all that has changed.
  std::map<int, double> added_;
  Shown shown_ = NOT;
  std::vector<std::pair<int, Json>> said_;  // the messages for takeChanges()
  Bonuses summed_;                          // what all sources together gave last
  std::vector<Boost> boosts_;
  int64_t settled_ = 0;  // until when the yields are added
};

// The cells of tables as prices.
std::vector<RewardItem> resources(const std::vector<AttrCell>& cells);

// Rewards that a table names by rows of FixRewardConfig: player.add(fixedRewards(row.cells<int>("reward"))).
std::vector<RewardItem> fixedRewards(const std::vector<int>& fixRewards);
void append(std::vector<RewardItem>& all, const std::vector<RewardItem>& more);
std::vector<RewardItem> summedUp(const std::vector<RewardItem>& rewards);  // adds up rewards of the same kind
