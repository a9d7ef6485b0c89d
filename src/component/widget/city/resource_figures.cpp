#include "component/widget/city/resource_figures.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/proxy/player/role_proxy.h"

ResourceFigures::ResourceFigures(Node& holder) {
  using Held = decltype(proxy<RoleProxy>().getResDataAndConf());
  for (size_t i = 1; i <= std::tuple_size_v<Held>; ++i) {
    Node& widget = holder.find("res" + std::to_string(i));
    all_.push_back(Resource{widget.find("numTxt"), widget.find("barBg/bar")});
  }
}

void ResourceFigures::update() {
  auto held = proxy<RoleProxy>().getResDataAndConf();
  for (size_t i = 0; i < held.size(); ++i) {
    bool isFull = held[i].held >= held[i].capacity;
    all_[i].num.setText(StringUtils::formatNumberByK3(double(held[i].held)));
    all_[i].num.setColor(isFull ? ColorUtils::commonColor::BiaoTi : ColorUtils::commonColor::White);
    all_[i].bar.setPercent(float(held[i].percent));
  }
}
