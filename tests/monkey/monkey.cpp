// A player who has no idea what he does, on a server that loses its mind: taps, drags, keys and screens at random,
// while the link drops, answers are late or lost, and messages carry sensible fields and nonsense. The client must not
// crash, hang or report a fault, and must lead back to the city once the server is sound again.
#include <fmt/format.h>

#include "component/screen/basic_panel.h"
#include "component/screen/game_base_state.h"
#include "framework/frame_codec.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/modules/army.h"
#include "game/phone_event.h"
#include "game/proxy/army/march_proxy.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "platform/scene/director.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

class Monkey final : public RandomPlayer {
 public:
  explicit Monkey(unsigned seed) : RandomPlayer(seed) {
    for (const Schemas::Use& use : Schemas::uses())
      if (use.way == ::Way::S2C) commands_.push_back(use.command);
  }

  void play(int steps) override {
    const std::vector<Size> frames{{640, 960}, {640, 1136}, {1080, 2400}, {1536, 2048}};
    const std::vector<int> spoiled{0, 5, 20, 50};  // percent of the server's messages
    player_.opensAnything = true;
    account_ = random_.oneOf(accounts);
    if (random_.chance(30)) {
      phone_.emplace(random_.chance(50) ? Phone::ANDROID : Phone::IOS);
      phone_->textAnswers["getPhoneInfo"] = "{}";
      phone_->boolAnswers["isReLoginView"] = false;
    } else {
      phone_.emplace(Phone::NONE);
    }
    start(random_.oneOf(frames));
    server().meddle([this](int command, Json& message) {
      random_.learn(message);
      said_.emplace_back(command, message);
      return StandInServer::passOn;
    });
    if (random_.chance(80)) reachCity();  // else all goes wrong from the first moment on
    server().meddle([this, percent = random_.oneOf(spoiled)](int command, Json& message) {
      if (random_.chance(5)) said_[random_.below(said_.size())] = {command, message};
      return random_.chance(percent) ? meddle(command, message) : StandInServer::passOn;
    });
    for (int i = 0; i < steps; ++i) {
      if (!Client::isAt(GameStates::Scene) && random_.chance(30)) {
        getOn();
      } else if (random_.chance(65)) {
        act();
      } else {
        disturb();
      }
      pass(random_.below(random_.chance(10) ? 200 : 12));
    }
    say("the server is sound again");
    server().meddle({});
    for (int command : commands_) server().answerByRules(command);
    server().beSilent(0);
    server().beLate(0);
    server().drop();
    pass(20);
    // On the login screen he may have refused the agreement or chosen a closed server: a fresh one forgets that.
    if (GameUi::current().getState() == GameStates::Login) GameUi::current().changeState(GameStates::UpdateState);
    reachCity();
    reachBag();
  }

 private:
  static inline const std::vector<std::string> accounts{"player", "veteran", "beginner", "newcomer"};

  void frame() override {
    RandomPlayer::frame();
    if (random_.chance(1)) Director::draw();  // without a graphics chip this takes longer than all the rest
  }

  // When all screens are closed, taps must still be able to open a new one.
  void reachBag() {
    for (double end = Clock::seconds() + 120; Clock::seconds() < end; pass(20)) {
      if (Client::panel("BagPanel")) return;
      if (!getOn()) continue;
      GuideManager::skipGuide();
      closeScreens();
      BasicPanel* bar = Client::panel("ToolbarPanel");
      Node* button = bar ? bar->exposed("btnItem5") : nullptr;
      // He taps anything else, too, since a window that he has opened may lie over the button.
      tap(button && random_.chance(50) ? middleOf(*button) : onSomething());
    }
    giveUp("no tap opens the bag");
  }
  // ---- the player

  Vec2 somewhere() {
    Size seen = Screen::size();
    return {float(random_.below(size_t(seen.width))), float(random_.below(size_t(seen.height)))};
  }
  Vec2 onSomething() {
    Node* found = something();
    return found ? middleOf(*found) : somewhere();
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
    std::vector<std::string> names = screens();
    names.emplace_back("NoModule");
    const std::string& name = random_.oneOf(names);
    say((kind < 94 ? "open " : "close ") + name);
    if (kind < 94) {
      GameUi::current().openModule({.moduleName = name});
    } else if (!isCity(name)) {
      GameUi::current().closeModule({name});
    }
  }

