// A small feature made of the bases, opened and used in an offscreen window.
#include <random>

#include "component/screen/screen_of.h"
#include "component/state_test.h"
#include "game/answering.h"
#include "game/effect_queue_manager.h"
#include "game/recording_phone.h"
#include "platform/scene/button.h"

namespace {

struct Good {
  std::string name;
  int price;
  bool operator==(const Good&) const = default;
};
constexpr Event<std::vector<Good>> GOODS;
constexpr Event<int> WON;
constexpr ModuleName<> ShopModule{"TestShopModule"};

class ShopDetailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDetailPanel";
  explicit ShopDetailPanel(const PanelPlace& place) : BasicPanel(place) { setTitle("详情"); }
  void setSubject(const Good& good) { name_.setText(good.name); }

 private:
  Text& name_ = find("nameTxt");
};

class ShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestShopPanel";
  explicit ShopPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("商店");
    listen(GOODS, &ShopPanel::updateView);
    listen(WON, &ShopPanel::onWon);
  }
  WinningsShown onWon(int prize) { return prize > 0 ? WinningsShown::YES : WinningsShown::NO; }
  void updateView(const std::vector<Good>& goods) {
    ++updates;
    fillRows(list_, goods, &ShopPanel::drawGood);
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
    onGuardedTap(row.buy, &ShopPanel::onBuy, good);
    exposeToGuide("buyBtn" + std::to_string(index + 1), row.buy);
  }
  void onBuy(const Good& good) { module().show<ShopDetailPanel>(good); }
  ListView& list_ = find("list");
};

class ShopScreen : public BasicModule {
 public:
  ShopScreen() {
    uiLayerName = ModuleLayer::UI_3_LAYER;
    showActionType = ModuleShowType::LEFT;
    addPanels<ShopPanel, ShopDetailPanel>();
  }
};

// An update has brought a layout that can't be read.
class DamagedPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDamagedPanel";
  explicit DamagedPanel(const PanelPlace& place) : BasicPanel(place) { setTitle("商店"); }
};
constexpr ModuleName<> DamagedModule{"DamagedModule"};
class DamagedPopup : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDamagedPopup";
  explicit DamagedPopup(const PanelPlace& place) : BasicPanel(place) { setText("priceTxt", "5"); }
};
constexpr ModuleName<> DamagedPopupModule{"DamagedPopupModule"};
class BuilderPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestBuilderPanel";
  explicit BuilderPanel(const PanelPlace& place) : BasicPanel(place, "TestShopPanel") {
    module().getPanel<DamagedPopup>();
  }
};
constexpr ModuleName<> BuilderModule{"TestBuilderModule"};

struct CoverScreen : BasicModule {};
constexpr ModuleName<> CoverModule{"TestCoverModule"};

class ScreenTest : public StateTest {
 protected:
  void registerModules(ModuleRegistry& modules) override { modules.add<ShopScreen>(ShopModule); }
  void SetUp() override {
    StateTest::SetUp();
    openModule(ShopModule);
    screen_ = getModule(ShopModule.name);
  }
  bool isStartGuide() const override { return isGuided_; }
  const std::vector<Good> goods_ = {{"屯田令", 20}, {"加速令", 50}};
  BasicModule* screen_ = nullptr;
  bool isGuided_ = false;
};

TEST_F(ScreenTest, slidesInAndIsPressableAfterwards) {
  MsgCenter::sendNotification(GOODS, goods_);
  EXPECT_EQ(screen_->getWidget("TestShopPanel", "buyBtn1"), nullptr);
  passTime(0.6);
  Node* buy = screen_->getWidget("TestShopPanel", "buyBtn2");
  ASSERT_TRUE(buy);
  tap(*buy);
  passTime(0.5);
  EXPECT_TRUE(screen_->getPanel<ShopDetailPanel>().isVisible());
  Text& name = screen_->getPanel<ShopDetailPanel>().getPanelRoot().find("nameTxt");
  EXPECT_EQ(name.text(), "加速令");
  passTime(1.2);
  tap(*buy);  // the button lies under the popup, which closes with a touch beside it
  passTime(1.4);
  EXPECT_FALSE(screen_->getPanel<ShopDetailPanel>().isVisible());
  tap(*buy);
  passTime(0.6);
  tap(*screen_->getWidget("TestDetailPanel", "closeBtn"));
  passTime(0.3);
  EXPECT_FALSE(screen_->getPanel<ShopDetailPanel>().isVisible());
  EXPECT_TRUE(screen_->isOpen());
  tap(*screen_->getWidget("TestShopPanel", "closeBtn"));
  passTime(0.6);
  EXPECT_FALSE(isModuleShow(ShopModule.name));
}

TEST_F(ScreenTest, staysWhenItIsOpenedAnewWhileAPopupLeaves) {
  passTime(0.6);
  screen_->show<ShopDetailPanel>(goods_[0]);
  passTime(0.5);
  screen_->getPanel<ShopDetailPanel>().onClosePanelHandler();
  openModule({.moduleName = ShopModule, .extraMsg = {.data = goods_[1]}});
  passTime(0.5);
  EXPECT_TRUE(isModuleShow(ShopModule.name));
}

