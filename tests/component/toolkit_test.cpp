// The widgets of the toolkit, used in an offscreen window.
#include <gmock/gmock.h>

#include <climits>

#include "component/screen/node_utils.h"
#include "component/screen/screen_of.h"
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

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kSmallSilver = 1034, kEggHammer = 7001;  // rows of ItemConfig

constexpr ModuleName<> ToolModule{"TestToolModule"};

class FirstPage : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPageA";
  using BasicPanel::BasicPanel;
  void onShowHandler() override { ++shows; }
  int shows = 0;
};
class SecondPage : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPageB";
  using BasicPanel::BasicPanel;
};
class PopupPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestPopupPanel";
  using BasicPanel::BasicPanel;
  void setSubject(int subject) { shownSubject = subject; }
  void onShowHandler() override {
    if (shownSubject == kGone) hide();
  }
  static constexpr int kGone = -1;
  int shownSubject = 0;
};
class TabsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestTabsPanel";
  explicit TabsPanel(const PanelPlace& place) : BasicPanel(place) {
    tabs.add<FirstPage>("甲");
    tabs.add<SecondPage>("乙");
    tabs.condition = handler(this, [this](std::string_view panel) { return panel != refusedPage; });
  }
  std::string refusedPage;
  UITabControl tabs{*this};
};
using ToolScreen = ScreenOf<ModuleShowType::NONE, TabsPanel, PopupPanel>;

class ToolkitTest : public StateTest {
 protected:
  void registerModules(ModuleRegistry& modules) override { modules.add<ToolScreen>(ToolModule); }
  void showSysMessage(const std::string& text) override { message_ = text; }
  void SetUp() override {
    StateTest::SetUp();
    openModule(ToolModule);
    module_ = getModule(ToolModule.name);
  }

  template <class P>
  bool isSeen() {
    return module_->isShown<P>();
  }
  Node& tabButton(int number) { return *module_->getPanel<TabsPanel>().exposed("tabBtn" + std::to_string(number)); }
  // Opens the popup, whose layout has a widget for most of these tests.
  Node& openPopup() {
    module_->show<PopupPanel>(1);
    passTime(0.5);
    return module_->getPanel<PopupPanel>().getPanelRoot();
  }
  Button& addButton() {
    Button& button = module_->getRoot().add<Button>();
    button.setSize({200, 80});
    button.setPosition(300, 300);
    return button;
  }
  Node& popLayer() { return getGameLayer().getLayer(ModuleLayer::UI_POP_LAYER); }

  DataFolder folder_;
  BasicModule* module_ = nullptr;
  std::string message_;  // the last one that the player was shown
};

// ---- panels

TEST_F(ToolkitTest, tabsSwitchBetweenPanels) {
  auto& tabs = module_->getPanel<TabsPanel>();
  EXPECT_TRUE(isSeen<FirstPage>());
  Taps::press(tabButton(2), 7);
  EXPECT_TRUE(isSeen<SecondPage>() && !isSeen<FirstPage>());
  EXPECT_EQ(module_->getPanel<SecondPage>().guideValue, 7);

  closeModule(ToolModule);
  openModule(ToolModule);
  EXPECT_TRUE(isSeen<FirstPage>() && !isSeen<SecondPage>()) << "it opens on the usual tab again";

  tabs.refusedPage = SecondPage::NAME;
  passTime(0.2);
  tap(tabButton(2));
  EXPECT_TRUE(isSeen<FirstPage>() && !isSeen<SecondPage>());

  const int shows = module_->getPanel<FirstPage>().shows;
  closeModule(ToolModule);
  openModule({.moduleName = ToolModule, .extraMsg = {.panelName = SecondPage::NAME}});
  EXPECT_EQ(module_->getPanel<FirstPage>().shows, shows + 1) << "the old page is shown anew in place of a refused one";

  closeModule(ToolModule);
  openModule({.moduleName = ToolModule, .extraMsg = {.panelName = FirstPage::NAME}});
  EXPECT_EQ(module_->getPanel<FirstPage>().shows, shows + 2);
}

