#include "modules/legion/help/legion_help_module.h"

#include <fmt/format.h>

#include "component/widget/rich_label.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "game/building_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

LegionHelpModule::LegionHelpModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionHelpPanel>();
}

LegionHelpPanel::LegionHelpPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("juntuanbangzhu");
  onTap(find("allBtn"), &LegionHelpPanel::onHelpAll);
  listen(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE, &LegionHelpPanel::refresh);
  // The legion's level says how often a call can be helped.
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &LegionHelpPanel::refresh);
}

void LegionHelpPanel::refresh() {
  fillRows(find("list"), proxy<LegionHelpProxy>().getCalls(), &LegionHelpPanel::drawCall);
}

void LegionHelpPanel::drawCall(CallRow& row, const LegionHelpInfo& call) {
  int mostHelp = LegionHelpProxy::getMaxHelp();
  UIHeadImg::on(row.head).updateData({.icon = call.icon, .playerId = call.playerId});
  row.name.setText(call.name);
  row.info.setText(TextWords::get(call.isOwn() ? 380012 : 380013) +
                   BuildingConfig::name(call.buildtype));  // 正在升级 / 帮他升级

  constexpr Color plain = ColorUtils::wordWhiteColor;
  const Color helpColor = call.helpnum > 0 ? ColorUtils::wordGreenColor : plain;
  const RichLine helps{{std::to_string(call.helpnum), helpColor}, {fmt::format("/{}", mostHelp), plain}};
  RichLabel::on(row.num).setString({helps});
  row.bar.setProgress(call.helpnum, mostHelp);

  row.help.setVisible(!call.isOwn());
  onTap(row.help, &LegionHelpPanel::onHelp, call.id);
}

void LegionHelpPanel::onHelpAll() {
  auto& help = proxy<LegionHelpProxy>();
  if (!help.getCalls()) return say(Words::underWay);  // the server hasn't sent the calls yet
  const bool hasHelped = help.helpOthersBuildings();
  if (!hasHelped) say(380014);  // 还没收到任何请求帮助信息！
}
