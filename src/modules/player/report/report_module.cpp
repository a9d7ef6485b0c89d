#include "modules/player/report/report_module.h"

#include "component/widget/component_utils.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "game/modules/player.h"
#include "game/say.h"

namespace {

constexpr int otherReason = 6;  // which wants to be explained
constexpr int inWorld = 1;

struct LinesRequest {
  int type = 0;
  Id playerId;
  FIELDS(type, playerId)
};

}  // namespace

struct ReportModule::Lines {
  int rs = 0;
  std::vector<ReportChatInfo> reportInfo;
  FIELDS(rs, reportInfo)
};

ReportModule::ReportModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  panels<ReportPanel>();
  NetChannel::listen<140010>(this, &ReportModule::onLines);
  NetChannel::listen<140011>(this, &ReportModule::onReported);
}

void ReportModule::onOpenModule(const ExtraMsg& extraMsg) {
  const ReportOpen* open = extraMsg.get(Modules::ReportModule);
  open_ = open ? *open : ReportOpen{};
  getPanel<ReportPanel>().begin(open_);
  NetChannel::look<140010>(LinesRequest{open_.inWorldChat, open_.playerId});
}
void ReportModule::onAskedAgain(const ExtraMsg& extraMsg) {
  BasicModule::onAskedAgain(extraMsg);
  onOpenModule(extraMsg);
}

// The answer doesn't say whose lines they are; each line does.
void ReportModule::onLines(const Lines& answer) {
  if (!isVisible() || answer.rs != 0) return;
  auto isOfUse = [this](const ReportChatInfo& line) {
    return !line.context.empty() && line.context != "nil" && line.playerId == open_.playerId;
  };
  std::vector<ReportChatInfo> lines;
  std::ranges::copy_if(answer.reportInfo, std::back_inserter(lines), isOfUse);
  if (lines.empty() && !answer.reportInfo.empty() && answer.reportInfo[0].playerId != open_.playerId) return;
  getPanel<ReportPanel>().showLines(lines);
}
void ReportModule::onReported(const ResultAnswer& answer) {
  if (isVisible() && answer.rs == 0) say(921);
}

ReportPanel::ReportPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int longest = 40;
  setTitle(TextWords::get(917));
  frame().setHelpHandle(handler(this, &ReportPanel::onHelp));
  contextBox.setMaxLength(longest);
  contextBox.setPlaceholder(TextWords::get(918));
  ComponentUtils::editBoxFilterWorld(contextBox);
  int number = 0;
  for (Reason& reason : reasons) {
    ++number;
    reason.box.setTouchEnabled(false);
    onTap(reason.root, &ReportPanel::onReason, number);
  }
  onTap(find("sureBtn"), &ReportPanel::onSure);
}

void ReportPanel::begin(const ReportOpen& about) {
  about_ = about;
  setText("nameTxt", about.playerName);
  contextBox.setText("");
  onReason(otherReason);
  lines_.clear();
  onLine(0);
}

void ReportPanel::showLines(const std::vector<ReportChatInfo>& lines) {
  lines_ = lines;
  onLine(0);
  if (lines_.empty()) say(922);
}

void ReportPanel::drawLine(Line& line, const ReportChatInfo& info, int index) {
  line.box.setSelected(size_t(index) == chosen_);
  line.box.setTouchEnabled(false);
  line.text.setText(
      fmt::format("[{}]{}: {}", TextWords::get(info.type == inWorld ? 902 : 924), about_.playerName, info.context));
  onTap(line.root, &ReportPanel::onLine, index);
}

void ReportPanel::onReason(int reason) {
  reason_ = reason;
  for (size_t i = 0; i < reasons.size(); ++i) reasons[i].box.setSelected(int(i) + 1 == reason);
}
void ReportPanel::onLine(int index) {
  chosen_ = size_t(index);
  rows(list, lines_, &ReportPanel::drawLine);
}

void ReportPanel::onSure() {
  if (contextBox.text().empty() && reason_ == otherReason) return say(919);
  if (chosen_ >= lines_.size()) return say(920);
  proxy<ChatProxy>().report({reason_, contextBox.text(), {lines_[chosen_]}});
}
void ReportPanel::onHelp() {
  UITip::show({{{TextWords::get(923), ColorUtils::tipSize20, ColorUtils::wordColorDark01}}});
}
