#include "modules/war/emperor_city/emperor_city_module.h"

#include "component/screen/texture_manager.h"
#include "component/widget/events/ui_rank_to_reward_panel.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/start/system_proxy.h"
#include "game/words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

namespace {

Claim claimOf(EmperorReward state) { return ::claimOf(state == EmperorReward::WAITS, state == EmperorReward::TAKEN); }

}  // namespace

EmperorCityModule::EmperorCityModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<EmperorCityPanel, EmperorCityInfoPanel, EmperorCityRankPanel, EmperorCityHelpPanel>();
}

// With the map open the server tells of the imperial cities anyway; without it, their scene is entered here.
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
  onHarmlessTap(find("down/reportBtn"), &EmperorCityInfoPanel::askReports);
  onHarmlessTap(find("down/powerBtn"), &EmperorCityInfoPanel::onPower);
}

void EmperorCityInfoPanel::redraw() {
  auto cities = proxy<EmperorCityProxy>().getCityStateInfoList();
  std::ranges::sort(cities, std::greater(), [](const EmperorCityStateInfo& city) { return city.cityInfo.cityId; });
  fillRows(list_, std::move(cities), &EmperorCityInfoPanel::draw);
}

void EmperorCityInfoPanel::draw(City& row, const EmperorCityStateInfo& info) {
  const EmperorCityInfo& city = info.cityInfo;
  Row config = ConfigDataManager::find(ConfigData::EmperorWarConfig, city.cityId);
  TextureManager::updateImageView(row.icon, fmt::format("images/emperorCityIcon/icon_city{}.png", config.num("type")));
  TextureManager::updateImageView(row.name, fmt::format("images/emperorCityIcon/font_city_name{}.png", city.cityId));

  bool isOwn = isOwnLegion(city.legionName);
  bool isHeld = city.cityStatus == EmperorCityInfo::HELD;
  bool isOwnHeld = isHeld && isOwn;
  std::string state = std::to_string(city.cityStatus);
  if (isOwn && (isHeld || city.cityStatus == EmperorCityInfo::GATHERING))
    state += state;  // the pictures for the own legion are font_status22 and font_status33
  row.state.setVisible(!isHeld || isOwn);
  if (row.state.isVisible())
    TextureManager::updateImageView(row.state, "images/emperorCityIcon/font_status" + state + ".png");

  row.holder.setText(city.legionName.empty() ? TextWords::get(Words::none) : city.legionName);
  // The city makes the offices of its holders' advisers worth this much more.
  row.office.setText(std::to_string(info.officeBuff) + "%");
  showYields(row, config);

  // Camps yield nothing by the hour, so they have no button, unless the server tells of a reward all the same.
  bool isYielding = row.yields[0].root.isVisible();
  bool hasReward = isOwnHeld && (isYielding || info.rewardState != EmperorReward::NONE);
  row.get.setVisible(hasReward);
  row.next.setVisible(hasReward);
  row.next.setText(fmt::format("下次 {}:00", EmperorCityProxy::getNextRewardHour()));
  showClaim(row.get, claimOf(info.rewardState), UIRankToRewardPanel::texts);
  row.badge.setVisible(info.rewardState == EmperorReward::WAITS);

  row.go.setVisible(city.cityStatus != EmperorCityInfo::AT_WAR);
  row.attack.setVisible(city.cityStatus == EmperorCityInfo::AT_WAR);
  row.attack.setText(isOwn ? "防守" : "进攻");

  onHarmlessTap(row.get, &EmperorCityInfoPanel::onGet, city.cityId);
  onTap(row.go, &EmperorCityInfoPanel::onGo, city.cityId);
  onTap(row.attack, &EmperorCityInfoPanel::onGo, city.cityId);
}

// Camps yield no resources: they strengthen their legion in two ways. The map tells both, this list only the first.
void EmperorCityInfoPanel::showYields(City& row, const Row& config) {
  constexpr int beforeFirst = PlayerPowerDefine::POWER_tael - 1;  // silver is IconRes1
  const auto& buffs = config.cells<int>("occupyBuff");
  Row buff = ConfigDataManager::find(ConfigData::EmperorWarBuffConfig, buffs.empty() ? 0 : buffs[0]);
  auto output = EmperorCityProxy::getYields(buff);
  row.buff.setVisible(output.empty());
  if (output.empty()) row.buff.setText(buff.text("buffInfo"));

  for (size_t i = 0; i < std::size(row.yields); ++i) {
    Yield& yield = row.yields[i];
    yield.root.setVisible(i < output.size());
    if (i >= output.size()) continue;
    TextureManager::updateImageView(yield.icon,
                                    fmt::format("images/newGui1/IconRes{}.png", output[i].typeid_ - beforeFirst));
    yield.num.setText(StringUtils::formatNumberByK3(double(output[i].num)) + "/H");
  }
}

