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

enum Layer { POSTS, BESIDE, SELECTED, PANE };  // the chosen post stays in reach while its candidates are shown

Row rowOf(int post) { return ConfigDataManager::find(ConfigData::InteriorConfig, post); }

bool isLocked(int post) {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < rowOf(post).num("openlv");
}

std::string lockText(int post) { return TextWords::get(270058, rowOf(post).num("openlv")); }  // {}级开放

}  // namespace

ConsigliereForeignPanel::ConsigliereForeignPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int post = 1; post <= postCount; ++post) {
    Post& shown = posts_[size_t(post - 1)];
    onHarmlessTap(shown.root, &ConsigliereForeignPanel::onPost, post);
    onTap(shown.relieve, &ConsigliereForeignPanel::onRelieve, post);
  }

  beside_.setZ(BESIDE);
  pane_.setZ(PANE);
  onHarmlessTap(beside_, &ConsigliereForeignPanel::onBeside, {}, {.mute = true});
  setText("grid/pane/hintTxt", TextWords::get(270083));  // 点击军师即可任命
  listen(AppEvent::PROXY_GET_CONINFO, &ConsigliereForeignPanel::updateForeign);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ConsigliereForeignPanel::updateForeign);  // a new level may open posts
}

void ConsigliereForeignPanel::leavePost() {
  selected_ = 0;
  beside_.setVisible(false);
  pane_.setVisible(false);
}

void ConsigliereForeignPanel::updateForeign() {
  for (int post = 1; post <= postCount; ++post) drawPost(post);
  if (!pane_.isVisible()) return;

  bool isAnybodyLeft = !proxy<ConsigliereProxy>().getForeignSelectList().empty();
  beside_.setVisible(isAnybodyLeft);
  pane_.setVisible(isAnybodyLeft);
  if (isAnybodyLeft) drawCandidates();
}

void ConsigliereForeignPanel::drawPost(int post) {
  Post& shown = posts_[size_t(post - 1)];
  const AdviserInfo* holder = proxy<ConsigliereProxy>().getPosInfoByPos(post);
  AdviserCard::on(shown.card)
      .show({.typeId = holder ? holder->typeId : 0,
             .stars = holder ? holder->lv : 0,
             .title = "images/consigliere/tit2_" + std::to_string(post) + ".png",
             .showSkills = false});

  const std::string bonus = holder ? " " + ConsigliereProxy::getForeignAddVul(holder->typeId, post) : "";
  shown.info.setText(std::string(rowOf(post).text("info")) + bonus);
  shown.benefit.setVisible(!holder);
  shown.locked.setVisible(isLocked(post));
  shown.lock.setText(lockText(post));

  shown.selected.setVisible(post == selected_);
  shown.relieve.setVisible(post == selected_ && holder);
  shown.relieve.dropPressIfChanged({.key = {holder ? int64_t(holder->id.value) : 0}});
  shown.root.setZ(post == selected_ ? SELECTED : POSTS);
}

void ConsigliereForeignPanel::select(int post) {
  leavePost();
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
  float away = (post.height() + pane_.height()) / 2 + gap;
  pane_.setY(post.y() + (isBelow ? -away : away));

  Node& arrow = pane_.find("arrow");
  arrow.setX(post.x() - pane_.box().x);
  arrow.setY(isBelow ? pane_.height() : 0);
  arrow.setRotation(isBelow ? 180 : 0);

  beside_.setVisible(true);
  pane_.setVisible(true);
  drawCandidates();
  list_.jumpToTop();
}

void ConsigliereForeignPanel::drawCandidates() {
  setText("grid/pane/titleTxt", rowOf(selected_).text("info"));
  fillRows(list_, proxy<ConsigliereProxy>().getForeignSelectList(), &ConsigliereForeignPanel::drawCandidate);
}

void ConsigliereForeignPanel::drawCandidate(Candidate& cell, const AdviserInfo& adviser) {
  UIIcon& icon = UIIcon::on(cell.icon);
  icon.updateData({GamePowerConfig::Counsellor, adviser.typeId, 1}, {.showNum = false, .isTouchable = false});
  icon.writeName(cell.name);
  ComponentUtils::renderStar(cell.stars, adviser.lv, ConsigliereProxy::MOST_STARS);
  cell.value.setText(ConsigliereProxy::getForeignAddVul(adviser.typeId, selected_));
  cell.value.setColor(cell.name.color());
  onTap(cell.root, &ConsigliereForeignPanel::onAppoint, adviser.id);
}

void ConsigliereForeignPanel::onAppoint(Id adviser) { proxy<ConsigliereProxy>().appoint(adviser, selected_); }
void ConsigliereForeignPanel::onRelieve(int post) { proxy<ConsigliereProxy>().relieve(post); }
