#include "game/guide_manager.h"

#include <fmt/core.h>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/answering.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/guide.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "game/way_home.h"
#include "platform/core/digest.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

constexpr int kLastAlwaysOn = 101;     // the last guide that runs even without isTriggerGuide
constexpr int kSkipped = 999;          // the log has this in place of a step when a guide was skipped
constexpr double kShortestPause = 30;  // ms between two steps
constexpr std::string_view kBattle = "battle";
// Where an interrupted guide goes on: "104-12", or "104-12-<possessions>" while the request of step 12 has no answer.
constexpr std::string_view kSnapshotKey = "guideSnapshot";
constexpr std::string_view kCreatingKey = "creatingRole";

struct State {
  int guide = 0, step = 0;
  bool isEntered = false;    // the step is shown; else it is still to come
  bool opensScreen = false;  // the first step opens its screen, since the player may be anywhere
  // Counts up with each step, so that one that was replaced before its delay was over doesn't begin.
  int entry = 0;
  int nextGuide = 0;  // waits for the end of this one
  // possessions() when the step pressed something, and when the step before it did. Empty if it hasn't.
  std::string possessionsBeforePress = {}, possessionsBeforeLastPress = {};
  bool isLastAwaiting = false;  // the last step's request has no answer yet
  Handler<void()> onEnd = {};
};
UntilRestart<State> state;

std::vector<ProductionInfo> barracksOrders() {
  constexpr int first = 2;  // its place in the city
  auto building = proxy<BuildingProxy>().getBuildingInfo({BuildingTypeConfig::BARRACK, first});
  return building ? building->productionInfos : std::vector<ProductionInfo>();
}

// A digest of what the player has and has ordered. It changes when the server does what a step asks for.
std::string possessions() {
  std::string all;
  auto add = [&all](int64_t kind, int num) { all += fmt::format("{} {} ", kind, num); };

  for (auto [item, num] : proxy<ItemProxy>().getCounts()) add(item, num);
  for (auto [soldier, num] : proxy<SoldierProxy>().getTotalSoldierList()) add(soldier, num);
  for (auto [skill, level] : proxy<SkillProxy>().getSkillListData()) add(skill, level);
  for (const auto& [id, hero] : proxy<HeroProxy>().getAllHeroData()) add(id, hero.heroPosition);
  for (const ProductionInfo& order : barracksOrders()) add(order.typeid_, order.num);

  return std::to_string(calcXXHash(all, 0));
}

bool isAnyAnswerAwaited() { return std::ranges::any_of(BasicProxy::all(), &BasicProxy::isAwaiting); }
bool speedsUp(const Row& step) { return step.text("widget") == "quickBtn1"; }
// Whether the order that the step would speed up is over, or was refused.
bool isOrderGone(const Row& step) { return speedsUp(step) && barracksOrders().empty(); }

Row stepOf(int guide, int step) {
  return ConfigDataManager::find(ConfigData::GuideActionConfig, {{"guideId", guide}, {"step", step}});
}

bool isAllowed(int guide) { return guide <= kLastAlwaysOn || GameConfig::run().isTriggerGuide; }
std::string seenKey(int guide) { return fmt::format("guide{}", guide); }
void logStep(int guide, int step) { proxy<SystemProxy>().gameEventLog(guide * 1000 + step); }  // 104012: step 12 of 104

void openOverlay() { GameUi::current().openAtOnce(Modules::GuideModule); }

// The step at which the guide first leads to a screen.
Row firstPlace() {
  Row step = stepOf(state->guide, state->step);
  while (step && step.text("module").empty()) step = stepOf(state->guide, step.num("step") + 1);
  return step;
}

void openFirstPlace() {
  if (!state->opensScreen) return;
  state->opensScreen = false;
  GuideManager::openScreen(firstPlace());
}

// The screen to which the first step leads comes after the fight or the rewards that a new login shows, not behind them.
void showStep(int entry) {
  if (entry != state->entry || state->guide == 0) return;
  if (state->opensScreen && GuideManager::isHeldUp())
    return TimerManager::addOnce(kShortestPause, handler([entry] { showStep(entry); }));

  state->isEntered = true;
  logStep(state->guide, state->step);
  logger::info("引导{}：第{}步", state->guide, state->step);
  openFirstPlace();
  openOverlay();
}

void endGuide() {
  int guide = std::exchange(state->guide, 0);
  ++state->entry;
  GameUi::current().closeModule(Modules::GuideModule);
  LocalDBManager::setValueForKey(kSnapshotKey, "");
  if (guide == GuideManager::EndGuideId) proxy<RoleProxy>().askNewGift();

  int next = std::exchange(state->nextGuide, 0);
  std::exchange(state->onEnd, {})();  // taken out first, since it may start another guide
  if (next != 0) TimerManager::addOnce(kShortestPause, handler([next] { GuideManager::triggerNext(next); }));
}

