// The widgets of the toolkit, used in an offscreen window.
#include <gmock/gmock.h>

#include "component/screen/node_utils.h"
#include "component/state_test.h"
#include "component/widget/component_utils.h"
#include "component/widget/message_box.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_icon_tip.h"
#include "component/widget/ui_move_btn.h"
#include "component/widget/ui_num_key_board.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "game/local_db_manager.h"
#include "game/player_power_define.h"
#include "platform/core/cause.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/list_view.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch_area.h"
#include "support/data_folder.h"
#include "support/text_check.h"

namespace {

constexpr ModuleName<> ToolModule{"TestToolModule"};

class PageA : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPageA";
  using BasicPanel::BasicPanel;
  void onShowHandler() override { ++shows; }
  int shows = 0;
};
class PageB : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPageB";
  using BasicPanel::BasicPanel;
};
class PopupPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPopupPanel";
  using BasicPanel::BasicPanel;
  void setSubject(int value) {
    ++shows;
    shown = value;
  }
  int shows = 0, shown = 0;
};
class TabsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestTabsPanel";
  explicit TabsPanel(const PanelPlace& place) : BasicPanel(place) {
    tabs.add<PageA>("甲");
    tabs.add<PageB>("乙");
    tabs.condition = handler(this, [this](std::string_view panel) { return panel != refused; });
  }
  std::string refused;
  UITabControl tabs{*this};
};
class ToolScreen : public BasicModule {
 public:
  ToolScreen() { addPanels<TabsPanel, PageA, PageB, PopupPanel>(); }
};

class ToolkitTest : public StateTest {
 protected:
  void registerModules(ModuleRegistry& modules) override { modules.add<ToolScreen>(ToolModule); }
  void showSysMessage(const std::string& text) override { said_ = text; }
  void SetUp() override {
    StateTest::SetUp();
    openModule(ToolModule);
    module_ = getModule(ToolModule.name);
  }
  template <class P>
  bool sees() {
    return module_->getPanel<P>().isVisible();
  }
  Node& popup() {
    module_->show<PopupPanel>(1);
    passTime(0.5);
    return module_->getPanel<PopupPanel>().getPanelRoot();
  }

  DataFolder folder_;
  BasicModule* module_ = nullptr;
  std::string said_;
};

TEST_F(ToolkitTest, tabsSwitchBetweenPanels) {
  auto& main = module_->getPanel<TabsPanel>();
  EXPECT_TRUE(sees<PageA>());
  Taps::press(*main.exposed("tabBtn2"), 7);
  EXPECT_TRUE(sees<PageB>() && !sees<PageA>());
  EXPECT_EQ(module_->getPanel<PageB>().guideValue, 7);
  closeModule({std::string(ToolModule.name)});
  openModule(ToolModule);  // opens on the usual tab again
  EXPECT_TRUE(sees<PageA>() && !sees<PageB>());
  main.refused = PageB::NAME;
  passTime(0.2);
  tap(*main.exposed("tabBtn2"));
  EXPECT_TRUE(sees<PageA>() && !sees<PageB>());
  int before = module_->getPanel<PageA>().shows;
  closeModule({std::string(ToolModule.name)});
  openModule(ModuleOpenMsg{std::string(ToolModule.name), {PageB::NAME, {}}});  // refused: the old page, anew
  EXPECT_EQ(module_->getPanel<PageA>().shows, ++before);
  closeModule({std::string(ToolModule.name)});
  openModule(ModuleOpenMsg{std::string(ToolModule.name), {PageA::NAME, {}}});
  EXPECT_EQ(module_->getPanel<PageA>().shows, before + 1);
}

