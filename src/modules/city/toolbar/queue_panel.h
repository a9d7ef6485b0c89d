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
    int allowed = 0, maximum = 0;  // teams that may be out at once: now, and at the highest VIP level
  };
  static TroopCount getTroopCount();

 private:
  enum Tab { MARCHES, ATTACKS, GUESTS };
  // A team, or a place for one.
  struct Slot {
    std::optional<TaskTeamInfo> team = {};
    int vipLevel = 0;  // above 0: the place opens at that VIP level
  };
  struct MarchSlotRow {
    Node& root;
    Node& march = root.find("march");
    Node& free = root.find("free");
    Text& hint = root.find("free/txt");
    Node& recharge = root.find("free/rechargeBtn");
    MarchRow* marchRow = nullptr;  // null: the row has no team
  };
  struct AttackRow {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& target = root.find("targetTxt");
    ProgressBar& bar = root.find("progress/bar");
    Text& time = root.find("progress/num");
    BeAttackInfo info = {};
  };
  struct GuestRow {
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
  void onTabSelected();
  void setMarch();
  void setAttack();
  void setHelp();
  void drawMarch(MarchSlotRow& row, const Slot& slot);
  void drawAttack(AttackRow& row, const BeAttackInfo& attack);
  void drawGuest(GuestRow& row, const TaskTeamInfo& team);
  static void updateArrival(AttackRow& row);
  static void updateState(GuestRow& row);
  void setLabel(Tab tab, const std::string& title, size_t count, int maximum = 0);

  void openTeams(const std::string& panel);
  void onTeam(int64_t id);
  void onRecharge();
  void onDefend(int64_t id);
  void announceDefender();
  void onSendHome(int64_t id);

  // The guest team that the player has told to defend the city or to stop, as it was before. Empty once that is done.
  std::optional<TaskTeamInfo> requestedGuest_;
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
  ListView& marches_ = find("marchPage/list");
  ListView& attacks_ = find("attackPage/list");
  ListView& guests_ = find("guestPage/list");
};