// `step` is "12" or "12-<possessions>", as kSnapshotKey says.
void storeSnapshot(const std::string& step) {
  LocalDBManager::setValueForKey(kSnapshotKey, fmt::format("{}-{}", state->guide, step));
}

// A step whose request has no answer yet isn't done: the link or the client may end before the answer comes.
void enterStep(int step, double wait) {
  const int lastStep = std::exchange(state->step, step);
  const std::string possessionsThen = std::exchange(state->possessionsBeforePress, {});
  state->possessionsBeforeLastPress = possessionsThen;
  state->isEntered = false;
  if (!stepOf(state->guide, step)) return endGuide();

  const bool hasPressed = !possessionsThen.empty();
  state->isLastAwaiting = hasPressed && isAnyAnswerAwaited();
  storeSnapshot(state->isLastAwaiting ? fmt::format("{}-{}", lastStep, possessionsThen) : std::to_string(step));
  ++state->entry;
  TimerManager::addOnce(std::max(kShortestPause, wait), handler([entry = state->entry] { showStep(entry); }));
}

void startGuide(int guide, int step) {
  state->guide = guide;
  LocalDBManager::setValueForKey(seenKey(guide), "true");
  // `delay` is the pause after a step. The one at which a guide begins waits for that long itself, too.
  enterStep(step, stepOf(guide, step).num("delay", 0));
  if (state->guide != 0) openOverlay();  // from now on it takes every touch
}

// The step at which the client was left. A step whose request had no answer is repeated, unless the player's
// possessions have changed since: then it was granted. If it was for a fight, resume() finds out whether that was won.
Row interruptedAt() {
  auto stored = StringUtils::splitString(LocalDBManager::getValueForKey(kSnapshotKey).value_or(""), "-");
  if (stored.size() < 2) return {};

  int guide = std::atoi(stored[0].c_str());
  int step = std::atoi(stored[1].c_str());
  if (stored.size() == 2) return stepOf(guide, step);

  Row next = stepOf(guide, step + 1);
  const bool isGranted = stored[2] != possessions();
  const bool isForFight = next.text("kind") == kBattle;
  return isGranted || isForFight ? next : stepOf(guide, step);
}

// Whether the campaign's fight that the step waits for was won when the link broke, with all stars up to its stage.
bool isWon(const Row& step) {
  const int stage = step.num("arg");
  if (step.text("kind") != kBattle || stage == 0) return false;

  auto chapter = lookUp(proxy<DungeonProxy>().getDungeonListInfo().dungeoInfos, DungeonProxy::FIRST_CHAPTER,
                        &DungeonChapterInfo::id);
  return chapter && chapter->star >= stage * DungeonDetailInfo::STARS;
}

// Only the first guides say at which step they go on after an interruption: the others are short, and a tap starts them
// anew.
bool leadsBack(const Row& step) { return step && step.num("returnStep") > 0; }

bool resume(bool isReconnected) {
  Row step = interruptedAt();
  if (isWon(step)) step = stepOf(step.num("guideId"), step.num("step") + 1);  // another fight would cost energy
  if (!leadsBack(step) || !isAllowed(step.num("guideId"))) return false;
  const bool isFirstGuideOver = !proxy<RoleProxy>().hasNewGift();
  if (step.num("guideId") == GuideManager::EndGuideId && isFirstGuideOver) return false;

  int guide = step.num("guideId");
  int firstStep = step.num(isReconnected ? "reconnectStep" : "returnStep");
  if (isOrderGone(step)) firstStep = step.num("step") + 1;  // the interrupted one is done
  state->opensScreen = true;
  startGuide(guide, firstStep);

  if (state->guide != 0 && !GuideManager::isHeldUp()) {
    openFirstPlace();  // at once: during the step's delay the player would see the city
    openOverlay();     // anew, since the place of its button depends on the screen
  }
  return true;
}

}  // namespace

void GuideManager::finalize() { *state = {}; }
int GuideManager::getCurGuideId() { return state->guide; }

bool GuideManager::isHeldUp() {
  const GameUi& ui = GameUi::current();
  return ui.isModuleShow(Modules::DramaModule) || ui.isModuleShow(Modules::BattleModule) || ui.isAnyBoxOpen() ||
         !EffectQueueManager::isComplete() || !hasLink();
}

bool GuideManager::hasLink() { return GameConfig::run().isConnected && !proxy<RoleProxy>().getReConnectState(); }

Row GuideManager::getStep() { return state->isEntered && state->guide ? stepOf(state->guide, state->step) : Row(); }

bool GuideManager::isGranted(const Row& step) {
  const auto& levels = step.cells<BuildingLevelCell>("raises");
  if (levels.empty()) return isOrderGone(step) && !isRefused();
  return std::ranges::all_of(levels, [](const BuildingLevelCell& wanted) {
    return proxy<BuildingProxy>().getBuildingMaxLvByType(wanted.type).level >= wanted.level;
  });
}