// What answers change while a finger is down, or just before it comes, isn't what the player has seen.
TEST_F(ToolkitTest, aTapDoesWhatThePlayerHasSeen) {
  Button& button = module_->getRoot().add<Button>();
  button.setSize({200, 80});
  button.setPosition(300, 300);
  std::vector<int> done;
  struct Row {
    int id, count;
  };
  struct Seller : Owner {
    std::vector<int>& done;
    explicit Seller(std::vector<int>& d) : done(d) {}
    void sell(const Row& row) { done.push_back(row.id); }
  } seller{done};
  auto shows = [&](Row row, const char* title) {
    Taps::wire(button, handler(&seller, &Seller::sell, row));
    button.setText(title);
  };
  shows({1, 5}, "出售");
  passTime(0.5);
  auto holdsWhile = [&](auto changes) {
    passTime(1.2);
    done.clear();
    said_.clear();
    Touch::began(0, middleOf(button));
    passTime(0.1);
    changes();
    Touch::ended(0, middleOf(button));
    return done;
  };
  using testing::ElementsAre;
  EXPECT_THAT(holdsWhile([&] { shows({1, 4}, "出售"); }), ElementsAre(1));
  EXPECT_THAT(holdsWhile([&] { shows({2, 4}, "出售"); }), ElementsAre(1));
  tap(button);  // refused: the button is for another row by now, which he may not have seen yet
  EXPECT_THAT(done, ElementsAre(1));
  EXPECT_THAT(holdsWhile([&] { shows({2, 4}, "50元宝"); }), ElementsAre());
  EXPECT_NE(said_, "");
  passTime(1.2);
  tap(button);
  EXPECT_THAT(done, ElementsAre(2));
  button.dropPressIfChanged({.gold = 50});  // the price beside it
  EXPECT_THAT(holdsWhile([&] { button.dropPressIfChanged({.gold = 60}); }), ElementsAre());
  tap(button);  // he hasn't read the new one yet
  EXPECT_THAT(done, ElementsAre());
  EXPECT_THAT(holdsWhile([&] { button.dropPressIfChanged({.gold = 55}); }), ElementsAre(2));  // a price may fall
  // The player's own tap has brought the next one.
  auto hisTap = [&](PressSubject next) {
    CausedByPlayer scope;
    button.dropPressIfChanged(next);
  };
  EXPECT_THAT(holdsWhile([&] { hisTap({.gold = 70}); }), ElementsAre(2));
  passTime(0.2);
  tap(button);
  EXPECT_THAT(done, ElementsAre(2, 2));
  hisTap({});
  EXPECT_THAT(holdsWhile([&] { hisTap({.gold = 70}); }), ElementsAre());  // it was free
  hisTap({});
  EXPECT_THAT(holdsWhile([] {}), ElementsAre(2));
  Touch::began(0, middleOf(button));  // a second tap, before he can have seen what the first one has done
  hisTap({.gold = 70});
  Touch::ended(0, middleOf(button));
  EXPECT_THAT(done, ElementsAre(2));
  EXPECT_EQ(said_, "");

  // The second of two quick taps that close something isn't meant for what lay beneath. Nor do further quick taps
  // decide anything there.
  Button& lid = module_->getRoot().add<Button>();
  lid.setSize({200, 80});
  lid.setPosition(300, 300);
  Taps::wire(lid, handler(&lid, [&lid] { lid.setVisible(false); }));
  passTime(1.2);
  done.clear();
  NodeUtils::setGray(button, true);
  const Color grey = button.tint();
  tap(lid);
  for (int taps = 0; taps < 3; ++taps) {
    passTime(0.2);
    tap(button);
  }
  EXPECT_THAT(done, ElementsAre());
  passTime(0.7);
  EXPECT_EQ(button.tint(), grey) << "a tap that isn't taken darkens it for a moment";
  tap(button);
  EXPECT_THAT(done, ElementsAre(2));
}

TEST_F(ToolkitTest, aThumbThatHoldsThePhonePressesNothing) {
  Owner owner;
  std::string heard;
  auto add = [&](float x, char name, const TapOptions& options = {}) -> Node& {
    Button& button = module_->getRoot().add<Button>();
    button.setSize({80, 80});
    button.setPosition(x, 300);
    Taps::wire(button, handler(&owner, [&heard, name] { heard += name; }), options);
    return button;
  };
  Node& buys = add(100, 'b');
  Node& speaks = add(300, 's', {.onCancelled = handler(&owner, [] {})});
  Node& other = add(500, 'o');
  passTime(1);
  for (Node* resting : {&buys, &speaks}) {
    Touch::began(1, middleOf(*resting));
    passTime(1.2);
    tap(other);
    passTime(1);
    Touch::ended(1, middleOf(*resting));
    passTime(0.1);
    EXPECT_EQ(resting->tint() != Color{}, resting == &buys) << "a press that isn't taken darkens the button";
    passTime(1);
  }
  EXPECT_EQ(heard, "oos") << "what works while it is held hears of its end";
  for (double slow : {0.1, 0.8}) {
    Touch::began(1, middleOf(buys));
    passTime(slow);
    tap(other);
    passTime(0.2);
    Touch::ended(1, middleOf(buys));
    passTime(1);
  }
  EXPECT_EQ(heard, "oosobob") << "two thumbs that tap, however slowly";
}

