#include "platform/scene/skeleton.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "support/plain_image.h"
#include "support/scene_test.h"
#include "support/step_clock.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class SkeletonTest : public SceneTest {
 protected:
  // Writes a model of one bone. In "walk" it moves 100 to the right in a second, with the event "hit" halfway; "stand"
  // does nothing.
  void writeModel(const std::string& bones = R"({"name": "a"})",
                  const std::string& track = R"("a": {"at": [[0, 0, 0], [1, 100, 0, "linear"]]})") {
    writeImage("model/7/skeleton.png", plainImage(8, 8, ~0u));
    writeFile("model/7/skeleton.atlas", "# name x y w h\nbox 0 0 8 8\n");
    writeFile("model/7/skeleton.json", R"({"bones": [)" + bones + R"(], "parts": [{"picture": "box", "on": "a"}],
        "animations": {"walk": {"seconds": 1, "events": [[0.5, "hit"]], )" +
                                           track + "}, \"stand\": {}}}");
  }
  void note(const SkeletonEvent& event) {
    heard_.push_back(std::string(event.animation) + " " + std::string(event.name));
  }
  Skeleton& addFigure() {
    auto& figure = scene_->add<Skeleton>("model/7");
    figure.onEvent(handler(&owner_, [this](const SkeletonEvent& event) { note(event); }));
    return figure;
  }

  Owner owner_;
  std::vector<std::string> heard_;  // "walk hit"
};

TEST_F(SkeletonTest, tellsOfEveryPass) {
  writeModel();
  Skeleton& figure = addFigure();
  figure.play("walk", true);
  passTime(2.6f);
  EXPECT_THAT(heard_, ElementsAre("walk start", "walk hit", "walk complete", "walk hit", "walk complete", "walk hit"));

  heard_.clear();
  figure.play("walk");
  Scheduler::setTimeScale(2);
  passTime(2);
  EXPECT_THAT(heard_, ElementsAre("walk end", "walk start", "walk hit", "walk complete"));
}

TEST_F(SkeletonTest, anotherAnimationMayStartWhenOneIsOver) {
  writeModel();
  Skeleton& figure = scene_->add<Skeleton>("model/7");
  figure.onEvent(handler(&owner_, [&](const SkeletonEvent& event) {
    note(event);
    if (event.name == "complete" && event.animation == "walk") figure.play("stand", true);
  }));

  figure.play("walk", true);
  passTime(1.2f);
  EXPECT_THAT(heard_, ElementsAre("walk start", "walk hit", "walk complete", "walk end", "stand start"));
}

TEST_F(SkeletonTest, anAnimationThatItLacksStillEnds) {
  writeModel();
  addFigure().play("dance");
  passTime(1.1f);
  EXPECT_THAT(heard_, ElementsAre("dance start", "dance complete"));
}

TEST_F(SkeletonTest, aModelWithoutFilesHasAllThatScreensPlay) {
  for (const char* model : {"model/101", "model/208", "model/303", "model/402", "model/1001", "model/77777"}) {
    auto data = SkeletonData::load(model);
    EXPECT_FALSE(data->parts.empty());
    for (const char* name : {"run", "wait", "attack", "hurt", "die", "win", "animation"})
      EXPECT_TRUE(data->animation(name)) << model << ' ' << name;
    ASSERT_TRUE(data->animation("attack"));
    EXPECT_EQ(data->animation("attack")->events.at(0).name, "hit");
  }
  EXPECT_TRUE(SkeletonData::load("effect/skeleton/gong01_hit")->animation("animation"));
}

// The numbers of one kind of model begin at a full hundred.
TEST_F(SkeletonTest, modelsBeyondTheFifthOfTheirKindLookLikeIt) {
  writeModel();
  std::filesystem::rename(folder_ / "model/7", folder_ / "model/1305");
  EXPECT_TRUE(SkeletonData::load("model/1306")->animation("walk"));
  EXPECT_FALSE(SkeletonData::load("model/1304")->animation("walk"));
}

TEST_F(SkeletonTest, figuresShareWhatWasReadForFiveMinutesMore) {
  constexpr double minute = 60;
  writeModel();
  Clock::stepByHand(1000);
  auto data = SkeletonData::load("model/7");
  auto sameData = SkeletonData::load("model/7");
  EXPECT_EQ(data, sameData);

  const std::weak_ptr<const SkeletonData> kept = data;
  std::weak_ptr<Texture> picture = data->texture;
  data = sameData = nullptr;
  stepClock(5 * minute - 10);
  Scheduler::callDue(minute);
  EXPECT_FALSE(kept.expired());
  stepClock(20);
  Scheduler::callDue(minute);
  EXPECT_TRUE(kept.expired());
  EXPECT_TRUE(picture.expired());

  picture = addFigure().texture();
  scene_->removeChildren();
  Director::undrawnFrame(0.02);
  SkeletonData::dropUnused();
  EXPECT_TRUE(picture.expired());
}

TEST_F(SkeletonTest, damagedFilesAreNamedAndReplaced) {
  const struct {
    const char *bones, *track, *reason;
  } cases[] = {
      {R"({"name": "a")", R"("a": {})", "parse error"},
      {R"({"name": "b"})", R"("a": {})", "unknown: a"},
      {R"({"name": "a", "on": "a"})", R"("a": {})", "unknown: a"},
      {R"({"name": "a", "at": [1]})", R"("a": {})", "out_of_range"},
      {R"({"name": "a", "at": [1e30, 0]})", R"("a": {})", "a number without sense"},
      {R"({"name": "a"})", R"("a": {"rotation": []})", "no keys: a"},
      {R"({"name": "a"})", R"("a": {"rotation": [[0, 1, "soon"]]})", "unknown: soon"},
      {R"({"name": "a"})", R"("a": {"colour": [[0, 1]]})", "does not change: colour"},
  };
  for (const auto& [bones, track, reason] : cases) {
    SkeletonData::forgetAll();
    writeModel(bones, track);
    testing::internal::CaptureStderr();
    auto data = SkeletonData::load("model/7");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), AllOf(HasSubstr("model/7/skeleton.json"), HasSubstr(reason)));
    EXPECT_TRUE(data->animation("attack"));
  }

  SkeletonData::forgetAll();
  writeModel();
  writeFile("model/7/skeleton.atlas", "box 0 0 9000 8\n");
  EXPECT_TRUE(SkeletonData::load("model/7")->animation("attack"));
}

}  // namespace
