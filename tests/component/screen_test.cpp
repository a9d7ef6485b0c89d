// A small shop made of the bases, opened and used in an offscreen window.
#include <random>

#include "component/screen/screen_of.h"
#include "component/state_test.h"
#include "game/answering.h"
#include "game/effect_queue_manager.h"
#include "game/recording_phone.h"
#include "platform/scene/button.h"

namespace {

constexpr double kSlide = 0.6;  // seconds until any screen has slid in or out

struct Good {
  std::string name;
  int price;
  bool operator==(const Good&) const = default;
};
constexpr Event<std::vector<Good>> GOODS_CHANGED;
constexpr Event<int> PRIZE_WON;

class ShopDetailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDetailPanel";
  explicit ShopDetailPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("详情");
    listen(GOODS_CHANGED, &ShopDetailPanel::update);
  }
  void setSubject(const Good& good) { name_.setText(good.name); }
  void update() override { ++updates; }
  int updates = 0;

 private:
  Text& name_ = find("nameTxt");
};

class ShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestShopPanel";
  explicit ShopPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("商店");
    listen(GOODS_CHANGED, &ShopPanel::updateView);
    listen(PRIZE_WON, &ShopPanel::onPrize);
  }
  WinningsShown onPrize(int prize) { return prize > 0 ? WinningsShown::YES : WinningsShown::NO; }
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

constexpr ModuleName<> ShopModule{"TestShopModule"};
using ShopScreen = ScreenOf<ModuleShowType::LEFT, ShopPanel, ShopDetailPanel>;

constexpr ModuleName<> CoverModule{"TestCoverModule"};
// Covers all that lies beneath it, and is there at once.
struct CoverScreen : BasicModule {};

class ScreenTest : public StateTest {
 protected:
  void registerModules(ModuleRegistry& modules) override { modules.add<ShopScreen>(ShopModule); }
  void SetUp() override {
    StateTest::SetUp();
    openModule(ShopModule);
    shop_ = getModule(ShopModule.name);
  }
  bool isStartGuide() const override { return isGuided_; }
  // The front message box.
  Node& box() { return getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().back()->find("UIMessageBox"); }

  const std::vector<Good> goods_ = {{"屯田令", 20}, {"加速令", 50}};
  BasicModule* shop_ = nullptr;
  bool isGuided_ = false;
};

TEST_F(ScreenTest, aScreenCanBePressedOnceItHasSlidIn) {
  MsgCenter::sendNotification(GOODS_CHANGED, goods_);
  EXPECT_EQ(shop_->getWidget("TestShopPanel", "buyBtn1"), nullptr);
  passTime(kSlide);
  Node* buy = shop_->getWidget("TestShopPanel", "buyBtn2");
  ASSERT_TRUE(buy);

  tap(*buy);
  passTime(0.5);
  auto& details = shop_->getPanel<ShopDetailPanel>();
  EXPECT_TRUE(details.isVisible());
  EXPECT_EQ(details.getPanelRoot().find<Text>("nameTxt").text(), "加速令");

  passTime(1.2);
  tap(*buy);  // the button lies under the popup, which closes with a touch beside it
  passTime(1.4);
  EXPECT_FALSE(details.isVisible());

  tap(*buy);
  passTime(0.6);
  tap(*shop_->getWidget("TestDetailPanel", "closeBtn"));
  passTime(0.3);
  EXPECT_FALSE(details.isVisible());
  EXPECT_TRUE(shop_->isOpen());

  tap(*shop_->getWidget("TestShopPanel", "closeBtn"));
  passTime(kSlide);
  EXPECT_FALSE(isModuleShow(ShopModule));
}

TEST_F(ScreenTest, aScreenStaysWhenItIsOpenedAnewWhileAPopupLeaves) {
  passTime(kSlide);
  shop_->show<ShopDetailPanel>(goods_[0]);
  passTime(0.5);

  shop_->getPanel<ShopDetailPanel>().onClosePanelHandler();
  openModule({.moduleName = ShopModule, .extraMsg = {.data = goods_[1]}});
  passTime(0.5);

  EXPECT_TRUE(isModuleShow(ShopModule));
}

