// A player who doesn't wait for an answer: he taps something that asks the server, and half a second later something else.
// The same situation is played in several ways, each in a process of its own, to compare the outcomes.
//
// He taps on a slow link, and on one that loses the first answer, so that he only sees what he has gone on to. An answer
// that comes late may tell him something, but must not open or close anything, nor change what he has chosen or written.
//
// He presses while the page changes: by the answer, by time, by a new day, or because he loses something. A finger that
// is held until then, or comes down just after that, must only order what he could have ordered before the change, or
// nothing. And the second of two quick taps must do nothing.
//
// What has been there long enough to be seen must react to a tap, even right after a tap beside it.
#include <fmt/format.h>

#include <regex>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/local_server.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/player/item_proxy.h"
#include "monkey/aside.h"
#include "monkey/random_player.h"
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

enum class Link { SLOW, LOSES };
enum class Change { ANSWER, TIME, DAY, LOSS };

// Records the requests that the player's own taps send at once. Those that only read something don't count.
class Orders final : public LocalServer {
 public:
  Orders() { setCurrent(this); }
  ~Orders() override { setCurrent(nullptr); }
  Json take() { return std::exchange(heard_, Json::array()); }

 private:
  void launch(const Message&, const Message&) override {}
  void onSendNetMsg(const NetMessage& sent) override {
    const Cause& cause = Cause::now();
    if (!cause.isPlayer || cause.lastAsked || !hasOrdered(sent.cmdId)) return;  // nor what follows from an answer
    const std::string type = Schemas::typeName(sent.cmdId, ::Way::C2S);
    heard_.push_back(fmt::format("{} {}", sent.cmdId, toJson(type, sent.data).dump()));
  }
  std::vector<NetMessage> onRespNetMsg(const NetMessage& message) override { return {message}; }
  void onTrigger30000() override {}

  Json heard_ = Json::array();
};

struct Target {
  Vec2 at;
  std::string name;

  explicit Target(const Node& widget) : at(RandomPlayer::middleOf(widget)), name(RandomPlayer::nameOf(widget)) {}
  explicit Target(const Json& told) : at{told[0], told[1]}, name(told[2]) {}
  Json told() const { return Json::array({at.x, at.y, name}); }
  Node* find() const {  // null if a finger there would touch something else by now, or do nothing
    Node* taker = Touch::taker(at);
    if (!taker || RandomPlayer::nameOf(*taker) != name) return nullptr;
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
    prepareAside();
    server().play(account_);
    if (random_.chance(50)) equip();
    constexpr size_t round = 840;  // s, in which each activity of the timetable opens once
    Clock::step(double(random_.below(round)));
    enter(chosenWindow());
    if (random_.chance(30))  // he pays gold without being asked
      LocalDBManager::setValueForKey(std::string(GameConfig::PAYTWOCONFIRM), "0", LocalDBManager::GLOBAL);
    while (steps > 0) {
      getBack();
      trail_.clear();
      say(account_);
      go(toAny());
      wait(4);
      for (size_t taps = random_.below(4); taps > 0; --taps, wait(3)) {
        if (Node* chosen = something(); chosen && chosen->name() != "closeBtn") {
          say("tap " + nameOf(*chosen));
          tap(middleOf(*chosen));
        }
      }
      --steps;
      const bool isNamedAnew = Client::panel("CreateRolePanel");  // a newcomer gets a name, and then his story begins
      if (Client::isAt(GameStates::Scene) && !isNamedAnew) steps -= goOn();
    }
    std::cout << "pressed " << pressed_ << std::endl;
  }

 private:
  void wait(double seconds) {
    for (double end = Clock::seconds() + seconds; Clock::seconds() < end;) pass(1);
  }

