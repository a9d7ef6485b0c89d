// The ways to what the server has opened for everybody: battles and exams.
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "platform/scene/button.h"

class BattleIcons : public BasicComponent {
 public:
  explicit BattleIcons(Node& layout);
  void update();
  Vec2 nextPlace() const;  // behind the last icon, in world coordinates

 private:
  struct Icon {
    Node& root;
    Button& img = root.find("img");
    Text& name = root.find("nameTxt");
    std::string picture = {};
  };

  void onIcon(ServerAction kind);

  std::vector<Icon> icons_ = findNumbered<Icon>("actIcon", 4);
};
