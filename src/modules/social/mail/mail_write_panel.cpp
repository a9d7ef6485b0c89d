#include "modules/social/mail/mail_write_panel.h"

#include "component/widget/component_utils.h"
#include "component/widget/social/ui_player_picker.h"
#include "framework/string_utils.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/say.h"
#include "modules/social/mail/mail_module.h"

namespace {

constexpr auto separator = ";";
bool isBlank(const std::string& text) { return text.find_first_not_of(' ') == std::string::npos; }
std::string joined(const std::vector<std::string>& names) {
  std::string all;
  for (const std::string& name : names) all += (all.empty() ? "" : separator) + name;
  return all;
}

}  // namespace

MailWritePanel::MailWritePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("youjian");
  titleBox.setPlaceholder(TextWords::get(1233));
  ComponentUtils::editBoxFilterWorld(titleBox);
  ComponentUtils::editBoxFilterWorld(textBox, handler(this, [this](const std::string&) { showText(); }));
  textBox.onTyped(handler(this, &MailWritePanel::showText));
  onLead(find("paper/addBtn"), &MailWritePanel::onAdd);
  onTap(find("sendBtn"), &MailWritePanel::onSend);
  MsgCenter::addEventListener(AppEvent::PROXY_MAIL_SENDMAIL, handler(this, &MailWritePanel::onSent));
}

void MailWritePanel::onShow(const std::vector<std::string>& to, bool isFixed, bool toLegion) {
  sent_.reset();
  bool goesOn = std::exchange(isWriting_, true) && (to.empty() || joined(to) == nameBox.text());
  if (!goesOn) nameBox.setText(joined(to)), titleBox.setText(""), textBox.setText("");
  nameBox.setTouchEnabled(!isFixed);
  nameBox.setVisible(!toLegion);
  find("paper/legionTxt")->setVisible(toLegion);
  find("paper/addBtn")->setVisible(!isFixed && !toLegion);
  showText();
}

// Shows all of the text while it grows, and where it does.
void MailWritePanel::showText() {
  std::string written = textBox.text();
  const size_t caret = textBox.caretAt();
  if (textBox.isOpen()) written.insert(caret, "|");
  text.setText(written.substr(0, caret + 1));
  const float toCaret = text.height();
  text.setText(written);
  find("paper/hintTxt")->setVisible(textBox.text().empty() && !textBox.isOpen());
  view.setInnerSize({view.width(), text.height()});
  text.setPosition(text.x(), view.inner().height());
  textBox.setSize(view.inner().size());
  const float hidden = text.height() - view.height();
  if (textBox.isOpen() && hidden > 0) view.jumpTo((toCaret - view.height()) / hidden * 100);
}

void MailWritePanel::onAdd() {
  module().show<UIPlayerPicker>(PlayerAsk{.isSeveral = true, .onChosen = handler(this, &MailWritePanel::onChosen)});
}
void MailWritePanel::onChosen(const std::vector<std::string>& names) { nameBox.setText(joined(names)); }

void MailWritePanel::onSend() {
  constexpr int longestTitle = 8;
  auto names = StringUtils::splitString(nameBox.text(), separator);
  const std::string &title = titleBox.text(), &words = textBox.text();
  if (StringUtils::utfstrlen(title) > longestTitle) return say(1232);
  if (names.empty()) return say(1203);
  if (isBlank(title)) return say(1259);
  if (isBlank(words)) return say(1204);
  if (proxy<MailProxy>().write(names, title, words)) sent_ = written();
}
void MailWritePanel::onSent() {
  if (std::exchange(sent_, {}) == written()) onClosePanelHandler();
}
void MailWritePanel::onClosePanelHandler() {
  isWriting_ = false;
  module<MailModule>().leave(*this);
}
