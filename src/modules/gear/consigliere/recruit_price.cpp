#include "modules/gear/consigliere/recruit_price.h"

#include "component/screen/texture_manager.h"
#include "framework/string_utils.h"
#include "game/words.h"

void RecruitPriceTag::show(Recruit kind, int num) {
  RecruitPrice now = proxy<ConsigliereProxy>().getPrice(kind, num);
  bool isLower = !now.isFree() && now.charged != now.full;
  TextureManager::updateImageView(
      icon, kind == Recruit::GOLD ? "images/newGui1/IconYuanBao.png" : "images/newGui1/IconRes1.png");
  price.setText(now.isFree() ? TextWords::get(Words::free) : StringUtils::formatNumberByK(double(now.full)));
  price.setY(isLower ? strike.y() : getPanelRoot().height() / 2);
  strike.setVisible(isLower);
  strike.setSize(price.width() + 4, strike.height());
  charged.setVisible(isLower);
  charged.setText(StringUtils::formatNumberByK(double(now.charged)));
}
