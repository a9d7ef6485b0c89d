// A player who doesn't wait for an answer: he taps something that asks the server, and half a second later something else.
// From the same moment on this is played three times, each in a process of its own:
//   - on a slow link,
//   - on one on which the first answer is lost: what he sees then is what he has gone on to,
//   - on a quick one.
// An answer that comes late may tell him something, but opens and closes nothing, and changes neither what he has chosen
// nor what he has written. In the end he sees what he would see on a quick link.
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "monkey/random_player.h"
#include "monkey/seen.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/touch.h"
#include "platform/scene/worker.h"
#include "play/client.h"

namespace {

enum class Link { SLOW, LOSES, QUICK };

struct Target {
  Vec2 at;
  std::string name;

  explicit Target(const Node& widget) : at(RandomPlayer::middleOf(widget)), name(RandomPlayer::nameOf(widget)) {}
  explicit Target(const Json& told) : at{told[0], told[1]}, name(told[2]) {}
  Json told() const { return Json::array({at.x, at.y, name}); }
  Node* find() const {  // if it still is what a finger there would touch, and hears it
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
    static const std::vector<std::string> accounts{"player", "veteran", "veteran", "settler", "newcomer"};
    account_ = random_.oneOf(accounts);
    setenv("SDL_AUDIODRIVER", "none", 1);  // sounds play on a thread, which no further process would have
    server().play(account_);
    constexpr size_t round = 840;  // s, in which each activity of the timetable opens once
    Clock::step(double(random_.below(round)));
    enter({640, 960});
    while (steps > 0) {
      getBack();
      trail_.clear();
      say(account_);
      toAny()();
      wait(4);
      for (size_t taps = random_.below(4); taps > 0; --taps, wait(3))
        if (Node* chosen = something(); chosen && chosen->name() != "closeBtn") {
          say("tap " + nameOf(*chosen));
          tap(middleOf(*chosen));
        }
      --steps;
      const bool isNamedAnew = Client::panel("CreateRolePanel");  // only a newcomer is, and then his story begins
      if (Client::isAt(GameStates::Scene) && !isNamedAnew) steps -= goOn();
    }
  }

 private:
  void wait(double seconds) {
    for (double end = Clock::seconds() + seconds; Clock::seconds() < end;) pass(1);
  }

  // Tries some pairs of what can be tapped now. Returns how many.
  int goOn() {
    int pairs = 0;
    for (int firsts = 0; firsts < 12; ++firsts) {
      Node* chosen = something();
      if (!chosen) break;
      const Target first(*chosen);
      if (!aside([&] { return Json(asks(first)); }).get<bool>()) continue;
      for (int others = 0; others < 5; ++others) {
        Node* next = something();
        if (next == chosen || !tried_.insert(first.name + " " + nameOf(*next)).second) continue;
        tryPair(first, Target(*next));
        ++pairs;
      }
    }
    return pairs;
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
    const Json quick = aside([&] { return play(taps, 0, Link::QUICK); });
    if (lost.empty()) return void(trail_ = trail);
    // What he has won he sees all the same.
    if (auto late = differences(lost, slow);
        !late.empty() && !slow["hasGained"] && (quick.empty() || !differences(quick, slow).empty()))
      report(late.front().first + " by a late answer", late.front().second);
    std::set<std::string> restless;
    auto ignore = [&](const Json& widgets) {
      for (const Json& widget : widgets) restless.insert(widget);
    };
    auto compare = [&](const Json& before, const Json& after, const char* how) {
      for (const Seen::Change& change : Seen::changes(Seen::heard(before), Seen::heard(after), restless))
        if (slow["front"].contains(change.panel) && change.widget != "as a whole")
          report(fmt::format("{} {}, {}", change.panel, change.widget, how),
                 fmt::format("says \"{}\" there, \"{}\" here", change.said, change.says));
    };
    ignore(slow["restless"]);
    if (!quick.empty()) ignore(quick["restless"]);
    compare(slow["seen"], slow["anew"], "after a late answer and shown anew");
    if (!quick.empty() && quick["sent"] == slow["sent"]) {
      ignore(quick["grown"]);
      compare(quick["seen"], slow["seen"], "on a quick link and on a slow one");
    }
    trail_ = trail;
  }

  static std::vector<std::pair<std::string, std::string>> differences(const Json& before, const Json& after) {
    std::vector<std::pair<std::string, std::string>> all;
    const Json &was = before["open"], &is = after["open"];
    for (const auto& [name, state] : is.items())
      if (!was.contains(name)) {
        if (state == "") all.emplace_back(name + " opened", "");
      } else if (was[name] != state) {
        all.emplace_back(name + " changed",
                         fmt::format("{} became {}", was[name].get<std::string>(), state.get<std::string>()));
      }
    // What he has tapped first may end with the answer, unless he has opened it for something else since.
    for (const auto& [name, state] : was.items())
      if (!is.contains(name) && state == "" && (after["where"] != name || after["left"].contains(name)))
        all.emplace_back(name + " closed", "");
    return all;
  }

  std::set<std::string> tried_;

  // ---- in a process of its own

