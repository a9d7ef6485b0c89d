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
  std::string all;
  for (const std::string& name : names) all += (all.empty() ? "" : kSeparator) + name;
  return all;
}

}  // namespace

MailWritePanel::MailWritePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("youjian");
  titleBox_.setPlaceholder(TextWords::get(1233));  // 请输入主题
  ComponentUtils::editBoxFilterWorld(titleBox_);
  ComponentUtils::editBoxFilterWorld(textBox_, handler(this, &MailWritePanel::makeRoom));
  textBox_.onTyped(handler(this, &MailWritePanel::makeRoom));
  onHarmlessTap(find("paper/addBtn"), &MailWritePanel::onAdd);
  onTap(find("sendBtn"), &MailWritePanel::onSend);
  MsgCenter::addEventListener(AppEvent::PROXY_MAIL_SENDMAIL, handler(this, &MailWritePanel::onSent));
}

void MailWritePanel::setSubject(const std::vector<std::string>& to, bool isFixed, bool toLegion) {
  sent_.reset();
  Node& legionTxt = find("paper/legionTxt");
  // A letter to the legion stays the same when its members change, and goes to those who are in it now.
  bool isSame = to.empty() || joined(to) == nameBox_.text() || (toLegion && legionTxt.isVisible());
  const bool goesOn = isWriting_ && isSame;
  isWriting_ = true;

  if (!goesOn) {
    titleBox_.setText("");
    textBox_.setText("");
  }
  if (!goesOn || toLegion) onChosen(to);

  nameBox_.setTouchEnabled(!isFixed);
  nameBox_.setVisible(!toLegion);
  legionTxt.setVisible(toLegion);
  find("paper/addBtn")->setVisible(!isFixed && !toLegion);
  makeRoom();
}

// The sheet grows with the letter, and the line that is being written is seen.
void MailWritePanel::makeRoom() {
  textBox_.setSize(view_.width(), std::max(view_.height(), textBox_.wholeHeight()));
  view_.setInnerSize(textBox_.size());

  const float hidden = view_.inner().height() - view_.height();
  const float below = -view_.inner().y();  // how much of the letter lies below what is seen
  const Rect line = textBox_.caretLine();
  const float wanted = std::clamp(below, line.top() - view_.height(), line.y);
  if (textBox_.isOpen() && hidden > 0 && wanted != below) view_.jumpTo((1 - wanted / hidden) * 100);
}

void MailWritePanel::onAdd() {
  module().show<UIPlayerPicker>(PlayerAsk{.isSeveral = true, .onChosen = handler(this, &MailWritePanel::onChosen)});
}

void MailWritePanel::onChosen(const std::vector<std::string>& names) {
  chosen_ = names;
  nameBox_.setText(joined(chosen_));
}

// Chosen names aren't split, as older ones may contain a semicolon. Between names that the player types, a Chinese
// keyboard writes a wide one.
std::vector<std::string> MailWritePanel::receivers() const {
  if (nameBox_.text() == joined(chosen_)) return chosen_;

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
  if (proxy<MailProxy>().write(names, title, words)) sent_ = written();
}

void MailWritePanel::onSent() {
  const bool isUnchanged = sent_ == written();
  sent_.reset();
  if (isUnchanged) onClosePanelHandler();
}

void MailWritePanel::onClosePanelHandler() {
  isWriting_ = false;
  module<MailModule>().leave(*this);
}