TEST_F(ToolkitTest, whatAnOfferHasBecomeByItselfIsFreeOrPaysNothing) {
  Button& button = module_->getRoot().add<Button>();
  button.setSize({200, 80});
  button.setPosition(300, 300);
  int64_t price = 100;
  int bought = 0;
  auto offer = handler([&] {
    return std::optional(Offer{.key = {price},
                               .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, price}},
                               .onYes = handler([&] { ++bought; })});
  });
  wireOffer(button, offer, {}, {.isHarmless = true});
  auto tapAt = [&](int64_t now) {
    price = now;
    passTime(2.5);
    tap(button);
    return bought;
  };
  EXPECT_EQ(tapAt(200), 0) << "he has read another price";
  EXPECT_EQ(tapAt(0), 1);
  button.setTouchEnabled(false);
  tapAt(100);
  EXPECT_FALSE(button.isTouchEnabled()) << "its page has turned it off";
  EXPECT_TRUE(button.touchArea()->isHarmless);
}

TEST_F(ToolkitTest, aTapThatLeavesTheGameStateLocksNothingInTheNext) {
  auto press = [&] { return Taps::press(*module_->getPanel<TabsPanel>().exposed("tabBtn2")).has_value(); };
  EXPECT_TRUE(press());
  EXPECT_FALSE(press());
  exit();
  enter();
  openModule(ToolModule);
  module_ = getModule(ToolModule.name);
  EXPECT_TRUE(press());
}

TEST_F(ToolkitTest, aPopupIsShownOnceAtATime) {
  popup();
  module_->show<PopupPanel>(2);
  auto& panel = module_->getPanel<PopupPanel>();
  EXPECT_EQ(panel.shown, 1);
  bool gone = false;
  panel.hide(handler([&] { gone = true; }));
  module_->show<PopupPanel>(3);  // the popup is still leaving
  EXPECT_EQ(panel.shown, 1);
  passTime(0.2);
  EXPECT_TRUE(gone && !panel.isVisible());
  module_->show<PopupPanel>(4);
  EXPECT_EQ(panel.shown, 4);
}

TEST_F(ToolkitTest, aPanelComesBackAfterTheOneThatTookItsPlace) {
  module_->showInstead<PopupPanel>(module_->getPanel<PageA>(), 1);
  EXPECT_TRUE(sees<PopupPanel>() && !sees<PageA>());
  passTime(0.5);
  tap(*module_->getPanel<PopupPanel>().exposed("closeBtn"));
  EXPECT_TRUE(sees<PageA>());
}

TEST_F(ToolkitTest, aPageStaysBehindTheOneThatSlidesOverIt) {
  auto& page = module_->getPanel<PageB>();
  module_->show<PageB>();
  page.showPanelAction();
  page.returnTo(module_->getPanel<PageA>());
  EXPECT_TRUE(sees<PageA>());
  passTime(0.4);
  EXPECT_TRUE(sees<PageB>() && !sees<PageA>());
}

TEST_F(ToolkitTest, listsBeginAtTheTopUnlessThePlayerComesBackToThem) {
  auto& page = module_->getPanel<PageA>();
  ListView& list = page.getPanelRoot().add<ListView>();
  list.setSize({100, 100});
  for (int i = 0; i < 9; ++i) list.append(std::make_shared<Node>()).setSize({100, 50});
  list.jumpToBottom();
  module_->showInstead<PopupPanel>(page, 1);
  passTime(0.5);
  tap(*module_->getPanel<PopupPanel>().exposed("closeBtn"));
  EXPECT_EQ(list.percent(), 100);
  for (const char* tab : {"tabBtn2", "tabBtn1"}) Taps::press(*module_->getPanel<TabsPanel>().exposed(tab));
  EXPECT_EQ(list.percent(), 0);
}

