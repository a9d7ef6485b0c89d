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

constexpr Promotion::Kind kKinds[] = {Promotion::MILITARY_RANK, Promotion::PROSPERITY, Promotion::COMMAND,
                                      Promotion::PRESTIGE};
constexpr int kProsperityIcon = 10205, kCommandIcon = 10206, kPrestigeIcon = 10521;

int64_t attr(int id) { return proxy<RoleProxy>().getRoleAttrValue(id); }
int level(int id) { return proxy<RoleProxy>().getRoleAttrInt(id); }
std::string inBrackets(int64_t seconds) { return "(" + TimeUtils::getStandardFormatTimeString8(seconds) + ")"; }

Row commandRow(int commandLevel) {
  return ConfigDataManager::find(ConfigData::CommandLvConfig, {{"commandlv", commandLevel}});
}

int chanceAt(int commandLevel) { return commandRow(commandLevel).num("rate") / 10; }  // of a rise, in percent

// All the soldiers that one team can hold, under the adviser who leads most.
int64_t troops() {
  int64_t perPost = attr(Power::POWER_command) + proxy<ConsigliereProxy>().getMaxCommandAdvicer();
  return perPost * int64_t(proxy<TroopPowerProxy>().getTroopsOpenPosList().size());
}

int tokens() { return proxy<ItemProxy>().getItemNumByType(PromotionProxy::COMMAND_TOKEN); }
bool hasToken() { return tokens() > 0; }

}  // namespace

PersonInfoDetailsPanel::PersonInfoDetailsPanel(const PanelPlace& place) : BasicPanel(place) {
  onHarmlessTap(find("stage/card/headBtn"), &PersonInfoDetailsPanel::onHead);
  onTap(levelUpBtn_, &PersonInfoDetailsPanel::onLevelUp);
  for (Energy* energy : {&energy_, &crusade_}) onHarmlessTap(energy->root, &PersonInfoDetailsPanel::onEnergy);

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
  troopsTxt_.setText(std::to_string(troops()));
  honourTxt_.setText(std::to_string(attr(Power::POWER_honour)));
  energy_.show(Power::POWER_energy, RoleProxy::energyMax);
  crusade_.show(Power::POWER_crusadeEnergy, GlobalConfig::maxCrusadeEnergy);

  fillRows(list_, std::vector(std::begin(kKinds), std::end(kKinds)), &PersonInfoDetailsPanel::drawLine);
}

// ---- who he is

void PersonInfoDetailsPanel::showHead() {
  const RoleProxy& role = proxy<RoleProxy>();
  head_.updateData({.icon = role.getHeadId(), .pendant = role.getPendantId(), .playerId = role.getPlayerId()});

  // A picture of the player's own has no figure, nor has a number below the first face: the usual one stands there.
  constexpr int man = 101, woman = 201, firstFace = 101, ownPicture = 4;
  constexpr int female = 2;
  int face = role.getHeadId();
  int type = ConfigDataManager::find(ConfigData::HeadPortraitConfig, face).num("type");
  if (type == ownPicture || face < firstFace) face = role.getSexByHeadId() == female ? woman : man;
  TextureManager::updateImageView(figure_, fmt::format("images/personInfo/lord{}.png", face));
}

void PersonInfoDetailsPanel::showLegion() {
  const RoleProxy& role = proxy<RoleProxy>();
  const auto& legion = proxy<LegionProxy>().getMineInfo();  // none until the server has told
  std::string name = legion ? legion->name : role.getLegionName();
  legionTxt_.setText(role.hasLegion() ? name : TextWords::get(3129));  // 未加入同盟
}

void PersonInfoDetailsPanel::showExperience() {
  int lv = level(Power::POWER_level);
  int64_t exp = attr(Power::POWER_exp);
  int64_t need = ConfigDataManager::find(ConfigData::CommanderConfig, lv).num("exp");

  levelTxt_.setText(TextWords::get(Words::level, lv));
  expBar_.setProgress(exp, need);
  // Rounded down, or too little might look like enough.
  expTxt_.setText(StringUtils::formatHeldAgainst(exp, need, StringUtils::formatNumberByK4) + "/" +
                  StringUtils::formatNumberByK4(double(need)));

  levelUpBtn_.setVisible(proxy<RoleProxy>().isOpen(FunctionId::LEVEL_UP_BY_HAND));
  NodeUtils::setEnable(levelUpBtn_, need > 0 && exp >= need);  // 0: the table ends below this level
  levelUpBtn_.dropPressIfChanged({.level = lv});
}

void PersonInfoDetailsPanel::Energy::show(int attribute, int64_t most) {
  int64_t held = attr(attribute);
  int left = proxy<RoleProxy>().getRemainTimeByPower(attribute);
  num.setText(fmt::format("{}/{}", held, most));
  bar.setProgress(held, most);
  time.setText(held < most && left > 0 ? inBrackets(left) : "");
}

