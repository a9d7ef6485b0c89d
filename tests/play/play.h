// Plays scenario files: one step a line, carried out through real touch events while time is stepped, not waited for.
// tests/scenarios/README.md describes the lines.
#pragma once
#include <functional>
#include <memory>
#include <optional>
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
  // Returns nothing when every step held; otherwise where, what was expected and what was found. A picture of that
  // moment goes into the folder for pictures.
  std::string run(const std::string& file);
  std::string runSteps(const std::string& steps);       // the same for lines that stand in no file
  std::function<void(const std::string& line)> onHeld;  // called after each step that held, in place of all pictures
  void useFrame(Size size) { frameSize_ = size; }       // until a step sets another one

  // Plays a frame, for tests and benchmarks that play on by themselves. If no time passes, widgets still move.
  void frame(bool timePasses = true);
  void frameAndPictures();  // fills all textures, too: a popup shows a blurred picture of what lies behind it
  void stall();             // lets the time of a frame pass without one; the next frame is the longer for it
  StandInServer& standIn() { return server_; }
  bool opensAnything = false;  // true: screens may come at any time, also behind others
  std::vector<Mispaid> takeMispaid() { return payments_.takeMispaid(); }

 private:
  class Words;
  struct Command;
  static const Command commands[], expectations[], serverCommands[];

  std::string carryOut(std::istream& lines);
  void carryOut(const Command* among, Words& words);
  void wait(double seconds);
  template <class F>
  void waitFor(double seconds, F step);  // until the step holds
  Node& widget(Words& words);
  Vec2 place(Words& words);  // the middle of a widget that a tap can reach by now, or a place given by two numbers
  void finger(unsigned event, Vec2 at, int number = 0);
  void picture(const std::string& name);
  void writeWords(int line) const;

  void setFrame(Words&);
  void resize(Words&);
  void account(Words&);
  void start(Words&);
  void pass(Words&);
  void open(Words&);
  void attack(Words&);
  void station(Words&);
  void go(Words&);
  void close(Words&);
  void press(Words&);
  void guide(Words&);
  void follow(Words&);
  void tap(Words&);
  void drag(Words&);
  void pinch(Words&);
  void rest(Words&);
  void scroll(Words&);
  void hold(Words&);
  void type(Words&);
  void key(Words&);
  void shot(Words&);
  void expect(Words&);
  void server(Words&);
  void phone(Words&);
  void playFile(Words&);
  void expectShown(Words&);
  void expectHidden(Words&);
  void expectText(Words&);
  void expectMessage(Words&);
  void expectSent(Words&);
  void expectUnsent(Words&);
  void expectAsked(Words&);
  void expectUnasked(Words&);
  void serverPage(Words&);
  void serverAnswer(Words&);
  void serverPush(Words&);
  void serverAsk(Words&);
  void serverGive(Words&);
  void serverDay(Words&);
  void serverActivity(Words&);
  void serverDrop(Words&);
  void serverSilent(Words&);
  void serverLate(Words&);
  void serverLocal(Words&);

  const struct Time {  // stepped by hand; set before the server starts, which tells the client the time
    Time();
  } time_;
  StandInServer server_;
  std::string file_;
  Size frameSize_{640, 960};
  Vec2 touched_;  // where the last finger came down
  std::string account_ = "player";
  double stalled_ = 0;  // s that have passed since the last frame
  std::unique_ptr<LocalServer> local_;
  std::optional<RecordingPhone> phone_;  // none: a desktop
  PaymentJudge payments_;
  TapJudge taps_;
  WindowJudge windows_;
  std::vector<std::string> messages_;  // those that floated by since one was expected
};
