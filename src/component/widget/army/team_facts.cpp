#include "component/widget/army/team_facts.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/proxy/army/stronger_team.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/text.h"

namespace {

struct Fact {
  const char* icon;
  std::string label, value;
  bool isLacking = false;
};

std::string shortNumber(int64_t amount) { return StringUtils::formatNumberByK(double(amount)); }

}  // namespace

void TeamFacts::write(Node& place) const {
  place.find<Text>("fightTxt").setText(StringUtils::formatNumberByK3(double(fight)));
  place.find<Text>("menTxt").setText(std::to_string(men) + "/" + std::to_string(maxMen));

  std::vector<Fact> facts;
  if (!target.empty()) facts.push_back({"MuBiao", TextWords::get(7031), target});    // 目标
  facts.push_back({"XianShou", TextWords::get(7032), std::to_string(firstAttack)});  // 先手
  if (load) facts.push_back({"FuZhong", TextWords::get(7033), shortNumber(*load)});  // 负重
  if (time) {  // a team on its way shows the time left
    facts.push_back({"Time", TextWords::get(state.empty() ? Words::march : Words::remaining),
                     TimeUtils::getStandardFormatTimeString8(*time)});
  }
  if (food) facts.push_back({"XiaoHao", TextWords::get(7035), shortNumber(*food), !isFed});  // 消耗
  if (!state.empty()) facts.push_back({"zhuangTai", TextWords::get(7036), state});           // 状态
  if (loss) facts.push_back({loss->areWounded ? "HuiXue" : "ShangHai", loss->label(), loss->text()});

  constexpr size_t lines = 6;
  for (size_t i = 0; i < lines; ++i) {
    Node& line = place.find("fact" + std::to_string(i + 1));
    line.setVisible(i < facts.size());
    if (i >= facts.size()) continue;

    TextureManager::updateImageView(line.find("icon"),
                                    std::string("images/newGui1/IconShuXing") + facts[i].icon + ".png");
    line.find<Text>("labelTxt").setText(facts[i].label);
    Text& value = line.find("valueTxt");
    value.setText(facts[i].value);
    value.setColor(facts[i].isLacking ? ColorUtils::wordBadColor : value.ownColor());
  }
}

void showStronger(Text& place, const Team& team, bool canBeSet) {
  std::optional<double> stronger = canBeSet ? fightOfStrongerTeam(team) : std::nullopt;
  place.setVisible(stronger.has_value());
  if (stronger) place.setText(TextWords::get(7098, StringUtils::formatNumberByK3(*stronger)));  // 可达{}
}
