// Who the player is, how much energy he has, and what he can raise: rank, prosperity, command and prestige.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/ui_head_img.h"
#include "game/proxy/player/promotion_proxy.h"
#include "platform/scene/effect.h"

class PersonInfoDetailsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PersonInfoDetailsPanel";
  explicit PersonInfoDetailsPanel(const PanelPlace& place);
  void update() override;

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Text& info = root.find("infoTxt");
    Node& barPanel = root.find("progress");
    Node& silver = root.find("silver");
    Node& tokens = root.find("tokens");
    ProgressBar& bar = root.find("progress/bar");
    Text& num = root.find("progress/num");
    Text& time = root.find("timeTxt");
    Text& chance = root.find("chanceTxt");
    Button& up = root.find("upBtn");
    Effect& glow = root.find("upBtn/glow");
    struct Action {
      int text = 0;  // a number of TextWords
      bool isEnabled = true, glows = false;
    };
    void showProgress(int64_t part, int64_t whole);  // without a whole, the bar is hidden
    void showButton(const Action& action);
    static void showPrice(Node& price, const std::string& text, bool isEnough);
  };
  struct Energy {
    Node& root;
    ProgressBar& bar = root.find("barBg/bar");
    Text& num = root.find("numTxt");
    Text& time = root.find("timeTxt");
    void show(int attribute, int64_t most);  // also tells when the next point comes back
  };
  void refresh();

  void onShowHandler() override;
  void showHead();
  void showLegion();
  void showExperience();
  void drawLine(Line& line, const Promotion::Kind& kind);
  void drawRank(Line& line);
  void drawProsperity(Line& line);
  void drawCommand(Line& line);
  void drawPrestige(Line& line);
  void drawProsperityTime(Line& line);  // the time until the prosperity is full
  void onPromoted(const Promotion& promotion);

  void onHead();
  void onLevelUp();
  void onEnergy();
  void onTip(Promotion::Kind kind);
  void openGrants();
  std::optional<Offer> nextRankOffer() const;
  std::optional<Offer> buyProsperityOffer() const;
  std::optional<Offer> nextCommandOffer() const;

  UIHeadImg& head_ = UIHeadImg::on(find("stage/card/head"));
  Sprite& figure_ = find("stage/figure");
  Text& nameTxt_ = find("stage/card/nameTxt");
  Text& legionTxt_ = find("stage/card/legionTxt");
  Text& vipTxt_ = find("stage/card/vip/numTxt");
  Text& levelTxt_ = find("stage/card/levelTxt");
  ProgressBar& expBar_ = find("stage/card/exp/bar");
  Text& expTxt_ = find("stage/card/exp/num");
  Button& levelUpBtn_ = find("stage/card/levelUpBtn");
  Text& powerTxt_ = find("stage/power/valueTxt");
  Text& troopsTxt_ = find("stage/troops/valueTxt");
  Text& honourTxt_ = find("stage/honour/valueTxt");
  Energy energy_{find("energy/energy")};
  Energy crusade_{find("energy/crusade")};
  ListView& list_ = find("list");
};
