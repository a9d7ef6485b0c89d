#include "component/widget/legion/ui_legion_info.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_head_img.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/effect.h"

std::string legionTerms(int level, int64_t capacity) {
  std::string terms;
  if (level > 0) terms = TextWords::get(3109, level);  // 主公{}级
  if (level > 0 && capacity > 0) terms += "  ";
  if (capacity > 0) terms += TextWords::get(3110, StringUtils::formatNumberByK3(double(capacity)));  // 战力{}
  return terms.empty() ? TextWords::get(Words::none) : terms;
}

std::string legionJoinWay(int joinType) {
  constexpr int beforeJoinTypes = 3110;
  return TextWords::get(beforeJoinTypes + std::clamp<int>(joinType, LegionMineInfo::FREE, LegionMineInfo::APPROVED));
}

std::string legionRank(int rank) { return TextWords::get(rank > 0 ? Words::rank : Words::notRanked, rank); }

std::string unnamedJob(int customJob) {
  constexpr int lockedTexts = 3000;  // plus the job's number: 同盟3级开放 and so on, for the second to the fourth
  return TextWords::get(proxy<LegionProxy>().isJobOpen(customJob) ? 3105 : lockedTexts + customJob);  // 未命名
}

bool isViceLegion(const LegionShortInfo& info) {
  const auto& viceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion();
  const LordCityHost* host = viceChoice ? proxy<LordCityProxy>().getCityHostById(viceChoice->cityId) : nullptr;
  return host && host->viceLegion == info.name;
}

std::string legionButtonText(const LegionShortInfo& info) {
  const bool isViceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion().has_value();
  if (isViceChoice) return TextWords::get(isViceLegion(info) ? 370070 : 370069);  // 当前副盟 / 选为副盟
  return TextWords::get(info.applyState == 1 ? 3125 : 3124);                      // 取消申请 / 申请加入
}

void showLegionActivity(Sprite& light, int oomph) {
  light.setVisible(oomph > 0);
  if (oomph > 0) TextureManager::updateImageView(light, fmt::format("images/legionScene/activeLevel_{}.png", oomph));
}

void LegionRow::show(const LegionShortInfo& info) {
  ComponentUtils::renderPlace(medal, rank, info.rank);
  name.setText(info.name);
  level.setText(TextWords::get(Words::level, info.level));
  members.setText(fmt::format("{}/{}", info.curNum, info.maxNum));
  power.setText(StringUtils::formatNumberByK(double(info.capacity)));
}

UILegionInfo::UILegionInfo(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3155));  // 同盟信息
  listen(AppEvent::PROXY_LEGION_INFO_INIT, &UILegionInfo::onLegions);
  listen(AppEvent::PROXY_LEGION_DETAIL, &UILegionInfo::onDetail);
  onGuardedTap(applyBtn_, &UILegionInfo::onApply);
}

void UILegionInfo::setSubject(const LegionShortInfo& info) {
  detail_.reset();
  showFacts(info);

  for (const char* awaited : {"leaderTxt", "joinTxt", "termsTxt", "scroll/noticeTxt"}) setText(awaited, "");
  find("head")->setVisible(false);
  find<Effect>("scroll/awaited").load("shared/awaited");

  showButton();
  moveFromUnderThumb(applyBtn_);
  proxy<LegionProxy>().askDetail(info.id);
}

void UILegionInfo::showFacts(const LegionShortInfo& info) {
  info_ = info;
  setText("nameTxt", info.name);
  setText("facts/rankTxt", legionRank(info.rank));
  setText("facts/levelTxt", TextWords::get(Words::level, info.level));
  setText("facts/memberTxt", fmt::format("{}/{}", info.curNum, info.maxNum));
  setText("facts/powerTxt", StringUtils::formatNumberByK(double(info.capacity)));
}

// The legion may have been dissolved while its card is open, or have answered the player.
void UILegionInfo::onLegions() {
  const auto& legions = proxy<LegionProxy>().getLegionApplyList();
  if (!legions) return;
  const LegionShortInfo* now = lookUp(*legions, info_.id, &LegionShortInfo::id);
  if (!now) return hide();

  showFacts(*now);
  showButton();
}

// The details may be those of the legion that was looked at before.
void UILegionInfo::onDetail(const LegionDetailInfo& detail) {
  if (detail.id != info_.id) return;

  detail_ = detail;
  info_.applyState = detail.applyState;

  find<Effect>("scroll/awaited").load("");
  find("head")->setVisible(true);
  UIHeadImg::on(find("head"))
      .updateData({.icon = detail.iconId, .pendant = detail.pendantId, .playerId = detail.playerId});

  setText("leaderTxt", detail.leaderName);
  setText("joinTxt", legionJoinWay(detail.joinType));
  setText("termsTxt", legionTerms(detail.joinCond1, detail.joinCond2));
  setText("scroll/noticeTxt", detail.notice.empty() ? TextWords::get(Words::noLegionDeclaration) : detail.notice);

  showButton();
}

void UILegionInfo::showButton() {
  // None if the player looks for a legion to join.
  const auto& viceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion();
  bool isEnabled = detail_.has_value();
  if (viceChoice) isEnabled = !isViceLegion(info_) && viceChoice->hostLegion != info_.name;
  applyBtn_.setText(legionButtonText(info_));
  NodeUtils::setEnable(applyBtn_, isEnabled);
}

bool UILegionInfo::meetsTermsOrSay() const {
  const auto& role = proxy<RoleProxy>();
  bool hasLevel = role.getRoleAttrValue(PlayerPowerDefine::POWER_level) >= detail_->joinCond1;
  bool hasPower = role.getRoleAttrValue(PlayerPowerDefine::POWER_highestCapacity) >= detail_->joinCond2;
  if (!hasLevel && !hasPower) {
    say(3147, info_.name, detail_->joinCond1, detail_->joinCond2);  // 加入{}需要主公达到{}级，战力达到{}
  } else if (!hasLevel) {
    say(3145, info_.name, detail_->joinCond1);  // 加入{}需要主公达到{}级
  } else if (!hasPower) {
    say(3146, info_.name, detail_->joinCond2);  // 加入{}需要战力达到{}
  }
  return hasLevel && hasPower;
}

void UILegionInfo::onApply() {
  const auto& role = proxy<RoleProxy>();
  auto& legions = proxy<LegionProxy>();
  if (proxy<LordCityAffairsProxy>().isSetChildLegion()) return appointVice();
  if (role.hasLegion()) return say(3157, role.getLegionName());  // 您已是{}的一员
  if (!detail_) return;

  bool hasApplied = info_.applyState == 1;
  if (!hasApplied && !meetsTermsOrSay()) return;
  const bool isSent = hasApplied ? legions.withdraw(info_.id) : legions.apply(info_.id);
  if (isSent) hide();
}

void UILegionInfo::appointVice() {
  auto& affairs = proxy<LordCityAffairsProxy>();
  if (affairs.appointChildLegion(affairs.isSetChildLegion()->cityId, int64_t(info_.id.value))) hide();
}