  void touch(Vec2 at) {
    size_t frames = random_.chance(90) ? 0 : random_.below(80);
    say(fmt::format("tap {:.0f} {:.0f} for {} frames", at.x, at.y, frames));
    Touch::began(0, at);
    pass(frames);
    if (random_.chance(95)) {
      Touch::ended(0, at);
    } else {
      Touch::cancelled(0);
    }
  }
  void drag() {
    Vec2 at = onSomething();
    Vec2 by = somewhere() - somewhere();
    say(fmt::format("drag {:.0f} {:.0f} by {:.0f} {:.0f}", at.x, at.y, by.x, by.y));
    dragFrom(at, by, 8, random_.chance(30) ? 10 : 0);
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
  // Goes to screens that need to know what they are opened for, and to places of the map.
  void travel() {
    if (!Client::isAt(GameStates::Scene) || !GameConfig::run().isInitRoleInfo) return;
    const WorldTile tile{int(random_.below(600)), int(random_.below(600))};
    const size_t kind = random_.below(10);
    say(fmt::format("travel {} {} {}", kind, tile.x, tile.y));
    if (kind < 5) {
      go(toActivity());
    } else if (kind == 5) {
      GuideManager::trigger(int(random_.below(300)), GuideManager::IfSeen::REPEAT);
    } else if (kind == 6) {
      go(toTile(tile));
    } else if (kind == 7) {
      GameUi::current().openModule(Modules::TeamModule,
                                   {.target = TeamOpen::Target::WORLD, .tile = tile, .subBattleType = 1});
    } else if (kind == 8) {
      GameUi::current().openModule(Modules::StationModule, tile);
    } else {
      go(toHero());
    }
  }
  void callFromPhone() {
    const std::vector<PhoneEvent> events{AppEvent::PHONE_ENTER_BACKGROUND, AppEvent::PHONE_ENTER_FOREGROUND,
                                         AppEvent::PHONE_SDK_LOGIN, AppEvent::PHONE_SDK_LOGOUT,
                                         AppEvent::PHONE_RECORDER_COMPLETE};
    const PhoneEvent& event = random_.oneOf(events);
    say(fmt::format("the phone calls {}", event.phoneFunction));
    onPhoneCall(event.phoneFunction, random_.text());
    if (random_.chance(10)) Clock::step(double(random_.below(20'000)));  // the phone sleeps
  }

  // ---- the server

  void disturb() {
    size_t kind = random_.below(100);
    int command = random_.oneOf(commands_);
    std::string type = Schemas::typeName(command, ::Way::S2C);
    auto message = [&] { return random_.message(type).dump(); };
    if (kind < 25) {
      auto [again, old] = random_.oneOf(said_);
      for (size_t places = random_.below(3); places > 0; --places)
        random_.spoil(Schemas::typeName(again, ::Way::S2C), old);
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
      server().answerByRules(command);
    } else if (kind < 90) {
      sendDamaged(type, command);
    } else if (kind == 90) {
      say("drop, and he plays on without a link");
      loseLink();
    } else if (kind == 91) {
      say("drop");
      server().drop();
    } else if (kind == 92) {
      say("a new day");
      server().beginDay();
    } else if (kind == 93) {
      say("gifts");
      server().give(
          {{GamePowerConfig::Item, int(2000 + random_.below(2300)), int64_t(random_.below(20)) - 5},
           {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, int64_t(random_.below(20'000)) - 10'000}});
    } else {
      double seconds = double(random_.below(kind < 98 ? 5 : 200));
      say(fmt::format("{} {}", kind % 2 ? "silent" : "late", seconds));
      if (kind % 2) {
        server().beSilent(seconds);
      } else {
        server().beLate(seconds);
      }
    }
  }
  // An answer that the server's rules have given is lost, comes twice, or is wrong in a few places.
  int meddle(int command, Json& message) {
    if (size_t times = random_.below(10); times < 3) {
      say(fmt::format("{} comes {} times", command, times));
      return int(times);
    }
    for (size_t places = 1 + random_.below(3); places > 0; --places)
      random_.spoil(Schemas::typeName(command, ::Way::S2C), message);
    say(fmt::format("spoil {} {}", command, message.dump().substr(0, 2000)));
    return StandInServer::passOn;
  }
  void sendDamaged(const std::string& type, int command) {
    std::string frame = FrameCodec::toClient(
        {{Schemas::moduleOf(command), command, fromJson(type, random_.message(type))}}, random_.chance(30));
    for (size_t changes = random_.below(4); changes > 0; --changes)
      frame[random_.below(frame.size())] ^= char(1 << random_.below(8));
    if (random_.chance(20)) frame.resize(random_.below(frame.size()));
    say(fmt::format("send {} damaged, {} bytes", command, frame.size()));
    server().sendFrame(frame);
  }

  std::vector<int> commands_;
  // Some of what the server has said by its rules; at first an answer to the login.
  std::vector<std::pair<int, Json>> said_{{9999, Json::object()}};
};

}  // namespace

std::unique_ptr<RandomPlayer> makeMonkey(unsigned seed) { return std::make_unique<Monkey>(seed); }
