#include "modules/army/team/team_set_panel.h"

#include "component/screen/basic_module.h"
#include "game/battle_type.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

// The BattleType whose losses the page announces; 0: none.
int lossTypeOf(const TeamOpen& target) {
  switch (target.target) {
    case TeamOpen::Target::WORLD:
      if (target.isPlayerRes) return BattleType::palyerRes;
      return target.subBattleType > 0 ? BattleType::world : BattleType::world_def;  // a resource point, or a city
    case TeamOpen::Target::TOWN:
      return target.legionName.empty() ? BattleType::free_town : BattleType::town;
    case TeamOpen::Target::EMPEROR_CITY:
      return BattleType::emperor_city;
    default:
      return 0;
  }
}

}  // namespace

TeamSetPanel::TeamSetPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_TEAM_SAVED, &TeamSetPanel::onSaved);
}

void TeamSetPanel::prepare(const TeamOpen& target) {
  target_ = target;
  marchTime_ = 0;
  isStale_ = false;

  const auto& teams = proxy<TeamProxy>();
  if (!target.isOnMap()) {
    return form_.show({.team = teams.getTeam(SavedTeam::DEFENCE),
                       .target = TextWords::get(Words::guardCity),
                       .saveText = TextWords::get(Words::save),
                       .onSave = handler(this, &TeamSetPanel::onSave)});
  }

  int lossType = lossTypeOf(target);
  // By the battle's type, TeamProxy::isPve decides whether the team is offered again next time. A team that marches to
  // a city or a resource point always is.
  constexpr int anyMarch = 0;
  int battleType = target.target == TeamOpen::Target::WORLD ? anyMarch : lossType;

  form_.show({.team = teams.getPveTeamInfo(),
              .target = target.otherCityStr,
              .march = target,
              .battleType = battleType,
              .showsLossOf = lossType,
              .subBattleType = lossType == BattleType::world ? target.subBattleType : 0,
              .onFight = handler(this, &TeamSetPanel::onFight)});
}

void TeamSetPanel::onMarchTime(const MarchTime& answer) {
  if (!target_.isOnMap() || answer.target != target_.tile) return;
  marchTime_ = answer.time;
  form_.setSolidertime(marchTime_);
}

// A team that the player is arranging isn't replaced. The form itself takes out the soldiers who have left.
void TeamSetPanel::onSoldiersChanged() {
  if (form_.isArranged()) return;
  isStale_ = true;
  if (isVisible()) prepareAgain();
}

void TeamSetPanel::onShowHandler() {
  if (isStale_) prepareAgain();
}

void TeamSetPanel::prepareAgain() {
  int marchTime = marchTime_;  // prepare() forgets it
  prepare(target_);
  marchTime_ = marchTime;
  form_.setSolidertime(marchTime);
}

// While the player prepares his team, a war may end, or a city move away.
bool TeamSetPanel::hasTargetOrLeave() {
  constexpr int warIsOver = 471039;
  if (!target_.isOnMap() || proxy<MarchProxy>().isStillThere(target_)) return true;
  say(target_.target == TeamOpen::Target::WORLD ? Words::cityMoved : warIsOver);
  module().hideSelf();
  return false;
}

void TeamSetPanel::onFight(const TeamSlots& team) {
  auto& marches = proxy<MarchProxy>();
  if (!hasTargetOrLeave()) return;
  if (marches.isMarchLimitReached()) return say(7073);  // 行军队列已满
  if (!marches.comesInTime(team, target_)) return say(Words::tooFarForBattle);

  const bool evenUnderProtection = target_.force;
  marches.attack(team, target_.tile, evenUnderProtection);
}

void TeamSetPanel::onSave(const TeamSlots& team) {
  proxy<TeamProxy>().saveTeam(SavedTeam::DEFENCE, team, form_.fight());
}

// With the city's defence saved, the player is done here.
void TeamSetPanel::onSaved(SavedTeam team) {
  if (team == SavedTeam::DEFENCE && !target_.isOnMap() && !GameUi::current().hasPlayerMovedOn()) module().hideSelf();
}