  // Tries some of what can be tapped now. Returns how much.
  int goOn() {
    constexpr int mostLooks = 3;  // times for each button: the city's are always there
    isSpared_ = true;             // from here on the moment at which he is answered matters
    std::vector<Deed> deeds;
    std::set<std::pair<float, float>> seen;
    for (int looks = 0; looks < 20; ++looks) {
      Node* chosen = action();
      if (!chosen || !seen.insert({middleOf(*chosen).x, middleOf(*chosen).y}).second) continue;
      if (++looks_[nameOf(*chosen)] > mostLooks) continue;
      if (auto deed = tryTaps(Target(*chosen))) deeds.push_back(*deed);
    }
    int tries = 0;
    for (size_t i = 0; i < 2 * deeds.size(); ++i) {
      const Deed& first = random_.oneOf(deeds);
      const Deed& second = random_.oneOf(deeds);
      pressAtChange(first.taps, second, Change::ANSWER);
      pressAtChange({}, second, random_.oneOf(std::vector{Change::TIME, Change::DAY, Change::LOSS}));
      tries += 2;
    }
    for (size_t i = 0; i < std::min<size_t>(2, deeds.size()); ++i) {
      const Target& first = random_.oneOf(deeds).taps[0];
      Node* next = something();
      if (next && tried_.insert(first.name + " " + nameOf(*next)).second) {
        tryPair(first, Target(*next));
        ++tries;
      }
    }
    isSpared_ = false;
    return std::max(1, tries);
  }
  // Mostly a button with text: it does something.
  Node* action() {
    Node* chosen = something();
    for (int tries = random_.chance(70) ? 20 : 0; tries > 0; --tries, chosen = something())
      if (auto* button = dynamic_cast<Button*>(chosen); button && !button->text().empty()) break;
    return chosen && Taps::isWired(*chosen) ? chosen : nullptr;
  }

  void tryPair(const Target& first, const Target& second) {
    const size_t more = random_.chance(50) ? 0 : 1 + random_.below(2);
    std::vector<Target> taps{first, second};
    const Json slow = aside([&] { return play(taps, more, Link::SLOW); });
    if (slow.empty()) return;
    const std::string trail = trail_;
    if (slow.contains("fault")) return report(slow["fault"], first.name + ", " + second.name);
    taps.clear();
    for (const Json& tap : slow["taps"]) taps.emplace_back(tap);
    for (const Target& tap : taps)
      say(fmt::format("{} {} {:.0f} {:.0f}", &tap == &taps[0] ? "tap" : "at once", tap.name, tap.at.x, tap.at.y));
    const Json lost = aside([&] { return play(taps, 0, Link::LOSES); });
    if (auto late = lost.empty() ? Differences() : differences(lost, slow); !late.empty())
      report(late.front().first + " by a late answer", late.front().second);
    trail_ = trail;
  }

  // ---- what is pressed is what is done

  static constexpr double thought = 0.6;  // s, between two taps
  static constexpr float thumb = 50;      // taps no further apart than this are at the same place

  struct Deed {
    std::vector<Target> taps;  // the second is the yes to a question
    Json orders;
  };

  // What he orders with a tap there, if anything. The second of two quick taps must do nothing.
  std::optional<Deed> tryTaps(const Target& target) {
    Deed deed{{target}, Json::array()};
    const Json once = aside([&] { return tapOnce(target); });
    const std::string unheard = once.is_object() ? once.value("unheard", "") : "";
    if (unheard == "yes") tell({}, deed, "asks and doesn't hear", "a yes to a question that has been read");
    if (unheard == "tap" && isDeaf(target)) tell({}, deed, "doesn't hear", "a single tap on what has lain there");
    if (!once.contains("orders")) return {};
    ++pressed_;
    if (once.contains("yes")) deed.taps.emplace_back(once["yes"]);
    deed.orders = once["orders"];
    const Json second = aside([&] { return tapTwice(target.at); });
    if (!second.empty()) tell({}, deed, "tapped twice", "the second tap orders " + second.dump());
    if (deed.orders.empty()) return {};
    return deed;
  }

  // In a process of its own: what he orders, and the yes to the question that his tap has brought, if any. Null: there is
  // nothing to tap by now.
  Json tapOnce(const Target& target) {
    if (!target.find()) return nullptr;
    const int before = Client::messageBoxes();
    const Json orders = order(target.at);
    if (refused_) return {{"unheard", "tap"}};
    wait(thought);
    Node* question = Client::messageBoxes() > before ? Client::popup("UIMessageBox") : nullptr;
    if (!question) return {{"orders", orders}};
    Node& button = question->find("okBtn");
    const Target yes(button);
    wait(thought);  // the question may only just have appeared
    const Json agreed = order(yes.at);
    const bool isElsewhere = (yes.at - target.at).length() > thumb;
    if (refused_ && isElsewhere) return {{"unheard", "yes"}};
    return {{"orders", agreed}, {"yes", yes.told()}};
  }

