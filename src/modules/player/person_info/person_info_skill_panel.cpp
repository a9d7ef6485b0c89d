#include "modules/player/person_info/person_info_skill_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/trade.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kGoldPerBook = 9;

int books() { return proxy<ItemProxy>().getItemNumByType(SkillProxy::BOOK); }
int levelOf(int skillId) { return proxy<SkillProxy>().getLevel(skillId); }

bool isAnyLearnt() {
  return std::ranges::any_of(proxy<SkillProxy>().getSkillListData(),
                             [](const auto& skill) { return skill.second > 0; });
}

// What it takes to raise a skill above a level.
struct LevelNeeds {
  bool isHighest = false;  // there is no level above it
  int playerLevel = 0, books = 0;

  explicit LevelNeeds(int level) {
    struct Need {
      int item = 0, num = 0;
      FIELDS(item, num)
    };
    Row row = ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", level}});
    isHighest = !ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", level + 1}});
    playerLevel = row.num("captainlv");
    books = row.cell<Need>("itemneed").num;
  }

  bool hasPlayerLevel() const {
    return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >= playerLevel;
  }
};

}  // namespace

PersonInfoSkillPanel::PersonInfoSkillPanel(const PanelPlace& place) : BasicPanel(place) {
  onGuardedTap(find("foot/buyBtn"), &PersonInfoSkillPanel::openShop);
  setText("foot/resetBtn/price/numTxt", std::to_string(GlobalConfig::skillResetPrice));
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PersonInfoSkillPanel::refresh);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &PersonInfoSkillPanel::refresh);
  listen(AppEvent::PROXY_SKILL_INFO_UPDATE, &PersonInfoSkillPanel::onSkillsChanged);
}

void PersonInfoSkillPanel::refresh() {
  fillRows(list_, ConfigDataManager::filter(ConfigData::SkillConfig, {}), &PersonInfoSkillPanel::drawSkill);
  booksTxt_.setText(std::to_string(books()));
  offerOn(find("foot/resetBtn"), this, &PersonInfoSkillPanel::resetOffer);
  NodeUtils::setEnable(find("foot/resetBtn"), isAnyLearnt());  // without one, a reset would cost gold for nothing
}

void PersonInfoSkillPanel::drawSkill(Line& line, const Row& skill, int index) {
  constexpr float gapAfterName = 12;
  int id = skill.num("ID");
  int level = levelOf(id);
  LevelNeeds needs(level);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Skill, id}, {.showNum = false, .isTouchable = false});
  line.name.setText(skill.text("name"));
  line.level.setText(TextWords::get(Words::level, level));
  line.level.setX(line.name.x() + line.name.width() + gapAfterName);
  line.info.setText(skill.text("desc"));

  line.cost.setText(needs.isHighest ? "" : std::to_string(needs.books));
  line.cost.setColor(ColorUtils::enoughColor(books() >= needs.books));
  line.book.setVisible(!needs.isHighest);
  line.up.setText(TextWords::get(needs.isHighest ? Words::topLevel : Words::raise));
  NodeUtils::setEnable(line.up, !needs.isHighest && needs.hasPlayerLevel());

  onTap(line.root, &PersonInfoSkillPanel::showSkillTip, skill);
  offerOn(line.up, this, &PersonInfoSkillPanel::nextLevelOffer, id);
  exposeToGuide("item" + std::to_string(index + 1), line.up);
}

// After a reset `raisedId` is 0, which no skill has.
void PersonInfoSkillPanel::onSkillsChanged(int raisedId) {
  refresh();
  int index = 0;
  for (Row skill : ConfigDataManager::table(ConfigData::SkillConfig)) {
    if (skill.num("ID") == raisedId) showRaised(skill, list_.item(index));
    ++index;
  }
}

void PersonInfoSkillPanel::showRaised(const Row& skill, Node* line) {
  say(542, skill.text("name"));  // 战法“{}”提升成功
  if (!line) return;
  Node& icon = line->getOrAttach<Line>().icon;
  Effects::playInMiddle("rpg-button", icon, {.once = true});
}

void PersonInfoSkillPanel::showSkillTip(const Row& skill) {
  UITip::show(handler(this, &PersonInfoSkillPanel::skillTip, skill));
}

UITip::Content PersonInfoSkillPanel::skillTip(const Row& skill) const {
  namespace colours = ColorUtils::commonColor;
  using ColorUtils::enoughColor;
  constexpr int size = ColorUtils::tipSize20;
  int level = levelOf(skill.num("ID"));
  LevelNeeds needs(level);
  std::string name(skill.text("name"));
  if (needs.isHighest) {
    const RichText highest(TextWords::get(50101), size, colours::FuBiaoTi);  // 战法已达最高等级
    return {{{highest}}, name};
  }

  const RichLabelLines lines = {
      {{name, size, colours::White}, {TextWords::get(50100, level), size, colours::White}},  // Lv.{}
      {{std::string(skill.text("desc")), size, colours::MiaoShu}},
      {{TextWords::get(50102), size, colours::FuBiaoTi}},                                       // 提升条件：
      {{TextWords::get(50103, needs.playerLevel), size, enoughColor(needs.hasPlayerLevel())}},  // 主公等级达到{}级
      {{TextWords::get(50104, needs.books), size, enoughColor(books() >= needs.books)}}};       // 战法秘籍{}本
  return {lines, name};
}

// Gold pays for the books that the player lacks.
std::optional<Offer> PersonInfoSkillPanel::nextLevelOffer(int skillId) const {
  int level = levelOf(skillId);
  int needed = LevelNeeds(level).books;
  int missing = std::max(0, needed - books());
  int price = missing * kGoldPerBook;
  return Offer{.key = {skillId},
               .level = level,
               .gold = price,
               .costs = {{GamePowerConfig::Item, SkillProxy::BOOK, needed - missing}},
               .content = missing > 0 ? TextWords::get(546, price) : "",  // 战法秘籍不足，是否花费{}元宝补足并提升？
               .onYes = handler([skillId, missing] { proxy<SkillProxy>().levelUp(skillId, missing > 0); })};
}

std::optional<Offer> PersonInfoSkillPanel::resetOffer() const {
  constexpr int price = GlobalConfig::skillResetPrice;
  if (!isAnyLearnt()) return {};
  return Offer{.key = {"skills"},
               .gold = price,                          // the question is always asked, as all levels are lost
               .content = TextWords::get(536, price),  // 是否花费{}元宝重置全部战法？\n已用的战法秘籍将会返还
               .onYes = handler([] { proxy<SkillProxy>().resetSkills(); })};
}

void PersonInfoSkillPanel::openShop() { ModuleJumpManager::jump(Modules::ShopModule, "ShopGrowUpPanel"); }
