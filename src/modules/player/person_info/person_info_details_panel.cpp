#include "modules/player/person_info/person_info_details_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/game_ui.h"
#include "game/global_config.h"
#include "game/modules/player.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/player/person_info/person_info_mr_reward_panel.h"
#include "modules/player/person_info/progress_tips.h"
#include "platform/scene/touch_area.h"

namespace {

using Power = PlayerPowerDefine;

// What each row of the list shows.
constexpr Promotion::Kind kKinds[] = {Promotion::MILITARY_RANK, Promotion::PROSPERITY, Promotion::COMMAND,
                                      Promotion::PRESTIGE};
constexpr int kProsperityIcon = 10205, kCommandIcon = 10206, kPrestigeIcon = 10521;

int64_t attr(int id) { return proxy<RoleProxy>().getRoleAttrValue(id); }
int level(int id) { return proxy<RoleProxy>().getRoleAttrInt(id); }
std::string inBrackets(int64_t seconds) { return "(" + TimeUtils::getStandardFormatTimeString8(seconds) + ")"; }

Row commandRow(int commandLevel) {
  return ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", commandLevel}});
}

// The chance to rise above a level, in percent. The table counts in thousandths.
int chanceAt(int commandLevel) { return commandRow(commandLevel).num("rate") / 10; }

// How many soldiers one team can hold under the adviser who leads the most.
int64_t mostTroops() {
  int64_t perPost = attr(Power::POWER_command) + proxy<ConsigliereProxy>().getMaxCommandAdvicer();
  return perPost * int64_t(proxy<TroopPowerProxy>().getTroopsOpenPosList().size());
}

int tokens() { return proxy<ItemProxy>().getItemNumByType(PromotionProxy::COMMAND_TOKEN); }
bool hasToken() { return tokens() > 0; }

}  // namespace

PersonInfoDetailsPanel::PersonInfoDetailsPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("stage/card/headBtn"), &PersonInfoDetailsPanel::onHead);
  onGuardedTap(levelUpBtn_, &PersonInfoDetailsPanel::onLevelUp);
  for (Energy* energy : {&energy_, &crusade_}) onTap(energy->root, &PersonInfoDetailsPanel::onEnergy);

  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PersonInfoDetailsPanel::refresh);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &PersonInfoDetailsPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_HEAD, &PersonInfoDetailsPanel::showHead);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &PersonInfoDetailsPanel::showLegion);
  listen(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE, &PersonInfoDetailsPanel::showLegion);
  listen(AppEvent::PROXY_PROMOTED, &PersonInfoDetailsPanel::onPromoted);
}

void PersonInfoDetailsPanel::onShowHandler() {
  if (proxy<RoleProxy>().hasLegion() && !proxy<LegionProxy>().getMineInfo()) proxy<LegionProxy>().askMineInfo();
  refresh();
}

void PersonInfoDetailsPanel::refresh() {
  showHead();
  showLegion();
  showExperience();

  nameTxt_.setText(proxy<RoleProxy>().getRoleName());
  vipTxt_.setText(fmt::format("VIP{}", attr(Power::POWER_vipLevel)));
  powerTxt_.setText(StringUtils::formatNumberByK3(double(attr(Power::POWER_highestCapacity))));
  troopsTxt_.setText(std::to_string(mostTroops()));
  honourTxt_.setText(std::to_string(attr(Power::POWER_honour)));
  energy_.show(Power::POWER_energy, RoleProxy::energyMax);
  crusade_.show(Power::POWER_crusadeEnergy, GlobalConfig::maxCrusadeEnergy);

  fillRows(list_, std::vector(std::begin(kKinds), std::end(kKinds)), &PersonInfoDetailsPanel::drawLine);
}

// ---- who the player is

void PersonInfoDetailsPanel::showHead() {
  const RoleProxy& role = proxy<RoleProxy>();
  head_.updateData({.icon = role.getHeadId(), .pendant = role.getPendantId(), .playerId = role.getPlayerId()});

  // A picture that the player has uploaded has no figure, nor has an id below the first head's: the usual man or woman
  // stands there instead.
  constexpr int man = 101, woman = 201, firstHead = 101;
  constexpr int ownPicture = 4;  // `type` in HeadPortraitConfig
  int figureId = role.getHeadId();
  int type = ConfigDataManager::find(ConfigData::HeadPortraitConfig, figureId).num("type");
  if (type == ownPicture || figureId < firstHead) figureId = role.getSexByHeadId() == RoleProxy::WOMAN ? woman : man;
  TextureManager::updateImageView(figure_, fmt::format("images/personInfo/lord{}.png", figureId));
}

