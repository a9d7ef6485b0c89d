#include "monkey/random_player.h"

#include <fmt/format.h>
#include <sys/time.h>

#include <iostream>

#include "component/screen/basic_panel.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/modules/heroes.h"
#include "game/modules/start.h"
#include "game/net_channel.h"
#include "game/phone_event.h"
#include "game/player_power_define.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/screen_ways.h"
#include "game/way_home.h"
#include "modules/start/login/login_module.h"
#include "monkey/findings.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

// Ends the process if a frame takes more processor time than this: then the client hangs.
void limitWork(int seconds) {
  itimerval limit{{}, {seconds, 0}};
  setitimer(ITIMER_VIRTUAL, &limit, nullptr);
}

void findTargets(const Node& node, std::vector<Node*>& found) {
  if (!node.isVisible()) return;
  if (node.isTouchEnabled()) found.push_back(const_cast<Node*>(&node));
  for (auto& child : node.children()) findTargets(*child, found);
}

}  // namespace

RandomPlayer::~RandomPlayer() { Client::stop(); }

void RandomPlayer::say(const std::string& what) {
  std::cout << fmt::format("{:8.2f} {}\n", Clock::seconds(), what) << std::flush;
  trail_ += (trail_.empty() ? "" : ", ") + what;
}

void RandomPlayer::report(const std::string& what, const std::string& example) {
  ++found_;
  std::cout << Finding{what, example, trail_}.line() << std::endl;
}

void RandomPlayer::pass(size_t frames) {
  constexpr int longest = 20;  // seconds of the processor that a frame may take, with sanitizers
  // On a phone that stutters he waits until the client has been awake for this long, to see what it shows by then. A
  // mere tap isn't prolonged.
  const bool isTapping = frames <= touch;
  const bool isWaiting = isOldPhone_ && !isSpared_ && !isTapping;
  const double each = Director::frameInterval();
  const double awakeUntil = isWaiting ? Clock::secondsAwake() + double(frames) * each : 0;
  if (isSpared_) stall_ = 0;
  while (frames > 0 || Clock::secondsAwake() < awakeUntil - each / 2) {
    if (frames > 0) --frames;
    if (stall_ > 0) {
      --stall_;
      player_.stall();
      continue;
    }
    limitWork(longest);
    tellClient();
    if (network_) passBytes();
    frame();
    leaveAsAndroidDoes();
    if (isOldPhone_ && !isSpared_) stutter();
    for (const std::string& fault : takeFaults()) throw std::runtime_error("a fault was reported: " + fault);
  }
  limitWork(0);
  // A newer server may have raised what his VIP level spares him, and an upgrade ends earlier than a late answer says.
  const bool mayPayLess = !olderTables_.empty() || lateness() > 0;
  for (const auto& [command, told, paid, isLess] : player_.takeMispaid()) {
    if (knowsPrices_ && !(isLess && mayPayLess) && !unheard_.contains(Schemas::moduleOf(command)))
      report(fmt::format("{} costs something that no button has told", command), fmt::format("{}, not {}", paid, told));
  }
}

bool RandomPlayer::getOn() {
  if (Node* box = Client::popup("UIMessageBox")) {
    Taps::press(box->find("okBtn"));
  } else if (BasicPanel* login = Client::panel("LoginPanel")) {
    Node& root = login->getPanelRoot();
    EditBox& account = root.find("inputPanel/editBox");
    account.setText(account_);
    root.find<CheckBox>("pkPanel/checkBox").setSelected(true);  // the agreement
    auto& module = login->module<LoginModule>();
    const ServerInfo* server = module.getSelectedServer();
    if (server && server->state > BUSY) module.selectServer(module.getServerInfoList().front());  // which is open
    if (phone_ && phone_->phone() != Phone::NONE)
      onPhoneCall("sdkLoginSuccess", R"({"userId": ")" + account_ + R"(", "platformChanleId": "1"})");
    Taps::press(root.find("loginBtn"));
  } else if (Client::isAt(GameStates::Scene)) {
    if (GameConfig::run().isConnected && GameConfig::run().isInitRoleInfo) return true;
    CausedByPlayer scope;
    if (!GameConfig::run().isConnected) NetChannel::send<20301>();  // without a link, any request offers a new one
  }
  return false;
}

void RandomPlayer::loseLink() {
  server().drop();
  pass(10);
  if (Node* box = Client::popup("UIMessageBox")) Taps::press(box->find("cancelBtn"));
}

