// The pages of the activity hall, one for each kind of activity.
#pragma once
#include "component/widget/question.h"
#include "modules/events/game_activity/game_activity_module.h"
#include "platform/scene/edit_box.h"

class ActivityPage : public BasicPanel {
 protected:
  explicit ActivityPage(const PanelPlace& place) : BasicPanel(place) {}
  GameActivityModule& hall() const { return module<GameActivityModule>(); }
  virtual void draw(const ActivityInfo& activity) = 0;
  void drawHead(const ActivityInfo& activity);
  void showRewards(Node& row, const std::vector<RewardItem>& rewards, int places = 3);
  void showLargeButton(Button& button, const ActivityInfo& activity, size_t index);

  // Which button of an activity was tapped.
  struct ButtonPlace {
    int activityId = 0;
    int at = 0;  // the `sort` of a reward, or the index of a large button
    bool operator==(const ButtonPlace&) const = default;
  };
  // The screen that a button opens.
  struct Link {
    std::string module, panel;
    bool operator==(const Link&) const = default;
  };
  // The server says what a tap on a large button does.
  virtual void wireLargeButton(Button& button, const ButtonPlace& place, const ActivityInfo::Button& info);
  // These buttons open a screen, take a reward, or buy it.
  void wireLink(Button& button, const Link& link);
  void wireClaim(Button& button, const ActivityInfo::Effect& reward);
  void wirePurchase(Button& button, const ActivityInfo::Effect& reward);
  // A button that is alone stands in the middle.
  void showLargeButtons(Button& left, Button& right, const ActivityInfo& activity);

 private:
  void onShowHandler() override;
  void onLink(const Link& link);
  void onLargeButton(const ButtonPlace& place);
  void onClaim(const ButtonPlace& place);
  std::optional<Offer> purchaseOffer(const ButtonPlace& place) const;
  // Whether the page shows what a reward costs. If so, a player who has turned off questions about gold isn't asked.
  virtual bool namesPrice(const ActivityInfo::Effect&) const { return false; }

  int shownActivityId_ = 0;  // activities of the same kind share a page
};

struct RewardRow {
  Node& root;
  Text& name = root.find("nameTxt");
  Text& info = root.find("infoTxt");
  Button& btn = root.find("btn");
};

// Rewards to take, or to buy.
class ActivityOnePanel : public ActivityPage {
 public:
  static constexpr auto NAME = "ActivityOnePanel";
  explicit ActivityOnePanel(const PanelPlace& place) : ActivityPage(place) {}

 private:
  void draw(const ActivityInfo& activity) override;
  void drawRow(RewardRow& row, const ActivityInfo::Effect& reward);
  Node& head_ = find("head");
  Node& progress_ = find("progress");
  ProgressBar& bar_ = find("progress/bar");
  Text& amount_ = find("progress/num");
  ListView& list_ = find("list");
};

// The first recharge.
class ActivityTwoPanel : public ActivityPage {
 public:
  static constexpr auto NAME = "ActivityTwoPanel";
  explicit ActivityTwoPanel(const PanelPlace& place) : ActivityPage(place) {}

 private:
  void draw(const ActivityInfo& activity) override;
  Button& btn_ = find("btn");
};

// A ranking.
class ActivityThreePanel : public ActivityPage {
 public:
  static constexpr auto NAME = "ActivityThreePanel";
  explicit ActivityThreePanel(const PanelPlace& place) : ActivityPage(place) {}

 private:
  struct Tier {
    Node& root;
    Text& name = root.find("titleTxt");
  };
  void draw(const ActivityInfo& activity) override;
  void drawRow(Tier& row, const ActivityInfo::Effect& reward);
  void wireLargeButton(Button& button, const ButtonPlace& place, const ActivityInfo::Button& info) override;
  Node& foot_ = find("foot");
  Text& rankCaption_ = find("foot/rankCaption");
  Text& rank_ = find("foot/rankTxt");
  Button& goBtn_ = find("foot/goBtn");
  Button& takeBtn_ = find("foot/takeBtn");
  ListView& list_ = find("list");
};

// An investment.
class ActivityFourPanel : public ActivityPage {
 public:
  static constexpr auto NAME = "ActivityFourPanel";
  explicit ActivityFourPanel(const PanelPlace& place) : ActivityPage(place) {}

 private:
  void draw(const ActivityInfo& activity) override;
  void drawRow(RewardRow& row, const ActivityInfo::Effect& reward);
  void wireLargeButton(Button& button, const ButtonPlace& place, const ActivityInfo::Button& info) override;
  std::optional<Offer> investmentOffer(const ButtonPlace& place) const;
  Button& goBtn_ = find("foot/goBtn");
  Button& payBtn_ = find("foot/payBtn");
  ListView& list_ = find("list");
};

// Offers for gold or goods.
class ActivityFivePanel : public ActivityPage {
 public:
  static constexpr auto NAME = "ActivityFivePanel";
  explicit ActivityFivePanel(const PanelPlace& place) : ActivityPage(place) {}

 private:
  struct OfferRow {
    Node& root;
    Text& name = root.find("nameTxt");
    Text& count = root.find("countTxt");
    Text& name1 = root.find("name1");
    Text& name2 = root.find("name2");
    Text& name3 = root.find("name3");
    std::array<Text*, 3> names{&name1, &name2, &name3};  // of the items, if the offer has no rewards
    Node& prices = root.find("prices");
    Sprite& oldIcon = root.find("prices/oldIcon");
    Sprite& newIcon = root.find("prices/newIcon");
    Text& old = root.find("prices/oldTxt");
    Text& now = root.find("prices/newTxt");
    Node& strike = root.find("prices/strike");
    Button& btn = root.find("btn");
  };
  void draw(const ActivityInfo& activity) override;
  void drawRow(OfferRow& row, const ActivityInfo::Effect& offer);
  void drawPrices(OfferRow& row, const ActivityInfo::Effect& offer);  // of an offer that names its price
  void drawItems(OfferRow& row, const std::string& items);
  bool namesPrice(const ActivityInfo::Effect& offer) const override { return !offer.originalprice.empty(); }
  ListView& list_ = find("list");
};

// A text, and where it leads.
class ActivityTextPanel : public ActivityPage {
 public:
  static constexpr auto NAME = "ActivityTextPanel";
  explicit ActivityTextPanel(const PanelPlace& place) : ActivityPage(place) {}

 private:
  void draw(const ActivityInfo& activity) override;
  Text& text_ = find("text/textTxt");
  Button& btn_ = find("btn");
};

class GiftCodePanel : public ActivityPage {
 public:
  static constexpr auto NAME = "GiftCodePanel";
  explicit GiftCodePanel(const PanelPlace& place);

 private:
  void draw(const ActivityInfo& activity) override;
  void onBtn();
  EditBox& codeBox_ = find("codeBox");
};

class WeekCardPanel : public ActivityPage {
 public:
  static constexpr auto NAME = "WeekCardPanel";
  explicit WeekCardPanel(const PanelPlace& place);

 private:
  void draw(const ActivityInfo& activity) override;
  void onTake(int cardId);
  void onBuy(int cardId);
  void onOpenSDKWeekCard(int cardId);  // pays for the card through the platform
  Node& days_ = find("days");
  Button& btn_ = find("btn");
};