  // Whether a widget ignores a single tap, although he has looked at it for more than a second.
  bool isDeaf(const Target& target) {
    constexpr double look = 1.2;
    return aside([&]() -> Json {
      wait(look);
      if (!target.find()) return false;
      order(target.at);
      return refused_.has_value();
    });
  }

  // After the taps that lead to it, he orders something while the page changes: with a finger that is held until then, and
  // with one that comes down just after that.
  void pressAtChange(const std::vector<Target>& lead, const Deed& deed, Change change) {
    const size_t luck = random_.below(1000);
    const Json all = aside([&] { return ordersAtChange(lead, deed, change, luck); });
    ++pressed_;
    if (all == "unheard") return tell(lead, deed, "doesn't hear after another tap", "it has lain there all the time");
    for (const auto& [how, orders] : all.items()) {
      if (orders.empty() || orders == deed.orders || isForAll(deed.orders, orders)) continue;
      const Json others = aside([&] { return ordersBefore(lead, deed); });
      if (std::ranges::find(others, orders) != others.end()) continue;
      static const std::map<Change, const char*> by{{Change::ANSWER, "an answer"},
                                                    {Change::TIME, "time has passed"},
                                                    {Change::DAY, "a new day"},
                                                    {Change::LOSS, "a loss"}};
      tell(lead, deed, fmt::format("{} {}", how, by.at(change)),
           fmt::format("orders {} and not {} or {}", orders.dump(), deed.orders.dump(), others.dump()));
    }
  }
  // A player who helps or blesses everybody, takes all gifts or reads all mails also means those that have just come.
  static bool isForAll(const Json& before, const Json& after) {
    static const std::regex several(R"re("(ids|playerIds|mailIds)":\["\d+",)re");
    const std::string was = before[0];
    const std::string is = after[0];
    return std::atoi(was.c_str()) == std::atoi(is.c_str()) &&
           (std::regex_search(was, several) || std::regex_search(is, several));
  }
  void tell(const std::vector<Target>& lead, const Deed& deed, const std::string& fault, const std::string& example) {
    const std::string trail = trail_;
    for (const Target& tap : lead) say(fmt::format("tap {} {:.0f} {:.0f}", tap.name, tap.at.x, tap.at.y));
    for (const Target& tap : deed.taps) say(fmt::format("press {} {:.0f} {:.0f}", tap.name, tap.at.x, tap.at.y));
    report(fmt::format("{} {}", deed.taps[0].name, fault), example);
    trail_ = trail;
  }

