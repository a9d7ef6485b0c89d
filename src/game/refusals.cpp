#include "game/refusals.h"

#include <map>

#include "platform/core/until_restart.h"

namespace {

UntilRestart<std::map<std::pair<int, int64_t>, int>> texts;  // by command and code

}  // namespace

void Refusals::setText(int command, std::initializer_list<int> codes, int text) {
  for (int code : codes) (*texts)[{command, code}] = text;
}

std::optional<int> Refusals::textFor(int command, int64_t code) {
  auto found = texts->find({command, code});
  return found == texts->end() ? std::nullopt : std::optional(found->second);
}
