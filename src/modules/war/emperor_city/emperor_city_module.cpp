#include "modules/war/emperor_city/emperor_city_module.h"

#include "component/screen/texture_manager.h"
#include "component/widget/events/ui_rank_to_reward_panel.h"
#include "component/widget/item_look.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "framework/string_utils.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/start/system_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

Claim rewardClaim(EmperorReward state) { return claimOf(state == EmperorReward::WAITS, state == EmperorReward::TAKEN); }

}  // namespace

EmperorCityModule::EmperorCityModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<EmperorCityPanel>();
}

// The server sends news of the imperial cities to players in their scene or on the map. So without the map, the scene
// is entered here.
void EmperorCityModule::onOpenModule(const ExtraMsg&) {
  proxy<EmperorCityProxy>().askCities();
  proxy<EmperorCityProxy>().askRanks();  // a reward may wait behind that tab
  if (!GameUi::current().isModuleShow(Modules::MapModule)) proxy<SystemProxy>().enterScene(GlobalConfig::IMPERIAL_CITY);
}

void EmperorCityModule::onHideModule() {
  if (!GameUi::current().isModuleShow(Modules::MapModule)) proxy<SystemProxy>().leaveScene(GlobalConfig::IMPERIAL_CITY);
}

EmperorCityPanel::EmperorCityPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("huangcheng");
  tabs_.add<EmperorCityInfoPanel>(TextWords::get(550000));  // 皇城一览
  tabs_.add<EmperorCityRankPanel>(TextWords::get(550001));  // 战功排行
  tabs_.add<EmperorCityHelpPanel>(TextWords::get(550002));  // 玩法说明
  listen(AppEvent::PROXY_EMPEROR_CITY_INFO_UPDATE, &EmperorCityPanel::setTabRedPoint);
  listen(AppEvent::PROXY_EMPEROR_CITY_RANK_UPDATE, &EmperorCityPanel::setTabRedPoint);
  listen(AppEvent::PROXY_EMPEROR_CITY_RANK_REWARD, &EmperorCityPanel::setTabRedPoint);
}

void EmperorCityPanel::setTabRedPoint() {
  const auto& cities = proxy<EmperorCityProxy>();
  tabs_.setBadge<EmperorCityInfoPanel>(cities.getCityInfosRedCount());
  tabs_.setBadge<EmperorCityRankPanel>(cities.getRewardState() == EmperorReward::WAITS);
}

// ---- the cities

EmperorCityInfoPanel::EmperorCityInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_EMPEROR_CITY_INFO_UPDATE, &EmperorCityInfoPanel::redraw);
  listen(AppEvent::PROXY_EMPEROR_CITY_GET_REPORT, &EmperorCityInfoPanel::openReports);
  onTap(find("down/reportBtn"), &EmperorCityInfoPanel::askReports);
  onTap(find("down/powerBtn"), &EmperorCityInfoPanel::onPower);
}

void EmperorCityInfoPanel::redraw() {
  auto cities = proxy<EmperorCityProxy>().getCityStateInfoList();
  std::ranges::sort(cities, std::greater(), [](const EmperorCityStateInfo& city) { return city.cityInfo.cityId; });
  fillRows(list_, std::move(cities), &EmperorCityInfoPanel::drawCity);
}

void EmperorCityInfoPanel::drawCity(CityRow& row, const EmperorCityStateInfo& info) {
  const EmperorCityInfo& city = info.cityInfo;
  Row config = ConfigDataManager::find(ConfigData::EmperorWarConfig, city.cityId);
  TextureManager::updateImageView(row.icon, fmt::format("images/emperorCityIcon/icon_city{}.png", config.num("type")));
  TextureManager::updateImageView(row.name, fmt::format("images/emperorCityIcon/font_city_name{}.png", city.cityId));

  bool isOwn = isOwnLegion(city.legionName);
  bool isHeld = city.cityStatus == EmperorCityInfo::HELD;
  bool isOwnHeld = isHeld && isOwn;
  std::string picture = std::to_string(city.cityStatus);
  // The player's own legion has other pictures, with the number twice: font_status22 and font_status33.
  if (isOwn && (isHeld || city.cityStatus == EmperorCityInfo::GATHERING)) picture += picture;
  row.state.setVisible(!isHeld || isOwn);
  if (row.state.isVisible())
    TextureManager::updateImageView(row.state, "images/emperorCityIcon/font_status" + picture + ".png");

  row.holder.setText(city.legionName.empty() ? TextWords::get(Words::none) : city.legionName);
  // Legions that hold the city get this much more from the offices of their advisers.
  row.office.setText(std::to_string(info.officeBuff) + "%");
  showYields(row, config);

  // Camps yield nothing by the hour, so they have no button, unless the server reports a reward all the same.
  bool isYielding = row.yields[0].root.isVisible();  // as showYields() has found
  bool hasReward = isOwnHeld && (isYielding || info.rewardState != EmperorReward::NONE);
  row.get.setVisible(hasReward);
  row.next.setVisible(hasReward);
  row.next.setText(TextWords::get(550036, EmperorCityProxy::getNextRewardHour()));  // 下次 {}:00
  showClaim(row.get, rewardClaim(info.rewardState), UIRankToRewardPanel::claimTexts);
  row.badge.show(info.rewardState == EmperorReward::WAITS);

  row.go.setVisible(city.cityStatus != EmperorCityInfo::AT_WAR);
  row.attack.setVisible(city.cityStatus == EmperorCityInfo::AT_WAR);
  row.attack.setText(TextWords::get(isOwn ? 550037 : 550038));  // 防守 / 进攻

  onTap(row.get, &EmperorCityInfoPanel::takeReward, city.cityId);
  onGuardedTap(row.go, &EmperorCityInfoPanel::showOnMap, city.cityId);
  onGuardedTap(row.attack, &EmperorCityInfoPanel::showOnMap, city.cityId);
}

