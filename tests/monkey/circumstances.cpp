// What may befall any random player, if it is named: ./monkey buyer 1 40 away. Each player must be as content as in fair
// weather.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <filesystem>
#include <thread>

#include "component/screen/basic_panel.h"
#include "component/screen/game_base_state.h"
#include "component/screen/tap.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/modules/trade.h"
#include "game/phone_event.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "modules/events/activity_module.h"
#include "monkey/older_tables.h"
#include "monkey/random_player.h"
#include "monkey/seen.h"
#include "platform/core/archive.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/image.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {
// What a phone says to the client's window.
void tell(uint32_t type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}
}  // namespace

const RandomPlayer::Circumstance RandomPlayer::circumstances[] = {
    {"away", &RandomPlayer::takePhone, &RandomPlayer::goAway},       // the phone calls him away, or ends the client
    {"phone", &RandomPlayer::useScreen, &RandomPlayer::usePhone},    // his phone does a lot by itself
    {"slow", nullptr, &RandomPlayer::slowDown},                      // all that the server says comes 1 to 3 s late
    {"newer", &RandomPlayer::missUpdate, nullptr},                   // the server has had an update
    {"covered", nullptr, &RandomPlayer::lookElsewhere},              // he goes to pay, to a chat or into a battle
    {"phone2", nullptr, &RandomPlayer::actOnOtherPhone},             // he does on another phone what he has done here
    {"ends", nullptr, &RandomPlayer::comeToAnEnd},                   // what he is busy with ends within seconds
    {"years", &RandomPlayer::growOld, nullptr},                      // he holds as much as the rules allow
    {"network", &RandomPlayer::goOutside, &RandomPlayer::losePart},  // the link is slow, silent for a while, or dead
    {"stutter", &RandomPlayer::takeOldPhone, &RandomPlayer::tapAgain},  // each picture takes his phone 0.03 to 3 s
    {"operator", &RandomPlayer::beginOperation, &RandomPlayer::operate},  // the server's operator is at work
    // Updates come, and are taken back, while he starts, waits at the login and plays.
    {"update", &RandomPlayer::takeUpdates, &RandomPlayer::meetUpdate},
};

bool RandomPlayer::letBefall(std::string_view name) {
  for (const Circumstance& one : circumstances)
    if (one.name == name) circumstance = &one;
  return circumstance && circumstance->name == name;
}
void RandomPlayer::befall() {
  constexpr int often = 8;  // percent of his taps
  if (!circumstance || !circumstance->befalls || isSpared_ || !Client::isAt(GameStates::Scene)) return;
  const bool isAlways = circumstance->befalls == &RandomPlayer::slowDown || isOldPhone_;
  if (isAlways || fate_.chance(often)) (this->*circumstance->befalls)();
}

bool RandomPlayer::isBehind(int command) {
  constexpr double latest = 3.2;  // s
  const int module = Schemas::moduleOf(command);
  if (command == snapshot) unheard_.clear();  // its answer tells all
  const double before = std::exchange(answered_[module], Clock::seconds());
  return unheard_.contains(module) || (lateness_ > 0 && before > Clock::seconds() - latest) ||
         (network_ && network_->heldFor() > -latest);
}

void RandomPlayer::takePhone() {
  phone_.emplace(Phone::ANDROID);
  phone_->texts["getPhoneInfo"] = R"({"localVersion": 1})";
  phone_->flags["isReLoginView"] = false;
}
void RandomPlayer::goAway() {
  static const std::vector<int> absences{5, 61, 600};  // s
  const int absence = fate_.oneOf(absences);
  const bool isEnded = fate_.chance(25);
  pass(fate_.below(second));
  say(isEnded ? "the phone ends the client" : fmt::format("away for {} s", absence));
  onPhoneCall("applicationDidEnterBackground");
  for (uint32_t type : {SDL_APP_WILLENTERBACKGROUND, SDL_APP_DIDENTERBACKGROUND}) tell(type);
  pass(1);
  if (isEnded) Client::stop();
  Clock::step(absence);
  if (isEnded) {
    enter(frame_);
  } else {
    onPhoneCall("applicationWillEnterForeground");
    for (uint32_t type : {SDL_APP_WILLENTERFOREGROUND, SDL_APP_DIDENTERFOREGROUND}) tell(type);
  }
  constexpr int longest = 60;  // s: after that the client logs in again
  hasLostShows_ |= !isEnded && absence > longest;
  pass(second);
}

