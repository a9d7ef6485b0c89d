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

constexpr int kMostGuests = 5;  // as the tab's label says; the server decides how many it lets in

void showTime(ProgressBar& bar, Text& time, int64_t left, int whole) {
  bar.setProgress(whole - left, whole);
  time.setText(TimeUtils::getStandardFormatTimeString6(left, TimeUtils::SHORT));
}

}  // namespace

QueuePanel::QueuePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::march));
  tabs_.add(find("marchPage"), "");
  tabs_.add(find("attackPage"), "");
  tabs_.add(find("guestPage"), "");
  for (int i = 0; i < tabs_.strip().count(); ++i) exposeToGuide("tabBtn" + std::to_string(i + 1), tabs_.strip().tab(i));
  tabs_.changed = handler(this, &QueuePanel::onTab);

  onHarmlessTap(find("attackPage/defendBtn"), &QueuePanel::toTeams, std::string());
  onHarmlessTap(find("attackPage/checkBtn"), &QueuePanel::toTeams, std::string("TeamWorkPanel"));

  listen(AppEvent::PROXY_TEAM_BEATTACTION, &QueuePanel::setTabShow);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &QueuePanel::setTabShow);
  listen(AppEvent::PROXY_QUEPANEL_HIDE, &QueuePanel::onHideQueuePanel);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &QueuePanel::setMarch);
}

void QueuePanel::onShowHandler() {
  asked_.reset();
  setTabShow();
  proxy<MarchProxy>().askForDefender();
}

void QueuePanel::onTab(int tab) {
  if (tab == GUESTS && isOpen()) proxy<MarchProxy>().askForDefender();
}

void QueuePanel::setTabShow() {
  setMarch();
  setAttack();
  setHelp();
  tellDefender();
}

void QueuePanel::setLabel(Tab tab, const std::string& title, size_t count, int most) {
  tabs_.strip().tab(tab).setText(most > 0 ? fmt::format("{}({}/{})", title, count, most)
                                          : fmt::format("{}({})", title, count));
}

void QueuePanel::update() {
  eachShown<Team>(marches_, [](Team& row) {
    if (row.shown) row.shown->refresh();
  });
  eachShown<Attack>(attacks_, [](Attack& row) { refresh(row); });
  eachShown<Guest>(guests_, [](Guest& row) { refresh(row); });
}

// ---- own teams

QueuePanel::TroopCount QueuePanel::getTroopCount() {
  return {proxy<MarchProxy>().getTroopCount(), VipProxy::getVipNum("troopCount", VipProxy::getMaxVIPLv())};
}

void QueuePanel::setMarch() {
  auto [allowed, most] = getTroopCount();
  std::vector<Slot> slots;
  for (const TaskTeamInfo& team : proxy<MarchProxy>().getSelfTaskTeamInfo()) slots.push_back({team});
  setLabel(MARCHES, TextWords::get(Words::march), slots.size(), allowed);

  while (int(slots.size()) < allowed) slots.push_back({});
  if (allowed < most && int(slots.size()) == allowed)
    slots.push_back({{}, proxy<VipProxy>().getNextLevel("troopCount")});

  fillRows(marches_, std::move(slots), &QueuePanel::drawMarch);
}

void QueuePanel::drawMarch(Team& row, const Slot& slot) {
  row.march.setVisible(slot.team.has_value());
  row.free.setVisible(!slot.team);
  row.recharge.setVisible(slot.vipLevel > 0);
  // VIP{}可再派出一支部队 / 空闲队列，可派遣部队出征
  row.why.setText(slot.vipLevel > 0 ? TextWords::get(4039, slot.vipLevel) : TextWords::get(4035));
  onTap(row.recharge, &QueuePanel::onRecharge);

  row.shown = slot.team ? &row.march.getOrAttach<MarchRow>() : nullptr;
  if (!slot.team) return;
  row.shown->draw(*slot.team);
  onHarmlessTap(row.march, &QueuePanel::onLook, slot.team->id);
}

