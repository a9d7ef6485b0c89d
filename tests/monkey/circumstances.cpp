// What may befall any random player, if it is named: ./monkey buyer 1 40 away. Several may, as in `phone operator`. The
// players judge as strictly as without any.
#include <fmt/format.h>
#include <unistd.h>

#include <filesystem>
#include <stdexcept>
#include <thread>

#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/modules/trade.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "monkey/older_tables.h"
#include "monkey/random_player.h"
#include "monkey/seen.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "play/client.h"

const RandomPlayer::Circumstance RandomPlayer::circumstances[] = {
    // The phone calls the player away, or ends the client.
    {.name = "away",
     .prepare = &RandomPlayer::takeAndroidPhone,
     .happen = &RandomPlayer::leaveForAWhile,
     .replaces = "phone"},
    // The phone does a lot by itself.
    {.name = "phone",
     .prepare = &RandomPlayer::takePhoneWithTouchscreen,
     .happen = &RandomPlayer::letPhoneInterfere,
     .replaces = "phone"},
    // All that the server says comes 1 to 3 s late.
    {.name = "slow", .happen = &RandomPlayer::delayServer, .happensAfterEachTap = true},
    // The server has had an update of the tables that the client hasn't.
    {.name = "newer", .prepare = &RandomPlayer::missTableUpdate, .replaces = "tables"},
    // The player goes to pay, to a chat or into a battle, and comes back.
    {.name = "covered", .happen = &RandomPlayer::lookElsewhere},
    // The player does on another phone what he has done here.
    {.name = "phone2", .happen = &RandomPlayer::repeatRequestOnOtherPhone},
    // What the player is busy with ends within seconds.
    {.name = "ends", .happen = &RandomPlayer::comeToAnEnd},
    // The player owns as much as the rules allow.
    {.name = "years", .prepare = &RandomPlayer::ownMuch},
    // The link is slow, silent for a while, or dead.
    {.name = "network", .prepare = &RandomPlayer::takeBadNetwork, .happen = &RandomPlayer::disturbNetwork},
    // Each picture takes the phone 0.03 to 3 s.
    {.name = "stutter",
     .prepare = &RandomPlayer::takeSlowPhone,
     .happen = &RandomPlayer::tapAgainDuringStall,
     .happensAfterEachTap = true},
    // The server's operator is at work.
    {.name = "operator",
     .prepare = &RandomPlayer::beginOperation,
     .happen = &RandomPlayer::actAsOperator,
     .replaces = "tables"},
    // Updates come, and are taken back, while the client starts, waits at the login and plays.
    {.name = "update",
     .prepare = &RandomPlayer::awaitUpdates,
     .happen = &RandomPlayer::meetUpdate,
     .replaces = "phone"},
};

bool RandomPlayer::isCircumstance(std::string_view name) {
  return std::ranges::find(circumstances, name, &Circumstance::name) != std::end(circumstances);
}

void RandomPlayer::addCircumstance(std::string_view name) {
  const Circumstance& added = *std::ranges::find(circumstances, name, &Circumstance::name);
  for (const Circumstance* other : chosenCircumstances_) {
    if (!added.replaces.empty() && added.replaces == other->replaces) {
      throw std::invalid_argument(
          fmt::format("{} and {} can't go together: both replace the {}", other->name, name, added.replaces));
    }
  }
  chosenCircumstances_.push_back(&added);
}

void RandomPlayer::letCircumstancesHappen() {
  constexpr int often = 8;  // percent of the taps
  for (const Circumstance* circumstance : chosenCircumstances_) {
    if (!circumstance->happen || isUndisturbed_ || !Client::isAt(GameStates::Scene)) continue;
    if (circumstance->happensAfterEachTap || fate_.chance(often)) (this->*circumstance->happen)();
  }
}

// A question, a show or a battle lies before the player, who sees to that first.
bool RandomPlayer::isSomethingInFront() {
  const bool isCovered =
      std::ranges::any_of(Client::popups(), [](const std::string& name) { return name.starts_with("UI"); });
  return isCovered || !EffectQueueManager::isComplete() || Client::panel("BattlePanel");
}

void RandomPlayer::openScreen(const std::string& name) {
  CausedByPlayer cause;
  GameUi::current().openModule({.moduleName = name});
}

