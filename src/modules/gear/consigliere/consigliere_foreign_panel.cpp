#include "modules/gear/consigliere/consigliere_foreign_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/component_utils.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "modules/gear/consigliere/consigliere_recruits_panel.h"
#include "platform/scene/touch_area.h"

namespace {

// From back to front. A tap on the chosen post is still one on the post, not on the area that closes its candidates.
enum Layer { POSTS, CLOSE_AREA, SELECTED, PANE };

Row rowOf(int post) { return ConfigDataManager::find(ConfigData::InteriorConfig, post); }

bool isLocked(int post) {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < rowOf(post).num("openlv");
}

std::string lockText(int post) { return TextWords::get(270058, rowOf(post).num("openlv")); }  // {}级开放

}  // namespace

ConsigliereForeignPanel::ConsigliereForeignPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int post = 1; post <= postCount; ++post) {
    Post& widgets = posts_[size_t(post - 1)];
    onTap(widgets.root, &ConsigliereForeignPanel::onPost, post);
    onGuardedTap(widgets.relieve, &ConsigliereForeignPanel::onRelieve, post);
  }

  closeArea_.setZ(CLOSE_AREA);
  pane_.setZ(PANE);
  onTap(closeArea_, &ConsigliereForeignPanel::onCloseArea, {}, {.mute = true});
  setText("grid/pane/hintTxt", TextWords::get(270083));  // 点击军师即可任命
  listen(AppEvent::PROXY_GET_CONINFO, &ConsigliereForeignPanel::updateForeign);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ConsigliereForeignPanel::updateForeign);  // a new level may open posts
}

void ConsigliereForeignPanel::deselect() {
  selected_ = 0;
  closeArea_.setVisible(false);
  pane_.setVisible(false);
}

void ConsigliereForeignPanel::updateForeign() {
  for (int post = 1; post <= postCount; ++post) drawPost(post);
  if (!pane_.isVisible()) return;

  bool isAnybodyLeft = !proxy<ConsigliereProxy>().getForeignSelectList().empty();
  closeArea_.setVisible(isAnybodyLeft);
  pane_.setVisible(isAnybodyLeft);
  if (isAnybodyLeft) drawCandidates();
}

void ConsigliereForeignPanel::drawPost(int post) {
  Post& widgets = posts_[size_t(post - 1)];
  const AdviserInfo* holder = proxy<ConsigliereProxy>().getPosInfoByPos(post);
  AdviserCard::on(widgets.card)
      .show({.typeId = holder ? holder->typeId : 0,
             .stars = holder ? holder->lv : 0,
             .title = "images/consigliere/tit2_" + std::to_string(post) + ".png",
             .showSkills = false});

  const std::string bonus = holder ? " " + ConsigliereProxy::getForeignAddVul(holder->typeId, post) : "";
  widgets.info.setText(std::string(rowOf(post).text("info")) + bonus);
  widgets.benefit.setVisible(!holder);
  widgets.locked.setVisible(isLocked(post));
  widgets.lock.setText(lockText(post));

  widgets.selected.setVisible(post == selected_);
  widgets.relieve.setVisible(post == selected_ && holder);
  const int64_t holderId = holder ? int64_t(holder->id.value) : 0;
  widgets.relieve.dropPressIfChanged({.key = {holderId}});
  widgets.root.setZ(post == selected_ ? SELECTED : POSTS);
}

void ConsigliereForeignPanel::select(int post) {
  deselect();
  selected_ = post;
  updateForeign();
}

void ConsigliereForeignPanel::onPost(int post) {
  if (isLocked(post)) return GameUi::current().showSysMessage(lockText(post));
  select(post);
  const auto& advisers = proxy<ConsigliereProxy>();
  if (!advisers.getForeignSelectList().empty()) return openPane();
  say(270084);  // 没有可以任命的军师
  if (advisers.getAdvisers().empty()) module().getMainPanel()->selectTab(ConsigliereRecruitsPanel::NAME);
}

// The candidates open beneath a post of the first row, but above a post of any other row.
void ConsigliereForeignPanel::openPane() {
  constexpr int perRow = 3;
  constexpr float gap = 8;
  const Node& post = posts_[size_t(selected_ - 1)].root;
  bool isBelow = selected_ <= perRow;
  float distance = (post.height() + pane_.height()) / 2 + gap;
  pane_.setY(post.y() + (isBelow ? -distance : distance));

  Node& arrow = pane_.find("arrow");
  arrow.setX(post.x() - pane_.box().x);
  arrow.setY(isBelow ? pane_.height() : 0);
  arrow.setRotation(isBelow ? 180 : 0);

  closeArea_.setVisible(true);
  pane_.setVisible(true);
  drawCandidates();
  list_.jumpToTop();
}

void ConsigliereForeignPanel::drawCandidates() {
  setText("grid/pane/titleTxt", rowOf(selected_).text("info"));
  fillRows(list_, proxy<ConsigliereProxy>().getForeignSelectList(), &ConsigliereForeignPanel::drawCandidate);
}

void ConsigliereForeignPanel::drawCandidate(Candidate& cell, const AdviserInfo& adviser) {
  UIIcon::on(cell.icon).updateWithName({GamePowerConfig::Counsellor, adviser.typeId, 1}, cell.name,
                                       {.showNum = false, .isTouchable = false});
  ComponentUtils::renderStar(cell.stars, adviser.lv, ConsigliereProxy::MOST_STARS);
  cell.value.setText(ConsigliereProxy::getForeignAddVul(adviser.typeId, selected_));
  cell.value.setColor(cell.name.color());
  onGuardedTap(cell.root, &ConsigliereForeignPanel::onAppoint, adviser.id);
}

void ConsigliereForeignPanel::onAppoint(Id adviser) { proxy<ConsigliereProxy>().appoint(adviser, selected_); }
void ConsigliereForeignPanel::onRelieve(int post) { proxy<ConsigliereProxy>().relieve(post); }
