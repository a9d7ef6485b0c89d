#include "component/widget/gear/ui_watch_ordnance.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/gear/parts_lines.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/modules/gear.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

UIWatchOrdnance::UIWatchOrdnance(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(325));  // 军械信息
  onTap(resolveBtn_, &UIWatchOrdnance::onResolve);
  onTap(buttons_.find("strengthBtn"), &UIWatchOrdnance::onStrength);
  onTap(buttons_.find("reformBtn"), &UIWatchOrdnance::onReform);
  onTap(evolveBtn_, &UIWatchOrdnance::onEvolve);
  onGuardedTap(takeOffBtn_, &UIWatchOrdnance::onTakeOff);
  onGuardedTap(equipBtn_, &UIWatchOrdnance::onEquip);
  onTap(shareBtn_, &UIWatchOrdnance::onShare);
  listen(AppEvent::PARTS_UPDATE_INFO, &UIWatchOrdnance::onUpdate);
}

// The popup follows the player's own part until that is gone, put on or taken off.
void UIWatchOrdnance::onUpdate() {
  if (subject_.place == OrdnanceOpen::SHARED) return;
  const OrdnanceInfo* now = proxy<PartsProxy>().getInfoById(subject_.part.id);
  if (!now || now->position != subject_.part.position) return hide();
  subject_.part = *now;
  draw();
}

void UIWatchOrdnance::setSubject(const OrdnanceOpen& open) {
  subject_ = open;
  draw();
}

void UIWatchOrdnance::draw() {
  constexpr float withButtons = 520, withoutButtons = 350;
  const OrdnanceInfo& part = subject_.part;
  UIIcon::on(icon_).updateWithName({GamePowerConfig::Ordnance, part.typeid_, 1}, find("nameTxt"), lookOf(part));

  RichLabelLines lines = PartsLines::of(part, PartsLines::REMOULD_FIRST);
  Row arm = ConfigDataManager::find(ConfigData::OrdnancePageConfig, {{"tankType", part.type}});
  constexpr int levelLines = 2;  // the last ones: the arm stands before them
  lines.insert(lines.end() - levelLines,
               RichLine{{TextWords::get(8220) + " ", ColorUtils::wordColorDark01},  // 适用兵种
                        {std::string(arm.text("tankName")), ColorUtils::wordColorDark03}});
  RichLabel::on(find("infoTxt")).setString(lines);

  bool isShared = subject_.place == OrdnanceOpen::SHARED;
  bool isWorn = subject_.place == OrdnanceOpen::WORN;

  buttons_.setVisible(!isShared);
  getPanelRoot().setSize(getPanelRoot().width(), isShared ? withoutButtons : withButtons);

  takeOffBtn_.setVisible(isWorn);
  equipBtn_.setVisible(!isWorn);
  equipBtn_.find("dot")->setVisible(subject_.place == OrdnanceOpen::RECOMMENDED);
  NodeUtils::setEnable(resolveBtn_, subject_.place == OrdnanceOpen::WAREHOUSE);
  NodeUtils::setEnable(evolveBtn_, PartsProxy::getKind(part).num("isadvance") != 0);
}

void UIWatchOrdnance::onResolve() {
  hide();
  module().show<UIResolvePreview>(ResolvePreviewData::ofParts({subject_.part}));
}

void UIWatchOrdnance::onTakeOff() {
  if (proxy<PartsProxy>().ordnanceUnwieldReq(subject_.part.id)) hide();
}

void UIWatchOrdnance::onEquip() {
  const bool isSent = subject_.onEquip ? subject_.onEquip() : proxy<PartsProxy>().ordnanceEquipedReq(subject_.part.id);
  if (isSent) hide();
}

void UIWatchOrdnance::onShare() {
  UISharePanel::show(shareBtn_, {.type = ChatShareType::ORDNANCE_TYPE, .id = Id{uint64_t(subject_.part.id)}});
}

void UIWatchOrdnance::improve(const char* panelName) {
  hide();
  GameUi::current().openModule(Modules::PartsStrengthenModule, {subject_.part.id}, panelName);
}

void UIWatchOrdnance::onStrength() { improve(PartsStrengthenOpen::INTENSIFY); }
void UIWatchOrdnance::onReform() { improve(PartsStrengthenOpen::REMOULD); }

// A part that is not ready to evolve must be remoulded first. The game says so only for parts in the warehouse.
void UIWatchOrdnance::onEvolve() {
  if (subject_.part.remoulv >= PartsProxy::EVOLVING_REMOULD) return improve(PartsStrengthenOpen::EVOLVE);
  if (subject_.place == OrdnanceOpen::WAREHOUSE) say(Words::evolvesFrom4);
  improve(PartsStrengthenOpen::REMOULD);
}
