// Plays scenario files: one step a line, carried out through real touch events while time is stepped, not waited for.
// tests/scenarios/README.md describes the lines.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "platform/scene/geometry.h"
#include "play/shell.h"

class StandInServer;

class Play {
 public:
  explicit Play(Shell& shell);
  ~Play();
  // Returns nothing when every step held; otherwise where, what was expected and what was found. A picture of that
  // moment goes into the folder for pictures.
  std::string run(const std::string& file);

 private:
  class Words;
  struct Command;
  static const Command commands[], expectations[];

  void carryOut(const Command* among, Words& words);
  void frame();
  void wait(double seconds);
  template <class F>
  void waitUntil(double seconds, F failure);  // gives what is still in the way, or nothing
  Node& widget(Words& words);
  Vec2 place(Words& words);  // of a widget that a tap can reach by now, or given by two numbers
  void finger(unsigned event, Vec2 at);
  void picture(const std::string& name);

  void setFrame(Words&), start(Words&), pass(Words&), open(Words&), close(Words&), press(Words&);
  void tap(Words&), drag(Words&), hold(Words&), type(Words&), shot(Words&), tellServer(Words&);
  void expect(Words&), expectShown(Words&), expectHidden(Words&), expectText(Words&), expectMessage(Words&);
  void expectSent(Words&);

  Shell& shell_;
  std::unique_ptr<StandInServer> server_;
  Size frameSize_{640, 960};
  std::vector<std::string> messages_;  // that floated by since one was expected
};
