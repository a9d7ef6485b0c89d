// A player who doesn't wait for an answer: he taps something that asks the server, and half a second later something
// else. The same situation is played in several ways, each in a process of its own, to compare the outcomes.
//
// - The first answer comes late, or never. A late one may tell him something, but must not open or close anything, nor
//   change what he has chosen or written.
// - He presses while the page changes: by an answer, by time, by a new day, or because he loses something. A finger that
//   is held during the change, or comes down just after it, must order what he could have ordered before, or nothing.
// - He taps twice: the second tap must do nothing.
// - What has been there long enough to be seen must react to a tap, even right after a tap beside it.
#include <fmt/format.h>

#include <regex>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/local_server.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/player/item_proxy.h"
#include "monkey/random_player.h"
#include "monkey/run_in_fork.h"
#include "monkey/seen.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "play/payments.h"
#include "server/message_json.h"

namespace {

enum class Link { SLOW, LOSES_FIRST_ANSWER };
enum class Change { ANSWER, TIME, DAY, LOSS };

// Records the requests that the player's own taps send at once. Those that only read something don't count, nor does
// what follows from an answer.
class OrderRecorder final : public LocalServer {
 public:
  OrderRecorder() { setCurrent(this); }
  ~OrderRecorder() override { setCurrent(nullptr); }
  Json take() { return std::exchange(orders_, Json::array()); }

 private:
  void launch(const Message&, const Message&) override {}
  void onSendNetMsg(const NetMessage& sent) override {
    const Cause& cause = Cause::now();
    const bool followsFromAnswer = cause.lastAsked.has_value();
    if (!cause.isPlayer || followsFromAnswer || !hasOrdered(sent.cmdId)) return;
    const std::string type = Schemas::typeName(sent.cmdId, Way::C2S);
    orders_.push_back(fmt::format("{} {}", sent.cmdId, toJson(type, sent.data).dump()));
  }
  std::vector<NetMessage> onRespNetMsg(const NetMessage& message) override { return {message}; }
  void onTrigger30000() override {}

  Json orders_ = Json::array();
};

// What a tap is meant for. Another process knows it by its place and path.
struct Target {
  Vec2 at;
  std::string path;

  explicit Target(const Node& widget) : at(middleOf(widget)), path(RandomPlayer::pathOf(widget)) {}
  explicit Target(const Json& json) : at{json[0], json[1]}, path(json[2]) {}
  Json asJson() const { return Json::array({at.x, at.y, path}); }

  // Null if a finger there would touch something else by now, or do nothing.
  Node* find() const {
    Node* taker = Touch::taker(at);
    if (!taker || RandomPlayer::pathOf(*taker) != path) return nullptr;
    const bool isHeard = Taps::isWired(*taker) ? !Taps::isLocked(*taker)
                                               : dynamic_cast<CheckBox*>(taker) || dynamic_cast<EditBox*>(taker);
    return isHeard ? taker : nullptr;
  }
};

class Hasty final : public RandomPlayer {
 public:
  using RandomPlayer::RandomPlayer;

  void play(int steps) override {
    static const std::vector<std::string> accounts{"player", "veteran", "veteran", "settler", "newcomer", "beginner"};
    account_ = random_.oneOf(accounts);
    prepareForks();
    server().play(account_);
    if (random_.chance(50)) giveRiches();
    constexpr size_t timetable = 840;  // s, in which each of its activities opens once
    Clock::step(double(random_.below(timetable)));
    startAndReachCity(windowOfSeed());
    if (random_.chance(30))  // he pays gold without being asked
      LocalDBManager::setValueForKey(std::string(GameConfig::PAYTWOCONFIRM), "0", LocalDBManager::GLOBAL);

    stepsLeft_ = steps;
    while (stepsLeft_ > 0) {
      returnToCity();
      trail_.clear();
      log(account_);
      go(toRandomPlace());
      passTime(4);
      for (size_t taps = random_.below(4); taps > 0; --taps) {
        tapSomething();
        passTime(3);
      }

      --stepsLeft_;
      const bool isNamedAnew = Client::panel("CreateRolePanel");  // a newcomer gets a name, and then his story begins
      if (Client::isAt(GameStates::Scene) && !isNamedAnew) tryWhatIsHere();
    }
    std::cout << "pressed " << pressed_ << std::endl;
  }

