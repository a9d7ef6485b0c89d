// Effects, particles and frame clips, with time that the test steps.
#include "platform/scene/effect.h"

#include <gmock/gmock.h>

#include "platform/scene/draw_list.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/panel.h"
#include "platform/scene/particles.h"
#include "support/scene_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct Listener : Owner {
  std::vector<std::string> heard;
  void listenTo(Effect& effect, std::initializer_list<const char*> marks) {
    for (std::string mark : marks) effect.onMark(mark, handler(this, [this, mark] { heard.push_back(mark); }));
  }
};

class EffectTest : public SceneTest {
 protected:
  Effect& play(std::string_view text) {
    writeFile("effect/test.effect", text);
    return scene_->add<Effect>("test");
  }
  Listener owner_;
};

TEST_F(EffectTest, marksCallTheOwnerAtEveryPass) {
  Effect& effect = play("timeline loop\n  mark 0.2 call=pause\n  mark 1 call=complete\n  mark 0 call=begin\n");
  owner_.listenTo(effect, {"begin", "pause", "complete"});
  passTime(1.1f);
  EXPECT_THAT(owner_.heard, ElementsAre("begin", "pause", "complete", "begin"));
  owner_.heard.clear();
  Listener later;
  later.listenTo(effect, {"complete"});  // replaces the first listener
  Scheduler::setTimeScale(2);
  passTime(1);
  EXPECT_THAT(owner_.heard, ElementsAre("pause", "begin", "pause", "begin"));
  EXPECT_EQ(later.heard.size(), 2u);
}

TEST_F(EffectTest, aMarkMayEndTheEffect) {
  Effect& effect = play("timeline loop\n  mark 0.1 call=complete\n  mark 0.1 call=after\n  mark 0.2 call=after\n");
  owner_.listenTo(effect, {"after"});
  int ended = 0;
  effect.onMark("complete", handler(&owner_, [&] {
                  ++ended;
                  effect.removeFromParent();
                }));
  passTime(1);
  EXPECT_EQ(ended, 1);
  EXPECT_TRUE(owner_.heard.empty());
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
  auto held = effect.detach();
  passTime(1);
  EXPECT_NEAR(ball.x(), 75, 0.1);
  scene_->addChild(held);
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
  auto& dim = scene_->add<Node>();
  dim.setOpacity(128);
  writeFile("effect/test.effect", "Effect e effect=inner\n");
  auto& effect = dim.add<Effect>("test");
  auto shown = [&] {
    DrawList list;
    list.collect(*scene_);
    return int(list.vertices().at(0).color >> 24);
  };
  EXPECT_NEAR(shown(), 128, 1);
  effect.setOpacity(128);
  EXPECT_NEAR(shown(), 64, 1);
}

TEST_F(EffectTest, withoutAFileTheMarksThatScreensWaitForComeAllTheSame) {
  writeFile("effect/marks.txt", "# name marks\nunknown  pause pause02  # what for\n");
  auto& effect = scene_->add<Effect>("unknown");
  owner_.listenTo(effect, {"pause", "pause02", "complete"});
  passTime(5);
  EXPECT_THAT(owner_.heard, ElementsAre("pause", "pause02", "complete"));
}

TEST_F(EffectTest, marksThatItsFileLacksComeAtItsEnd) {
  writeFile("effect/marks.txt", "test pause pause\n");
  for (const char* text :
       {"Panel a\ntimeline\n  a 1 scale=2\n", "timeline\n  mark 0.5 call=pause\n  mark 1 call=complete\n",
        "Panel a\ntimeline loop\n  a 1 scale=2\n", "Panel a\n"}) {
    owner_.heard.clear();
    owner_.listenTo(play(text), {"pause", "complete"});
    EXPECT_FALSE(takeFaults().empty());
    passTime(3);
    EXPECT_THAT(owner_.heard, ElementsAre("pause", "pause", "complete")) << text;
    resetServices();
    Files::searchFirst(folder_ / "");
    scene_->removeChildren();
  }
}

