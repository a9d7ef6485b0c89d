#include "modules/world/seasons/seasons_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/reward_manager.h"
#include "game/state_text.h"
#include "game/text_words.h"
#include "platform/core/log.h"

namespace {

constexpr int kSeasonNames = 500004;  // the number before that of the first season's name

// Parts of 10000 as percent: 1500 are 15, 1250 are 12.5.
std::string inPercent(const Row& row, const char* column) { return fmt::format("{:g}", row.num(column) / 100.); }

}  // namespace

SeasonsPanel::SeasonsPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(302));                                  // 世界
  tabs_.add(season_.getPanelRoot(), TextWords::get(500001));      // 四季
  tabs_.add(worldLevel_.getPanelRoot(), TextWords::get(500002));  // 世界等级
  for (int i = 0; i < tabs_.strip().count(); ++i) exposeToGuide("tabBtn" + std::to_string(i + 1), tabs_.strip().tab(i));

  listen(AppEvent::PROXY_SEASONS_UPDATE, &SeasonsPanel::updateSeason);
  listen(AppEvent::PROXY_SEASONS_UPDATE_WORLDLEVEL, &SeasonsPanel::updateWorldLevel);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &SeasonsPanel::updateWorldLevel);
}

void SeasonsPanel::onShowHandler() {
  season_.updateView();
  worldLevel_.updateView();
}

void SeasonsPanel::onHideHandler() { tabs_.strip().select(0); }

void SeasonsPanel::update() {
  season_.update();
  worldLevel_.update();
}

// ---- the season

void SeasonsFourSeasonPanel::updateView() {
  const auto& seasons = proxy<SeasonsProxy>();
  if (!seasons.isWorldSeasonOpen()) return;

  // Until the server has sent the season, it is spring.
  const int season = std::max<int>(SeasonInfo::SPRING, seasons.getCurSeason());
  TextureManager::updateImageViewFile(find("imgSeason"), fmt::format("bg/world/seasons/season_{}.pvr.ccz", season));

  setText("namePlate/labSeasonName", stateText(kSeasonNames, season));
  setText("labSeasonKey", TextWords::get(500009, stateText(kSeasonNames, seasons.getNextSeason())));  // 距{}到来：

  Row row = ConfigDataManager::find(ConfigData::WorldSeasonConfig, {{"type", seasons.getCurSeason()}});
  fillRows(find("svBuff"), row.cells<Buff>("info"), &SeasonsFourSeasonPanel::drawBuff);
  update();
}

void SeasonsFourSeasonPanel::drawBuff(BuffRow& line, const Buff& buff) {
  line.name.setText(buff.name);
  line.value.setText(buff.value);
}

void SeasonsFourSeasonPanel::update() {
  setText("labSeasonVal", TimeUtils::getStandardFormatTimeString(proxy<SeasonsProxy>().getRemainTimeOfCurSeason()));
  NodeUtils::alignNodeL2R({&find<Node>("labSeasonKey"), &find<Node>("labSeasonVal")}, 4);
}

// ---- the world's level

SeasonsWorldLevel::SeasonsWorldLevel(Node& page) : BasicComponent(page) {
  int playerCount = ConfigDataManager::find(ConfigData::WorldLevelOpen, 1).num("levelNumLimited");
  RichLabelLines lines;
  // 1. 世界等级由全服前{}名主公的等级决定。 and three more rules
  for (const std::string& text :
       {TextWords::get(500021, playerCount), TextWords::get(500022), TextWords::get(500023), TextWords::get(500024)})
    lines.push_back({{text, ColorUtils::tipSize20, ColorUtils::commonColor::MiaoShu}});
  RichLabel::on(find("labRegulation")).setString(lines);
}

void SeasonsWorldLevel::updateView() {
  const auto& seasons = proxy<SeasonsProxy>();
  bool isOpen = seasons.isWorldLevelOpen();
  find("effects")->setVisible(isOpen);
  find("labMyLvVal2")->setVisible(isOpen);
  find("pnlClosed")->setVisible(!isOpen);

  int playerLevel = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_level);
  auto textOf = [isOpen](int value) { return isOpen ? std::to_string(value) : "?"; };
  setText("labWorldLvVal1", textOf(seasons.getWorldLevel()));
  setText("labMyLvVal1", textOf(playerLevel));
  setText("labLvLimVal1", textOf(seasons.getWorldPlayerLevelLimit()));

  int day = ConfigDataManager::find(ConfigData::WorldLevelOpen, 1).num("serverOpenDay");
  setText("pnlClosed/labClosed", TextWords::get(500014, day));  // 开服第{}天开启世界等级

  if (isOpen) {
    showBonus(playerLevel);
    showEffects();
  }
  update();
}

void SeasonsWorldLevel::showBonus(int playerLevel) {
  int difference = playerLevel - proxy<SeasonsProxy>().getWorldLevel();
  Row row = ConfigDataManager::findInRange(ConfigData::WorldExpConfig, "levelValue", difference);
  const auto& bonus = row.cells<int>("expAdd");
  if (bonus.size() != 3) return logger::error("找不到配置表,世界与我的等级差:{}", difference);

  const std::string bonusName = RewardManager::getConfigByPowerAndID(bonus[0], bonus[1]).name;
  setText("labMyLvVal2", TextWords::get(500010, bonusName, bonus[2]));  // （{}+{}%）
  NodeUtils::alignNodeL2R({&find<Node>("labMyLvVal1"), &find<Node>("labMyLvVal2")}, 5);
}

void SeasonsWorldLevel::showEffects() {
  Row current = proxy<SeasonsProxy>().getWorldLevelConfigData();
  Row next = ConfigDataManager::findInRange(ConfigData::WorldLevelConfig, "worldLevel",
                                            proxy<SeasonsProxy>().getWorldLevel() + 1);

  auto percent = [&](EffectRow& line, const char* column) {
    // （下级{}%）
    showEffect(line, inPercent(current, column) + "%", next ? TextWords::get(500011, inPercent(next, column)) : "");
  };
  percent(effects_[0], "goSpeed");
  percent(effects_[1], "worldLose");

  // Shops write a price in tenths of the full one, so 10 is no discount. `resCoupon` holds it in 10000ths.
  auto price = [](const Row& row, int discountText, int fullPriceText) {
    double tenths = row.num("resCoupon") / 1000.;
    return tenths < 10 ? TextWords::get(discountText, fmt::format("{:g}", tenths)) : TextWords::get(fullPriceText);
  };

  effects_[2].name.setText(TextWords::get(500015));  // 资源价格
  // {}折 / 原价 / （下级{}折） / （下级原价）
  showEffect(effects_[2], current ? price(current, 500016, 500018) : "", next ? price(next, 500017, 500019) : "");
}

void SeasonsWorldLevel::showEffect(EffectRow& line, const std::string& current, const std::string& next) {
  line.current.setText(current);
  line.next.setText(next);
  NodeUtils::alignNodeL2R({&line.name, &line.current, &line.next}, 10);
}

void SeasonsWorldLevel::update() {
  const auto& seasons = proxy<SeasonsProxy>();
  int64_t secondsLeft = seasons.isWorldLevelOpen() ? seasons.getRemainTimeOfOpenNextWorld() : 0;
  Text& next = find("labLvLimVal2");
  next.setVisible(secondsLeft > 0);
  // （{}后提升至{}级）
  next.setText(TextWords::get(500012, TimeUtils::getStandardFormatTimeString(secondsLeft),
                              seasons.getNextWorldPlayerLevelLimit()));
  NodeUtils::alignNodeL2R({&find<Node>("labLvLimVal1"), &next}, 5);
}
