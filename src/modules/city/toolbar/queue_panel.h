// What is on the march: the player's own teams, attacks on their way to him, and other players' teams that stand by in
// his city.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/army/march_row.h"
#include "component/widget/ui_tab_for_tan_chuang.h"
#include "game/proxy/army/team.h"

class QueuePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "QueuePanel";
  explicit QueuePanel(const PanelPlace& place);
  void update() override;

  struct TroopCount {
    int allowed = 0, most = 0;  // teams that may be out at once: now, and at the highest VIP level
  };
  static TroopCount getTroopCount();

 private:
  enum Tab { MARCHES, ATTACKS, GUESTS };
  // A team, or a place for one.
  struct Slot {
    std::optional<TaskTeamInfo> team = {};
    int vipLevel = 0;  // the VIP level that would open the place
  };
  struct Team {
    Node& root;
    Node& march = root.find("march");
    Node& free = root.find("free");
    Text& why = root.find("free/txt");
    Node& recharge = root.find("free/rechargeBtn");
    MarchRow* shown = nullptr;
  };
  struct Attack {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& target = root.find("targetTxt");
    ProgressBar& bar = root.find("progress/bar");
    Text& time = root.find("progress/num");
    BeAttackInfo info = {};
  };
  struct Guest {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& fight = root.find("fightTxt");
    Text& state = root.find("stateTxt");
    Node& progress = root.find("progress");
    ProgressBar& bar = root.find("progress/bar");
    Text& time = root.find("progress/num");
    Button& defend = root.find("defendBtn");
    Node& home = root.find("homeBtn");
    TaskTeamInfo team = {};
  };

  void setTabShow();  // draws all three lists
  void onHideQueuePanel() { onClosePanelHandler(); }
  void onShowHandler() override;
  void onTab(int tab);
  void setMarch();
  void setAttack();
  void setHelp();
  void drawMarch(Team& row, const Slot& slot);
  void drawAttack(Attack& row, const BeAttackInfo& attack);
  void drawGuest(Guest& row, const TaskTeamInfo& team);
  static void refresh(Attack& row);
  static void refresh(Guest& row);
  void setLabel(Tab tab, const std::string& title, size_t count, int most = 0);

  void toTeams(const std::string& panel);
  void onLook(int64_t id);
  void onRecharge();
  void onDefend(int64_t id);
  void tellDefender();
  void onHome(int64_t id);

  // The guest that was sent to the defence or to rest, as it was before. None once the server has answered.
  std::optional<TaskTeamInfo> asked_;
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
  ListView& marches_ = find("marchPage/list");
  ListView& attacks_ = find("attackPage/list");
  ListView& guests_ = find("guestPage/list");
};
