// What the client asks the server by itself, as when a countdown has ended. A refusal is no news there for the player,
// who hasn't asked. While one of these stands, whatever is sent is such a question.
#pragma once

class OwnQuestions {
 public:
  OwnQuestions() { ++depth; }
  ~OwnQuestions() { --depth; }
  OwnQuestions(const OwnQuestions&) = delete;
  static bool areAsked() { return depth > 0; }

 private:
  static inline int depth = 0;
};
