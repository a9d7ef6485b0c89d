#include "modules/war/warlords/warlords_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/army/team_facts.h"
#include "component/widget/ui_tip.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/battle_type.h"
#include "game/global_config.h"
#include "game/modules/war.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/words.h"
#include "platform/core/whole.h"

WarlordsModule::WarlordsModule() {
  addPanels<WarlordsPanel, WarlordsSignPanel, WarlordsTeamPanel, WarlordsTeamInfoPanel, WarlordsLegionJoinPanel>();
  listen(AppEvent::PROXY_GETMYLEGIONLISTS, &WarlordsModule::onMembers);
  listen(AppEvent::PROXY_SETSIGNSUCCEED, &WarlordsModule::onSigned);
  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &WarlordsModule::onWorldState);
}

void WarlordsModule::onOpenModule(const ExtraMsg&) { proxy<SystemProxy>().enterScene(GlobalConfig::WARLORDS); }

void WarlordsModule::onHideModule() {
  proxy<LegionWarProxy>().onRemoveFun();  // it no longer asks how far the war is
  proxy<SystemProxy>().leaveScene(GlobalConfig::WARLORDS);
}

void WarlordsModule::onMembers(bool opens) {
  if (opens) {
    showInstead<WarlordsSignPanel>(getPanel<WarlordsPanel>());
    GameUi::current().closeModule(Modules::WarlordsFieldModule);  // the player may have asked from there
  } else {
    callIfShown(&WarlordsSignPanel::onGetMylegionsList);
  }
}

// The list of members is asked for anew: the player is in it now.
void WarlordsModule::onSigned() {
  if (getPanel<WarlordsTeamPanel>().isVisible()) getPanel<WarlordsTeamPanel>().hide();
  callIfShown(&WarlordsSignPanel::onGetMylegionsList);
  proxy<LegionWarProxy>().askMembers();
}

// The battle doesn't end at a fixed hour, so the world's state tells when to ask.
void WarlordsModule::onWorldState() {
  const auto& war = proxy<LegionWarProxy>();
  if (proxy<BattleActivityProxy>().onGetWarlordsWorldState() != war.onGetWorloardsStatus().state) war.askStatus();
}

// ---- how far it is

WarlordsPanel::WarlordsPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("warlords");
  frame().setBgType(ModulePanelBgType::WARLORDS);
  frame().setCloseMultiBtn();  // leads straight back to the city
  onHarmlessTap(find("down/signBtn"), &WarlordsPanel::onSign);
  onHarmlessTap(find("down/fieldBtn"), &WarlordsPanel::onField);
  onHarmlessTap(find("down/rankBtn"), &WarlordsPanel::onRank);
  listen(AppEvent::PROXY_WARLORDSSIGN_OPEN, &WarlordsPanel::onWarlordsOpen);
}

void WarlordsPanel::onShowHandler() {
  const auto& war = proxy<LegionWarProxy>();
  int state = war.onGetWorloardsStatus().state;
  bool countsDown = state == LegionMeleeInfo::SIGN_UP || state == LegionMeleeInfo::WAITING;
  bool isOld = proxy<BattleActivityProxy>().onGetWarlordsWorldState() != state;
  if (isOld || (countsDown && war.getNextStateTime() == 0)) war.askStatus();  // the countdown went with a lost link
  onWarlordsOpen();
}

void WarlordsPanel::onWarlordsOpen() {
  const LegionMeleeInfo& war = proxy<LegionWarProxy>().onGetWorloardsStatus();
  const bool hasFailed = war.stateReason == 1;
  const bool isOpen = war.state != LegionMeleeInfo::NONE;

  find("signedImg")->setVisible(war.isSigned() && isOpen);
  find("down/signBtn")->setVisible(war.state == LegionMeleeInfo::SIGN_UP);
  setText("down/signBtn", war.isSigned() ? "查看报名" : "报名");
  find("down/fieldBtn")->setVisible(war.state != LegionMeleeInfo::SIGN_UP);
  setText("down/fieldBtn", isOpen ? "进入战场" : "上次战况");

  std::string state;
  if (war.state == LegionMeleeInfo::NONE) state = "混战尚未开启";
  if (war.state == LegionMeleeInfo::BATTLE) state = "混战进行中";
  find("info/failedTxt")->setVisible(hasFailed);
  setText("info/runningTxt", hasFailed ? "" : state);

  const std::string next = war.nextDate > 0 ? "下次开启 " + TimeUtils::setTimestampToString(war.nextDate) : "";
  // 已有{}位主公报名
  const std::string signedUp = war.legionEnrollNum > 0 ? TextWords::get(330004, war.legionEnrollNum) : "";
  setText("info/noteTxt", hasFailed || !isOpen ? next : signedUp);
  update();
}