void EmperorCityInfoPanel::onGo(int cityId) {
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

void EmperorCityInfoPanel::onPower() { GameUi::current().showSysMessage("功能暂未开放"); }

// ---- the ranking

EmperorCityRankPanel::EmperorCityRankPanel(const PanelPlace& place) : BasicPanel(place) {
  sides_.add(TextWords::get(Words::lord));
  sides_.add(TextWords::get(Words::legion));
  sides_.onSelected = handler(this, &EmperorCityRankPanel::showSide);
  sides_.select(int(RankOf::PLAYERS));
  onHarmlessTap(find("rewardBtn"), &EmperorCityRankPanel::onRewards);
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

void EmperorCityRankPanel::showSide() {
  bool ofLegions = shown() == RankOf::LEGIONS;
  find("rewardBtn")->setVisible(!ofLegions);
  setText("heading2", TextWords::get(ofLegions ? Words::legion : Words::lord));
  setText("heading3", TextWords::get(ofLegions ? 144 : 370088));  // 总战力 / 战力
  redraw();
}

void EmperorCityRankPanel::redraw() {
  const auto& cities = proxy<EmperorCityProxy>();
  auto ranks = shown() == RankOf::LEGIONS ? cities.getLegionRankList() : cities.getPersonRankList();
  if (ranks) std::ranges::sort(*ranks, {}, &EmperorRankInfo::rank);
  fillRows(list_, ranks, &EmperorCityRankPanel::draw);
  showReward();
}

void EmperorCityRankPanel::draw(WarRankRow& row, const EmperorRankInfo& info) {
  // This ranking has two figures: the first column stays empty.
  row.show({.place = info.rank,
            .name = info.name,
            .of = shown(),
            .columns = {"", StringUtils::formatNumberByK3(double(info.capacity)), std::to_string(info.militaryValue)}});
}

void EmperorCityRankPanel::showReward() {
  EmperorReward state = proxy<EmperorCityProxy>().getRewardState();
  find("rewardBtn/dotBg")->setVisible(state == EmperorReward::WAITS);
  module().callIfShown(&UIRankToRewardPanel::showClaim, claimOf(state));
}

void EmperorCityRankPanel::onRewards() {
  constexpr int ranking = 25;
  module().getPanel<UIRankToRewardPanel>().onTake = handler(this, &EmperorCityRankPanel::take);
  module().show<UIRankToRewardPanel>(
      ConfigDataManager::find(ConfigData::CurrentRankingConfig, ranking).num("rankingreward"));
  showReward();
}

// ---- how it is fought

EmperorCityHelpPanel::EmperorCityHelpPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int firstTitle = 550013;  // 群雄集结
  constexpr int firstLine = 550017;   // 皇城争霸开启后，4级以上的同盟均可出兵。
  constexpr int linesOfPage[] = {2, 3, 3, 2};
  int line = firstLine;
  for (int page = 0; page < pages; ++page) {
    std::string at = "ring/page" + std::to_string(page + 1);
    std::string text;
    for (int i = 0; i < linesOfPage[page]; ++i, ++line) {
      if (i > 0) text += "\n";
      text += TextWords::get(line);
    }
    setText(at + "/titleTxt", TextWords::get(firstTitle + page));
    setText(at + "/txt", text);
  }

  std::vector<Row> rules;  // the whole table is about this war
  for (Row rule : ConfigDataManager::table(ConfigData::HelpInfoConfig)) rules.push_back(rule);
  fillRows(find("list"), std::move(rules), &EmperorCityHelpPanel::drawRule);

  sides_.add("规则");
  exposeToGuide("pagesBtn", sides_.add("图解"));
  sides_.onSelected = handler(this, &EmperorCityHelpPanel::showSide);
  sides_.select(0);

  find("ring")->onTouch(handler(this, &EmperorCityHelpPanel::onDrag));
  find("ring")->setTapSafe(true);
  placePages(0);
}

void EmperorCityHelpPanel::showSide() {
  enum { RULES, PICTURES };
  for (const char* part : {"paper", "list"}) find(part)->setVisible(sides_.selected() == RULES);
  find("ring")->setVisible(sides_.selected() == PICTURES);
}

void EmperorCityHelpPanel::drawRule(Rule& row, const Row& rule) {
  RichText line(std::string(rule.text("info")), rule.num("font"));
  line.color = rule.text("color");
  RichLabel::on(row.text).setString({{line}});
}

// The page before the current one lies to its left, the others follow to its right.
float EmperorCityHelpPanel::placeOf(int page) const {
  int after = (page - currentPage_ + pages) % pages;
  return find("ring")->width() * float(after == pages - 1 ? -1 : after);
}

void EmperorCityHelpPanel::placePages(float dragged) {
  for (int page = 0; page < pages; ++page) {
    Node& picture = find("ring/page" + std::to_string(page + 1));
    picture.stopActions();
    picture.setX(placeOf(page) + dragged);
    find("ring/dot" + std::to_string(page + 1))->setOpacity(page == currentPage_ ? 255 : 90);
  }
}

void EmperorCityHelpPanel::onDrag(const TouchEvent& event) {
  const Node& ring = *event.node;
  if (event.kind == TouchEvent::Press) return;
  if (event.kind == TouchEvent::Move) return placePages(ring.toLocal(event.at).x - ring.toLocal(event.start).x);
  constexpr float shortestSwipe = 10;
  const int turned = -event.swiped(shortestSwipe);  // a swipe to the left turns to the next page
  currentPage_ = (currentPage_ + turned + pages) % pages;
  slide();
}

void EmperorCityHelpPanel::slide() {
  constexpr float time = 0.15f;
  std::vector<float> from;
  for (int page = 0; page < pages; ++page) from.push_back(find("ring/page" + std::to_string(page + 1))->x());
  placePages(0);

  for (int page = 0; page < pages; ++page) {
    Node& picture = find("ring/page" + std::to_string(page + 1));
    // A page that goes round behind the others doesn't slide.
    if (std::abs(from[size_t(page)] - picture.x()) > picture.width()) continue;
    Vec2 home = picture.position();
    picture.setX(from[size_t(page)]);
    picture.run(act::moveTo(time, home));
  }
}