TEST_F(ScreenTest, isSeenComingInThoughAnotherCoveredItWhenItWasClosed) {
  getModules().add<CoverScreen>(CoverModule);
  passTime(0.6);
  openModule(CoverModule);
  closeModule({std::string(ShopModule.name)});
  closeModule({std::string(CoverModule.name)});
  openModule(ShopModule);
  EXPECT_FALSE(screen_->getRoot().isCulled());
}

// Of what lies beneath, nothing is drawn any more then: the player would see black beside a screen still on its way.
TEST_F(ScreenTest, isThereOnASlowPhoneWhenItCoversWhatLiesBeneath) {
  const auto playSlowFrame = [] {
    constexpr double seconds = 0.15;
    Clock::step(seconds);
    Director::undrawnFrame(seconds);
  };
  getModules().add<CoverScreen>(CoverModule);
  closeModule({std::string(ShopModule.name)});
  openModule(CoverModule);
  for (int i = 0; i < 5; ++i) playSlowFrame();
  openModule(ShopModule);
  ASSERT_LT(screen_->getRoot().x(), 0);
  const Node& beneath = getModule(CoverModule.name)->getRoot();
  for (int i = 0; i < 10 && !beneath.isCulled(); ++i) playSlowFrame();
  EXPECT_TRUE(beneath.isCulled());
  EXPECT_EQ(screen_->getRoot().x(), 0);
}

TEST_F(ScreenTest, phonesAreToldHowOftenItIsDrawn) {
  exit();
  RecordingPhone phone(Phone::ANDROID);
  enter();
  openModule(ShopModule);
  passTime(0.6);
  EXPECT_EQ(std::ranges::count(phone.calls, "setAnimationInterval 40"), 1);
}

TEST_F(ScreenTest, hearsNothingWhileItIsClosed) {
  passTime(0.6);
  auto& panel = screen_->getPanel<ShopPanel>();
  MsgCenter::sendNotification(GOODS, goods_);
  closeModule({std::string(ShopModule.name)});
  MsgCenter::sendNotification(GOODS, goods_);
  EXPECT_EQ(panel.updates, 1);
  openModule(ShopModule);
  MsgCenter::sendNotification(GOODS, goods_);
  EXPECT_EQ(panel.updates, 2);
}

TEST_F(ScreenTest, anAnswerOpensAScreenOnlyWhereThePlayerHasAskedForIt) {
  passTime(0.6);
  double asked = Clock::seconds();
  closeModule({std::string(ShopModule.name)});  // the screen that is closed may be the asking one
  auto answer = [&] {
    Answering late(asked);
    openModule(ShopModule);
    return isModuleShow(ShopModule.name);
  };
  EXPECT_TRUE(answer());
  passTime(1);
  closeModule({std::string(ShopModule.name)});
  EXPECT_FALSE(answer());
  isGuided_ = true;
  EXPECT_TRUE(answer());
}

TEST_F(ScreenTest, answersForWhatWasWonWhileItShowsIt) {
  passTime(0.6);
  EXPECT_TRUE(MsgCenter::offer(WON, 5));
  EXPECT_FALSE(MsgCenter::offer(WON, 0));
  closeModule({std::string(ShopModule.name)});
  EXPECT_FALSE(MsgCenter::offer(WON, 5));
}

TEST_F(ScreenTest, aDamagedLayoutKeepsItsScreenClosed) {
  getModules().add<ScreenOf<ModuleShowType::LEFT, DamagedPanel>>(DamagedModule);
  passTime(0.6);
  openModule(DamagedModule);
  passTime(0.6);
  EXPECT_FALSE(isModuleShow(DamagedModule.name));
  EXPECT_TRUE(isModuleShow(ShopModule.name));
  EXPECT_THAT(takeFaults(), testing::Contains(testing::HasSubstr("TestDamagedPanel.layout")));

  getModules().add<ScreenOf<ModuleShowType::NONE, DamagedPopup>>(DamagedPopupModule);
  openModule(DamagedPopupModule);
  passTime(0.6);
  EXPECT_FALSE(isModuleShow(DamagedPopupModule.name));
  EXPECT_THAT(takeFaults(), testing::Contains(testing::HasSubstr("TestDamagedPopup: priceTxt")));

  getModules().add<ScreenOf<ModuleShowType::NONE, BuilderPanel>>(BuilderModule);
  openModule(BuilderModule);
  passTime(0.6);
  EXPECT_TRUE(isModuleShow(BuilderModule.name)) << "a whole panel opens, though it has built a damaged one";
  takeFaults();
}

