// What all random players have in common: how they get to the city, where they tap, a trail of what they did, and how
// they report what they found.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "game/world_tile.h"
#include "monkey/bad_network.h"
#include "monkey/nonsense.h"
#include "platform/core/clock.h"
#include "platform/scene/touch.h"
#include "play/play.h"

class RandomPlayer {
 public:
  explicit RandomPlayer(unsigned seed) : random_(seed), seed_(seed), fate_(seed) {}
  virtual ~RandomPlayer();
  virtual void play(int steps) = 0;
  int found() const { return found_; }
  static inline std::string screen = {};  // the only one to go to, if one was named
  // This circumstance befalls each player from now on; false: there is none of that name. Throws if it can't go with an
  // earlier one.
  static bool letBefall(std::string_view name);
  static Vec2 middleOf(const Node& widget);
  static std::string nameOf(const Node& widget);  // with the names of what it is in

 protected:
  StandInServer& server() { return player_.standIn(); }
  void say(const std::string& what);  // what he does now
  void pass(size_t frames);
  virtual void frame() { player_.frame(); }

  // Does what a player does who wants to get on. True once he is in the city.
  bool getOn();
  void loseLink();  // and declines a new one for now
  void beginDay();
  void reachCity();
  static bool isCity(std::string_view module);  // a part of the city, which nobody can close
  static void closeScreens();
  void equip();             // so that nothing is too dear for him
  void start(Size window);  // the client
  void enter(Size window);  // starts it and plays until the city has settled
  // What lies under the thumb depends on the screen's shape, so seeds play on different ones.
  Size chosenWindow() const { return seed_ % 2 ? Size{640, 960} : Size{720, 1600}; }
  void getBack();  // to the city, with no screen open
  static void endGuide();
  static bool isFighting();
  static std::vector<std::string> screens();  // those that can be opened by their name
  [[noreturn]] static void giveUp(const std::string& what);

  static constexpr int snapshot = 20000, signOfLife = 280015;  // commands

  static constexpr size_t second = 70;  // frames of a little more than a second
  static constexpr size_t touch = 6;    // frames for which a finger rests where it taps
  Node* something();                    // a random widget that takes touches; null: there is none
  Node* somethingNew();                 // of a few, the one that he has met least: so he gets further
  void tap(Vec2 at, size_t frames = touch);
  void dragFrom(Vec2 from, Vec2 by, int moves, size_t rest = 0);  // a move a frame
  // A finger comes down, moves or is lifted. If the client stalls, it hears of that with its next frame.
  void down(Vec2 at, int finger = 0) {
    untold_.push_back({&Touch::began, finger, at, Clock::seconds()});
    tellClient();
  }
  void move(Vec2 at, int finger = 0) {
    untold_.push_back({&Touch::moved, finger, at, Clock::seconds()});
    tellClient();
  }
  void up(Vec2 at, int finger = 0) {
    untold_.push_back({&Touch::ended, finger, at, Clock::seconds()});
    tellClient();
  }
  // Leads to a screen, to the same one each time.
  using Way = std::function<void()>;
  static void go(const Way& way) { way(); }
  Way toScreen(const std::string& name);
  Way toTile(WorldTile tile);
  // Any of them.
  Way toScreen();
  Way toActivity();
  Way toHero();
  Way toTile();  // around his city
  Way toTask();  // where a task or a building leads, often to a page of a screen
  Way toAny();

  bool knowsPrices_ = true;              // false while the client is kept from hearing of changes
  std::optional<RecordingPhone> phone_;  // none: a desktop
  // What is wrong, in words that are the same each time, and an example of it.
  void report(const std::string& what, const std::string& example);

  Play player_;
  Nonsense random_;
  const unsigned seed_;
  static inline const std::vector<std::string> allAccounts{"player", "veteran", "settler", "newcomer", "beginner"};
  std::string account_;
  std::string trail_;       // what he has done since it was emptied
  bool isSpared_ = false;   // nothing befalls him now
  bool isPatient_ = false;  // he doesn't tap again while the client stalls
  // To be called with each answer. Returns whether the client may not know yet what the answer is based on: an earlier
  // message is late, or went to his other phone.
  bool noteAnswer(int command);
  double lateness() const;                   // s, of all that the server says
  bool mayMissGains_ = false;                // on his screen: a new login has ended what was still to show them
  void gmCommand(const std::string& words);  // server/modules/debug/commands.cpp

