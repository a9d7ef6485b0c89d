// The screens where members give gold and resources for the legion's hall and sciences.
#pragma once
#include "component/screen/basic_module.h"
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/ui_tip.h"
#include "framework/table.h"
#include "game/proxy/legion/legion_donation_proxy.h"

// A building of the legion, with what it takes to raise it: the style "legionBuild".
struct LegionBuild {
  Node& root;
  Text& level = root.find("levelTxt");
  Text& num = root.find("build/num");
  Text& contribution = root.find("contributeTxt");  // the player's
  ProgressBar& bar = root.find("build/bar");
  Node& raise = root.find("raiseBtn");

  // Shows the record of the hall, the academy or the welfare hall; none: the server hasn't sent it yet.
  template <class Record>
  void show(const std::optional<Record>& building) {
    showProgress(building ? std::optional(building->progress()) : std::nullopt);
  }
  void showProgress(const std::optional<LegionProgress>& progress);
};

// The next donation of one kind: the style "donationRow".
struct DonationRow {
  Node& root;
  Node& icon = root.find("icon");
  Text& need = root.find("needTxt");
  Text& owned = root.find("heldTxt");
  Text& score = root.find("scoreTxt");
  Text& contribute = root.find("contributeTxt");
  Node& give = root.find("giveBtn");

  // The hall or the science gains this many points by the donation.
  void show(const Donation& next, int points);
};

// What donations to the hall and to a science have in common: their list, their price and why they are refused.
class DonationPanel : public BasicPanel {
 protected:
  using BasicPanel::BasicPanel;
  void listDonations(DonationTo target);
  virtual bool acceptsDonations() const { return true; }
  virtual void give(int kind) = 0;

 private:
  void drawDonation(DonationRow& row, const Donation& next);
  std::optional<Offer> donationOffer(int kind);  // the next donation of this kind

  DonationTo target_ = DonationTo::HALL;
};

// The legion's hall. It has a screen of its own, and is a page beside the sciences.
class HallDonationPanel : public DonationPanel {
 public:
  explicit HallDonationPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void askServer() { proxy<LegionDonationProxy>().askHall(); }
  void refresh();
  void onGiven(const Donation& given);
  std::optional<Offer> nextLevelOffer() const;
  void give(int kind) override { proxy<LegionDonationProxy>().donateToHall(kind); }

  std::optional<int> shownLevel_;  // the hall's; if it rises while the player looks, an effect celebrates it
  LegionBuild build_{find("board")};
};
using LegionHallPanel = PageOf<HallDonationPanel, "LegionHallPanel">;
using LegionScienceHallPanel = PageOf<HallDonationPanel, "LegionScienceHallPanel">;

class LegionHallModule : public BasicModule {
 public:
  LegionHallModule();

 private:
  // One message tells the legion about all that was given during the visit.
  void onHideModule() override { proxy<LegionDonationProxy>().announce(DonationTo::HALL); }
};

class LegionScienceTechModule : public BasicModule {
 public:
  LegionScienceTechModule();

 private:
  // Donations to the hall. ScienceTechUpgratePanel announces those to sciences.
  void onHideModule() override { proxy<LegionDonationProxy>().announce(DonationTo::HALL); }
};

class LegionScienceDonatePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionScienceDonatePanel";
  explicit LegionScienceDonatePanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class LegionScienceTechPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionScienceTechPanel";
  explicit LegionScienceTechPanel(const PanelPlace& place);

 private:
  struct Tech {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& level = root.find("levelTxt");
    Text& lock = root.find("lockTxt");
    Text& num = root.find("exp/num");
    Node& exp = root.find("exp");
    ProgressBar& bar = root.find("exp/bar");
    Node& give = root.find("giveBtn");
  };

  void onShowHandler() override;
  void askServer() { proxy<LegionDonationProxy>().askScience(); }
  void refresh();
  void drawTech(Tech& row, const Row& tech);
  void onTech(int techId);
  UITip::Content techTip(int techId) const;
  void onGive(int techId);
  std::optional<Offer> nextLevelOffer() const;

  LegionBuild build_{find("board")};
};

class ScienceTechUpgratePanel : public DonationPanel {
 public:
  static constexpr auto NAME = "ScienceTechUpgratePanel";
  explicit ScienceTechUpgratePanel(const PanelPlace& place);
  void setSubject(int techId);

 private:
  void onHideHandler() override { proxy<LegionDonationProxy>().announce(DonationTo::SCIENCE); }
  void refresh();
  bool acceptsDonations() const override;
  void give(int kind) override { proxy<LegionDonationProxy>().donateToTech(techId_, kind); }

  int techId_ = 0;  // of LegionScienceConfig
};
