#include "modules/world/rebels/rebels_info_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/time_utils.h"
#include "game/module_jump_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kGrades[] = {RebelsProxy::REBELS_TYPE_1, RebelsProxy::REBELS_TYPE_2, RebelsProxy::REBELS_TYPE_3};

std::string absenceText(const RebelArmyInfo& army) {
  if (army.state == RebelArmyInfo::DEAD) return TextWords::get(401005);        // 已被剿灭：
  if (army.state == RebelArmyInfo::NOT_CREATE) return TextWords::get(401006);  // 尚未出现
  return TextWords::get(401004);                                               // 叛军已退去: the raid is over
}

}  // namespace

RebelsInfoPanel::RebelsInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int grade : kGrades) grades_.add(std::string(RebelsProxy::kindOf(grade).text("monsterName")));
  grades_.onSelected = handler(this, &RebelsInfoPanel::onGrade);
  grades_.select(0);
  onTap(find("info/btnTip"), &RebelsInfoPanel::onTip);

  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &RebelsInfoPanel::refresh);  // the raid has begun, or is over
  listen(AppEvent::PROXY_REBELS_ACTIVITY_INFO, &RebelsInfoPanel::updateUI);
  listen(AppEvent::PROXY_BUILDING_MOVE, &RebelsInfoPanel::showArmies);  // the ways to the armies have changed
}

void RebelsInfoPanel::refresh() {
  updateUI();
  proxy<RebelsProxy>().askRaid();
}

void RebelsInfoPanel::updateUI() {
  const auto& rebels = proxy<RebelsProxy>();
  bool isRaidOn = rebels.isInActivity();
  bool isKnown = !isRaidOn || rebels.getRebelsList(grade_);  // the armies of all grades come together

  setText("info/stateTxt", TextWords::get(isRaidOn ? 401007 : 401008));  // 叛军正在进犯 / 暂无叛军进犯
  RichLine leftByGrade;
  for (int grade : kGrades) {
    int toKill = isRaidOn ? rebels.getAllKillNumByType(grade) : 0;
    int total = RebelsProxy::kindOf(grade).num("monsterNum");
    const char* gap = leftByGrade.empty() ? "" : "   ";
    leftByGrade.push_back({fmt::format("{}{}", gap, RebelsProxy::kindOf(grade).text("monsterName"))});
    leftByGrade.push_back({" " + std::to_string(toKill), ColorUtils::commonColor::BiaoTi});
    leftByGrade.push_back({"/" + std::to_string(total)});
  }
  RichLabel::on(find("info/leftTxt")).setString({leftByGrade});

  // How many armies the player has killed in this raid, and how many he may kill.
  setText("info/killTxt", isRaidOn ? fmt::format("{}/{}", rebels.getAlreadyKill(), rebels.getMaxKill()) : "0/0");
  for (const char* count : {"info/leftTxt", "info/killTxt"}) find(count)->setVisible(isKnown);

  showTimes();
  showArmies();
}

void RebelsInfoPanel::update() {
  if (proxy<RebelsProxy>().isInActivity()) showTimes();
}

void RebelsInfoPanel::showTimes() {
  const auto& rebels = proxy<RebelsProxy>();
  bool isRaidOn = rebels.isInActivity();
  auto [grade, seconds] = rebels.getNextRebelsTypeAndAppearRemainTime();
  int64_t raidSeconds = isRaidOn ? rebels.getActivityRemainTime() : 0;

  std::string timeLeft;
  if (raidSeconds > 0)
    timeLeft = TextWords::get(401009, TimeUtils::getStandardFormatTimeString6(raidSeconds));  // 剩余 {}
  setText("info/timeTxt", timeLeft);

  std::string next;
  if (isRaidOn && seconds > 0) {
    next = TextWords::get(401015, RebelsProxy::kindOf(grade).text("monsterName"),
                          TimeUtils::getStandardFormatTimeString6(seconds));  // {}将于{}后出现
  }
  setText("info/nextTxt", next);
}

// ---- the armies

void RebelsInfoPanel::onGrade() {
  grade_ = kGrades[grades_.selected()];
  showArmies();
}

void RebelsInfoPanel::showArmies() {
  const auto& role = proxy<RoleProxy>();
  const auto* known = proxy<RebelsProxy>().getRebelsList(grade_);
  if (!known) return svRebels_.showWaiting();

  std::vector<Army> armies;
  for (const RebelArmyInfo& info : *known) {
    const int marchTime = role.calcNeedTime(MarchingType::Rebels, role.getWorldTilePos(), {info.x, info.y});
    armies.push_back({info, marchTime});
  }
  std::ranges::stable_sort(armies, {}, [](const Army& army) { return std::pair(army.info.state, army.marchTime); });
  fillRows(svRebels_, std::move(armies), &RebelsInfoPanel::drawArmy);
}

void RebelsInfoPanel::drawArmy(ArmyRow& row, const Army& army) {
  const RebelArmyInfo& info = army.info;
  Row kind = RebelsProxy::kindOf(info.type);
  TextureManager::updateImageView(row.icon, fmt::format("images/rebels/{}.png", kind.num("monsterIcon")));
  const std::string level = info.level < 0 ? "??" : std::to_string(info.level);
  row.name.setText(fmt::format("Lv.{}  {}", level, kind.text("monsterName")));
  bool isPlaced = info.x >= 0 && info.y >= 0;
  row.place.setText(isPlaced ? fmt::format("( {} , {} )", info.x, info.y) : "( ??? , ??? )");

  bool isRaidOn = proxy<RebelsProxy>().isInActivity();
  bool isAlive = info.state == RebelArmyInfo::ALIVE;
  row.alive.setVisible(isAlive && isRaidOn);
  row.dead.setVisible(!row.alive.isVisible());

  row.health.setPercent(float(info.nowHp));
  row.healthTxt.setText(std::to_string(info.nowHp) + "%");
  row.time.setText(TimeUtils::getStandardFormatTimeString6(army.marchTime));
  row.fight.setVisible(isPlaced);
  onGuardedTap(row.fight, &RebelsInfoPanel::onFight, WorldTile{info.x, info.y});

  row.state.setText(absenceText(info));
  row.killer.setText(info.state == RebelArmyInfo::DEAD ? info.killerName : "");
}

// Leads to the army on the map, where the march begins.
void RebelsInfoPanel::onFight(WorldTile tile) { ModuleJumpManager::showTile(tile); }

// 叛军来袭时，喽啰、头目和将领会陆续出现在地图上 and the other rules
void RebelsInfoPanel::onTip() { UITip::showTexts(401400, 401408, Words::notice); }
