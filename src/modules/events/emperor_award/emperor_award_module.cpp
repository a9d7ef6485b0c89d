#include "modules/events/emperor_award/emperor_award_module.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "game/proxy/events/emperor_award_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

namespace {

Row choiceOf(const Row& award) { return ConfigDataManager::find(ConfigData::ChoiceRewardConfig, award.num("bonus")); }

std::vector<RewardItem> giftsOf(const Row& award) {
  return RewardManager::rewardGroupToArray(award.cells<int>("reward"));
}

// A line has three places: the choice takes the one that the gifts leave free.
bool hasChoice(const Row& award) {
  constexpr size_t places = 3;
  return giftsOf(award).size() < places && choiceOf(award);
}

}  // namespace

EmperorAwardPanel::EmperorAwardPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("EmperorEnfeoffs");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &EmperorAwardPanel::onHelp));
  setText("headTxt", TextWords::get(230204));  // 天子论功行赏，当日充值越多，封赏越厚
  onGuardedTap(find("today/rechargeBtn"), &EmperorAwardPanel::onRecharge);
  listen(AppEvent::PROXY_UPDATE_EMPERPRAWARD, &EmperorAwardPanel::draw);
}

void EmperorAwardPanel::onHelp() { UITip::showTexts(230201, 230203); }

void EmperorAwardPanel::draw() {
  showPeriod("timeTxt");
  auto awards = EmperorAwardProxy::awardsOf(activityId());
  int64_t today = EmperorAwardProxy::getChargeValue();
  setText("today/numTxt", std::to_string(today));

  auto reached = std::ranges::count_if(awards, [today](const Row& award) { return award.num("recharge") <= today; });
  ProgressBar& bar = find("today/bar/bar");
  bar.setProgress(reached, AWARDS);
  setText("today/bar/num", fmt::format("{}/{}", std::min<int64_t>(reached, AWARDS), AWARDS));

  for (size_t i = 0; i < AWARDS; ++i) {
    lines_[i].root.setVisible(i < awards.size());
    if (i < awards.size()) drawAward(lines_[i], awards[i]);
  }
}

void EmperorAwardPanel::drawAward(Line& line, const Row& award) {
  bool isTaken = proxy<EmperorAwardProxy>().isTaken(activityId(), award.num("ID"));
  bool isReached = EmperorAwardProxy::getChargeValue() >= award.num("recharge");
  TextureManager::updateImageView(
      line.ground, isReached && !isTaken ? "images/emperorAward/itemBg_light.png" : "images/emperorAward/itemBg.png");
  line.need.setText(std::to_string(award.num("recharge")));

  line.taken.setVisible(isTaken);
  line.takeBtn.setVisible(!isTaken);
  showClaim(line.takeBtn, claimOf(isReached));
  onTap(line.takeBtn, &EmperorAwardPanel::onTake, award);

  ComponentUtils::renderRewards(line.root, giftsOf(award));
  line.choice.setVisible(hasChoice(award));
  if (hasChoice(award)) drawChoice(line, award);
}

// The icon shows what the player has chosen, if that is one thing, else a chest.
void EmperorAwardPanel::drawChoice(Line& line, const Row& award) {
  int id = award.num("ID");
  Row choice = choiceOf(award);
  auto chosen = proxy<EmperorAwardProxy>().getChoice(activityId(), id);

  KindIconInfo icon{.color = choice.num("color"), .url = fmt::format("images/itemIcon/{}.png", choice.num("icon"))};
  Row onlyChoice;
  if (chosen.size() == 1) onlyChoice = ConfigDataManager::find(ConfigData::ChoiceContentConfig, chosen[0]);
  if (onlyChoice) {
    RewardItem item = RewardManager::contentOf(onlyChoice);
    icon = RewardManager::getConfigByPowerAndID(item.power, item.typeid_);
  }

  TextureManager::updateImageView(line.choiceImg, icon.url);
  TextureManager::updateImageView(line.choice.find("frame"),
                                  fmt::format("images/newGui1/IconPinZhi{}.png", std::max(1, icon.color)));
  onTap(line.choice, &EmperorAwardPanel::onChoose, id);
}

void EmperorAwardPanel::onChoose(int awardId) { module().show<EmperorAwardPopPanel>(awardId); }

void EmperorAwardPanel::onTake(const Row& award) {
  int id = award.num("ID");
  if (hasChoice(award) && proxy<EmperorAwardProxy>().getChoice(activityId(), id).empty())
    return GameUi::current().showSysMessage("请选择奖励！");
  proxy<EmperorAwardProxy>().take(activityId(), id);
}

