// Sends the player to another screen: from tasks, an item's sources, activities. Beyond opening the module, a jump
// tells the player why he can't go there, clears the way to the world map, and brings the city to the building that
// the screen belongs to.
#pragma once
#include <optional>
#include <string>

struct BuildingPlace {
  int type = 0, ID = 0;
};

// What a jump must know of the player. The models answer.
class JumpRules {
 public:
  virtual ~JumpRules() = default;
  virtual void refuse(int textWord) = 0;  // tells the player why
  virtual bool hasLegion() const = 0;
  virtual bool hasArenaSquad() const = 0;
  virtual bool isFunctionUnLock(int functionId) = 0;  // tells the player when it is locked

  // The module that a target names, and the building that it names or belongs to; nothing when the player lacks
  // that one.
  struct Target {
    std::string moduleName;
    std::optional<BuildingPlace> building;
  };
  virtual std::optional<Target> getBuildConfigByModuleName(const std::string& target) = 0;
  virtual bool isBuildingOpen(BuildingPlace building) = 0;  // tells the player why not; a field always is
  virtual void setBuildingPos(BuildingPlace building) = 0;
};

class ModuleJumpManager {
 public:
  static void setRules(JumpRules* rules);

  // The target is a module's name, which a building's type and index may follow: "BarrackModule9_3".
  // False when the player can't go there.
  static bool jump(const std::string& target, const std::string& panelName = "", bool isPerLoad = false);
};