TEST_F(ToolkitTest, aChainOfPanelsIsWalkedBackStepByStep) {
  auto& first = module_->getPanel<PageA>();
  auto& last = module_->getPanel<PageB>();
  module_->showInstead<PopupPanel>(first, 1);
  passTime(0.3);
  module_->showInstead<PageB>(module_->getPanel<PopupPanel>());
  passTime(0.3);
  EXPECT_TRUE(sees<PageB>() && !sees<PopupPanel>() && !sees<PageA>());
  last.onClosePanelHandler();
  passTime(0.3);
  EXPECT_TRUE(sees<PopupPanel>() && !sees<PageB>() && !sees<PageA>());
  module_->getPanel<PopupPanel>().onClosePanelHandler();
  passTime(0.3);
  EXPECT_TRUE(sees<PageA>() && !sees<PopupPanel>());
}

TEST_F(ToolkitTest, aModuleWithoutAPanelLeftCloses) {
  module_->getPanel<TabsPanel>().hide();
  module_->getPanel<PageA>().hide();
  module_->show<PageB>();
  module_->getPanel<PageB>().onClosePanelHandler();
  EXPECT_FALSE(isModuleShow(ToolModule.name));
}

TEST_F(ToolkitTest, aTipGoesWithItsScreen) {
  Node& button = module_->getPanel<PageA>().getPanelRoot().add<Button>();
  Taps::wire(button, handler([] { UITip::show({{{"战力"}}}); }), {.lockMs = 0});
  auto open = [&] {
    Taps::press(button);
    passTime(0.2);
    return UITip::isShown();
  };
  EXPECT_TRUE(open());
  module_->getPanel<PageA>().hide();
  passTime(0.1);
  EXPECT_FALSE(UITip::isShown());
  module_->show<PageA>();
  EXPECT_TRUE(open());
  closeModule({std::string(ToolModule.name)});
  passTime(0.1);
  EXPECT_FALSE(UITip::isShown());
}

TEST_F(ToolkitTest, aRewardThatIsNotEarnedYetStaysGrey) {
  Button& chest = module_->getRoot().add<Button>();
  chest.setSize({640, 960});
  Taps::wire(chest, handler([] { UIShowReward::show({}, {.caption = "领取", .isReady = false}); }));
  passTime(1.2);
  tap(chest);
  Node& button = getGameLayer().getMessageLayer().find("UIShowReward/UIShowReward/sureBtn");
  const Color grey = button.tint();
  EXPECT_NE(grey, Color{});
  tap(button);  // the second half of a double tap isn't taken
  passTime(0.5);
  EXPECT_EQ(button.tint(), grey);
}

// This is how the city's panels make room: what else lies over the city stands aside.
TEST_F(ToolkitTest, whatStandsAsideStaysThereWhenAnotherScreenCloses) {
  module_->setHidden(Hidden::ASIDE, true);
  module_->setHidden(Hidden::COVERED, true);  // another screen covers it
  module_->setHidden(Hidden::COVERED, false);
  EXPECT_FALSE(module_->getRoot().isVisible());
  module_->setHidden(Hidden::ASIDE, false);
  EXPECT_TRUE(module_->getRoot().isVisible());
}

TEST_F(ToolkitTest, linesThatKeepOthersApartStay) {
  Text text("", 20);
  auto height = [&](const RichLabelLines& lines) {
    RichLabel::on(text).setString(lines);
    return text.height();
  };
  float one = height({{{"甲"}}});
  float two = height({{{"甲"}}, {{"乙"}}});
  EXPECT_FLOAT_EQ(height({{{"甲\n\n乙"}}}), two + one);
  EXPECT_FLOAT_EQ(height({{{"甲"}}, {}, {{"乙"}}}), two + one);
  EXPECT_FLOAT_EQ(height({{{"甲\n"}}, {{""}}}), one);
}

