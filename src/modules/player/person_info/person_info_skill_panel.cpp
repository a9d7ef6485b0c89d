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
int levelOf(int skill) { return proxy<SkillProxy>().getLevel(skill); }

bool isAnyLearnt() {
  return std::ranges::any_of(proxy<SkillProxy>().getSkillListData(),
                             [](const auto& skill) { return skill.second > 0; });
}

// What the next level of a skill takes.
struct Step {
  bool isLast = false;
  int playerLevel = 0, books = 0;

  explicit Step(int level) {
    struct Need {
      int item = 0, num = 0;
      FIELDS(item, num)
    };
    Row row = ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", level}});
    isLast = !ConfigDataManager::find(ConfigData::SkillLevelConfig, {{"skilllevel", level + 1}});
    playerLevel = row.num("captainlv");
    books = row.cell<Need>("itemneed").num;
  }

  bool isOpen() const { return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) >= playerLevel; }
};

}  // namespace

PersonInfoSkillPanel::PersonInfoSkillPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("foot/buyBtn"), &PersonInfoSkillPanel::onBuy);
  setText("foot/resetBtn/price/numTxt", std::to_string(GlobalConfig::skillResetPrice));
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PersonInfoSkillPanel::refresh);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &PersonInfoSkillPanel::refresh);
  listen(AppEvent::PROXY_SKILL_INFO_UPDATE, &PersonInfoSkillPanel::onSkill);
}

void PersonInfoSkillPanel::refresh() {
  const Table& skills = ConfigDataManager::table(ConfigData::SkillConfig);
  fillRows(list_, std::vector<Row>(skills.begin(), skills.end()), &PersonInfoSkillPanel::drawSkill);
  booksTxt_.setText(std::to_string(books()));
  offerOn(find("foot/resetBtn"), this, &PersonInfoSkillPanel::resetOffer);
  NodeUtils::setEnable(find("foot/resetBtn"), isAnyLearnt());  // else the player would pay for nothing
}

void PersonInfoSkillPanel::drawSkill(Line& line, const Row& skill, int index) {
  int id = skill.num("ID");
  int level = levelOf(id);
  Step next(level);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Skill, id}, {.showNum = false, .isTouchable = false});
  line.name.setText(skill.text("name"));
  line.level.setText(TextWords::get(Words::level, level));
  line.level.setX(line.name.x() + line.name.width() + 12);
  line.info.setText(skill.text("desc"));

  line.cost.setText(next.isLast ? "" : std::to_string(next.books));
  line.cost.setColor(books() >= next.books ? ColorUtils::wordGoodColor : ColorUtils::wordBadColor);
  line.book.setVisible(!next.isLast);
  line.up.setText(TextWords::get(next.isLast ? Words::topLevel : Words::raise));
  NodeUtils::setEnable(line.up, !next.isLast && next.isOpen());

  onHarmlessTap(line.root, &PersonInfoSkillPanel::onTip, skill);
  offerOn(line.up, this, &PersonInfoSkillPanel::nextLevelOffer, id);
  exposeToGuide("item" + std::to_string(index + 1), line.up);
}

void PersonInfoSkillPanel::onSkill(int raised) {
  refresh();
  int index = 0;
  for (Row row : ConfigDataManager::table(ConfigData::SkillConfig)) {
    Node* line = list_.item(index);
    ++index;
    if (row.num("ID") != raised) continue;

    say(542, row.text("name"));  // 战法“{}”提升成功
    if (!line) return;
    Node& icon = line->getOrAttach<Line>().icon;
    Effects::play("rpg-button", icon, {.once = true}).setPosition(icon.width() / 2, icon.height() / 2);
  }
}

void PersonInfoSkillPanel::onTip(const Row& skill) {
  UITip::show(handler(this, &PersonInfoSkillPanel::skillTip, skill));
}

UITip::Told PersonInfoSkillPanel::skillTip(const Row& skill) const {
  namespace colours = ColorUtils::commonColor;
  constexpr int size = ColorUtils::tipSize20;
  int level = levelOf(skill.num("ID"));
  Step next(level);
  std::string name(skill.text("name"));
  if (next.isLast) return {{{{TextWords::get(50101), size, colours::FuBiaoTi}}}, name};  // 战法已达最高等级

  auto need = [](bool isMet) { return isMet ? colours::Green : colours::Red; };
  return {{{{name, size, colours::White}, {TextWords::get(50100, level), size, colours::White}},  // Lv.{}
           {{std::string(skill.text("desc")), size, colours::MiaoShu}},
           {{TextWords::get(50102), size, colours::FuBiaoTi}},                         // 提升条件：
           {{TextWords::get(50103, next.playerLevel), size, need(next.isOpen())}},     // 主公等级达到{}级
           {{TextWords::get(50104, next.books), size, need(books() >= next.books)}}},  // 战法秘籍{}本
          name};
}

// Gold stands in for the books that lack.
std::optional<Offer> PersonInfoSkillPanel::nextLevelOffer(int skill) const {
  int level = levelOf(skill);
  int needed = Step(level).books;
  int missing = std::max(0, needed - books());
  int price = missing * kGoldPerBook;
  return Offer{.key = {skill},
               .level = level,
               .gold = price,
               .costs = {{GamePowerConfig::Item, SkillProxy::BOOK, needed - missing}},
               .content = missing > 0 ? TextWords::get(546, price) : "",  // 战法秘籍不足，是否花费{}元宝补足并提升？
               .onYes = handler([skill, missing] { proxy<SkillProxy>().levelUp(skill, missing > 0); })};
}

std::optional<Offer> PersonInfoSkillPanel::resetOffer() const {
  constexpr int price = GlobalConfig::skillResetPrice;
  if (!isAnyLearnt()) return {};
  return Offer{.key = {"skills"},
               .gold = price,                          // always asked: the player would lose all levels
               .content = TextWords::get(536, price),  // 是否花费{}元宝重置全部战法？\n已用的战法秘籍将会返还
               .onYes = handler([] { proxy<SkillProxy>().resetSkills(); })};
}

void PersonInfoSkillPanel::onBuy() { ModuleJumpManager::jump(Modules::ShopModule, "ShopGrowUpPanel"); }
