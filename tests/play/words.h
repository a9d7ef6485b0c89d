// The words of a step, taken off its line one after the other.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "game/world_tile.h"
#include "platform/core/read_number.h"
#include "play/client.h"
#include "play/play.h"

// Names as a failure lists them.
inline std::string joined(const std::vector<std::string>& names) {
  std::string all;
  for (const std::string& name : names) all += (all.empty() ? "" : ", ") + name;
  return all.empty() ? "nothing" : all;
}

// All panels, boxes and tips whose widgets a step could name now.
inline std::string namesShown() {
  std::vector<std::string> names = Client::shownPanels();
  for (const std::string& name : Client::popups())
    if (Client::popup(name)) names.push_back(name);
  return joined(names);
}

class Play::Words {
 public:
  explicit Words(std::string_view line) : left_(line) { skipSpaces(); }

  bool isAtEnd() const { return left_.empty(); }

  // `what` tells what should stand there, for the failure if it doesn't.
  std::string takeWord(const char* what) {
    if (isAtEnd()) throw Failed{what, "the end of the line"};
    std::string word(left_.substr(0, left_.find(' ')));
    left_.remove_prefix(word.size());
    skipSpaces();
    return word;
  }
  float takeNumber(const char* what) {
    if (auto number = takeNumberIfNext()) return float(*number);
    throw Failed{what, isAtEnd() ? "the end of the line" : std::string(left_)};
  }
  WorldTile takeTile() {
    const int x = int(takeNumber("a tile's x"));
    return {x, int(takeNumber("a tile's y"))};
  }
  std::string takeRest() { return std::string(std::exchange(left_, {})); }

  // These two leave the next word where it is if it is something else.
  std::optional<double> takeNumberIfNext() {
    if (isAtEnd()) return {};
    Words ahead = *this;
    const std::string word = ahead.takeWord("");
    const char* end = word.data() + word.size();

    double number = 0;
    const auto [stop, error] = readNumber(word.data(), end, number);
    if (error != std::errc() || stop != end) return {};
    *this = ahead;
    return number;
  }
  bool takeIfNext(std::string_view expected) {
    if (isAtEnd()) return false;
    Words ahead = *this;
    if (ahead.takeWord("") != expected) return false;
    *this = ahead;
    return true;
  }

 private:
  void skipSpaces() { left_.remove_prefix(std::min(left_.find_first_not_of(' '), left_.size())); }

  std::string_view left_;
};