// ---- the choice

EmperorAwardPopPanel::EmperorAwardPopPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitle("选择物品");
  onGuardedTap(find("sureBtn"), &EmperorAwardPopPanel::onSure);
  listen(AppEvent::PROXY_UPDATE_EMPERPRAWARD, &EmperorAwardPopPanel::onAwardsChanged);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &EmperorAwardPopPanel::onRole);
}

// On a new day the award can be taken once more.
void EmperorAwardPopPanel::onAwardsChanged() {
  if (isTaken_ != proxy<EmperorAwardProxy>().isTaken(activityId(), awardId_)) setSubject(awardId_);
}

// If the player pays while he chooses, he may reach the VIP level that some items need.
void EmperorAwardPopPanel::onRole(const RoleInfoChange& change) {
  if (change.has(PlayerPowerDefine::POWER_vipLevel) || change.has(PlayerPowerDefine::POWER_level)) arrangeRows();
}

// Until the award is taken, the player chooses anew each time that he opens this list.
void EmperorAwardPopPanel::setSubject(int awardId) {
  awardId_ = awardId;
  isTaken_ = proxy<EmperorAwardProxy>().isTaken(activityId(), awardId);
  chosen_ = isTaken_ ? proxy<EmperorAwardProxy>().getChoice(activityId(), awardId) : std::vector<int>();
  arrangeRows();
}

void EmperorAwardPopPanel::arrangeRows() {
  constexpr size_t perRow = 4;
  Row award = ConfigDataManager::find(ConfigData::EmperorEnfeoffsConfig, awardId_);
  ChoiceRewardGroup group = RewardManager::getAddedRewardById(award.num("bonus"));
  choiceCount_ = size_t(std::max(1, group.choicenum));

  rows_.clear();
  auto addRows = [this](const ItemRow& all) {  // splits `all` into rows of `perRow` items
    for (size_t i = 0; i < all.items.size(); ++i) {
      if (i % perRow == 0) rows_.push_back({.title = all.title, .isOpen = all.isOpen});
      rows_.back().items.push_back(all.items[i]);
    }
  };
  addRows({.items = group.canGets});

  std::map<std::pair<int, int>, ItemRow> locked;  // by the attribute and the level that the items need
  for (const auto& item : group.cannotGets) {
    bool isVip = item.Power_value == PlayerPowerDefine::POWER_vipLevel;
    ItemRow& row = locked[{item.Power_value, item.needLv}];
    row.isOpen = false;
    row.title = (isVip ? "VIP" : TextWords::get(1915)) + std::to_string(item.needLv);  // 等级
    row.items.push_back(item);
  }
  for (const auto& [need, row] : locked) addRows(row);
  draw();
}

void EmperorAwardPopPanel::draw() { fillRows(list_, rows_, &EmperorAwardPopPanel::drawRow); }

void EmperorAwardPopPanel::drawRow(RowWidgets& widgets, const ItemRow& row) {
  widgets.title.setText(row.title);
  for (size_t i = 0; Node* cell = widgets.root.lookUp("cell" + std::to_string(i + 1)); ++i) {
    cell->setVisible(i < row.items.size());
    if (i >= row.items.size()) continue;

    const auto& item = row.items[i];
    UIIcon::on(cell->find("icon")).updateWithName(item, cell->find("nameTxt"), {.isTouchable = false});
    cell->find("tick")->setVisible(std::ranges::count(chosen_, item.ID) > 0);
    NodeUtils::setGray(cell->find("icon"), !row.isOpen);
    onGuardedTap(*cell, &EmperorAwardPopPanel::onItem, item.ID);
    cell->setTouchEnabled(row.isOpen && !isTaken_);
  }
}

void EmperorAwardPopPanel::onItem(int id) {
  if (isTaken_) return;
  const bool wasChosen = std::erase(chosen_, id) > 0;
  if (!wasChosen) {
    if (chosen_.size() >= choiceCount_)
      return GameUi::current().showSysMessage(fmt::format("最多选择{}个奖励", choiceCount_));
    chosen_.push_back(id);
  }
  draw();
}

void EmperorAwardPopPanel::onSure() {
  if (isTaken_) return hide();
  if (chosen_.size() != choiceCount_)
    return GameUi::current().showSysMessage(fmt::format("请选择{}个奖励", choiceCount_));
  proxy<EmperorAwardProxy>().choose(activityId(), awardId_, chosen_);
  hide();
}
