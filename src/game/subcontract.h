// Screens that a small install lacks. They come in packages, each at the first use of one of its modules. The server's
// version record may also list a module on its own, which then comes alone. What is on the device already is remembered
// by version, under the name of the package or of that module.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Subcontract {
 public:
  struct Package {
    std::string_view moduleName;  // names the package, and needn't be in it
    std::vector<std::string_view> modules;
    bool finish = false;  // it was installed during this run
  };
  static Package* packageOf(std::string_view module);  // null: every install has the module

  // A version below 0 means that it isn't installed. Without a prefix all functions here are about the build that runs
  // now. With one they are about the usual build ("") or a preview ("pre").
  static int getVersion(std::string_view moduleName, std::optional<std::string_view> prefix = {});
  static void setVersion(std::string_view moduleName, int version);

  // Marks all packages as not installed.
  static void removeAllSubcontract(std::optional<std::string_view> prefix = {});
  // Whether the server's record announces everything that was fetched, in the same version or a later one.
  static bool areAnnounced(std::string_view prefix);
  // The key under which the version is stored.
  static std::string getLocalKey(std::string_view moduleName, std::optional<std::string_view> prefix = {});
};