void WarlordsPanel::update() {
  const auto& war = proxy<LegionWarProxy>();
  int state = war.onGetWorloardsStatus().state;
  int64_t left = war.getNextStateTime();
  bool countsDown = left > 0 && (state == LegionMeleeInfo::SIGN_UP || state == LegionMeleeInfo::WAITING);
  find("info/time")->setVisible(countsDown);
  find("info/failedTxt")->setY(countsDown ? 70 : 104);  // the next war may count down already
  if (!countsDown) return;
  // 距报名结束 / 距开战
  setText("info/time/caption", TextWords::get(state == LegionMeleeInfo::SIGN_UP ? 330002 : 330003));
  setText("info/time/txt", TimeUtils::getStandardFormatTimeString(left));
}

void WarlordsPanel::onRank() { GameUi::current().openModule(Modules::WarlordsRankModule); }

// ---- signing up

WarlordsSignPanel::WarlordsSignPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("sign");
  frame().setHelpHandle(handler(this, &WarlordsSignPanel::onHelp));
  onHarmlessTap(signBtn_, &WarlordsSignPanel::onSign);
  onTap(find("down/cancelBtn"), &WarlordsSignPanel::onCancel);
  onHarmlessTap(find("down/teamBtn"), &WarlordsSignPanel::onTeam);
  onHarmlessTap(find("info/legionsBtn"), &WarlordsSignPanel::onLegions);
  listen(AppEvent::PROXY_WARLORDSSIGN_OPEN, &WarlordsSignPanel::onGetMylegionsList);
  listen(AppEvent::PROXY_GETFIGHTINFOS, &WarlordsSignPanel::onFightInfos);
}

void WarlordsSignPanel::onGetMylegionsList() {
  const auto& war = proxy<LegionWarProxy>();
  const LegionWarMembers& members = war.getMyLegionInfosList();
  bool isSigned = war.onGetWorloardsStatus().isSigned();
  bool canCancel = isSigned && war.onGetWorloardsStatus().state == LegionMeleeInfo::SIGN_UP;

  signBtn_.setVisible(!canCancel);
  find("down/cancelBtn")->setVisible(canCancel);
  find("down/teamBtn")->setVisible(canCancel);
  setText("info/stateTxt", isSigned ? "已报名" : "未报名");
  setText("info/numTxt", fmt::format("{}/{}", members.memberInfos.size(), members.allMemberNum));
  fillRows(find("list"), members.memberInfos, &WarlordsSignPanel::draw);
  update();
}

void WarlordsSignPanel::draw(Member& row, const LegionWarMemberInfo& member) {
  row.own.setVisible(member.name == proxy<RoleProxy>().getRoleName());
  row.time.setText(TimeUtils::setTimestampToString5(member.enrollTime));
  row.name.setText(member.name);
  row.level.setText("Lv." + std::to_string(member.level));
  row.power.setText(StringUtils::formatNumberByK(double(member.capacity)));
}

// After signing off he has to wait before he can sign up again.
void WarlordsSignPanel::update() {
  const auto& war = proxy<LegionWarProxy>();
  const LegionMeleeInfo& status = war.onGetWorloardsStatus();
  int64_t rest = status.state == LegionMeleeInfo::SIGN_UP && !status.isSigned() ? war.getEnrollCoolTime() : 0;
  std::string label = status.isSigned() ? "已报名" : "报名";
  if (rest > 0) label = "冷却 " + TimeUtils::getStandardFormatTimeString(rest);
  signBtn_.setText(label);
  NodeUtils::setEnable(signBtn_, status.state == LegionMeleeInfo::SIGN_UP && rest == 0);
}

void WarlordsSignPanel::onSign() { module().show<WarlordsTeamPanel>(); }
void WarlordsSignPanel::onCancel() { Question::ask(this, &WarlordsSignPanel::signingOffOffer); }

std::optional<Offer> WarlordsSignPanel::signingOffOffer() const {
  const LegionMeleeInfo& war = proxy<LegionWarProxy>().onGetWorloardsStatus();
  if (!war.isSigned() || war.state != LegionMeleeInfo::SIGN_UP) return {};
  return Offer{.key = {"off"},
               .content = "取消报名有1分钟冷却时间，确定取消报名吗？",
               .onYes = handler([] { proxy<LegionWarProxy>().cancelSignUp(); })};
}

