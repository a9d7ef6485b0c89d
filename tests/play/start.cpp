// The client's start, and what it runs on: a window, an account, a phone.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include "game/game_config.h"
#include "game/phone_event.h"
#include "platform/core/clock.h"
#include "platform/scene/director.h"
#include "play/client.h"
#include "play/play.h"
#include "play/words.h"

void Play::start(Words& words) {
  const std::map<std::string, GameStates> stages{
      {"", GameStates::Scene}, {"login", GameStates::Login}, {"update", GameStates::UpdateState}};
  const std::string until = words.takeRest();
  const auto stage = stages.find(until);
  if (stage == stages.end()) throw Failed{"start, start login or start update", until};
  if (Director::isOpen()) throw Failed{"the first start", "an open window"};

  auto reach = [this](GameStates state) {
    constexpr double patience = 60;  // s
    tryFor(patience, [state] {
      if (!Client::isAt(state)) throw Failed{"the client to get there", namesShown()};
    });
  };

  Client::start(frameSize_, server_);
  if (stage->second == GameStates::UpdateState) return;
  reach(GameStates::Login);
  if (stage->second == GameStates::Login) return;
  logIn();
  reach(GameStates::Scene);
}

// Logs in as a player does. On a phone the publisher's kit tells the account.
void Play::logIn() {
  tryFor(5, [] {  // the list of servers comes over the network
    if (GameConfig::run().serverId == 0) throw Failed{"a server to log in to", "none"};
  });

  if (phone_) {
    carryOut(fmt::format(R"(phone tells sdkLoginSuccess {{"userId": "{}", "platformChanleId": "1"}})", account_));
  } else {
    carryOut("type draft LoginPanel inputPanel/editBox " + account_);
  }
  carryOut("tap LoginPanel loginBtn");
}

void Play::setFrame(Words& words) {
  const float width = words.takeNumber("a width");
  frameSize_ = {width, words.takeNumber("a height")};
  Client::stop();
}

void Play::resize(Words& words) {
  const int width = int(words.takeNumber("a width"));
  const int height = int(words.takeNumber("a height"));
  SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), width, height);
  frame();
}

void Play::account(Words& words) {
  account_ = words.takeWord("an account");
  server_.play(account_);
  Client::stop();
}

void Play::phone(Words& words) {
  const char* known = "android, ios, none, tells, answers or sleeps";
  const std::string what = words.takeWord(known);

  if (what == "tells") {
    const std::string event = words.takeWord("an event");
    onPhoneCall(event, words.takeRest());
    return frame();
  }
  if (what == "sleeps") return Clock::step(words.takeNumber("seconds"));
  if (what == "answers" && phone_) {
    const std::string method = words.takeWord("a method");
    phone_->boolAnswers[method] = words.takeRest() == "true";
    return;
  }

  // Otherwise it is what the next start runs on.
  const std::map<std::string, Phone> kinds{{"android", Phone::ANDROID}, {"ios", Phone::IOS}, {"none", Phone::NONE}};
  const auto kind = kinds.find(what);
  if (kind == kinds.end()) throw Failed{known, what};
  Client::stop();
  phone_.reset();
  if (kind->second == Phone::NONE) return;
  phone_.emplace(kind->second);
  phone_->textAnswers["getPhoneInfo"] = words.isAtEnd() ? "{}" : words.takeRest();
}
