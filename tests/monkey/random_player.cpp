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
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/chat_proxy.h"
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
#include "platform/scene/button.h"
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

// ---- the trail and the findings

void RandomPlayer::log(const std::string& event) {
  std::cout << fmt::format("{:8.2f} {}\n", Clock::seconds(), event) << std::flush;
  trail_ += (trail_.empty() ? "" : ", ") + event;
}

void RandomPlayer::report(const std::string& fault, const std::string& example) {
  ++findings_;
  std::cout << Finding{fault, example, trail_}.asLine() << std::endl;
}

void RandomPlayer::giveUp(const std::string& reason) {
  std::string shown;
  for (const std::string& panel : Client::shownPanels()) shown += " " + panel;
  throw std::runtime_error(
      fmt::format("{}: state {}, {}, {}, guide {}, shown:{}", reason, int(GameUi::current().getState()),
                  GameConfig::run().isConnected ? "connected" : "no link",
                  GameConfig::run().isInitRoleInfo ? "with data" : "no data", GuideManager::getCurGuideId(), shown));
}

std::string RandomPlayer::pathOf(const Node& widget) {
  constexpr int mostNames = 4;
  std::string path;
  int names = 0;
  for (const Node* node = &widget; node && names < mostNames; node = node->parent()) {
    if (!node->name().empty()) {
      path = node->name() + (path.empty() ? "" : "/") + path;
      ++names;
    }
  }
  return path;
}

// ---- time

void RandomPlayer::passFrames(size_t count) {
  constexpr int longestWork = 20;  // seconds of the processor that a frame may take, with sanitizers

  // On a phone that stutters, the player waits until the client has been awake for this long, to see what it shows by
  // then. A mere tap isn't prolonged.
  const bool isTapping = count <= tapLength;
  const bool isWaiting = isPhoneSlow_ && !isUndisturbed_ && !isTapping;
  const double frameTime = Director::frameInterval();
  const double awakeUntil = isWaiting ? Clock::secondsAwake() + double(count) * frameTime : 0;

  if (isUndisturbed_) framesToSkip_ = 0;
  while (count > 0 || Clock::secondsAwake() < awakeUntil - frameTime / 2) {
    if (count > 0) --count;
    if (framesToSkip_ > 0) {
      --framesToSkip_;
      play_.stall();
      continue;
    }

    limitWork(longestWork);
    deliverTouches();
    if (network_) passNetworkTraffic();
    playFrame();
    restartIfLoggedOut();
    if (isPhoneSlow_ && !isUndisturbed_) chooseStall();
    for (const std::string& fault : takeFaults()) throw std::runtime_error("a fault was reported: " + fault);
  }
  limitWork(0);

  reportWrongPayments();
}

void RandomPlayer::reportWrongPayments() {
  // A newer server may have raised what the player's VIP level spares him, and an upgrade ends earlier than a late
  // answer says.
  const bool mayPayLess = !olderTablesFolder_.empty() || secondsLate() > 0;
  for (const auto& [command, told, paid, isLess] : play_.takeMispaid()) {
    if (knowsPrices_ && !(isLess && mayPayLess) && !modulesUsedElsewhere_.contains(Schemas::moduleOf(command)))
      report(fmt::format("{} costs something that no button has told", command), fmt::format("{}, not {}", paid, told));
  }
}

// ---- the client and its city

void RandomPlayer::startClient(Size window) {
  windowSize_ = window;
  if (!olderTablesFolder_.empty()) Files::searchFirst(olderTablesFolder_);
  const LogLevel level = logger::level;
  Client::start(window, server());
  logger::level = level;  // phones set their own
}

void RandomPlayer::startAndReachCity(Size window) {
  const bool isFirstTime = !std::exchange(hasBegun_, true);
  if (isFirstTime && !chosenCircumstances_.empty()) {
    server().play(account_);  // now: the login would begin the world anew, without what is prepared here
    for (const Circumstance* circumstance : chosenCircumstances_)
      if (circumstance->prepare) (this->*circumstance->prepare)();
  }

  startClient(window);
  reachCity();
  passFrames(200);
}

