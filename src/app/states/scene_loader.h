// Prepares the game world behind the loading screen, a piece at a time, so that its bar keeps moving: the screens of the
// home city, the figures of the first battles, and on phones their sounds.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "platform/core/handler.h"

class SkeletonData;

class SceneLoader : public Owner {
 public:
  explicit SceneLoader(const Handler<void()>& onDone);

  // Tells the server which screens have been loaded for a new player. Does nothing until the role has arrived, since
  // only then it is known whether he is new.
  void logSteps();

 private:
  void openModule(size_t index);
  void loadFigures();
  void closeActivities();
  void loadFigure(size_t index);
  void loadSound(size_t index);
  void finish();

  Handler<void()> onDone_;
  std::vector<int> unloggedSteps_;  // what logSteps() has yet to tell the server
  std::vector<std::string> figureFolders_;
  std::vector<std::shared_ptr<const SkeletonData>> loadedFigures_;  // keeps them in memory for the battles
};
