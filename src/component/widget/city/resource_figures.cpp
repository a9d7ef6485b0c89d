#include "component/widget/city/resource_figures.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/proxy/player/role_proxy.h"

ResourceFigures::ResourceFigures(Node& holder) {
  using Stores = decltype(proxy<RoleProxy>().getResDataAndConf());
  for (size_t i = 1; i <= std::tuple_size_v<Stores>; ++i) {
    Node& widget = holder.find("res" + std::to_string(i));
    resources_.push_back(Resource{widget.find("numTxt"), widget.find("barBg/bar")});
  }
}

void ResourceFigures::update() {
  auto stores = proxy<RoleProxy>().getResDataAndConf();
  for (size_t i = 0; i < stores.size(); ++i) {
    bool isFull = stores[i].stock >= stores[i].capacity;
    resources_[i].num.setText(StringUtils::formatNumberByK3(double(stores[i].stock)));
    resources_[i].num.setColor(isFull ? ColorUtils::commonColor::BiaoTi : ColorUtils::commonColor::White);
    resources_[i].bar.setPercent(float(stores[i].percent));
  }
}
