// Members of the legion that holds a town exchange resources there. Each exchange costs a token.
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
  void closeIfTownLost();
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
  struct RateRow {
    Node& root;
    Sprite& paid = root.find("paidImg");
    Sprite& gained = root.find("gotImg");
    Text& paidName = root.find("paidTxt");
    Text& gainedName = root.find("gotTxt");
    Text& rate = root.find("rateTxt");
    Node& chosen = root.find("chosen");
  };
  void refresh();
  void setTradeTxt();
  void onShowHandler() override;
  // The choice is reset here, as the panel is also shown again after a new login, which keeps the choice.
  void onHideHandler() override { currentChoice_ = 1; }
  Row town() const;
  Row trade() const;
  RewardItem paidItem() const;
  RewardItem gainedItem(int choice) const;  // choice: the number of the resource in the list, from 1
  int rateOf(int choice) const;             // percent
  void drawChoices();
  void drawRate(RateRow& row, const int& choice);
  void onChoose(int choice);
  std::optional<Offer> exchangeOffer() const;
  int currentChoice_ = 1;
};
