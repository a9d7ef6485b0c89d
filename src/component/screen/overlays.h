// What floats above all screens: the system message and the loading overlay. The game state owns them; everybody else
// asks for them through GameUi.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "component/screen/basic_component.h"

// One line that rises and fades.
class UISysMessage {
 public:
  UISysMessage(Node& layer, const std::string& said);
  ~UISysMessage();
  static std::vector<std::string> takeShown();  // yields the messages since the last call, for scripted play

  const std::string text;

 private:
  std::shared_ptr<Node> root_;
};

// Dims the screen and takes its touches.
class UILoading {
 public:
  explicit UILoading(Node& layer);
  ~UILoading();
  void setText(const std::string& text);

 private:
  std::shared_ptr<Node> root_;
};