// ---- a real phone, as the client's window tells of it

namespace {

void press(SDL_Keycode key) {
  SDL_Event event{};
  event.type = SDL_KEYDOWN, event.key.keysym.sym = key;
  SDL_PushEvent(&event);
}
void type(std::string_view text) {
  SDL_Event event{};
  event.type = SDL_TEXTINPUT;
  text.copy(event.text.text, sizeof event.text.text - 1);
  SDL_PushEvent(&event);
}

}  // namespace

void RandomPlayer::useScreen() {
  takePhone();
  hasScreen_ = true;
}
void RandomPlayer::feel(const Doing& doing) {
  constexpr float keyboard = 300;  // units by which it lifts the game
  const bool isPress = doing.tell == &Touch::began;
  if (isPress) isLifted_ = SDL_IsTextInputActive();
  const bool hasDropped = isLifted_ && !SDL_IsTextInputActive();
  const Rect at = Screen::toWindow({doing.at.x, doing.at.y + (hasDropped ? keyboard : 0), 0, 0});
  SDL_Event event{};
  event.tfinger.fingerId = 7'000'000'001 + doing.finger;  // an iPhone's are addresses
  event.tfinger.x = at.x / Screen::frame().width, event.tfinger.y = at.y / Screen::frame().height;
  event.type = isPress ? SDL_FINGERDOWN : doing.tell == &Touch::moved ? SDL_FINGERMOTION : SDL_FINGERUP;
  SDL_PushEvent(&event);
}

void RandomPlayer::usePhone() {
  constexpr void (RandomPlayer::*deeds[])() = {&RandomPlayer::goAway,        &RandomPlayer::useKeyboard,
                                               &RandomPlayer::beInterrupted, &RandomPlayer::swipeAway,
                                               &RandomPlayer::turnPhone,     &RandomPlayer::loseGraphics};
  (this->*deeds[fate_.below(std::size(deeds))])();
  pass(second);
}

// He says something in the chat.
void RandomPlayer::useKeyboard() {
  pass(second);  // until what he has tapped is open
  if (!EffectQueueManager::isComplete() || Client::panel("BattlePanel")) return;
  const std::string chat(Modules::ChatModule.name);
  {
    PlayersHand hand;
    GameUi::current().openModule({.moduleName = chat});
  }
  pass(2 * second);
  if (BasicPanel* panel = Client::panel("WorldChatPanel")) {
    EditBox& box = panel->getPanelRoot().find("bar/inputBox");
    Node& button = panel->getPanelRoot().find("bar/sendBtn");
    box.setText("");
    down(middleOf(box)), pass(touch), up(middleOf(box)), pass(touch);
    if (box.isOpen()) {
      write(box);
      const double before = Clock::seconds();
      down(middleOf(button)), pass(touch), up(middleOf(button)), pass(touch);
      if (Taps::last() < before) report("a tap on 发送 is lost while the keyboard is open", box.text());
    }
  }
  GameUi::current().closeModule({chat});
}
// Android's keyboards write the letters of a word, and take them back for its characters. They tell of the line breaks of
// a pasted text first, as return keys, and part emoji.
void RandomPlayer::write(EditBox& box) {
  constexpr int longest = 40;
  std::string wanted;
  const size_t kind = fate_.below(3);
  if (kind == 0) {
    for (int i = 1 + int(fate_.below(2)); i < longest; ++i) wanted += "好";
    for (size_t i = 0; i < wanted.size(); i += 30) type(std::string_view(wanted).substr(i, 30));
    for (const char* letter : {"c", "h", "a", "n", "g"}) type(letter), pass(1);
    for (int i = 0; i < 5; ++i) press(SDLK_BACKSPACE);
    type("长"), wanted += "长";
  } else if (kind == 1) {
    press(SDLK_RETURN), type("虎牢关\n见"), wanted = "虎牢关见";
  } else {
    type("走\xed\xa0\xbd\xed\xb8\x80"), wanted = "走😀";
  }
  pass(touch);
  say("write " + wanted);
  constexpr const char* kinds[] = {"composed", "pasted", "with emoji"};
  if (box.text() != wanted)
    report(fmt::format("a text typed on a phone changes: {}", kinds[kind]), box.text() + ", not " + wanted);
}

