#include "modules/player/report/report_module.h"

#include "component/widget/component_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/chat_text.h"
#include "game/modules/player.h"
#include "game/say.h"

namespace {

constexpr int kOtherReason = 6;   // the player has to explain it
constexpr int kWorldChannel = 1;  // ReportChatInfo::type
constexpr float kFaceScale = 0.6f;

}  // namespace

ReportModule::ReportModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  addPanels<ReportPanel>();
  needsPayload(Modules::ReportModule);
}

void ReportModule::onOpenModule(const ExtraMsg& extraMsg) {
  getPanel<ReportPanel>().prepare(*extraMsg.get(Modules::ReportModule));
}

ReportPanel::ReportPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int longestContext = 40;
  setTitle(TextWords::get(917));  // 举报玩家
  frame().setHelpHandle(handler(this, &ReportPanel::showHelp));
  contextBox_.setMaxLength(longestContext);
  contextBox_.setPlaceholder(TextWords::get(918));  // 补充说明（最多40字）
  ComponentUtils::editBoxFilterWorld(contextBox_);

  int number = 0;
  for (Reason& reason : reasons_) {
    ++number;
    reason.box.setTouchEnabled(false);
    onGuardedTap(reason.root, &ReportPanel::chooseReason, number);
  }

  onGuardedTap(find("sureBtn"), &ReportPanel::sendReport);
  listen(AppEvent::PROXY_CHAT_SAID, &ReportPanel::onSaidLines);
}

void ReportPanel::prepare(const ReportOpen& reported) {
  reported_ = reported;
  setText("nameTxt", reported.playerName);
  contextBox_.setText("");
  chooseReason(kOtherReason);

  lines_.reset();
  chooseLine(0);
  proxy<ChatProxy>().askSaidLines(reported.inWorldChat, reported.playerId);
}

// The answer may still be about the player for whom this was opened before.
void ReportPanel::onSaidLines(const SaidLines& said) {
  if (said.playerId != reported_.playerId) return;
  lines_ = said.lines;
  chooseLine(0);
  if (lines_->empty()) say(922);  // 该玩家近期没有发言
}

void ReportPanel::drawLine(Line& line, const ReportChatInfo& info, int index) {
  line.box.setSelected(size_t(index) == chosenLine_);
  line.box.setTouchEnabled(false);

  const std::string channel = TextWords::get(info.type == kWorldChannel ? 902 : 924);  // 世界 / 私聊
  RichLine said = ChatText::getChatItem(info.context, kFaceScale);
  said.insert(said.begin(), {fmt::format("[{}]{}: ", channel, reported_.playerName)});
  RichLabel::on(line.text).setString({said});
  onGuardedTap(line.root, &ReportPanel::chooseLine, index);
}

void ReportPanel::chooseReason(int reason) {
  reason_ = reason;
  for (size_t i = 0; i < reasons_.size(); ++i) reasons_[i].box.setSelected(int(i) + 1 == reason);
}

void ReportPanel::chooseLine(int index) {
  chosenLine_ = size_t(index);
  fillRows(list_, lines_, &ReportPanel::drawLine);
}

void ReportPanel::sendReport() {
  const std::string context(StringUtils::trim(contextBox_.text()));
  if (context.empty() && reason_ == kOtherReason) return say(919);  // 选择“其他”时，请填写补充说明
  if (!lines_ || chosenLine_ >= lines_->size()) return say(920);    // 没有选中要举报的发言
  proxy<ChatProxy>().report({reason_, context, {(*lines_)[chosenLine_]}});
}

void ReportPanel::showHelp() {
  const RichText rule(TextWords::get(923), ColorUtils::tipSize20, ColorUtils::wordColorDark01);  // 请如实举报违规发言。
  UITip::show({{rule}});
}
