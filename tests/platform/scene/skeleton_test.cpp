#include "platform/scene/skeleton.h"

#include <gmock/gmock.h>

#include "platform/core/clock.h"
#include "platform/scene/image_file.h"
#include "support/pass_time.h"
#include "support/scene_test.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class SkeletonTest : public SceneTest {
 protected:
  // Writes a model of one bone that moves 100 to the right in a second, and tells of it halfway.
  void writeModel(const std::string& bones = R"({"name": "a"})",
                  const std::string& track = R"("a": {"at": [[0, 0, 0], [1, 100, 0, "linear"]]})") {
    std::filesystem::create_directories(folder_ / "model/7");
    Image image(8, 8);
    std::fill_n(image.pixels.get(), 64, ~0u);
    ASSERT_TRUE(writePng(folder_ / "model/7/skeleton.png", image));
    writeFile("model/7/skeleton.atlas", "# name x y w h\nbox 0 0 8 8\n");
    writeFile("model/7/skeleton.json", R"({"bones": [)" + bones + R"(], "parts": [{"picture": "box", "on": "a"}],
        "animations": {"walk": {"seconds": 1, "events": [[0.5, "hit"]], )" +
                                           track + "}, \"stand\": {}}}");
  }
  Skeleton& add(const std::string& folderName) {
    auto& figure = scene_->add<Skeleton>(folderName);
    figure.onEvent(handler(&owner_, [this](const SkeletonEvent& e) {
      heard_.push_back(std::string(e.animation) + " " + std::string(e.name));
    }));
    return figure;
  }
  Owner owner_;
  std::vector<std::string> heard_;
};

TEST_F(SkeletonTest, tellsOfEveryPass) {
  writeModel();
  Skeleton& figure = add("model/7");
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
  figure.onEvent(handler(&owner_, [&](const SkeletonEvent& e) {
    heard_.push_back(std::string(e.animation) + " " + std::string(e.name));
    if (e.name == "complete" && e.animation == "walk") figure.play("stand", true);
  }));
  figure.play("walk", true);
  passTime(1.2f);
  EXPECT_THAT(heard_, ElementsAre("walk start", "walk hit", "walk complete", "walk end", "stand start"));
}

TEST_F(SkeletonTest, whatItLacksStillEnds) {
  writeModel();
  add("model/7").play("dance");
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

TEST_F(SkeletonTest, laterModelsLookLikeTheFifth) {
  writeModel();
  std::filesystem::rename(folder_ / "model/7", folder_ / "model/1305");
  EXPECT_TRUE(SkeletonData::load("model/1306")->animation("walk"));
  EXPECT_FALSE(SkeletonData::load("model/1304")->animation("walk"));
}

TEST_F(SkeletonTest, figuresShareWhatWasReadForFiveMinutesMore) {
  writeModel();
  Clock::stepByHand(1000);
  auto one = SkeletonData::load("model/7");
  auto two = SkeletonData::load("model/7");
  EXPECT_EQ(one, two);
  std::weak_ptr<const SkeletonData> left = one;
  std::weak_ptr<Texture> picture = one->texture;
  one = two = nullptr;
  passTime(290);
  Scheduler::callDue(60);
  EXPECT_FALSE(left.expired());
  passTime(20);
  Scheduler::callDue(60);
  EXPECT_TRUE(left.expired());
  EXPECT_TRUE(picture.expired());
  picture = add("model/7").texture();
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
  for (auto& c : cases) {
    SkeletonData::forgetAll();
    writeModel(c.bones, c.track);
    testing::internal::CaptureStderr();
    auto data = SkeletonData::load("model/7");
    EXPECT_THAT(testing::internal::GetCapturedStderr(), AllOf(HasSubstr("model/7/skeleton.json"), HasSubstr(c.reason)));
    EXPECT_TRUE(data->animation("attack"));
  }
  SkeletonData::forgetAll();
  writeModel();
  writeFile("model/7/skeleton.atlas", "box 0 0 9000 8\n");
  EXPECT_TRUE(SkeletonData::load("model/7")->animation("attack"));
}

}  // namespace
