#include "app/states/scene_loader.h"

#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/event_config.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/local_db_manager.h"
#include "game/modules/city.h"
#include "game/modules/events.h"
#include "game/modules/social.h"
#include "game/player_power_define.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/skeleton_data.h"

namespace {

// The pauses after each piece of work, in ms. Meanwhile the bar moves.
constexpr int kFirstPause = 160, kModulePause = 400, kActivitiesPause = 10, kPiecePause = 30, kLastPause = 300;
// How full the bar is when each kind of work begins, in percent.
constexpr float kBeforeModules = 30, kBeforeFigures = 80, kBeforeSounds = 90, kFull = 100;

// One kind of work takes the bar from `begin` to `end` percent. This is where the bar stands when `doneCount` of its
// `count` pieces are done.
float percentBetween(float begin, float end, size_t doneCount, size_t count) {
  return begin + (end - begin) * float(doneCount) / float(count);
}

constexpr std::string_view kModules[] = {Modules::RoleInfoModule.name, Modules::ToolbarModule.name,
                                         Modules::MainSceneModule.name, Modules::ChatModule.name};
constexpr const char* kBlows[] = {"bu01_hit",    "gong01_atk",  "gong01_hit", "qi01_atk",
                                  "qiang01_atk", "qiang01_hit", "xuli_blue"};
constexpr const char* kSounds[] = {"battlle_daoatk",   "battlle_daohit",   "battlle_gongatk", "battlle_gonghit",
                                   "battlle_qiangatk", "battlle_qianghit", "battlle_qiatk",   "battlle_qihit"};

void setProgress(const LoaderProgress& progress) {
  MsgCenter::sendNotification(AppEvent::LOADER_UPDATE_PROGRESS, progress);
}

// The folders of the figures that the player's first battles show. During the first guide these are the battles of the
// introduction. Later they depend on the player's level and on his soldiers.
std::vector<std::string> foldersToLoad() {
  std::vector<std::string> folders;
  auto addModel = [&](int model) { folders.push_back("model/" + std::to_string(model)); };
  if (GameUi::current().isStartGuide()) {
    for (Row row : ConfigDataManager::table(ConfigData::PreLoadConfig)) addModel(row.num("modelID"));
    for (const char* blow : kBlows) folders.push_back(std::string("effect/skeleton/") + blow);
    return folders;
  }

  int64_t level = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level);
  auto rows = ConfigDataManager::table(ConfigData::LevelLoadConfig).filter([&](Row row) {
    return row.num("levelmin") <= level && level <= row.num("levelmax");
  });
  if (!rows.empty()) addModel(rows[0].num("modelID"));

  for (auto [typeId, count] : proxy<SoldierProxy>().getTotalSoldierList())
    if (count > 0) addModel(typeId);  // a kind of soldiers and its model have the same number
  return folders;
}

}  // namespace

SceneLoader::SceneLoader(const Handler<void()>& onDone) : onDone_(onDone) {
  setProgress({.percent = kBeforeModules, .delay = 1});  // the bar takes a second to get there
  TimerManager::addOnce(kFirstPause, handler(this, &SceneLoader::openModule, 0));
}

void SceneLoader::openModule(size_t index) {
  if (index == std::size(kModules)) return loadFigures();
  std::string_view name = kModules[index];
  GameUi::current().openAtOnce(std::string(name));
  if (auto event = EventConfig::getPreLoadModuleId(name)) unloggedSteps_.push_back(*event);
  logSteps();

  const float percent = percentBetween(kBeforeModules, kBeforeFigures, index + 1, std::size(kModules));
  setProgress({.percent = percent, .delay = kModulePause / 1000.f});
  TimerManager::addOnce(kModulePause, handler(this, &SceneLoader::openModule, index + 1));
}

void SceneLoader::logSteps() {
  if (!GameConfig::run().isInitRoleInfo) return;
  // "firstLogin" is set when a player first enters the game world, so a new player lacks it.
  const std::vector<int> events = std::exchange(unloggedSteps_, {});
  for (int event : events)
    if (!LocalDBManager::getValueForKey("firstLogin")) proxy<SystemProxy>().gameEventLog(event);
}

// The chat and the activities were opened only to be built, so that they open quickly later on. They are closed again.
void SceneLoader::loadFigures() {
  GameUi::current().closeModule(Modules::ChatModule);
  GameUi::current().openAtOnce(Modules::GameActivityModule);
  TimerManager::addOnce(kActivitiesPause, handler(this, &SceneLoader::closeActivities));

  setProgress({.percent = kBeforeFigures, .noAction = true});
  figureFolders_ = foldersToLoad();
  loadFigure(0);
}

void SceneLoader::closeActivities() { GameUi::current().closeModule(Modules::GameActivityModule); }

void SceneLoader::loadFigure(size_t index) {
  if (index == figureFolders_.size()) return loadSound(0);
  loadedFigures_.push_back(SkeletonData::load(figureFolders_[index]));
  setProgress({.percent = percentBetween(kBeforeFigures, kBeforeSounds, index + 1, figureFolders_.size())});
  TimerManager::addOnce(kPiecePause, handler(this, &SceneLoader::loadFigure, index + 1));
}

void SceneLoader::loadSound(size_t index) {
  if (!runsOnPhone() || index == std::size(kSounds)) return finish();
  AudioManager::preloadEffect(kSounds[index]);
  setProgress({.percent = percentBetween(kBeforeSounds, kFull, index + 1, std::size(kSounds))});
  TimerManager::addOnce(kPiecePause, handler(this, &SceneLoader::loadSound, index + 1));
}

void SceneLoader::finish() {
  setProgress({.percent = kFull});
  TimerManager::addOnce(kLastPause, onDone_);
}
