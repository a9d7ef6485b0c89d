// Effects, particles and frame clips, with time that the test steps.
#include "platform/scene/effect.h"

#include <gmock/gmock.h>

#include "platform/scene/draw_list.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/panel.h"
#include "platform/scene/particles.h"
#include "support/scene_test.h"

using testing::ElementsAre;

namespace {

struct Listener : Owner {
  void listenTo(Effect& effect, std::initializer_list<const char*> marks) {
    for (std::string mark : marks) effect.onMark(mark, handler(this, [this, mark] { heard.push_back(mark); }));
  }

  std::vector<std::string> heard;  // marks
};

class EffectTest : public SceneTest {
 protected:
  // Writes an effect file and adds the effect to the scene, where it plays by itself.
  Effect& play(std::string_view text) {
    writeFile("effect/test.effect", text);
    return scene_->add<Effect>("test");
  }
  // The next effect is read anew.
  void forgetEffects() {
    resetServices();
    Files::searchFirst(folder_ / "");
    scene_->removeChildren();
  }

  Listener listener_;
};

TEST_F(EffectTest, marksCallTheirListenerAtEveryPass) {
  Effect& effect = play("timeline loop\n  mark 0.2 call=pause\n  mark 1 call=complete\n  mark 0 call=begin\n");
  listener_.listenTo(effect, {"begin", "pause", "complete"});
  passTime(1.1f);
  EXPECT_THAT(listener_.heard, ElementsAre("begin", "pause", "complete", "begin"));

  listener_.heard.clear();
  Listener laterListener;
  laterListener.listenTo(effect, {"complete"});  // replaces the first listener
  Scheduler::setTimeScale(2);
  passTime(1);
  EXPECT_THAT(listener_.heard, ElementsAre("pause", "begin", "pause", "begin"));
  EXPECT_EQ(laterListener.heard.size(), 2u);
}

TEST_F(EffectTest, aMarkMayEndTheEffect) {
  Effect& effect = play("timeline loop\n  mark 0.1 call=complete\n  mark 0.1 call=after\n  mark 0.2 call=after\n");
  listener_.listenTo(effect, {"after"});
  int timesEnded = 0;
  effect.onMark("complete", handler(&listener_, [&] {
                  ++timesEnded;
                  effect.removeFromParent();
                }));

  passTime(1);

  EXPECT_EQ(timesEnded, 1);
  EXPECT_TRUE(listener_.heard.empty());
  EXPECT_TRUE(scene_->children().empty());
}

TEST_F(EffectTest, keepsItsPlaceWhilePausedAndWhileAway) {
  Effect& effect = play("Panel group\n  Panel ball\ntimeline\n  group/ball 0 at=0,0\n  group/ball 2 at=200,0\n");
  Node& ball = effect.find("group/ball");
  passTime(0.5f);
  EXPECT_NEAR(ball.x(), 50, 0.1);

  effect.pauseAll();
  passTime(1);
  EXPECT_NEAR(ball.x(), 50, 0.1);

  effect.resumeAll();
  effect.stopActions();  // the caller's own movements, not the effect
  passTime(0.25f);
  auto detached = effect.detach();
  passTime(1);
  EXPECT_NEAR(ball.x(), 75, 0.1);

  scene_->addChild(detached);
  passTime(0.25f);
  EXPECT_NEAR(ball.x(), 100, 0.1);
}

TEST_F(EffectTest, showsItsFirstMomentBeforeTimePasses) {
  Effect& effect = play("Panel a\ntimeline\n  a 0 opacity=10 scale=2 hidden\n  a 1 opacity=200\n");
  Node& a = effect.find("a");
  EXPECT_EQ(a.opacity(), 10);
  EXPECT_EQ(a.scale(), 2);
  EXPECT_FALSE(a.isVisible());
}

TEST_F(EffectTest, fadesWithWhatHoldsIt) {
  writeFile("effect/inner.effect", "Panel p size=10x10 color=#ffffff\n");
  writeFile("effect/test.effect", "Effect e effect=inner\n");
  auto& holder = scene_->add<Node>();
  holder.setOpacity(128);
  auto& effect = holder.add<Effect>("test");
  auto drawnOpacity = [&] {
    DrawList list;
    list.collect(*scene_);
    return int(list.vertices().at(0).color >> 24);
  };

  EXPECT_NEAR(drawnOpacity(), 128, 1);
  effect.setOpacity(128);
  EXPECT_NEAR(drawnOpacity(), 64, 1);
}

TEST_F(EffectTest, withoutAFileTheMarksThatScreensWaitForComeAllTheSame) {
  writeFile("effect/marks.txt", "# name marks\nunknown  pause pause02  # what for\n");
  auto& effect = scene_->add<Effect>("unknown");
  EXPECT_THAT(takeFaults(), ElementsAre("no file effect/unknown.effect"));
  listener_.listenTo(effect, {"pause", "pause02", "complete"});
  passTime(5);
  EXPECT_THAT(listener_.heard, ElementsAre("pause", "pause02", "complete"));
}

TEST_F(EffectTest, marksThatItsFileLacksComeAtItsEnd) {
  writeFile("effect/marks.txt", "test pause pause\n");
  for (const char* text :
       {"Panel a\ntimeline\n  a 1 scale=2\n", "timeline\n  mark 0.5 call=pause\n  mark 1 call=complete\n",
        "Panel a\ntimeline loop\n  a 1 scale=2\n", "Panel a\n"}) {
    listener_.heard.clear();
    listener_.listenTo(play(text), {"pause", "complete"});
    EXPECT_FALSE(takeFaults().empty());
    passTime(3);
    EXPECT_THAT(listener_.heard, ElementsAre("pause", "pause", "complete")) << text;
    forgetEffects();
  }
}

TEST_F(EffectTest, marksOfAnEffectInsideAreHeardWhenItSaysSo) {
  writeFile("effect/inner.effect", "timeline\n  mark 0.1 call=complete\n");
  Effect& effect = play("Node group\n  Effect loud effect=inner calls\nEffect quiet effect=inner\n");
  listener_.listenTo(effect, {"complete"});
  passTime(1);
  EXPECT_EQ(listener_.heard.size(), 1u);
}

TEST_F(EffectTest, knowsItsTexturesAndThoseOfWhatLiesInside) {
  writeFile("particle/p.plist", "picture images/newGui1/IconRes1\n");
  writeFile("effect/inner.effect", "Sprite s picture=images/titleIcon/taixueyuan\nParticles p particles=p\n");
  writeFile("effect/test.effect", "Sprite s picture=images/ui/dot\nEffect e effect=inner\n");
  EXPECT_THAT(Effect::textures("test"),
              ElementsAre("ui/ui_ui_resouce_big_0.pvr.ccz", "ui/titleIcon_ui_resouce_big_0.pvr.ccz",
                          "ui/newGui1_ui_resouce_big_0.pvr.ccz"));
  EXPECT_TRUE(Effect::textures("unknown").empty());
}

TEST_F(EffectTest, copiesPlayToo) {
  writeFile("effect/test.effect", "Panel a\ntimeline\n  a 0 at=0,0\n  a 1 at=100,0\n");
  auto row = std::make_shared<Panel>();
  row->add<Effect>("test").setName("glow");
  auto& copy = scene_->addChild(row->clone());

  passTime(0.5f);

  Node& a = copy.find("glow/a");
  EXPECT_NEAR(a.x(), 50, 0.1);
}

TEST_F(EffectTest, damagedFilesAreNamedAndShowWhatCanBeShown) {
  const struct {
    const char *text, *fault;
  } cases[] = {
      {"Panel a\ntimeline\n  a 0 opac", "effect/test.effect:3: unknown property opac"},
      {"timeline loop\n  mark 0 call=x", "effect/test.effect:1: too short to go on for ever"},
      {"Panel a\ntimeline loop\n  a 0 scale=1\n  a 0.0000001 scale=2",
       "effect/test.effect:2: too short to go on for ever"},
      {"Panel a\ntimeline\n  a -1 scale=1", "effect/test.effect:3: a time before the start"},
      {"Panel a\ntimeline\n  a 1e99 scale=1", "effect/test.effect:3: not a number: 1e99"},
      {"timeline\n  mark 1 opacity=3", "effect/test.effect:2: a mark only calls"},
      {"Effect e effect=test", "effect/test.effect:1: an effect inside itself"},
      {"Particles p particles=none", "no particle/none.plist"},
      {"\x01\x02\xff\xfe", "effect/test.effect:1: unknown kind \x01\x02\xff\xfe"},
  };
  for (const auto& [text, fault] : cases) {
    play(text);
    passTime(1);
    EXPECT_THAT(takeFaults(), ElementsAre(fault)) << text;
    forgetEffects();
  }

  const std::string endless(3 << 20, 'x');
  play(endless);
  EXPECT_THAT(takeFaults(), ElementsAre("effect/test.effect:1: too long"));
}

TEST_F(EffectTest, effectsThatHoldEverMoreEffectsStayWithinBounds) {
  for (char name = 'a'; name < 'h'; ++name) {
    const char inner = char(name + 1);
    std::string text;
    for (int i = 0; i < 20; ++i) text += std::string("Effect e effect=") + inner + "\n";
    writeFile(std::string("effect/") + name + ".effect", text);
  }
  writeFile("effect/h.effect", "");
  scene_->add<Effect>("a");

  auto countNodes = [](auto& self, const Node& node) -> int {
    int count = 1;
    for (auto& child : node.children()) count += self(self, *child);
    return count;
  };
  EXPECT_LT(countNodes(countNodes, *scene_), 2000);
  EXPECT_THAT(takeFaults(), ElementsAre("too many effects inside a"));
}

// ---- particles

class ParticlesTest : public SceneTest {
 protected:
  static ParticleStyle sparks(int burst) {
    ParticleStyle style;
    style.picture = "images/ui/dot.png";
    style.life = {1};
    style.burst = burst;
    return style;
  }
  // The corners of the first particle, as it is drawn.
  static std::array<Vec2, 4> cornersOfFirst(Particles& particles) {
    DrawList list;
    list.collect(particles);
    std::array<Vec2, 4> corners;
    for (size_t i = 0; i < corners.size(); ++i) corners[i] = {list.vertices().at(i).x, list.vertices().at(i).y};
    return corners;
  }
};

TEST_F(ParticlesTest, flyForTheirTimeAndStandStillWhilePaused) {
  ParticleStyle style = sparks(5);
  style.rate = 10;
  style.duration = 1;
  auto& particles = scene_->add<Particles>(style);
  passTime(0.5f);
  EXPECT_EQ(particles.count(), 10u);

  particles.pause();
  passTime(3);
  EXPECT_EQ(particles.count(), 10u);

  particles.resume();
  passTime(3);
  EXPECT_EQ(particles.count(), 0u);
}

TEST_F(ParticlesTest, freeOnesStayOnTheScreenWhenTheirNodeMoves) {
  for (bool isFree : {false, true}) {
    ParticleStyle style = sparks(1);
    style.life = {100};
    auto& particles = scene_->add<Particles>(style);
    particles.setFree(isFree);
    passTime(0.1f);

    particles.setPosition(100, 50);
    particles.setScale(0.5f);
    passTime(0.05f);

    const auto [lowerLeft, lowerRight, upperLeft, upperRight] = cornersOfFirst(particles);
    EXPECT_NEAR((lowerLeft.x + upperRight.x) / 2, isFree ? 0 : 100, 0.01);
    particles.removeFromParent();
  }
}

TEST_F(ParticlesTest, areTurnedClockwiseAndPointTheWayTheyFly) {
  const struct {
    bool pointsAhead;
    float turn;  // degrees
    Vec2 up;     // where the upper end points
  } cases[] = {{false, 0, {0, 1}}, {false, 90, {1, 0}}, {true, 0, {1, 0}}, {true, 90, {0, -1}}};
  for (const auto& [pointsAhead, turn, up] : cases) {
    ParticleStyle style = sparks(1);
    style.speed = {10};  // to the right
    style.along = pointsAhead;
    style.turn = {turn};
    auto& particles = scene_->add<Particles>(style);
    passTime(0.1f);

    const auto [lowerLeft, lowerRight, upperLeft, upperRight] = cornersOfFirst(particles);
    const Vec2 side = upperLeft - lowerLeft;
    EXPECT_GT(side.length(), 1);
    EXPECT_NEAR(side.x, up.x * side.length(), 0.01) << pointsAhead << turn;
    EXPECT_NEAR(side.y, up.y * side.length(), 0.01) << pointsAhead << turn;
    particles.removeFromParent();
  }
}

TEST_F(ParticlesTest, absurdFilesAreNamedAndStayWithinBounds) {
  writeFile("particle/a.plist",
            "picture images/ui/dot\nrate 99999\nburst 2000000000\nlife 90000\nahead 99999\n"
            "size big\nspeed 1e30\ncolour #fff\nlife 2 3\npicture images/none/there\n");
  auto& particles = scene_->add<Particles>("a");
  passTime(1);
  EXPECT_EQ(particles.count(), Particles::most);
  EXPECT_THAT(takeFaults(), ElementsAre("particle/a.plist:6: not a number: big", "particle/a.plist:7: too much: 1e30",
                                        "particle/a.plist:8: unknown: colour", "particle/a.plist:9: too much: 3",
                                        "particle/a.plist:10: no picture named images/none/there.png"));
}

// ---- frame clips

class FrameClipTest : public SceneTest {};

// The n-th frame is n wide. Each is shown for 0.04 s.
TEST_F(FrameClipTest, showsEachFrameForItsTimeAndKeepsTheLast) {
  std::vector<Frame> frames(12);
  for (size_t i = 0; i < frames.size(); ++i) frames[i] = Frame::whole(Texture::white(), {float(i + 1), 1});
  auto& sprite = scene_->add<Sprite>();
  Owner owner;
  int timesEnded = 0;
  sprite.run(act::sequence(act::frames(frames), act::call(handler(&owner, [&] { ++timesEnded; }))));
  EXPECT_EQ(sprite.width(), 1);

  constexpr float step = 0.01f;
  passTime(0.1f, step);
  EXPECT_EQ(sprite.width(), 3);
  passTime(0.37f, step);
  EXPECT_EQ(sprite.width(), 12);
  EXPECT_EQ(timesEnded, 0);
  passTime(0.02f, step);
  EXPECT_EQ(timesEnded, 1);
  EXPECT_EQ(sprite.width(), 12);

  sprite.run(act::forever(act::frames({})));  // a sheet without frames does no harm
  passTime(0.1f);
}

}  // namespace
