// What frames a panel: the ground, the title and the buttons beside it. A layout gets them with the styles "screen" and
// "popup".
#pragma once
#include <memory>
#include <string>

#include "component/screen/tap.h"

class Button;
class Node;

// The grounds of full screens. BACK and the BACKR kinds look like the usual one.
enum class ModulePanelBgType : uint8_t {
  NONE,  // the usual one
  BACK,
  WHITE,
  BACKR,
  BACKR_WHITER,
  BACKR_WHITER2,
  BLACKFULL,
  LOTTERY,
  BATTLE,  // moves on and on
  GOSSIP,
  ROOM,
  TEAM,
  BIGSTATION,
  PUBNOR,
  ACTIVITY,
  MARTIALTEACH,
  COOKINGWINE,
  CELESTIALSOLDIER,
  WARLORDS,
  RICHPOWERFULVILLAGE,
  LORDCITY,
};

class PanelFrame : public Owner {
 public:
  PanelFrame(Node& layout, const Taps::Call& onClose);
  static bool isIn(const Node& layout);  // whether the layout has a frame

  void setTitle(const std::string& title);
  // Shows a picture of images/titleIcon as title, and behind it the text `after`.
  void setTitleImg(const std::string& name, const std::string& after = {});
  void setBgType(ModulePanelBgType type);
  Button& getCloseBtn() const { return closeBtn_; }

  // Each of these shows its button.
  void setHtmlStr(const std::string& page);      // a page of help; without a name the button is hidden
  void setHelpHandle(const Taps::Call& onHelp);  // help that isn't a page
  void setCommentHandle(const Taps::Call& onComment);
  void setCloseMultiBtn();  // closes all screens but the city's

  void setCommentVisible(bool on);  // for a screen of which only some tabs have comments

 private:
  void onHelpTouch();
  void onCloseMultiBtn();

  Node& layout_;
  Button& closeBtn_;
  std::string htmlStr_;  // the page of help
};
