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

  void watchBoss();  // to be called again after the link was lost, as the server has forgotten who watches
  void updateAutoBattleState();
  void update() override;
  void hideModuleHandler();

 private:
  struct KillLine {
    Node& root;
    Text& bar = root.find("bossinfo");
    Text& killer = root.find("playerinfo");
  };
  void showView(const ResultAnswer& answer);              // shows the boss, or that there is none
  void updateView(const std::vector<BossHitInfo>& hits);  // shows everybody's latest attacks
  void showMyAttack(const ResultAnswer& answer);
  void updateRankView(const BossRanks& ranks);
  void bossDied(const AppEvent::BossEnd& end);  // also called when his time is over
  void onShowHandler() override { watchBoss(); }
  const WorldBossInfo* currentBoss() const;  // null until the server has sent him
  void initView();                           // draws all that is known of the boss
  void showFightOver();
  void showBoss(const WorldBossInfo& boss);
  void updateOwnResult(const WorldBossInfo& boss);  // the player's damage and rank, and what he may do now
  void showHealth(const WorldBossInfo& boss);
  void setKillInfo(const std::vector<std::string>& killers);
  void moveGround(bool on);

  // Whether there is a boss whom the player may meet. If not, the player is told why.
  bool canActOrSay() const;
  int whyNoAttack(const WorldBossInfo& boss) const;  // the text that says why, or 0
  std::optional<Offer> attackOffer();
  void sendAttackReq();
  void autoBattle(bool on);  // called when the player taps the check box
  std::optional<Offer> stopAutoBattleOffer();
  void askForAutoBattle(bool on);
  void sendInspireReq();  // opens the panel that strengthens the player's team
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
  bool isBossKnown_ = false;  // the server has answered watchBoss()
  bool opensRanks_ = false;   // the next answer with the ranking opens its panel
};
