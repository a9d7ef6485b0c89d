// The dice manor: a tab where the dice are thrown, and one where what they win is exchanged.
#pragma once
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/rich_village_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/events/activity_module.h"
#include "platform/scene/text.h"

class RichPowerfulVillagePanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "RichPowerfulVillagePanel";
  explicit RichPowerfulVillagePanel(const PanelPlace& place);

 private:
  bool onTab(std::string_view panel);
  UITabControl tabs_{*this};
};

class OpenningPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "OpenningPanel";
  explicit OpenningPanel(const PanelPlace& place);
  bool isRolling() { return isRolling_; }

 private:
  static constexpr int DICE = 6;
  struct Die {
    Node& root;
    Sprite& face = root.find("face");
    Node& glow = root.find("glow");
    Node& flight = root.find("flight");
    int shownFace = 0;  // 0: none of this round
  };
  struct Prize {
    Node& root;
    Node& icon = root.find("icon");
    Node& frame = root.find("frame");
    Text& num = root.find("numTxt");
  };
  void updatePanel();
  void onTaken();
  void updateNumbers();  // what the player owns, and what the next throw costs
  void onShowHandler() override;
  void showPrizes();
  void placeButtons();
  std::optional<Offer> nextThrowOffer();
  void roll();
  void shake();
  void onShaken();
  int drawFace(int dieIndex);  // returns the face, from 1 to 6
  // direction: the name of the effects that fly into the cup or out of it, without the letter of the die.
  void fly(std::string_view direction, int dieIndex, const Handler<void()>& onLanded = {});
  void land(int dieIndex);
  static void shine(Die& die);
  void onTake();
  void onInfo();

  bool isRolling_ = false;
  std::vector<Die> dice_ = findNumbered<Die>("die", DICE);
  std::vector<Prize> prizes_ = findNumbered<Prize>("prizes/prize", DICE);
  Node& cup_ = find("table/cup");
  Node& cupEffect_ = find("table/show");
  Button& rollBtn_ = find("rollBtn");
  Button& takeBtn_ = find("takeBtn");
  Node& price_ = find("price");
};

class ExchangePanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "ExchangePanel";
  explicit ExchangePanel(const PanelPlace& place) : ActivityPanel(place) {
    listen(AppEvent::PROXY_RICH_POWERFUL_UPDATE, &ExchangePanel::updateList);
    listen(AppEvent::PROXY_ITEMINFO_UPDATE, &ExchangePanel::updateList);
    listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ExchangePanel::updateList);
  }

 private:
  struct Goods {
    Node& root;
    Node& icon = root.find("icon");
    Node& cost = root.find("cost");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& limit = root.find("limitTxt");
    Button& button = root.find("btn");
  };
  void updateList();
  void onShowHandler() override { updateList(); }
  void drawGoods(Goods& offer, const Row& row);
  std::optional<Offer> exchangeOffer(int id) const;
};

using RichPowerfulVillageModule =
    ActivityScreenOf<ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID, RichPowerfulVillagePanel>;