TEST_F(ToolkitTest, aPopupWhoseSubjectIsGoneIsNeverSeen) {
  module_->show<PopupPanel>(PopupPanel::kGone);
  EXPECT_FALSE(isSeen<PopupPanel>());
}

TEST_F(ToolkitTest, aPopupIsShownOnceAtATime) {
  openPopup();
  module_->show<PopupPanel>(2);
  auto& panel = module_->getPanel<PopupPanel>();
  EXPECT_EQ(panel.shownSubject, 1);

  bool isGone = false;
  panel.hide(handler([&] { isGone = true; }));
  module_->show<PopupPanel>(3);
  EXPECT_EQ(panel.shownSubject, 1) << "the popup is still leaving";

  passTime(0.2);
  EXPECT_TRUE(isGone && !panel.isVisible());
  module_->show<PopupPanel>(4);
  EXPECT_EQ(panel.shownSubject, 4);
}

TEST_F(ToolkitTest, aPanelComesBackAfterTheOneThatTookItsPlace) {
  module_->showInstead<PopupPanel>(module_->getPanel<FirstPage>(), 1);
  EXPECT_TRUE(isSeen<PopupPanel>() && !isSeen<FirstPage>());

  passTime(0.5);
  tap(*module_->getPanel<PopupPanel>().exposed("closeBtn"));
  EXPECT_TRUE(isSeen<FirstPage>());
}

TEST_F(ToolkitTest, aPageStaysBehindTheOneThatSlidesOverIt) {
  auto& page = module_->getPanel<SecondPage>();
  module_->show<SecondPage>();
  page.showPanelAction();
  page.returnTo(module_->getPanel<FirstPage>());
  EXPECT_TRUE(isSeen<FirstPage>());

  passTime(0.4);
  EXPECT_TRUE(isSeen<SecondPage>() && !isSeen<FirstPage>());
}

TEST_F(ToolkitTest, whoWritesOverAPageWritesOnWhenItsTabTurnsByItself) {
  auto& box = openPopup().add<EditBox>();
  box.open();
  module_->getPanel<TabsPanel>().selectTab(SecondPage::NAME);
  EXPECT_TRUE(isSeen<SecondPage>() && box.isOpen());
}

// The answer to his letter may close the popup after he has tapped into it again.
TEST_F(ToolkitTest, nobodyWritesInAPanelThatIsHidden) {
  auto& box = openPopup().add<EditBox>();
  box.open();
  module_->getPanel<PopupPanel>().hide();
  passTime(0.2);
  EXPECT_FALSE(box.isOpen());
}

TEST_F(ToolkitTest, listsBeginAtTheTopUnlessThePlayerComesBackToThem) {
  auto& page = module_->getPanel<FirstPage>();
  ListView& list = page.getPanelRoot().add<ListView>();
  list.setSize({100, 100});
  for (int i = 0; i < 9; ++i) list.append(std::make_shared<Node>()).setSize({100, 50});
  list.jumpToBottom();

  module_->showInstead<PopupPanel>(page, 1);
  passTime(0.5);
  tap(*module_->getPanel<PopupPanel>().exposed("closeBtn"));
  EXPECT_EQ(list.percent(), 100);

  for (int tab : {2, 1}) Taps::press(tabButton(tab));
  EXPECT_EQ(list.percent(), 0);
}

TEST_F(ToolkitTest, aChainOfPanelsIsWalkedBackStepByStep) {
  module_->showInstead<PopupPanel>(module_->getPanel<FirstPage>(), 1);
  passTime(0.3);
  module_->showInstead<SecondPage>(module_->getPanel<PopupPanel>());
  passTime(0.3);
  EXPECT_TRUE(isSeen<SecondPage>() && !isSeen<PopupPanel>() && !isSeen<FirstPage>());

  module_->getPanel<SecondPage>().onClosePanelHandler();
  passTime(0.3);
  EXPECT_TRUE(isSeen<PopupPanel>() && !isSeen<SecondPage>() && !isSeen<FirstPage>());

  module_->getPanel<PopupPanel>().onClosePanelHandler();
  passTime(0.3);
  EXPECT_TRUE(isSeen<FirstPage>() && !isSeen<PopupPanel>());
}