TEST_F(ToolkitTest, aQuestionCanBeTurnedOff) {
  int answers = 0;
  MessageBox question{
      .content = "花费20元宝？", .onOk = handler([&] { ++answers; }), .gameSettingKey = "PayTwoConfirm"};
  auto answer = [&](const char* button) {
    UIMessageBox* box = getMessageBox(showMessageBox(question));
    ASSERT_NE(box, nullptr);
    box->getPanelRoot().find<CheckBox>("setPanel/checkBox").setSelected(true);
    passTime(0.5);
    tap(box->getPanelRoot().find(button));
  };
  answer("cancelBtn");
  EXPECT_EQ(answers, 0);
  answer("okBtn");  // he has said no, so he is asked again
  EXPECT_EQ(answers, 1);
  EXPECT_EQ(getMessageBox(showMessageBox(question)), nullptr);
  EXPECT_EQ(answers, 2);
  LocalDBManager::setValueForKey(question.gameSettingKey, "1", LocalDBManager::GLOBAL);
  EXPECT_NE(getMessageBox(showMessageBox(question)), nullptr);
}

TEST_F(ToolkitTest, slidersChooseCounts) {
  Node& place = popup().find("slider");
  UIMoveBtn& slider = UIMoveBtn::on(place);
  std::vector<int> told;
  slider.onChange = handler([&](int count) { told.push_back(count); });
  slider.setEnterCount(5, UIMoveBtn::Start::Least);
  Node& track = place.find("track");
  Node& plus = place.find("plusBtn");
  Node& minus = place.find("minusBtn");
  passTime(0.4);  // he has seen it
  auto drag = [&](float part) {
    Rect box = track.worldBox();
    Touch::began(0, middleOf(track));
    Touch::ended(0, {box.x + box.width * part, box.y + box.height / 2});
  };
  drag(0.6f);
  drag(3);
  drag(-1);
  auto hold = [&](Node& button, double seconds) {
    Touch::began(0, middleOf(button));
    passTime(seconds);
    Touch::ended(0, middleOf(button));
  };
  hold(plus, 0.34);
  hold(minus, 0.25);  // a slow finger's tap
  slider.setEnterCount(0);
  tap(plus);
  EXPECT_THAT(told, testing::ElementsAre(1, 3, 5, 3, 1, 2, 5, 4, 0));
}

TEST_F(ToolkitTest, aThumbThatRestsOnASliderTakesNoStepBack) {
  Node& place = popup().find("slider");
  UIMoveBtn& slider = UIMoveBtn::on(place);
  slider.setEnterCount(21, UIMoveBtn::Start::Least);
  passTime(0.4);  // the player has seen it
  const Vec2 thumb = middleOf(place.find("track"));
  Touch::began(1, thumb);
  EXPECT_EQ(slider.count(), 11);
  tap(place.find("plusBtn"));
  EXPECT_EQ(slider.count(), 12);
  Touch::moved(1, thumb + Vec2{1, 0});
  EXPECT_EQ(slider.count(), 12);
  Touch::moved(1, middleOf(place.find("plusBtn")));
  EXPECT_EQ(slider.count(), 21) << "the thumb drags the knob on";
  tap(place.find("minusBtn"));
  Touch::ended(1, middleOf(place.find("plusBtn")));
  EXPECT_EQ(slider.count(), 20);
}

TEST_F(ToolkitTest, whatIsChosenOnASliderOutlivesAShortage) {
  UIMoveBtn& slider = UIMoveBtn::on(popup().find("slider"));
  slider.setEnterCount(100);
  auto shortage = [&](void (UIMoveBtn::*set)(int most)) {
    std::vector<int> counts;
    for (int most : {100, 0, 40, 120}) {
      (slider.*set)(most);
      counts.push_back(slider.count());
    }
    return counts;
  };
  EXPECT_THAT(shortage(&UIMoveBtn::followMost),
              testing::ElementsAre(100, 0, 40, 120));  // all were chosen from the start
  slider.setCount(48);
  EXPECT_THAT(shortage(&UIMoveBtn::followMost), testing::ElementsAre(48, 0, 40, 48));
  slider.setCount(120);
  EXPECT_THAT(shortage(&UIMoveBtn::setMost), testing::ElementsAre(100, 0, 40, 120));
}