// Camps yield no resources, but strengthen their legion in two ways. The map names both, this list only the first.
void EmperorCityInfoPanel::showYields(CityRow& row, const Row& config) {
  const auto& buffs = config.cells<int>("occupyBuff");
  Row buff = ConfigDataManager::find(ConfigData::EmperorWarBuffConfig, buffs.empty() ? 0 : buffs[0]);
  auto output = EmperorCityProxy::getYields(buff);
  row.buff.setVisible(output.empty());
  if (output.empty()) row.buff.setText(buff.text("buffInfo"));

  for (size_t i = 0; i < std::size(row.yields); ++i) {
    YieldView& yield = row.yields[i];
    yield.root.setVisible(i < output.size());
    if (i >= output.size()) continue;
    TextureManager::updateImageView(yield.icon, ItemLook::of(output[i], {.isRes = true}).url);
    yield.num.setText(StringUtils::formatNumberByK3(double(output[i].num)) + "/H");
  }
}

void EmperorCityInfoPanel::showOnMap(int cityId) {
  Row config = ConfigDataManager::find(ConfigData::EmperorWarConfig, cityId);
  ModuleJumpManager::showTile({config.num("dataX"), config.num("dataY")});
}

void EmperorCityInfoPanel::askReports() {
  if (proxy<RoleProxy>().hasLegionOrSay()) proxy<EmperorCityProxy>().askReports();
}

// The player may have gone on to another screen by now.
void EmperorCityInfoPanel::openReports() {
  if (GameUi::current().getCurShowModuleName() == Modules::EmperorCityModule.name)
    GameUi::current().openModule(Modules::EmperorReportModule);
}

void EmperorCityInfoPanel::onPower() { say(550039); }  // 功能暂未开放

// ---- the ranking

EmperorCityRankPanel::EmperorCityRankPanel(const PanelPlace& place) : BasicPanel(place) {
  tabs_.add(TextWords::get(Words::lord));
  tabs_.add(TextWords::get(Words::legion));
  tabs_.onSelected = handler(this, &EmperorCityRankPanel::showTab);
  tabs_.select(int(RankOf::PLAYERS));
  onTap(find("rewardBtn"), &EmperorCityRankPanel::onRewards);
  listen(AppEvent::PROXY_EMPEROR_CITY_RANK_UPDATE, &EmperorCityRankPanel::redraw);
  listen(AppEvent::PROXY_EMPEROR_CITY_RANK_REWARD, &EmperorCityRankPanel::showReward);
}

void EmperorCityRankPanel::onShowHandler() {
  proxy<EmperorCityProxy>().askRanks();
  redraw();
}

void EmperorCityRankPanel::update() {
  news_.everyTenSeconds([] { proxy<EmperorCityProxy>().askRanks(); });
}

void EmperorCityRankPanel::showTab() {
  bool ofLegions = shownRanking() == RankOf::LEGIONS;
  find("rewardBtn")->setVisible(!ofLegions);
  setText("heading2", TextWords::get(ofLegions ? Words::legion : Words::lord));
  setText("heading3", TextWords::get(ofLegions ? 144 : 370088));  // 总战力 / 战力
  redraw();
}

void EmperorCityRankPanel::redraw() {
  const auto& cities = proxy<EmperorCityProxy>();
  auto ranks = shownRanking() == RankOf::LEGIONS ? cities.getLegionRankList() : cities.getPersonRankList();
  if (ranks) std::ranges::sort(*ranks, {}, &EmperorRankInfo::rank);
  fillRows(list_, ranks, &EmperorCityRankPanel::drawRank);
  showReward();
}