void RandomPlayer::beInterrupted() {
  Node* target = something();
  if (!target) return;
  say("the phone rings while he presses " + nameOf(*target));
  const double before = Clock::seconds();
  const Vec2 at = middleOf(*target);
  down(at), pass(touch), up(at);
  SDL_HideWindow(SDL_GL_GetCurrentWindow());
  tell(SDL_APP_WILLENTERBACKGROUND);
  pass(second);
  SDL_ShowWindow(SDL_GL_GetCurrentWindow());
  tell(SDL_APP_DIDENTERFOREGROUND);
  if (Taps::last() > before) report("a press counts that the phone has interrupted", nameOf(*target));
}
void RandomPlayer::swipeAway() {
  constexpr float edge = 10, taken = 26;
  const Vec2 from{float(fate_.below(size_t(Screen::visible().width))), edge};
  pass(second);
  Node* target = Touch::taker(from);
  if (!target) return;
  say("swipe from " + nameOf(*target));
  const double before = Clock::seconds();
  dragFrom(from, {0, taken}, 3);
  pass(1);
  if (Taps::last() > before) report("the swipe that leaves the game presses a button", nameOf(*target));
  goAway();
}

// The window of a game that doesn't say how it is held turns with the phone.
void RandomPlayer::turnPhone() {
  if (SDL_GetHint(SDL_HINT_ORIENTATIONS)) return;
  say("the phone is turned");
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_SetWindowSize(window, int(frame_.height), int(frame_.width));
  pass(second);
  if (Screen::frame().width > Screen::frame().height) report("the game lies down with the phone", "");
  SDL_SetWindowSize(window, int(frame_.width), int(frame_.height));
}

void RandomPlayer::loseGraphics() {
  say("the phone takes the graphics away");
  Director::frame(0);
  const Image before = Director::shot();
  tell(SDL_APP_WILLENTERBACKGROUND);
  SDL_PumpEvents();
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  SDL_GL_MakeCurrent(window, SDL_GL_CreateContext(window));
  for (uint32_t type : {SDL_RENDER_DEVICE_RESET, SDL_APP_DIDENTERFOREGROUND}) tell(type);
  Director::frame(0);
  const Image after = Director::shot();
  // Letters that lie elsewhere on their page now may differ by a shade.
  auto isAlike = [](uint32_t one, uint32_t other) {
    constexpr int shades = 8;
    for (int i = 0; i < 4; ++i, one >>= 8, other >>= 8)
      if (std::abs(int(one & 255) - int(other & 255)) > shades) return false;
    return true;
  };
  if (!std::equal(before.row(0), before.row(before.height), after.row(0), isAlike))
    report("a picture is lost with the graphics", "");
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
  for (size_t i = sentBefore_; i < sent.size(); ++i)
    if (agreedPrices->contains(std::atoi(sent[i].c_str())) && !paid.insert(sent[i]).second)
      report("a second tap during a stall asks again", sent[i]);
}

void RandomPlayer::slowDown() {
  lateness_ = 1 + double(fate_.below(20)) / 10;
  server().late(lateness_);
}

void RandomPlayer::goOutside() {
  network_.emplace(server().port(), fate_);
  server().page("Server.GetServerList", network_->address() + ",一区,桃园结义,1,1,1700000000");
}
void RandomPlayer::losePart() {
  static const std::vector<int> lengths{2, 8, 20, 90};  // s; after 15 the client gives up a link that doesn't answer
  const int length = fate_.oneOf(lengths);
  const size_t kind = fate_.below(5);
  if (kind == 0) {
    say("the link ends");
    network_->cut();
  } else {
    const bool isNew = kind > 2;
    say(fmt::format("{} for {} s", isNew ? "another network, and the old link is silent" : "no network", length));
    network_->hold(length, isNew);
  }
}
void RandomPlayer::passBytes() {
  if (isSpared_) network_->calmDown();
  network_->poll();
  if (network_->takeLate())
    report("a request arrives late", "the client had given up its link, and opened another one");
  lateness_ = std::max(0., network_->heldFor());
  if (GameConfig::run().isConnected) return;
  hasLostShows_ = true;
  std::this_thread::sleep_for(std::chrono::milliseconds(1));  // a name is looked up in real time
}

void RandomPlayer::missUpdate() {
  olderTables_ = (std::filesystem::temp_directory_path() / fmt::format("older_tables_{}", getpid())).string();
  say("the tables lack" + writeOlderTables(olderTables_, fate_));
  server().keepTables();
}

