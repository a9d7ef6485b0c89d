#include "component/widget/heroes/hero_facts.h"

#include <cmath>

#include "framework/config_data_manager.h"
#include "framework/number_text.h"
#include "framework/string_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/rich_text.h"

namespace {
constexpr int kLife = 0, kAttack = 3;
bool isAmount(int slot) { return slot == kLife || slot == kAttack; }

std::string textOf(int heroId, std::string_view column) {
  std::string text;
  for (const RichLine& line : ConfigDataManager::find(ConfigData::HeroShowConfig, heroId).cells<RichLine>(column))
    for (const RichText& part : line) text += part.text;
  return text;
}
}  // namespace

std::string HeroFacts::attribute(int slot, double value) {
  return isAmount(slot) ? numberText(std::ceil(value)) : numberText(value / 100) + "%";
}

void HeroFacts::showAttributes(std::vector<FactLine>& lines, const HeroProxy::Attrs& all) {
  for (int slot = 0; slot < int(all.size()); ++slot) {
    lines[size_t(slot)].show(HeroProxy::getIconPath(slot), all[size_t(slot)].text,
                             attribute(slot, all[size_t(slot)].base));
  }
}

std::string HeroFacts::gain(int slot, double value, int digits) {
  if (isAmount(slot)) return "+" + numberText(std::ceil(value));
  double scale = std::pow(10, digits);
  return "+" + numberText(std::round(value / 100 * scale) / scale) + "%";
}

std::string HeroFacts::comesFrom(int heroId) { return textOf(heroId, "getinfo"); }
std::string HeroFacts::piecesFrom(int heroId) { return textOf(heroId, "pieceGetInfo"); }

std::string HeroFacts::talent(int heroId) {
  std::string all;
  for (int gift : HeroProxy::getHeroConfigInfo(heroId).cells<int>("talent"))
    all += ConfigDataManager::find(ConfigData::HeroGiftConfig, gift).text("info");
  return all;
}

std::string HeroFacts::strategics(const Row& level) {
  double command = double(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_command));
  return StringUtils::getSymmetricStr(level.text("info"), command);  // "#3#" in the text is 3 for each man
}
