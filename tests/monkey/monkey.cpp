// A player who has no idea what he does, on a server that loses its mind: taps, drags, keys and screens at random,
// while the link drops, answers are late or lost, and messages carry sensible fields and nonsense. The client must not
// crash, hang or report a fault, and must lead back to the city once the server is sound again.
#include <fmt/format.h>

#include "component/screen/basic_panel.h"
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

std::string textOf(const Json& message) {
  constexpr size_t longest = 2000;  // bytes that are printed of a message
  return message.dump().substr(0, longest);
}

class Monkey final : public RandomPlayer {
 public:
  explicit Monkey(unsigned seed) : RandomPlayer(seed) {
    for (const Schemas::Use& use : Schemas::uses())
      if (use.way == Way::S2C) commands_.push_back(use.command);
  }

  void play(int steps) override {
    begin();
    for (int i = 0; i < steps; ++i) {
      if (!Client::isAt(GameStates::Scene) && random_.chance(30)) {
        approachCity();
      } else if (random_.chance(65)) {
        act();
      } else {
        disturb();
      }
      passFrames(random_.below(random_.chance(10) ? 200 : 12));
    }
    makeServerSound();
    reachCity();
    reachBag();
  }

 private:
  void begin() {
    static const std::vector<std::string> accounts{"player", "veteran", "beginner", "newcomer"};
    static const std::vector<Size> windows{{640, 960}, {640, 1136}, {1080, 2400}, {1536, 2048}};
    static const std::vector<int> spoiledShares{0, 5, 20, 50};  // percent of the server's messages
    play_.opensAnything = true;
    account_ = random_.oneOf(accounts);
    if (random_.chance(30)) {
      phone_.emplace(random_.chance(50) ? Phone::ANDROID : Phone::IOS);
      phone_->textAnswers["getPhoneInfo"] = "{}";
    } else {
      phone_.emplace(Phone::NONE);
    }
    startClient(random_.oneOf(windows));

    server().meddle([this](int command, Json& message) {
      random_.learn(message);
      said_.emplace_back(command, message);
      return StandInServer::passOn;
    });
    if (random_.chance(80)) reachCity();  // else all goes wrong from the first moment on
    server().meddle([this, spoiled = random_.oneOf(spoiledShares)](int command, Json& message) {
      if (random_.chance(5)) said_[random_.below(said_.size())] = {command, message};
      return random_.chance(spoiled) ? loseRepeatOrSpoil(command, message) : StandInServer::passOn;
    });
  }

  void makeServerSound() {
    log("the server is sound again");
    server().meddle({});
    for (int command : commands_) server().answerByRules(command);
    server().beSilent(0);
    server().beLate(0);
    server().drop();
    passFrames(20);
    // On the login screen the player may have refused the agreement or chosen a closed server: a fresh one forgets that.
    if (GameUi::current().getState() == GameStates::Login) GameUi::current().changeState(GameStates::UpdateState);
  }

  // When all screens are closed, taps must still be able to open a new one.
  void reachBag() {
    constexpr double patience = 120;  // s
    for (const double end = Clock::seconds() + patience; Clock::seconds() < end; passFrames(20)) {
      if (Client::panel("BagPanel")) return;
      if (!isInCity()) {
        approachCity();
        continue;
      }
      GuideManager::skipGuide();
      closeScreens();
      BasicPanel* bar = Client::panel("ToolbarPanel");
      Node* bagButton = bar ? bar->exposed("btnItem5") : nullptr;
      // The player taps anything else, too, since a window that he has opened may lie over the button.
      tap(bagButton && random_.chance(50) ? middleOf(*bagButton) : onSomething());
    }
    giveUp("no tap opens the bag");
  }

  void playFrame() override {
    RandomPlayer::playFrame();
    if (random_.chance(1)) Director::draw();  // without a graphics chip this takes longer than all the rest
  }

  // ---- the player

  Vec2 somewhere() {
    const Size screen = Screen::size();
    return {float(random_.below(size_t(screen.width))), float(random_.below(size_t(screen.height)))};
  }
  Vec2 onSomething() {
    Node* target = randomTarget();
    return target ? middleOf(*target) : somewhere();
  }

  void act() {
    if (GuideManager::isStartGuide() && random_.chance(5)) GuideManager::skipGuide();  // it would take every touch

    const size_t kind = random_.below(100);
    if (kind < 55) return tapOrHold(random_.chance(90) ? onSomething() : somewhere());
    if (kind < 65) return drag();
    if (kind < 70) return pinch();
    if (kind < 80) return type();
    if (kind < 82) return callFromPhone();
    if (kind < 85) return travel();

    std::vector<std::string> names = screenNames();
    names.emplace_back("NoModule");
    const std::string& name = random_.oneOf(names);
    if (kind < 94) return go(toScreen(name));

    log("close " + name);
    if (!isPartOfCity(name)) GameUi::current().closeModule({name});
  }

  void tapOrHold(Vec2 at) {
    const size_t frames = random_.chance(90) ? 0 : random_.below(80);
    log(fmt::format("tap {:.0f} {:.0f} for {} frames", at.x, at.y, frames));
    Touch::began(0, at);
    passFrames(frames);
    if (random_.chance(95)) {
      Touch::ended(0, at);
    } else {
      Touch::cancelled(0);
    }
  }

