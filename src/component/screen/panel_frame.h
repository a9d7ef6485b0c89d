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
  static bool isIn(const Node& layout);

  void setTitle(const std::string& title);
  void setTitleImg(const std::string& name, const std::string& after = {});  // a picture of images/titleIcon, and text
  void setBgType(ModulePanelBgType type);
  Button& getCloseBtn() const { return closeBtn_; }

  // Each of these shows its button.
  void setHtmlStr(const std::string& page);      // help; empty hides it
  void setHelpHandle(const Taps::Call& onHelp);  // help that isn't a page
  void setCommentHandle(const Taps::Call& onComment);
  void setCloseMultiBtn();          // leaves all screens but the city's
  void setCommentVisible(bool on);  // where not all tabs have comments

 private:
  void onHelpTouch();
  void onCloseMultiBtn();
  Node& layout_;
  Button& closeBtn_;
  std::string htmlStr_;
};