void RandomPlayer::reachCity() {
  constexpr int patience = 18'000;  // frames
  for (int i = 0; i < patience; i += 10, pass(10))
    if (getOn()) return;
  giveUp("no way leads to the city");
}

bool RandomPlayer::isCity(std::string_view module) {
  return module == Modules::MainSceneModule.name || module == Modules::ToolbarModule.name ||
         module == Modules::RoleInfoModule.name;
}

void RandomPlayer::start(Size window) {
  windowSize_ = window;
  if (!olderTables_.empty()) Files::searchFirst(olderTables_);
  const LogLevel level = logger::level;
  Client::start(window, server());
  logger::level = level;  // phones set their own
}

// When the client asks for a logout, an Android phone starts it again. A player who has left the game does the same.
void RandomPlayer::leaveAsAndroidDoes() {
  auto ends = [](const auto& call) { return call == "gameLogout" || call == "exitApp"; };
  if (!phone_ || std::ranges::none_of(phone_->calls, ends)) return;
  phone_->calls.clear();
  mayMissGains_ = true;
  Client::stop();
  start(windowSize_);
}

void RandomPlayer::enter(Size window) {
  const bool isFirstTime = !std::exchange(hasBegun_, true);
  if (isFirstTime && !befalling_.empty()) {
    server().play(account_);  // now: his login would begin the world anew, without what follows
    for (const Circumstance* one : befalling_)
      if (one->begins) (this->*one->begins)();
  }
  start(window);
  reachCity();
  pass(200);
}

