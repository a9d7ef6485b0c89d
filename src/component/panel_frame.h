// What lies around the widgets of a full screen or a popup: ground, title, close and help buttons.
#pragma once
#include <memory>
#include <string>

#include "component/tap.h"

class Button;
class Node;
class Sprite;
class Text;

class PanelFrame : public Owner {
 public:
  enum Kind { FullScreen, Popup };
  PanelFrame(Kind kind, Node& parent, float height, const Handler<void()>& onClose);

  void setTitle(const std::string& title);
  void setHtmlStr(const std::string& page);  // the help button's; empty hides the button
  Button& getCloseBtn() { return closeBtn_; }
  void setContentHeight(float height);  // of a popup

 private:
  void onCloseTouch() { onClose_(); }
  void onHelpTouch();
  std::shared_ptr<Node> root_;
  Sprite& ground_;
  Text& title_;
  Button &closeBtn_, &helpBtn_;
  std::string htmlStr_;
  Handler<void()> onClose_;
};