bool GuideManager::isStillTraining() { return speedsUp(getPreviousStep()) && !barracksOrders().empty() && isRefused(); }
Row GuideManager::getPreviousStep() { return stepOf(state->guide, state->step - 1); }
Row GuideManager::getNextStep() { return stepOf(state->guide, state->step + 1); }

bool GuideManager::trigger(int guideId, IfSeen ifSeen, const Handler<void()>& onEnd) {
  if (isStartGuide() || !stepOf(guideId, 1)) return false;
  if (!isAllowed(guideId)) return false;
  if (ifSeen == IfSeen::SKIP && LocalDBManager::getValueForKey(seenKey(guideId))) return false;

  state->onEnd = onEnd;
  state->opensScreen = guideId != EndGuideId;  // the first one begins on the map, which beginStory has opened
  startGuide(guideId, 1);
  return true;
}

void GuideManager::triggerNext(int guideId) {
  if (isStartGuide()) {
    state->nextGuide = guideId;
  } else {
    trigger(guideId, IfSeen::REPEAT);
  }
}

void GuideManager::beginPress() { state->possessionsBeforePress = possessions(); }

bool GuideManager::noteAnswer() {
  if (isAnyAnswerAwaited()) return false;
  if (state->isLastAwaiting) storeSnapshot(std::to_string(state->step));
  state->isLastAwaiting = false;
  return true;
}

bool GuideManager::isRefused() { return state->possessionsBeforeLastPress == possessions(); }

void GuideManager::nextAction() {
  if (Row done = getStep()) enterStep(state->step + 1, done.num("delay"));
}

void GuideManager::goTo(int step) {
  if (isStartGuide()) enterStep(step, kShortestPause);
}

void GuideManager::skipGuide() {
  int guide = getCurGuideId();
  if (guide == 0) return;
  endGuide();
  logStep(guide, kSkipped);
}

// A gift that wasn't taken yet would be lost if no guide led to it.
void GuideManager::askNewPlayerGift() {
  if (!proxy<RoleProxy>().hasNewGift()) return;
  TimerManager::addOnce(kShortestPause, handler([] {
                          if (!isStartGuide()) proxy<RoleProxy>().askNewGift();
                        }));
}

// A role without a name is still being made.
void GuideManager::onEnterScene() {
  auto& role = proxy<RoleProxy>();
  bool isReconnected = role.getReConnectState();
  role.setReConnectState(false);

  if (isStartGuide()) {
    Row step = interruptedAt();
    if (!leadsBack(step)) {  // steps of later guides find back to their targets by themselves
      if (step && step.num("step") != state->step) goTo(step.num("step"));
      return;
    }
    state->guide = 0;
    GameUi::current().closeModule(Modules::GuideModule);
  }

  if (!role.getRoleName().empty() && !beginStory() && !resume(isReconnected)) askNewPlayerGift();
}

void GuideManager::awaitRole() { LocalDBManager::setValueForKey(kCreatingKey, "true"); }

bool GuideManager::beginStory() {
  auto& role = proxy<RoleProxy>();
  if (role.getRoleName().empty() || !LocalDBManager::getValueForKey(kCreatingKey)) return false;
  LocalDBManager::setValueForKey(kCreatingKey, "");
  const bool wasPlayedElsewhere = !role.hasNewGift();  // the first guide is over
  if (wasPlayedElsewhere) return false;

  MRTLog::finishCreate();
  proxy<RedPointProxy>().setGiftCodeNew(true);
  SDKManager::sendExtendDataRoleCreate(role.getRoleAttrValue(PlayerPowerDefine::POWER_gold));

  showAnyway([] {
    GameUi& ui = GameUi::current();
    if (!ui.isModuleShow(Modules::MapModule))  // the player sees the map when the story is over
      ui.openAtOnce(Modules::MapModule);
    ui.openModule(Modules::DramaModule);
    trigger(EndGuideId);
  });
  return true;
}

void GuideManager::openScreen(const Row& step) {
  if (!step || step.text("module").empty()) return;
  std::string module(step.text("module"));
  std::string panel(step.text("panel"));
  GameUi& ui = GameUi::current();

  if (module == Modules::DungeonModule.name) {
    // A sortie may cover the campaign's map, so it opens anew. The screen that it had replaced stays away.
    ui.closeModule({.moduleName = module, .unlink = true});
    constexpr int newestChapter = 0;
    proxy<DungeonProxy>().onExterInstanceSender(newestChapter);
  } else if (panel == "BuildingUpPanel") {
    ModuleJumpManager::jump(module + "1_1", panel);  // the residence
  } else if (module == Modules::ToolbarModule.name || module == Modules::RoleInfoModule.name) {
    // The bars lie over the city and the map. The player stays where he is if the step's button leads there.
    const bool isThere = ui.isModuleShow(step.text("next"));
    if (isThere) {
      clearTheWay();
    } else {
      goHome();
    }
  } else {
    if (module == Modules::BarrackModule.name) module += "9_2";  // the first barracks
    ModuleJumpManager::jump(module, panel);
  }
}
