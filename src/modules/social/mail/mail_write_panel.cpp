#include "modules/social/mail/mail_write_panel.h"

#include "component/widget/component_utils.h"
#include "component/widget/social/ui_player_picker.h"
#include "framework/string_utils.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/say.h"
#include "modules/social/mail/mail_module.h"

namespace {

constexpr auto kSeparator = ";";

bool isBlank(const std::string& text) { return StringUtils::trim(text).empty(); }

std::string joined(const std::vector<std::string>& names) {
  std::string text;
  for (const std::string& name : names) text += (text.empty() ? "" : kSeparator) + name;
  return text;
}

}  // namespace

MailWritePanel::MailWritePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("youjian");
  titleBox_.setPlaceholder(TextWords::get(1233));  // 请输入主题
  ComponentUtils::editBoxFilterWorld(titleBox_);
  ComponentUtils::editBoxFilterWorld(textBox_, handler(this, &MailWritePanel::fitSheet));
  textBox_.onTyped(handler(this, &MailWritePanel::fitSheet));
  onTap(find("paper/addBtn"), &MailWritePanel::openPlayerPicker);
  onGuardedTap(find("sendBtn"), &MailWritePanel::onSend);
  MsgCenter::addEventListener(AppEvent::PROXY_MAIL_SENDMAIL, handler(this, &MailWritePanel::onSent));
}

void MailWritePanel::setSubject(const std::vector<std::string>& names, bool isFixed, bool toLegion) {
  sentLetter_.reset();
  Node& legionTxt = find("paper/legionTxt");
  // A letter to the legion stays the same when its members change, and goes to those who are in it now.
  bool isSame = names.empty() || joined(names) == nameBox_.text() || (toLegion && legionTxt.isVisible());
  const bool continuesLetter = isWriting_ && isSame;
  isWriting_ = true;

  if (!continuesLetter) {
    titleBox_.setText("");
    textBox_.setText("");
  }
  if (!continuesLetter || toLegion) setReceivers(names);

  nameBox_.setTouchEnabled(!isFixed);
  nameBox_.setVisible(!toLegion);
  legionTxt.setVisible(toLegion);
  find("paper/addBtn")->setVisible(!isFixed && !toLegion);
  fitSheet();
}

// The sheet grows with the letter, and scrolls to the line that is being written.
void MailWritePanel::fitSheet() {
  textBox_.setSize(view_.width(), std::max(view_.height(), textBox_.wholeHeight()));
  view_.setInnerSize(textBox_.size());

  const float hiddenBelow = -view_.inner().y();  // how much of the letter lies below what is seen
  const Rect line = textBox_.caretLine();
  const float wantedBelow = std::clamp(hiddenBelow, line.top() - view_.height(), line.y);
  if (textBox_.isOpen() && wantedBelow != hiddenBelow) view_.jumpPast(view_.hiddenLength() - wantedBelow);
}

void MailWritePanel::openPlayerPicker() {
  module().show<UIPlayerPicker>(
      PlayerChoice{.isSeveral = true, .onChosen = handler(this, &MailWritePanel::setReceivers)});
}

void MailWritePanel::setReceivers(const std::vector<std::string>& names) {
  chosenNames_ = names;
  nameBox_.setText(joined(chosenNames_));
}

// Chosen names aren't split, as older ones may contain a semicolon. Typed names may also be separated by the wide
// semicolon of a Chinese keyboard.
std::vector<std::string> MailWritePanel::receivers() const {
  if (nameBox_.text() == joined(chosenNames_)) return chosenNames_;

  std::string typed;
  for (std::string_view sign : StringUtils::separate(nameBox_.text())) typed += sign == "；" ? kSeparator : sign;
  std::vector<std::string> names = StringUtils::splitString(typed, kSeparator);
  for (std::string& name : names) name = std::string(StringUtils::trim(name));
  std::erase(names, "");
  return names;
}

void MailWritePanel::onSend() {
  constexpr int longestTitle = 8;
  const std::vector<std::string> names = receivers();
  const std::string& title = titleBox_.text();
  const std::string& words = textBox_.text();

  if (StringUtils::utfstrlen(title) > longestTitle) return say(1232);  // 主题不能超过8个字
  if (names.empty()) return say(1203);                                 // 请选择收件人
  if (isBlank(title)) return say(1259);                                // 请输入主题
  if (isBlank(words)) return say(1204);                                // 请输入邮件内容
  const bool isSent = proxy<MailProxy>().write(names, title, words);
  if (isSent) sentLetter_ = currentLetter();
}

void MailWritePanel::onSent() {
  const bool isUnchanged = sentLetter_ == currentLetter();
  sentLetter_.reset();
  if (isUnchanged) onClosePanelHandler();
}

void MailWritePanel::onClosePanelHandler() {
  isWriting_ = false;
  module<MailModule>().leave(*this);
}
