// One adviser, or a kind of them: what he adds to his team, his skills, and where he comes from or what can be done with
// him.
//
//   module().show<UIAdviserInfo>(AdviserInfoOpen{.adviser = {.typeId = 401}});
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/gear/consigliere_proxy.h"

struct AdviserInfoOpen {
  struct Action {
    std::string name;
    // The popup stays open when this is called. Without a handler the tap closes it.
    Handler<void(const Tap&)> onTap = {};
    // A press counts if the button's name hasn't changed under the finger.
    bool operator==(const Action& o) const { return name == o.name; }
  };
  AdviserInfo adviser;  // without an id it stands for all of the kind
  // Three at most. The second one's button is red, since it dismisses the adviser.
  std::vector<Action> actions = {};
  std::string title = {};
};

class UIAdviserInfo : public BasicPanel {
 public:
  static constexpr auto NAME = "UIAdviserInfo";
  explicit UIAdviserInfo(const PanelPlace& place);
  void setSubject(const AdviserInfoOpen& open);

 private:
  void draw();
  void drawSkills();
  void drawActions(const std::vector<AdviserInfoOpen::Action>& actions);
  void onUpdate();
  void onComment();
  void onAction(const AdviserInfoOpen::Action& action, const Tap& tap);

  AdviserInfo adviser_;
};
