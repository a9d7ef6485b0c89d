// Collecting blessings: what each one takes, and how much of that the bag holds.
#pragma once
#include "game/proxy/events/bless_proxy.h"
#include "modules/events/activity_module.h"
#include "platform/scene/text.h"

class CollectBlessModule : public ActivityModule {
 public:
  CollectBlessModule();
};

class CollectBlessPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "CollectBlessPanel";
  explicit CollectBlessPanel(const PanelPlace& place);
  void updateList();

 private:
  struct Blessing {
    Node& root;
    Sprite& picture = root.find("picture");
    Text& name = root.find("nameTxt");
    Button& button = root.find("btn");
  };
  void onShowHandler() override { updateList(); }
  void renderItemPanel(Blessing& item, const Row& row, int index);
  void onPicture(int id);
  void onCollect(int id);
};
