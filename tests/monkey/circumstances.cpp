// What may befall any random player, if it is named: ./monkey buyer 1 40 away. Several may, as in `phone operator`. Each
// player must be as content as in fair weather.
#include <fmt/format.h>

#include <filesystem>
#include <stdexcept>
#include <thread>

#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/modules/trade.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "monkey/older_tables.h"
#include "monkey/random_player.h"
#include "monkey/seen.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "play/client.h"

const RandomPlayer::Circumstance RandomPlayer::circumstances[] = {
    // The phone calls him away, or ends the client.
    {"away", &RandomPlayer::takePhone, &RandomPlayer::goAway, "phone"},
    // His phone does a lot by itself.
    {"phone", &RandomPlayer::useScreen, &RandomPlayer::usePhone, "phone"},
    // All that the server says comes 1 to 3 s late.
    {"slow", nullptr, &RandomPlayer::slowDown},
    // The server has had an update.
    {"newer", &RandomPlayer::missUpdate, nullptr, "tables"},
    // He goes to pay, to a chat or into a battle.
    {"covered", nullptr, &RandomPlayer::lookElsewhere},
    // He does on another phone what he has done here.
    {"phone2", nullptr, &RandomPlayer::actOnOtherPhone},
    // What he is busy with ends within seconds.
    {"ends", nullptr, &RandomPlayer::comeToAnEnd},
    // He holds as much as the rules allow.
    {"years", &RandomPlayer::growOld, nullptr},
    // The link is slow, silent for a while, or dead.
    {"network", &RandomPlayer::goOutside, &RandomPlayer::losePart},
    // Each picture takes his phone 0.03 to 3 s.
    {"stutter", &RandomPlayer::takeOldPhone, &RandomPlayer::tapAgain},
    // The server's operator is at work.
    {"operator", &RandomPlayer::beginOperation, &RandomPlayer::operate, "tables"},
    // Updates come, and are taken back, while he starts, waits at the login and plays.
    {"update", &RandomPlayer::takeUpdates, &RandomPlayer::meetUpdate, "phone"},
};

bool RandomPlayer::letBefall(std::string_view name) {
  const auto* one = std::ranges::find(circumstances, name, &Circumstance::name);
  if (one == std::end(circumstances)) return false;
  for (const Circumstance* other : befalling_) {
    if (!one->replaces.empty() && one->replaces == other->replaces) {
      throw std::invalid_argument(
          fmt::format("{} and {} can't go together: both replace his {}", other->name, name, one->replaces));
    }
  }
  befalling_.push_back(one);
  return true;
}

void RandomPlayer::befall() {
  constexpr int often = 8;  // percent of his taps
  for (const Circumstance* one : befalling_) {
    if (!one->befalls || isSpared_ || !Client::isAt(GameStates::Scene)) continue;
    const bool isAlways = one->befalls == &RandomPlayer::slowDown || one->befalls == &RandomPlayer::tapAgain;
    if (isAlways || fate_.chance(often)) (this->*one->befalls)();
  }
}

bool RandomPlayer::noteAnswer(int command) {
  constexpr double latest = 3.2;  // s
  const int module = Schemas::moduleOf(command);
  if (command == snapshot) unheard_.clear();  // its answer tells all
  const double before = std::exchange(answered_[module], Clock::seconds());
  return unheard_.contains(module) || (slowness_ > 0 && before > Clock::seconds() - latest) ||
         (network_ && network_->heldFor() > -latest);
}

void RandomPlayer::takeOldPhone() { isOldPhone_ = true; }
// Most pictures take up to a fifth of a second, some up to three.
void RandomPlayer::stutter() { stall_ = int(fate_.below(fate_.chance(5) ? 120 : 8)); }

// Nothing has happened, so he taps once more. What the first tap has paid for mustn't be bought twice.
void RandomPlayer::tapAgain() {
  constexpr size_t noticed = 15;  // frames
  if (size_t(stall_) < noticed || isPatient_) return;
  say("tap again");
  for (size_t wait = fate_.below(noticed); wait > 0; --wait) pass(1);
  down(tapped_);
  pass(touch);
  up(tapped_);
  pass(second);
  const std::vector<std::string> sent = server().sent();
  std::set<std::string> paid;
  for (size_t i = sentBefore_; i < sent.size(); ++i) {
    if (hasOrdered(std::atoi(sent[i].c_str())) && !paid.insert(sent[i]).second)
      report("a second tap during a stall asks again", sent[i]);
  }
}

void RandomPlayer::slowDown() {
  slowness_ = 1 + double(fate_.below(20)) / 10;
  server().beLate(slowness_);
}

double RandomPlayer::lateness() const { return std::max(slowness_, network_ ? network_->heldFor() : 0); }

void RandomPlayer::goOutside() {
  network_.emplace(server().port(), fate_);
  server().page("Server.GetServerList", network_->address() + ",一区,桃园结义,1,1,1700000000");
}

std::string RandomPlayer::wayTo(uint16_t port) {
  if (!network_) return fmt::format("127.0.0.1,{}", port);
  network_->lead(port);
  return network_->address();
}

