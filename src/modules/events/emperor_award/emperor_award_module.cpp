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
  onTap(find("today/rechargeBtn"), &EmperorAwardPanel::onRecharge);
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
  onHarmlessTap(line.takeBtn, &EmperorAwardPanel::onTake, award);

  ComponentUtils::renderRewards(line.root, giftsOf(award));
  line.choice.setVisible(hasChoice(award));
  if (hasChoice(award)) drawChoice(line, award);
}

// The icon shows what the player has chosen, if that is one thing, else a chest.
void EmperorAwardPanel::drawChoice(Line& line, const Row& award) {
  int id = award.num("ID");
  Row choice = choiceOf(award);
  auto chosen = proxy<EmperorAwardProxy>().getChoice(activityId(), id);

  KindIconInfo shown{.color = choice.num("color"), .url = fmt::format("images/itemIcon/{}.png", choice.num("icon"))};
  Row onlyChoice;
  if (chosen.size() == 1) onlyChoice = ConfigDataManager::find(ConfigData::ChoiceContentConfig, chosen[0]);
  if (onlyChoice) {
    RewardItem item = RewardManager::contentOf(onlyChoice);
    shown = RewardManager::getConfigByPowerAndID(item.power, item.typeid_);
  }

  TextureManager::updateImageView(line.choiceImg, shown.url);
  TextureManager::updateImageView(line.choice.find("frame"),
                                  fmt::format("images/newGui1/IconPinZhi{}.png", std::max(1, shown.color)));
  onHarmlessTap(line.choice, &EmperorAwardPanel::onChoose, id);
}

void EmperorAwardPanel::onChoose(int award) { module().show<EmperorAwardPopPanel>(award); }

void EmperorAwardPanel::onTake(const Row& award) {
  int id = award.num("ID");
  if (hasChoice(award) && proxy<EmperorAwardProxy>().getChoice(activityId(), id).empty())
    return GameUi::current().showSysMessage("请选择奖励！");
  proxy<EmperorAwardProxy>().take(activityId(), id);
}

// ---- the choice

EmperorAwardPopPanel::EmperorAwardPopPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitle("选择物品");
  onTap(find("sureBtn"), &EmperorAwardPopPanel::onSure);
  listen(AppEvent::PROXY_UPDATE_EMPERPRAWARD, &EmperorAwardPopPanel::onNews);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &EmperorAwardPopPanel::onRole);
}

// A new day gives the award once more.
void EmperorAwardPopPanel::onNews() {
  if (isTaken_ != proxy<EmperorAwardProxy>().isTaken(activityId(), award_)) setSubject(award_);
}

// A payment while he chooses opens what needs a higher VIP level.
void EmperorAwardPopPanel::onRole(const RoleInfoChange& change) {
  if (change.has(PlayerPowerDefine::POWER_vipLevel) || change.has(PlayerPowerDefine::POWER_level)) arrange();
}

// Until the award is taken, the player chooses anew each time that he opens this list.
void EmperorAwardPopPanel::setSubject(int award) {
  award_ = award;
  isTaken_ = proxy<EmperorAwardProxy>().isTaken(activityId(), award);
  chosen_ = isTaken_ ? proxy<EmperorAwardProxy>().getChoice(activityId(), award) : std::vector<int>();
  arrange();
}

void EmperorAwardPopPanel::arrange() {
  constexpr size_t perRow = 4;
  Row row = ConfigDataManager::find(ConfigData::EmperorEnfeoffsConfig, award_);
  ChoiceRewardGroup group = RewardManager::getAddedRewardById(row.num("bonus"));
  most_ = size_t(std::max(1, group.choicenum));

  lines_.clear();
  auto add = [this](const Line& all) {  // in lines of `perRow` items
    for (size_t i = 0; i < all.items.size(); ++i) {
      if (i % perRow == 0) lines_.push_back({.title = all.title, .isOpen = all.isOpen});
      lines_.back().items.push_back(all.items[i]);
    }
  };
  add({.items = group.canGets});

  std::map<std::pair<int, int>, Line> locked;
  for (const auto& item : group.cannotGets) {
    bool isVip = item.Power_value == PlayerPowerDefine::POWER_vipLevel;
    Line& line = locked[{item.Power_value, item.needLv}];
    line.isOpen = false;
    line.title = (isVip ? "VIP" : TextWords::get(1915)) + std::to_string(item.needLv);  // 等级
    line.items.push_back(item);
  }
  for (const auto& [need, line] : locked) add(line);
  draw();
}

void EmperorAwardPopPanel::draw() { fillRows(list_, lines_, &EmperorAwardPopPanel::drawLine); }

void EmperorAwardPopPanel::drawLine(RowParts& row, const Line& line) {
  row.title.setText(line.title);
  for (size_t i = 0; Node* cell = row.root.lookUp("cell" + std::to_string(i + 1)); ++i) {
    cell->setVisible(i < line.items.size());
    if (i >= line.items.size()) continue;

    const auto& item = line.items[i];
    UIIcon& icon = UIIcon::on(cell->find("icon"));
    icon.updateData(item, {.isTouchable = false});
    icon.writeName(cell->find("nameTxt"));
    cell->find("tick")->setVisible(std::ranges::count(chosen_, item.ID) > 0);
    NodeUtils::setGray(cell->find("icon"), !line.isOpen);
    onTap(*cell, &EmperorAwardPopPanel::onItem, item.ID);
    cell->setTouchEnabled(line.isOpen && !isTaken_);
  }
}

void EmperorAwardPopPanel::onItem(int id) {
  if (isTaken_) return;
  const bool wasChosen = std::erase(chosen_, id) > 0;
  if (!wasChosen) {
    if (chosen_.size() >= most_) return GameUi::current().showSysMessage(fmt::format("最多选择{}个奖励", most_));
    chosen_.push_back(id);
  }
  draw();
}

void EmperorAwardPopPanel::onSure() {
  if (isTaken_) return hide();
  if (chosen_.size() != most_) return GameUi::current().showSysMessage(fmt::format("请选择{}个奖励", most_));
  proxy<EmperorAwardProxy>().choose(activityId(), award_, chosen_);
  hide();
}