void RandomPlayer::lookElsewhere() {
  pass(second);  // until what he has tapped is open
  const bool isCovered = std::ranges::any_of(Client::popups(), [](auto& name) { return name.starts_with("UI"); });
  if (isCovered || !EffectQueueManager::isComplete() || Client::panel("BattlePanel")) return;  // he sees to it first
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
      PlayersHand hand;
      GameUi::current().openModule({.moduleName = there});
    }
    pass(2 * second);
    if (kind == 0 && fate_.chance(50)) server().ask(240000, R"({"cdkey": "pay30"})");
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

void RandomPlayer::command(const std::string& ofGameMaster) {
  constexpr int chat = 140000;
  server().ask(chat, Json{{"type", 1}, {"context", "zb " + ofGameMaster}}.dump());
}
// Some of the activities' rules, and what they give, may be newer than the client's tables.
void RandomPlayer::beginOperation() {
  if (fate_.chance(50)) missUpdate();
}
void RandomPlayer::operate() {
  const size_t kind = fate_.below(20);
  if (kind < 2) return closeServer();
  if (kind < 12) {
    changeActivity();
  } else if (kind < 14) {
    say("a notice");
    server().push(140008, R"({"info": [{"name": "系统", "mess": "服务器将于五分钟后停服维护"}]})");
  } else if (kind < 16) {
    say("everybody is compensated by mail");
    command("mail 407 206 500");
  } else if (kind < 18) {
    const int percent = fate_.chance(50) ? 50 : 200;
    say(fmt::format("what activities sell costs {} %", percent));
    command(fmt::format("prices {}", percent));
  } else {
    say("a mistake is taken back");
    command("reduce 407 206 10000");
  }
  pass(fate_.below(second));
}
// Mostly of the one that he looks at.
void RandomPlayer::changeActivity() {
  constexpr int minute = 60, day = 86'400;
  static const std::vector<int> withSeveralRules{801, 803, 804, 819, 823, 840, 841, 851, 852};
  int id = fate_.oneOf(withSeveralRules);
  for (const std::string& name : GameUi::current().getShowModuleNameList())
    if (auto* shown = dynamic_cast<ActivityModule*>(GameBaseState::current().getModule(name));
        shown && fate_.chance(80))
      id = shown->activityId();
  const size_t kind = fate_.below(12);
  const LimitActivityInfo* told = proxy<LimitedActivityProxy>().getLimitActivityInfoById(id);
  if (kind > 9 && told) {
    say(fmt::format("activity {} goes by rules that only the next update knows", id));
    Json info{{"activityId", id}, {"uitype", told->uitype}, {"effectId", 9999}, {"endTime", told->endTime}};
    server().push(230009, Json{{"activityInfo", info}}.dump());
  } else if (kind < 7 && std::ranges::count(withSeveralRules, id) > 0) {
    const size_t rules = 1 + fate_.below(2);
    say(fmt::format("activity {} goes by rules {}", id, rules));
    command(fmt::format("rules {} {}", id, rules));
  } else if (id != 0) {
    const int begins = kind == 9 ? minute : 0, lasts = kind < 8 ? 2 * day : minute;
    say(fmt::format("activity {} begins in {} s and lasts {} s", id, begins, lasts));
    server().planActivity(id, begins, lasts);
  }
}
// The server is looked after in the night. Then it opens again, perhaps elsewhere or under the number of another one that
// it was merged with.
void RandomPlayer::closeServer() {
  constexpr int free = 1, maintained = 3, part = 30;  // states in the list; s
  auto list = [this](int port, int state, int id) {
    server().page("Server.GetServerList", fmt::format("127.0.0.1,{},一区,桃园结义,{},{},1700000000", port, state, id));
  };
  const bool isElsewhere = fate_.chance(50);
  const int closed = fate_.chance(50) ? 3600 : 20, id = fate_.chance(30) ? 5 : 1;
  say(fmt::format("the server closes for {} s{}{}", closed, isElsewhere ? ", moves" : "",
                  id == 1 ? "" : ", is merged"));
  if (fate_.chance(70)) server().push(9998, R"({"reason": "停服维护"})"), pass(second);
  list(server().port(), maintained, 1);
  server().shut();
  for (int left = closed; left > 0; left -= part) Clock::step(std::min(left, part)), pass(1);
  if (fate_.chance(50)) getOn(), pass(second);
  list(server().open(isElsewhere), free, id);
  hasLostShows_ = true;
  reachCity();
  pass(2 * second);
}

