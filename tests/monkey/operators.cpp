// What the server's operator does while random players play (circumstances.cpp): he changes activities, closes the server
// and publishes updates.
#include <fmt/format.h>

#include <filesystem>

#include "component/screen/game_base_state.h"
#include "game/phone_event.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "modules/events/activity_module.h"
#include "monkey/random_player.h"
#include "platform/core/archive.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "play/client.h"

void RandomPlayer::gmCommand(const std::string& words) {
  constexpr int chat = 140000;
  server().ask(chat, Json{{"type", 1}, {"context", "zb " + words}}.dump());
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
    gmCommand("mail 407 206 500");  // 500 gold
  } else if (kind < 18) {
    const int percent = fate_.chance(50) ? 50 : 200;
    say(fmt::format("what activities sell costs {} %", percent));
    gmCommand(fmt::format("prices {}", percent));
  } else {
    say("a mistake is taken back");
    gmCommand("reduce 407 206 10000");  // gold
  }
  pass(fate_.below(second));
}

// Mostly the activity whose screen the player has open.
void RandomPlayer::changeActivity() {
  constexpr int minute = 60, day = 86'400;
  static const std::vector<int> withSeveralRules{801, 803, 804, 819, 823, 840, 841, 851, 852};
  int id = fate_.oneOf(withSeveralRules);
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    if (auto* shown = dynamic_cast<ActivityModule*>(GameBaseState::current().getModule(name));
        shown && fate_.chance(80))
      id = shown->activityId();
  }
  const size_t kind = fate_.below(12);
  const LimitActivityInfo* told = proxy<LimitedActivityProxy>().getLimitActivityInfoById(id);
  if (kind > 9 && told) {
    say(fmt::format("activity {} goes by rules that only the next update knows", id));
    Json info{{"activityId", id}, {"uitype", told->uitype}, {"effectId", 9999}, {"endTime", told->endTime}};
    server().push(230009, Json{{"activityInfo", info}}.dump());
  } else if (kind < 7 && std::ranges::count(withSeveralRules, id) > 0) {
    const size_t rules = 1 + fate_.below(2);
    say(fmt::format("activity {} goes by rules {}", id, rules));
    gmCommand(fmt::format("rules {} {}", id, rules));
  } else if (id != 0) {
    const int begins = kind == 9 ? minute : 0;
    const int lasts = kind < 8 ? 2 * day : minute;
    say(fmt::format("activity {} begins in {} s and lasts {} s", id, begins, lasts));
    server().planActivity(id, begins, lasts);
  }
}

// The server is looked after in the night. Then it opens again, perhaps elsewhere or under the number of another one that
// it was merged with.
void RandomPlayer::closeServer() {
  constexpr int free = 1, maintained = 3;  // states in the list of servers
  constexpr int part = 30;                 // s between two frames of the client meanwhile
  auto list = [this](uint16_t port, int state, int id) {
    server().page("Server.GetServerList", fmt::format("{},一区,桃园结义,{},{},1700000000", wayTo(port), state, id));
  };
  const bool isElsewhere = fate_.chance(50);
  const int closed = fate_.chance(50) ? 3600 : 20;
  const int id = fate_.chance(30) ? 5 : 1;
  say(fmt::format("the server closes for {} s{}{}", closed, isElsewhere ? ", moves" : "",
                  id == 1 ? "" : ", is merged"));
  if (fate_.chance(70)) {
    server().push(9998, R"({"reason": "停服维护"})");
    pass(second);
  }
  list(server().port(), maintained, 1);
  server().shut();
  for (int left = closed; left > 0; left -= part) {
    Clock::step(std::min(left, part));
    pass(1);
  }
  if (fate_.chance(50)) {
    getOn();
    pass(second);
  }
  list(server().open(isElsewhere), free, id);
  mayMissGains_ = true;
  reachCity();
  pass(2 * second);
}

void RandomPlayer::takeUpdates() {
  phone_.emplace(Phone::IOS);  // which starts the client again by itself
  phone_->textAnswers["getPhoneInfo"] = R"({"localVersion": 1})";
  exposeToGuide();
}

// The next update, or the last one is taken back. The archives are packed on all kinds of computers.
void RandomPlayer::exposeToGuide() {
  constexpr int takenBack = 30, byNotepad = 20, onWindows = 20;  // percent
  constexpr int farthest = 5;  // updates that a package can lead over, except for the whole one, which begins at 0
  if (offered_ > 2 && fate_.chance(takenBack)) {
    --offered_;
  } else {
    ++newest_;
    offered_ = newest_;
  }
  say(fmt::format("update {} is published", offered_));
  const std::string version = std::to_string(offered_);
  const std::string slash = fate_.chance(onWindows) ? "\\" : "/";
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
  const int before = offered_;
  const int used = updateInUse();
  const int fetched = server().pageRequests("update.zip");
  enum Moment : size_t { AS_HE_PLAYS, AT_THE_LOGIN, AS_HE_STARTS, NEVER };
  const auto moment = Moment(fate_.below(4));         // at which an update is published
  if (moment == AS_HE_PLAYS) return exposeToGuide();  // he gets it when he starts the next time
  mayMissGains_ = true;
  if (moment == AT_THE_LOGIN) {
    say("everybody is sent to the login");
    reachLogin();
    exposeToGuide();
    Clock::step(double(shortest + fate_.below(longest)));
  } else {
    onPhoneCall("applicationDidEnterBackground");
    pass(1);
    Client::stop();
    say("he starts the client");
    start(windowSize_);
    pass(fate_.below(2 * second));
    if (moment == AS_HE_STARTS) {
      exposeToGuide();
    } else {
      endAtOnce();
    }
  }
  reachCity();
  pass(200);
  const int now = updateInUse();
  const bool hasMissedIt = moment == AS_HE_STARTS && now == before;  // it came too late for this start
  if (now != offered_ && !hasMissedIt)
    report("plays with the files of another update", fmt::format("{}, not {}", now, offered_));
  if (moment == NEVER && used == before && server().pageRequests("update.zip") > fetched)
    report("an update is fetched that is there", fmt::format("{}", used));
}

// The server sends him there, and once more if his link was dead: then he hasn't heard it, and plays on over a new one.
void RandomPlayer::reachLogin() {
  constexpr size_t patience = 20 * second;  // until the client has given up a dead link
  constexpr int most = 10;
  for (int sent = 0; !Client::panel("LoginPanel"); ++sent) {
    if (sent == most) giveUp("no way leads to the login");
    server().push(9998, R"({"rs": 1, "reason": "服务器更新"})");
    pass(second);
    for (size_t waited = 0; waited < patience && !Client::panel("LoginPanel"); waited += 10, pass(10)) getOn();
  }
}

// As when the battery dies: nothing is put in order.
void RandomPlayer::endAtOnce() {
  namespace fs = std::filesystem;
  say("the phone dies");
  const fs::path data = fs::path(Files::writablePath()).parent_path();
  const fs::path left = data.string() + ".left";
  fs::copy(data, left, fs::copy_options::recursive);
  Client::stop();
  fs::remove_all(data);
  fs::rename(left, data);
  start(windowSize_);
}
