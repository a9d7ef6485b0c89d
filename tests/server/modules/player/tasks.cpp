// The player's tasks: counted from what he does, and rewarded. Those of a day have a file of their own.
#include "framework/config_data_manager.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "server/modules/player/daily_tasks.h"
#include "server/modules/player/learning.h"
#include "server/ranking.h"

namespace {

using enum TaskProxy::Command;

using Power = PlayerPowerDefine;

// What a task asks for: `stype` in MainMissionConfig. Any number that isn't here is a Player::Deed, and the task counts
// how often the player has done it.
enum Goal {
  SCIENCE = 20,
  COMMAND = 24,
  SKILL = 25,
  HERO_LEVEL = 28,
  HEROES = 29,
  LINEUP = 38,
  BUILDING = 44,
  LEGION = 47,
  FIELDS = 49,
  FIRST_TIME = 70  // finishcond1 says of what
};
const std::map<int, Player::Deed> kFirstTimes{{1, Player::TALK_TO_WORLD}, {2, Player::CHANGE_HEAD},
                                              {3, Player::WIN_STAGE},     {4, Player::ADD_FRIEND},
                                              {5, Player::ATTACK_CITY},   {6, Player::EXPLOIT_BOX}};

class Tasks {
  World& world_;
  Player& player_;

 public:
  explicit Tasks(World& world) : world_(world), player_(world.player) {
    const Json& all = world.data.tasks;
    for (const Json& line : all.contains(world.playerFile) ? all[world.playerFile] : all["player"]) {
      if (line.is_number()) {
        addWhole(line);
      } else {
        lines_.push_back({line});
      }
    }
    for (Line& line : lines_) begin(line);
    told_ = infos();
  }

  Json list() {
    told_ = infos();
    Json list{{"rs", 0}, {"taskInfos", told_}};
    daily.addTo(list);
    return list;
  }

  // Takes a task's reward. The client replaces its whole list by the one that comes with the answer.
  Json reward(const Json& request) {
    constexpr int notFinished = -1;
    int typeId = request["typeId"];
    if (request["tableType"] == TaskInfo::DAILY) {
      Json answer = daily.reward(typeId);
      return answer.is_null() ? Json{{"rs", notFinished}} : answer;
    }

    for (Line& line : lines_) {
      if (line.tasks.empty() || line.tasks[0] != typeId || !isFinished(line)) continue;

      player_.add(fixedRewards(row(line).cells<int>("fixreward")));
      line.tasks.erase(line.tasks.begin());
      begin(line);
      told_ = infos();
      return {{"rs", 0}, {"tableType", TaskInfo::MAIN}, {"taskInfos", told_}, {"dayliynum", daily.getFinishedToday()}};
    }
    return {{"rs", notFinished}};
  }

  void tell() { world_.pushState(ASK_TASKS, list()); }
  void tellProgress() {
    if (daily.count() || infos() != told_) tell();
  }
  DailyTasks daily{player_};

 private:
  struct Line {
    std::vector<int> tasks;  // in their order: the first one runs
    int64_t before = 0;      // how often its deed had been done when the first one began
  };
  // Adds all tasks of that type in their order. Only the main line asks for one thing at a time.
  void addWhole(int type) {
    std::map<int, std::vector<std::pair<int, int>>> lines;
    for (Row task : ConfigDataManager::filter(ConfigData::MainMissionConfig, {{"type", type}}))
      lines[type == TaskInfo::MAIN_LINE ? 0 : task.num("stype")].emplace_back(task.num("showorder"), task.num("ID"));
    for (auto& [kind, tasks] : lines) {
      std::ranges::sort(tasks);
      Line& line = lines_.emplace_back();
      for (auto [order, id] : tasks) line.tasks.push_back(id);
    }
  }

  static Row row(const Line& line) { return ConfigDataManager::find(ConfigData::MainMissionConfig, line.tasks[0]); }

  // Deeds count from the moment at which their task begins. For some tasks all that the player has ever done counts:
  // feats, stages, gifts, and what the main line asks for once, since the first guide has him do some of it before.
  void begin(Line& line) {
    line.before = 0;
    if (line.tasks.empty() || row(line).num("type") == TaskInfo::FEATS) return;
    if (row(line).num("type") == TaskInfo::MAIN_LINE && row(line).num("finishcond2") == 1) return;
    int kind = row(line).num("stype");
    if (kind != Player::STAGE && kind != Player::TAKE_GIFT) line.before = deeds(row(line));
  }