  void drag() {
    constexpr int moves = 8;
    const Vec2 at = onSomething();
    const Vec2 by = somewhere() - somewhere();
    log(fmt::format("drag {:.0f} {:.0f} by {:.0f} {:.0f}", at.x, at.y, by.x, by.y));
    dragFrom(at, by, moves, random_.chance(30) ? 10 : 0);
  }

  void pinch() {
    log("pinch");
    for (int finger : {0, 1}) Touch::began(finger, onSomething());
    for (int i = 0; i < 10; ++i) {
      Touch::moved(int(random_.below(3)), somewhere());  // at times a third finger, which has never come down
      passFrames(random_.below(2));
    }
    const int firstToLeave = int(random_.below(2));
    Touch::ended(firstToLeave, somewhere());
    passFrames(random_.below(3));
    Touch::ended(1 - firstToLeave, somewhere());
  }

  void type() {
    static const std::vector<std::string> keys{"AC Back", "Escape", "Backspace", "D", "F1", "0", "M", "R"};
    const std::string text = random_.text();
    log("type " + text.substr(0, 40));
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
    log(fmt::format("travel {} {} {}", kind, tile.x, tile.y));
    if (kind < 5) {
      go(toRandomActivity());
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
      go(toRandomHero());
    }
  }

  void callFromPhone() {
    static const std::vector<PhoneEvent> events{AppEvent::PHONE_ENTER_BACKGROUND, AppEvent::PHONE_ENTER_FOREGROUND,
                                                AppEvent::PHONE_SDK_LOGIN, AppEvent::PHONE_SDK_LOGOUT,
                                                AppEvent::PHONE_RECORDER_COMPLETE};
    const PhoneEvent& event = random_.oneOf(events);
    log(fmt::format("the phone calls {}", event.phoneFunction));
    onPhoneCall(event.phoneFunction, random_.text());
    if (random_.chance(10)) Clock::step(double(random_.below(20'000)));  // the phone sleeps
  }

  // ---- the server

  void disturb() {
    const size_t kind = random_.below(100);
    const int command = random_.oneOf(commands_);
    if (kind < 25) {
      repeatOldMessage();
    } else if (kind < 50) {
      const Json message = random_.message(typeOf(command));
      log(fmt::format("push {} {}", command, textOf(message)));
      server().push(command, message.dump());
    } else if (kind < 70) {
      const Json message = random_.chance(20) ? Json() : random_.message(typeOf(command));
      log(fmt::format("answer {} with {}", command, textOf(message)));
      server().answer(command, message.dump());
    } else if (kind < 80) {
      log(fmt::format("answer {} properly", command));
      server().answerByRules(command);
    } else if (kind < 90) {
      sendDamagedFrame(command);
    } else if (kind == 90) {
      log("drop, and he plays on without a link");
      loseLinkAndDeclineNewOne();
    } else if (kind == 91) {
      log("drop");
      server().drop();
    } else if (kind == 92) {
      log("a new day");
      server().beginDay();
    } else if (kind == 93) {
      giveOrTakeSomething();
    } else {
      const bool isSilent = kind % 2 != 0;
      const auto seconds = double(random_.below(kind < 98 ? 5 : 200));
      log(fmt::format("{} {}", isSilent ? "silent" : "late", seconds));
      if (isSilent) {
        server().beSilent(seconds);
      } else {
        server().beLate(seconds);
      }
    }
  }

  void repeatOldMessage() {
    auto [command, message] = random_.oneOf(said_);
    for (size_t places = random_.below(3); places > 0; --places) random_.spoil(typeOf(command), message);
    log(fmt::format("say again {} {}", command, textOf(message)));
    server().push(command, message.dump());
  }

  void sendDamagedFrame(int command) {
    const Message message = fromJson(typeOf(command), random_.message(typeOf(command)));
    const bool isPacked = random_.chance(30);
    std::string frame = FrameCodec::toClient({{Schemas::moduleOf(command), command, message}}, isPacked);
    for (size_t changes = random_.below(4); changes > 0; --changes)
      frame[random_.below(frame.size())] ^= char(1 << random_.below(8));
    if (random_.chance(20)) frame.resize(random_.below(frame.size()));
    log(fmt::format("send {} damaged, {} bytes", command, frame.size()));
    server().sendFrame(frame);
  }

  void giveOrTakeSomething() {
    log("gifts");
    server().give(
        {{GamePowerConfig::Item, randomItem(), int64_t(random_.below(20)) - 5},
         {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, int64_t(random_.below(20'000)) - 10'000}});
  }

  // An answer that the server's rules have given is lost, comes twice, or is wrong in a few places. Returns how often
  // it comes.
  int loseRepeatOrSpoil(int command, Json& message) {
    const size_t times = random_.below(10);
    if (times < 3) {
      log(fmt::format("{} comes {} times", command, times));
      return int(times);
    }
    for (size_t places = 1 + random_.below(3); places > 0; --places) random_.spoil(typeOf(command), message);
    log(fmt::format("spoil {} {}", command, textOf(message)));
    return StandInServer::passOn;
  }

  static std::string typeOf(int command) { return Schemas::typeName(command, Way::S2C); }

  std::vector<int> commands_;  // all that the server can say
  // Some of what the server has said by its rules; at first an answer to the login.
  std::vector<std::pair<int, Json>> said_{{NetChannel::LOG_IN_AT_GATE, Json::object()}};
};

}  // namespace

std::unique_ptr<RandomPlayer> makeMonkey(unsigned seed) { return std::make_unique<Monkey>(seed); }