void PersonInfoDetailsPanel::showLegion() {
  const RoleProxy& role = proxy<RoleProxy>();
  const auto& legion = proxy<LegionProxy>().getMineInfo();  // none until the server has answered
  std::string name = legion ? legion->name : role.getLegionName();
  legionTxt_.setText(role.hasLegion() ? name : TextWords::get(3129));  // 未加入同盟
}

void PersonInfoDetailsPanel::showExperience() {
  int playerLevel = level(Power::POWER_level);
  int64_t exp = attr(Power::POWER_exp);
  int64_t neededExp = ConfigDataManager::find(ConfigData::CommanderConfig, playerLevel).num("exp");

  levelTxt_.setText(TextWords::get(Words::level, playerLevel));
  expBar_.setProgress(exp, neededExp);
  // Rounded down, or too little might look like enough.
  const std::string expText = StringUtils::formatHeldAgainst(exp, neededExp, StringUtils::formatNumberByK4);
  expTxt_.setText(expText + "/" + StringUtils::formatNumberByK4(double(neededExp)));

  levelUpBtn_.setVisible(proxy<RoleProxy>().isOpen(FunctionId::LEVEL_UP_BY_HAND));
  NodeUtils::setEnable(levelUpBtn_, neededExp > 0 && exp >= neededExp);  // 0: the table ends below this level
  levelUpBtn_.dropPressIfChanged({.level = playerLevel});
}

void PersonInfoDetailsPanel::Energy::show(int attribute, int64_t most) {
  int64_t points = attr(attribute);
  int secondsLeft = proxy<RoleProxy>().getRemainTimeByPower(attribute);
  num.setText(fmt::format("{}/{}", points, most));
  bar.setProgress(points, most);
  time.setText(points < most && secondsLeft > 0 ? inBrackets(secondsLeft) : "");
}

// ---- what the player can raise

void PersonInfoDetailsPanel::Line::showProgress(int64_t part, int64_t whole) {
  barPanel.setVisible(whole > 0);
  bar.setProgress(part, whole);
  num.setText(fmt::format("{}/{}", part, whole));
}

void PersonInfoDetailsPanel::Line::showButton(const Action& action) {
  up.setText(TextWords::get(action.text));
  NodeUtils::setEnable(up, action.isEnabled);
  glow.setPlaying(action.isEnabled && action.glows);
}

void PersonInfoDetailsPanel::Line::showPrice(Node& price, const std::string& text, bool isEnough) {
  Text& number = price.find("num");
  number.setText(text);
  number.setColor(ColorUtils::enoughColor(isEnough));
}

void PersonInfoDetailsPanel::drawLine(Line& line, const Promotion::Kind& kind) {
  line.time.setText("");
  line.info.setText("");
  line.chance.setText("");

  switch (kind) {
    case Promotion::MILITARY_RANK:
      drawRank(line);
      offerOn(line.up, this, &PersonInfoDetailsPanel::nextRankOffer);
      break;
    case Promotion::PROSPERITY:
      drawProsperity(line);
      offerOn(line.up, this, &PersonInfoDetailsPanel::buyProsperityOffer);
      break;
    case Promotion::COMMAND:
      drawCommand(line);
      offerOn(line.up, this, &PersonInfoDetailsPanel::nextCommandOffer);
      break;
    default:
      drawPrestige(line);
      onTap(line.up, &PersonInfoDetailsPanel::openGrants);
  }

  line.level.setX(line.name.x() + line.name.width() + 12);
  onTap(line.root, &PersonInfoDetailsPanel::onTip, kind);
}

void PersonInfoDetailsPanel::drawRank(Line& line) {
  Row rank = ConfigDataManager::find(ConfigData::MilitaryRankConfig, level(Power::POWER_militaryRank));
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, rank.num("icon")},
                                   {.quality = rank.num("quality"), .isTouchable = false});
  line.name.setText(rank ? rank.text("name") : TextWords::get(Words::militaryRank));
  line.level.setText(rank ? TextWords::get(509, rank.num("prestige")) : "");  // 声望+{}
  line.info.setText(rank.text("info"));
  line.showProgress(0, 0);

  // The row of a rank says what the next rank needs.
  const int neededLevel = rank.num("captainLv");
  const int neededSilver = rank.num("crysneed");
  const bool hasSilver = attr(Power::POWER_tael) >= neededSilver;
  const bool isHighest = rank && neededLevel == 0;
  line.showButton({.text = isHighest ? 581 : 511,  // 已满级 / 晋升
                   .isEnabled = neededLevel > 0 && level(Power::POWER_level) >= neededLevel && hasSilver,
                   .glows = true});

  line.showPrice(line.silver, StringUtils::formatNumberByK4(neededSilver), hasSilver);
  line.silver.setVisible(neededLevel > 0);
}