  // Nothing stays of what happens there but what it tells.
  Json aside(const std::function<Json()>& play) {
    Worker::finish();
    Worker::stop();
    std::cout << std::flush;
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("no pipe");
    const pid_t child = fork();
    if (child == 0) {
      constexpr unsigned longest = 200;
      alarm(longest);
      std::string told;
      try {
        told = play().dump();
      } catch (const std::exception& wrong) {
        told = Json{{"fault", wrong.what()}}.dump();
      }
      for (size_t at = 0; at < told.size();) {
        ssize_t written = write(ends[1], told.data() + at, told.size() - at);
        if (written <= 0) break;
        at += size_t(written);
      }
      _exit(0);
    }
    close(ends[1]);
    std::string told;
    char part[65536];
    for (ssize_t count; (count = read(ends[0], part, sizeof part)) > 0;) told.append(part, size_t(count));
    close(ends[0]);
    int state = 0;
    waitpid(child, &state, 0);
    if (state != 0) throw std::runtime_error(fmt::format("a process ended with {}", state));
    return Json::parse(told);
  }

  bool asks(const Target& target) {
    if (!target.find()) return false;
    server().forgetSent();
    tap(target.at);
    wait(0.3);
    const bool is = !sent().empty();
    wait(1);
    return is;
  }
  std::vector<std::string> sent() {
    std::vector<std::string> all = server().sent();
    std::erase_if(all, [](const std::string& one) { return one.starts_with("280015 "); });  // signs of life
    return all;
  }

  // The taps, and some more of what he finds then. Nothing if one was not to be had, or did nothing.
  Json play(const std::vector<Target>& taps, size_t more, Link link) {
    server().forgetSent();
    server().takeGained();
    if (link != Link::QUICK) server().late(3);
    std::set<int> lost;
    if (link == Link::LOSES) server().meddle([&lost](int command, Json&) { return lost.insert(command), 0; });
    Json done = Json::array(), left = Json::object();
    const Json first = open();
    std::string where;
    for (size_t i = 0; i < taps.size() + more; ++i) {
      Node* random = i < taps.size() ? nullptr : something();
      if (i >= taps.size() && !random) break;
      const Target target = random ? Target(*random) : taps[i];
      Node* widget = target.find();
      if (!widget && random) continue;
      if (!widget) return {};
      const bool isWritten = dynamic_cast<EditBox*>(widget);
      if (i == 0) where = panelOf(*widget);
      const Json before = look();
      tap(target.at);
      if (isWritten) Keyboard::type("8");
      wait(0.6);
      server().meddle({});
      if (link == Link::SLOW && i > 0 && before == look()) {
        if (!random) return {};
        continue;
      }
      done.push_back(target.told());
      const Json now = open();
      for (const auto& [name, state] : first.items())
        if (!now.contains(name)) left[name] = true;
    }
    wait(5);
    // The answer to a second request of the same kind would be taken for the lost one.
    auto isAskedAgain = [all = sent()](int command) {
      return std::ranges::count(all, command, [](const auto& one) { return std::atoi(one.c_str()); }) > 1;
    };
    if (std::ranges::any_of(lost, isAskedAgain)) return {};
    const Seen before = Seen::now(true);
    wait(5);
    const Seen after = Seen::now(true);
    Json result{{"open", open()}, {"where", where},         {"left", left},
                {"taps", done},   {"seen", after.told()},   {"restless", Json::array()},
                {"sent", sent()}, {"grown", Json::array()}, {"hasGained", !server().takeGained().empty()}};
    for (const std::string& widget : Seen::moving(before, after)) result["restless"].push_back(widget);
    if (link == Link::LOSES) return result;
    for (BasicPanel* panel :
         GameBaseState::current().getModule(GameUi::current().getCurShowModuleName())->builtPanels())
      result["front"][panel->getName()] = true;
    for (const std::string& name : GameUi::current().getShowModuleNameList())
      GameBaseState::current().getModule(name)->refresh();
    wait(2);
    const Seen anew = Seen::now(true);
    result["anew"] = anew.told();
    // On a quick link that has been answered: what it changes, as the ranks of others, has happened meanwhile.
    for (const std::string& widget : Seen::moving(after, anew)) result["grown"].push_back(widget);
    return result;
  }
  static std::string panelOf(const Node& widget) {
    for (BasicPanel* panel : Seen::panels())
      for (const Node* node = &widget; node; node = node->parent())
        if (node == &panel->getPanelRoot()) return std::string(panel->getName());
    return {};
  }
  Json look() { return Json{{"seen", Seen::now(true).told()}, {"open", open()}, {"sent", sent()}}; }

  // What lies open, what is ticked there, and what is written.
  static Json open() {
    Json all = Json::object();
    for (BasicPanel* panel : Seen::panels()) {
      const std::string name(panel->getName());
      all[name] = "";
      addChosen(panel->getPanelRoot(), name, all);
    }
    if (constexpr auto question = "UIMessageBox"; Client::popup(question)) all[question] = "";
    return all;
  }
  static void addChosen(const Node& node, const std::string& path, Json& all) {
    if (!node.isVisible()) return;
    if (auto* box = dynamic_cast<const CheckBox*>(&node)) all[path] = box->isSelected() ? "ticked" : "not ticked";
    if (auto* box = dynamic_cast<const EditBox*>(&node)) all[path] = "\"" + box->text() + "\"";
    for (auto& child : node.children())
      addChosen(*child,
                fmt::format("{}/{}", path, child->name().empty() ? std::to_string(child->index()) : child->name()),
                all);
  }
};

}  // namespace

std::unique_ptr<RandomPlayer> makeHasty(unsigned seed) { return std::make_unique<Hasty>(seed); }
