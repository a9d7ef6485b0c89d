// A lord city in popups that the world map and the city's own screens share: who holds it, the votes for the winner of
// its next war, and the reward for voting.
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "platform/scene/sprite.h"

void showLordCity(Sprite& picture, const Row& city);  // `city`: a row of CityBattleConfig

class UILordCityInfo : public BasicPanel {
 public:
  static constexpr auto NAME = "UILordCityInfo";
  explicit UILordCityInfo(const PanelPlace& place);
  void setSubject(int cityId) { cityId_ = cityId; }
  void update() override;

 private:
  void onShowHandler() override { onCityInfoUpdate(); }
  Row config() const;
  void showTime();
  void showWarning();
  void onVote();
  void onVice();
  void onBattle();
  void onCityInfoUpdate();
  int cityId_ = 0;
  int64_t askedAt_ = 0;  // in Unix seconds: when the server was last asked about the city
};

class UILordCityVote : public BasicPanel {
 public:
  static constexpr auto NAME = "UILordCityVote";
  explicit UILordCityVote(const PanelPlace& place);
  void setSubject(int cityId) { cityId_ = cityId; }

 private:
  struct Line {
    Node& root;
    Text& name = root.find("nameTxt");
    Text& fight = root.find("fightTxt");
    Text& votes = root.find("voteTxt");
    Node& chosen = root.find("chosen");
  };
  void onLordCityVoteUpdate();
  void onShowHandler() override;
  void draw(Line& line, const LordCityVoteInfo& info);
  void onChoose(int64_t legionId);
  void onVote();
  void onReward();
  int cityId_ = 0;
  int64_t chosenLegion_ = 0;  // 0: none
};

class UILordCityReward : public BasicPanel {
 public:
  static constexpr auto NAME = "UILordCityReward";
  explicit UILordCityReward(const PanelPlace& place);
  void setSubject(int cityId) { cityId_ = cityId; }

 private:
  void onShowHandler() override;
  void showButton();
  void onTake();
  int cityId_ = 0;
};
