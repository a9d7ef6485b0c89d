// The boss and what the player can do about him.
#pragma once
#include "component/widget/question.h"
#include "modules/war/world_boss/boss_attacks.h"
#include "modules/war/world_boss/boss_health.h"
#include "modules/war/world_boss/world_boss_module.h"

class WorldBossPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WorldBossPanel";
  explicit WorldBossPanel(const PanelPlace& place);

  // Has to be called again after the link was lost, since the server has forgotten who watches.
  void watchBoss();
  void updateAutoBattleState();
  void update() override;
  void hideModuleHandler();

 private:
  struct KillLine {
    Node& root;
    Text& what = root.find("bossinfo");
    Text& who = root.find("playerinfo");
  };
  void showView(const ResultAnswer& answer);              // shows the boss, or that there is none
  void updateView(const std::vector<BossHitInfo>& hits);  // shows everybody's latest attacks
  void showMyAttack(const ResultAnswer& answer);
  void updateRankView(const BossRanks& ranks);
  void bossDied(const AppEvent::BossEnd& end);  // also called when his time is over
  void onShowHandler() override { watchBoss(); }
  const WorldBossInfo* currentBoss() const;  // null until the server has told of him
  void initView();                           // draws all that is known of the boss
  void showOver();
  void showRunning(const WorldBossInfo& boss);
  void showOwn(const WorldBossInfo& boss);
  void showHealth(const WorldBossInfo& boss);
  void setKillInfo(const std::vector<std::string>& names);
  void moveGround(bool on);

  // Whether there is a boss whom the player may meet. If not, the player is told why.
  bool canActOrSay() const;
  int whyNoAttack(const WorldBossInfo& boss) const;  // the text that says why, or 0
  std::optional<Offer> attackOffer();
  void sendAttackReq();
  void autoBattle(bool on);
  std::optional<Offer> endOfAutoBattleOffer();
  void setAutoBattle(bool on);
  void sendInspireReq();
  void showTeamPanel();
  void showRankPanel();
  void sendRankInfoReq() { proxy<WorldBossProxy>().askRanks(); }
  void closeRanks();
  void showTips();

  Node& infoPanel_ = find("infoPanel");
  Node& descPanel_ = find("descPanel");
  Node& sparks_ = find("sparks");
  CheckBox& autoCB_ = find("down/autoCB");
  Text& timeLab_ = find("infoPanel/timeLab");
  Text& coolLab_ = find("down/coolLab");
  std::vector<KillLine> kills_ = findNumbered<KillLine>("descPanel/bg_info", 6);
  BossHealth& health_ = find("infoPanel").getOrAttach<BossHealth>();
  BossFigure& figure_ = find("scene/bossPanel").getOrAttach<BossFigure>();
  BossAttacks attacks_{find("scene"), figure_};
  bool isTold_ = false;       // the server has told of the boss
  bool ranksWanted_ = false;  // the next answer with the ranking opens it
};