TEST_F(ToolkitTest, keypadsKeepToTheirLimit) {
  std::string told, typed;
  UINumKeyBoard::show(99, handler([&](const std::optional<int>& n) { told += (n ? std::to_string(*n) : "-") + " "; }));
  Node& layer = getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER);
  passTime(0.5);
  for (char key : std::string("0799CE")) {
    passTime(0.12);
    tap(layer.find(std::string("UINumKeyBoard/UINumKeyBoard/keys/numBtn") + key));
    if (key != 'E') typed += layer.find<Text>("UINumKeyBoard/UINumKeyBoard/number/txt").text() + " ";
  }
  EXPECT_EQ(typed, "0 7 79 79  ");
  EXPECT_EQ(told, "0 7 79 79 - 79 ");
  EXPECT_FALSE(UITip::isOpen("UINumKeyBoard"));

  told.clear();
  UINumKeyBoard::show(99, handler([&](const std::optional<int>& n) { told += (n ? std::to_string(*n) : "-") + " "; }));
  for (const char* key : {"4", "", "Keypad 2", "F1", "Return"}) Keyboard::pressed(key);
  EXPECT_EQ(told, "4 42 ");
  EXPECT_FALSE(UITip::isOpen("UINumKeyBoard"));
}

TEST_F(ToolkitTest, keypadsHearTheSameDigitAgainAtOnce) {
  std::optional<int> told;
  UINumKeyBoard::show(999, handler([&](const std::optional<int>& n) { told = n; }));
  passTime(0.5);
  Node& one = getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).find("UINumKeyBoard/UINumKeyBoard/keys/numBtn1");
  for (int digit = 0; digit < 3; ++digit) {
    tap(one);
    passTime(0.02);
  }
  EXPECT_EQ(told, 111);
}

TEST_F(ToolkitTest, whatOthersWillReadIsFiltered) {
  EditBox& box = module_->getRoot().add<EditBox>();
  std::string told;
  ComponentUtils::editBoxFilterWorld(box, handler([&] { told = box.text(); }));
  box.open();
  Keyboard::type("~城主");
  Keyboard::confirm();
  EXPECT_EQ(told, "**城主");
}

TEST_F(ToolkitTest, countsOnIcons) {
  using Kind = GamePowerConfig;
  Node& place = popup().find("icon");
  struct {
    RewardItem item;
    IconOptions options;
    std::string shown;
  } const cases[] = {
      {{Kind::Item, 1034, 1}, {}, ""},
      {{Kind::Item, 1034, 12}, {}, "12"},
      {{Kind::Item, 1034, 1500}, {}, "1.5K"},
      {{Kind::Item, 1034, 1500}, {.fullNum = true}, "1500"},
      {{Kind::Item, 1034, 0}, {.fullNum = true}, "0"},
      {{Kind::Item, 1034, 1}, {.fullNum = true}, ""},
      {{Kind::Item, 1034, 5}, {.showNum = false}, ""},
      {{Kind::Item, 1034, 5}, {.num = {{"7", ColorUtils::wordRedColor}, {"/9"}}}, "7/9"},
      {{Kind::Item, -77, 3}, {}, "3"},
      {{12345, -77, 3}, {}, "3"},
  };
  for (auto& c : cases) {
    UIIcon::on(place).updateData(c.item, c.options);
    Node& badge = UIIcon::on(place).root().find("numBg");
    std::string shown;
    if (Node* pieces = badge.isVisible() ? badge.lookUp("txt/pieces") : nullptr) {
      for (auto& piece : pieces->children())
        if (piece->isVisible()) shown += static_cast<Text&>(*piece).text();
    }
    EXPECT_EQ(shown, c.shown);
  }
}

TEST_F(ToolkitTest, aTapOnAnIconTellsWhatItIsAndWhereToGetMore) {
  using Kind = GamePowerConfig;
  Node& place = popup().find("icon");
  auto tells = [&](const RewardItem& item) {
    UIIcon::on(place).updateData(item);
    passTime(0.4);
    tap(place);
    return UIIconTip::isOpen("UIIconTip");
  };
  EXPECT_FALSE(tells({Kind::Other, 1, 1}));
  ASSERT_TRUE(tells({Kind::Item, 7001, 1}));
  passTime(0.5);
  tap(getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).find("UIIconTip/UIIconTip/buttons/jumpBtn"));
  EXPECT_EQ(said_, "活动尚未开启");
  EXPECT_FALSE(UIIconTip::isOpen("UIIconTip"));
}

