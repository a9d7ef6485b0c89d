#include "component/widget/message_box.h"

#include "game/proxy/player/setting_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/button.h"
#include "platform/scene/screen.h"

namespace {
// What each text may take of the screen's height; a longer one is written smaller.
constexpr float kForContent = 0.42f, kForTip = 0.14f, kForNum = 0.08f;
}  // namespace

bool UIMessageBox::isTurnedOff(const MessageBox& box) {
  return !box.gameSettingKey.empty() && !SettingProxy::getLocalStatusByKey(box.gameSettingKey);
}

UIMessageBox::UIMessageBox(Node& layer, const MessageBox& box, const Handler<void()>& close)
    : BasicComponent(load("UIMessageBox")), stage_(makePopup(ownLayout())), box_(box), close_(close) {
  layer.addChild(stage_, box.localZOrder);

  const bool isQuestion = box.onOk.alive();
  auto button = [&](const char* name, const std::string& title, Answer answer, bool visible) {
    setText(name, title);
    find(name)->setVisible(visible);
    onGuardedTap(find(name), &UIMessageBox::onButton, answer, {.lockMs = 0, .isHarmless = !isQuestion});
  };

  std::string ok = box.okText.empty() ? TextWords::get(Words::ok) : box.okText;
  std::string cancel = box.cancelText.empty() ? TextWords::get(Words::cancel) : box.cancelText;
  button("okBtn", ok, Answer::Ok, isQuestion);
  button("cancelBtn", cancel, Answer::Cancel, isQuestion);
  button("middOkBtn", ok, Answer::Seen, !isQuestion);
  find("top/closeBtn")->setVisible(box.showCloseBtn);
  onGuardedTap(find("top/closeBtn"), &UIMessageBox::onButton, Answer::None, {.lockMs = 0, .mute = true});

  setText("top/plate/name", box.title.empty() ? TextWords::get(Words::notice) : box.title);
  setLine("lines/txtTip", box.tip, kForTip);
  setLine("lines/txtNum", box.num, kForNum);
  find("setPanel")->setVisible(!box.gameSettingKey.empty());

  // A damaged layout may lack its buttons. Then a tap beside the box answers a question with no, and closes a notice.
  if (!getPanelRoot().lookUp(isQuestion ? "okBtn" : "middOkBtn"))
    onTapBeside(&UIMessageBox::onButton, isQuestion ? Answer::Cancel : Answer::Seen, {.lockMs = 0});

  updateContent(box.content);
  if (isQuestion) moveFromUnderThumb(find("okBtn"));
}

UIMessageBox::~UIMessageBox() { stage_->removeFromParent(); }

void UIMessageBox::updateContent(const std::string& text) {
  setLine("lines/contentTxt", text, kForContent);
  arrange();
}

void UIMessageBox::setLine(std::string_view path, const std::string& text, float partOfScreen) {
  Text& line = find(path);
  float highest = Screen::layoutSize().height * partOfScreen;
  line.setVisible(!text.empty());
  line.setArea({line.width(), 0});
  line.setText(text);
  if (line.height() > highest) line.setArea({line.width(), highest});
}

// The box is as high as its lines ask for.
void UIMessageBox::arrange() {
  constexpr float head = 56, buttons = 108, buttonsAndTick = 152, leastRoom = 90;
  Panel& lines = find("lines");
  const float bottom = find("setPanel")->isVisible() ? buttonsAndTick : buttons;
  const float height = lines.columnHeight();
  const float room = std::max(leastRoom, height);

  getPanelRoot().setSize(getPanelRoot().width(), bottom + room + head);
  lines.setY(bottom + (room - height) / 2);
  lines.setSize(lines.width(), height);
}

void UIMessageBox::onButton(Answer answer) {
  if (answer == Answer::Ok) saveSetting();  // a no never turns the question off, whatever is ticked
  MessageBox box = box_;
  close_();  // destroys this
  if (answer == Answer::Ok) box.onOk();
  if (answer == Answer::Cancel) box.onCancel();
  if (answer == Answer::Seen) box.onButton();
}

void UIMessageBox::saveSetting() {
  CheckBox& noMore = find("setPanel/checkBox");
  if (!box_.gameSettingKey.empty() && noMore.isSelected()) SettingProxy::setLocalStatus(box_.gameSettingKey, false);
}
