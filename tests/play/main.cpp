// play FILE: plays one scenario against the real client. See tests/scenarios/README.md.
#include <iostream>

#include "play/play.h"

int main(int count, char** arguments) {
  if (count != 2) {
    std::cerr << "play FILE\n";
    return 2;
  }

  const std::string failure = Play().run(arguments[1]);
  if (failure.empty()) return 0;
  std::cerr << failure << '\n';
  return 1;
}