// When the client asks for a logout, an Android phone starts it again. A player who has left the game does the same.
void RandomPlayer::restartIfLoggedOut() {
  auto endsClient = [](const std::string& call) { return call == "gameLogout" || call == "exitApp"; };
  if (!phone_ || std::ranges::none_of(phone_->calls, endsClient)) return;

  phone_->calls.clear();
  mayMissGains_ = true;
  Client::stop();
  startClient(windowSize_);
}

bool RandomPlayer::isPlaying() {
  return Client::isAt(GameStates::Scene) && GameConfig::run().isConnected && GameConfig::run().isInitRoleInfo;
}

bool RandomPlayer::isInCity() {
  const bool isAsked = Client::popup("UIMessageBox") || Client::panel("LoginPanel");
  return !isAsked && isPlaying();
}

void RandomPlayer::approachCity() {
  if (Node* question = Client::popup("UIMessageBox")) {
    Taps::press(question->find("okBtn"));
  } else if (BasicPanel* loginPanel = Client::panel("LoginPanel")) {
    logIn(*loginPanel);
  } else if (Client::isAt(GameStates::Scene) && !isPlaying()) {
    CausedByPlayer cause;
    // Without a link, any request makes the client offer a new one.
    if (!GameConfig::run().isConnected) NetChannel::send<RoleProxy::TAKE_NEWCOMERS_GIFT>();
  }
}

void RandomPlayer::logIn(BasicPanel& loginPanel) {
  Node& root = loginPanel.getPanelRoot();
  EditBox& account = root.find("inputPanel/editBox");
  CheckBox& agreement = root.find("pkPanel/checkBox");
  account.setText(account_);
  agreement.setSelected(true);

  auto& module = loginPanel.module<LoginModule>();
  const ServerInfo* server = module.getSelectedServer();
  const bool isClosed = server && server->state > BUSY;
  if (isClosed) module.selectServer(module.getServerInfoList().front());  // which is open

  if (phone_ && phone_->phone() != Phone::NONE)
    onPhoneCall("sdkLoginSuccess", R"({"userId": ")" + account_ + R"(", "platformChanleId": "1"})");
  Taps::press(root.find("loginBtn"));
}

void RandomPlayer::reachCity() {
  constexpr int patience = 18'000, step = 10;  // frames
  for (int passed = 0; passed < patience; passed += step) {
    if (isInCity()) return;
    approachCity();
    passFrames(step);
  }
  giveUp("no way leads to the city");
}

void RandomPlayer::returnToCity() {
  if (!isInCity()) {
    approachCity();
    reachCity();
    passFrames(second);  // until the cards have come that a login brings
  }

  // Cards that the player hasn't read, and heroes whom he hasn't confirmed, would come again at each login.
  while (BasicPanel* card = Client::panel("UnlockNewPanel")) {
    Taps::press(card->getPanelRoot());
    passFrames(second);
  }
  while (BasicPanel* hero = Client::panel("HeroGetPanel")) {
    Taps::press(hero->getPanelRoot().find("btnSure"));
    passFrames(second);
  }

  skipGuide();
  closeScreens();
  goHome();  // as after a login, no page of a building stays open
  passFrames(30);
}

bool RandomPlayer::isPartOfCity(std::string_view module) {
  return module == Modules::MainSceneModule.name || module == Modules::ToolbarModule.name ||
         module == Modules::RoleInfoModule.name;
}

void RandomPlayer::closeScreens() {
  for (const std::string& name : GameUi::current().getShowModuleNameList())
    if (!isPartOfCity(name)) GameUi::current().closeModule({name});
}

std::vector<std::string> RandomPlayer::screenNames() {
  std::vector<std::string> names = GameBaseState::current().getModules().getNames();
  std::erase_if(names, [](const std::string& name) {  // these screens come by themselves
    return name == Modules::LoaderModule.name || name == Modules::LoginModule.name;
  });
  return names;
}

void RandomPlayer::skipGuide() {
  if (GuideManager::isStartGuide()) GuideManager::skipGuide();
}

