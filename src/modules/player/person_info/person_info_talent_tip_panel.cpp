#include "modules/player/person_info/person_info_talent_tip_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/buying_missing.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/building_config.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "game/say.h"
#include "game/words.h"

PersonInfoTalentTipPanel::PersonInfoTalentTipPanel(const PanelPlace& place) : BasicPanel(place) {
  onGuardedTap(useBtn_, &PersonInfoTalentTipPanel::putToUse);
  listen(AppEvent::PROXY_TALENT_UPDATE_SINGLE, &PersonInfoTalentTipPanel::onLevelRaised);
  listen(AppEvent::PROXY_TALENT_UPDATE, &PersonInfoTalentTipPanel::refresh);
  listen(AppEvent::PROXY_TALENT_USED, &PersonInfoTalentTipPanel::onPutToUse);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &PersonInfoTalentTipPanel::refresh);
  listen(AppEvent::BUILDING_LEVEL_UP, &PersonInfoTalentTipPanel::refresh);  // a new level may open talents
}

void PersonInfoTalentTipPanel::onShowHandler() {
  refresh();
  moveFromUnderThumb(levelUpBtn_);
}

void PersonInfoTalentTipPanel::refresh() {
  Talent talent(TalentProxy::getWarBookConfById(talentId_));
  setTitle(talent.name());
  TextureManager::updateImageView(icon_, talent.picture());
  TextureManager::updateImageView(iconFrame_, talent.framePicture());
  showText(talent);
  showNeeds(talent);
  stamp_.setVisible(!talent.next);

  useBtn_.setVisible(talent.isFormation && talent.level > 0);
  levelUpBtn_.setVisible(talent.canRise() || !useBtn_.isVisible());  // if nothing can be raised, it closes the popup
  levelUpBtn_.setText(TextWords::get(talent.canRise() ? Words::raise : Words::ok));
  if (talent.canRise()) {
    offerOn(levelUpBtn_, this, &PersonInfoTalentTipPanel::nextLevelOffer);
  } else {
    onTap(levelUpBtn_, &PersonInfoTalentTipPanel::close);
  }
  useBtn_.setText(TextWords::get(208));  // 启用
  NodeUtils::setGray(useBtn_, talent.isInUse);

  bool isOneButton = levelUpBtn_.isVisible() != useBtn_.isVisible();
  float middle = getPanelRoot().width() / 2;
  float aside = 130;
  useBtn_.setX(isOneButton ? middle : middle - aside);
  levelUpBtn_.setX(isOneButton ? middle : middle + aside);
}

void PersonInfoTalentTipPanel::showText(const Talent& talent) {
  std::string level = TextWords::get(573) + std::to_string(talent.level);                       // 当前等级：
  if (talent.canRise()) level += " " + TextWords::get(579) + std::to_string(talent.level + 1);  // →
  levelTxt_.setText(talent.isOpen || talent.level > 0 ? level : TextWords::get(582));           // 尚未领悟
  levelTxt_.setColor(talent.isOpen ? levelTxt_.ownColor() : ColorUtils::wordBadColor);

  bool isTop = !talent.next;
  int caption = talent.canRise() ? 575 : 574;                       // 下一等级 / 兵法要义
  if (isTop) caption = talent.isFormation ? 583 : Words::topLevel;  // 阵法已大成
  captionTxt_.setText(TextWords::get(caption));

  // Of the talent's own row, `info` is for one that is still closed, `show` for one at the highest level.
  const Row& described = talent.canRise() ? talent.next : talent.row;
  RichLabel::on(infoTxt_).setString(described.cells<RichLine>(isTop ? "show" : "info"));
}

// Shows what the next level costs, or what opens a talent that is still closed.
void PersonInfoTalentTipPanel::showNeeds(const Talent& talent) {
  costPanel_.setVisible(talent.canRise());
  needsTxt_.setVisible(talent.next && !talent.isOpen);
  costs_.showCentred(talent.canRise() ? talent.next.cells<RewardItem>("talentCost") : std::vector<RewardItem>());
  if (!needsTxt_.isVisible()) return;

  auto needText = [](const std::string& name, int level, bool isMet) {
    return RichText(fmt::format("{} {}级{}", name, level, isMet ? "(√)" : "(×)"), ColorUtils::enoughColor(isMet));
  };
  auto talentText = [&](const Talent::Need& need) {
    const std::string name(TalentProxy::getWarBookConfById(need.id).text("name"));
    return needText(name, need.level, need.isMet());
  };

  RichLabelLines lines;
  int number = 0;
  for (const Talent::Need& need : talent.needs()) {
    ++number;
    lines.push_back({{TextWords::get(576, number)}, talentText(need)});  // 条件{}：
  }
  // Where another talent will do instead, the table asks for only one: a single line names both.
  for (const Talent::Need& other : talent.others())
    if (!lines.empty()) lines.back().insert(lines.back().end(), {RichText(" 或 "), talentText(other)});

  if (const Talent::Need& building = talent.building(); building.id > 0) {
    ++number;
    lines.push_back({{TextWords::get(576, number)},  // 条件{}：
                     needText(BuildingConfig::name(building.id), building.level, talent.hasBuilding())});
  }
  RichLabel::on(needsTxt_).setString(lines);
}

void PersonInfoTalentTipPanel::onLevelRaised(int talentId) {
  refresh();
  if (talentId != talentId_) return;

  bool isLarge = TalentProxy::getWarBookConfById(talentId_).num("effectShow") > 0;
  Effects::play(isLarge ? "rpg-zhanfashengjiyuan" : "rpg-zhanfashengjifenxing", getPanelRoot(), {.once = true})
      .setPosition(icon_.position());
}

std::optional<Offer> PersonInfoTalentTipPanel::nextLevelOffer() const {
  Talent talent(TalentProxy::getWarBookConfById(talentId_));
  if (!talent.canRise()) return {};
  return offerForMissing({.key = {talentId_},
                          .level = talent.level,
                          .onYes = handler([id = talentId_] { proxy<TalentProxy>().levelUp(id); }),
                          .whyNot = talent.isClassFull ? 590 : 0},           // 本层可领悟的兵法已满
                         talent.next.cells<RewardItem>("talentCost"), 593);  // {}不足，是否花费{}元宝购买{}并提升？
}

void PersonInfoTalentTipPanel::putToUse() {
  const Talent talent(TalentProxy::getWarBookConfById(talentId_));
  if (talent.isInUse) return say(210);  // 该阵法正在使用
  proxy<TalentProxy>().use(talentId_);
}
