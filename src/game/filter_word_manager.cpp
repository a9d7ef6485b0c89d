#include "game/filter_word_manager.h"

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "platform/core/until_restart.h"

namespace {

// The banned words by their first character, the longest first.
struct State {
  std::unordered_map<std::string_view, std::vector<std::string_view>> wordsByFirst;
  State() {
    for (Row row : ConfigDataManager::table(ConfigData::FilterwordConfig)) {
      const auto& words = row.cells<std::string>("words");
      auto& group = wordsByFirst[row.text("ID")];
      group.assign(words.begin(), words.end());
      std::ranges::stable_sort(group, std::greater(), &std::string_view::size);
    }
  }
};
UntilRestart<State> state;

// A banned word in the text, or a character that isn't allowed.
struct Match {
  // The number of its first character. The text's characters are numbered in the order in which they first occur.
  size_t character;
  size_t word;        // the word's number in that character's group, from 1; 0: the character itself isn't allowed
  size_t begin, end;  // bytes of the text
  auto operator<=>(const Match&) const = default;
};

bool isAllowed(std::string_view character) {
  constexpr std::string_view symbols = "*?!,. #=%@+-():;";
  char c = character[0];
  return character.size() > 1 || uint8_t(c) >= 0x80 || (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') ||
         (c >= 'A' && c <= 'Z') || symbols.find(c) != symbols.npos;
}

}  // namespace

// The game replaces the banned words that begin with the text's first character, wherever they stand, then those of the
// next character, and so on. So of two words that overlap, the one is taken whose first character occurs earlier in the
// text, even if it does so elsewhere.
std::string FilterWordManager::wordFilter(std::string_view text) {
  std::vector<Match> matches;
  std::unordered_map<std::string_view, size_t> characters;
  for (std::string_view character : StringUtils::separate(text)) {
    const auto known = characters.emplace(character, characters.size()).first;  // with its number from before, if any
    size_t number = known->second;
    auto begin = size_t(character.data() - text.data());
    if (!isAllowed(character)) matches.push_back({number, 0, begin, begin + 1});

    auto group = state->wordsByFirst.find(character);
    if (group == state->wordsByFirst.end()) continue;
    for (size_t i = 0; i < group->second.size(); ++i) {
      const std::string_view word = group->second[i];
      const bool isMatch = !word.empty() && text.substr(begin).starts_with(word);
      if (isMatch) matches.push_back({number, i + 1, begin, begin + word.size()});
    }
  }
  if (matches.empty()) return std::string(text);

  std::ranges::sort(matches);
  // For each byte of a match that is replaced: where the match ends. 0 for all others.
  std::vector<size_t> ends(text.size());
  for (const Match& match : matches) {
    auto begin = ends.begin() + ptrdiff_t(match.begin);
    auto end = ends.begin() + ptrdiff_t(match.end);
    const bool isFree = std::all_of(begin, end, [](size_t taken) { return taken == 0; });
    if (isFree) std::fill(begin, end, match.end);
  }

  std::string clean;
  for (size_t i = 0; i < text.size();) {
    const bool isBanned = ends[i] != 0;
    if (isBanned) {
      clean += "**";
    } else {
      clean += text[i];
    }
    i = isBanned ? ends[i] : i + 1;
  }
  return clean;
}
