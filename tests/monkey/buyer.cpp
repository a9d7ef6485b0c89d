// A rich player takes whatever he is offered, often with an account that has just reached the level at which a function
// opens. The server must grant what the client offers: otherwise the model, a table and a rule of the server's
// contradict each other. And the client must not say that something is lacking, since he has plenty of everything.
#include <fmt/format.h>
#include <regex>

#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "framework/config_data_manager.h"
#include "game/module_jump_manager.h"
#include "game/player_power_define.h"
#include "monkey/random_player.h"
#include "platform/scene/text.h"

namespace {

// The code of a refusal: the answer's own result, or the first bad one of its parts. 0: all was granted.
int refusalIn(const Json& answer) {
  if (answer.is_object()) {
    for (const char* field : {"rc", "rs"})
      if (int code = answer.value(field, 0); code < 0) return code;
    for (const auto& [name, part] : answer.items())
      if (int code = refusalIn(part)) return code;
  } else if (answer.is_array()) {
    for (const Json& part : answer)
      if (int code = refusalIn(part)) return code;
  }
  return 0;
}

// Refusals that are right, since the page has told the player: the command and the code.
const std::set<std::string> kRightRefusals{
    "20004-5",   // 很遗憾，统率提升失败
    "20012-1",   // 尚未获得，不能佩戴
    "20016-1",   // 今日已经抽取过了
    "220102-3",  // 这个同盟已经满员
    "230022-1",  // 可转次数不足
    "280004-1",  // 该建筑没有在升级, since it ended as he tapped
    "300006-3",  // 进阶未成，祝福值提高
    "330005-1",  // 混战尚未开始，还没有战况
    "370001-4",  // 10级以上的主公才能参加乡试
    "370102-2",  // 本题作答时间已过
    "410003-3",  // 黑市尚未开市
};

// The screen or popup in which a widget stands.
const Node& windowOf(const Node& widget) {
  const Node* window = &widget;
  while (window->parent() && !window->parent()->name().ends_with("Layer")) window = window->parent();
  return *window;
}

// Whether a requirement is written in red: then it isn't met.
bool tellsLack(const Node& node) {
  if (!node.isVisible()) return false;
  if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) {
    const Color ink = text->color();
    const bool isRed = ink.r > 2 * ink.g + 30 && ink.r > 2 * ink.b + 30;
    if (isRed) return true;
  }
  return std::ranges::any_of(node.children(), [](const auto& child) { return tellsLack(*child); });
}

class Buyer final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int steps) override {
    static const std::vector<std::string> accounts{"player", "veteran", "newcomer", "settler", "settler", "settler"};
    account_ = random_.oneOf(accounts);
    server().play(account_);
    std::string description = account_;
    if (account_ == "settler" && random_.chance(70)) {
      const int level = levelOfSomeFunction();
      reachLevel(level);
      description += fmt::format(" of level {}", level);
    }
    giveAll();
    startAndReachCity(windowOfSeed());

