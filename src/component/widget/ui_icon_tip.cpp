#include "component/widget/ui_icon_tip.h"

#include "component/screen/basic_module.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/module_jump_manager.h"
#include "game/modules/war.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {
Row itemRow(int typeId) { return ConfigDataManager::find(ConfigData::ItemConfig, typeId); }

// Whether the player is already on the page to which an item leads.
bool isThere(const Row& item) {
  BasicModule* screen = BasicModule::getModule(item.text("jumpModule"));
  if (!screen || !screen->isInSight()) return false;
  return std::ranges::any_of(screen->builtPanels(), [&item](const BasicPanel* page) {
    return page->getName() == item.text("jumpPannel") && page->isVisible();
  });
}
}  // namespace

void UIIconTip::show(const RewardItem& item, const IconOptions& options) {
  auto& tip = open<UIIconTip>("UIIconTip");
  tip.item_ = item;
  tip.options_ = options;
  tip.update();
}

void UIIconTip::update() {
  if (options_.tipShowsOwned) item_.num = proxy<RoleProxy>().getRolePowerValue(item_);
  IconOptions options = options_;
  options.isTouchable = options.showName = options.fullNum = false;
  options.showNum = options.showFrame = true;
  options.effectDelay = 0;
  UIIcon& icon = UIIcon::on(find("iconContainer"));
  icon.updateWithName(item_, find("nameTxt"), options);

  const std::string count = TextWords::get(Words::amount) + std::to_string(item_.num);
  setText("numTxt", options.tipNum.empty() ? count : options.tipNum);
  const bool hasCount = item_.num > 0 && options.num.empty();  // an icon that reads 12/4 says more than a count
  find("numTxt")->setVisible(!options.tipNum.empty() || hasCount);
  RichLabel::on(find("lines/infoTxt")).setString(icon.look().dec);
  setText("lines/OtherLab", options.otherInfo);
  find("lines/OtherLab")->setVisible(!options.otherInfo.empty());

  bool isItem = item_.power == GamePowerConfig::Item;
  bool isOwned = isItem && proxy<RoleProxy>().getRolePowerValue(item_) > 0;
  Node& shareBtn = find("buttons/shareBtn");
  Node& jumpBtn = find("buttons/jumpBtn");
  shareBtn.setVisible(isOwned && options.isShareable);
  Row source = isItem ? itemRow(item_.typeid_) : Row();
  const bool isInFight = GameUi::current().isModuleShow(Modules::BattleModule);  // the screen would open behind it
  jumpBtn.setVisible(source.has("jumpModule") && source.has("jumpPannel") && !isInFight && !isThere(source));
  onTap(shareBtn, &UIIconTip::onShare, item_.typeid_);
  onGuardedTap(jumpBtn, &UIIconTip::onJump, item_.typeid_);
  constexpr float middle = 0.5f, left = 0.26f, right = 0.74f;
  const bool areBoth = shareBtn.isVisible() && jumpBtn.isVisible();
  const float width = shareBtn.parent()->width();
  shareBtn.setX(width * (areBoth ? left : middle));
  jumpBtn.setX(width * (areBoth ? right : middle));

  constexpr float head = 140, buttons = 112, margin = 48;
  Panel& lines = find("lines");
  const float bottom = shareBtn.isVisible() || jumpBtn.isVisible() ? buttons : margin;
  const float height = lines.columnHeight();
  getPanelRoot().setSize(getPanelRoot().width(), bottom + height + head);
  lines.setY(bottom);
  lines.setSize(lines.width(), height);
}

void UIIconTip::onShare(int typeId) {
  UISharePanel::show(find("buttons/shareBtn"), {.type = ChatShareType::PROP_TYPE, .typeId = typeId});
}

// Only items of activities name a screen. While that activity doesn't run, the screen of another one of its kind opens.
void UIIconTip::onJump(int typeId) {
  Row row = itemRow(typeId);
  std::string_view named = row.text("jumpModule");
  std::string screen(proxy<LimitedActivityProxy>().getRunningScreen(named, row.num("uiType")));
  if (screen.empty()) {
    say(Words::activityNotOpen);
    return close();
  }

  const std::string panel(screen == named ? row.text("jumpPannel") : "");
  const bool hasJumped = ModuleJumpManager::jump(screen, panel);
  if (hasJumped) {
    closeAll();
  } else {
    close();
  }
}