TEST_F(ToolkitTest, aModuleWithoutAPanelLeftCloses) {
  module_->getPanel<TabsPanel>().hide();
  module_->getPanel<FirstPage>().hide();
  module_->show<SecondPage>();
  module_->getPanel<SecondPage>().onClosePanelHandler();
  EXPECT_FALSE(isModuleShow(ToolModule));
}

// This is how the city's panels make room: what else lies over the city stands aside.
TEST_F(ToolkitTest, whatStandsAsideStaysThereWhenAnotherScreenCloses) {
  module_->setHidden(Hidden::ASIDE, true);
  module_->setHidden(Hidden::COVERED, true);
  module_->setHidden(Hidden::COVERED, false);
  EXPECT_FALSE(module_->getRoot().isVisible());

  module_->setHidden(Hidden::ASIDE, false);
  EXPECT_TRUE(module_->getRoot().isVisible());
}

// ---- taps

// An answer may change a button while a finger is on it, or just before. The tap still means what the player has seen.
TEST_F(ToolkitTest, aTapDoesWhatThePlayerHasSeen) {
  struct Row {
    int id, count;
  };
  constexpr Row first{1, 5}, fewerOfFirst{1, 4}, second{2, 4};
  struct Seller : Owner {
    void sell(const Row& row) { sold.push_back(row.id); }
    std::vector<int> sold;  // the rows' ids
  } seller;
  Button& button = addButton();
  auto drawButton = [&](Row row, const char* title) {
    Taps::wire(button, handler(&seller, &Seller::sell, row));
    button.setText(title);
  };
  auto showPrice = [&](int64_t gold) { button.dropPressIfChanged({.gold = gold}); };  // beside the button
  auto showPriceAfterOwnTap = [&](int64_t gold) {
    const CausedByPlayer cause;
    showPrice(gold);
  };
  auto pressWhile = [&](auto change) {
    passTime(1.2);
    seller.sold.clear();
    message_.clear();
    Touch::began(0, middleOf(button));
    passTime(0.1);
    change();
    Touch::ended(0, middleOf(button));
  };

  drawButton(first, "出售");
  passTime(0.5);
  pressWhile([&] { drawButton(fewerOfFirst, "出售"); });
  EXPECT_THAT(seller.sold, ElementsAre(1));
  pressWhile([&] { drawButton(second, "出售"); });
  EXPECT_THAT(seller.sold, ElementsAre(1));
  tap(button);
  EXPECT_THAT(seller.sold, ElementsAre(1)) << "the player may not have seen yet that the button is for another row";

  pressWhile([&] { drawButton(second, "50元宝"); });
  EXPECT_THAT(seller.sold, IsEmpty());
  EXPECT_NE(message_, "");
  passTime(1.2);
  tap(button);
  EXPECT_THAT(seller.sold, ElementsAre(2));

  showPrice(50);
  pressWhile([&] { showPrice(60); });
  EXPECT_THAT(seller.sold, IsEmpty());
  tap(button);
  EXPECT_THAT(seller.sold, IsEmpty()) << "the player hasn't read the new price yet";
  pressWhile([&] { showPrice(55); });
  EXPECT_THAT(seller.sold, ElementsAre(2)) << "a price may fall";

  pressWhile([&] { showPriceAfterOwnTap(70); });
  EXPECT_THAT(seller.sold, ElementsAre(2)) << "the player has raised the price himself";
  passTime(0.2);
  tap(button);
  EXPECT_THAT(seller.sold, ElementsAre(2, 2));

  showPriceAfterOwnTap(0);
  pressWhile([&] { showPriceAfterOwnTap(70); });
  EXPECT_THAT(seller.sold, IsEmpty()) << "it was free";

  showPriceAfterOwnTap(0);
  pressWhile([] {});
  EXPECT_THAT(seller.sold, ElementsAre(2));
  Touch::began(0, middleOf(button));  // a second tap, before the player can have seen what the first one has done
  showPriceAfterOwnTap(70);
  Touch::ended(0, middleOf(button));
  EXPECT_THAT(seller.sold, ElementsAre(2));
  EXPECT_EQ(message_, "");

  // The first tap closes what lies over the button. The second of a double tap isn't meant for the button, and further
  // quick taps don't count there either.
  Button& lid = addButton();
  Taps::wire(lid, handler(&lid, [&lid] { lid.setVisible(false); }));
  passTime(1.2);
  seller.sold.clear();
  NodeUtils::setGray(button, true);
  const Color grey = button.tint();
  tap(lid);
  for (int taps = 0; taps < 3; ++taps) {
    passTime(0.2);
    tap(button);
  }
  EXPECT_THAT(seller.sold, IsEmpty());
  passTime(0.7);
  EXPECT_EQ(button.tint(), grey) << "a tap that isn't taken darkens it for a moment";
  tap(button);
  EXPECT_THAT(seller.sold, ElementsAre(2));
}