    server().meddle([this](int command, const Json& answer) {
      judge(command, answer);
      return StandInServer::passOn;
    });
    while (steps > 0) {
      returnToCity();
      while (isFighting()) passFrames(second);
      trail_.clear();
      server().forgetSent();
      log(description);

      openSomething();
      passFrames(second);
      isBuying_ = true;
      for (size_t presses = 10 + random_.below(20); presses > 0; --presses, --steps) pressSomething();
      isBuying_ = false;
    }
  }

 private:
  // ---- what he has

  int levelOfSomeFunction() {
    std::vector<int> levels;
    for (Row function : ConfigDataManager::table(ConfigData::NewFunctionOpenConfig))
      levels.push_back(function.num("need"));
    return random_.oneOf(levels);
  }

  void reachLevel(int level) {
    const std::string ownLevel =
        fmt::format("{} {}", int(GamePowerConfig::Resource), int(PlayerPowerDefine::POWER_level));
    gmCommand(fmt::format("reduce {} 100", ownLevel));  // to 1
    gmCommand(fmt::format("add {} {}", ownLevel, level - 1));
    gmCommand(fmt::format("bl 1 1 {}", 1 + random_.below(size_t(level))));  // 官邸
  }

  void giveAll() {
    constexpr int purse[] = {117, 201, 202, 203, 204, 205, 206, 222, 223, 302, 305};  // rows of ResourceConfig
    std::vector<RewardItem> gifts;
    auto add = [&](int kind, Row thing, int64_t count) {
      gifts.push_back({kind, thing.num("ID"), count});
      wrongMessages_.insert(std::string(thing.text("name")) + "不足");  // not enough of it
    };
    for (int id : purse)
      add(GamePowerConfig::Resource, ConfigDataManager::find(ConfigData::ResourceConfig, id), 100'000'000);
    for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) add(GamePowerConfig::Item, item, 999);
    server().give(gifts);

    gmCommand("as 10000");  // of each kind of soldiers
    gmCommand("addallhero 5");
    const bool isAdvanced = account_ != "settler";  // who mostly hasn't come far enough for these
    if (isAdvanced) {
      gmCommand("addallbaoju 2");  // treasures
      gmCommand("alljunshi 3");    // advisers
      gmCommand("addallod 3");     // ordnance
    }
  }

  // ---- what he does

  // Goes where a player can go: he stays in the city, or goes to a building, to where a task leads, or to a screen that
  // needs only its name to open.
  void openSomething() {
    const size_t kind = random_.below(100);
    if (kind < 10) return go(toRandomActivity());
    if (kind < 15) return go(toRandomHero());
    if (kind < 20) return go(toRandomTile());
    if (kind < 22) return;

    if (kind < 27) {
      const std::string field = fmt::format("MainSceneModule{}", 1 + random_.below(7));
      log("go to " + field);
      ModuleJumpManager::jump(field, "BuildingUpPanel");
    } else if (kind < 45) {
      go(toRandomTask());
    } else {
      // Other screens open these, and say what they show.
      static const std::set<std::string> dependent{"LordCityRecordModule", "LordCityRankModule", "LegionModule",
                                                   "StationModule"};
      const std::string screen = random_.oneOf(screenNames());
      if (dependent.contains(screen)) return;
      log("go to " + screen);
      ModuleJumpManager::jump(screen);
    }
  }

  void pressSomething() {
    skipGuide();
    Node* chosen = chooseTarget();
    if (!chosen) return;

    ++timesPressed_[pathOf(*chosen)];
    pressed_ = labelOf(*chosen);
    log("press " + pressed_);

    UISysMessage::takeShown();
    isRefused_ = false;
    isLackTold_ = tellsLack(windowOf(*chosen));
    tap(middleOf(*chosen));
    passFrames(20 + random_.below(30));

    for (const std::string& message : UISysMessage::takeShown()) {
      if (auto refusal = wrongRefusals_.extract(message)) {
        report(refusal.mapped().what, refusal.mapped().example);
      } else if (!isRefused_ && wrongMessages_.contains(message)) {
        report(message, pressed_);
      }
    }
  }

  // Of some widgets that can be pressed, the one that was pressed least. A button with text goes before a picture.
  Node* chooseTarget() {
    static const std::regex offersNothing("(close|share|help|info|tip)Btn|icon[0-9]*");
    constexpr int looks = 30;
    Node* chosen = nullptr;
    int least = 0;
    for (int i = 0; i < looks; ++i) {
      Node* found = randomTarget();
      const bool isGrey = found && found->tint().r != 255;
      if (!found || isGrey || std::regex_match(found->name(), offersNothing)) continue;
      if (!Taps::isWired(*found) || !isReachable(*found)) continue;

      const int presses = timesPressed_[pathOf(*found)] + (isTextButton(found) ? 0 : 1);
      if (!chosen || presses < least) {
        chosen = found;
        least = presses;
      }
    }
    return chosen ? chosen : randomTarget();
  }

  // ---- what the server says

  void judge(int command, const Json& answer) {
    const bool isOutdated = mayBeOutdated(command);
    noteAnswer(command);
    const int code = refusalIn(answer);
    if (!isBuying_ || code == 0) return;

    std::string request;
    for (const std::string& sent : server().sent())
      if (commandOf(sent) == command) request = sent;
    if (request.empty()) return;  // the player has not asked

    isRefused_ = true;
    const std::string key = fmt::format("{}{}", command, code);
    const std::string words(ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", key}}).text("info"));
    if (!words.empty() && !isLackTold_ && !isOutdated && !kRightRefusals.contains(key))
      wrongRefusals_.insert_or_assign(words, Fault{key + " " + words, fmt::format("{} after {}", request, pressed_)});
  }

  struct Fault {
    std::string what, example;
  };
  // By their words. They count when the player reads them: he isn't told of the refusal if the client has asked by
  // itself.
  std::map<std::string, Fault> wrongRefusals_;
  std::set<std::string> wrongMessages_;      // that he lacks something
  std::map<std::string, int> timesPressed_;  // by the widget's path
  std::string pressed_;                      // the last widget's label
  bool isBuying_ = false;                    // he looks at a screen, and presses
  bool isLackTold_ = false;                  // something red stood there when he pressed
  bool isRefused_ = false;                   // by the server, since he pressed the last widget
};

}  // namespace

std::unique_ptr<RandomPlayer> makeBuyer(unsigned seed) { return std::make_unique<Buyer>(seed); }
