// A player who has no idea what he does, on a server that loses its mind: taps, drags, keys and screens at random, while
// the link drops, answers are late or lost, and messages carry fields within sense and beyond. The client must not
// crash, hang or report a fault, and must lead back to the city once the server is sound again.
//
//   ninja -C build/checked monkey && build/checked/tests/monkey 1 500      plays the seeds 1 to 500
//   build/checked/tests/monkey 7 7 2000                                 goes on for longer than 200 steps
//
// It says what it does, so that the last lines before a crash tell how it came about; the client's own log joins in when
// a seed is played alone. A seed plays the same each time.
#include <fmt/format.h>
#include <sys/time.h>

#include <cstdlib>
#include <iostream>

#include "component/screen/basic_module.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "framework/frame_codec.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/modules/city.h"
#include "game/modules/heroes.h"
#include "game/modules/start.h"
#include "game/net_channel.h"
#include "game/phone_event.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/recording_phone.h"
#include "monkey/nonsense.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "play/play.h"

// A sum of numbers that no server should send is wrong, but nothing worse: see the options of the optimised build.
extern "C" const char* __ubsan_default_options() { return "halt_on_error=0"; }

namespace {

void findTargets(const Node& node, std::vector<Node*>& found) {
  if (!node.isVisible()) return;
  if (node.isTouchEnabled()) found.push_back(const_cast<Node*>(&node));
  for (auto& child : node.children()) findTargets(*child, found);
}

// A frame that takes longer than this much of the processor hangs.
void limitWork(int seconds) {
  itimerval limit{{}, {seconds, 0}};
  setitimer(ITIMER_VIRTUAL, &limit, nullptr);
}

class Monkey {
 public:
  explicit Monkey(unsigned seed) : random_(seed) {
    for (const Schemas::Use& use : Schemas::uses())
      if (use.way == Way::S2C) commands_.push_back(use.command);
  }
  ~Monkey() { Client::stop(); }

  void play(int steps) {
    const std::vector<Size> frames{{640, 960}, {640, 1136}, {1080, 2400}, {1536, 2048}};
    const std::vector<int> spoiled{0, 5, 20, 50};  // percent of what it says
    account_ = random_.oneOf(accounts);
    if (random_.chance(30)) {
      phone_.emplace(random_.chance(50) ? Phone::ANDROID : Phone::IOS);
      phone_->texts["getPhoneInfo"] = "{}";
      phone_->flags["isReLoginView"] = false;
    } else {
      phone_.emplace(Phone::NONE);
    }
    frame_ = random_.oneOf(frames);
    Client::start(frame_, server());
    server().meddle([this](int command, Json& message) {
      random_.learn(message);
      said_.emplace_back(command, message);
      return 1;
    });
    if (random_.chance(80)) reachCity();  // or else all goes wrong from the first moment on
    server().meddle([this, percent = random_.oneOf(spoiled)](int command, Json& message) {
      if (random_.chance(5)) said_[random_.below(said_.size())] = {command, message};
      return random_.chance(percent) ? meddle(command, message) : 1;
    });
    for (int i = 0; i < steps; ++i) {
      if (!Client::isAt(GameStates::Scene) && random_.chance(30))
        getOn();
      else
        random_.chance(65) ? act() : disturb();
      pass(random_.below(random_.chance(10) ? 200 : 12));
    }
    say("the server is sound again");
    server().meddle({});
    for (int command : commands_) server().answer(command, "");
    server().silent(0);
    server().late(0);
    server().drop();
    pass(20);
    // On the login screen he may have refused the agreement or chosen a closed server: a fresh one forgets that.
    if (GameUi::current().getState() == GameStates::Login) GameUi::current().changeState(GameStates::UpdateState);
    reachCity();
    reachBag();
  }

 private:
  static inline const std::vector<std::string> accounts{"player", "veteran", "beginner", "newcomer"};

  StandInServer& server() { return player_.standIn(); }
  void say(const std::string& what) { std::cout << fmt::format("{:8.2f} {}\n", Clock::seconds(), what) << std::flush; }