TEST_F(ScreenTest, aPopupStaysWhenItsScreenIsOpenedAgainWhileItFades) {
  constexpr ModuleName<> popupModule{"TestPopupModule"};
  getModules().add<PopupOf<ShopDetailPanel>>(popupModule);
  openModule(popupModule);
  passTime(0.5);
  BasicPanel& popup = *getModule(popupModule.name)->getMainPanel();

  popup.onClosePanelHandler();
  openModule(popupModule);
  passTime(0.5);

  EXPECT_TRUE(popup.isOpen());
}

// It would find that what it offers has been bought, and say that nothing came of it.
TEST_F(ScreenTest, aPopupThatWasClosedHearsNothingMoreWhileItFades) {
  passTime(kSlide);
  shop_->show<ShopDetailPanel>(goods_[0]);
  auto& details = shop_->getPanel<ShopDetailPanel>();
  while (details.updates == 0) passTime(0.02);
  passTime(0.92);

  details.hide();
  MsgCenter::sendNotification(GOODS_CHANGED, goods_);
  passTime(0.5);
  EXPECT_EQ(details.updates, 1);
}

TEST_F(ScreenTest, aScreenIsSeenComingInThoughAnotherCoveredItWhenItWasClosed) {
  getModules().add<CoverScreen>(CoverModule);
  passTime(kSlide);
  openModule(CoverModule);
  closeModule(ShopModule);
  closeModule(CoverModule);

  openModule(ShopModule);

  EXPECT_FALSE(shop_->getRoot().isCulled());
}

// Once a screen has slid in, what it covers is no longer drawn. Any earlier, the player would see black beside it.
TEST_F(ScreenTest, aScreenHasArrivedEvenOnASlowPhoneWhenWhatItCoversIsNoLongerDrawn) {
  constexpr double slowFrame = 0.15;  // s
  getModules().add<CoverScreen>(CoverModule);
  closeModule(ShopModule);
  openModule(CoverModule);
  passTime(5 * slowFrame, slowFrame);

  openModule(ShopModule);
  ASSERT_LT(shop_->getRoot().x(), 0);

  const Node& beneath = getModule(CoverModule.name)->getRoot();
  for (int i = 0; i < 10 && !beneath.isCulled(); ++i) passTime(slowFrame, slowFrame);
  EXPECT_TRUE(beneath.isCulled());
  EXPECT_EQ(shop_->getRoot().x(), 0);
}

TEST_F(ScreenTest, phonesAreToldHowOftenTheScreenIsDrawn) {
  exit();
  RecordingPhone phone(Phone::ANDROID);
  enter();
  openModule(ShopModule);
  passTime(kSlide);
  EXPECT_EQ(std::ranges::count(phone.calls, "setAnimationInterval 40"), 1);
}

TEST_F(ScreenTest, aScreenHearsNothingWhileItIsClosed) {
  passTime(kSlide);
  auto& panel = shop_->getPanel<ShopPanel>();

  MsgCenter::sendNotification(GOODS_CHANGED, goods_);
  closeModule(ShopModule);
  MsgCenter::sendNotification(GOODS_CHANGED, goods_);
  EXPECT_EQ(panel.updates, 1);

  openModule(ShopModule);
  MsgCenter::sendNotification(GOODS_CHANGED, goods_);
  EXPECT_EQ(panel.updates, 2);
}

TEST_F(ScreenTest, anAnswerOpensAScreenOnlyWhereThePlayerHasAskedForIt) {
  passTime(kSlide);
  const double askedAt = Clock::seconds();
  auto opensWithTheAnswer = [&] {
    Answering lateAnswer(askedAt);
    openModule(ShopModule);
    return isModuleShow(ShopModule);
  };

  closeModule(ShopModule);
  EXPECT_TRUE(opensWithTheAnswer()) << "the screen that was closed may be the one that has asked";

  passTime(1);
  closeModule(ShopModule);
  EXPECT_FALSE(opensWithTheAnswer());
  isGuided_ = true;
  EXPECT_TRUE(opensWithTheAnswer());
}