void RandomPlayer::losePart() {
  static const std::vector<int> lengths{2, 8, 20, 90};  // s; after 15 the client gives up a link that doesn't answer
  const int length = fate_.oneOf(lengths);
  const size_t kind = fate_.below(5);
  if (kind == 0) {
    say("the link ends");
    network_->cut();
  } else if (kind > 2) {
    say(fmt::format("another network, and the old link is silent for {} s", length));
    network_->holdOldLinks(length);
  } else {
    say(fmt::format("no network for {} s", length));
    network_->hold(length);
  }
}

void RandomPlayer::passBytes() {
  if (isSpared_) network_->calmDown();
  network_->poll();
  if (network_->takeLate())
    report("a request arrives late", "the client had given up its link, and opened another one");
  if (GameConfig::run().isConnected) return;
  mayMissGains_ = true;
  std::this_thread::sleep_for(std::chrono::milliseconds(1));  // a name is looked up in real time
}

void RandomPlayer::missUpdate() {
  olderTables_ = (std::filesystem::temp_directory_path() / fmt::format("older_tables_{}", getpid())).string();
  say("the tables lack" + writeOlderTables(olderTables_, fate_));
  server().keepTables();
}

// A question, a show or a battle lies before him: he sees to that first.
bool RandomPlayer::isSomethingInFront() {
  const bool isCovered = std::ranges::any_of(Client::popups(), [](auto& name) { return name.starts_with("UI"); });
  return isCovered || !EffectQueueManager::isComplete() || Client::panel("BattlePanel");
}

void RandomPlayer::lookElsewhere() {
  pass(second);  // until what he has tapped is open
  if (isSomethingInFront()) return;
  const size_t kind = fate_.below(3);
  if (kind == 2) {
    say("a battle comes");
    server().ask(50000, R"({"type": 8, "id": 10408, "infos": [{"post": 1, "typeid": 101, "num": 110}]})");
    pass(3 * second);
    while (isFighting()) pass(second);
  } else {
    const std::string there(kind == 0 ? Modules::RechargeModule.name : Modules::ChatModule.name);
    say("go to " + there + " and back");
    {
      CausedByPlayer scope;
      GameUi::current().openModule({.moduleName = there});
    }
    pass(2 * second);
    if (kind == 0 && fate_.chance(50)) server().ask(240000, R"({"cdkey": "pay30"})");  // he has paid 30 yuan
    pass(3 * second);
    GameUi::current().closeModule({there});
  }
  pass(second);
}

void RandomPlayer::actOnOtherPhone() {
  for (const std::string& one : server().sent())
    if (const int command = std::atoi(one.c_str()); command > snapshot && command != signOfLife) deeds_.insert(one);
  if (deeds_.empty()) return;
  const std::string& deed = *std::next(deeds_.begin(), int(fate_.below(deeds_.size())));
  const int command = std::atoi(deed.c_str());
  say("on another phone: " + deed);
  unheard_.insert(Schemas::moduleOf(command));
  server().askElsewhere(command, deed.substr(deed.find(' ')));
  pass(fate_.below(second));
}

void RandomPlayer::beginDay() {
  say("a day begins");
  server().beginDay();
  server().ask(signOfLife, "{}");  // so it counts as a day on which he has played, even if the next begins at once
}

void RandomPlayer::comeToAnEnd() {
  constexpr int before = 3;  // s
  const auto& activities = proxy<LimitedActivityProxy>().getLimitActivityInfo();
  const size_t kind = fate_.below(10);
  if (kind == 0) {
    beginDay();
  } else if (kind < 4 && !activities.empty()) {
    const int id = fate_.oneOf(activities).activityId;
    say(fmt::format("activity {} ends in {} s", id, before));
    server().planActivity(id, 0, before);
  } else if (const int end = chooseEnd(); end > before) {
    constexpr int part = 30;  // for a longer one, or without a sign of life, the link would count as lost
    say(fmt::format("{} s pass, until {} s before an end", end - before, before));
    for (int left = end - before; left > 0; left -= part) {
      Clock::step(std::min(left, part));
      server().ask(signOfLife, "{}");
      pass(1);
    }
  }
  pass(fate_.below(3 * second));
}

// The seconds of a countdown that he sees, or else until something that the server has planned: a war, a season, the
// arrival of an army. 0: none.
int RandomPlayer::chooseEnd() {
  constexpr int day = 86'400;
  const auto known = Seen::now().timesLeft();
  pass(second);
  std::vector<int> ends;
  for (const auto& [widget, left] : Seen::now().timesLeft())  // what stands still tells how long something would take
    if (auto was = known.find(widget); was != known.end() && left < was->second) ends.push_back(left);
  if (ends.empty()) ends = server().untilEvents();
  std::erase_if(ends, [](int seconds) { return seconds > day; });
  return ends.empty() ? 0 : fate_.oneOf(ends);
}

void RandomPlayer::growOld() {
  constexpr int letters = 500;
  constexpr int untilAnswered = 60;  // s, in which 关羽 writes back to each of them
  say("he has played for years");
  equip();
  for (const char* gift : {"addallhero 3", "addallbaoju 20", "alljunshi 10", "addallod 20", "as 100000"})
    gmCommand(gift);
  for (int letter = 0; letter < letters; ++letter) {
    server().ask(160003,
                 Json{{"name", {"关羽"}}, {"title", fmt::format("第{}封信", letter)}, {"context", "安好"}}.dump());
  }
  Clock::step(untilAnswered);
}