// ---- how far he has come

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
  Text& shown = price.find("num");
  shown.setText(text);
  shown.setColor(isEnough ? ColorUtils::wordGoodColor : ColorUtils::wordBadColor);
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
      offerOn(line.up, this, &PersonInfoDetailsPanel::prosperityOffer);
      break;
    case Promotion::COMMAND:
      drawCommand(line);
      offerOn(line.up, this, &PersonInfoDetailsPanel::nextCommandOffer);
      break;
    default:
      drawPrestige(line);
      onHarmlessTap(line.up, &PersonInfoDetailsPanel::onGrants);
  }

  line.level.setX(line.name.x() + line.name.width() + 12);
  onHarmlessTap(line.root, &PersonInfoDetailsPanel::onTip, kind);
}

void PersonInfoDetailsPanel::drawRank(Line& line) {
  Row rank = ConfigDataManager::find(ConfigData::MilitaryRankConfig, level(Power::POWER_militaryRank));
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, rank.num("icon")},
                                   {.quality = rank.num("quality"), .isTouchable = false});
  line.name.setText(rank ? rank.text("name") : TextWords::get(Words::militaryRank));
  line.level.setText(rank ? TextWords::get(509, rank.num("prestige")) : "");  // 声望+{}
  line.info.setText(rank.text("info"));
  line.showProgress(0, 0);

  const int levelNeeded = rank.num("captainLv");  // for the next rank, as is the silver
  const int silver = rank.num("crysneed");
  const bool hasSilver = attr(Power::POWER_tael) >= silver;
  const bool isHighest = rank && levelNeeded == 0;
  line.showButton({.text = isHighest ? 581 : 511,  // 已满级 / 晋升
                   .isEnabled = levelNeeded > 0 && level(Power::POWER_level) >= levelNeeded && hasSilver,
                   .glows = true});

  line.showPrice(line.silver, StringUtils::formatNumberByK4(silver), hasSilver);
  line.silver.setVisible(levelNeeded > 0);
}

void PersonInfoDetailsPanel::drawProsperity(Line& line) {
  int lv = level(Power::POWER_boomLevel);
  int64_t boom = attr(Power::POWER_boom);
  int64_t cap = attr(Power::POWER_boomUpLimit);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, kProsperityIcon}, {.quality = 2, .isTouchable = false});
  line.name.setText(TextWords::get(513));  // 繁荣度
  Row row = ConfigDataManager::find(ConfigData::BoomLevelConfig, {{"boomlv", lv}});
  // 每个位置带兵+{}
  line.level.setText(TextWords::get(Words::level, lv) + (row ? "  " + TextWords::get(50013, row.num("command")) : ""));

  line.showProgress(boom, cap);
  constexpr Color red = color(0xa8301f), ink = color(0x2a1a10);
  line.num.setColor(proxy<RoleProxy>().getBoomState().isLow ? red : ink);
  line.showButton({.text = 512, .isEnabled = boom < cap});  // 恢复
  drawTime(line);
}

void PersonInfoDetailsPanel::drawTime(Line& line) {
  bool isFull = attr(Power::POWER_boom) >= attr(Power::POWER_boomUpLimit);
  int64_t left = isFull ? 0 : proxy<RoleProxy>().getBoomRemainTime();
  line.time.setText(left > 0 ? inBrackets(left) : "");
}

void PersonInfoDetailsPanel::drawCommand(Line& line) {
  int lv = level(Power::POWER_commandLevel);
  int playerLevel = level(Power::POWER_level);

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, kCommandIcon}, {.quality = 4, .isTouchable = false});
  line.name.setText(TextWords::get(515));  // 统率
  Row base = ConfigDataManager::find(ConfigData::CommanderConfig, playerLevel);
  Row own = commandRow(lv);
  const std::string soldiers = fmt::format("{}+{}", base.num("command"), own.num("command"));
  // 每个位置带兵+{}
  line.level.setText(TextWords::get(Words::level, lv) + (base && own ? "  " + TextWords::get(50013, soldiers) : ""));
  line.showProgress(std::min(lv, playerLevel), std::min(playerLevel, GlobalConfig::commandMaxLv));

  const bool isHighest = !commandRow(lv + 1);
  line.showButton({.text = isHighest ? 581 : 580,  // 已满级 / 提升
                   .isEnabled = lv < playerLevel && !isHighest,
                   .glows = hasToken()});
  line.showPrice(line.tokens, StringUtils::formatNumberByK3(double(tokens())), hasToken());
  line.tokens.setVisible(!isHighest);

  // An attempt may fail, and costs a token or gold all the same.
  if (const int chance = chanceAt(lv); chance < 100 && !isHighest)
    line.chance.setText(fmt::format("{}{}%", TextWords::get(8208), chance));  // 成功率
  exposeToGuide("btn3", line.up);
}

