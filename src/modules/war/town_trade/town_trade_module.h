// Members of the legion that holds a town change resources there, a token each time.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "component/widget/ui_tab_control.h"
#include "framework/table.h"
#include "game/game_power_config.h"

class TownTradeModule : public BasicModule {
 public:
  TownTradeModule();
  int townId() const { return townId_; }

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onTiles();
  int townId_ = 0;
};

class TownTradePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownTradePanel";
  explicit TownTradePanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class TownTradeResPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownTradeResPanel";
  explicit TownTradeResPanel(const PanelPlace& place);

 private:
  struct Rate {
    Node& root;
    Sprite& paid = root.find("paidImg");
    Sprite& got = root.find("gotImg");
    Text& paidName = root.find("paidTxt");
    Text& gotName = root.find("gotTxt");
    Text& rate = root.find("rateTxt");
    Node& chosen = root.find("chosen");
  };
  void refresh();
  void setTradeTxt();
  void onShowHandler() override;
  // The choice is reset here, not when the panel is shown: that also happens after a new login.
  void onHideHandler() override { chosenOffer_ = 1; }
  Row town() const;
  Row trade() const;
  RewardItem paid() const;
  RewardItem got(int offer) const;  // offers count from 1
  int rateOf(int offer) const;      // percent
  void showOffers();
  void draw(Rate& row, const int& offer);
  void onChoose(int offer);
  std::optional<Offer> exchangeOffer() const;
  int chosenOffer_ = 1;
};
