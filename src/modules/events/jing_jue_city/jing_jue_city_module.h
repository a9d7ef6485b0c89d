// The treasure hunt: the doors, the market and the ranking.
#pragma once
#include "game/proxy/events/jing_jue_city_proxy.h"
#include "modules/events/activity_rank_tab.h"

class JingJueCityModule : public ActivityModule {
 public:
  JingJueCityModule();
  std::optional<int64_t> points() const override { return info().integral; }
  Row rules() const { return JingJueCityProxy::getRules(activityId()); }
  const JingJueInfo& info() const { return proxy<JingJueCityProxy>().recordOf(activityId()); }
};

class JingJueCityPanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "JingJueCityPanel";
  explicit JingJueCityPanel(const PanelPlace& place);
};

// A board of nine doors. The player takes a try, free or for gold, and opens a door of his choice; or he pays for all
// that are still closed. After a single door the others show, too, what else there is to win, until he taps the cover
// that lies over them. A reset closes all doors for a new round.
class JingJueMainPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "JingJueMainPanel";
  explicit JingJueMainPanel(const PanelPlace& place);

 private:
  static constexpr int DOORS = JingJueCityProxy::DOORS, PREVIEWS = 4;
  struct Door {
    Node& root;
    Node& closed = root.find("closed");
    Node& icon = root.find("icon");
    Node& effects = root.find("effects");
  };
  WinningsShown afterOpen(const JingJueOpened& opened);
  void updateJingJueView();
  void startAnew() override;
  void onShowHandler() override { updateJingJueView(); }
  void setFuncBtnShowStatus();
  void showItem(Door& door, const RewardItem& item, Color tint = {});
  int priceOfTry() const;  // 0: free today
  bool isUsedUp() const;   // this board allows no more tries for gold
  std::optional<Offer> nextTryOffer() const;
  std::optional<Offer> openAllDoorsOffer() const;
  void onReset();
  void onDoor(int pos);
  void openDoor(int pos);
  bool hasWonAll() const;  // the player has won what lies behind all doors
  void onRevealed(int pos);
  void showUnopenedDoors();
  void showCover();
  void onCover();

  std::vector<JingJueInfo::Item> items_;  // what lies behind the doors
  std::vector<Door> doors_ = findNumbered<Door>("board/door", DOORS);
  Node& cover_ = find("cover");  // lies over the opened doors until the player taps it
  Node& choice_ = find("choiceTxt");
  Node& buttons_ = find("functions");
  Node& preview_ = find("preview");
  Button& tryBtn_ = find("functions/tryBtn");
  Button& resetBtn_ = find("functions/resetBtn");
  Button& allBtn_ = find("functions/allBtn");
  Node& tryPrice_ = find("functions/tryPrice");
  Node& allPrice_ = find("functions/allPrice");
};

class JingJueShopPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "JingJueShopPanel";
  explicit JingJueShopPanel(const PanelPlace& place) : ActivityPanel(place) {
    listen(AppEvent::PROXY_JINGJUECITY_UPDATE, &JingJueShopPanel::updateJingJueShopView);
  }

 private:
  struct Goods {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& times = root.find("timesTxt");
    Text& price = root.find("priceTxt");
    Node& priceIcon = root.find("priceIcon");
    Button& btn = root.find("btn");
  };
  void updateJingJueShopView();
  void onShowHandler() override { updateJingJueShopView(); }
  void drawGoods(Goods& goods, const Row& row);
  std::optional<Offer> exchangeOffer(const Row& row) const;
  ListView& list_ = find("list");
};

using JingJueRankPanel = PageOf<ActivityRankTab, "JingJueRankPanel">;
