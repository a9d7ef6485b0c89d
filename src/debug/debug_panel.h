// What the keys of a developer's desktop open: a panel of game master's commands, and a box to type one.
#pragma once
#include "component/widget/tip_popup.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"

struct GmButton {
  using Click = std::function<bool()>;  // true closes the panel
  std::string name;
  // If there is a click2, a small button beside the first one calls it. Mostly it does the same with a larger amount.
  Click click = {}, click2 = {};
  bool isOutline = false;  // the name is drawn with an outline
};

class DebugPanel : public TipPopup {
 public:
  static void showGmPanel();  // one panel at a time
  explicit DebugPanel(Node& layout);

 private:
  struct Cell {
    Node& root;
    Button& button = root.find("btn");
    Button& more = root.find("moreBtn");
  };
  void drawButton(Cell& cell, const GmButton& button);
  void onClick(const GmButton::Click& click);
  void update() override;

  Text& timeTxt_ = find("timeTxt");
};

class CommandBox : public TipPopup {
 public:
  // What is typed is added to the preset. Only the return key sends it.
  static void showKeyboard(const std::string& hint, const std::string& preset = {});
  // For the digit key that was pressed: 1 to 9 preset a command that adds one kind of things, 0 presets nothing.
  static void showKeyboard(int digit);
  explicit CommandBox(Node& layout);

 private:
  void onReturn();

  std::string preset_;
  EditBox& box_ = find("box");
};