 private:
  static constexpr double thought = 0.6;  // s, between two taps
  static constexpr float thumb = 50;      // units; taps no further apart than this are at the same place

  struct Deed {
    std::vector<Target> taps;  // the second is the yes to a question
    Json orders;
  };

  void passTime(double seconds) {
    const double end = Clock::seconds() + seconds;
    while (Clock::seconds() < end) passFrames(1);
  }

  void tapSomething() {
    Node* chosen = randomTarget();
    if (!chosen || chosen->name() == "closeBtn") return;
    log("tap " + pathOf(*chosen));
    tap(middleOf(*chosen));
  }

  void tryWhatIsHere() {
    isUndisturbed_ = true;  // from here on the moment at which an answer comes matters
    const std::vector<Deed> deeds = findDeeds();
    int tries = 0;

    for (size_t i = 0; i < 2 * deeds.size(); ++i) {
      const Deed& lead = random_.oneOf(deeds);
      const Deed& deed = random_.oneOf(deeds);
      checkPressAtChange(lead.taps, deed, Change::ANSWER);
      checkPressAtChange({}, deed, random_.oneOf(std::vector{Change::TIME, Change::DAY, Change::LOSS}));
      tries += 2;
    }

    for (size_t i = 0; i < std::min<size_t>(2, deeds.size()); ++i) {
      const Target& first = random_.oneOf(deeds).taps[0];
      Node* next = randomTarget();
      if (!next) continue;
      const bool isNewPair = triedPairs_.insert(first.path + " " + pathOf(*next)).second;
      if (!isNewPair) continue;
      checkLateAnswer(first, Target(*next));
      ++tries;
    }

    isUndisturbed_ = false;
    stepsLeft_ -= std::max(1, tries);
  }

  // Some of what the player can do here.
  std::vector<Deed> findDeeds() {
    constexpr int mostTries = 3;  // of each button: the city's are always there
    std::vector<Deed> deeds;
    std::set<std::pair<float, float>> places;
    for (int looks = 0; looks < 20; ++looks) {
      Node* chosen = randomTargetPreferringButtons(70);
      if (!chosen || !Taps::isWired(*chosen)) continue;
      const Target target(*chosen);
      const bool isNewPlace = places.insert({target.at.x, target.at.y}).second;
      if (!isNewPlace) continue;
      int& tries = timesTried_[target.path];
      ++tries;
      if (tries > mostTries) continue;
      if (const std::optional<Deed> deed = checkTapsAndFindDeed(target)) deeds.push_back(*deed);
    }
    return deeds;
  }

  // ---- a late answer changes nothing

  void checkLateAnswer(const Target& first, const Target& next) {
    const size_t randomTaps = random_.chance(50) ? 0 : 1 + random_.below(2);
    const Json slow = runInFork([&] { return playTaps({first, next}, randomTaps, Link::SLOW); });
    if (slow.empty()) return;
    if (slow.contains("fault")) return report(slow["fault"], first.path + ", " + next.path);

    std::vector<Target> taps;
    for (const Json& tap : slow["taps"]) taps.emplace_back(tap);
    const std::string trail = trail_;
    for (const Target& tap : taps) {
      const bool isFirst = &tap == &taps.front();
      log(fmt::format("{} {} {:.0f} {:.0f}", isFirst ? "tap" : "at once", tap.path, tap.at.x, tap.at.y));
    }
    const Json lost = runInFork([&] { return playTaps(taps, 0, Link::LOSES_FIRST_ANSWER); });
    if (!lost.empty()) {
      const std::vector<Difference> differences = differencesBetween(lost, slow);
      if (!differences.empty()) report(differences[0].what + " by a late answer", differences[0].example);
    }
    trail_ = trail;
  }