  void pass(size_t frames) {
    constexpr int longest = 20;  // s of the processor, with sanitizers
    for (; frames > 0; --frames) {
      limitWork(longest);
      player_.frame();
      leaveAsAndroidDoes();
      if (random_.chance(1)) Director::draw();  // without a graphics chip this takes longer than all the rest
      for (const std::string& fault : takeFaults())
        if (!fault.starts_with("no table ")) throw std::runtime_error("a fault was reported: " + fault);
    }
    limitWork(0);
  }

  // Asked to log out, an Android's own side starts the client again; so does a player who has left the game.
  void leaveAsAndroidDoes() {
    auto ends = [](const auto& call) { return call == "gameLogout" || call == "exitApp"; };
    if (!phone_ || std::ranges::none_of(phone_->calls, ends)) return;
    phone_->calls.clear();
    Client::stop();
    Client::start(frame_, server());
  }

  // As a player does who wants to get on.
  bool getOn() {
    if (Node* box = Client::popup("UIMessageBox")) {
      Taps::press(box->find("okBtn"));
    } else if (BasicPanel* login = Client::panel("LoginPanel")) {
      Node& root = login->getPanelRoot();
      EditBox& account = root.find("inputPanel/editBox");
      account.setText(account_);
      if (phone_->phone() != Phone::NONE)
        onPhoneCall("sdkLoginSuccess", R"({"userId": ")" + account_ + R"(", "platformChanleId": "1"})");
      Taps::press(root.find("loginBtn"));
    } else if (Client::isAt(GameStates::Scene)) {
      if (GameConfig::run().isConnected && GameConfig::run().isInitRoleInfo) return true;
      if (!GameConfig::run().isConnected) NetChannel::send<20301>();  // without a link, any request offers a new one
    }
    return false;
  }
  void reachCity() {
    for (double end = Clock::seconds() + 300; Clock::seconds() < end; pass(10))
      if (getOn()) return;
    giveUp("no way leads to the city");
  }
  // Nobody can close the city itself.
  static bool isCity(std::string_view name) {
    return name == Modules::MainSceneModule.name || name == Modules::ToolbarModule.name ||
           name == Modules::RoleInfoModule.name;
  }
  // All screens closed, a finger still opens a new one.
  void reachBag() {
    for (double end = Clock::seconds() + 120; Clock::seconds() < end; pass(20)) {
      if (Client::panel("BagPanel")) return;
      if (!getOn()) continue;
      GuideManager::skipGuide();
      for (const std::string& name : GameUi::current().getShowModuleNameList())
        if (!isCity(name)) GameUi::current().closeModule({name});
      BasicPanel* bar = Client::panel("ToolbarPanel");
      Node* button = bar ? bar->published("btnItem5") : nullptr;
      // Or anything else, since a window that he has opened may lie over it.
      Vec2 at = button && random_.chance(50) ? middleOf(*button) : onSomething();
      Touch::began(0, at);
      pass(2);
      Touch::ended(0, at);
    }
    giveUp("no tap opens the bag");
  }
  [[noreturn]] void giveUp(const std::string& what) {
    std::string shown;
    for (const std::string& panel : Client::shownPanels()) shown += " " + panel;
    throw std::runtime_error(
        fmt::format("{}: state {}, {}, {}, guide {}, shown:{}", what, int(GameUi::current().getState()),
                    GameConfig::run().isConnected ? "connected" : "no link",
                    GameConfig::run().isInitRoleInfo ? "with data" : "no data", GuideManager::getCurGuideId(), shown));
  }

  // ---- the player

  Vec2 somewhere() {
    Size seen = Screen::visible();
    return {float(random_.below(size_t(seen.width))), float(random_.below(size_t(seen.height)))};
  }
  static Vec2 middleOf(const Node& widget) {
    Rect box = widget.worldBox();
    return {box.x + box.width / 2, box.y + box.height / 2};
  }
  Vec2 onSomething() {
    std::vector<Node*> found;
    if (Director::scene()) findTargets(*Director::scene(), found);
    if (found.empty()) return somewhere();
    Node* chosen = random_.oneOf(found);
    for (int tries = 0; tries < 8 && Touch::taker(middleOf(*chosen)) != chosen; ++tries) chosen = random_.oneOf(found);
    return middleOf(*chosen);
  }