void WarlordsSignPanel::onFightInfos() { module().show<WarlordsTeamInfoPanel>(); }
void WarlordsSignPanel::onLegions() { module().show<WarlordsLegionJoinPanel>(); }

void WarlordsSignPanel::onHelp() {
  constexpr int firstRule = 280141, lastRule = 280151, cancelHeading = 280145;
  UITip::showTexts(firstRule, lastRule, Words::notice, {cancelHeading});
}

WarlordsTeamPanel::WarlordsTeamPanel(const PanelPlace& place) : BasicPanel(place, "TeamFormPanel") {
  setTitleImg("sign");
  frame().setBgType(ModulePanelBgType::TEAM);
  listen(AppEvent::PROXY_WARLORDSSIGN_OPEN, &WarlordsTeamPanel::onWarlordsOpen);
}

void WarlordsTeamPanel::onShowHandler() {
  if (form_.isArranged()) return;
  form_.show({.showsLossOf = BattleType::qunxiong,
              .offersMaxLoad = false,
              .onSign = handler(this, &WarlordsTeamPanel::onSignHandle)});
}

// The panel closes when the time to sign up has run out.
void WarlordsTeamPanel::onWarlordsOpen() {
  if (proxy<LegionWarProxy>().onGetWorloardsStatus().state != LegionMeleeInfo::SIGN_UP) hide();
}

void WarlordsTeamPanel::onSignHandle(const TeamSlots& team) {
  if (proxy<LegionWarProxy>().getEnrollCoolTime() > 0)
    return GameUi::current().showSysMessage("冷却时间内无法再次报名！");
  Question::ask(this, &WarlordsTeamPanel::signingUpOffer, team);
}

std::optional<Offer> WarlordsTeamPanel::signingUpOffer(const TeamSlots& team) {
  const LegionMeleeInfo& war = proxy<LegionWarProxy>().onGetWorloardsStatus();
  if (war.state != LegionMeleeInfo::SIGN_UP || !form_.hasTeam(team)) return {};
  return Offer{.key = {war.isEnroll},  // the question ends if he is signed up meanwhile
               .content = "你确定要报名吗？",
               .onYes = handler(this, &WarlordsTeamPanel::sign, team)};
}

void WarlordsTeamPanel::sign(const TeamSlots& team) {
  Team::Sums sums = Team(team).sums();
  proxy<LegionWarProxy>().signUp(team,
                                 {.count = sums.men, .total = sums.maxMen, .fight = toWhole<int64_t>(sums.fight)});
}

WarlordsTeamInfoPanel::WarlordsTeamInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("teamInfo");
  frame().setBgType(ModulePanelBgType::TEAM);
}

void WarlordsTeamInfoPanel::onShowHandler() {
  const auto& war = proxy<LegionWarProxy>();
  const TeamSlots& team = war.onGetFightInfos();
  LegionWarProxy::SignUp told = war.getSignUp();
  Team::Sums sums = Team(team).sums();
  if (told.fight == 0)  // he signed up before this login: how many men he had room for isn't known
    told = {.count = sums.men, .total = sums.men, .fight = toWhole<int64_t>(sums.fight)};
  board_.look(team);
  TeamFacts{.fight = told.fight, .men = told.count, .maxMen = told.total, .firstAttack = sums.firstAttack}.write(
      find("facts"));
}

// ---- the legions that take part

WarlordsLegionJoinPanel::WarlordsLegionJoinPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(380006));  // 参战同盟
  listen(AppEvent::PROXY_GETLEGIONLISTS, &WarlordsLegionJoinPanel::draw);
}

void WarlordsLegionJoinPanel::onShowHandler() {
  proxy<LegionWarProxy>().askLegions();
  draw();
}

void WarlordsLegionJoinPanel::draw() {
  const auto& legions = proxy<LegionWarProxy>().getLegionInfosList();
  setText("numTxt", legions ? std::to_string(legions->size()) : "");
  fillRows(find("list"), legions, &WarlordsLegionJoinPanel::drawLegion);
}

void WarlordsLegionJoinPanel::drawLegion(Legion& row, const LegionWarLegionInfo& legion) {
  row.own.setVisible(isOwnLegion(legion.name));
  row.name.setText(legion.name);
  row.level.setText("Lv." + std::to_string(legion.level));
  row.members.setText(std::to_string(legion.memberNum));
  row.power.setText(StringUtils::formatNumberByK(double(legion.capacity)));
}
