#include "modules/city/toolbar/queue_panel.h"

#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/game_ui.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/modules/trade.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kMaxGuests = 5;  // as the tab's label says; the server decides how many it lets in

void showProgress(ProgressBar& bar, Text& time, int64_t secondsLeft, int totalSeconds) {
  bar.setProgress(totalSeconds - secondsLeft, totalSeconds);
  time.setText(TimeUtils::getStandardFormatTimeString6(secondsLeft, TimeUtils::SHORT));
}

}  // namespace

QueuePanel::QueuePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::march));
  tabs_.add(find("marchPage"), "");
  tabs_.add(find("attackPage"), "");
  tabs_.add(find("guestPage"), "");
  for (int i = 0; i < tabs_.strip().count(); ++i) exposeToGuide("tabBtn" + std::to_string(i + 1), tabs_.strip().tab(i));
  tabs_.strip().onSelected = handler(this, &QueuePanel::onTabSelected);

  onTap(find("attackPage/defendBtn"), &QueuePanel::openTeams, std::string());
  onTap(find("attackPage/checkBtn"), &QueuePanel::openTeams, std::string("TeamWorkPanel"));

  listen(AppEvent::PROXY_TEAM_BEATTACTION, &QueuePanel::setTabShow);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &QueuePanel::setTabShow);
  listen(AppEvent::PROXY_QUEPANEL_HIDE, &QueuePanel::onHideQueuePanel);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &QueuePanel::setMarch);
}

void QueuePanel::onShowHandler() {
  requestedGuest_.reset();
  setTabShow();
  proxy<MarchProxy>().askForDefender();
}

void QueuePanel::onTabSelected() {
  if (tabs_.strip().selected() == GUESTS && isOpen()) proxy<MarchProxy>().askForDefender();
}

void QueuePanel::setTabShow() {
  setMarch();
  setAttack();
  setHelp();
  announceDefender();
}

void QueuePanel::setLabel(Tab tab, const std::string& title, size_t count, int maximum) {
  tabs_.strip().tab(tab).setText(maximum > 0 ? fmt::format("{}({}/{})", title, count, maximum)
                                             : fmt::format("{}({})", title, count));
}

void QueuePanel::update() {
  eachShown<MarchSlotRow>(marches_, [](MarchSlotRow& row) {
    if (row.marchRow) row.marchRow->refresh();
  });
  eachShown<AttackRow>(attacks_, [](AttackRow& row) { updateArrival(row); });
  eachShown<GuestRow>(guests_, [](GuestRow& row) { updateState(row); });
}

// ---- own teams

QueuePanel::TroopCount QueuePanel::getTroopCount() {
  return {proxy<MarchProxy>().getTroopCount(), VipProxy::getVipNum("troopCount", VipProxy::getMaxVIPLv())};
}

void QueuePanel::setMarch() {
  auto [allowed, maximum] = getTroopCount();
  std::vector<Slot> slots;
  for (const TaskTeamInfo& team : proxy<MarchProxy>().getSelfTaskTeamInfo()) slots.push_back({team});
  setLabel(MARCHES, TextWords::get(Words::march), slots.size(), allowed);

  while (int(slots.size()) < allowed) slots.push_back({});
  if (allowed < maximum && int(slots.size()) == allowed)
    slots.push_back({.vipLevel = proxy<VipProxy>().getNextLevel("troopCount")});

  fillRows(marches_, std::move(slots), &QueuePanel::drawMarch);
}

void QueuePanel::drawMarch(MarchSlotRow& row, const Slot& slot) {
  row.march.setVisible(slot.team.has_value());
  row.free.setVisible(!slot.team);
  row.recharge.setVisible(slot.vipLevel > 0);
  // VIP{}可再派出一支部队 / 空闲队列，可派遣部队出征
  row.hint.setText(slot.vipLevel > 0 ? TextWords::get(4039, slot.vipLevel) : TextWords::get(4035));
  onGuardedTap(row.recharge, &QueuePanel::onRecharge);

  row.marchRow = slot.team ? &row.march.getOrAttach<MarchRow>() : nullptr;
  if (!slot.team) return;
  row.marchRow->draw(*slot.team);
  onTap(row.march, &QueuePanel::onTeam, slot.team->id);
}