TEST_F(ScreenTest, aScreenAnswersForWhatWasWonWhileItShowsIt) {
  passTime(kSlide);
  EXPECT_TRUE(MsgCenter::offer(PRIZE_WON, 5));
  EXPECT_FALSE(MsgCenter::offer(PRIZE_WON, 0));
  closeModule(ShopModule);
  EXPECT_FALSE(MsgCenter::offer(PRIZE_WON, 5));
}

// ---- damaged layouts, as a broken update may bring them

class PanelWithoutLayout : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDamagedPanel";
  explicit PanelWithoutLayout(const PanelPlace& place) : BasicPanel(place) { setTitle("商店"); }
};
class PopupWithoutPrice : public BasicPanel {
 public:
  static constexpr auto NAME = "TestDamagedPopup";
  explicit PopupWithoutPrice(const PanelPlace& place) : BasicPanel(place) { setText("priceTxt", "5"); }
};
// Its own layout is whole, but it builds a damaged popup.
class BuilderPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestBuilderPanel";
  explicit BuilderPanel(const PanelPlace& place) : BasicPanel(place, "TestShopPanel") {
    module().getPanel<PopupWithoutPrice>();
  }
};

TEST_F(ScreenTest, aDamagedLayoutKeepsItsScreenClosed) {
  constexpr ModuleName<> withoutLayout{"DamagedModule"}, withoutPrice{"DamagedPopupModule"};
  constexpr ModuleName<> builder{"TestBuilderModule"};
  using testing::Contains, testing::HasSubstr;

  getModules().add<ScreenOf<ModuleShowType::LEFT, PanelWithoutLayout>>(withoutLayout);
  passTime(kSlide);
  openModule(withoutLayout);
  passTime(kSlide);
  EXPECT_FALSE(isModuleShow(withoutLayout));
  EXPECT_TRUE(isModuleShow(ShopModule));
  EXPECT_THAT(takeFaults(), Contains(HasSubstr("TestDamagedPanel.layout")));

  getModules().add<ScreenOf<ModuleShowType::NONE, PopupWithoutPrice>>(withoutPrice);
  openModule(withoutPrice);
  passTime(kSlide);
  EXPECT_FALSE(isModuleShow(withoutPrice));
  EXPECT_THAT(takeFaults(), Contains(HasSubstr("TestDamagedPopup: priceTxt")));

  getModules().add<ScreenOf<ModuleShowType::NONE, BuilderPanel>>(builder);
  openModule(builder);
  passTime(kSlide);
  EXPECT_TRUE(isModuleShow(builder)) << "a whole panel opens, though it has built a damaged one";
  takeFaults();
}

// ---- taps and message boxes

TEST_F(ScreenTest, aSecondTapOfTheSameFunctionWaits) {
  passTime(kSlide);
  int taps = 0;
  Node& button = shop_->getRoot().add<Button>();
  Taps::wire(button, handler([&] { ++taps; }), {.lockMs = 500});

  EXPECT_TRUE(Taps::press(button));
  EXPECT_FALSE(Taps::press(button, 7));

  passTime(0.6);
  EXPECT_TRUE(Taps::press(button));

  // The phone stalls, so the player has seen for only 0.3 s what his tap has done.
  passTime(2, 2);
  passTime(0.3);
  EXPECT_FALSE(Taps::press(button));
  EXPECT_EQ(taps, 2);
}

TEST_F(ScreenTest, whatDarkensBeforeItOpensDoesNotOpenBehindAQuestion) {
  passTime(1);
  int opened = 0;
  auto& city = shop_->getRoot().add<Button>();
  city.setSize(100, 100);
  city.setPosition(320, 480);
  Taps::wire(city, handler([&] { ++opened; }), {.tint = true});
  passTime(1);
  tap(city);
  passTime(1);
  EXPECT_EQ(opened, 1);

  tap(city);
  showMessageBox({.content = "?", .onOk = handler([] {})});
  passTime(1);
  EXPECT_EQ(opened, 1);
}

TEST_F(ScreenTest, aBoxTakesThePlaceOfTheOneBeforeAndAnswersOnce) {
  std::string answers;
  showMessageBox({.content = "first", .onOk = handler([&] { answers += "first"; })});
  const int second = showMessageBox({.content = "确定花费20元宝？", .onOk = handler([&] { answers += "second"; })});
  updateMessageBox(second, "确定花费50元宝？");
  passTime(0.6);

  tap(box().find("okBtn"));
  passTime(0.1);

  EXPECT_EQ(answers, "second");
  EXPECT_TRUE(getGameLayer().getLayer(ModuleLayer::TOP_LAYER).children().empty());
}