void PersonInfoDetailsPanel::drawPrestige(Line& line) {
  int lv = level(Power::POWER_prestigeLevel);
  Row step = ConfigDataManager::find(ConfigData::PrestigeLvConfig, {{"prestigelv", lv}});
  bool isHighest = lv >= GlobalConfig::prestigeMaxLv;

  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, kPrestigeIcon}, {.quality = 4, .isTouchable = false});
  line.name.setText(TextWords::get(514));  // 声望
  line.level.setText(TextWords::get(Words::level, lv));
  line.info.setText(isHighest ? TextWords::get(Words::topLevel) : "");
  line.showProgress(std::max<int64_t>(0, attr(Power::POWER_prestige) - step.num("needmin")),
                    isHighest ? 0 : step.num("prestigeneed"));

  const bool isTakenToday = proxy<RoleProxy>().getPrestigeState() != 0;
  line.showButton({.text = 510, .glows = !isTakenToday});  // 受封
}

void PersonInfoDetailsPanel::update() {
  energy_.show(Power::POWER_energy, RoleProxy::energyMax);
  crusade_.show(Power::POWER_crusadeEnergy, GlobalConfig::maxCrusadeEnergy);
  constexpr int prosperity = 1;  // its place in kKinds
  if (Node* line = list_.item(prosperity)) drawTime(line->getOrAttach<Line>());
}

void PersonInfoDetailsPanel::onPromoted(const Promotion& promotion) {
  constexpr float aboveMessage = 18;
  // The new rank is celebrated here. A new level has a show of its own, over all screens.
  if (promotion.kind == Promotion::MILITARY_RANK) {
    Effects::play("rpg-upgrade", find("stage"), {.once = true})
        .setPosition(figure_.x(), find("stage")->height() / 2 + aboveMessage);
  }

  auto at = std::ranges::find(kKinds, promotion.kind);
  if (at == std::end(kKinds)) return;
  Node* line = list_.item(int(at - std::begin(kKinds)));
  if (!line) return;

  Node& icon = line->getOrAttach<Line>().icon;
  Effects::play("rpg-button", icon, {.once = true}).setPosition(icon.width() / 2, icon.height() / 2);
}

// ---- taps

void PersonInfoDetailsPanel::onHead() { GameUi::current().openModule(Modules::HeadAndPendantModule); }

// The popup sells both kinds of energy.
void PersonInfoDetailsPanel::onEnergy() { UIBuyEnergy::show(UIBuyEnergy::BUTTONS_TO_BUY); }

void PersonInfoDetailsPanel::onLevelUp() {
  const int lv = level(Power::POWER_level);
  const bool isHighest = !ConfigDataManager::find(ConfigData::CommanderConfig, lv + 1);
  // 世界等级提升后可升级
  if (lv >= proxy<RoleProxy>().getRoleMaxLevel()) return say(isHighest ? Words::topLevel : 50207);
  proxy<PromotionProxy>().levelUp();
}

void PersonInfoDetailsPanel::onTip(Promotion::Kind kind) { showProgressTip(kind); }

void PersonInfoDetailsPanel::onGrants() { module().show<PersonInfoMRRewardPanel>(); }

// Each rank costs several times the last. With the rank in `key`, a tap that was meant for one doesn't pay for the next.
std::optional<Offer> PersonInfoDetailsPanel::nextRankOffer() const {
  Row rank = ConfigDataManager::find(ConfigData::MilitaryRankConfig, level(Power::POWER_militaryRank));
  return Offer{.key = {"rank", level(Power::POWER_militaryRank)},
               .costs = {{GamePowerConfig::Resource, Power::POWER_tael, rank.num("crysneed")}},
               .onYes = handler([] { proxy<PromotionProxy>().raiseMilitaryRank(); })};
}

// Offers to end the ruin, or else to fill the prosperity up.
std::optional<Offer> PersonInfoDetailsPanel::prosperityOffer() const {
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
  int lv = level(Power::POWER_commandLevel);
  int price = hasToken() ? 0 : commandRow(lv).num("price");
  return Offer{.key = {"command"},
               .level = lv,
               .gold = price,
               .costs = {{GamePowerConfig::Item, PromotionProxy::COMMAND_TOKEN, price > 0 ? 0 : 1}},
               // 统率令不足，是否花费{}元宝提升统率？\n成功率{}%
               .content = price > 0 ? TextWords::get(531, price, chanceAt(lv)) : "",
               .onYes = handler([price] { proxy<PromotionProxy>().raiseCommand(price > 0); })};
}
