// A game server on loopback that speaks the client's protocol, for play without a real one and for tests. One port
// serves the web socket and the web pages. It lives on its owner's thread: nothing happens outside poll().
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/game_power_config.h"
#include "server/message_json.h"

class StandInServer {
 public:
  explicit StandInServer(uint16_t port = 0);  // 0: any that is free
  ~StandInServer();
  uint16_t port() const;
  void poll();
  void play(const std::string& account);  // as if this account logged in: for another player the world begins anew
  void useByClient();                     // puts this server's address into the settings that the client will read

  // From now on the command is answered like this. Messages are JSON, null for silence; one that is broken or has a
  // field that the message lacks throws. An empty text lets the world's own rules answer again.
  void answer(int command, const std::string& json);
  void answerByRules(int command) { answer(command, ""); }
  void ignore(int command) { answer(command, "null"); }
  void ignore(std::initializer_list<int> commands) {
    for (int command : commands) ignore(command);
  }
  void push(int command, const std::string& json);
  void ask(int command, const std::string& json);  // the server says what it would say if the client had sent this
  // As if the player had sent this from another phone. That one hears the answer; the client hears what follows from it.
  void askElsewhere(int command, const std::string& json);
  void give(const std::vector<RewardItem>& rewards);  // the player gets them; a count below 0 takes
  // What the player has got since the last call, by the command that brought it; 0: it came by itself.
  std::map<int, std::vector<RewardItem>> takeGained();
  std::map<int, std::vector<RewardItem>> takePaid();                 // likewise what his requests have cost him
  void beginDay();                                                   // as at midnight
  void planActivity(int activityId, int64_t begins, int64_t lasts);  // a limited activity begins in `begins` seconds
  std::vector<int> untilEvents() const;                              // the seconds until what will happen by itself
  void drop();                                                       // closes the client's link
  void shut();                                                       // closes it, and lets nobody in until open()
  // Lets players in again and returns the port of the game. `isElsewhere` gives the game a new port, as if its server had
  // moved; the web pages stay where they were.
  uint16_t open(bool isElsewhere = false);
  void refuse(std::function<bool(int command)> which);  // such requests are refused from now on, and change nothing
  void beSilent(double seconds);                        // what the server says in that time is lost
  void beLate(double seconds);                          // all that the server says from now on comes this much later
  void sendFrame(const std::string& bytes);             // just these bytes
  void sendPart(const std::string& bytes);              // the next part or frame completes this one

  // From now on its rules go by the design tables that are in use now, and the client reads its own anew.
  void keepTables();

  // A meddler sees all that the server says before the client does, may change it, and returns how often it is sent.
  using Meddler = std::function<int(int command, Json& message)>;
  static constexpr int passOn = 1, lose = 0;
  void meddle(Meddler meddler);

  // What the client has sent since forgetSent(), with at least the given fields.
  bool wasSent(int command, const std::string& json) const;
  std::vector<std::string> sent() const;  // lines such as: 280001 {"type":1}
  void forgetSent();

  // A web page by its path or, for the services, by the parameter `service`. The world's own: world/http/.
  void page(const std::string& name, const std::string& body, int status = 200);
  int pageRequests(const std::string& name) const;  // how often the page was asked for

 private:
  struct State;
  std::unique_ptr<State> state_;
};
