// Layout files: what a line makes, and what is said of a mistake.
#include "platform/scene/layout.h"

#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/list_view.h"
#include "platform/scene/page_view.h"
#include "platform/scene/panel.h"
#include "platform/scene/screen.h"
#include "support/scene_test.h"

namespace {

class LayoutTest : public SceneTest {
 protected:
  void SetUp() override {
    SceneTest::SetUp();
    Screen::setWindowAndShape({640, 960});
    writeLayout("styles",
                "frame: Panel size=600x700\n"
                "  Text title at=center,top-20 text=frame\n"
                "  Panel close size=50x50 at=right-30,top-30 touch reach=20x20\n"
                "wideFrame: frame size=620x700\n");
  }
  void writeLayout(const std::string& name, const std::string& text) {
    writeFile("ui/" + name + ".layout", text);
    Layout::forget();
  }
};

TEST_F(LayoutTest, aStyleFitsTheSizeThatItIsUsedWith) {
  writeLayout("A", "full\n  wideFrame popup size=400x300 at=center,center title.text=背包\n");

  auto root = Layout::load("A");

  Panel& popup = root->find("popup");
  EXPECT_EQ(popup.position(), (Vec2{320, 480}));
  EXPECT_EQ(popup.child("close")->position(), (Vec2{370, 270}));
  Text& title = popup.find("title");
  EXPECT_EQ(title.position(), (Vec2{200, 280}));
  EXPECT_EQ(title.text(), "背包");
}

TEST_F(LayoutTest, listsAndPagesTakeWhatLiesInThem) {
  writeLayout(
      "A",
      "full\n  ListView list size=600x500\n    frame row size=600x100\n    frame row size=600x100 title.text=二\n"
      "  PageView pages size=600x100\n    Panel a size=600x100\n      frame f\n        frame g\n    Panel b\n");
  auto root = Layout::load("A");

  ListView& list = root->find("list");
  EXPECT_EQ(list.count(), 1) << "the first row is the model";
  Text& title = list.item(0)->find("title");
  EXPECT_EQ(title.text(), "二");

  PageView& pages = root->find("pages");
  EXPECT_EQ(pages.count(), 2);
  Panel& deepInside = root->find("pages/a/f/g/close");
  EXPECT_TRUE(deepInside.isTouchEnabled());
}

TEST_F(LayoutTest, texturesIncludeThoseOfStyles) {
  writeLayout("styles", "green: Button picture=images/ui/green\n");
  writeLayout("A", "full\n  Panel p\n    green a pressed=images/itemIcon/101\n");
  EXPECT_EQ(Layout::textures("A").size(), 2u);
}

TEST_F(LayoutTest, timelinesMoveWidgetsAndTellOfTheirEnd) {
  writeLayout("A",
              "full\n  Panel a at=0,0\n    Panel b\n"
              "timeline open\n  a 0 opacity=0\n  a 1 opacity=200 at=100,0\n  a/b 2 hidden\n"
              "timeline swing loop\n  a 0 rotation=0\n  a 1 rotation=10\n"
              "timeline broken\n  c 0 opacity=0\n  a 1 text=x\n  a 0.5 scale=2\n  a 0.4 scale=1\n");
  auto root = Layout::load("A");
  root->beginScene();
  Panel& a = root->find("a");
  Panel& b = a.find("b");
  auto playFrames = [](int frames, float seconds) {
    for (int i = 0; i < frames; ++i) Actions::frame(seconds);
  };

  Owner owner;
  int timesEnded = 0;
  EXPECT_TRUE(Layout::play(*root, "open", handler(&owner, [&] { ++timesEnded; })));
  root->stopActions();  // as a panel does that fades in
  playFrames(4, 0.125f);
  EXPECT_EQ(a.opacity(), 100);
  EXPECT_EQ(a.position(), (Vec2{50, 0}));
  playFrames(11, 0.125f);
  EXPECT_TRUE(b.isVisible());
  EXPECT_EQ(timesEnded, 0);
  playFrames(1, 0.2f);
  EXPECT_FALSE(b.isVisible());
  EXPECT_EQ(timesEnded, 1);

  EXPECT_TRUE(Layout::play(*root, "swing"));
  playFrames(18, 0.25f);
  EXPECT_FLOAT_EQ(a.rotation(), 5);
  Layout::stop(*root, "swing");
  EXPECT_FALSE(a.hasActions());

  EXPECT_FALSE(Layout::play(*root, "none"));
  Layout::play(*root, "broken");
  EXPECT_EQ(takeFaults(),
            (std::vector<std::string>{"ui/A.layout:12: no widget c", "ui/A.layout:13: text: does not change over time",
                                      "ui/A.layout:15: goes back in time"}));
  root->endScene();
}

TEST_F(LayoutTest, aPlainHeightKeepsItsPartOfATallScreen) {
  Screen::setWindowAndShape({1080, 2400});
  writeLayout("A", "full\n  Panel a at=320,240\n  Panel b size=600xtop-240 at=center,top-100\n");
  auto root = Layout::load("A");

  Node& a = root->find("a");
  EXPECT_NEAR(a.worldPosition().y, Screen::size().height / 4, 0.01);

  Node& b = root->find("b");
  EXPECT_FLOAT_EQ(b.height(), root->height() - 240);
  EXPECT_FLOAT_EQ(b.y(), root->height() - 100);
}

TEST_F(LayoutTest, aTallScreenMayArrangeOtherwise) {
  writeLayout("A", "full\n  Panel a at=114,75%|right-164,center size=196x300|50%x350\n");
  constexpr struct {
    Size window, size;
    float x;
  } cases[] = {{{640, 960}, {196, 300}, 114}, {{640, 1136}, {196, 300}, 114}, {{1080, 2400}, {320, 350}, 476}};
  for (const auto& [window, size, x] : cases) {
    Screen::setWindowAndShape(window);
    auto root = Layout::load("A");
    Node& a = root->find("a");
    EXPECT_EQ(a.size(), size) << window.height;
    EXPECT_FLOAT_EQ(a.x(), x) << window.height;
  }
}

// A style's own scale counts, and a screen that is only a little taller lets it grow a little.
TEST_F(LayoutTest, theMainThingGrowsWithTheScreen) {
  writeLayout("A", "full\n  hero a\n");
  writeLayout("styles", "hero: Panel scale=0.5 grow=1.3\n");
  constexpr struct {
    Size window;
    float scale;
  } cases[] = {{{768, 1024}, 0.5f}, {{640, 960}, 0.5f}, {{640, 1056}, 0.55f}, {{1080, 2400}, 0.65f}};
  for (const auto& [window, scale] : cases) {
    Screen::setWindowAndShape(window);
    EXPECT_NEAR(Layout::load("A")->find("a")->scaleX(), scale, 0.001) << window.height;
  }
}

TEST_F(LayoutTest, mistakesNameFileAndLine) {
  const struct {
    const char *text, *fault;
  } cases[] = {
      {"full\n  Buton a", "ui/A.layout:2: unknown kind Buton"},
      {"full\n\n  Panel a colour=#fff", "ui/A.layout:3: unknown property colour"},
      {"full\n  Panel a color=reddish", "ui/A.layout:2: color: not a colour: reddish"},
      {"full\n  Panel a size=12", "ui/A.layout:2: size: not a size: 12"},
      {"full\n  Panel a at=5", "ui/A.layout:2: at: two values are needed"},
      {"full\n  Panel a at=1,2,3", "ui/A.layout:2: at: not a number: 2,3"},
      {"full\n  Panel a at=1e99,0", "ui/A.layout:2: at: not a number: 1e99"},
      {"full\n  Panel a text=x", "ui/A.layout:2: text means nothing to a Panel"},
      {"full\n  Panel a b.text=x", "ui/A.layout:2: no widget b"},
      {"full\n  Sprite a picture=images/none/there", "ui/A.layout:2: picture: no picture named images/none/there"},
      {"full\n  Text a font=fancy", "ui/A.layout:2: font: \"fancy\" is none of plain, brush"},
      {"full\n\tPanel a", "ui/A.layout:2: a tab instead of spaces"},
      {"full\n  Text a text=\"open", "ui/A.layout:2: a quote that does not end"},
      {"full\nPanel a", "ui/A.layout:2: a second root"},
      {"full\na: Panel\na: Text", "ui/A.layout:3: a second style a"},
      {"full\nframe: Panel", "ui/A.layout:2: a second style frame"},
      {"full\n  Panel a size=5x5 b size=6x6", "ui/A.layout:2: unknown property b"},
      {"full a size=100%x100%", "ui/A.layout:1: unknown property a"},
      {"", "no layout ui/A.layout"},
  };
  for (const auto& [text, fault] : cases) {
    writeLayout("A", text);
    auto root = Layout::load("A");
    EXPECT_EQ(takeFaults(), std::vector<std::string>{fault}) << text;
    EXPECT_EQ(root->size(), Screen::size()) << text;
  }
}

TEST_F(LayoutTest, stylesThatGoRoundInCirclesEnd) {
  writeLayout("styles", "a: b\nb: a\n  a inner\n  a other\n");
  writeLayout("A", "full\n  a one\n");
  Layout::load("A");
  const std::vector<std::string> faults = takeFaults();
  ASSERT_FALSE(faults.empty());
  EXPECT_EQ(faults[0], "ui/A.layout:2: a style inside itself: a");

  writeLayout("styles", "a: Panel\n  Panel\n    a inner\n    a other\n");
  Layout::load("A");
  EXPECT_EQ(takeFaults().size(), 2u);
}

}  // namespace
