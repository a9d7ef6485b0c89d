#include "component/widget/army/ui_war_book_fight.h"

#include <set>

#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "game/proxy/war/battle_proxy.h"

void UIWarBookFight::updateUI(const Info& info) {
  static constexpr const char* formations[] = {"QiDao", "DaoQiang", "QiangGong"};
  static constexpr const char* skillIcons[] = {"XuanYun", "XiXue", "FanShang", "QuSan", "HuiXue", "RanShao"};
  auto pictureOf = [](const char* prefix, const auto& names, int number) {
    return prefix + std::string(nth(names, number)) + ".png";
  };

  root_.setVisible(true);
  const auto& whoIsFirst = BattleProxy::getFirstAtkArr();
  firstAtk_.setVisible(info.isShowFirstAtkUI);
  const bool isKnown = info.sequenceIcon <= int(whoIsFirst.size());  // else the text stays as it is; 0 counts as 1
  if (isKnown) firstAtk_.setText(nth(whoIsFirst, info.sequenceIcon));

  Row book = ConfigDataManager::find(ConfigData::WarBookFightConfig, info.warBookFightId);
  formation_.setVisible(bool(book));
  for (size_t i = 0; i < std::size(skills_); ++i) {
    Skill& skill = skills_[i];
    skill.root.setVisible(bool(book));
    if (!book) continue;

    std::string column = "skill" + std::to_string(i + 1);
    TextureManager::updateImageView(skill.icon,
                                    pictureOf("images/newGui1/IconShuXing", skillIcons, book.num(column + "Icon")));
    skill.name.setText(book.text(column + "Name"));
    skill.level.setText(std::to_string(info.skillLevel[i]) + TextWords::get(290008));  // 级
  }
  if (book)
    TextureManager::updateImageView(formation_, pictureOf("images/newGui1/TxtZhen", formations, book.num("icon")));
}

// A formation wants certain arms and no others, however many men of each.
void UIWarBookFight::updateUIBySelfData(const TeamSlots& team) {
  std::set<int> arms;
  for (const TeamSlot& slot : team)
    if (slot.isSoldiers()) arms.insert(ConfigDataManager::find(ConfigData::ArmKindsConfig, slot.typeid_).num("type"));

  auto books = ConfigDataManager::table(ConfigData::WarBookFightConfig).filter([&arms](Row book) {
    const auto& wanted = book.cells<int>("soldier1");
    return std::set<int>(wanted.begin(), wanted.end()) == arms;
  });
  bool isEarned = !books.empty() && proxy<RoleProxy>().isOpen(FunctionId::TALENTS);
  root_.setVisible(isEarned);
  if (!isEarned) return;

  auto levelOf = [](int talent) {
    const TalentInfo* learnt = proxy<TalentProxy>().getTalentInfoById(talent);
    return learnt ? learnt->talentLv : 0;
  };
  Row book = books.front();
  updateUI({.warBookFightId = book.num("ID"),
            .skillLevel = {levelOf(book.num("skill1")), levelOf(book.num("skill2"))},
            .sequenceIcon = proxy<TalentProxy>().getCurSequenceIcon()});
}
