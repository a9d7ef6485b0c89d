// Awards for the day's recharges, some with a choice.
#include "framework/config_data_manager.h"
#include "game/proxy/events/activity_list.h"
#include "game/proxy/events/emperor_award_proxy.h"
#include "game/reward_manager.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, TAKEN = -3 };
constexpr int kActivityId = 808, kEffect = 1;

struct Today {
  Json taken = Json::array();  // awards that were taken, with what was chosen
};

bool isOpen(const Player& player, const Row& content) {
  int attribute = content.num("contype");
  return attribute == 0 || player.attr(attribute) >= content.num("condition");
}

// Takes for the player the awards that he has left. Where he could choose, he gets the first things.
std::vector<RewardItem> takeRest(World& world) {
  std::vector<RewardItem> all;
  Json& taken = world.player.today.of<Today>().taken;
  for (Row award : ConfigDataManager::filter(ConfigData::EmperorEnfeoffsConfig, {{"effectgroup", kEffect}})) {
    int id = award.num("ID");
    if (award.num("recharge") > paidToday(world) || taken.lookUp("id", id)) continue;

    append(all, fixedRewards(award.cells<int>("reward")));
    Row bonus = ConfigDataManager::find(ConfigData::ChoiceRewardConfig, award.num("bonus"));
    std::vector<int> chosen;
    for (Row content : ConfigDataManager::filter(ConfigData::ChoiceContentConfig, {{"group", bonus.num("rewardID")}})) {
      if (int(chosen.size()) < bonus.num("choicenum") && isOpen(world.player, content)) {
        chosen.push_back(content.num("ID"));
        append(all, {RewardManager::contentOf(content)});
      }
    }
    taken.push_back({{"id", id}, {"choiceIds", chosen}});
  }
  return all;
}

}  // namespace

void addEmperorAwardRules(World& world) {
  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_ACTION_EMPEROR_AWARD_ID,
                         .effectId = kEffect,
                         .snapshotField = "kindreward",
                         .records =
                             [&world] {
                               const Json& taken = world.player.today.of<Today>().taken;
                               Json ids = Json::array();
                               for (const Json& entry : taken) ids.push_back(entry["id"]);
                               return Json{{"activityId", kActivityId}, {"hasgetId", ids}, {"choiceInfo", taken}};
                             },
                         .takeRestOfDay = [&world] { return takeRest(world); }});

  world.on(EmperorAwardProxy::TAKE_AWARD, [&world](const Json& request) {
    int id = request["id"];
    Json& taken = world.player.today.of<Today>().taken;
    Row award = ConfigDataManager::find(ConfigData::EmperorEnfeoffsConfig, id);
    std::vector<int> choice = request["choiceIds"];
    if (taken.lookUp("id", id)) return Json{{"rs", TAKEN}};

    Row bonus = ConfigDataManager::find(ConfigData::ChoiceRewardConfig, award.num("bonus"));
    auto canChoose = [&](int contentId) {
      Row content = ConfigDataManager::find(ConfigData::ChoiceContentConfig, contentId);
      return content.num("group") == bonus.num("rewardID") && isOpen(world.player, content);
    };
    if (!award || award.num("recharge") > paidToday(world) || int(choice.size()) != bonus.num("choicenum") ||
        !std::ranges::all_of(choice, canChoose))
      return Json{{"rs", SHORT}};

    world.player.add(fixedRewards(award.cells<int>("reward")));
    for (int contentId : choice)
      world.player.add(RewardManager::contentOf(ConfigDataManager::find(ConfigData::ChoiceContentConfig, contentId)));
    taken.push_back({{"id", id}, {"choiceIds", choice}});
    return Json{{"rs", 0}, {"id", id}, {"choiceIds", choice}};
  });
}