TEST_F(EffectTest, marksOfAnEffectInsideAreHeardWhenItSaysSo) {
  writeFile("effect/inner.effect", "timeline\n  mark 0.1 call=complete\n");
  Effect& effect = play("Node group\n  Effect loud effect=inner calls\nEffect quiet effect=inner\n");
  owner_.listenTo(effect, {"complete"});
  passTime(1);
  EXPECT_EQ(owner_.heard.size(), 1u);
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
  auto& twin = scene_->addChild(row->clone());
  passTime(0.5f);
  Node& a = twin.find("glow/a");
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
  for (auto& c : cases) {
    play(c.text);
    passTime(1);
    EXPECT_THAT(takeFaults(), ElementsAre(c.fault)) << c.text;
    resetServices();
    Files::searchFirst(folder_ / "");
    scene_->removeChildren();
  }
  std::string endless(3 << 20, 'x');
  play(endless);
  EXPECT_THAT(takeFaults(), ElementsAre("effect/test.effect:1: too long"));
}

TEST_F(EffectTest, effectsThatHoldEverMoreEffectsStayWithinBounds) {
  for (char name = 'a'; name < 'h'; ++name) {
    std::string many;
    for (int i = 0; i < 20; ++i) many += std::string("Effect e effect=") + char(name + 1) + "\n";
    writeFile(std::string("effect/") + name + ".effect", many);
  }
  scene_->add<Effect>("a");
  int count = 0;
  auto visit = [&](auto& self, Node& n) -> void {
    ++count;
    for (auto& child : n.children()) self(self, *child);
  };
  visit(visit, *scene_);
  EXPECT_LT(count, 2000);
  EXPECT_THAT(takeFaults(), ElementsAre("too many effects inside a"));
}

// ---- particles

class ParticlesTest : public SceneTest {
 protected:
  static ParticleStyle sparks() {
    ParticleStyle style;
    style.picture = "images/ui/dot.png";
    style.life = {1};
    return style;
  }
};

TEST_F(ParticlesTest, flyForTheirTimeAndStandStillWhilePaused) {
  ParticleStyle style = sparks();
  style.burst = 5;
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
  for (bool free : {false, true}) {
    ParticleStyle style = sparks();
    style.burst = 1;
    style.life = {100};
    auto& particles = scene_->add<Particles>(style);
    particles.setFree(free);
    passTime(0.1f);
    particles.setPosition(100, 50);
    particles.setScale(0.5f);
    passTime(0.05f);
    DrawList list;
    list.collect(particles);
    float middle = (list.vertices().at(0).x + list.vertices().at(3).x) / 2;
    EXPECT_NEAR(middle, free ? 0 : 100, 0.01);
    particles.removeFromParent();
  }
}

TEST_F(ParticlesTest, areTurnedClockwiseAndPointTheWayTheyFly) {
  const struct {
    bool along;
    float turn;
    Vec2 up;
  } cases[] = {{false, 0, {0, 1}}, {false, 90, {1, 0}}, {true, 0, {1, 0}}, {true, 90, {0, -1}}};
  for (auto& c : cases) {
    ParticleStyle style = sparks();
    style.burst = 1;
    style.speed = {10};
    style.along = c.along;
    style.turn = {c.turn};
    auto& particles = scene_->add<Particles>(style);
    passTime(0.1f);
    DrawList list;
    list.collect(particles);
    const Vertex& low = list.vertices().at(0);
    const Vertex& high = list.vertices().at(2);
    Vec2 up = Vec2{high.x, high.y} - Vec2{low.x, low.y};
    EXPECT_GT(up.length(), 1);
    EXPECT_NEAR(up.x, c.up.x * up.length(), 0.01) << c.along << c.turn;
    EXPECT_NEAR(up.y, c.up.y * up.length(), 0.01) << c.along << c.turn;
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

TEST_F(FrameClipTest, showsEachFrameForItsTimeAndKeepsTheLast) {
  std::vector<Frame> frames(12);
  for (size_t i = 0; i < frames.size(); ++i) frames[i] = {Texture::white(), {0, 0, 4, 4}, {float(i + 1), 1}, 0, {}};
  auto& sprite = scene_->add<Sprite>();
  Owner owner;
  int ended = 0;
  sprite.run(act::sequence(act::frames(frames), act::call(handler(&owner, [&] { ++ended; }))));
  EXPECT_EQ(sprite.width(), 1);
  passTime(0.1f, 0.01f);
  EXPECT_EQ(sprite.width(), 3);
  passTime(0.37f, 0.01f);
  EXPECT_EQ(sprite.width(), 12);
  EXPECT_EQ(ended, 0);
  passTime(0.02f, 0.01f);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(sprite.width(), 12);
  sprite.run(act::forever(act::frames({})));  // a sheet without frames does no harm
  passTime(0.1f);
}

}  // namespace
