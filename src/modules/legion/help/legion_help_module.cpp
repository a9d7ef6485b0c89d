#include "modules/legion/help/legion_help_module.h"

#include <fmt/format.h>

#include "component/widget/rich_label.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

LegionHelpModule::LegionHelpModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionHelpPanel>();
}

LegionHelpPanel::LegionHelpPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("juntuanbangzhu");
  onHarmlessTap(find("allBtn"), &LegionHelpPanel::onHelpAll);
  listen(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE, &LegionHelpPanel::refresh);
  // The legion's level says how much help each call takes.
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &LegionHelpPanel::refresh);
}

void LegionHelpPanel::refresh() {
  fillRows(find("list"), proxy<LegionHelpProxy>().getCalls(), &LegionHelpPanel::drawCall);
}

void LegionHelpPanel::drawCall(Call& row, const LegionHelpInfo& call) {
  int mostHelp = LegionHelpProxy::getMaxHelp();
  UIHeadImg::on(row.head).updateData({.icon = call.icon, .playerId = call.playerId});
  row.name.setText(call.name);
  row.info.setText((call.isOwn() ? "正在升级" : "帮他升级") + LegionHelpProxy::nameOf(call.buildtype));

  constexpr Color plain = ColorUtils::wordWhiteColor;
  RichLabel::on(row.num).setString(
      {{{std::to_string(call.helpnum), call.helpnum > 0 ? ColorUtils::wordGreenColor : plain},
        {fmt::format("/{}", mostHelp), plain}}});
  row.bar.setProgress(call.helpnum, mostHelp);

  row.help.setVisible(!call.isOwn());
  onHarmlessTap(row.help, &LegionHelpPanel::onHelp, call.id);
}

void LegionHelpPanel::onHelpAll() {
  auto& help = proxy<LegionHelpProxy>();
  if (!help.getCalls()) return say(Words::underWay);  // the server hasn't told them yet
  if (!help.helpOthersBuildings()) GameUi::current().showSysMessage("还没收到任何请求帮助信息！");
}