void RandomPlayer::equip() {
  using Power = PlayerPowerDefine;
  std::vector<RewardItem> all;
  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig))
    all.push_back({GamePowerConfig::Item, item.num("ID"), 999});
  for (int resource : {Power::POWER_tael, Power::POWER_iron, Power::POWER_stones, Power::POWER_wood, Power::POWER_food,
                       Power::POWER_gold})
    all.push_back({GamePowerConfig::Resource, resource, 1'000'000});
  all.push_back({GamePowerConfig::Resource, Power::POWER_exp, 300'000});
  server().give(all);
}

void RandomPlayer::getBack() {
  if (!getOn()) {
    reachCity();
    pass(second);  // until the cards have come that a login brings
  }
  while (BasicPanel* card = Client::panel("UnlockNewPanel")) {  // what he hasn't read comes again at each login
    Taps::press(card->getPanelRoot());
    pass(second);
  }
  while (BasicPanel* hero = Client::panel("HeroGetPanel")) {  // and so does a hero whom he hasn't confirmed
    Taps::press(hero->getPanelRoot().find("btnSure"));
    pass(second);
  }
  endGuide();
  closeScreens();
  goHome();  // as after a login, no page of a building stays open
  pass(30);
}

void RandomPlayer::endGuide() {
  if (GuideManager::isStartGuide()) GuideManager::skipGuide();
}

bool RandomPlayer::isFighting() {
  BasicPanel* field = Client::panel("BattlePanel");
  return field && field->getPanelRoot().find("downPanel")->isVisible();
}

void RandomPlayer::closeScreens() {
  for (const std::string& name : GameUi::current().getShowModuleNameList())
    if (!isCity(name)) GameUi::current().closeModule({name});
}

std::vector<std::string> RandomPlayer::screens() {
  std::vector<std::string> names = GameBaseState::current().getModules().getNames();
  std::erase_if(names, [](const std::string& name) {  // these screens come by themselves
    return name == Modules::LoaderModule.name || name == Modules::LoginModule.name;
  });
  return names;
}

void RandomPlayer::giveUp(const std::string& what) {
  std::string shown;
  for (const std::string& panel : Client::shownPanels()) shown += " " + panel;
  throw std::runtime_error(
      fmt::format("{}: state {}, {}, {}, guide {}, shown:{}", what, int(GameUi::current().getState()),
                  GameConfig::run().isConnected ? "connected" : "no link",
                  GameConfig::run().isInitRoleInfo ? "with data" : "no data", GuideManager::getCurGuideId(), shown));
}

Vec2 RandomPlayer::middleOf(const Node& widget) {
  Rect box = widget.worldBox();
  return {box.x + box.width / 2, box.y + box.height / 2};
}

std::string RandomPlayer::nameOf(const Node& widget) {
  std::string path;
  int names = 0;
  for (const Node* node = &widget; node && names < 4; node = node->parent()) {
    if (!node->name().empty()) {
      path = node->name() + (path.empty() ? "" : "/") + path;
      ++names;
    }
  }
  return path;
}

Node* RandomPlayer::something() {
  std::vector<Node*> found;
  if (Director::scene()) findTargets(*Director::scene(), found);
  if (found.empty()) return nullptr;
  Node* chosen = random_.oneOf(found);
  for (int tries = 0; tries < 8 && Touch::taker(middleOf(*chosen)) != chosen; ++tries) chosen = random_.oneOf(found);
  return chosen;
}

Node* RandomPlayer::somethingNew() {
  constexpr int looks = 10;
  Node* chosen = nullptr;
  for (int i = 0; i < looks; ++i)
    if (Node* found = something(); found && (!chosen || met_[nameOf(*found)] < met_[nameOf(*chosen)])) chosen = found;
  if (chosen) ++met_[nameOf(*chosen)];
  return chosen;
}

void RandomPlayer::tap(Vec2 at, size_t frames) {
  tapped_ = at;
  sentBefore_ = server().sent().size();
  down(at);
  pass(frames);
  up(at);
  pass(1);
  befall();
}

void RandomPlayer::dragFrom(Vec2 from, Vec2 by, int moves, size_t rest) {
  down(from);
  for (int i = 1; i <= moves; ++i, pass(1)) move(from + by * (float(i) / float(moves)));
  pass(rest);
  up(from + by);
}

void RandomPlayer::tellClient() {
  if (stall_ > 0 || untold_.empty()) return;
  Scheduler::beginFrame();  // the window tells of them at the beginning of a frame
  for (const FingerDeed& one : std::exchange(untold_, {})) {
    if (hasScreen_) {
      feel(one);
    } else {
      one.tell(one.finger, one.at, one.when);
    }
  }
}

RandomPlayer::Way RandomPlayer::toAny() {
  if (!screen.empty()) return toScreen(screen);
  const size_t kind = random_.below(100);
  if (kind < 15) return toActivity();
  if (kind < 20) return toTile();
  if (kind < 30) return toTask();
  return kind < 35 ? toHero() : toScreen();
}

RandomPlayer::Way RandomPlayer::toScreen() {
  const std::vector<std::string> names = screens();
  if (names.empty()) return [] {};  // he has logged out
  return toScreen(random_.oneOf(names));
}

RandomPlayer::Way RandomPlayer::toScreen(const std::string& name) {
  return [this, name] {
    say("open " + name);
    GameUi::current().openModule({.moduleName = name});
  };
}

RandomPlayer::Way RandomPlayer::toActivity() {
  const auto& activities = proxy<LimitedActivityProxy>().getLimitActivityInfo();
  if (activities.empty()) return [] {};
  return [this, chosen = LimitActivityInfo(random_.oneOf(activities))] {
    say(fmt::format("open activity {}", chosen.activityId));
    LimitedActivityProxy::onOpenActivityModule(chosen);
  };
}

RandomPlayer::Way RandomPlayer::toTask() {
  static const std::vector<TableName> tables{"MainMissionConfig", "DayMissionConfig",           "ActiveMissionConfig",
                                             "DayActiveConfig",   "CentralPlainsMissionConfig", "BuildOpenConfig"};
  const TableName table = random_.oneOf(tables);
  std::vector<int> ways;
  for (Row way : ConfigDataManager::table(table)) ways.push_back(way.num("ID"));
  return [this, table, id = random_.oneOf(ways)] {  // a new start reads the tables anew
    Row way = ConfigDataManager::find(table, id);
    say(fmt::format("go to {} {}", way.text("jumpmodule"), way.text("reaches")));
    ScreenWays::toTask(way);
  };
}

RandomPlayer::Way RandomPlayer::toHero() {
  const auto& heroes = proxy<HeroProxy>().getAllHeroData();
  if (heroes.empty()) return [] {};
  int64_t id = std::next(heroes.begin(), int(random_.below(heroes.size())))->first;
  return [this, id, isLineup = random_.chance(50)] {
    say(fmt::format("open hero {}", id));
    GameUi::current().openModule(Modules::HeroTrainModule, {id, isLineup});
  };
}

RandomPlayer::Way RandomPlayer::toTile() { return toTile({int(100 + random_.below(60)), int(30 + random_.below(40))}); }

RandomPlayer::Way RandomPlayer::toTile(WorldTile tile) {
  return [this, tile] {
    say(fmt::format("open tile {} {}", tile.x, tile.y));
    ModuleJumpManager::showTile(tile);
  };
}
