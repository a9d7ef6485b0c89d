#include "component/widget/army/ui_soldier_info.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/nth.h"
#include "game/player_power_define.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/text_words.h"
#include "platform/core/whole.h"

namespace {

using Power = SoldierDefine;
constexpr int kBeforeNames = 7000;  // the text with a value's name has this number plus the value's id
constexpr int SKILL = 30;           // the skill is shown like a value with this id

// Each value with its column of ArmKindsConfig. Those without a column begin at 0.
constexpr std::pair<int, const char*> kFacts[] = {
    {Power::POWER_hpMax, "hpmax"},       {Power::POWER_atk, "atk"},
    {Power::POWER_hitRate, "hitRate"},   {Power::POWER_dodgeRate, "dodgeRate"},
    {Power::POWER_critRate, "critRate"}, {Power::POWER_defRate, "defRate"},
    {Power::POWER_wreck, "wreck"},       {Power::POWER_defend, "defend"},
    {Power::POWER_critdam, ""},          {Power::POWER_tenacity, ""},
    {Power::POWER_damHurt, ""},          {Power::POWER_damArmor, ""},
    {Power::POWER_load, "load"}};

std::string nameOf(int id) {
  bool isLater = id >= Power::POWER_critdam;  // newer than the texts, so the table names it
  return isLater ? std::string(ConfigDataManager::find(ConfigData::ResourceConfig, id).text("name"))
                 : TextWords::get(kBeforeNames + id);
}

}  // namespace

UISoldierInfo::UISoldierInfo(Node& layout) : TipPopup(layout) {
  setText("top/plate/name", TextWords::get(18122));  // 士兵信息
  onTap(shareBtn_, &UISoldierInfo::onShare);
}

void UISoldierInfo::show(int typeId) { open(typeId, Whose::Own); }

void UISoldierInfo::showShared(int typeId, const SharedSoldier& shared) {
  Powers powers;
  for (auto [id, value] : shared.powerInfo) powers[id] = value;
  open(typeId, Whose::Shared, powers);
}

void UISoldierInfo::showKind(int typeId) { open(typeId, Whose::Nobodys); }

bool UISoldierInfo::showOf(const UIIcon& icon) {
  showKind(icon.item().typeid_);
  return isOpen(NAME);
}

void UISoldierInfo::open(int typeId, Whose whose, const Powers& shared) {
  if (!ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId)) return;
  auto& tip = TipPopup::open<UISoldierInfo>(NAME);
  tip.typeId_ = typeId;
  tip.whose_ = whose;
  tip.powers_ = shared;
  tip.update();
}

void UISoldierInfo::update() {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId_);
  int owned = proxy<SoldierProxy>().getSoldierCountById(typeId_);
  if (whose_ == Whose::Own) {
    const bool isOwned = owned > 0;  // formations and talents add nothing to soldiers whom the player doesn't have
    SoldierPowerList list = proxy<TroopPowerProxy>().getPowerListValue(typeId_, isOwned);
    for (size_t id = 0; id < list.size(); ++id) powers_[int(id)] = toWhole<int64_t>(list[id]);
  }

  // The figure shows how many the player has himself, whosever soldiers these are.
  SoldierSlot& figure = SoldierSlot::on(find("figure"));
  figure.showSoldier(typeId_, {.count = owned > 0 ? std::optional<int64_t>(owned) : std::nullopt});
  figure.setSelected(false);

  Text& name = find("nameTxt");
  Text& num = find("numTxt");
  name.setText(kind.text("name"));
  name.setColor(ColorUtils::getColorByQuality(kind.num("color")));
  num.setText(fmt::format("*{}", owned));
  num.setVisible(whose_ == Whose::Own && owned > 0);
  NodeUtils::alignNodeL2R({&name, &num}, 8);

  // `auar1` and `auar2` are auras.
  for (const char* column : {"restrain1", "restrain2", "auar1", "auar2"}) setText(column, kind.text(column, ""));
  shareBtn_.setVisible(whose_ == Whose::Own);
  NodeUtils::setEnable(shareBtn_, owned > 0);

  for (auto [id, column] : kFacts) drawFact(id, column, kind);
  constexpr const char* reaches[] = {"DanYi", "HengPai", "ShuPai", "QuanJun"};  // one post, a row, a column, all
  const char* reach = nth(reaches, kind.num("type"));
  Fact& skill = find("fact" + std::to_string(SKILL))->getOrAttach<Fact>();
  TextureManager::updateImageView(skill.icon, fmt::format("images/newGui1/IconShuXing{}GongJi.png", reach));
  skill.name.setText(TextWords::get(kBeforeNames + SKILL));
  skill.value.setText(kind.text("skillinfo"));
}

void UISoldierInfo::drawFact(int id, const char* column, const Row& kind) {
  Fact& fact = find("fact" + std::to_string(id))->getOrAttach<Fact>();
  int64_t base = *column ? kind.num(column) : 0;
  int64_t gain = 0;
  if (whose_ != Whose::Nobodys) {
    if (const int64_t* power = lookUp(powers_, id)) {
      gain = *power - base;
    } else if (id == Power::POWER_hpMax || id == Power::POWER_atk) {
      gain = base;  // a share may lack these two: the game then shows the table's value as the gain, too
    }
  }

  fact.name.setText(nameOf(id));
  fact.value.setText(RoleProxy::attriToShowStr(id, base));
  fact.gain.setText(gain > 0 ? "+" + RoleProxy::attriToShowStr(id, gain) : "");
  NodeUtils::alignNodeL2R({&fact.value, &fact.gain}, 5);
}

void UISoldierInfo::onShare() {
  UISharePanel::show(shareBtn_, {.type = ChatShareType::SOLDIRE_TYPE, .typeId = typeId_});
}