TEST_F(ToolkitTest, richTextsHoldPicturesAndLines) {
  Text& place = popup().find("txt");  // 300 wide
  RichLabel& label = RichLabel::on(place);
  const RichText face = RichText::picture("images/faceIcon/1.png", 0.5f);
  constexpr float side = 28;
  label.setString({{{"好"}}});
  float width = label.realWidth();
  float line = place.height();
  struct Case {
    RichLabelLines lines;
    float width, height;
  } cases[] = {
      {{{{"好"}, face, {"好"}}}, 2 * width + side, std::max(line, side)},
      {{RichLine(12, face)}, 10 * side, 2 * side},
      {{{RichText::picture("images/no/such.png"), {"好"}}}, width, line},
      {{{{"好\n\n好\n"}}}, width, 3 * line},
  };
  for (const Case& c : cases) {
    label.setString(c.lines);
    EXPECT_NEAR(label.realWidth(), c.width, 0.1f);
    EXPECT_NEAR(place.height(), c.height, 0.1f);
  }
}

// A server's notice may ask for any size.
TEST_F(ToolkitTest, nothingInARichTextIsLargerThanAScreen) {
  Text& place = popup().find("txt");
  for (float scale : {1e38f, -1e38f, std::numeric_limits<float>::quiet_NaN()}) {
    RichLabel::on(place).setString({{RichText::picture("images/faceIcon/1.png", scale), {"好", INT_MAX}}});
    passTime(0.1);
    EXPECT_LT(place.height(), 800);
  }
}

// Whatever is written, it stays within its box, and the box on the screen.
TEST_F(ToolkitTest, textsOfAnyLengthStayInTheirBoxes) {
  std::string words[] = {
      "一二三四五六七八九十", "Donaudampfschifffahrtsgesellschaft", " ", "\n", "عربي", "\xff\xfe", "🏯", "#ff", "，。"};
  Text& place = popup().find("txt");
  uint32_t random = 1;
  auto next = [&](uint32_t most) {
    random = random * 1664525 + 1013904223;
    return random / 256 % most;
  };
  for (int round = 0; round < 60; ++round) {
    RichLabelLines lines(next(4) + 1);
    std::string all;
    for (RichLine& line : lines) {
      for (uint32_t i = next(5); i > 0; --i) {
        RichText piece;
        for (uint32_t n = next(12); n > 0; --n) piece.text += words[next(std::size(words))];
        piece.size = int(next(40));
        piece.color = words[next(std::size(words))];
        all += piece.text;
        line.push_back(piece);
      }
    }
    RichLabel::on(place).setString(lines);
    EXPECT_THAT(textsOutside(place), testing::IsEmpty());
    UITip::show(lines, all);
    int box = showMessageBox({.content = all, .okText = all, .title = all, .tip = all, .num = all});
    for (auto layer : {ModuleLayer::TOP_LAYER, ModuleLayer::UI_POP_LAYER})
      EXPECT_THAT(textsOutside(getGameLayer().getLayer(layer)), testing::IsEmpty());
    Node& tip = getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER).find("UITip/UITip");
    EXPECT_LE(tip.height(), Screen::canvas.height);
    EXPECT_LE(getMessageBox(box)->getPanelRoot().height(), Screen::canvas.height);
    closeMessageBox(box);
  }
}

TEST(ColorUtilsTest, allColoursAreReadableOnPaperAndOnDark) {
  constexpr Color small = color(0x6d573c);
  Text paper, dark;
  paper.setOwnColor(small);
  dark.setOwnColor(color(0xf4e3b8));
  auto lightness = [](const Text& text) { return text.color().r * 30 + text.color().g * 59 + text.color().b * 11; };
  for (int quality = 1; quality <= 7; ++quality) {
    for (Color c : {ColorUtils::getColorByQuality(quality), ColorUtils::getRichColorByQuality(quality)}) {
      paper.setColor(c);
      dark.setColor(c);
      EXPECT_LT(lightness(paper), 12000) << quality;
      EXPECT_GT(lightness(dark), 13500) << quality;
    }
  }
  paper.setColor(paper.ownColor());
  EXPECT_EQ(paper.color(), small);
}

}  // namespace