TEST_F(ToolkitTest, aThumbThatHoldsThePhonePressesNothing) {
  Owner owner;
  std::vector<std::string> pressed;
  auto addSmallButton = [&](const char* name, float x, const TapOptions& options = {}) -> Node& {
    Button& button = module_->getRoot().add<Button>();
    button.setSize({80, 80});
    button.setPosition(x, 300);
    Taps::wire(button, handler(&owner, [&pressed, name] { pressed.push_back(name); }), options);
    return button;
  };

  Node& buy = addSmallButton("buy", 100);
  Node& speak = addSmallButton("speak", 300, {.onCancelled = handler(&owner, [] {})});  // works while it is held
  Node& other = addSmallButton("other", 500);
  passTime(1);

  for (Node* underThumb : {&buy, &speak}) {
    Touch::began(1, middleOf(*underThumb));
    passTime(1.2);
    tap(other);
    passTime(1);
    Touch::ended(1, middleOf(*underThumb));
    passTime(0.1);
    EXPECT_EQ(underThumb->tint() != Color{}, underThumb == &buy) << "a press that isn't taken darkens the button";
    passTime(1);
  }
  EXPECT_THAT(pressed, ElementsAre("other", "other", "speak"))
      << "a button that works while it is held hears when the thumb leaves it";

  pressed.clear();
  for (double pause : {0.1, 0.8}) {
    Touch::began(1, middleOf(buy));
    passTime(pause);
    tap(other);
    passTime(0.2);
    Touch::ended(1, middleOf(buy));
    passTime(1);
  }
  EXPECT_THAT(pressed, ElementsAre("other", "buy", "other", "buy")) << "a thumb that rests this briefly has tapped";
}

TEST_F(ToolkitTest, anOfferThatHasBecomeDearerByItselfIsNotTaken) {
  Button& button = addButton();
  int64_t price = 100;
  int bought = 0;
  auto offer = handler([&] {
    return std::optional(Offer{.key = {price},
                               .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, price}},
                               .onYes = handler([&] { ++bought; })});
  });
  wireOffer(button, offer, {}, {.isHarmless = true});
  auto changePriceAndTap = [&](int64_t newPrice) {
    price = newPrice;
    passTime(2.5);
    tap(button);
  };

  changePriceAndTap(200);
  EXPECT_EQ(bought, 0) << "the player has read another price";
  changePriceAndTap(0);
  EXPECT_EQ(bought, 1);

  button.setTouchEnabled(false);
  changePriceAndTap(100);
  EXPECT_FALSE(button.isTouchEnabled()) << "its page has turned it off";
  EXPECT_TRUE(button.touchArea()->isHarmless);
}

TEST_F(ToolkitTest, aTapThatLeavesTheGameStateLocksNothingInTheNext) {
  const Taps::Call call = handler([] {});  // the same in both states
  auto isPressTaken = [&] {
    Button& button = addButton();
    Taps::wire(button, call);
    return Taps::press(button).has_value();
  };
  EXPECT_TRUE(isPressTaken());
  EXPECT_FALSE(isPressTaken());

  exit();
  enter();
  openModule(ToolModule);
  module_ = getModule(ToolModule.name);
  EXPECT_TRUE(isPressTaken());
}