// ---- what the client may not know yet

bool RandomPlayer::mayBeOutdated(int command) {
  constexpr double longestDelay = 3.2;  // s; delayServer() chooses less
  const int module = Schemas::moduleOf(command);
  const bool wasUsedElsewhere = command != NetChannel::LOGIN_SNAPSHOT && modulesUsedElsewhere_.contains(module);
  const bool isLastAnswerLate = serverDelay_ > 0 && answerTimes_[module] > Clock::seconds() - longestDelay;
  const bool wasJustHeld = network_ && network_->secondsHeld() > -longestDelay;
  return wasUsedElsewhere || isLastAnswerLate || wasJustHeld;
}

void RandomPlayer::noteAnswer(int command) {
  if (command == NetChannel::LOGIN_SNAPSHOT) modulesUsedElsewhere_.clear();  // it tells all
  answerTimes_[Schemas::moduleOf(command)] = Clock::seconds();
}

double RandomPlayer::secondsLate() const { return std::max(serverDelay_, network_ ? network_->secondsHeld() : 0); }

// ---- slow

void RandomPlayer::delayServer() {
  serverDelay_ = 1 + double(fate_.below(20)) / 10;
  server().beLate(serverDelay_);
}

// ---- stutter

void RandomPlayer::takeSlowPhone() { isPhoneSlow_ = true; }

// Most pictures take up to a fifth of a second, some up to three.
void RandomPlayer::chooseStall() { framesToSkip_ = int(fate_.below(fate_.chance(5) ? 120 : 8)); }

// Nothing has happened since the last tap, so the player taps once more. What the first tap has paid for mustn't be
// bought twice.
void RandomPlayer::tapAgainDuringStall() {
  constexpr size_t noticeable = 15;  // frames
  if (size_t(framesToSkip_) < noticeable || isPatient_) return;

  log("tap again");
  for (size_t wait = fate_.below(noticeable); wait > 0; --wait) passFrames(1);
  touch(lastTap_);
  passFrames(second);

  std::set<std::string> known;
  for (const std::string& order : sentOrders(sentBeforeTap_)) {
    const bool isFirst = known.insert(order).second;
    if (!isFirst) report("a second tap during a stall asks again", order);
  }
}

// ---- network

void RandomPlayer::takeBadNetwork() {
  network_.emplace(server().port(), fate_);
  server().page("Server.GetServerList", network_->address() + ",一区,桃园结义,1,1,1700000000");
}

std::string RandomPlayer::addressOf(uint16_t port) {
  if (!network_) return fmt::format("127.0.0.1,{}", port);
  network_->leadTo(port);
  return network_->address();
}

void RandomPlayer::disturbNetwork() {
  static const std::vector<int> lengths{2, 8, 20, 90};  // s; after 15 the client gives up a link that doesn't answer
  const int length = fate_.oneOf(lengths);
  const size_t kind = fate_.below(5);
  if (kind == 0) {
    log("the link ends");
    network_->cut();
  } else if (kind > 2) {
    log(fmt::format("another network, and the old link is silent for {} s", length));
    network_->holdOldLinks(length);
  } else {
    log(fmt::format("no network for {} s", length));
    network_->hold(length);
  }
}

void RandomPlayer::passNetworkTraffic() {
  if (isUndisturbed_) network_->calmDown();
  network_->poll();
  if (network_->takeLateRequest())
    report("a request arrives late", "the client had given up its link, and opened another one");

  if (GameConfig::run().isConnected) return;
  mayMissGains_ = true;
  std::this_thread::sleep_for(std::chrono::milliseconds(1));  // a name is looked up in real time
}

// ---- newer

void RandomPlayer::missTableUpdate() {
  const std::string folder = fmt::format("older_tables_{}", getpid());
  olderTablesFolder_ = (std::filesystem::temp_directory_path() / folder).string();
  const OlderTables tables(fate_);
  tables.write(olderTablesFolder_);
  log("the tables lack" + tables.missingRows());
  server().keepTables();
}

// ---- covered