void QueuePanel::onLook(int64_t id) {
  const TaskTeamInfo* team = proxy<MarchProxy>().find(id);
  if (!team) return;
  if (!team->isOwn() && proxy<MarchProxy>().getMarchRemainTime(id) > 0) return say(4031);  // 部队尚未到达
  GameUi::current().openModule(Modules::CheckTeamModule, *team);
}

void QueuePanel::toTeams(const std::string& panel) { GameUi::current().openModule({Modules::TeamModule, {panel}}); }
void QueuePanel::onRecharge() { ModuleJumpManager::jump(Modules::RechargeModule); }

// ---- attacks

void QueuePanel::setAttack() {
  auto all = proxy<MarchProxy>().getAttactionData();
  setLabel(ATTACKS, TextWords::get(4034), all.size());  // 来袭
  fillRows(attacks_, std::move(all), &QueuePanel::drawAttack);
}

void QueuePanel::drawAttack(Attack& row, const BeAttackInfo& attack) {
  row.info = attack;
  UIHeadImg::on(row.head).updateData({.icon = attack.iconId, .playerId = attack.playerId});
  row.name.setText(fmt::format("{}  Lv.{}", attack.name, attack.level));
  std::string point(ConfigDataManager::find(ConfigData::ResourcePointConfig, attack.id).text("name"));
  // 目标： / 目标：主城
  row.target.setText(fmt::format("{} ({},{})", attack.id > 0 ? TextWords::get(7024) + point : TextWords::get(7023),
                                 attack.x, attack.y));
  refresh(row);
}

void QueuePanel::refresh(Attack& row) {
  showTime(row.bar, row.time, proxy<MarchProxy>().getAttackRemainTime(row.info.key), row.info.totalTime);
}

// ---- guests

void QueuePanel::setHelp() {
  auto all = proxy<MarchProxy>().getBeStationInfo();
  setLabel(GUESTS, TextWords::get(4036), all.size(), kMostGuests);  // 援军
  fillRows(guests_, std::move(all), &QueuePanel::drawGuest);
}

void QueuePanel::drawGuest(Guest& row, const TaskTeamInfo& team) {
  row.team = team;
  UIHeadImg::on(row.head).updateData({.icon = team.icon, .playerId = team.playerId});
  row.name.setText(fmt::format("{}  Lv.{}", team.name, team.level));
  row.fight.setText(TextWords::get(Words::powerOf, StringUtils::formatNumberByK3(double(team.capacity))));
  row.defend.setText(TextWords::get(team.state == TaskTeamInfo::DEFENDS_CITY ? 4024 : 121));  // 取消驻防 / 驻防
  refresh(row);

  onHarmlessTap(row.root, &QueuePanel::onLook, team.id);
  onTap(row.defend, &QueuePanel::onDefend, team.id);
  onTap(row.home, &QueuePanel::onHome, team.id);
}

void QueuePanel::refresh(Guest& row) {
  int64_t left = proxy<MarchProxy>().getMarchRemainTime(row.team.id);
  bool isHere = left <= 0;
  int state = row.team.state == TaskTeamInfo::DEFENDS_CITY ? 4023 : 4030;  // 奉命驻防 / 待命中
  if (!isHere) state = 4033;                                               // 行军中
  row.state.setText(TextWords::get(state));

  row.progress.setVisible(!isHere);
  row.defend.setVisible(isHere);
  row.home.setVisible(isHere);
  if (!isHere) showTime(row.bar, row.time, left, row.team.totalTime);
}

void QueuePanel::onDefend(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id)) asked_ = *team;
  proxy<MarchProxy>().defendCity(id);
}

// The player is told once the server has done what he asked of the guests.
void QueuePanel::tellDefender() {
  const TaskTeamInfo* team = asked_ ? proxy<MarchProxy>().find(asked_->id) : nullptr;
  if (!team || team->state == asked_->state) return;
  say(team->state == TaskTeamInfo::DEFENDS_CITY ? 4029 : 4028);  // 已设为驻防部队 / 已取消驻防
  asked_.reset();
}

void QueuePanel::onHome(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id)) MarchRow::callHome(*team);
}