  // In a process of its own: plays the taps, then some random ones, and returns what differencesBetween() compares.
  // Nothing if that can't be compared, as one of `taps` found no widget or had no effect, or the link was lost.
  Json playTaps(const std::vector<Target>& taps, size_t randomTaps, Link link) {
    server().forgetSent();
    server().takeGained();
    server().beLate(3);
    std::set<int> lostCommands;
    if (link == Link::LOSES_FIRST_ANSWER) {
      server().meddle([&lostCommands](int command, Json&) {
        lostCommands.insert(command);
        return StandInServer::lose;
      });
    }

    const Json openAtFirst = whatIsOpen();
    Json done = Json::array();
    Json left = Json::object();  // what was open at first, and has been closed since, if only for a while
    std::string firstPanel;      // in which the first tap was
    auto playTap = [&](const Target& target, const Node& widget) {
      if (done.empty()) firstPanel = panelOf(widget);
      const bool isWritten = dynamic_cast<const EditBox*>(&widget);  // asked now: the tap may remove the widget
      tap(target.at);
      if (isWritten) Keyboard::type("8");
      passTime(thought);
      server().meddle({});  // the later answers come

      done.push_back(target.asJson());
      const Json open = whatIsOpen();
      for (const auto& [name, state] : openAtFirst.items())
        if (!open.contains(name)) left[name] = true;
    };

    for (const Target& target : taps) {
      const Node* widget = target.find();
      if (!widget) return {};
      const Json before = outcomes();
      const bool mustAct = link == Link::SLOW && !done.empty();
      playTap(target, *widget);
      if (mustAct && before == outcomes()) return {};
    }
    for (; randomTaps > 0; --randomTaps) {
      const Node* chosen = randomTarget();
      if (!chosen) break;
      const Target target(*chosen);
      if (const Node* widget = target.find()) playTap(target, *widget);
    }
    passTime(7);  // an army that he has sent has met the enemy by then

    // The answer to a second request of the same kind would be taken for the lost one.
    auto isAskedAgain = [requests = sentRequests()](int command) {
      return std::ranges::count(requests, command, commandOf) > 1;
    };
    if (!GameConfig::run().isConnected || std::ranges::any_of(lostCommands, isAskedAgain)) return {};
    return {{"open", whatIsOpen()},
            {"firstPanel", firstPanel},
            {"left", left},
            {"taps", done},
            {"hasWon", !server().takeGained().empty()}};
  }

  struct Difference {
    std::string what, example;
  };
  // What a late answer has changed: compares what playTaps() returns without the first answer and with a late one.
  static std::vector<Difference> differencesBetween(const Json& without, const Json& late) {
    std::vector<Difference> all;
    const Json& openWithout = without["open"];
    const Json& openLate = late["open"];
    // A late answer may still show the player what he has won, and lead him to the fight, the legion or the general
    // that he has asked for.
    const bool isLedOn =
        std::ranges::any_of(std::array{"BattlePanel", "HeroGetPanel", "LegionSceneHallPanel", "UIRetPacket"},
                            [&](auto panel) { return openLate.contains(panel) && !openWithout.contains(panel); });
    for (const auto& [name, state] : openLate.items()) {
      if (!openWithout.contains(name)) {
        if (isPanel(state) && !late["hasWon"] && !isLedOn) all.push_back({name + " opened", ""});
      } else if (openWithout[name] != state) {
        all.push_back({name + " changed",
                       fmt::format("{} became {}", openWithout[name].get<std::string>(), state.get<std::string>())});
      }
    }

    // The answer may close the panel of the first tap, unless the player has left it and opened it again since. And that
    // tap may have sent home the team whose screen is open: then this closes.
    for (const auto& [name, state] : openWithout.items()) {
      const bool mayClose = late["firstPanel"] == name && !late["left"].contains(name);
      if (!openLate.contains(name) && isPanel(state) && !mayClose && !isLedOn && name != "CheckTeamPanel")
        all.push_back({name + " closed", ""});
    }
    return all;
  }

