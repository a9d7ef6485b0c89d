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
#include "play/widgets.h"

class RandomPlayer {
 public:
  explicit RandomPlayer(unsigned seed) : random_(seed), seed_(seed), fate_(seed) {}
  virtual ~RandomPlayer();
  virtual void play(int steps) = 0;
  int findings() const { return findings_; }

  static inline std::string onlyScreen = {};  // the one to which players always go; empty: they go to all

  // What befalls each player from now on (circumstances.cpp). Throws if it can't go with an earlier one.
  static void addCircumstance(std::string_view name);
  static bool isCircumstance(std::string_view name);

  static std::string pathOf(const Node& widget);  // its name, behind the names of what it is in

 protected:
  StandInServer& server() { return play_.standIn(); }
  void gmCommand(const std::string& words);  // as game masters give them: server/modules/debug/commands.h

  // ---- the trail and the findings

  void log(const std::string& event);  // prints what he does or what befalls him, and adds it to the trail
  // Tells of something that is wrong: the fault in words that are the same each time, and an example of it.
  void report(const std::string& fault, const std::string& example);
  [[noreturn]] static void giveUp(const std::string& reason);  // ends the seed

  // ---- time, in frames

  static constexpr size_t second = 70;    // frames of a little more than a second
  static constexpr size_t tapLength = 6;  // frames for which a finger rests where it taps
  void passFrames(size_t count);
  virtual void playFrame() { play_.frame(); }

  // ---- the client and its city

  void startClient(Size window);
  void startAndReachCity(Size window);  // returns when the city has settled
  // What lies under the thumb depends on the screen's shape, so seeds play on different ones.
  Size windowOfSeed() const { return seed_ % 2 ? Size{640, 960} : Size{720, 1600}; }

  static bool isPlaying();  // the game world is on screen, and the client has a link and the player's data
  static bool isInCity();   // and no question waits for an answer
  void approachCity();      // takes one step on the way there
  void reachCity();
  void returnToCity();  // and closes all screens
  static void closeScreens();
  static bool isPartOfCity(std::string_view module);  // so nobody can close it
  static std::vector<std::string> screenNames();      // of those that can be opened by their name
  static void skipGuide();
  static bool isFighting();

  void giveRiches();  // so that nothing is too dear for the player
  int randomItem();   // a number from the range of the items' ids; most of them are free
  void beginDay();
  void loseLinkAndDeclineNewOne();

  // ---- widgets

  Node* randomTarget();                            // a widget that takes touches; null: there is none
  static bool isReachable(const Node& widget);     // nothing lies over its middle
  static bool isTextButton(const Node* widget);    // null isn't
  static std::string labelOf(const Node& widget);  // its path and, if it is a button, its text
  // In this percentage of the cases a button with text, if one is found: such buttons do something.
  Node* randomTargetPreferringButtons(int percent);
  Node* leastChosenTarget();  // of a few random ones, so that the player gets further

  // ---- fingers

  void touch(Vec2 at, size_t frames = tapLength);
  void tap(Vec2 at, size_t frames = tapLength);  // touches, and then something may befall the player
  void dragFrom(Vec2 from, Vec2 by, int moves, size_t restFrames = 0);  // a move a frame
  // If the client stalls, it hears of these with its next frame.
  void fingerDown(Vec2 at, int finger = 0) { addTouch({&Touch::began, finger, at, Clock::seconds()}); }
  void fingerMove(Vec2 at, int finger = 0) { addTouch({&Touch::moved, finger, at, Clock::seconds()}); }
  void fingerUp(Vec2 at, int finger = 0) { addTouch({&Touch::ended, finger, at, Clock::seconds()}); }

  // To be called before a press. Then refusal_ tells why the press was refused, if it was.
  void listenForRefusal();
  std::optional<Touch::Refusal> refusal_;

  // ---- what the client has sent, as StandInServer::sent() tells it: 280001 {"type":1}

  static int commandOf(const std::string& request);
  // The requests by which the player has ordered something (hasOrdered), without those among the first `skipped` ones.
  std::vector<std::string> sentOrders(size_t skipped = 0);

  // ---- routes, each of which leads to the same screen whenever it is taken

  using Route = std::function<void()>;
  static void go(const Route& route) { route(); }
  Route toScreen(const std::string& name);
  Route toTile(WorldTile tile);
  Route toRandomScreen();
  Route toRandomActivity();
  Route toRandomHero();
  Route toRandomTile();   // around the player's city
  Route toRandomTask();   // where a task or a building leads, often to a page of a screen
  Route toRandomPlace();  // any of these, or the only screen to go to

  // ---- what the client may not know yet

  // Whether the client may not know what this answer is based on: an earlier message is late, or went to the player's
  // other phone. To be asked before the answer is noted.
  bool mayBeOutdated(int command);
  void noteAnswer(int command);
  double secondsLate() const;  // of all that the server says
  bool knowsPrices_ = true;    // false: buttons may tell old prices, since the client is kept from hearing of changes
  bool mayMissGains_ = false;  // true: the screen may not show them, since the client has started or logged in again

  static inline const std::vector<std::string> allAccounts{"player", "veteran", "settler", "newcomer", "beginner"};

