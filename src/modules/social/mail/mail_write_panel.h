// A new letter: to whom, its title and its text. It stays open until the server has taken it.
#pragma once
#include <array>

#include "component/screen/basic_panel.h"
#include "platform/scene/edit_box.h"

class MailWritePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MailWritePanel";
  explicit MailWritePanel(const PanelPlace& place);
  // `names` are the receivers. If they are fixed, the player can't change them. A letter `toLegion` goes to all members of
  // the legion, and the page doesn't name them.
  void setSubject(const std::vector<std::string>& names, bool isFixed, bool toLegion);

 private:
  void onClosePanelHandler() override;
  void openPlayerPicker();
  void setReceivers(const std::vector<std::string>& names);
  std::vector<std::string> receivers() const;
  void fitSheet();
  void onSend();
  void onSent();

  using Letter = std::array<std::string, 3>;  // the texts of the three boxes
  Letter currentLetter() const { return {nameBox_.text(), titleBox_.text(), textBox_.text()}; }

  std::vector<std::string> chosenNames_;  // of the receivers, unless the player has typed others
  // The letter that was sent. When the server takes it, the page closes, unless the player has written on.
  std::optional<Letter> sentLetter_;
  // True until the player closes the page. After a lost link or another screen, he finds his words again.
  bool isWriting_ = false;
  EditBox& nameBox_ = find("paper/namePanel");
  EditBox& titleBox_ = find("paper/titlePanel");
  EditBox& textBox_ = find("paper/textView/contentPanel");
  ScrollView& view_ = find("paper/textView");
};
