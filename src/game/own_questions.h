// What the client asks the server by itself, as when a countdown has ended. A refusal is no news there for the player,
// who hasn't asked. While one of these stands, whatever is sent is such a question.
//
// A page that is shown asks by itself, too, but the player has opened it and hears why it stays empty: HEARD.
#pragma once

class OwnQuestions {
 public:
  enum Refusal { UNHEARD, HEARD };
  explicit OwnQuestions(Refusal refusal = UNHEARD) : isQuiet_(refusal == UNHEARD) { ++depth, quiet += isQuiet_; }
  ~OwnQuestions() { --depth, quiet -= isQuiet_; }
  OwnQuestions(const OwnQuestions&) = delete;
  static bool areAsked() { return depth > 0; }
  static bool areQuiet() { return quiet > 0; }

 private:
  static inline int depth = 0, quiet = 0;
  bool isQuiet_;
};
