// Functions that the administration service can close while the game runs.
#pragma once
#include <string>
#include <string_view>

// The service's names for them. The client asks only for MR_CHANNEL: if that is closed, the activities show other
// pictures.
namespace FunctionWebConfig {
inline constexpr std::string_view FunctionName1 = "FunctionName1", MI_CHANNEL = "MI_CHANNEL", ZV_CHANNEL = "ZV_CHANNEL",
                                  MR_CHANNEL = "MR_CHANNEL";
}

class FunctionWebManager {
 public:
  static void init();                                 // asks the service, at login
  static bool isFunctionOpen(std::string_view name);  // true also while nothing is known of it
};
