// Asks the player. GameUi::showMessageBox is the way to it.
#pragma once
#include "component/screen/basic_component.h"
#include "game/game_ui.h"

class UIMessageBox : public BasicComponent {
 public:
  // Whether the player has turned this question off.
  static bool isTurnedOff(const MessageBox& box);

  UIMessageBox(Node& layer, const MessageBox& box, const Handler<void()>& close);
  ~UIMessageBox() override;
  void updateContent(const std::string& text);
  const MessageBox& shown() const { return box_; }

 private:
  enum class Answer { Ok, Cancel, Seen, None };
  void onButton(Answer answer);
  void saveSetting();
  void setLine(std::string_view path, const std::string& text, float partOfScreen);
  void arrange();

  std::shared_ptr<Node> stage_;
  MessageBox box_;
  Handler<void()> close_;
};