  // In a process of its own: what he orders, by how he presses. "unheard" if the finger did nothing.
  Json ordersAtChange(const std::vector<Target>& lead, const Deed& deed, Change change, size_t luck) {
    const double delay = thought * double(lead.size() + deed.taps.size());
    const double news = Clock::seconds() + delay;
    server().beLate(delay);
    if (change == Change::DAY) server().beginDay();
    if (change == Change::LOSS) lose();
    knowsPrices_ = change != Change::DAY && change != Change::LOSS;  // of these the client hears late
    if (!comeTo(lead, deed)) return Json::object();
    auto passNews = [&](double seconds) {
      constexpr size_t longest = 60;  // s; after two signs of life without an answer the link is cut for all processes
      wait(news - Clock::seconds());
      if (change == Change::TIME) Clock::step(double(luck % longest));
      wait(seconds);
    };
    const Vec2 at = deed.taps.back().at;
    const int64_t price = goldAt(at);
    const Json held = aside([&]() -> Json {
      Json orders = order(at, [&] { passNews(0.15); });
      const bool hasLainThere = deed.taps.size() == 1 && !lead.empty() && (at - lead.back().at).length() > thumb;
      return hasLainThere && refused_ == Touch::Refusal::NotSeen ? "unheard" : orders;
    });
    if (held == "unheard") return held;
    passNews(0.1 + double(luck % 10) * 0.02);
    if (price > 0 && goldAt(at) == 0) return Json::object();  // he gets today's free draw in place of a paid one
    // What his own tap has brought may hear a harmless tap.
    const Node* brought = change == Change::ANSWER ? Touch::taker(at) : nullptr;
    const bool isHarmless = brought && brought->touchArea()->isHarmless;
    return {{"held until", held}, {"tapped just after", isHarmless ? Json::array() : order(at)}};
  }
  static int64_t goldAt(Vec2 at) {
    const Node* taker = Touch::taker(at);
    return taker ? taker->touchArea()->subject.gold : 0;
  }
  // What he could have ordered before the change: when the server refuses everything, and after a lost link.
  Json ordersBefore(const std::vector<Target>& lead, const Deed& deed) {
    const Vec2 at = deed.taps.back().at;
    const Json refused = aside([&]() -> Json {
      server().refuse(hasOrdered);
      if (!comeTo(lead, deed)) return Json::array();
      return Json::array({aside([&] { return order(at); }), order(at, [&] { wait(thought); })});
    });
    server().beLate(10);
    comeTo(lead, deed);
    GameProxys::onReconnect();  // but without the snapshot that follows
    knowsPrices_ = false;
    Json all = refused;
    all.push_back(order(at));
    return all;
  }
  // Taps all that leads to the last press of the deed. False if there is nothing to press then.
  bool comeTo(const std::vector<Target>& lead, const Deed& deed) {
    std::vector<Target> taps = lead;
    taps.insert(taps.end(), deed.taps.begin(), deed.taps.end() - 1);
    for (const Target& one : taps) {
      tap(one.at);
      wait(thought);
    }
    return deed.taps.back().find();
  }
  // What a press there orders.
  Json order(Vec2 at, const std::function<void()>& hold = {}) {
    orders_.take();
    refused_.reset();
    Touch::onRefused(handler([this](const Touch::RefusedPress& press) { refused_ = press.why; }));
    down(at);
    if (hold) {
      hold();
    } else {
      pass(touch);
    }
    up(at);
    wait(0.3);
    return orders_.take();
  }
  // What the second of two quick taps orders. An answer to a question that the first has opened counts, too.
  Json tapTwice(Vec2 at) {
    constexpr double delay = 0.08, pause = 0.15;
    server().beLate(delay);
    const int before = Client::messageBoxes();
    tap(at);
    wait(pause);
    const int asked = Client::messageBoxes();
    Json orders = order(at);
    if (asked > before && Client::messageBoxes() < asked) orders.push_back("answers a question");
    return orders;
  }
  void lose() {
    std::vector<RewardItem> lost;
    for (const auto& [item, row] : proxy<ItemProxy>().getAllItemList())
      if (random_.chance(50)) lost.push_back({GamePowerConfig::Item, item.typeid_, -item.num});
    server().give(lost);
  }

  using Differences = std::vector<std::pair<std::string, std::string>>;
  static Differences differences(const Json& before, const Json& after) {
    Differences all;
    const Json& was = before["open"];
    const Json& is = after["open"];
    // A late answer may still show him what he has won, and lead him to the fight, the legion or the general that he has
    // asked for.
    const bool isLedOn =
        std::ranges::any_of(std::array{"BattlePanel", "HeroGetPanel", "LegionSceneHallPanel", "UIRetPacket"},
                            [&](auto to) { return is.contains(to) && !was.contains(to); });
    for (const auto& [name, state] : is.items()) {
      if (!was.contains(name)) {
        if (isPanel(state) && !after["hasWon"] && !isLedOn) all.emplace_back(name + " opened", "");
      } else if (was[name] != state) {
        all.emplace_back(name + " changed",
                         fmt::format("{} became {}", was[name].get<std::string>(), state.get<std::string>()));
      }
    }
    // It may close the panel of his first tap, unless he has left it and opened it again since. And that tap may have sent
    // home the team that he looks at: then its screen closes.
    for (const auto& [name, state] : was.items()) {
      const bool isOwn = after["where"] == name && !after["left"].contains(name);
      if (!is.contains(name) && isPanel(state) && !isOwn && !isLedOn && name != "CheckTeamPanel")
        all.emplace_back(name + " closed", "");
    }
    return all;
  }