// ---- tips, rewards and questions

TEST_F(ToolkitTest, aTipGoesWithItsScreen) {
  Node& button = module_->getPanel<FirstPage>().getPanelRoot().add<Button>();
  Taps::wire(button, handler([] { UITip::show({{{"战力"}}}); }), {.lockMs = 0});

  Taps::press(button);
  passTime(0.2);
  EXPECT_TRUE(UITip::isShown());
  module_->getPanel<FirstPage>().hide();
  passTime(0.1);
  EXPECT_FALSE(UITip::isShown());

  module_->show<FirstPage>();
  Taps::press(button);
  passTime(0.2);
  EXPECT_TRUE(UITip::isShown());
  closeModule(ToolModule);
  passTime(0.1);
  EXPECT_FALSE(UITip::isShown());
}

TEST_F(ToolkitTest, aRewardThatIsNotEarnedYetStaysGrey) {
  Button& chest = module_->getRoot().add<Button>();
  chest.setSize({640, 960});
  Taps::wire(chest, handler([] { UIShowReward::show({}, {.caption = "领取", .isReady = false}); }));
  passTime(1.2);
  tap(chest);

  Node& claim = getGameLayer().getMessageLayer().find("UIShowReward/UIShowReward/sureBtn");
  const Color grey = claim.tint();
  EXPECT_NE(grey, Color{});
  tap(claim);  // the second half of a double tap isn't taken
  passTime(0.5);
  EXPECT_EQ(claim.tint(), grey);
}

TEST_F(ToolkitTest, aQuestionCanBeTurnedOff) {
  int agreed = 0;
  const MessageBox question{
      .content = "花费20元宝？", .onOk = handler([&] { ++agreed; }), .gameSettingKey = "PayTwoConfirm"};
  auto tickDontAskAgainAndTap = [&](const char* button) {
    UIMessageBox* box = getMessageBox(showMessageBox(question));
    ASSERT_NE(box, nullptr);
    box->getPanelRoot().find<CheckBox>("setPanel/checkBox").setSelected(true);
    passTime(0.5);
    tap(box->getPanelRoot().find(button));
  };

  tickDontAskAgainAndTap("cancelBtn");
  EXPECT_EQ(agreed, 0);
  tickDontAskAgainAndTap("okBtn");  // a refusal has not turned the question off
  EXPECT_EQ(agreed, 1);

  EXPECT_EQ(getMessageBox(showMessageBox(question)), nullptr);
  EXPECT_EQ(agreed, 2);

  LocalDBManager::setValueForKey(question.gameSettingKey, "1", LocalDBManager::GLOBAL);
  EXPECT_NE(getMessageBox(showMessageBox(question)), nullptr);
}

// ---- sliders, keypads and boxes to write in

TEST_F(ToolkitTest, slidersChooseCounts) {
  Node& place = openPopup().find("slider");
  Node& track = place.find("track");
  Node& plus = place.find("plusBtn");
  Node& minus = place.find("minusBtn");
  UIMoveBtn& slider = UIMoveBtn::on(place);
  std::vector<int> counts;
  slider.onChange = handler([&](int count) { counts.push_back(count); });
  auto dragFromMiddleTo = [&](float partOfTrack) {
    const Rect box = track.worldBox();
    Touch::began(0, middleOf(track));
    Touch::ended(0, {box.x + box.width * partOfTrack, box.y + box.height / 2});
  };
  auto hold = [&](Node& button, double seconds) {
    Touch::began(0, middleOf(button));
    passTime(seconds);
    Touch::ended(0, middleOf(button));
  };

  slider.setEnterCount(5, UIMoveBtn::Start::Least);
  passTime(0.4);  // the player has seen it
  dragFromMiddleTo(0.6f);
  dragFromMiddleTo(3);
  dragFromMiddleTo(-1);
  hold(plus, 0.34);
  hold(minus, 0.25);  // a slow finger's tap
  slider.setEnterCount(0);
  tap(plus);

  EXPECT_THAT(counts, ElementsAre(1, 3, 5, 3, 1, 2, 5, 4, 0));
}