  // ---- each tap is heard, and counts once

  // What the player orders with a tap there, if anything.
  std::optional<Deed> checkTapsAndFindDeed(const Target& target) {
    Deed deed{{target}, Json::array()};
    const Json once = runInFork([&] { return tapOnce(target); });
    if (once.is_null()) return {};
    if (once.contains("fault")) report(once["fault"], "tap " + target.path);
    const std::string unheard = once.value("unheard", "");
    if (unheard == "yes") reportPresses({}, deed, "asks and doesn't hear", "a yes to a question that has been read");
    if (unheard == "tap" && isDeaf(target))
      reportPresses({}, deed, "doesn't hear", "a single tap on what has lain there");
    if (!once.contains("orders")) return {};

    ++pressed_;
    if (once.contains("yes")) deed.taps.emplace_back(once["yes"]);
    deed.orders = once["orders"];
    const Json later = runInFork([&] { return tapTwiceAndTakeLaterOrders(target.at); });
    if (!later.empty()) reportPresses({}, deed, "tapped twice", "the second tap orders " + later.dump());

    if (deed.orders.empty()) return {};
    return deed;
  }

  // In a process of its own: what the player orders, and the yes to the question that his tap has brought, if any. Or
  // which of the two taps was "unheard". Null: there is nothing to tap by now.
  Json tapOnce(const Target& target) {
    if (!target.find()) return nullptr;
    const int questionsBefore = Client::messageBoxes();
    const Json orders = pressAndTakeOrders(target.at);
    if (refusal_) return {{"unheard", "tap"}};

    passTime(thought);
    const bool isAsked = Client::messageBoxes() > questionsBefore;
    Node* question = isAsked ? Client::popup("UIMessageBox") : nullptr;
    if (!question) return {{"orders", orders}};

    Node& button = question->find("okBtn");
    const Target yes(button);
    passTime(thought);  // the question may only just have appeared
    const Json agreed = pressAndTakeOrders(yes.at);
    const bool isElsewhere = (yes.at - target.at).length() > thumb;
    if (refusal_ && isElsewhere) return {{"unheard", "yes"}};
    return {{"orders", agreed}, {"yes", yes.asJson()}};
  }

  // Whether a widget ignores a single tap, although the player has looked at it for more than a second.
  bool isDeaf(const Target& target) {
    constexpr double look = 1.2;  // s
    return runInFork([&]() -> Json {
      passTime(look);
      if (!target.find()) return false;
      pressAndTakeOrders(target.at);
      return refusal_.has_value();
    });
  }

  // What the second of two quick taps orders. An answer to a question that the first has opened counts, too.
  Json tapTwiceAndTakeLaterOrders(Vec2 at) {
    constexpr double delay = 0.08, pause = 0.15;  // s
    server().beLate(delay);
    const int questionsBefore = Client::messageBoxes();
    tap(at);
    passTime(pause);

    const int questions = Client::messageBoxes();
    Json orders = pressAndTakeOrders(at);
    const bool hasAnswered = questions > questionsBefore && Client::messageBoxes() < questions;
    if (hasAnswered) orders.push_back("answers a question");
    return orders;
  }

  // Holds the finger down while `hold` passes time, or as long as a tap takes.
  Json pressAndTakeOrders(Vec2 at, const std::function<void()>& hold = {}) {
    orders_.take();
    listenForRefusal();
    fingerDown(at);
    if (hold) {
      hold();
    } else {
      passFrames(tapLength);
    }
    fingerUp(at);
    passTime(0.3);
    return orders_.take();
  }

  // ---- what is pressed is what is done

