// Plays scenario files: one step a line, carried out through real touch events while time is stepped, not waited for.
// tests/scenarios/README.md describes the steps.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "game/recording_phone.h"
#include "platform/scene/geometry.h"
#include "play/payments.h"
#include "play/taps.h"
#include "play/windows.h"
#include "server/stand_in_server.h"

class LocalServer;
class Node;

class Play {
 public:
  Play();
  ~Play();

  // Plays a file. Returns nothing if every step held; otherwise which one didn't, what it expected and what it found. A
  // picture of that moment goes into the folder for pictures.
  std::string run(const std::string& file);
  std::string runSteps(const std::string& steps);  // the same for lines that stand in no file

  // Called after each step that held. While it is set, no pictures are made.
  std::function<void(const std::string& line)> onHeld;
  // The window's size, until a step sets another one.
  void useFrame(Size size) { frameSize_ = size; }
  bool opensAnything = false;  // true: screens open at any time, so it's no fault if one opens behind another

  // Plays a frame, for tests and benchmarks that play on by themselves. If no time passes, widgets still move.
  void frame(bool timePasses = true);
  void stall();  // lets the time of a frame pass without one; the next frame is the longer for it
  StandInServer& standIn() { return server_; }
  std::vector<Mispaid> takeMispaid() { return payments_.takeMispaid(); }

 private:
  class Words;  // play/words.h
  struct Step {
    std::string_view name;
    void (Play::*carryOut)(Words&);
  };
  static const Step allSteps[], expectations[], serverSteps[];

  // What follows are the steps, and what they are made of. Functions with Words take off the line what they need.

  // play.cpp: a scenario from its first line to its last
  std::string playLines(std::istream& lines);
  void carryOut(std::string_view line);
  void carryOutOneOf(std::span<const Step> known, Words&);
  void expectNothingWrong();
  void writeReadableTexts(int line) const;
  void savePicture(const std::string& name);
  void wait(Words&);
  void shot(Words&);
  void playFile(Words&);

  // play.cpp: time
  void frameWithPictures();
  void passTime(double seconds);
  // Carries out the step, and again after each frame while it throws Failed. Once this many seconds have passed, the
  // failure counts.
  void tryFor(double seconds, const std::function<void()>& step);

  // start.cpp
  void start(Words&);
  void logIn();
  void setFrame(Words&);
  void resize(Words&);
  void account(Words&);
  void phone(Words&);

  // screens.cpp
  void open(Words&);
  void close(Words&);
  void go(Words&);
  void attack(Words&);
  void station(Words&);
  void guide(Words&);
  void follow(Words&);
  void tapForGuide(bool isDrumming);

  // touches.cpp
  Node& findWidget(Words&);
  Vec2 awaitPlace(Words&);   // where to touch: a widget that a tap can reach by now, or a place that needn't be awaited
  Vec2 awaitWidget(Words&);  // its middle
  void sendFinger(unsigned event, Vec2 at, int finger = 0);
  void tap(Words&);
  void hold(Words&);
  void drag(Words&);
  void pinch(Words&);
  void rest(Words&);
  void scroll(Words&);
  void press(Words&);
  void type(Words&);
  void key(Words&);

  // expectations.cpp
  void expect(Words&);
  void expectShown(Words&);
  void expectHidden(Words&);
  void expectText(Words&);
  void expectMessage(Words&);
  void expectSent(Words&);
  void expectUnsent(Words&);
  void expectAsked(Words&);
  void expectUnasked(Words&);
  std::vector<std::string>& phoneCalls();  // throws Failed on a desktop

  // server_steps.cpp
  void server(Words&);
  void serverAnswer(Words&);
  void serverPush(Words&);
  void serverAsk(Words&);
  void serverPage(Words&);
  void serverGive(Words&);
  void serverDay(Words&);
  void serverActivity(Words&);
  void serverDrop(Words&);
  void serverSilent(Words&);
  void serverLate(Words&);
  void serverLocal(Words&);

  // Stepped by hand; set before the server starts, which tells the client the time.
  const struct Time {
    Time();
  } time_;
  StandInServer server_;
  std::string file_;
  Size frameSize_{640, 960};
  Vec2 lastTouched_;  // where the last finger came down
  std::string account_ = "player";
  double stalled_ = 0;  // s that have passed since the last frame
  std::unique_ptr<LocalServer> local_;
  std::optional<RecordingPhone> phone_;  // none: a desktop
  PaymentJudge payments_;
  TapJudge taps_;
  WindowJudge windows_;
  std::vector<std::string> messages_;  // those that floated by since one was expected
};