TEST_F(ToolkitTest, aThumbThatRestsOnASliderTakesNoStepBack) {
  Node& place = openPopup().find("slider");
  Node& plus = place.find("plusBtn");
  UIMoveBtn& slider = UIMoveBtn::on(place);
  slider.setEnterCount(21, UIMoveBtn::Start::Least);
  passTime(0.4);  // the player has seen it

  const Vec2 thumb = middleOf(place.find("track"));
  Touch::began(1, thumb);
  EXPECT_EQ(slider.count(), 11);
  tap(plus);
  EXPECT_EQ(slider.count(), 12);
  Touch::moved(1, thumb + Vec2{1, 0});
  EXPECT_EQ(slider.count(), 12);

  Touch::moved(1, middleOf(plus));
  EXPECT_EQ(slider.count(), 21) << "the thumb drags the knob on";
  tap(place.find("minusBtn"));
  Touch::ended(1, middleOf(plus));
  EXPECT_EQ(slider.count(), 20);
}

TEST_F(ToolkitTest, whatIsChosenOnASliderOutlivesAShortage) {
  UIMoveBtn& slider = UIMoveBtn::on(openPopup().find("slider"));
  slider.setEnterCount(100);
  auto countsDuringShortage = [&](void (UIMoveBtn::*changeMost)(int most)) {
    std::vector<int> counts;
    for (int most : {100, 0, 40, 120}) {
      (slider.*changeMost)(most);
      counts.push_back(slider.count());
    }
    return counts;
  };

  EXPECT_THAT(countsDuringShortage(&UIMoveBtn::followMost), ElementsAre(100, 0, 40, 120))
      << "all were chosen from the start";
  slider.setCount(48);
  EXPECT_THAT(countsDuringShortage(&UIMoveBtn::followMost), ElementsAre(48, 0, 40, 48));
  slider.setCount(120);
  EXPECT_THAT(countsDuringShortage(&UIMoveBtn::setMost), ElementsAre(100, 0, 40, 120));
}

TEST_F(ToolkitTest, keypadsKeepToTheirLimit) {
  std::string told;  // "-" for a number that was cleared
  auto tell =
      handler([&](const std::optional<int>& number) { told += (number ? std::to_string(*number) : "-") + " "; });

  UINumKeyBoard::show(99, tell);
  passTime(0.5);
  std::string shown;
  for (char key : std::string("0799CE")) {  // C clears the number, E closes the keypad
    passTime(0.12);
    tap(popLayer().find(std::string("UINumKeyBoard/UINumKeyBoard/keys/numBtn") + key));
    if (key != 'E') shown += popLayer().find<Text>("UINumKeyBoard/UINumKeyBoard/number/txt").text() + " ";
  }
  EXPECT_EQ(shown, "0 7 79 79  ");
  EXPECT_EQ(told, "0 7 79 79 - 79 ");
  EXPECT_FALSE(UITip::isOpen("UINumKeyBoard"));

  told.clear();
  UINumKeyBoard::show(99, tell);
  for (const char* key : {"4", "", "Keypad 2", "F1", "Return"}) Keyboard::pressed(key);
  EXPECT_EQ(told, "4 42 ");
  EXPECT_FALSE(UITip::isOpen("UINumKeyBoard"));
}

TEST_F(ToolkitTest, keypadsHearTheSameDigitAgainAtOnce) {
  std::optional<int> typed;
  UINumKeyBoard::show(999, handler([&](const std::optional<int>& number) { typed = number; }));
  passTime(0.5);

  Node& one = popLayer().find("UINumKeyBoard/UINumKeyBoard/keys/numBtn1");
  for (int digit = 0; digit < 3; ++digit) {
    tap(one);
    passTime(0.02);
  }

  EXPECT_EQ(typed, 111);
}

TEST_F(ToolkitTest, whatOthersWillReadIsFiltered) {
  EditBox& box = module_->getRoot().add<EditBox>();
  std::string confirmed;
  ComponentUtils::editBoxFilterWorld(box, handler([&] { confirmed = box.text(); }));

  box.open();
  Keyboard::type("~城主");
  Keyboard::confirm();

  EXPECT_EQ(confirmed, "**城主");
}