  // After the taps of `lead`, the player does the deed while the page changes: with a finger that is held during the
  // change, and with one that comes down just after it.
  void checkPressAtChange(const std::vector<Target>& lead, const Deed& deed, Change change) {
    const size_t luck = random_.below(1000);
    const Json ordersByPress = runInFork([&] { return ordersAtChange(lead, deed, change, luck); });
    ++pressed_;
    if (ordersByPress == "unheard")
      return reportPresses(lead, deed, "doesn't hear after another tap", "it has lain there all the time");

    for (const auto& [press, orders] : ordersByPress.items()) {
      if (orders.empty() || orders == deed.orders || isForAll(deed.orders, orders)) continue;
      const Json allowed = runInFork([&] { return ordersBeforeChange(lead, deed); });
      if (std::ranges::find(allowed, orders) != allowed.end()) continue;
      static const std::map<Change, const char*> names{{Change::ANSWER, "an answer"},
                                                       {Change::TIME, "time has passed"},
                                                       {Change::DAY, "a new day"},
                                                       {Change::LOSS, "a loss"}};
      reportPresses(lead, deed, fmt::format("{} {}", press, names.at(change)),
                    fmt::format("orders {} and not {} or {}", orders.dump(), deed.orders.dump(), allowed.dump()));
    }
  }

  // A player who helps or blesses everybody, takes all gifts or reads all mails also means those that have just come.
  static bool isForAll(const Json& before, const Json& after) {
    static const std::regex severalIds(R"re("(ids|playerIds|mailIds)":\["\d+",)re");
    const std::string orderBefore = before[0];
    const std::string orderAfter = after[0];
    return commandOf(orderBefore) == commandOf(orderAfter) &&
           (std::regex_search(orderBefore, severalIds) || std::regex_search(orderAfter, severalIds));
  }

  void reportPresses(const std::vector<Target>& lead, const Deed& deed, const std::string& fault,
                     const std::string& example) {
    const std::string trail = trail_;
    for (const Target& tap : lead) log(fmt::format("tap {} {:.0f} {:.0f}", tap.path, tap.at.x, tap.at.y));
    for (const Target& tap : deed.taps) log(fmt::format("press {} {:.0f} {:.0f}", tap.path, tap.at.x, tap.at.y));
    report(fmt::format("{} {}", deed.taps[0].path, fault), example);
    trail_ = trail;
  }

  // In a process of its own: what the player orders, by how he presses. "unheard" if the finger did nothing. `luck` is a
  // random number that decides how much time passes.
  Json ordersAtChange(const std::vector<Target>& lead, const Deed& deed, Change change, size_t luck) {
    const double delay = thought * double(lead.size() + deed.taps.size());
    const double changesAt = Clock::seconds() + delay;
    server().beLate(delay);
    if (change == Change::DAY) server().beginDay();
    if (change == Change::LOSS) loseItems();
    knowsPrices_ = change != Change::DAY && change != Change::LOSS;  // of these the client hears late
    tapWhatLeadsTo(lead, deed);
    if (!deed.taps.back().find()) return Json::object();

    auto passChange = [&](double secondsAfter) {
      constexpr size_t longest = 60;  // s; after two signs of life without an answer the link is cut for all processes
      passTime(changesAt - Clock::seconds());
      if (change == Change::TIME) Clock::step(double(luck % longest));
      passTime(secondsAfter);
    };
    const Vec2 at = deed.taps.back().at;
    const int64_t price = goldAt(at);
    const Json held = runInFork([&]() -> Json {
      Json orders = pressAndTakeOrders(at, [&] { passChange(0.15); });
      const bool hasLainThere = deed.taps.size() == 1 && !lead.empty() && (at - lead.back().at).length() > thumb;
      return hasLainThere && refusal_ == Touch::Refusal::NotSeen ? "unheard" : orders;
    });
    if (held == "unheard") return held;

    passChange(0.1 + double(luck % 10) * 0.02);
    const bool hasBecomeFree = price > 0 && goldAt(at) == 0;
    if (hasBecomeFree) return Json::object();  // he gets today's free draw in place of a paid one

    // A widget that came with the answer may react if a press there is harmless.
    const Node* brought = change == Change::ANSWER ? Touch::taker(at) : nullptr;
    const bool isHarmless = brought && brought->touchArea()->isHarmless;
    return {{"held until", held}, {"tapped just after", isHarmless ? Json::array() : pressAndTakeOrders(at)}};
  }