  int64_t deeds(Row task) const {
    int kind = task.num("stype");
    int what = task.num("finishcond1");
    int64_t times = 0;
    for (const auto& [deed, done] : player_.deeds) {
      bool isStronger = kind == Player::BEAT_BANDITS && deed.second > what;  // than the bandits that were asked for
      if (deed.first == kind && (deed.second == what || isStronger)) times += done;
    }
    return times;
  }

  int64_t count(Row task) const {
    int what = task.num("finishcond1");
    auto levels = [this] {  // the levels of his heroes, by kind; cards of experience are none
      std::map<int, int64_t> all;
      for (const auto& [id, hero] : player_.holdings.all(GamePowerConfig::Hero)) {
        if (int kind = hero["heroId"]; !HeroProxy::isExpCar({.heroId = kind}))
          all[kind] = std::max(all[kind], hero.value("heroLv", int64_t{1}));
      }
      return all;
    };

    switch (task.num("stype")) {
      case SCIENCE:
        return lookUpOrEmpty(player_.sciences, what);
      case COMMAND:
        return player_.attr(Power::POWER_commandLevel);
      case SKILL: {
        int64_t highest = 0;
        for (const Json& skill : player_.part(SKILLS)) highest = std::max<int64_t>(highest, skill["level"]);
        return highest;
      }
      case HERO_LEVEL: {
        int64_t highest = 0;
        for (auto [kind, level] : levels()) highest = std::max(highest, level);
        return highest;
      }
      case HEROES:
        return int64_t(levels().size());
      case LINEUP:
        return std::ranges::count_if(player_.holdings.all(GamePowerConfig::Hero),
                                     [](const auto& hero) { return hero.second.value("heroPosition", 0) > 0; });
      case BUILDING:
        return player_.highestLevel(what);
      case FIELDS:
        return std::ranges::count_if(player_.buildings, [](const CityBuilding& building) {
          return BuildingConfig::isField(building.type) && building.level > 0;
        });
      case LEGION:
        return player_.info.value("legionId", "0") != "0" ? 1 : 0;
      case FIRST_TIME:
        return player_.done(kFirstTimes.at(what));
      default:
        return deeds(task);
    }
  }

  int64_t num(const Line& line) const {
    return std::min<int64_t>(count(row(line)) - line.before, row(line).num("finishcond2"));
  }
  bool isFinished(const Line& line) const { return num(line) >= row(line).num("finishcond2"); }
  Json infos() const {
    Json all = Json::array();
    for (const Line& line : lines_) {
      if (!line.tasks.empty()) {
        all.push_back({{"tableType", TaskInfo::MAIN},
                       {"typeId", line.tasks[0]},
                       {"num", num(line)},
                       {"state", isFinished(line) ? TaskInfo::FINISHED : TaskInfo::RUNNING}});
      }
    }
    return all;
  }

  std::vector<Line> lines_;
  Json told_;  // what the client was told last
};

}  // namespace

void addTaskRules(World& world) {
  auto tasks = std::make_shared<Tasks>(world);
  world.onFirstToday.push_back([tasks] {
    tasks->daily.login();
    tasks->tell();
  });

  world.onDayOver.push_back([&world, tasks] { mailUntaken(world, "每日任务", tasks->daily.getWaiting()); });
  world.onNewDay.push_back([tasks] { tasks->daily.beginDay(); });

  world.atLogin["taskList"] = [tasks] {
    Json list = tasks->list();
    list.erase("rs");
    list["exploitHasget"] = tasks->daily.getExploitBoxes();
    return list;
  };
  world.afterEach.push_back([tasks] { tasks->tellProgress(); });

  world.on(ASK_TASKS, [tasks](const Json&) { return tasks->list(); });
  world.on(TAKE_REWARD, [tasks](const Json& request) { return tasks->reward(request); });
  world.on(CHANGE_DAILY, [tasks](const Json& request) { return tasks->daily.change(request); });
  world.on(TAKE_ACTIVE_BOX, [tasks](const Json&) { return tasks->daily.takeBox(); });
  world.on(TAKE_EXPLOIT_BOX, [tasks](const Json& request) { return tasks->daily.takeExploitBox(request["id"]); });
}
