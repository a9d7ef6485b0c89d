// A small feature made of the bases, opened and used in an offscreen window.
#include <gtest/gtest.h>

#include "component/basic_module.h"
#include "component/game_base_state.h"
#include "component/overlays.h"
#include "game/recording_phone.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"
#include "platform/scene/button.h"
#include "platform/scene/director.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"

namespace {

struct Good {
  std::string name;
  int price;
};
constexpr ProxyEvent<std::vector<Good>> GOODS{"test_goods"};
constexpr ModuleName<> ShopModule{"TestShopModule"};

class ShopDetailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDetailPanel";
  explicit ShopDetailPanel(const PanelPlace& place) : BasicPanel(place) { setTitle("详情"); }
  void onShow(const Good& good) { name.setText(good.name); }

 private:
  Text& name = find("nameTxt");
};

class ShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestShopPanel";
  explicit ShopPanel(const PanelPlace& place) : BasicPanel(place) { setTitle("商店"); }
  void updateView(const std::vector<Good>& goods) {
    ++updates;
    rows(list, goods, &ShopPanel::drawGood);
  }
  int updates = 0;

 private:
  struct Row {
    Node& root;
    Text& name = root.find("nameTxt");
    Button& buy = root.find("buyBtn");
  };
  void drawGood(Row& row, const Good& good, int index) {
    row.name.setText(good.name);
    onTap(row.buy, &ShopPanel::onBuy, good);
    publish("buyBtn" + std::to_string(index + 1), row.buy);
  }
  void onBuy(const Good& good) { module().show<ShopDetailPanel>(good); }
  ListView& list = find("list");
};

class ShopScreen : public BasicModule {
 public:
  ShopScreen() {
    uiLayerName = ModuleLayer::UI_3_LAYER;
    showActionType = ModuleShowType::LEFT;
    panels<ShopPanel, ShopDetailPanel>();
    listen(GOODS, &ShopPanel::updateView);
  }
};

class ShopState : public GameBaseState {
 public:
  ShopState() : GameBaseState(GameStates::Scene) {}
  void changeState(GameStates) override {}
  void registerModules(ModuleRegistry& modules) override { modules.add<ShopScreen>(ShopModule); }
};

class ScreenTest : public testing::Test {
 protected:
  void SetUp() override {
    Clock::stepByHand(1'000'000);
    Files::searchFirst(SOURCE_DIR "/tests/component/res");
    ASSERT_EQ(Director::open("test", 640, 960), "");
    state.enter();
    state.openModule(ShopModule);
    screen = state.getModule(ShopModule.name);
  }
  void TearDown() override {
    state.exit();
    Director::close();
    endRun();
    EXPECT_EQ(takeFaults(), std::vector<std::string>{});
  }
  void play(double seconds) {
    for (; seconds > 0.001; seconds -= 0.02) {
      Clock::step(0.02);
      Director::frame(0.02, false);
    }
  }
  void tap(Node& node) {
    Rect box = node.worldBox();
    Vec2 at{box.x + box.width / 2, box.y + box.height / 2};
    Touch::began(0, at);
    Touch::ended(0, at);
  }
  const std::vector<Good> goods = {{"屯田令", 20}, {"加速令", 50}};
  ShopState state;
  BasicModule* screen = nullptr;
};

TEST_F(ScreenTest, slidesInAndIsPressableAfterwards) {
  MsgCenter::sendNotification(GOODS, goods);
  EXPECT_EQ(screen->getWidget("TestShopPanel", "buyBtn1"), nullptr);
  play(0.6);
  Node* buy = screen->getWidget("TestShopPanel", "buyBtn2");
  ASSERT_TRUE(buy);
  tap(*buy);
  play(0.3);
  EXPECT_TRUE(screen->getPanel<ShopDetailPanel>().isVisible());
  Text& name = screen->getPanel<ShopDetailPanel>().getPanelRoot().find("nameTxt");
  EXPECT_EQ(name.text(), "加速令");
  tap(*buy);  // lies under the popup
  play(0.6);
  tap(*screen->getWidget("TestDetailPanel", "closeBtn"));
  play(0.3);
  EXPECT_FALSE(screen->getPanel<ShopDetailPanel>().isVisible());
  EXPECT_TRUE(screen->isVisible());
  tap(*screen->getWidget("TestShopPanel", "closeBtn"));
  play(0.6);
  EXPECT_FALSE(state.isModuleShow(ShopModule.name));
}

TEST_F(ScreenTest, phonesAreToldHowOftenItIsDrawn) {
  state.exit();
  RecordingPhone phone(Phone::ANDROID);
  state.enter();
  state.openModule(ShopModule);
  play(0.6);
  EXPECT_EQ(std::ranges::count(phone.calls, "setAnimationInterval 40"), 1);
}

TEST_F(ScreenTest, hearsNothingWhileItIsClosed) {
  play(0.6);
  auto& panel = screen->getPanel<ShopPanel>();
  MsgCenter::sendNotification(GOODS, goods);
  state.closeModule({std::string(ShopModule.name)});
  MsgCenter::sendNotification(GOODS, goods);
  EXPECT_EQ(panel.updates, 1);
  state.openModule(ShopModule);
  MsgCenter::sendNotification(GOODS, goods);
  EXPECT_EQ(panel.updates, 2);
}

TEST_F(ScreenTest, aSecondTapOfTheSameFunctionWaits) {
  play(0.6);
  int taps = 0;
  Node& button = screen->getRoot().add<Button>();
  auto wire = [&](int lock) { Taps::wire(button, handler([&] { ++taps; }), {.lockMs = lock}); };
  wire(500);
  EXPECT_TRUE(Taps::press(button));
  EXPECT_FALSE(Taps::press(button, 7));
  play(0.6);
  EXPECT_TRUE(Taps::press(button));
  EXPECT_EQ(taps, 2);
}

TEST_F(ScreenTest, aBoxAsksOnceAndAnswersOnce) {
  std::string answers;
  state.showMessageBox({.content = "first", .onOk = handler([&] { answers += "first"; })});
  int box = state.showMessageBox({.content = "确定花费20元宝？", .onOk = handler([&] { answers += "ok"; })});
  state.updateMessageBox(box, "确定花费50元宝？");
  play(0.6);
  Node& ok = state.getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().back()->find("UIMessageBox/okBtn");
  tap(ok);
  play(0.1);
  EXPECT_EQ(answers, "ok");
  EXPECT_TRUE(state.getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().empty());
}

}  // namespace
