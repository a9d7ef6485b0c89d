#include "modules/player/person_info/person_info_module.h"

#include "game/function_shield_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/social/comment_proxy.h"
#include "game/say.h"
#include "modules/player/person_info/person_info_build_panel.h"
#include "modules/player/person_info/person_info_details_panel.h"
#include "modules/player/person_info/person_info_mr_reward_panel.h"
#include "modules/player/person_info/person_info_skill_panel.h"
#include "modules/player/person_info/person_info_talent_panel.h"
#include "modules/player/person_info/person_info_talent_tip_panel.h"

PersonInfoModule::PersonInfoModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<PersonInfoPanel, PersonInfoMRRewardPanel, PersonInfoTalentTipPanel>();
  listen(AppEvent::PROXY_PROMOTED, &PersonInfoModule::onPromoted);
}

void PersonInfoModule::onOpenModule(const ExtraMsg&) {
  proxy<PromotionProxy>().askPrestigeState();
  proxy<SkillProxy>().isLevelUpSkill();  // renews the hint that a skill can be raised
}

void PersonInfoModule::onPromoted(const Promotion& promotion) {
  switch (promotion.kind) {
    case Promotion::LEVEL:
      return;  // a new level has a screen of its own
    case Promotion::MILITARY_RANK:
      return say(537);  // 军衔提升成功
    case Promotion::PROSPERITY:
      return say(538);  // 繁荣度已恢复
    case Promotion::COMMAND:
      return say(540, promotion.gain);  // 统率提升成功，每个位置带兵+{}
    case Promotion::PRESTIGE:
      return say(561, promotion.gain);  // 受封成功，声望+{}
  }
}

PersonInfoPanel::PersonInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("information");
  frame().setHtmlStr("html/help_player.html");
  frame().setCommentHandle(handler(this, &PersonInfoPanel::onComment));

  tabs_.add<PersonInfoDetailsPanel>(TextWords::get(503));  // 详情
  tabs_.add<PersonInfoSkillPanel>(TextWords::get(504));    // 战法
  tabs_.add<PersonInfoBuildPanel>(TextWords::get(505));    // 建筑
  if (!FunctionShieldConfig::isShield(FunctionShield::TALENT))
    tabs_.add<PersonInfoTalentPanel>(TextWords::get(570));  // 兵书

  tabs_.condition = handler(this, &PersonInfoPanel::isUnlockedOrSay);
  tabs_.strip().onSelected = handler(this, &PersonInfoPanel::onTab);
  listen(AppEvent::PROXY_UPDATE_ICON_EFFECT, &PersonInfoPanel::updateLevelUpTip);
}

bool PersonInfoPanel::isUnlockedOrSay(std::string_view panel) const {
  return panel != PersonInfoTalentPanel::NAME || proxy<RoleProxy>().isOpenOrSay(FunctionId::TALENTS);
}

void PersonInfoPanel::updateLevelUpTip() {
  tabs_.strip().setLevelUp(tabs_.indexOf(PersonInfoSkillPanel::NAME), proxy<SkillProxy>().isEffectTip());
}

// Players can comment on what the other tabs show, but not on themselves.
void PersonInfoPanel::onTab() { frame().setCommentVisible(tabs_.getCurPanelName() != PersonInfoDetailsPanel::NAME); }

void PersonInfoPanel::onComment() {
  std::string_view panel = tabs_.getCurPanelName();
  CommentSubject subject = CommentSubject::TALENT;
  if (panel == PersonInfoSkillPanel::NAME) subject = CommentSubject::SKILL;
  if (panel == PersonInfoBuildPanel::NAME) subject = CommentSubject::BUILDING;
  CommentProxy::toCommentModule(subject);
}
