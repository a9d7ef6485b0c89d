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
#include "game/say.h"
#include "game/words.h"
#include "platform/core/whole.h"

WarlordsModule::WarlordsModule() {
  addPanels<WarlordsPanel, WarlordsSignPanel, WarlordsTeamPanel, WarlordsTeamInfoPanel, WarlordsLegionJoinPanel>();
  listen(AppEvent::PROXY_GETMYLEGIONLISTS, &WarlordsModule::onMembers);
  listen(AppEvent::PROXY_SETSIGNSUCCEED, &WarlordsModule::onSignedUp);
  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &WarlordsModule::askStatusIfChanged);
}

void WarlordsModule::onOpenModule(const ExtraMsg&) { proxy<SystemProxy>().enterScene(GlobalConfig::WARLORDS); }

void WarlordsModule::onHideModule() {
  proxy<LegionWarProxy>().onRemoveFun();  // from now on, the model no longer asks how far the war is
  proxy<SystemProxy>().leaveScene(GlobalConfig::WARLORDS);
}

void WarlordsModule::onMembers(bool opensPanel) {
  if (opensPanel) {
    showInstead<WarlordsSignPanel>(getPanel<WarlordsPanel>());
    GameUi::current().closeModule(Modules::WarlordsFieldModule);  // the player may have asked from there
  } else {
    callIfShown(&WarlordsSignPanel::onGetMylegionsList);
  }
}

// The list of members is asked for anew, as it includes the player now.
void WarlordsModule::onSignedUp() {
  if (isShown<WarlordsTeamPanel>()) getPanel<WarlordsTeamPanel>().hide();
  callIfShown(&WarlordsSignPanel::onGetMylegionsList);
  proxy<LegionWarProxy>().askMembers();
}

// The battle has no fixed end. Every player is sent the war's new state, and only then the client asks for the details.
void WarlordsModule::askStatusIfChanged() {
  const auto& war = proxy<LegionWarProxy>();
  const int currentState = proxy<BattleActivityProxy>().onGetWarlordsWorldState();
  if (currentState != war.onGetWorloardsStatus().state) war.askStatus();
}

// ---- how far the war is

WarlordsPanel::WarlordsPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("warlords");
  frame().setBgType(ModulePanelBgType::WARLORDS);
  frame().setCloseMultiBtn();  // leads straight back to the city
  onTap(find("down/signBtn"), &WarlordsPanel::onMembers);
  onTap(find("down/fieldBtn"), &WarlordsPanel::onField);
  onTap(find("down/rankBtn"), &WarlordsPanel::onRank);
  listen(AppEvent::PROXY_WARLORDSSIGN_OPEN, &WarlordsPanel::onWarlordsOpen);
}

void WarlordsPanel::onShowHandler() {
  const auto& war = proxy<LegionWarProxy>();
  int state = war.onGetWorloardsStatus().state;
  bool countsDown = state == LegionMeleeInfo::SIGN_UP || state == LegionMeleeInfo::WAITING;
  bool isOutdated = proxy<BattleActivityProxy>().onGetWarlordsWorldState() != state;
  bool lacksCountdown = countsDown && war.getNextStateTime() == 0;  // as after the link was lost
  if (isOutdated || lacksCountdown) war.askStatus();
  onWarlordsOpen();
}

void WarlordsPanel::onWarlordsOpen() {
  const LegionMeleeInfo& status = proxy<LegionWarProxy>().onGetWorloardsStatus();
  const bool hasFailed = status.stateReason == 1;
  const bool isOpen = status.state != LegionMeleeInfo::NONE;

  find("signedImg")->setVisible(status.isSigned() && isOpen);
  find("down/signBtn")->setVisible(status.state == LegionMeleeInfo::SIGN_UP);
  setText("down/signBtn", TextWords::get(status.isSigned() ? 330010 : 330011));  // 查看报名 / 报名
  find("down/fieldBtn")->setVisible(status.state != LegionMeleeInfo::SIGN_UP);
  setText("down/fieldBtn", TextWords::get(isOpen ? 330012 : 330013));  // 进入战场 / 上次战况

  std::string stateText;
  if (status.state == LegionMeleeInfo::NONE) stateText = TextWords::get(330014);    // 混战尚未开启
  if (status.state == LegionMeleeInfo::BATTLE) stateText = TextWords::get(330015);  // 混战进行中
  find("info/failedTxt")->setVisible(hasFailed);
  setText("info/runningTxt", hasFailed ? "" : stateText);

  std::string next;
  if (status.nextDate > 0)
    next = TextWords::get(330016, TimeUtils::setTimestampToString(status.nextDate));  // 下次开启 {}
  // 已有{}位主公报名
  const std::string signedUp = status.legionEnrollNum > 0 ? TextWords::get(330004, status.legionEnrollNum) : "";
  setText("info/noteTxt", hasFailed || !isOpen ? next : signedUp);
  update();
}

void WarlordsPanel::update() {
  const auto& war = proxy<LegionWarProxy>();
  int state = war.onGetWorloardsStatus().state;
  int64_t secondsLeft = war.getNextStateTime();
  bool countsDown = secondsLeft > 0 && (state == LegionMeleeInfo::SIGN_UP || state == LegionMeleeInfo::WAITING);
  find("info/time")->setVisible(countsDown);
  find("info/failedTxt")->setY(countsDown ? 70 : 104);  // leaves room for the countdown to the next war
  if (!countsDown) return;
  // 距报名结束 / 距开战
  setText("info/time/caption", TextWords::get(state == LegionMeleeInfo::SIGN_UP ? 330002 : 330003));
  setText("info/time/txt", TimeUtils::getStandardFormatTimeString(secondsLeft));
}

