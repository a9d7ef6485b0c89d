// The steps that tell the server what to do.
#include "local_server/game_server.h"
#include "play/client.h"
#include "play/play.h"
#include "play/words.h"

const Play::Step Play::serverSteps[] = {
    {"answer", &Play::serverAnswer}, {"push", &Play::serverPush},        {"ask", &Play::serverAsk},
    {"give", &Play::serverGive},     {"drop", &Play::serverDrop},        {"silent", &Play::serverSilent},
    {"late", &Play::serverLate},     {"page", &Play::serverPage},        {"day", &Play::serverDay},
    {"local", &Play::serverLocal},   {"activity", &Play::serverActivity}};

void Play::server(Words& words) { carryOutOneOf(serverSteps, words); }

// ---- what it says

void Play::serverAnswer(Words& words) {
  const int command = int(words.takeNumber("a command"));
  server_.answer(command, words.takeRest());
}

void Play::serverPush(Words& words) {
  const int command = int(words.takeNumber("a command"));
  server_.push(command, words.takeRest());
}

void Play::serverAsk(Words& words) {
  const int command = int(words.takeNumber("a command"));
  server_.ask(command, words.takeRest());
}

void Play::serverPage(Words& words) {
  const std::string name = words.takeWord("a page");
  std::string text = words.takeRest();
  constexpr std::string_view mark = "{port}";
  const std::string port = std::to_string(server_.port());
  for (size_t at = text.find(mark); at != text.npos; at = text.find(mark)) text.replace(at, mark.size(), port);

  constexpr int ok = 200, serverError = 500;
  server_.page(name, text, text.empty() ? serverError : ok);
}

// ---- what happens in its world

void Play::serverGive(Words& words) {
  const int kind = int(words.takeNumber("a kind of thing"));
  const std::string ids = words.takeWord("an id or a range of ids");
  const auto count = int64_t(words.takeNumber("a count"));

  int first = 0, last = 0;
  const bool isRange = std::sscanf(ids.c_str(), "%d-%d", &first, &last) == 2;
  if (!isRange) last = first;
  std::vector<RewardItem> rewards;
  for (int id = first; id <= last; ++id) rewards.push_back({kind, id, count});
  server_.give(rewards);
}

void Play::serverDay(Words&) { server_.beginDay(); }

void Play::serverActivity(Words& words) {
  const int activityId = int(words.takeNumber("an activity"));
  const auto begins = int64_t(words.takeNumber("seconds until it begins"));
  server_.planActivity(activityId, begins, int64_t(words.takeNumber("seconds that it lasts")));
}

// ---- its link to the client

void Play::serverDrop(Words&) { server_.drop(); }
void Play::serverSilent(Words& words) { server_.beSilent(words.takeNumber("seconds")); }
void Play::serverLate(Words& words) { server_.beLate(words.takeNumber("seconds")); }

void Play::serverLocal(Words&) {
  Client::stop();
  local_ = std::make_unique<GameServer>();
  LocalServer::setCurrent(local_.get());
}