TEST_F(ScreenTest, aQuestionCanBeAnsweredWhileNothingElseCanBeTapped) {
  TouchMask mask;
  mask.set(true);
  const BoxId question = showMessageBox({.content = "?", .onOk = handler([] {})});
  EXPECT_FALSE(getGameLayer().isMask());

  closeMessageBox(question);
  EXPECT_TRUE(getGameLayer().isMask());
}

TEST_F(ScreenTest, aQuestionInTheQueueWaitsUntilTheOpenOneIsAnswered) {
  passTime(1);
  isGuided_ = true;  // effects then play under a mask
  showMessageBox({.content = "确定花费20元宝？"});
  int asked = 0;
  EffectQueueManager::addEffect(EffectQueueType::LEVEL_UP, handler([] {}));
  EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler([&] { ++asked; }));
  passTime(1);
  EXPECT_EQ(asked, 0);

  tap(box().find("middOkBtn"));
  passTime(0.5);
  EXPECT_EQ(asked, 1);
}

// ---- random use

struct PopupScreen : BasicModule {
  PopupScreen() {
    isFullScreen = false;
    addPanels<ShopDetailPanel>();
  }
};

// However fast a player, the server and a guide open and close screens: nothing stays half open, and nothing locked.
TEST_F(ScreenTest, allComesToRestWhateverIsOpenedAndClosed) {
  ModuleRegistry& modules = getModules();
  modules.add<ScreenOf<ModuleShowType::RIGHT, ShopPanel, ShopDetailPanel>>(ModuleName<>{"Right"});
  modules.add<ScreenOf<ModuleShowType::Animation, ShopPanel, ShopDetailPanel>>(ModuleName<>{"Covered"});
  modules.add<PopupScreen>(ModuleName<>{"Popup"});
  const std::vector<std::string> names = modules.getNames();
  std::mt19937 random(1);
  auto anyName = [&] { return names[random() % names.size()]; };

  auto doAnythingWith = [&](const std::string& name) {
    BasicModule* module = getModule(name);
    const bool isShown = module && isModuleShow(name);
    switch (random() % 8) {
      case 0:
      case 1:
      case 2:
        openModule(ModuleOpenMsg{.moduleName = name, .srcModule = random() % 4 ? "" : anyName()});
        break;
      case 3:
        closeModule({name});
        break;
      case 4:
        if (random() % 4 == 0) modules.finalizeModule({name});
        break;
      case 5:
        if (isShown) module->show<ShopDetailPanel>(goods_[0]);
        break;
      default:
        if (!isShown) break;
        for (BasicPanel* panel : module->builtPanels())
          if (panel->isVisible() && random() % 2) panel->onClosePanelHandler();
    }
  };

  for (int step = 0; step < 400; ++step) {
    doAnythingWith(anyName());
    passTime(0.1 * double(random() % 4));
    if (step % 10) continue;

    passTime(1.5);
    ASSERT_FALSE(getGameLayer().isMask()) << step;
    for (const std::string& name : names) {
      BasicModule* module = getModule(name);
      if (!module) continue;
      ASSERT_EQ(module->isOpen(), isModuleShow(name)) << step << name;
      ASSERT_TRUE(module->isOpen() || !module->getRoot().isVisible()) << step << name;
      ASSERT_EQ(module->getRoot().position(), Vec2{}) << step << name;

      for (BasicPanel* panel : module->builtPanels()) {
        if (!panel->isPopup() || !panel->isVisible()) continue;
        ASSERT_TRUE(module->isOpen()) << step << name;
        ASSERT_EQ(panel->getPanelRoot().scale(), 1) << step << name;
        ASSERT_EQ(panel->getPanelRoot().parent()->opacity(), 255) << step << name;
      }
    }
    const std::string front = getCurShowModuleName();
    ASSERT_TRUE(front.empty() || getModule(front)->getRoot().isVisible()) << step << front;
  }
}

}  // namespace
