// A new letter: to whom, its title and its text. It stays open until the server has taken it.
#pragma once
#include <array>

#include "component/screen/basic_panel.h"
#include "platform/scene/edit_box.h"

class MailWritePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MailWritePanel";
  explicit MailWritePanel(const PanelPlace& place);
  // `isFixed`: the receiver was chosen elsewhere. A letter `toLegion` goes to all of its members, who aren't named.
  void setSubject(const std::vector<std::string>& to, bool isFixed, bool toLegion);

 private:
  void onClosePanelHandler() override;
  void onAdd();
  void onChosen(const std::vector<std::string>& names);
  std::vector<std::string> receivers() const;
  void makeRoom();
  void onSend();
  void onSent();

  using Letter = std::array<std::string, 3>;  // the texts of the three boxes
  Letter written() const { return {nameBox_.text(), titleBox_.text(), textBox_.text()}; }

  std::vector<std::string> chosen_;  // the receivers, unless the player has typed others
  // The letter that was sent. When the server takes it, the page closes, unless the player has written on.
  std::optional<Letter> sent_;
  // True until the player closes the page. A lost link or another screen doesn't end it: he finds his words again.
  bool isWriting_ = false;
  EditBox& nameBox_ = find("paper/namePanel");
  EditBox& titleBox_ = find("paper/titlePanel");
  EditBox& textBox_ = find("paper/textView/contentPanel");
  ScrollView& view_ = find("paper/textView");
};
