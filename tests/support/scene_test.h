// Tests that need a window, and files of their own.
#pragma once
#include <gtest/gtest.h>

#include "platform/core/fault.h"
#include "platform/core/scheduler.h"
#include "platform/scene/director.h"
#include "platform/scene/image_file.h"
#include "platform/scene/texture.h"
#include "support/data_folder.h"

class SceneTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { openNewWindow(); }
  static void TearDownTestSuite() { Director::close(); }
  void SetUp() override {
    Files::searchFirst(folder_ / "");
    Director::runScene(scene_);
  }
  void TearDown() override {
    scene_.reset();
    Director::runScene(nullptr);
    Scheduler::setTimeScale(1);
    resetServices();
    EXPECT_EQ(takeFaults(), std::vector<std::string>{});
  }

  // In place of the one that is open.
  static void openNewWindow(int width = 640, int height = 960) {
    Director::close();
    ASSERT_EQ(Director::open("test", width, height), "");
  }
  // Writes a file that the client finds by this name, before its own.
  void writeFile(const std::string& name, std::string_view text) { Files::writeFile(folder_ / name, text); }
  void writeImage(const std::string& name, const Image& image) {
    const std::filesystem::path path = folder_ / name;
    Files::createFolder(path.parent_path());
    ASSERT_TRUE(writePng(path, image));
    Files::searchAnew();
  }
  // Lets the scene live on for this long, a frame each step.
  static void passTime(float seconds, float step = 0.05f) {
    for (int i = int(std::lround(seconds / step)); i > 0; --i) Director::undrawnFrame(step);
  }

  static uint32_t colourAt(const Image& shot, int x, int y) {  // y counts upwards, as places on the screen do
    return shot.row(shot.height - 1 - y)[x];
  }
  // The greatest difference of any channel between two pictures.
  static int differenceIn(const Rect& area, const Image& a, const Image& b) {
    int greatest = 0;
    for (int y = int(area.y); y < int(area.top()); ++y) {
      for (int x = int(area.x); x < int(area.right()); ++x) {
        for (int shift : {0, 8, 16}) {
          auto channelOf = [&](const Image& image) { return int(colourAt(image, x, y) >> shift & 255); };
          greatest = std::max(greatest, std::abs(channelOf(a) - channelOf(b)));
        }
      }
    }
    return greatest;
  }

  DataFolder folder_;
  std::shared_ptr<Node> scene_ = std::make_shared<Node>();
};
