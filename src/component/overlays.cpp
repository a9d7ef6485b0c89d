#include "component/overlays.h"

#include "component/panel_frame.h"
#include "component/tap.h"
#include "platform/core/per_run.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/layout.h"

namespace {
PerRun<std::vector<std::string>> shown;
}

void UISysMessage::show(const std::string& text) {
  shown->push_back(text);
  remove();
  auto message = Layout::load("UISysMessage");
  message->setTouchEnabled(false);
  message_ = message;
  Node& line = message->find("line");
  Text& name = line.find("nameTxt");
  name.setText(text);
  name.setMaxWidth(line.width() - 60);
  line.setOpacity(0);
  line.run(act::sequence(act::together(act::fadeIn(0.12f), act::moveBy(0.25f, {0, 30})), act::delay(1.3f),
                         act::together(act::fadeOut(0.4f), act::moveBy(0.4f, {0, 40})),
                         act::call(handler(message.get(), &Node::removeFromParent))));
  layer_.addChild(message, 20000);
}
void UISysMessage::remove() {
  if (auto message = message_.lock()) message->removeFromParent();
  message_.reset();
}
std::vector<std::string> UISysMessage::takeShown() { return std::exchange(*shown, {}); }

UILoading::UILoading(Node& layer) : root_(Layout::load("UILoading")), content_(root_->find("mainPanel/contentTxt")) {
  layer.addChild(root_, 10000);
  hide();
}
UILoading::~UILoading() { root_->removeFromParent(); }
void UILoading::show(const std::string& text) {
  content_.setText(text);
  root_->setVisible(true);
  Node& wheel = root_->find("mainPanel/wheel");
  wheel.stopActions();
  wheel.run(act::forever(act::rotateBy(1.2f, 360)));
}
void UILoading::hide() { root_->setVisible(false); }
bool UILoading::isVisible() const { return root_->isVisible(); }

UIMessageBox::UIMessageBox(Node& layer, const MessageBox& box, const Handler<void()>& onClosed)
    : root_(Layout::load("UIMessageBox")), box_(box), onClosed_(onClosed) {
  layer.addChild(root_, box.localZOrder);
  auto wire = [&](const char* name, const std::string& title, const char* usual, Button kind, bool visible) {
    ::Button& button = root_->find("box/" + std::string(name));
    button.setText(title.empty() ? usual : title);
    button.setVisible(visible);
    Taps::wire(button, handler(this, &UIMessageBox::onButton, kind));
  };
  bool asks = box.onOk.alive();
  wire("okBtn", box.okText, "确定", Ok, asks);
  wire("cancelBtn", box.cancelText, "取消", Cancel, asks);
  wire("middOkBtn", box.okText, "确定", Cancel, !asks);
  wire("closeBtn", "", "", Close, box.showCloseBtn);
  Text& title = root_->find("box/plate/name");
  title.setText(box.title.empty() ? "提示" : box.title);
  Text& tip = root_->find("box/txtTip");
  tip.setText(box.tip);
  Text& num = root_->find("box/txtNum");
  num.setText(box.num);
  updateContent(box.content);
}
UIMessageBox::~UIMessageBox() { root_->removeFromParent(); }

void UIMessageBox::updateContent(const std::string& text) {
  Text& content = root_->find("box/contentTxt");
  content.setText(text);
}

void UIMessageBox::onButton(Button button) {
  MessageBox box = box_;
  onClosed_();  // destroys this
  if (button == Ok) box.onOk();
  if (button == Cancel) box.onCancel();
}