void RandomPlayer::lookElsewhere() {
  enum Place : size_t { SHOP, CHAT, BATTLE, PLACES };

  passFrames(second);  // until what the player has tapped is open
  if (isSomethingInFront()) return;

  const size_t place = fate_.below(PLACES);
  if (place == BATTLE) {
    log("a battle comes");
    server().ask(BattleProxy::FIGHT, R"({"type": 8, "id": 10408, "infos": [{"post": 1, "typeid": 101, "num": 110}]})");
    passFrames(3 * second);
    while (isFighting()) passFrames(second);
  } else {
    const std::string screen(place == SHOP ? Modules::RechargeModule.name : Modules::ChatModule.name);
    log("go to " + screen + " and back");
    openScreen(screen);
    passFrames(2 * second);
    const bool hasPaid = place == SHOP && fate_.chance(50);
    if (hasPaid)
      server().ask(ActivityProxy::REDEEM_CODE, R"({"cdkey": "pay30"})");  // a gift code that stands for 30 yuan
    passFrames(3 * second);
    GameUi::current().closeModule({screen});
  }
  passFrames(second);
}

// ---- phone2

void RandomPlayer::repeatRequestOnOtherPhone() {
  for (const std::string& request : server().sent()) {
    const int command = commandOf(request);
    const bool isLogin = command <= NetChannel::LOGIN_SNAPSHOT;
    if (!isLogin && command != BuildingProxy::ASK_FOR_RESOURCES) ownRequests_.insert(request);
  }
  if (ownRequests_.empty()) return;

  const std::string& request = *std::next(ownRequests_.begin(), int(fate_.below(ownRequests_.size())));
  const int command = commandOf(request);
  log("on another phone: " + request);
  modulesUsedElsewhere_.insert(Schemas::moduleOf(command));
  server().askElsewhere(command, request.substr(request.find(' ')));
  passFrames(fate_.below(second));
}

// ---- ends

void RandomPlayer::comeToAnEnd() {
  constexpr int notice = 3;  // s that are left to the player before the end
  const auto& activities = proxy<LimitedActivityProxy>().getLimitActivityInfo();
  const size_t kind = fate_.below(10);
  if (kind == 0) {
    beginDay();
  } else if (kind < 4 && !activities.empty()) {
    const int id = fate_.oneOf(activities).activityId;
    log(fmt::format("activity {} ends in {} s", id, notice));
    server().planActivity(id, 0, notice);
  } else if (const int end = chooseSecondsToAnEnd(); end > notice) {
    log(fmt::format("{} s pass, until {} s before an end", end - notice, notice));
    constexpr int step = 30;  // s; with longer ones, or without a sign of life, the link would count as lost
    for (int left = end - notice; left > 0; left -= step) {
      Clock::step(std::min(left, step));
      server().ask(BuildingProxy::ASK_FOR_RESOURCES, "{}");
      passFrames(1);
    }
  }
  passFrames(fate_.below(3 * second));
}

// The end of a countdown on the screen, or else of something that the server has planned: a war, a season, the arrival
// of an army. 0: there is none within a day.
int RandomPlayer::chooseSecondsToAnEnd() {
  constexpr int day = 86'400;
  const std::map<std::string, int> before = Seen::now().secondsLeft();
  passFrames(second);

  std::vector<int> ends;
  for (const auto& [widget, seconds] : Seen::now().secondsLeft()) {
    auto was = before.find(widget);
    const bool isRunning = was != before.end() && seconds < was->second;  // others tell how long something would take
    if (isRunning) ends.push_back(seconds);
  }
  if (ends.empty()) ends = server().untilEvents();

  std::erase_if(ends, [](int seconds) { return seconds > day; });
  return ends.empty() ? 0 : fate_.oneOf(ends);
}

// ---- years

void RandomPlayer::ownMuch() {
  constexpr int letters = 500;
  constexpr int untilAnswered = 60;  // s, in which 关羽 writes back to each of them

  log("he has played for years");
  giveRiches();
  gmCommand("addallhero 3");
  gmCommand("addallbaoju 20");  // treasures
  gmCommand("alljunshi 10");    // advisers
  gmCommand("addallod 20");     // ordnance
  gmCommand("as 100000");       // soldiers of each kind

  for (int letter = 0; letter < letters; ++letter) {
    const std::string title = fmt::format("第{}封信", letter);
    server().ask(MailProxy::SEND_LETTER, Json{{"name", {"关羽"}}, {"title", title}, {"context", "安好"}}.dump());
  }
  Clock::step(untilAnswered);
}