  void act() {
    if (GuideManager::isStartGuide() && random_.chance(5)) GuideManager::skipGuide();  // it would take every touch
    size_t kind = random_.below(100);
    if (kind < 55) return touch(random_.chance(90) ? onSomething() : somewhere());
    if (kind < 65) return drag();
    if (kind < 70) return pinch();
    if (kind < 80) return type();
    if (kind < 82) return callFromPhone();
    if (kind < 85) return travel();
    std::vector<std::string> names{"NoModule"};
    for (const std::string& name : GameBaseState::current().getModules().getNames())
      if (name != Modules::LoaderModule.name && name != Modules::LoginModule.name)
        names.push_back(name);  // come by themselves
    const std::string& name = random_.oneOf(names);
    say((kind < 94 ? "open " : "close ") + name);
    if (kind < 94)
      GameUi::current().openModule({.moduleName = name});
    else if (!isCity(name))
      GameUi::current().closeModule({name});
  }

  void touch(Vec2 at) {
    size_t frames = random_.chance(90) ? 0 : random_.below(80);
    say(fmt::format("tap {:.0f} {:.0f} for {} frames", at.x, at.y, frames));
    Touch::began(0, at);
    pass(frames);
    random_.chance(95) ? Touch::ended(0, at) : Touch::cancelled(0);
  }
  void drag() {
    Vec2 at = onSomething(), by = somewhere() - somewhere();
    say(fmt::format("drag {:.0f} {:.0f} by {:.0f} {:.0f}", at.x, at.y, by.x, by.y));
    Touch::began(0, at);
    for (int i = 1; i <= 8; ++i, pass(1)) Touch::moved(0, at + by * (float(i) / 8));
    if (random_.chance(30)) pass(10);
    Touch::ended(0, at + by);
  }
  void pinch() {
    say("pinch");
    for (int finger : {0, 1}) Touch::began(finger, onSomething());
    for (int i = 0; i < 10; ++i, pass(random_.below(2))) Touch::moved(int(random_.below(3)), somewhere());
    int first = int(random_.below(2));
    Touch::ended(first, somewhere());
    pass(random_.below(3));
    Touch::ended(1 - first, somewhere());
  }
  void type() {
    const std::vector<std::string> keys{"AC Back", "Escape", "Backspace", "D", "F1", "0", "M", "R"};
    std::string text = random_.text();
    say("type " + text.substr(0, 40));
    Keyboard::type(text);
    if (random_.chance(30)) Keyboard::erase();
    if (random_.chance(50)) Keyboard::confirm();
    if (random_.chance(20)) Keyboard::released(random_.oneOf(keys));
  }
  // To screens that need to know what they are opened for, and to places of the map.
  void travel() {
    if (!Client::isAt(GameStates::Scene) || !GameConfig::run().isInitRoleInfo) return;
    const auto& activities = proxy<LimitedActivityProxy>().getLimitActivityInfo();
    const auto& heroes = proxy<HeroProxy>().getAllHeroData();
    const WorldTile tile{int(random_.below(600)), int(random_.below(600))};
    const size_t kind = random_.below(10);
    say(fmt::format("travel {} {} {}", kind, tile.x, tile.y));
    if (kind < 5 && !activities.empty()) {
      LimitedActivityProxy::onOpenActivityModule(LimitActivityInfo(random_.oneOf(activities)));
    } else if (kind == 5) {
      GuideManager::trigger(int(random_.below(300)), true);
    } else if (kind == 6) {
      ModuleJumpManager::showTile(tile);
    } else if (kind == 7) {
      GameUi::current().openModule(Modules::TeamModule,
                                   {.target = TeamOpen::Target::WORLD, .tile = tile, .subBattleType = 1});
    } else if (kind == 8) {
      GameUi::current().openModule(Modules::StationModule, tile);
    } else if (!heroes.empty()) {
      int64_t hero = std::next(heroes.begin(), int(random_.below(heroes.size())))->first;
      GameUi::current().openModule(Modules::HeroTrainModule, {hero, random_.chance(50)});
    }
  }
  void callFromPhone() {
    const std::vector<PhoneEvent> events{AppEvent::PHONE_ENTER_BACKGROUND, AppEvent::PHONE_ENTER_FOREGROUND,
                                         AppEvent::PHONE_SDK_LOGIN, AppEvent::PHONE_SDK_LOGOUT,
                                         AppEvent::PHONE_RECORDER_COMPLETE};
    const PhoneEvent& event = random_.oneOf(events);
    say(fmt::format("the phone calls {}", event.name));
    onPhoneCall(event.name, random_.text());
    if (random_.chance(10)) Clock::step(double(random_.below(20'000)));  // it sleeps
  }

  // ---- the server

  void disturb() {
    size_t kind = random_.below(100);
    int command = random_.oneOf(commands_);
    std::string type = Schemas::typeName(command, Way::S2C);
    auto message = [&] { return random_.message(type).dump(); };
    if (kind < 25) {
      auto [again, old] = random_.oneOf(said_);
      for (size_t places = random_.below(3); places > 0; --places)
        random_.spoil(Schemas::typeName(again, Way::S2C), old);
      say(fmt::format("say again {} {}", again, old.dump().substr(0, 2000)));
      server().push(again, old.dump());
    } else if (kind < 50) {
      std::string text = message();
      say(fmt::format("push {} {}", command, text.substr(0, 2000)));
      server().push(command, text);
    } else if (kind < 70) {
      std::string text = random_.chance(20) ? "null" : message();
      say(fmt::format("answer {} with {}", command, text.substr(0, 2000)));
      server().answer(command, text);
    } else if (kind < 80) {
      say(fmt::format("answer {} properly", command));
      server().answer(command, "");
    } else if (kind < 90) {
      sendDamaged(type, command);
    } else if (kind < 92) {
      say("drop");
      server().drop();
    } else if (kind == 92) {
      say("a new day");
      server().beginDay();
    } else if (kind == 93) {
      say("gifts");
      server().give({{401, int(2000 + random_.below(2300)), int64_t(random_.below(20)) - 5},
                     {407, 206, int64_t(random_.below(20'000)) - 10'000}});
    } else {
      double seconds = double(random_.below(kind < 98 ? 5 : 200));
      say(fmt::format("{} {}", kind % 2 ? "silent" : "late", seconds));
      kind % 2 ? server().silent(seconds) : server().late(seconds);
    }
  }
  // An answer by the rules is lost, comes twice, or is wrong in a few places.
  int meddle(int command, Json& message) {
    if (size_t times = random_.below(10); times < 3) {
      say(fmt::format("{} comes {} times", command, times));
      return int(times);
    }
    for (size_t places = 1 + random_.below(3); places > 0; --places)
      random_.spoil(Schemas::typeName(command, Way::S2C), message);
    say(fmt::format("spoil {} {}", command, message.dump().substr(0, 2000)));
    return 1;
  }
  void sendDamaged(const std::string& type, int command) {
    std::string frame = FrameCodec::toClient(
        {{Schemas::moduleOf(command), command, fromJson(type, random_.message(type))}}, random_.chance(30));
    for (size_t changes = random_.below(4); changes > 0; --changes)
      frame[random_.below(frame.size())] ^= char(1 << random_.below(8));
    if (random_.chance(20)) frame.resize(random_.below(frame.size()));
    say(fmt::format("send {} damaged, {} bytes", command, frame.size()));
    server().raw(frame);
  }

  Play player_;
  Size frame_;
  std::optional<RecordingPhone> phone_;  // or a desktop
  Nonsense random_;
  std::vector<int> commands_;
  std::vector<std::pair<int, Json>> said_{{9999, Json::object()}};  // by the server's rules, some of it
  std::string account_;
};

}  // namespace

int main(int count, char** arguments) {
  int first = count > 1 ? std::atoi(arguments[1]) : 1, last = count > 2 ? std::atoi(arguments[2]) : first;
  int steps = count > 3 ? std::atoi(arguments[3]) : 200;
  setenv("TZ", "CST-8", 1);
  logger::level = first == last ? LogLevel::INFO : LogLevel::FATAL;
  for (int seed = first; seed <= last; ++seed) {
    std::cout << "seed " << seed << std::endl;
    Clock::stepByHand(1'772'589'600);
    try {
      Monkey(unsigned(seed)).play(steps);
    } catch (const std::exception& wrong) {
      std::cout << "seed " << seed << ": " << wrong.what() << std::endl;
      return 1;
    }
  }
}