void WarlordsPanel::onRank() { GameUi::current().openModule(Modules::WarlordsRankModule); }

// ---- signing up

WarlordsSignPanel::WarlordsSignPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("sign");
  frame().setHelpHandle(handler(this, &WarlordsSignPanel::onHelp));
  onTap(signBtn_, &WarlordsSignPanel::openTeamForm);
  onGuardedTap(find("down/cancelBtn"), &WarlordsSignPanel::onCancel);
  onTap(find("down/teamBtn"), &WarlordsSignPanel::onTeam);
  onTap(find("info/legionsBtn"), &WarlordsSignPanel::onLegions);
  listen(AppEvent::PROXY_WARLORDSSIGN_OPEN, &WarlordsSignPanel::onGetMylegionsList);
  listen(AppEvent::PROXY_GETFIGHTINFOS, &WarlordsSignPanel::showOwnTeam);
}

void WarlordsSignPanel::onGetMylegionsList() {
  const auto& war = proxy<LegionWarProxy>();
  const LegionWarMembers& members = war.getMyLegionInfosList();
  bool isSigned = war.onGetWorloardsStatus().isSigned();
  bool canCancel = isSigned && war.onGetWorloardsStatus().state == LegionMeleeInfo::SIGN_UP;

  signBtn_.setVisible(!canCancel);
  find("down/cancelBtn")->setVisible(canCancel);
  find("down/teamBtn")->setVisible(canCancel);
  setText("info/stateTxt", TextWords::get(isSigned ? 330017 : 330018));  // 已报名 / 未报名
  setText("info/numTxt", fmt::format("{}/{}", members.memberInfos.size(), members.allMemberNum));
  fillRows(find("list"), members.memberInfos, &WarlordsSignPanel::drawMember);
  update();
}

void WarlordsSignPanel::drawMember(MemberRow& row, const LegionWarMemberInfo& member) {
  row.own.setVisible(member.name == proxy<RoleProxy>().getRoleName());
  row.time.setText(TimeUtils::setTimestampToString5(member.enrollTime));
  row.name.setText(member.name);
  row.level.setText("Lv." + std::to_string(member.level));
  row.power.setText(StringUtils::formatNumberByK(double(member.capacity)));
}

// Whoever has signed off has to wait before he can sign up again.
void WarlordsSignPanel::update() {
  const auto& war = proxy<LegionWarProxy>();
  const LegionMeleeInfo& status = war.onGetWorloardsStatus();
  const bool isSignUpTime = status.state == LegionMeleeInfo::SIGN_UP;
  int64_t waitingTime = isSignUpTime && !status.isSigned() ? war.getEnrollCoolTime() : 0;
  std::string label = TextWords::get(status.isSigned() ? 330017 : 330011);  // 已报名 / 报名
  if (waitingTime > 0) label = TextWords::get(330019, TimeUtils::getStandardFormatTimeString(waitingTime));  // 冷却 {}
  signBtn_.setText(label);
  NodeUtils::setEnable(signBtn_, isSignUpTime && waitingTime == 0);
}

void WarlordsSignPanel::openTeamForm() { module().show<WarlordsTeamPanel>(); }
void WarlordsSignPanel::onCancel() { Question::ask(this, &WarlordsSignPanel::signOffOffer); }

std::optional<Offer> WarlordsSignPanel::signOffOffer() const {
  const LegionMeleeInfo& status = proxy<LegionWarProxy>().onGetWorloardsStatus();
  if (!status.isSigned() || status.state != LegionMeleeInfo::SIGN_UP) return {};
  return Offer{.key = {"off"},
               .content = TextWords::get(330020),  // 取消报名有1分钟冷却时间，确定取消报名吗？
               .onYes = handler([] { proxy<LegionWarProxy>().cancelSignUp(); })};
}

void WarlordsSignPanel::showOwnTeam() { module().show<WarlordsTeamInfoPanel>(); }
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
  if (proxy<LegionWarProxy>().getEnrollCoolTime() > 0) return say(330021);  // 冷却时间内无法再次报名！
  Question::ask(this, &WarlordsTeamPanel::signUpOffer, team);
}

std::optional<Offer> WarlordsTeamPanel::signUpOffer(const TeamSlots& team) {
  const LegionMeleeInfo& status = proxy<LegionWarProxy>().onGetWorloardsStatus();
  if (status.state != LegionMeleeInfo::SIGN_UP || !form_.hasTeam(team)) return {};
  return Offer{.key = {status.isEnroll},           // if the player is signed up meanwhile, the question closes
               .content = TextWords::get(330022),  // 你确定要报名吗？
               .onYes = handler(this, &WarlordsTeamPanel::signUp, team)};
}

void WarlordsTeamPanel::signUp(const TeamSlots& team) {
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
  LegionWarProxy::SignUp signUp = war.getSignUp();
  Team::Sums sums = Team(team).sums();
  if (signUp.fight == 0)  // after a new login it isn't known for how many soldiers the team had room
    signUp = {.count = sums.men, .total = sums.men, .fight = toWhole<int64_t>(sums.fight)};
  board_.showFixed(team);
  const TeamFacts facts{
      .fight = signUp.fight, .men = signUp.count, .maxMen = signUp.total, .firstAttack = sums.firstAttack};
  facts.write(find("facts"));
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

void WarlordsLegionJoinPanel::drawLegion(LegionRow& row, const LegionWarLegionInfo& legion) {
  row.own.setVisible(isOwnLegion(legion.name));
  row.name.setText(legion.name);
  row.level.setText("Lv." + std::to_string(legion.level));
  row.members.setText(std::to_string(legion.memberNum));
  row.power.setText(StringUtils::formatNumberByK(double(legion.capacity)));
}
