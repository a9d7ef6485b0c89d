#include "component/widget/gear/ui_adviser_list.h"

#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/gear/adviser_card.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

UIAdviserList::UIAdviserList(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(270072));                 // 选择军师
  setText("nobody/title", TextWords::get(270080));  // 没有空闲的军师
  onGuardedTap(find("nobody/btn_go"), &UIAdviserList::onRecruit);
  listen(AppEvent::PROXY_GET_CONINFO, &UIAdviserList::draw);
}

void UIAdviserList::setSubject(const Handler<void(Id)>& onChosen) {
  onChosen_ = onChosen;
  draw();
}

void UIAdviserList::draw() {
  auto free = proxy<ConsigliereProxy>().getFreeInfos();
  nobody_.setVisible(free.empty());
  fillRows(list_, std::move(free), &UIAdviserList::drawItem);
}

void UIAdviserList::drawItem(Item& item, const AdviserInfo& adviser) {
  Row kind = ConsigliereProxy::getDataById(adviser.typeId);
  Row level = ConsigliereProxy::getLvDataOrBase(adviser.typeId, adviser.lv);

  TextureManager::updateImageView(item.head, "images/counsellorIcon/" + std::to_string(kind.num("head")) + ".png");
  item.name.setText(kind.text("name"));
  item.name.setColor(ColorUtils::getColorByQuality(kind.num("quality")));
  ComponentUtils::renderStar(item.stars, adviser.lv, ConsigliereProxy::MOST_STARS);
  item.command.setText(TextWords::get(270085, level.num("command"), level.num("firstnum")));  // 带兵+{}　先手+{}

  std::string attributes;
  for (auto [id, value] : level.cells<AttrCell>("property")) {
    std::string_view name = ConfigDataManager::find(ConfigData::ResourceConfig, id).text("name");
    attributes += (attributes.empty() ? "" : "　") + std::string(name) + "+" + RoleProxy::attriToShowStr(id, value);
  }
  item.info.setText(attributes);

  std::string skills;
  for (const auto& [name, effect] : AdviserSkill::withTalent(adviser.typeId, adviser.lv))
    skills += (skills.empty() ? "" : "\n") + name + "　" + effect;
  item.skills.setText(skills);

  onGuardedTap(item.choose, &UIAdviserList::onChoose, adviser.id);
}

void UIAdviserList::onChoose(Id id) {
  hide();
  onChosen_(id);
}

void UIAdviserList::onRecruit() {
  hide();
  ModuleJumpManager::jump(Modules::ConsigliereModule, "ConsigliereRecruitsPanel");
}