void RandomPlayer::growOld() {
  constexpr int letters = 500, answered = 60;  // s
  say("he has played for years");
  equip();
  for (const char* gift : {"addallhero 3", "addallbaoju 20", "alljunshi 10", "addallod 20", "as 100000"}) command(gift);
  for (int letter = 0; letter < letters; ++letter)
    server().ask(160003,
                 Json{{"name", {"关羽"}}, {"title", fmt::format("第{}封信", letter)}, {"context", "安好"}}.dump());
  Clock::step(answered);
}

void RandomPlayer::takeUpdates() {
  phone_.emplace(Phone::IOS);  // which starts the client again by itself
  phone_->texts["getPhoneInfo"] = R"({"localVersion": 1})";
  publish();
}
// The next update, or the last one is taken back. The archives are packed on all kinds of computers.
void RandomPlayer::publish() {
  constexpr int taken = 30, byNotepad = 20, onWindows = 20;  // percent
  constexpr int farthest = 5;                                // updates that a package can lead over
  offered_ = offered_ > 2 && fate_.chance(taken) ? offered_ - 1 : ++newest_;
  say(fmt::format("update {} is published", offered_));
  const std::string version = std::to_string(offered_), slash = fate_.chance(onWindows) ? "\\" : "/";
  std::vector<std::pair<std::string, std::string>> files{{"res" + slash + "first.txt", version}};
  std::string packages;
  for (int from = 0; from < offered_; from = std::max(from + 1, offered_ - farthest)) {
    const std::string name = fmt::format("12-package-{}-{}", from, version);
    packages += fmt::format("['{}'] = {{url = 'http://127.0.0.1:{}/update.zip', fileNum = 2}},", name, server().port());
    files.emplace_back(name + ".txt", "2");
  }
  files.emplace_back("res" + slash + "last.txt", version);
  const std::string archive = std::filesystem::temp_directory_path() / "published.zip";
  writeArchive(archive, files);
  server().page("update.zip", Files::readFile(archive));
  server().page("version/version.txt",
                fmt::format("{}return {{mainVersion = 12, subVersion = {}, packageMap = {{{}}}}}",
                            fate_.chance(byNotepad) ? "\xEF\xBB\xBF" : "", version, packages));
}
// 0: of none, -1: the files of several.
int RandomPlayer::updateInUse() {
  const std::string first = Files::read("first.txt");
  return first == Files::read("last.txt") ? std::atoi(first.c_str()) : -1;
}

void RandomPlayer::meetUpdate() {
  constexpr int shortest = 60, longest = 600;  // s, at the login
  const int before = offered_, used = updateInUse(), fetched = server().asked("update.zip");
  const size_t kind = fate_.below(4);
  if (kind == 0) return publish();  // he gets it when he starts the next time
  hasLostShows_ = true;
  if (kind == 1) {
    say("everybody is sent to the login");
    server().push(9998, R"({"rs": 1, "reason": "服务器更新"})");
    for (pass(second); !Client::panel("LoginPanel"); pass(10)) getOn();
    publish();
    Clock::step(double(shortest + fate_.below(longest)));
  } else {
    onPhoneCall("applicationDidEnterBackground");
    pass(1);
    Client::stop();
    say("he starts the client");
    Client::start(frame_, server());
    pass(fate_.below(2 * second));
    kind == 2 ? publish() : endAtOnce();
  }
  reachCity();
  pass(200);
  const int now = updateInUse();
  if (now != offered_ && (kind != 2 || now != before))
    report("plays with the files of another update", fmt::format("{}, not {}", now, offered_));
  if (kind == 3 && used == before && server().asked("update.zip") > fetched)
    report("an update is fetched that is there", fmt::format("{}", used));
}
// As when the battery dies: nothing is put in order.
void RandomPlayer::endAtOnce() {
  namespace fs = std::filesystem;
  say("the phone dies");
  const fs::path data = fs::path(Files::writablePath()).parent_path(), left = data.string() + ".left";
  fs::copy(data, left, fs::copy_options::recursive);
  Client::stop();
  fs::remove_all(data);
  fs::rename(left, data);
  Client::start(frame_, server());
}
