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
#include "platform/scene/button.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

// What an answer says of a refusal: its own result, or the first bad one of its parts. 0: all was granted.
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

// Refusals that are right: the page has told him.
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
    if (ink.r > 2 * ink.g + 30 && ink.r > 2 * ink.b + 30) return true;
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
    const std::string level = account_ == "settler" && random_.chance(70) ? grow() : "";
    enrich();
    enter(chosenWindow());
    server().meddle([this](int command, const Json& answer) {
      judge(command, answer);
      return StandInServer::passOn;
    });
    while (steps > 0) {
      getBack();
      while (isFighting()) pass(second);
      trail_.clear();
      server().forgetSent();
      say(account_ + level);
      openSomething();
      pass(second);
      isOpen_ = true;
      for (size_t presses = 10 + random_.below(20); presses > 0; --presses, --steps) press();
      isOpen_ = false;
    }
  }

 private:
  // Brings him to the level at which a function opens.
  std::string grow() {
    std::vector<int> levels;
    for (Row function : ConfigDataManager::table(ConfigData::NewFunctionOpenConfig))
      levels.push_back(function.num("need"));
    const int level = random_.oneOf(levels);
    const std::string ownLevel =
        fmt::format("{} {}", int(GamePowerConfig::Resource), int(PlayerPowerDefine::POWER_level));
    gmCommand(fmt::format("reduce {} 100", ownLevel));  // to 1
    gmCommand(fmt::format("add {} {}", ownLevel, level - 1));
    gmCommand(fmt::format("bl 1 1 {}", 1 + random_.below(size_t(level))));  // 官邸
    return fmt::format(" of level {}", level);
  }
  void enrich() {
    constexpr int purse[] = {117, 201, 202, 203, 204, 205, 206, 222, 223, 302, 305};
    std::vector<RewardItem> gifts;
    auto add = [&](int kind, Row row, int64_t num) {
      gifts.push_back({kind, row.num("ID"), num});
      plenty_.insert(std::string(row.text("name")) + "不足");
    };
    for (int id : purse)
      add(GamePowerConfig::Resource, ConfigDataManager::find(ConfigData::ResourceConfig, id), 100'000'000);
    for (Row item : ConfigDataManager::table(ConfigData::ItemConfig)) add(GamePowerConfig::Item, item, 999);
    server().give(gifts);
    gmCommand("as 10000");  // of each kind of soldiers
    gmCommand("addallhero 5");
    if (account_ != "settler")  // who mostly hasn't come far enough for these
      for (const char* command : {"addallbaoju 2", "alljunshi 3", "addallod 3"}) gmCommand(command);
  }

  // Goes where a player can go: he stays in the city, or goes to a building, to where a task leads, or to a screen that
  // needs only its name to open.
  void openSomething() {
    const size_t kind = random_.below(100);
    if (kind < 10) return go(toActivity());
    if (kind < 15) return go(toHero());
    if (kind < 20) return go(toTile());
    if (kind < 22) return;
    if (kind < 27) {
      const std::string field = fmt::format("MainSceneModule{}", 1 + random_.below(7));
      say("go to " + field);
      ModuleJumpManager::jump(field, "BuildingUpPanel");
    } else if (kind < 45) {
      go(toTask());
    } else {
      static const std::set<std::string> led{"LordCityRecordModule", "LordCityRankModule", "LegionModule",
                                             "StationModule"};  // other screens open these, and say what they show
      const std::string screen = random_.oneOf(screens());
      if (led.contains(screen)) return;
      say("go to " + screen);
      ModuleJumpManager::jump(screen);
    }
  }
  // Of some widgets that can be pressed, the one that he has pressed least. A button with text goes before a picture.
  Node* choose() {
    static const std::regex idle("(close|share|help|info|tip)Btn|icon[0-9]*");  // these offer nothing
    constexpr int looks = 30;
    Node* chosen = nullptr;
    int least = 0;
    for (int i = 0; i < looks; ++i) {
      Node* found = something();
      if (!found || std::regex_match(found->name(), idle) || found->tint().r != 255) continue;
      if (!Taps::isWired(*found) || Touch::taker(middleOf(*found)) != found) continue;
      auto* button = dynamic_cast<Button*>(found);
      const bool hasText = button && !button->text().empty();
      const int presses = pressed_[nameOf(*found)] + (hasText ? 0 : 1);
      if (!chosen || presses < least) {
        chosen = found;
        least = presses;
      }
    }
    return chosen ? chosen : something();
  }
  void press() {
    endGuide();
    Node* chosen = choose();
    if (!chosen) return;
    const std::string name = nameOf(*chosen);
    ++pressed_[name];
    auto* button = dynamic_cast<Button*>(chosen);
    button_ = button ? name + " " + button->text() : name;
    say("press " + button_);
    UISysMessage::takeShown();
    isRefused_ = false;
    lacks_ = tellsLack(windowOf(*chosen));
    tap(middleOf(*chosen));
    pass(20 + random_.below(30));
    for (const std::string& said : UISysMessage::takeShown()) {
      if (auto refusal = refusals_.extract(said)) {
        report(refusal.mapped().what, refusal.mapped().example);
      } else if (!isRefused_ && plenty_.contains(said)) {
        report(said, button_);
      }
    }
  }

  void judge(int command, const Json& answer) {
    const bool isOutOfDate = noteAnswer(command);
    const int code = refusalIn(answer);
    if (!isOpen_ || code == 0) return;
    std::string request;
    for (const std::string& sent : server().sent())
      if (sent.starts_with(std::to_string(command))) request = sent;
    if (request.empty()) return;  // he has not asked
    isRefused_ = true;
    const std::string key = fmt::format("{}{}", command, code);
    const std::string words(ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", key}}).text("info"));
    if (!words.empty() && !lacks_ && !isOutOfDate && !kRightRefusals.contains(key))
      refusals_.insert_or_assign(words, Wrong{key + " " + words, fmt::format("{} after {}", request, button_)});
  }

  struct Wrong {
    std::string what, example;  // as for report()
  };
  // Wrong refusals, by their words. They count when he reads them: he isn't told what the client asks by itself.
  std::map<std::string, Wrong> refusals_;
  std::set<std::string> plenty_;        // messages that would be wrong: not enough of what he has plenty of
  std::map<std::string, int> pressed_;  // how often, by the button's name
  std::string button_;                  // the one that he has pressed last
  bool isOpen_ = false;                 // he looks at a screen, and presses
  bool lacks_ = false;                  // something red stood there when he pressed
  bool isRefused_ = false;              // by the server, since he pressed the button
};

}  // namespace

std::unique_ptr<RandomPlayer> makeBuyer(unsigned seed) { return std::make_unique<Buyer>(seed); }
