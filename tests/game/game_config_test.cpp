#include "game/game_config.h"

#include <fmt/core.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/core/fault.h"
#include "platform/core/files.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(GameConfig, shippedSettingsAreComplete) {
  const BuildSettings& settings = GameConfig::build();
  EXPECT_THAT(takeFaults(), ElementsAre());
  EXPECT_EQ(settings.accountSalt.reveal().size(), 32u);
  EXPECT_NE(settings.accountSeed, 0u);
  EXPECT_EQ(settings.switchSequence, "→←→←→←→←→←");
  EXPECT_TRUE(settings.server_list_url.starts_with("http://127.0.0.1:"));
}

TEST(GameConfig, faultsNameTheLineAndKeepSecrets) {
  const std::string unknownSetting = "gameIdd = 1\n", repeatedSecret = "accountSalt = hidden\n";
  const std::string text = Files::read("settings.txt") + unknownSetting + repeatedSecret;
  const auto lines = std::count(text.begin(), text.end(), '\n');
  GameConfig::parse(text, "settings.txt");
  EXPECT_THAT(takeFaults(),
              ElementsAre(HasSubstr(fmt::format("settings.txt:{}:", lines - 1)),
                          testing::AllOf(HasSubstr(fmt::format(":{}:", lines)), testing::Not(HasSubstr("hidden")))));

  GameConfig::parse("gameId = many", "settings.txt");
  EXPECT_EQ(takeFaults().size(), BuildSettings::names().size()) << "one setting is no number, the others are missing";

  static_assert(!fmt::is_formattable<Secret>::value);
}

}  // namespace