  Orders orders_;
  int pressed_ = 0;
  std::optional<Touch::Refusal> refused_;  // why his last tap was refused, if it was
  std::set<std::string> tried_;
  std::map<std::string, int> looks_;

  // ---- in a process of its own

  std::vector<std::string> sent() {
    std::vector<std::string> all = server().sent();
    std::erase_if(all, [](const std::string& one) { return one.starts_with("280015 "); });  // signs of life
    return all;
  }

  // Plays the taps, then `more` random ones. Returns nothing if one of them found no widget, or had no effect.
  Json play(const std::vector<Target>& taps, size_t more, Link link) {
    server().forgetSent();
    server().takeGained();
    server().beLate(3);
    std::set<int> lost;
    if (link == Link::LOSES) {
      server().meddle([&lost](int command, Json&) {
        lost.insert(command);
        return StandInServer::lose;
      });
    }
    Json done = Json::array(), left = Json::object();
    const Json first = open();
    std::string where;
    for (size_t i = 0; i < taps.size() + more; ++i) {
      const bool isRandom = i >= taps.size();
      const Node* random = isRandom ? something() : nullptr;
      if (isRandom && !random) break;
      const Target target = isRandom ? Target(*random) : taps[i];
      Node* widget = target.find();
      if (!widget && isRandom) continue;
      if (!widget) return {};
      const bool isWritten = dynamic_cast<EditBox*>(widget);
      if (i == 0) where = panelOf(*widget);
      const Json before = look();
      tap(target.at);
      if (isWritten) Keyboard::type("8");
      wait(0.6);
      server().meddle({});
      if (link == Link::SLOW && i > 0 && !isRandom && before == look()) return {};
      done.push_back(target.told());
      const Json now = open();
      for (const auto& [name, state] : first.items())
        if (!now.contains(name)) left[name] = true;
    }
    wait(7);  // an army that he has sent has met the enemy by then
    // The answer to a second request of the same kind would be taken for the lost one.
    auto isAskedAgain = [all = sent()](int command) {
      return std::ranges::count(all, command, [](const auto& one) { return std::atoi(one.c_str()); }) > 1;
    };
    if (!GameConfig::run().isConnected || std::ranges::any_of(lost, isAskedAgain)) return {};
    return {
        {"open", open()}, {"where", where}, {"left", left}, {"taps", done}, {"hasWon", !server().takeGained().empty()}};
  }
  static std::string panelOf(const Node& widget) {
    for (BasicPanel* panel : Client::panels()) {
      for (const Node* node = &widget; node; node = node->parent())
        if (node == &panel->getPanelRoot()) return std::string(panel->getName());
    }
    return {};
  }
  Json look() { return Json{{"seen", Seen::nowWithoutSeconds().asJson()}, {"open", open()}, {"sent", sent()}}; }

  // What lies open, what is ticked there, and what is written. A panel itself has an empty text.
  static Json open() {
    Json all = Json::object();
    for (BasicPanel* panel : Client::panels()) {
      const std::string name(panel->getName());
      all[name] = "";
      addChosen(panel->getPanelRoot(), name, all);
    }
    if (constexpr auto question = "UIMessageBox"; Client::popup(question)) all[question] = "";
    return all;
  }
  static bool isPanel(const Json& state) { return state == ""; }
  static void addChosen(const Node& node, const std::string& path, Json& all) {
    if (!node.isVisible()) return;
    if (auto* box = dynamic_cast<const CheckBox*>(&node)) all[path] = box->isSelected() ? "ticked" : "not ticked";
    if (auto* box = dynamic_cast<const EditBox*>(&node)) all[path] = "\"" + box->text() + "\"";
    for (auto& child : node.children()) {
      addChosen(*child,
                fmt::format("{}/{}", path, child->name().empty() ? std::to_string(child->index()) : child->name()),
                all);
    }
  }
};

}  // namespace

std::unique_ptr<RandomPlayer> makeHasty(unsigned seed) { return std::make_unique<Hasty>(seed); }
