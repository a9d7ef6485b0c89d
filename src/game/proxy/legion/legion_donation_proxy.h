// What members give: gold and resources for the legion's hall, or for one of its sciences. Each kind can be given several
// times a day, each time a larger amount; hall and sciences are counted apart.
//
//   for (const Donation& next : proxy<LegionDonationProxy>().getResData(DonationTo::HALL)) ...
#pragma once
#include <array>

#include "game/proxy/basic_proxy.h"
#include "game/proxy/legion/legion_progress.h"

enum class DonationTo { HALL, SCIENCE };

struct Donation {
  static constexpr int GOLD = 200;
  int kind = 0;             // GOLD, or the resource's attribute: POWER_tael to POWER_food
  int64_t need = 0;         // the amount to be given
  int number = 1;           // which of the day's donations of this kind it is, from 1
  int contribute = 0;       // contribution that the player gains
  int score = 0;            // points that the hall gains
  int exp = 0;              // points that a science gains
  bool canBeGiven = false;  // whether the day still allows it
  int attribute() const;    // the role's attribute from which it is paid
  int64_t owned() const;    // how much of it the player has
};

struct LegionArmyInfo {  // the legion's hall
  std::string armyName = {};
  int armyLv = 0, oomph = 0;  // oomph: activity level
  int64_t allBuild = 0, buildNeed = 0;
  FIELDS(armyName, armyLv, oomph, allBuild, buildNeed)
  LegionProgress progress() const { return {armyLv, LegionProgress::usualTop, allBuild, buildNeed}; }
};

struct LegionSubTechInfo {
  int subTechId = 0, subTechLv = 0;  // subTechId: LegionScienceConfig
  int64_t subTechExp = 0;
  FIELDS(subTechId, subTechLv, subTechExp)
};
struct LegionTechInfo {  // the legion's academy, where the sciences are
  int techLv = 0;
  int64_t buildNeed = 0, allBuild = 0, myContribute = 0;
  std::vector<LegionSubTechInfo> subTech = {};
  FIELDS(techLv, buildNeed, allBuild, myContribute, subTech)
  LegionProgress progress() const { return {techLv, LegionProgress::usualTop, allBuild, buildNeed}; }
};

namespace AppEvent {
inline constexpr Event<> PROXY_LEGION_HALL_UPDATE;
inline constexpr Event<> PROXY_LEGION_SCITECH_UPDATE;
inline constexpr Event<Donation> PROXY_LEGION_CONTRIBUTE_UPDATE;  // the player has given it
}  // namespace AppEvent

class LegionDonationProxy final : public BasicProxy {
 public:
  // In the order in which they are shown: gold, silver, iron, stone, wood, food.
  static constexpr std::array kinds{Donation::GOLD, 201, 202, 204, 203, 205};

  LegionDonationProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  // Hall and sciences: none until the server has sent them.
  void askHall() const;
  void raiseHall();
  const std::optional<LegionArmyInfo>& getArmyInfo() const { return army_; }
  void askScience() const;
  void raiseScience();
  const std::optional<LegionTechInfo>& getTechInfo() const { return tech_; }
  int getScienceLevel() const { return tech_ ? tech_->techLv : 0; }
  LegionProgress progressOf(int techId) const;  // of a science: level 0 when nobody has given for it yet
  static int expOf(int techId, int level);      // the `subTechExp` with which a science rises from that level

  // The next donation of each kind. None until the server has said what was given today.
  std::optional<std::vector<Donation>> getResData(DonationTo to) const;
  Donation getNextDonation(DonationTo to, int kind) const;
  bool donateToHall(int kind);
  bool donateToTech(int techId, int kind);
  // Tells the legion what the player has given since the last call, if it is enough to be worth it.
  void announce(DonationTo to);

  // What the server is asked.
  enum Command {
    GET_OR_RAISE_HALL = 220007,
    DONATE_TO_HALL = 220008,
    DONATE_TO_SCIENCE = 220009,
    GET_OR_RAISE_SCIENCE = 220010,
    ANNOUNCE_GIFTS = 220700
  };

 private:
  struct Count;
  struct HallAnswer;
  struct TechAnswer;
  struct Tally {
    int64_t gold = 0, resources = 0;
  };
  struct SentDonation {
    Donation donation = {};
    int techId = 0;  // 0: for the hall
  };
  void onRefused() override {  // another officer may have raised them
    askHall();
    askScience();
  }
  int getSciencePercent() const;  // what the next donation adds to a science; 100: as much as the tables say
  void storeCounts(DonationTo to, const std::vector<Count>& counts);
  void updateHall(const std::optional<LegionArmyInfo>& army);
  void onHallAnswer(const HallAnswer& answer);
  void onTechAnswer(const TechAnswer& answer);
  void onDonated(DonationTo to, const SentDonation& sent);

  std::optional<LegionArmyInfo> army_;
  std::optional<LegionTechInfo> tech_;
  // One for each DonationTo:
  std::optional<std::map<int, int>> nextNumbers_[2];  // by kind: the number of the next donation, from 1
  Tally tallies_[2];                                  // what was given since the last announcement
};
