// Collecting blessings: what each one takes, and how much of that the bag holds.
#pragma once
#include "modules/events/activity_module.h"
#include "platform/scene/text.h"

class CollectBlessPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "CollectBlessPanel";
  explicit CollectBlessPanel(const PanelPlace& place);

 private:
  struct Blessing {
    Node& root;
    Node& parts = root.find("parts");
    Sprite& picture = root.find("picture");
    Text& name = root.find("nameTxt");
    Button& button = root.find("btn");
  };
  void updateList();
  void onShowHandler() override { updateList(); }
  void renderItemPanel(Blessing& item, const Row& row);
  void onPicture(int id);
  std::optional<Offer> blessingOffer(int id) const;
};

using CollectBlessModule = ActivityScreenOf<ActivityDefine::LIMIT_COLLECTBLESS_ID, CollectBlessPanel>;