TEST_F(ScreenTest, aSecondTapOfTheSameFunctionWaits) {
  passTime(0.6);
  int taps = 0;
  Node& button = screen_->getRoot().add<Button>();
  auto wire = [&](int lock) { Taps::wire(button, handler([&] { ++taps; }), {.lockMs = lock}); };
  wire(500);
  EXPECT_TRUE(Taps::press(button));
  EXPECT_FALSE(Taps::press(button, 7));
  passTime(0.6);
  EXPECT_TRUE(Taps::press(button));
  Clock::step(2);  // the phone stalls, and he sees for 0.3 s what his tap has done
  Director::undrawnFrame(2);
  passTime(0.3);
  EXPECT_FALSE(Taps::press(button));
  EXPECT_EQ(taps, 2);
}

TEST_F(ScreenTest, aBoxAsksOnceAndAnswersOnce) {
  std::string answers;
  showMessageBox({.content = "first", .onOk = handler([&] { answers += "first"; })});
  int box = showMessageBox({.content = "确定花费20元宝？", .onOk = handler([&] { answers += "ok"; })});
  updateMessageBox(box, "确定花费50元宝？");
  passTime(0.6);
  Node& ok = getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().back()->find("UIMessageBox/okBtn");
  tap(ok);
  passTime(0.1);
  EXPECT_EQ(answers, "ok");
  EXPECT_TRUE(getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().empty());
}

TEST_F(ScreenTest, aQuestionOfTheQueueTakesNoOthersPlace) {
  passTime(1);
  isGuided_ = true;  // effects then play under a mask
  showMessageBox({.content = "确定花费20元宝？"});
  int asked = 0;
  EffectQueueManager::addEffect(EffectQueueType::LEVEL_UP, handler([] {}));
  EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler([&] { ++asked; }));
  passTime(1);
  EXPECT_EQ(asked, 0);
  tap(getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().back()->find("UIMessageBox/middOkBtn"));
  passTime(0.5);
  EXPECT_EQ(asked, 1);
}

// Screens that come in by each entrance, and a popup that is a whole module.
template <ModuleShowType Entrance, bool FullScreen, class... Panels>
struct Coming : BasicModule {
  Coming() {
    moduleLevel = ModuleLevel::FREE_LEVEL;
    uiLayerName = ModuleLayer::UI_3_LAYER;
    showActionType = Entrance;
    isFullScreen = FullScreen;
    addPanels<Panels...>();
  }
};

// However fast a player, the server and a guide open and close screens: nothing stays half open, and nothing locked.
TEST_F(ScreenTest, comesToRestWhateverIsOpenedAndClosed) {
  ModuleRegistry& modules = getModules();
  modules.add<Coming<ModuleShowType::RIGHT, true, ShopPanel, ShopDetailPanel>>(ModuleName<>{"Right"});
  modules.add<Coming<ModuleShowType::Animation, true, ShopPanel, ShopDetailPanel>>(ModuleName<>{"Covered"});
  modules.add<Coming<ModuleShowType::NONE, false, ShopDetailPanel>>(ModuleName<>{"Popup"});
  const std::vector<std::string> names = modules.getNames();
  std::mt19937 random(1);
  auto any = [&] { return names[random() % names.size()]; };
  for (int step = 0; step < 400; ++step) {
    std::string name = any();
    BasicModule* module = getModule(name);
    switch (random() % 8) {
      case 0:
      case 1:
      case 2:
        openModule(ModuleOpenMsg{.moduleName = name, .srcModule = random() % 4 ? "" : any()});
        break;
      case 3:
        closeModule({name});
        break;
      case 4:
        if (random() % 4 == 0) modules.finalizeModule({name});
        break;
      case 5:
        if (module && isModuleShow(name)) module->show<ShopDetailPanel>(goods_[0]);
        break;
      default:
        if (module && isModuleShow(name)) {
          for (BasicPanel* panel : module->builtPanels())
            if (panel->isVisible() && random() % 2) panel->onClosePanelHandler();
        }
    }
    passTime(0.1 * double(random() % 4));
    if (step % 10) continue;

    passTime(1.5);
    ASSERT_FALSE(getGameLayer().isMask()) << step;
    for (const std::string& each : names) {
      module = getModule(each);
      if (!module) continue;
      ASSERT_EQ(module->isOpen(), isModuleShow(each)) << step << each;
      ASSERT_TRUE(module->isOpen() || !module->getRoot().isVisible()) << step << each;
      ASSERT_EQ(module->getRoot().position(), Vec2{}) << step << each;
      for (BasicPanel* panel : module->builtPanels()) {
        if (!panel->isPopup() || !panel->isVisible()) continue;
        ASSERT_TRUE(module->isOpen()) << step << each;
        ASSERT_EQ(panel->getPanelRoot().scale(), 1) << step << each;
        ASSERT_EQ(panel->getPanelRoot().parent()->opacity(), 255) << step << each;
      }
    }
    std::string front = getCurShowModuleName();
    ASSERT_TRUE(front.empty() || getModule(front)->getRoot().isVisible()) << step << front;
  }
}

}  // namespace
