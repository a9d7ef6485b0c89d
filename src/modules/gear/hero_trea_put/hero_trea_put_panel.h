// All treasures that a slot can hold.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/heroes/hero_post.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroTreaPutPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreaPutPanel";
  explicit HeroTreaPutPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Node& stars = root.find("starPanel");
    Node& facts = root.find("facts");
    Text& name = root.find("nameLab");
    Text& owner = root.find("ownerLab");
    Sprite& post = root.find("postImg");
    Button& put = root.find("putBtn");
    Button& off = root.find("offBtn");
  };
  void updateView();
  void onShowHandler() override;
  void drawTreasure(Line& line, const TreasureInfo& treasure);
  void onPost(int position);
  void onPut(int64_t id);
  void onTakeOff(int64_t id);

  std::vector<HeroPost> posts_ = findNumbered<HeroPost>("posts/post", HeroProxy::ITEM_COUNT);
  ListView& list_ = find("list");
};
