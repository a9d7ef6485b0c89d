// Gold and resources for the legion: for its hall, and for its sciences.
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

  // Shows the record of the hall, the academy or the welfare hall; none: the server hasn't told it yet.
  template <class Record>
  void show(const std::optional<Record>& told) {
    showProgress(told ? std::optional(told->progress()) : std::nullopt);
  }
  void showProgress(const std::optional<LegionProgress>& told);
};

// The next donation of one kind: the style "donationRow".
struct DonationRow {
  Node& root;
  Node& icon = root.find("icon");
  Text& need = root.find("needTxt");
  Text& held = root.find("heldTxt");
  Text& score = root.find("scoreTxt");
  Text& contribute = root.find("contributeTxt");
  Node& give = root.find("giveBtn");

  // `growth` is what the hall or the science gains by it.
  void show(const Donation& next, int growth);
};

// Donations of both kinds are refused and paid alike.
class DonationPanel : public BasicPanel {
 protected:
  using BasicPanel::BasicPanel;
  void listDonations(DonationTo to);
  virtual bool takesMore() const { return true; }  // false: every donation is refused for now
  virtual void give(int kind) = 0;

 private:
  void drawDonation(DonationRow& row, const Donation& next);
  std::optional<Offer> giftOffer(int kind);  // the next donation of this kind

  DonationTo to_ = DonationTo::HALL;
};

// The legion's hall. It has a screen of its own, and is a page beside the sciences.
class HallDonationPanel : public DonationPanel {
 public:
  explicit HallDonationPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void ask() { proxy<LegionDonationProxy>().askHall(); }
  void refresh();
  void onGiven(const Donation& given);
  std::optional<Offer> nextLevelOffer() const;
  void give(int kind) override { proxy<LegionDonationProxy>().donateToHall(kind); }

  // The hall's level as the player has seen it: a higher one is celebrated.
  std::optional<int> level_;
  LegionBuild build_{find("board")};
};
using LegionHallPanel = PageOf<HallDonationPanel, "LegionHallPanel">;
using LegionScienceHallPanel = PageOf<HallDonationPanel, "LegionScienceHallPanel">;

class LegionHallModule : public BasicModule {
 public:
  LegionHallModule();

 private:
  // The legion hears once of all that was given during a visit.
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
  void ask() { proxy<LegionDonationProxy>().askScience(); }
  void refresh();
  void drawTech(Tech& row, const Row& tech);
  void onTech(int id);
  UITip::Told techTip(int id) const;
  void onGive(int id);
  std::optional<Offer> nextLevelOffer() const;

  LegionBuild build_{find("board")};
};

class ScienceTechUpgratePanel : public DonationPanel {
 public:
  static constexpr auto NAME = "ScienceTechUpgratePanel";
  explicit ScienceTechUpgratePanel(const PanelPlace& place);
  void setSubject(int tech);

 private:
  void onHideHandler() override { proxy<LegionDonationProxy>().announce(DonationTo::SCIENCE); }
  void refresh();
  bool takesMore() const override;
  void give(int kind) override { proxy<LegionDonationProxy>().donateToTech(tech_, kind); }

  int tech_ = 0;  // LegionScienceConfig
};