// ---- icons

TEST_F(ToolkitTest, anIconShowsHowManyThereAre) {
  using Kind = GamePowerConfig;
  constexpr int unknownItem = -77, unknownKind = 12345;
  const struct {
    RewardItem item;
    IconOptions options;
    std::string badge;
  } cases[] = {
      {{Kind::Item, kSmallSilver, 1}, {}, ""},
      {{Kind::Item, kSmallSilver, 12}, {}, "12"},
      {{Kind::Item, kSmallSilver, 1500}, {}, "1.5K"},
      {{Kind::Item, kSmallSilver, 1500}, {.fullNum = true}, "1500"},
      {{Kind::Item, kSmallSilver, 0}, {.fullNum = true}, "0"},
      {{Kind::Item, kSmallSilver, 1}, {.fullNum = true}, ""},
      {{Kind::Item, kSmallSilver, 5}, {.showNum = false}, ""},
      {{Kind::Item, kSmallSilver, 5}, {.num = {{"7", ColorUtils::wordRedColor}, {"/9"}}}, "7/9"},
      {{Kind::Item, unknownItem, 3}, {}, "3"},
      {{unknownKind, unknownItem, 3}, {}, "3"},
  };
  UIIcon& icon = UIIcon::on(openPopup().find("icon"));
  auto shownBadge = [&] {
    std::string text;
    Node& badge = icon.root().find("numBg");
    Node* pieces = badge.isVisible() ? badge.lookUp("txt/pieces") : nullptr;
    if (!pieces) return text;
    for (const auto& piece : pieces->children())
      if (piece->isVisible()) text += static_cast<Text&>(*piece).text();
    return text;
  };

  for (const auto& [item, options, badge] : cases) {
    icon.updateData(item, options);
    EXPECT_EQ(shownBadge(), badge);
  }
}

TEST_F(ToolkitTest, aTapOnAnIconTellsWhatItIsAndWhereToGetMore) {
  using Kind = GamePowerConfig;
  Node& place = openPopup().find("icon");
  auto opensTip = [&](const RewardItem& item) {
    UIIcon::on(place).updateData(item);
    passTime(0.4);
    tap(place);
    return UIIconTip::isOpen("UIIconTip");
  };
  EXPECT_FALSE(opensTip({Kind::Other, 1, 1}));
  ASSERT_TRUE(opensTip({Kind::Item, kEggHammer, 1}));
  EXPECT_EQ(popLayer().find<Text>("UIIconTip/UIIconTip/nameTxt").text(), "彩蛋锤");

  passTime(0.5);
  tap(popLayer().find("UIIconTip/UIIconTip/buttons/jumpBtn"));
  EXPECT_EQ(message_, "活动尚未开启");
  EXPECT_FALSE(UIIconTip::isOpen("UIIconTip"));
}

// ---- texts

TEST_F(ToolkitTest, emptyLinesThatKeepOthersApartStay) {
  Text text("", 20);
  auto heightOf = [&](const RichLabelLines& lines) {
    RichLabel::on(text).setString(lines);
    return text.height();
  };
  const float one = heightOf({{{"甲"}}});
  const float two = heightOf({{{"甲"}}, {{"乙"}}});
  EXPECT_FLOAT_EQ(heightOf({{{"甲\n\n乙"}}}), two + one);
  EXPECT_FLOAT_EQ(heightOf({{{"甲"}}, {}, {{"乙"}}}), two + one);
  EXPECT_FLOAT_EQ(heightOf({{{"甲\n"}}, {{""}}}), one);
}

