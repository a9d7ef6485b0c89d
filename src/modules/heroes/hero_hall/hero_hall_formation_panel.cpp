#include "modules/heroes/hero_hall/hero_hall_formation_panel.h"

#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/text_words.h"
#include "modules/heroes/hero_hall/formation_popups.h"

void HeroHallFormationPanel::onShowHandler() {
  const std::vector<int> tiers{1, 2, 3, 4, 5};
  fillRows(find("list"), tiers, &HeroHallFormationPanel::drawTier);
}

void HeroHallFormationPanel::drawTier(Line& line, const int& tier) {
  line.title.setText(std::to_string(tier) + TextWords::get(290007));  // 阶阵法
  for (int i = 0; i < int(std::size(line.cells)); ++i) {
    Cell& cell = line.cells[i];
    int id = 100 * tier + i + 1;  // 101 to 104, 201 to 204 ...
    int level = proxy<HeroProxy>().getFormationById(id);
    Row row = ConfigDataManager::find(ConfigData::FormationsConfig, id);

    TextureManager::updateImageView(
        cell.picture, level > 0 ? fmt::format("images/heroFormation/{}.png", id) : "images/newGui2/Icon_lock.png");
    cell.name.setText(row.text("name"));
    cell.info.setText(level > 0 ? std::to_string(level) + TextWords::get(290008) : row.text("info"));  // 级

    onTap(cell.root, &HeroHallFormationPanel::onFormation, id);
    cell.root.setTouchEnabled(level > 0);
  }
}

void HeroHallFormationPanel::onFormation(int id) {
  if (HeroFormationLvUpPanel::isAtTop(id)) {
    module().show<HeroFormationCheckPanel>(id);
  } else {
    module().show<HeroFormationLvUpPanel>(id);
  }
}