  std::optional<RecordingPhone> phone_;  // none: a desktop
  Play play_;                            // the client and the server
  std::string account_;
  Nonsense random_;  // decides what the player does
  const unsigned seed_;
  std::string trail_;           // what he has done since it was emptied
  bool isUndisturbed_ = false;  // true: no circumstance befalls him now
  bool isPatient_ = false;      // true: he doesn't tap again while the client stalls

 private:
  int findings_ = 0;
  std::map<std::string, int> timesChosen_;  // by the widget's path

  void reportWrongPayments();
  void logIn(class BasicPanel& loginPanel);
  void restartIfLoggedOut();

  struct FingerEvent {
    void (*tell)(int finger, Vec2 at, double when);
    int finger;
    Vec2 at;
    double when;
  };
  void addTouch(const FingerEvent& event);
  void deliverTouches();
  void sendToWindow(const FingerEvent& event);  // as a phone's touchscreen does
  std::vector<FingerEvent> undelivered_;        // the client hasn't heard of these yet
  int framesToSkip_ = 0;                        // a client that stalls leaves these out, from now on

  // ---- circumstances.cpp, phones.cpp, operators.cpp

  struct Circumstance {
    std::string_view name;
    void (RandomPlayer::*prepare)() = nullptr;  // called before the client starts, if anything
    void (RandomPlayer::*happen)() = nullptr;   // called after some taps, if anything
    bool happensAfterEachTap = false;
    std::string_view replaces = {};  // two that replace the same thing can't go together
  };
  static const Circumstance circumstances[];
  static inline std::vector<const Circumstance*> chosenCircumstances_ = {};
  void letCircumstancesHappen();

  // What they share.
  static bool isSomethingInFront();
  static void openScreen(const std::string& name);  // as if the player had tapped its button
  std::string addressOf(uint16_t port);             // "address,port", as the list of servers tells it

  // away
  void takeAndroidPhone();
  void leaveForAWhile();

  // phone
  void takePhoneWithTouchscreen();
  void letPhoneInterfere();
  void writeInChat();
  void writeAndSend(Node& chatPanel);
  void typeAsPhonesDo(class EditBox& box);
  void beInterruptedByCall();
  void turnPhone();
  void loseGraphics();
  void swipeFromLowerEdge();
  void swipeFromSide();
  void takePicture();
  void tapWithThumbOnScreen();
  void swipe(const std::string& name, Vec2 direction, const std::function<Vec2()>& chooseStart);
  void makeGesture(const std::string& name, const std::string& target, const std::function<void()>& make);

  // slow
  void delayServer();

  // newer
  void missTableUpdate();

  // covered
  void lookElsewhere();

  // phone2
  void repeatRequestOnOtherPhone();

  // ends
  void comeToAnEnd();
  int chooseSecondsToAnEnd();

  // years
  void ownMuch();

  // network
  void takeBadNetwork();
  void disturbNetwork();
  void passNetworkTraffic();

  // stutter
  void takeSlowPhone();
  void chooseStall();
  void tapAgainDuringStall();

  // operator
  void beginOperation();
  void actAsOperator();
  void changeActivity();
  void closeServerForAWhile();

  // update
  void awaitUpdates();
  void meetUpdate();
  void publishUpdate();
  void putUpdateOnServer();
  void reachLogin();
  void restartAfterPowerLoss();
  static int updateInUse();

  // Decides what befalls the player. It is apart from random_, so that until then he does the same as without any
  // circumstance.
  Nonsense fate_;
  bool hasBegun_ = false;
  Size windowSize_;
  Vec2 lastTap_;
  size_t sentBeforeTap_ = 0;  // how many requests the client had sent when the player last tapped

  bool isPhoneSlow_ = false;            // it needs long for some pictures
  bool hasTouchscreen_ = false;         // fingers come as a phone's window tells of them
  bool wasLiftedByKeyboard_ = false;    // the keyboard was open when the finger came down
  std::string olderTablesFolder_;       // what the client reads in place of the server's tables; empty: the same ones
  std::optional<BadNetwork> network_;   // none: a good one
  double serverDelay_ = 0;              // s
  std::set<std::string> ownRequests_;   // what the player has sent from this phone
  std::set<int> modulesUsedElsewhere_;  // server modules that the player has used on another phone
  std::map<int, double> answerTimes_;   // when a server module has last answered, in Clock::seconds()
  int offeredUpdate_ = 1, newestUpdate_ = 1;  // the client has the first one from the start
};

std::unique_ptr<RandomPlayer> makeMonkey(unsigned seed);   // has no idea what he does: monkey.cpp
std::unique_ptr<RandomPlayer> makeMirror(unsigned seed);   // looks closely: mirror.cpp
std::unique_ptr<RandomPlayer> makeReader(unsigned seed);   // looks on while scenarios are played: reader.cpp
std::unique_ptr<RandomPlayer> makeHasty(unsigned seed);    // doesn't wait for an answer: hasty.cpp
std::unique_ptr<RandomPlayer> makeWinner(unsigned seed);   // takes what he can get: winner.cpp
std::unique_ptr<RandomPlayer> makeBuyer(unsigned seed);    // takes what he is offered: buyer.cpp
std::unique_ptr<RandomPlayer> makeCalm(unsigned seed);     // looks before each tap: calm.cpp
std::unique_ptr<RandomPlayer> makeDrummer(unsigned seed);  // keeps tapping one place: drummer.cpp
