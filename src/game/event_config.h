// The steps of a new player's first entry that the server counts.
#pragma once
#include <optional>
#include <string_view>

struct EventConfig {
  static constexpr int ReqRoleInfo = 101;
  static constexpr int PreLoadRoleInfoModule = 102;
  static constexpr int PreLoadToolbarModule = 103;
  static constexpr int PreLoadMainSceneModule = 104;
  static constexpr int EnterScene = 105;

  // The step of a module that is opened while the scene loads. Others have none.
  static constexpr std::optional<int> getPreLoadModuleId(std::string_view moduleName) {
    if (moduleName == "RoleInfoModule") return PreLoadRoleInfoModule;
    if (moduleName == "ToolbarModule") return PreLoadToolbarModule;
    if (moduleName == "MainSceneModule") return PreLoadMainSceneModule;
    return {};
  }
};
