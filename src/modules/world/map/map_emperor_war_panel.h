// One of the imperial cities: what holding it brings, and while it is fought over, who defends it and how far it is
// occupied. Defenders are those who stand in it now. What another legion had occupied falls to nothing first; then the
// defenders' legion occupies the city little by little.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "platform/scene/effect.h"
#include "platform/scene/list_view.h"
#include "platform/scene/text.h"

class MapEmperorWarPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapEmperorWarPanel";
  explicit MapEmperorWarPanel(const PanelPlace& place);
  void onUpdataEmperorWarPanel();
  void update() override;

 private:
  struct Defender {
    Node& root;
    Text& nameTxt = root.find("nameTxt");
  };
  struct TeamLine {  // a line of the list
    Node& root;
    Defender defenders[4] = {
        {root.find("headPanel1")}, {root.find("headPanel2")}, {root.find("headPanel3")}, {root.find("headPanel4")}};
  };
  void onShowHandler() override { onUpdataEmperorWarPanel(); }
  // The city is EmperorCityProxy::getCity(), which is known before the panel opens.
  static Row config();          // the city's row in EmperorWarConfig
  static bool isContestOver();  // whether it has been wholly occupied, or wholly freed
  void askCityAgain();
  void showOccupation();
  void showDefenders();
  void drawTeams(TeamLine& line, const std::vector<EmperorTeamInfo>& teams);
  void onEarn();
  void onHelp();
  void onAttack();

  ProgressBar& bar_ = find("war/occupied/bar");
  ListView& teams_ = find("war/teams");
  Effect& glow_ = find("war/earnBtn/glow");
  int64_t askedAt_ = 0;  // in Unix seconds: when update() last asked the server what follows
};
