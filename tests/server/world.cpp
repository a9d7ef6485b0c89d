#include "server/world.h"

#include <fmt/format.h>

#include <filesystem>

#include "framework/config_data_manager.h"
#include "game/net_channel.h"
#include "game/proxy/start/system_proxy.h"
#include "game/refusals.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "server/activities.h"
#include "server/bonuses.h"
#include "server/fight.h"
#include "support/folders.h"

void addTimetableRules(World& world);

namespace {

constexpr int64_t kDay = 86'400;
constexpr int64_t kTimeZone = 8 * 3600;
constexpr int kIgnored = -10;  // a refusal of which the client says nothing

const std::filesystem::path kFolder = inSource("tests/server/world");

Json read(const std::filesystem::path& file) try {
  return Json::parse(Files::readFile(file.string()));
} catch (const std::invalid_argument& wrong) {
  throw std::invalid_argument(file.string() + ": " + wrong.what());
}

// The answer to a command that has no rule. After three messages without any answer the client would hold back all
// others.
Json withoutRule(int command) {
  if (command == NetChannel::LEAVE_GATE_QUEUE || command == NetChannel::LOG_EVENT)
    return {};  // the client waits for no answer to these
  logger::error("the stand-in server has no rule for {}", command);
  return hasField(Schemas::typeName(command, Way::S2C), "rs") ? Json{{"rs", kIgnored}} : Json::object();
}

// Runs a rule. A mistake in it ends only what it was doing, never the server.
template <class Do>
bool guarded(World& world, const std::string& what, Do&& act) {
  try {
    world.cast.updateSelf(world.player);
    act();
    return true;
  } catch (const std::exception& wrong) {
    reportFault(fmt::format("the stand-in server's {}: {}", what, wrong.what()));
    return false;
  }
}

// What follows from all that has happened.
void followUp(World& world) {
  world.player.sumUp();
  for (const auto& rule : world.afterEach) guarded(world, "rule after each", rule);
}

// The client has to have words for each refusal.
void checkWords(int command, const Json& answer) {
  for (const char* field : {"rc", "rs"}) {
    const int code = answer.is_object() ? answer.value(field, 0) : 0;
    if (code >= 0 || code == kIgnored || Refusals::textFor(command, code)) continue;
    const std::string key = fmt::format("{}{}", command, code);
    if (!ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", key}}))
      reportFault("a refusal has no words in ErrorCodeConfig: " + key);
  }
}

constexpr int64_t kFirstNewRole = 1LL << 33;  // above the ids of all other players

// A player may be like another one but for some attributes and perhaps the name: {"like": "player", "attributes":
// {"114": 0}}. One whose id is "new" has just come into the world.
Json readPlayer(const std::string& name) {
  Json player = read(kFolder / "players" / (name + ".json"));
  if (Json& actor = player["actorInfo"]; actor["playerId"] == "new") {
    actor["playerId"] = std::to_string(kFirstNewRole + Clock::now());
    actor["roleCreateTime"] = Clock::now();
  }
  if (!player.contains("like")) return player;

  Json other = readPlayer(player["like"]);
  for (Json& attr : other["actorInfo"]["attrInfos"]) {
    const std::string id = std::to_string(attr["typeid"].get<int>());
    attr["value"] = player["attributes"].value(id, attr["value"].get<int64_t>());
  }

  if (player.contains("name")) other["actorInfo"]["name"] = player["name"];
  return other;
}

}  // namespace

Json WorldData::readAll() {
  Json all;
  for (const auto& file : std::filesystem::directory_iterator(kFolder))
    if (file.path().extension() == ".json") all[file.path().stem().string()] = read(file.path());
  return all;
}

std::string World::playerFileOf(const std::string& account) {
  for (const auto& file : std::filesystem::directory_iterator(kFolder / "players")) {
    std::string name = file.path().stem();
    if (account == name || account.starts_with(name + "_")) return name;  // phones add the publisher's channel
  }
  return "player";
}

World::World(const std::string& file)
    : playerFile(file), player(readPlayer(file)), cast(data.cast, data.legions, player) {
  addOwnBonuses(*this);
  player.sumUp();  // some rules read his attributes when they are added: the hospital, what the city yields
  heard_ = now();
  beforeLogin.push_back([this] { callWhileAway(); });

  activities = std::make_shared<Activities>(*this);
  addTimetableRules(*this);  // first, since other rules ask when an activity opens
  for (auto add : {addStartRules, addPlayerRules, addCityRules, addArmyRules, addHeroesRules, addGearRules,
                   addWorldRules, addWarRules, addSocialRules, addLegionRules, addTradeRules, addEventsRules})
    add(*this);

  constexpr int64_t sinceMonday = 3;  // days from a Monday to the first day that clocks count
  day_ = (now() + kTimeZone) / kDay + sinceMonday;
  player.sumUp();
  player.takeChanges();  // the first login tells all of these changes
  awaitMidnight();
  awaitMinute();
}

// A client says something each minute, and after two silent ones it logs in anew: a longer silence is the player's.
bool World::isAway() const {
  constexpr int64_t silence = 150;
  return now() - heard_ > silence;
}

void World::awaitMinute() {
  constexpr int64_t minute = 60;
  after(minute, [this] {
    if (isAway()) callWhileAway();
    awaitMinute();
  });
}

void World::callWhileAway() {
  for (const auto& rule : whileAway) guarded(*this, "rule for who is away", rule);
}

void World::awaitMidnight() {
  after(kDay - (now() + kTimeZone) % kDay, [this] {
    beginDay();
    awaitMidnight();
  });
}

void World::beginDay() {
  constexpr int daysAWeek = 7;
  // The last deeds belong to the day that ends, and so does a fight that the player still watches.
  for (auto& [id, battle] : shared.of<KeptFights>()) battle.end();
  followUp(*this);

  pushState(SystemProxy::NEW_DAY, Json::object());  // the client counts anew before it hears what the day brings
  if (wasHereToday())
    for (const auto& rule : onDayOver) guarded(*this, "rule for a day's end", rule);
  ++day_;
  const bool isMonday = day_ % daysAWeek == 0;
  player.beginDay(now(), isMonday);
  for (const auto& rule : onNewDay) guarded(*this, "rule for a new day", rule);
}

void World::push(int command, Json message) { pushed_[++lastPushed_] = {command, std::move(message)}; }

void World::pushState(int command, Json message, const char* of) {
  std::string which = *of ? message.at(of).dump() : "";
  int64_t& latest = states_[{command, std::move(which)}];
  pushed_.erase(latest);  // the client needn't hear the older one
  push(command, std::move(message));
  latest = lastPushed_;
}

int64_t World::now() const { return Clock::now(); }

void World::setClock(int64_t time) {
  const int64_t change = time - now();
  Clock::step(double(change));
  clockAhead_ += change;
  while (runNextEvent()) unsay();
}

bool World::isCatchingUp(int64_t seconds) const { return late_ >= seconds; }

int World::after(int64_t seconds, std::function<void()> event) {
  events_[{now() + std::max<int64_t>(seconds, 0), ++lastEvent_}] = std::move(event);
  return lastEvent_;
}

std::vector<int> World::untilEvents() const {
  std::vector<int> all;
  for (const auto& [when, event] : events_) all.push_back(int(when.first - now()));
  return all;
}

void World::cancel(int event) {
  std::erase_if(events_, [event](const auto& entry) { return entry.first.second == event; });
}

bool World::runNextEvent() {
  if (events_.empty() || events_.begin()->first.first > now()) return false;

  isSettled_ = false;
  const auto next = events_.extract(events_.begin());
  late_ = now() - next.key().first;
  Clock::step(-double(late_));
  guarded(*this, "event", [&] {
    player.settle(now());
    next.mapped()();
  });
  Clock::step(double(std::exchange(late_, 0)));
  return true;
}

World::Messages World::poll() {
  while (runNextEvent()) {
  }
  return isSettled_ && pushed_.empty() ? Messages{} : takeSaid();
}

Json World::failure(int command) {
  constexpr int failed = -500;
  for (const char* result : {"rs", "rc", "result"})
    if (hasField(Schemas::typeName(command, Way::S2C), result)) return {{result, failed}};
  return Json::object();
}

Json World::ask(int command, const Json& request) {
  const Answering& answering = rules_.at(command);
  return answering.rule(answering.isPartial ? request : whole(Schemas::typeName(command, Way::C2S), request));
}

void World::catchUp(int command) {
  while (runNextEvent()) {  // the phone may have slept
  }

  player.settle(now());
  if (isAway()) callWhileAway();
  heard_ = now();

  // Lower commands are also sent before a login.
  bool& isHere = player.today.of<Seen>().isHere;
  if (command >= NetChannel::LOGIN_SNAPSHOT && !isHere) {
    isHere = true;
    for (const auto& begin : onFirstToday) guarded(*this, "rule for the day's first look", begin);
    // The gifts are told before the command's rule runs. Otherwise its first payment would tell them, and also each
    // record that it is about to change (Holdings::change): the client would keep the old values.
    pushChanges();
  }
}

void World::addRule(int command, Answering answering) {
  if (!rules_.emplace(command, std::move(answering)).second) reportFault(fmt::format("{} has two rules", command));
}

World::Messages World::handle(int command, const Json& request) {
  catchUp(command);
  Json answer;
  const size_t had = player.gained.size();

  player.isAsking = true;
  if (!rules_.contains(command)) {
    answer = withoutRule(command);
  } else if (guarded(*this, fmt::format("rule for {} {}", command, request.dump().substr(0, 300)),
                     [&] { answer = ask(command, request); })) {
    checkWords(command, answer);
  } else {
    answer = failure(command);
  }
  player.isAsking = false;

  const Gains gains(player.gained.begin() + int64_t(had), player.gained.end());
  for (const auto& rule : onGained) guarded(*this, "rule for gains", [&] { rule(command, gains); });

  auto said = takeSaid();
  isSettled_ = false;  // the next poll looks once more for what follows
  if (!answer.is_null()) said.emplace_front(command, std::move(answer));
  return said;
}

void World::unsay() {
  pushed_.clear();
  states_.clear();
}

void World::pushChanges() {
  for (auto& [command, message] : player.takeChanges()) push(command, std::move(message));
}

World::Messages World::takeSaid() {
  followUp(*this);
  pushChanges();
  isSettled_ = pushed_.empty();

  Messages said;
  for (auto& [order, message] : pushed_) said.push_back(std::move(message));
  unsay();
  return said;
}