void EmperorCityRankPanel::drawRank(WarRankRow& row, const EmperorRankInfo& info) {
  row.show({.place = info.rank,
            .name = info.name,
            .of = shownRanking(),
            .columns = {"", StringUtils::formatNumberByK3(double(info.capacity)), std::to_string(info.militaryValue)}});
}

void EmperorCityRankPanel::showReward() {
  EmperorReward state = proxy<EmperorCityProxy>().getRewardState();
  Badge{find("rewardBtn/dotBg")}.show(state == EmperorReward::WAITS);
  module().callIfShown(&UIRankToRewardPanel::showClaim, rewardClaim(state));
}

void EmperorCityRankPanel::onRewards() {
  constexpr int emperorRanking = 25;  // its row in CurrentRankingConfig
  module().getPanel<UIRankToRewardPanel>().onTake = handler(this, &EmperorCityRankPanel::takeRankReward);
  Row ranking = ConfigDataManager::find(ConfigData::CurrentRankingConfig, emperorRanking);
  module().show<UIRankToRewardPanel>(ranking.num("rankingreward"));
  showReward();
}

// ---- how the war is fought

EmperorCityHelpPanel::EmperorCityHelpPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int firstTitle = 550013;  // 群雄集结
  constexpr int firstLine = 550017;   // 皇城争霸开启后，4级以上的同盟均可出兵。
  constexpr int linesOfPage[] = {2, 3, 3, 2};
  int line = firstLine;
  for (int page = 0; page < pageCount; ++page) {
    std::string path = "ring/page" + std::to_string(page + 1);
    std::string text;
    for (int i = 0; i < linesOfPage[page]; ++i, ++line) {
      if (i > 0) text += "\n";
      text += TextWords::get(line);
    }
    setText(path + "/titleTxt", TextWords::get(firstTitle + page));
    setText(path + "/txt", text);
  }

  // The whole table is about this war.
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::HelpInfoConfig, {}), &EmperorCityHelpPanel::drawRule);

  tabs_.add(TextWords::get(550040));                             // 规则
  exposeToGuide("pagesBtn", tabs_.add(TextWords::get(550041)));  // 图解
  tabs_.onSelected = handler(this, &EmperorCityHelpPanel::showTab);
  tabs_.select(0);

  find("ring")->onTouch(handler(this, &EmperorCityHelpPanel::onDrag));
  find("ring")->setTapHarmless(true);
  placePages(0);
}

void EmperorCityHelpPanel::showTab() {
  enum { RULES, PICTURES };
  for (const char* part : {"paper", "list"}) find(part)->setVisible(tabs_.selected() == RULES);
  find("ring")->setVisible(tabs_.selected() == PICTURES);
}

void EmperorCityHelpPanel::drawRule(Rule& row, const Row& rule) {
  RichText line(std::string(rule.text("info")), rule.num("font"));
  line.color = rule.text("color");
  RichLabel::on(row.text).setString({{line}});
}

// The page before the current one lies to its left, the others follow to its right.
float EmperorCityHelpPanel::pageX(int page) const {
  int pagesAhead = wrapped(page - currentPage_, pageCount);
  if (pagesAhead == pageCount - 1) pagesAhead = -1;
  return find("ring")->width() * float(pagesAhead);
}

void EmperorCityHelpPanel::placePages(float dragged) {
  for (int page = 0; page < pageCount; ++page) {
    Node& picture = find("ring/page" + std::to_string(page + 1));
    picture.stopActions();
    picture.setX(pageX(page) + dragged);
    find("ring/dot" + std::to_string(page + 1))->setOpacity(page == currentPage_ ? 255 : 90);
  }
}

void EmperorCityHelpPanel::onDrag(const TouchEvent& event) {
  const Node& ring = *event.node;
  if (event.kind == TouchEvent::Press) return;
  if (event.kind == TouchEvent::Move) return placePages(ring.toLocal(event.at).x - ring.toLocal(event.start).x);
  constexpr float shortestSwipe = 10;
  const int step = -event.swipeDirection(shortestSwipe);  // a swipe to the left leads to the next page
  currentPage_ = wrapped(currentPage_ + step, pageCount);
  slidePages();
}

void EmperorCityHelpPanel::slidePages() {
  constexpr float time = 0.15f;
  std::vector<float> startX;
  for (int page = 0; page < pageCount; ++page) startX.push_back(find("ring/page" + std::to_string(page + 1))->x());
  placePages(0);

  for (int page = 0; page < pageCount; ++page) {
    Node& picture = find("ring/page" + std::to_string(page + 1));
    // A page that changes from one end of the ring to the other doesn't slide.
    if (std::abs(startX[size_t(page)] - picture.x()) > picture.width()) continue;
    Vec2 home = picture.position();
    picture.setX(startX[size_t(page)]);
    picture.run(act::moveTo(time, home));
  }
}