TEST_F(ToolkitTest, richTextsHoldPicturesAndLines) {
  Text& place = openPopup().find("txt");  // 300 wide
  RichLabel& label = RichLabel::on(place);
  const RichText face = RichText::picture("images/faceIcon/1.png", 0.5f);
  constexpr float faceSide = 28;
  label.setString({{{"好"}}});
  const float wordWidth = label.realWidth();
  const float lineHeight = place.height();

  const struct {
    RichLabelLines lines;
    float width, height;
  } cases[] = {
      {{{{"好"}, face, {"好"}}}, 2 * wordWidth + faceSide, std::max(lineHeight, faceSide)},
      {{RichLine(12, face)}, 10 * faceSide, 2 * faceSide},
      {{{RichText::picture("images/no/such.png"), {"好"}}}, wordWidth, lineHeight},
      {{{{"好\n\n好\n"}}}, wordWidth, 3 * lineHeight},
  };
  for (const auto& [lines, width, height] : cases) {
    label.setString(lines);
    EXPECT_NEAR(label.realWidth(), width, 0.1f);
    EXPECT_NEAR(place.height(), height, 0.1f);
  }
}

// A server's notice may ask for any size.
TEST_F(ToolkitTest, nothingInARichTextIsLargerThanAScreen) {
  Text& place = openPopup().find("txt");
  for (float scale : {1e38f, -1e38f, std::numeric_limits<float>::quiet_NaN()}) {
    RichLabel::on(place).setString({{RichText::picture("images/faceIcon/1.png", scale), {"好", INT_MAX}}});
    passTime(0.1);
    EXPECT_LT(place.height(), 800);
  }
}

// Whatever is written, it stays within its box, and the box on the screen.
TEST_F(ToolkitTest, textsOfAnyLengthStayInTheirBoxes) {
  const std::string words[] = {
      "一二三四五六七八九十", "Donaudampfschifffahrtsgesellschaft", " ", "\n", "عربي", "\xff\xfe", "🏯", "#ff", "，。"};
  uint32_t random = 1;
  auto anyBelow = [&](uint32_t limit) {
    random = random * 1664525 + 1013904223;
    return random / 256 % limit;
  };
  auto anyPiece = [&] {
    RichText piece;
    for (uint32_t count = anyBelow(12); count > 0; --count) piece.text += words[anyBelow(std::size(words))];
    piece.size = int(anyBelow(40));
    piece.color = words[anyBelow(std::size(words))];
    return piece;
  };

  Text& place = openPopup().find("txt");
  for (int round = 0; round < 60; ++round) {
    RichLabelLines lines(anyBelow(4) + 1);
    std::string text;
    for (RichLine& line : lines) {
      for (uint32_t count = anyBelow(5); count > 0; --count) {
        line.push_back(anyPiece());
        text += line.back().text;
      }
    }

    RichLabel::on(place).setString(lines);
    EXPECT_THAT(textsOutside(place), IsEmpty());

    UITip::show(lines, text);
    const int box = showMessageBox({.content = text, .okText = text, .title = text, .tip = text, .num = text});
    for (auto layer : {ModuleLayer::TOP_LAYER, ModuleLayer::UI_POP_LAYER})
      EXPECT_THAT(textsOutside(getGameLayer().getLayer(layer)), IsEmpty());
    EXPECT_LE(popLayer().find("UITip/UITip")->height(), Screen::canvas.height);
    EXPECT_LE(getMessageBox(box)->getPanelRoot().height(), Screen::canvas.height);
    closeMessageBox(box);
  }
}

TEST(ColorUtilsTest, allColoursAreReadableOnPaperAndOnDark) {
  constexpr Color usualOnPaper = color(0x6d573c), usualOnDark = color(0xf4e3b8);
  Text onPaper, onDark;
  onPaper.setOwnColor(usualOnPaper);
  onDark.setOwnColor(usualOnDark);
  auto lightness = [](const Text& text) { return text.color().r * 30 + text.color().g * 59 + text.color().b * 11; };

  for (int quality = 1; quality <= 7; ++quality) {
    for (Color ofQuality : {ColorUtils::getColorByQuality(quality), ColorUtils::getRichColorByQuality(quality)}) {
      onPaper.setColor(ofQuality);
      onDark.setColor(ofQuality);
      EXPECT_LT(lightness(onPaper), 12000) << quality;
      EXPECT_GT(lightness(onDark), 13500) << quality;
    }
  }

  onPaper.setColor(onPaper.ownColor());
  EXPECT_EQ(onPaper.color(), usualOnPaper);
}

}  // namespace