bool RandomPlayer::isFighting() {
  BasicPanel* field = Client::panel("BattlePanel");
  return field && field->getPanelRoot().find("downPanel")->isVisible();
}

void RandomPlayer::giveRiches() {
  using Power = PlayerPowerDefine;
  std::vector<RewardItem> riches;
  for (Row item : ConfigDataManager::table(ConfigData::ItemConfig))
    riches.push_back({GamePowerConfig::Item, item.num("ID"), 999});
  for (int resource : {Power::POWER_tael, Power::POWER_iron, Power::POWER_stones, Power::POWER_wood, Power::POWER_food,
                       Power::POWER_gold})
    riches.push_back({GamePowerConfig::Resource, resource, 1'000'000});
  riches.push_back({GamePowerConfig::Resource, Power::POWER_exp, 300'000});
  server().give(riches);
}

int RandomPlayer::randomItem() { return int(2000 + random_.below(2300)); }

void RandomPlayer::gmCommand(const std::string& words) {
  server().ask(ChatProxy::SAY, Json{{"type", 1}, {"context", "zb " + words}}.dump());
}

void RandomPlayer::beginDay() {
  log("a day begins");
  server().beginDay();
  // So the server counts it as a day on which the player has played, even if the next one begins at once.
  server().ask(BuildingProxy::ASK_FOR_RESOURCES, "{}");
}

void RandomPlayer::loseLinkAndDeclineNewOne() {
  server().drop();
  passFrames(10);
  if (Node* question = Client::popup("UIMessageBox")) Taps::press(question->find("cancelBtn"));
}

// ---- widgets

bool RandomPlayer::isReachable(const Node& widget) { return Touch::taker(middleOf(widget)) == &widget; }

bool RandomPlayer::isTextButton(const Node* widget) {
  auto* button = dynamic_cast<const Button*>(widget);
  return button && !button->text().empty();
}

std::string RandomPlayer::labelOf(const Node& widget) {
  auto* button = dynamic_cast<const Button*>(&widget);
  return pathOf(widget) + (button ? " " + button->text() : "");
}

Node* RandomPlayer::randomTarget() {
  std::vector<Node*> targets;
  if (Director::scene()) findTargets(*Director::scene(), targets);
  if (targets.empty()) return nullptr;

  // A target that lies behind another one is chosen only if several tries find nothing better.
  Node* chosen = random_.oneOf(targets);
  for (int tries = 0; tries < 8 && !isReachable(*chosen); ++tries) chosen = random_.oneOf(targets);
  return chosen;
}

Node* RandomPlayer::randomTargetPreferringButtons(int percent) {
  Node* chosen = randomTarget();
  for (int tries = random_.chance(percent) ? 20 : 0; tries > 0 && !isTextButton(chosen); --tries)
    chosen = randomTarget();
  return chosen;
}

Node* RandomPlayer::leastChosenTarget() {
  constexpr int looks = 10;
  Node* chosen = nullptr;
  for (int i = 0; i < looks; ++i) {
    Node* found = randomTarget();
    if (found && (!chosen || timesChosen_[pathOf(*found)] < timesChosen_[pathOf(*chosen)])) chosen = found;
  }
  if (chosen) ++timesChosen_[pathOf(*chosen)];
  return chosen;
}

// ---- fingers

void RandomPlayer::touch(Vec2 at, size_t frames) {
  fingerDown(at);
  passFrames(frames);
  fingerUp(at);
}

void RandomPlayer::tap(Vec2 at, size_t frames) {
  lastTap_ = at;
  sentBeforeTap_ = server().sent().size();
  touch(at, frames);
  passFrames(1);
  letCircumstancesHappen();
}

void RandomPlayer::dragFrom(Vec2 from, Vec2 by, int moves, size_t restFrames) {
  fingerDown(from);
  for (int i = 1; i <= moves; ++i) {
    fingerMove(from + by * (float(i) / float(moves)));
    passFrames(1);
  }
  passFrames(restFrames);
  fingerUp(from + by);
}

void RandomPlayer::addTouch(const FingerEvent& event) {
  undelivered_.push_back(event);
  deliverTouches();
}

void RandomPlayer::deliverTouches() {
  if (framesToSkip_ > 0 || undelivered_.empty()) return;
  Scheduler::beginFrame();  // the window tells of them at the beginning of a frame
  for (const FingerEvent& event : std::exchange(undelivered_, {})) {
    if (hasTouchscreen_) {
      sendToWindow(event);
    } else {
      event.tell(event.finger, event.at, event.when);
    }
  }
}

void RandomPlayer::listenForRefusal() {
  refusal_.reset();
  Touch::onRefused(handler([this](const Touch::RefusedPress& press) { refusal_ = press.why; }));
}

// ---- what the client has sent

int RandomPlayer::commandOf(const std::string& request) { return std::atoi(request.c_str()); }

std::vector<std::string> RandomPlayer::sentOrders(size_t skipped) {
  std::vector<std::string> orders = server().sent();
  orders.erase(orders.begin(), orders.begin() + std::min(skipped, orders.size()));
  std::erase_if(orders, [](const std::string& request) { return !hasOrdered(commandOf(request)); });
  return orders;
}

// ---- routes

RandomPlayer::Route RandomPlayer::toRandomPlace() {
  if (!onlyScreen.empty()) return toScreen(onlyScreen);
  const size_t kind = random_.below(100);
  if (kind < 15) return toRandomActivity();
  if (kind < 20) return toRandomTile();
  if (kind < 30) return toRandomTask();
  return kind < 35 ? toRandomHero() : toRandomScreen();
}

RandomPlayer::Route RandomPlayer::toScreen(const std::string& name) {
  return [this, name] {
    log("open " + name);
    GameUi::current().openModule({.moduleName = name});
  };
}

RandomPlayer::Route RandomPlayer::toRandomScreen() {
  const std::vector<std::string> names = screenNames();
  if (names.empty()) return [] {};  // the player has logged out
  return toScreen(random_.oneOf(names));
}

RandomPlayer::Route RandomPlayer::toRandomActivity() {
  const auto& activities = proxy<LimitedActivityProxy>().getLimitActivityInfo();
  if (activities.empty()) return [] {};
  return [this, chosen = LimitActivityInfo(random_.oneOf(activities))] {
    log(fmt::format("open activity {}", chosen.activityId));
    LimitedActivityProxy::onOpenActivityModule(chosen);
  };
}

RandomPlayer::Route RandomPlayer::toRandomTask() {
  static const std::vector<TableName> tables{"MainMissionConfig", "DayMissionConfig",           "ActiveMissionConfig",
                                             "DayActiveConfig",   "CentralPlainsMissionConfig", "BuildOpenConfig"};
  const TableName table = random_.oneOf(tables);
  std::vector<int> ids;
  for (Row task : ConfigDataManager::table(table)) ids.push_back(task.num("ID"));

  // The route finds the row by its id, since the client reads the tables anew when it starts again.
  return [this, table, id = random_.oneOf(ids)] {
    Row task = ConfigDataManager::find(table, id);
    log(fmt::format("go to {} {}", task.text("jumpmodule"), task.text("reaches")));
    ScreenWays::toTask(task);
  };
}

RandomPlayer::Route RandomPlayer::toRandomHero() {
  const auto& heroes = proxy<HeroProxy>().getAllHeroData();
  if (heroes.empty()) return [] {};
  const int64_t heroDbId = std::next(heroes.begin(), int(random_.below(heroes.size())))->first;
  return [this, heroDbId, isLineup = random_.chance(50)] {
    log(fmt::format("open hero {}", heroDbId));
    GameUi::current().openModule(Modules::HeroTrainModule, {heroDbId, isLineup});
  };
}

RandomPlayer::Route RandomPlayer::toTile(WorldTile tile) {
  return [this, tile] {
    log(fmt::format("open tile {} {}", tile.x, tile.y));
    ModuleJumpManager::showTile(tile);
  };
}

RandomPlayer::Route RandomPlayer::toRandomTile() {
  return toTile({int(100 + random_.below(60)), int(30 + random_.below(40))});
}
