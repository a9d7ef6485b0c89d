#include "modules/gear/consigliere/consigliere_list_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/gear/ui_adviser_info.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/ui_share_panel.h"
#include "framework/color_utils.h"
#include "game/modules/gear.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/consigliere/advance_panel.h"
#include "modules/gear/consigliere/advanced_panel.h"
#include "modules/gear/consigliere/consigliere_resolve_panel.h"

ConsigliereListPanel::ConsigliereListPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("bottom/albumBtn", TextWords::get(270101));    // 军师图鉴
  setText("bottom/resolveBtn", TextWords::get(270102));  // 军师遣散
  setText("bottom/advanceBtn", TextWords::get(270103));  // 军师进阶
  onTap(find("bottom/albumBtn"), &ConsigliereListPanel::onAlbum);
  onTap(find("bottom/resolveBtn"), &ConsigliereListPanel::onResolveMany);
  onTap(find("bottom/advanceBtn"), &ConsigliereListPanel::onAdvance);
  listen(AppEvent::PROXY_GET_CONINFO, &ConsigliereListPanel::updateView);
}

void ConsigliereListPanel::updateView() {
  constexpr int room = 200;  // the player reads this figure, but nothing stops him from having more advisers
  auto advisers = proxy<ConsigliereProxy>().getAllInfo();
  RichLabel::on(find("bottom/countTxt"))
      .setString({{{TextWords::get(270104)},  // 军师数量：
                   {std::to_string(advisers.size()), ColorUtils::wordGoodColor},
                   {"/" + std::to_string(room)}}});
  fillCells(list_, advisers, &ConsigliereListPanel::drawCell);
}

void ConsigliereListPanel::drawCell(AdviserCell& cell, const AdviserInfo& adviser) {
  const char* title = "";
  if (adviser.pos > 0) title = "images/newGui1/adviser_state2.png";  // 任职
  if (adviser.pos < 0) title = "images/newGui1/adviser_state.png";   // 出征
  AdviserCard::on(cell.card).show({.typeId = adviser.typeId, .stars = adviser.lv, .title = title, .showGround = true});
  onTap(cell.root, &ConsigliereListPanel::onAdviser, adviser.id);
}

void ConsigliereListPanel::onAdviser(Id id) {
  const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(id);
  if (!adviser) return;
  module().show<UIAdviserInfo>(AdviserInfoOpen{
      .adviser = *adviser,
      .actions = {{TextWords::get(Words::raiseStar), handler(this, &ConsigliereListPanel::onStarUp, id)},
                  {TextWords::get(Words::dismiss), handler(this, &ConsigliereListPanel::onResolve, id)},
                  {TextWords::get(270012), handler(this, &ConsigliereListPanel::onShare, id)}}});  // 分享
}

void ConsigliereListPanel::onStarUp(Id id) {
  const auto& advisers = proxy<ConsigliereProxy>();
  const AdviserInfo* adviser = advisers.getInfoById(id);
  if (!adviser) return;

  if (adviser->lv >= ConsigliereProxy::MOST_STARS) return say(270040);                     // 军师已升至最高星级
  if (!ConsigliereProxy::getLvData(adviser->typeId, adviser->lv + 1)) return say(270039);  // 该军师无法升星
  if (!advisers.isFreeAdviser(id)) return say(270076);                                     // 空闲的军师才能升星
  module().show<AdvancedPanel>(id);
}

void ConsigliereListPanel::onResolve(Id id) {
  if (!proxy<ConsigliereProxy>().isFreeAdviser(id)) return say(270079);  // 空闲的军师才能遣散
  module().show<ConsigliereTipsPanel>(AdviserResolve{.id = id});         // asks the player first
}

void ConsigliereListPanel::onShare(Id id, const Tap& tap) {
  UISharePanel::show(tap.widget, {.type = ChatShareType::ADVISER_TYPE, .id = id});
}

void ConsigliereListPanel::onAlbum() { GameUi::current().openModule(Modules::ConsigliereImgModule); }
void ConsigliereListPanel::onResolveMany() { module().show<ConsigliereResolvePanel>(); }
void ConsigliereListPanel::onAdvance() { module().showInstead<AdvancePanel>(*this); }