  // In a process of its own: what the player could have ordered before the change, which also holds when the server
  // refuses everything, and after a lost link.
  Json ordersBeforeChange(const std::vector<Target>& lead, const Deed& deed) {
    const Vec2 at = deed.taps.back().at;
    Json all = runInFork([&]() -> Json {
      server().refuse(hasOrdered);
      tapWhatLeadsTo(lead, deed);
      if (!deed.taps.back().find()) return Json::array();
      const Json tapped = runInFork([&] { return pressAndTakeOrders(at); });
      const Json held = pressAndTakeOrders(at, [&] { passTime(thought); });
      return Json::array({tapped, held});
    });

    server().beLate(10);
    tapWhatLeadsTo(lead, deed);
    GameProxys::onReconnect();  // but without the snapshot that follows
    knowsPrices_ = false;
    all.push_back(pressAndTakeOrders(at));
    return all;
  }

  void tapWhatLeadsTo(const std::vector<Target>& lead, const Deed& deed) {
    std::vector<Target> taps = lead;
    taps.insert(taps.end(), deed.taps.begin(), deed.taps.end() - 1);
    for (const Target& target : taps) {
      tap(target.at);
      passTime(thought);
    }
  }

  void loseItems() {
    std::vector<RewardItem> lost;
    for (const auto& [item, row] : proxy<ItemProxy>().getAllItemList())
      if (random_.chance(50)) lost.push_back({GamePowerConfig::Item, item.typeid_, -item.num});
    server().give(lost);
  }

  static int64_t goldAt(Vec2 at) {  // what a press there costs
    const Node* taker = Touch::taker(at);
    return taker ? taker->touchArea()->subject.gold : 0;
  }

  // ---- what the screen shows

  Json outcomes() {
    return {{"seen", Seen::nowWithoutSeconds().asJson()}, {"open", whatIsOpen()}, {"sent", sentRequests()}};
  }

  std::vector<std::string> sentRequests() {  // without signs of life
    std::vector<std::string> requests = server().sent();
    std::erase_if(requests,
                  [](const std::string& request) { return commandOf(request) == BuildingProxy::ASK_FOR_RESOURCES; });
    return requests;
  }

  // What lies open, what is ticked there, and what is written. A panel itself has an empty text.
  static Json whatIsOpen() {
    Json all = Json::object();
    for (BasicPanel* panel : Client::panels()) {
      const std::string name(panel->getName());
      all[name] = "";
      addChoices(panel->getPanelRoot(), name, all);
    }
    if (constexpr auto question = "UIMessageBox"; Client::popup(question)) all[question] = "";
    return all;
  }
  static bool isPanel(const Json& state) { return state == ""; }

  static void addChoices(const Node& node, const std::string& path, Json& all) {
    if (!node.isVisible()) return;
    if (auto* box = dynamic_cast<const CheckBox*>(&node)) all[path] = box->isSelected() ? "ticked" : "not ticked";
    if (auto* box = dynamic_cast<const EditBox*>(&node)) all[path] = "\"" + box->text() + "\"";
    for (auto& child : node.children()) {
      const std::string name = child->name().empty() ? std::to_string(child->index()) : child->name();
      addChoices(*child, fmt::format("{}/{}", path, name), all);
    }
  }

  static std::string panelOf(const Node& widget) {
    for (BasicPanel* panel : Client::panels())
      if (widget.isWithin(panel->getPanelRoot())) return std::string(panel->getName());
    return {};
  }

  OrderRecorder orders_;
  int stepsLeft_ = 0;
  int pressed_ = 0;                        // how often deeds were tried
  std::set<std::string> triedPairs_;       // paths of two targets
  std::map<std::string, int> timesTried_;  // by the target's path
};

}  // namespace

std::unique_ptr<RandomPlayer> makeHasty(unsigned seed) { return std::make_unique<Hasty>(seed); }
