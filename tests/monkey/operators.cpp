// What the server's operator does while random players play (circumstances.cpp): he changes activities, closes the
// server and publishes updates.
#include <fmt/format.h>

#include <filesystem>

#include "component/screen/game_base_state.h"
#include "game/phone_event.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "modules/events/activity_module.h"
#include "monkey/random_player.h"
#include "platform/core/archive.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "play/client.h"

// ---- operator

// Some of the activities' rules, and what they give, may be newer than the client's tables.
void RandomPlayer::beginOperation() {
  if (fate_.chance(50)) missTableUpdate();
}

void RandomPlayer::actAsOperator() {
  const size_t kind = fate_.below(20);
  if (kind < 2) return closeServerForAWhile();

  if (kind < 12) {
    changeActivity();
  } else if (kind < 14) {
    log("a notice");
    server().push(ChatProxy::NOTICES_PUBLISHED,
                  R"({"info": [{"name": "系统", "mess": "服务器将于五分钟后停服维护"}]})");
  } else if (kind < 16) {
    log("everybody is compensated by mail");
    gmCommand("mail 407 206 500");  // 500 gold
  } else if (kind < 18) {
    const int percent = fate_.chance(50) ? 50 : 200;
    log(fmt::format("what activities sell costs {} %", percent));
    gmCommand(fmt::format("prices {}", percent));
  } else {
    log("a mistake is taken back");
    gmCommand("reduce 407 206 10000");  // gold
  }
  passFrames(fate_.below(second));
}

// Mostly the activity whose screen the player has open.
void RandomPlayer::changeActivity() {
  constexpr int minute = 60, day = 86'400;  // s
  static const std::vector<int> withSeveralRules{801, 803, 804, 819, 823, 840, 841, 851, 852};
  int id = fate_.oneOf(withSeveralRules);
  for (const std::string& name : GameUi::current().getShowModuleNameList()) {
    auto* shown = dynamic_cast<ActivityModule*>(GameBaseState::current().getModule(name));
    if (shown && fate_.chance(80)) id = shown->activityId();
  }

  const size_t kind = fate_.below(12);
  const LimitActivityInfo* known = proxy<LimitedActivityProxy>().getLimitActivityInfoById(id);
  if (kind > 9 && known) {
    constexpr int unknownRules = 9999;
    log(fmt::format("activity {} goes by rules that only the next update knows", id));
    Json info{{"activityId", id}, {"uitype", known->uitype}, {"effectId", unknownRules}, {"endTime", known->endTime}};
    server().push(LimitedActivities::CHANGED, Json{{"activityInfo", info}}.dump());
  } else if (kind < 7 && std::ranges::count(withSeveralRules, id) > 0) {
    const size_t rules = 1 + fate_.below(2);
    log(fmt::format("activity {} goes by rules {}", id, rules));
    gmCommand(fmt::format("rules {} {}", id, rules));
  } else if (id != 0) {
    const int begins = kind == 9 ? minute : 0;
    const int lasts = kind < 8 ? 2 * day : minute;
    log(fmt::format("activity {} begins in {} s and lasts {} s", id, begins, lasts));
    server().planActivity(id, begins, lasts);
  }
}

// The server is maintained during the night. Then it opens again, perhaps elsewhere or under the number of another one
// that it was merged with.
void RandomPlayer::closeServerForAWhile() {
  constexpr int ownNumber = 1, numberOfMerged = 5;
  enum State { FREE = 1, MAINTAINED = 3 };  // in the list of servers
  auto listServer = [this](uint16_t port, State state, int number) {
    server().page("Server.GetServerList",
                  fmt::format("{},一区,桃园结义,{},{},1700000000", addressOf(port), int(state), number));
  };

  const bool isElsewhere = fate_.chance(50);
  const int closed = fate_.chance(50) ? 3600 : 20;  // s
  const int number = fate_.chance(30) ? numberOfMerged : ownNumber;
  log(fmt::format("the server closes for {} s{}{}", closed, isElsewhere ? ", moves" : "",
                  number == ownNumber ? "" : ", is merged"));

  const bool isAnnounced = fate_.chance(70);
  if (isAnnounced) {
    server().push(SystemProxy::OTHER_LOGIN, R"({"reason": "停服维护"})");
    passFrames(second);
  }
  listServer(server().port(), MAINTAINED, ownNumber);
  server().shut();
  constexpr int step = 30;  // s between two frames of the client meanwhile
  for (int left = closed; left > 0; left -= step) {
    Clock::step(std::min(left, step));
    passFrames(1);
  }

  const bool triesTooEarly = fate_.chance(50);
  if (triesTooEarly) {
    approachCity();
    passFrames(second);
  }
  listServer(server().open(isElsewhere), FREE, number);
  mayMissGains_ = true;
  reachCity();
  passFrames(2 * second);
}

// ---- update

void RandomPlayer::awaitUpdates() {
  phone_.emplace(Phone::IOS);  // on which the client starts again by itself
  phone_->textAnswers["getPhoneInfo"] = R"({"localVersion": 1})";
  publishUpdate();
}