 private:
  int found_ = 0;
  std::map<std::string, int> met_;  // how often he has chosen it, by its name

  struct FingerDeed {
    void (*tell)(int finger, Vec2 at, double when);
    int finger;
    Vec2 at;
    double when;
  };
  void tellClient();
  void feel(const FingerDeed& deed);  // what a phone's touchscreen tells of a finger
  void leaveAsAndroidDoes();
  std::vector<FingerDeed> untold_;  // of which the client hasn't heard yet
  int stall_ = 0;                   // frames that the client leaves out from now on

  // ---- circumstances.cpp, phones.cpp, operators.cpp

  struct Circumstance {
    std::string_view name;
    void (RandomPlayer::*begins)();   // before the client starts, if anything
    void (RandomPlayer::*befalls)();  // after a tap, now and then
    std::string_view replaces = {};   // two that replace the same thing can't go together
  };
  static const Circumstance circumstances[];
  static inline std::vector<const Circumstance*> befalling_ = {};
  void befall();
  int chooseEnd();
  static bool isSomethingInFront();
  void takePhone();
  void goAway();
  void slowDown();
  void missUpdate();
  void lookElsewhere();
  void actOnOtherPhone();
  void comeToAnEnd();
  void growOld();
  void takeOldPhone();
  void stutter();
  void tapAgain();
  void goOutside();
  void losePart();
  void passBytes();
  std::string wayTo(uint16_t port);  // "address,port", as the list of servers tells it
  void beginOperation();
  void operate();
  void changeActivity();
  void closeServer();
  void takeUpdates();
  void meetUpdate();
  void exposeToGuide();
  void reachLogin();
  void endAtOnce();
  static int updateInUse();
  void useScreen();
  void useKeyboard();
  void beInterrupted();
  void swipeAway();
  void turnPhone();
  void loseGraphics();
  void usePhone();
  void write(class EditBox& box);
  void swipeBack();
  void takePicture();
  void holdPhone();
  void swipe(const std::string& what, Vec2 direction, const std::function<Vec2()>& chooseStart);
  void gesture(const std::string& what, const std::string& target, const std::function<void()>& make);

  Nonsense fate_;  // decides what befalls him, and random_ what he does: that is the same if nothing befalls him
  bool hasBegun_ = false;
  bool isOldPhone_ = false;  // that needs long for some pictures
  bool hasScreen_ = false;   // his fingers come as a phone's touchscreen tells of them
  bool isLifted_ = false;    // the game, by a phone's keyboard, when the finger came down
  Size windowSize_;
  Vec2 tapped_;                        // where he has tapped last
  size_t sentBefore_ = 0;              // how many requests the client had sent until then
  std::string olderTables_;            // the folder of what the client reads in place of the server's tables
  std::optional<BadNetwork> network_;  // none: a good one
  double slowness_ = 0;                // s, by which the server answers late
  std::set<std::string> deeds_;        // requests that he has sent
  std::set<int> unheard_;              // server modules that he has used on another phone
  std::map<int, double> answered_;     // when the server has said something, by its module
  int offered_ = 1, newest_ = 1;       // updates; he has the first one from the start
};

std::unique_ptr<RandomPlayer> makeMonkey(unsigned seed);   // who has no idea what he does: monkey.cpp
std::unique_ptr<RandomPlayer> makeMirror(unsigned seed);   // who looks closely: mirror.cpp
std::unique_ptr<RandomPlayer> makeReader(unsigned seed);   // who looks on while scenarios are played: reader.cpp
std::unique_ptr<RandomPlayer> makeHasty(unsigned seed);    // who doesn't wait for an answer: hasty.cpp
std::unique_ptr<RandomPlayer> makeWinner(unsigned seed);   // who takes what he can get: winner.cpp
std::unique_ptr<RandomPlayer> makeBuyer(unsigned seed);    // who takes what he is offered: buyer.cpp
std::unique_ptr<RandomPlayer> makeCalm(unsigned seed);     // who looks before each tap: calm.cpp
std::unique_ptr<RandomPlayer> makeDrummer(unsigned seed);  // who taps on at one place: drummer.cpp
