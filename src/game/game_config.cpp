#include "game/game_config.h"

#include <set>

#include <fmt/core.h>

#include "framework/number_text.h"
#include "framework/string_utils.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"

namespace {

// Gives a setting the value that the text says. False if the text says none for its type.
bool set(std::string& to, std::string text) {
  to = std::move(text);
  return true;
}

bool set(Secret& to, std::string text) {
  to = Secret(std::move(text));
  return true;
}

template <class N>
  requires std::is_integral_v<N>
bool set(N& to, const std::string& text) {
  auto number = textNumber(text);
  if (!number || *number < 0 || *number > double(std::numeric_limits<N>::max())) return false;
  to = N(*number);
  return true;
}

struct State {
  RunState run;
  std::optional<BuildSettings> build;
};
UntilRestart<State> state;

}  // namespace

BuildSettings GameConfig::parse(std::string_view text, std::string_view fileName) {
  const auto names = BuildSettings::names();
  BuildSettings settings;
  std::set<std::string_view> missing(names.begin(), names.end());
  int lineNumber = 0;

  for (const std::string& line : StringUtils::split(text, "\n")) {
    ++lineNumber;
    size_t equals = line.find('=');
    std::string_view name = StringUtils::trim(std::string_view(line).substr(0, equals));
    if (name.empty() || name[0] == '#') continue;

    bool isSet = false;
    if (equals != line.npos && missing.contains(name)) {
      missing.erase(name);
      std::string value(StringUtils::trim(std::string_view(line).substr(equals + 1)));
      auto nameOfMember = names.begin();
      auto setIfMeant = [&](auto& member) {
        if (*nameOfMember == name) isSet = set(member, value);
        ++nameOfMember;
      };
      settings.members()([&](auto&... member) { (setIfMeant(member), ...); });
    }
    if (!isSet) reportFault(fmt::format("{}:{}: unknown, repeated or malformed setting", fileName, lineNumber));
  }

  for (std::string_view name : missing) reportFault(fmt::format("{}: no setting {}", fileName, name));
  return settings;
}

const BuildSettings& GameConfig::build() {
  constexpr std::string_view fileName = "settings.txt";
  if (!state->build) state->build = parse(Files::read(fileName), fileName);
  return *state->build;
}

RunState& GameConfig::run() { return state->run; }
