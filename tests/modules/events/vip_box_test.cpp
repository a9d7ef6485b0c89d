// The treasure boxes that turn around each other.
#include "modules/events/vip_box/vip_box_module.h"

#include "game/modules/events.h"
#include "modules/module_test.h"
#include "platform/scene/touch.h"

namespace {

class VipBoxTest : public ModuleTest {};

TEST_F(VipBoxTest, theBoxForSaleStandsInFrontAfterTwoFingersHaveTurnedThem) {
  open({});
  const Json activity{{"activityId", 804},
                      {"uitype", ActivityDefine::LIMIT_ACTION_VIPBOX_ID},
                      {"effectId", 1},
                      {"endTime", 1'800'000'000}};
  receive(LimitedActivities::CHANGED, Json{{"activityInfo", activity}});
  state_.openModule(Modules::VipBoxModule);
  passTime(1);
  Node& boxes = screen(Modules::VipBoxModule).getPanel<VipBoxPanel>().getPanelRoot().find("boxes");
  Node& nextBox = boxes.find("box2");
  const Vec2 middle = boxes.toWorld(boxes.middle());
  const Vec2 left = middle + Vec2{-160, 0};

  Touch::began(0, middle);
  Touch::moved(0, left);
  Touch::began(1, middle);
  Touch::ended(0, left);
  passTime(0.5);
  Touch::moved(1, middle + Vec2{1, 0});
  EXPECT_NEAR(nextBox.x(), boxes.width() / 2, 2);

  Touch::ended(1, middle);
  passTime(0.5);
  EXPECT_TRUE(nextBox.find("front")->isVisible());
  EXPECT_FLOAT_EQ(nextBox.x(), boxes.width() / 2);
}

}  // namespace