void PersonInfoDetailsPanel::drawProsperity(Line& line) {
  int prosperityLevel = level(Power::POWER_boomLevel);
  int64_t boom = attr(Power::POWER_boom);
  int64_t cap = attr(Power::POWER_boomUpLimit);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, kProsperityIcon}, {.quality = 2, .isTouchable = false});
  line.name.setText(TextWords::get(513));  // 繁荣度
  Row row = ConfigDataManager::find(ConfigData::BoomLevelConfig, {{"boomlv", prosperityLevel}});
  const std::string bonus = row ? "  " + TextWords::get(50013, row.num("command")) : "";  // 每个位置带兵+{}
  line.level.setText(TextWords::get(Words::level, prosperityLevel) + bonus);

  line.showProgress(boom, cap);
  constexpr Color red = color(0xa8301f), ink = color(0x2a1a10);
  line.num.setColor(proxy<RoleProxy>().getBoomState().isLow ? red : ink);
  line.showButton({.text = 512, .isEnabled = boom < cap});  // 恢复
  drawProsperityTime(line);
}

void PersonInfoDetailsPanel::drawProsperityTime(Line& line) {
  bool isFull = attr(Power::POWER_boom) >= attr(Power::POWER_boomUpLimit);
  int64_t secondsLeft = isFull ? 0 : proxy<RoleProxy>().getBoomRemainTime();
  line.time.setText(secondsLeft > 0 ? inBrackets(secondsLeft) : "");
}

void PersonInfoDetailsPanel::drawCommand(Line& line) {
  int commandLevel = level(Power::POWER_commandLevel);
  int playerLevel = level(Power::POWER_level);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, kCommandIcon}, {.quality = 4, .isTouchable = false});
  line.name.setText(TextWords::get(515));  // 统率
  Row byPlayerLevel = ConfigDataManager::find(ConfigData::CommanderConfig, playerLevel);
  Row byCommandLevel = commandRow(commandLevel);
  const std::string soldiers = fmt::format("{}+{}", byPlayerLevel.num("command"), byCommandLevel.num("command"));
  const bool areSoldiersKnown = byPlayerLevel && byCommandLevel;
  const std::string bonus = areSoldiersKnown ? "  " + TextWords::get(50013, soldiers) : "";  // 每个位置带兵+{}
  line.level.setText(TextWords::get(Words::level, commandLevel) + bonus);
  line.showProgress(std::min(commandLevel, playerLevel), std::min(playerLevel, GlobalConfig::commandMaxLv));

  const bool isHighest = !commandRow(commandLevel + 1);
  line.showButton({.text = isHighest ? 581 : 580,  // 已满级 / 提升
                   .isEnabled = commandLevel < playerLevel && !isHighest,
                   .glows = hasToken()});
  line.showPrice(line.tokens, StringUtils::formatNumberByK3(double(tokens())), hasToken());
  line.tokens.setVisible(!isHighest);

  // An attempt may fail, and costs a token or gold all the same.
  if (const int chance = chanceAt(commandLevel); chance < 100 && !isHighest)
    line.chance.setText(fmt::format("{}{}%", TextWords::get(8208), chance));  // 成功率
  exposeToGuide("btn3", line.up);
}

void PersonInfoDetailsPanel::drawPrestige(Line& line) {
  int prestigeLevel = level(Power::POWER_prestigeLevel);
  Row step = ConfigDataManager::find(ConfigData::PrestigeLvConfig, {{"prestigelv", prestigeLevel}});
  bool isHighest = prestigeLevel >= GlobalConfig::prestigeMaxLv;

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, kPrestigeIcon}, {.quality = 4, .isTouchable = false});
  line.name.setText(TextWords::get(514));  // 声望
  line.level.setText(TextWords::get(Words::level, prestigeLevel));
  line.info.setText(isHighest ? TextWords::get(Words::topLevel) : "");
  const int64_t gained = std::max<int64_t>(0, attr(Power::POWER_prestige) - step.num("needmin"));
  line.showProgress(gained, isHighest ? 0 : step.num("prestigeneed"));

  const bool isTakenToday = proxy<RoleProxy>().getPrestigeState() != 0;
  line.showButton({.text = 510, .glows = !isTakenToday});  // 受封
}