void QueuePanel::onTeam(int64_t id) {
  const TaskTeamInfo* team = proxy<MarchProxy>().find(id);
  if (!team) return;
  if (!team->isOwn() && proxy<MarchProxy>().getMarchRemainTime(id) > 0) return say(4031);  // 部队尚未到达
  GameUi::current().openModule(Modules::CheckTeamModule, *team);
}

void QueuePanel::openTeams(const std::string& panel) { GameUi::current().openModule({Modules::TeamModule, {panel}}); }
void QueuePanel::onRecharge() { ModuleJumpManager::jump(Modules::RechargeModule); }

// ---- attacks

void QueuePanel::setAttack() {
  auto all = proxy<MarchProxy>().getAttactionData();
  setLabel(ATTACKS, TextWords::get(4034), all.size());  // 来袭
  fillRows(attacks_, std::move(all), &QueuePanel::drawAttack);
}

void QueuePanel::drawAttack(AttackRow& row, const BeAttackInfo& attack) {
  row.info = attack;
  UIHeadImg::on(row.head).updateData({.icon = attack.iconId, .playerId = attack.playerId});
  row.name.setText(fmt::format("{}  Lv.{}", attack.name, attack.level));
  std::string point(ConfigDataManager::find(ConfigData::ResourcePointConfig, attack.id).text("name"));
  std::string target = attack.id > 0 ? TextWords::get(7024) + point : TextWords::get(7023);  // 目标： / 目标：主城
  row.target.setText(fmt::format("{} ({},{})", target, attack.x, attack.y));
  updateArrival(row);
}

void QueuePanel::updateArrival(AttackRow& row) {
  showProgress(row.bar, row.time, proxy<MarchProxy>().getAttackRemainTime(row.info.key), row.info.totalTime);
}

// ---- guests

void QueuePanel::setHelp() {
  auto all = proxy<MarchProxy>().getBeStationInfo();
  setLabel(GUESTS, TextWords::get(4036), all.size(), kMaxGuests);  // 援军
  fillRows(guests_, std::move(all), &QueuePanel::drawGuest);
}

void QueuePanel::drawGuest(GuestRow& row, const TaskTeamInfo& team) {
  row.team = team;
  UIHeadImg::on(row.head).updateData({.icon = team.icon, .playerId = team.playerId});
  row.name.setText(fmt::format("{}  Lv.{}", team.name, team.level));
  row.fight.setText(TextWords::get(Words::powerOf, StringUtils::formatNumberByK3(double(team.capacity))));
  row.defend.setText(TextWords::get(team.state == TaskTeamInfo::DEFENDS_CITY ? 4024 : 121));  // 取消驻防 / 驻防
  updateState(row);

  onTap(row.root, &QueuePanel::onTeam, team.id);
  onGuardedTap(row.defend, &QueuePanel::onDefend, team.id);
  onGuardedTap(row.home, &QueuePanel::onSendHome, team.id);
}

void QueuePanel::updateState(GuestRow& row) {
  int64_t secondsLeft = proxy<MarchProxy>().getMarchRemainTime(row.team.id);
  bool isHere = secondsLeft <= 0;
  int state = row.team.state == TaskTeamInfo::DEFENDS_CITY ? 4023 : 4030;  // 奉命驻防 / 待命中
  if (!isHere) state = 4033;                                               // 行军中
  row.state.setText(TextWords::get(state));

  row.progress.setVisible(!isHere);
  row.defend.setVisible(isHere);
  row.home.setVisible(isHere);
  if (!isHere) showProgress(row.bar, row.time, secondsLeft, row.team.totalTime);
}

void QueuePanel::onDefend(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id)) requestedGuest_ = *team;
  proxy<MarchProxy>().defendCity(id);
}

// Says that a guest team defends the city now, or no longer, once the server has confirmed it.
void QueuePanel::announceDefender() {
  const TaskTeamInfo* team = requestedGuest_ ? proxy<MarchProxy>().find(requestedGuest_->id) : nullptr;
  if (!team || team->state == requestedGuest_->state) return;
  say(team->state == TaskTeamInfo::DEFENDS_CITY ? 4029 : 4028);  // 已设为驻防部队 / 已取消驻防
  requestedGuest_.reset();
}

void QueuePanel::onSendHome(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id)) MarchRow::callHome(*team);
}