// Publishes the next update, or takes the last one back.
void RandomPlayer::publishUpdate() {
  constexpr int takenBack = 30;  // percent
  if (offeredUpdate_ > 2 && fate_.chance(takenBack)) {
    --offeredUpdate_;
  } else {
    ++newestUpdate_;
    offeredUpdate_ = newestUpdate_;
  }
  log(fmt::format("update {} is published", offeredUpdate_));
  putUpdateOnServer();
}

// Some operators pack the archive on Windows, with backslashes in its paths, or write the list of packages with an
// editor that puts a byte order mark before it.
void RandomPlayer::putUpdateOnServer() {
  constexpr int withBackslashes = 20, withMark = 20;  // percent
  constexpr int earlier = 5;                          // packages lead here from this many earlier updates, and from 0

  // The first and the last file of the archive hold the update's number, so updateInUse() sees whether all have come.
  const std::string version = std::to_string(offeredUpdate_);
  const std::string slash = fate_.chance(withBackslashes) ? "\\" : "/";
  std::vector<std::pair<std::string, std::string>> files{{"res" + slash + "first.txt", version}};
  std::string packages;
  for (int from = 0; from < offeredUpdate_; from = std::max(from + 1, offeredUpdate_ - earlier)) {
    const std::string name = fmt::format("12-package-{}-{}", from, version);
    packages += fmt::format("['{}'] = {{url = 'http://127.0.0.1:{}/update.zip', fileNum = 2}},", name, server().port());
    files.emplace_back(name + ".txt", "2");
  }
  files.emplace_back("res" + slash + "last.txt", version);

  const std::string archive = std::filesystem::temp_directory_path() / "published.zip";
  writeArchive(archive, files);
  server().page("update.zip", Files::readFile(archive));
  const std::string byteOrderMark = fate_.chance(withMark) ? "\xEF\xBB\xBF" : "";
  server().page("version/version.txt",
                fmt::format("{}return {{mainVersion = 12, subVersion = {}, packageMap = {{{}}}}}", byteOrderMark,
                            version, packages));
}

// 0: of none, -1: the files of several.
int RandomPlayer::updateInUse() {
  const std::string first = Files::read("first.txt");
  return first == Files::read("last.txt") ? std::atoi(first.c_str()) : -1;
}

void RandomPlayer::meetUpdate() {
  const int usedBefore = updateInUse();
  const int offeredBefore = offeredUpdate_;
  const int fetchedBefore = server().pageRequests("update.zip");

  enum Moment : size_t { WHILE_PLAYING, AT_THE_LOGIN, AT_THE_START, NEVER, MOMENTS };
  const auto published = Moment(fate_.below(MOMENTS));
  if (published == WHILE_PLAYING) return publishUpdate();  // the client gets it when it starts the next time

  mayMissGains_ = true;
  if (published == AT_THE_LOGIN) {
    constexpr int shortest = 60, longest = 600;  // s
    log("everybody is sent to the login");
    reachLogin();
    publishUpdate();
    Clock::step(double(shortest + fate_.below(longest)));
  } else {
    onPhoneCall("applicationDidEnterBackground");
    passFrames(1);
    Client::stop();
    log("he starts the client");
    startClient(windowSize_);
    passFrames(fate_.below(2 * second));
    if (published == AT_THE_START) {
      publishUpdate();
    } else {
      restartAfterPowerLoss();
    }
  }
  reachCity();
  passFrames(200);

  const int used = updateInUse();
  const bool hasMissedIt = published == AT_THE_START && used == offeredBefore;  // it came too late for this start
  if (used != offeredUpdate_ && !hasMissedIt)
    report("plays with the files of another update", fmt::format("{}, not {}", used, offeredUpdate_));
  const bool isFetched = server().pageRequests("update.zip") > fetchedBefore;
  if (published == NEVER && usedBefore == offeredBefore && isFetched)
    report("an update is fetched that is there", fmt::format("{}", usedBefore));
}

// The server sends the player there, and does so again if his link was dead: then he hasn't heard it, and plays on over
// a new one.
void RandomPlayer::reachLogin() {
  constexpr size_t patience = 20 * second;  // until the client has given up a dead link
  constexpr size_t step = 10;               // frames
  constexpr int most = 10;
  for (int sent = 0; !Client::panel("LoginPanel"); ++sent) {
    if (sent == most) giveUp("no way leads to the login");
    server().push(SystemProxy::OTHER_LOGIN, R"({"rs": 1, "reason": "服务器更新"})");
    passFrames(second);
    for (size_t waited = 0; waited < patience && !Client::panel("LoginPanel"); waited += step) {
      approachCity();
      passFrames(step);
    }
  }
}

// As when the battery dies, the client closes none of its files: it starts again with what they held at that moment.
void RandomPlayer::restartAfterPowerLoss() {
  namespace fs = std::filesystem;
  log("the phone dies");
  const fs::path data = fs::path(Files::writablePath()).parent_path();
  const fs::path copy = data.string() + ".left";
  fs::copy(data, copy, fs::copy_options::recursive);
  Client::stop();
  fs::remove_all(data);
  fs::rename(copy, data);
  startClient(windowSize_);
}