void PersonInfoDetailsPanel::update() {
  energy_.show(Power::POWER_energy, RoleProxy::energyMax);
  crusade_.show(Power::POWER_crusadeEnergy, GlobalConfig::maxCrusadeEnergy);
  constexpr int prosperity = 1;  // its place in kKinds
  if (Node* line = list_.item(prosperity)) drawProsperityTime(line->getOrAttach<Line>());
}

void PersonInfoDetailsPanel::onPromoted(const Promotion& promotion) {
  constexpr float aboveMessage = 18;
  // The new rank is celebrated here. A new level has a show of its own, over all screens.
  if (promotion.kind == Promotion::MILITARY_RANK) {
    Effects::play("rpg-upgrade", find("stage"), {.once = true})
        .setPosition(figure_.x(), find("stage")->height() / 2 + aboveMessage);
  }

  auto kind = std::ranges::find(kKinds, promotion.kind);
  if (kind == std::end(kKinds)) return;
  const int row = int(kind - std::begin(kKinds));
  Node* line = list_.item(row);
  if (!line) return;

  Node& icon = line->getOrAttach<Line>().icon;
  Effects::playInMiddle("rpg-button", icon, {.once = true});
}

// ---- taps

void PersonInfoDetailsPanel::onHead() { GameUi::current().openModule(Modules::HeadAndPendantModule); }

// The popup sells both kinds of energy.
void PersonInfoDetailsPanel::onEnergy() { UIBuyEnergy::show(UIBuyEnergy::BUTTONS_TO_BUY); }

void PersonInfoDetailsPanel::onLevelUp() {
  const int playerLevel = level(Power::POWER_level);
  const bool isHighest = !ConfigDataManager::find(ConfigData::CommanderConfig, playerLevel + 1);
  // 世界等级提升后可升级
  if (playerLevel >= proxy<RoleProxy>().getRoleMaxLevel()) return say(isHighest ? Words::topLevel : 50207);
  proxy<PromotionProxy>().levelUp();
}

void PersonInfoDetailsPanel::onTip(Promotion::Kind kind) { showProgressTip(kind); }

void PersonInfoDetailsPanel::openGrants() { module().show<PersonInfoMRRewardPanel>(); }

// Each rank costs several times the last. With the rank in `key`, a tap that was meant for one doesn't pay for the next.
std::optional<Offer> PersonInfoDetailsPanel::nextRankOffer() const {
  Row rank = ConfigDataManager::find(ConfigData::MilitaryRankConfig, level(Power::POWER_militaryRank));
  return Offer{.key = {"rank", level(Power::POWER_militaryRank)},
               .costs = {{GamePowerConfig::Resource, Power::POWER_tael, rank.num("crysneed")}},
               .onYes = handler([] { proxy<PromotionProxy>().raiseMilitaryRank(); })};
}

// Offers to end the ruin, or else to fill the prosperity up.
std::optional<Offer> PersonInfoDetailsPanel::buyProsperityOffer() const {
  int64_t price = PromotionProxy::priceOfProsperity(attr(Power::POWER_boom), attr(Power::POWER_boomUpLimit));
  auto [isLow, threshold] = proxy<RoleProxy>().getBoomState();
  return Offer{.key = {int(isLow)},
               .gold = price,
               // 是否花费{}元宝结束城池的低迷？\n繁荣度将恢复到{} / 是否花费{}元宝恢复繁荣度？
               .content = isLow ? TextWords::get(532, price, threshold) : TextWords::get(530, price),
               .onYes = handler([] { proxy<PromotionProxy>().buyProsperity(); }),
               .whyNot = price <= 0 ? 534 : 0};  // 繁荣度已满
}

// A player without a token pays gold.
std::optional<Offer> PersonInfoDetailsPanel::nextCommandOffer() const {
  int commandLevel = level(Power::POWER_commandLevel);
  int price = hasToken() ? 0 : commandRow(commandLevel).num("price");
  return Offer{.key = {"command"},
               .level = commandLevel,
               .gold = price,
               .costs = {{GamePowerConfig::Item, PromotionProxy::COMMAND_TOKEN, price > 0 ? 0 : 1}},
               // 统率令不足，是否花费{}元宝提升统率？\n成功率{}%
               .content = price > 0 ? TextWords::get(531, price, chanceAt(commandLevel)) : "",
               .onYes = handler([price] { proxy<PromotionProxy>().raiseCommand(price > 0); })};
}
