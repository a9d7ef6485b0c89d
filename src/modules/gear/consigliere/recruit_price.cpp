#include "modules/gear/consigliere/recruit_price.h"

#include "component/screen/texture_manager.h"
#include "framework/string_utils.h"
#include "game/words.h"

void RecruitPriceTag::show(Recruit kind, int num) {
  RecruitPrice price = proxy<ConsigliereProxy>().getPrice(kind, num);
  bool isLower = !price.isFree() && price.charged != price.full;
  TextureManager::updateImageView(
      icon_, kind == Recruit::GOLD ? "images/newGui1/IconYuanBao.png" : "images/newGui1/IconRes1.png");

  price_.setText(price.isFree() ? TextWords::get(Words::free) : StringUtils::formatNumberByK(double(price.full)));
  price_.setY(isLower ? strike_.y() : getPanelRoot().height() / 2);
  strike_.setVisible(isLower);
  strike_.setSize(price_.width() + 4, strike_.height());

  charged_.setVisible(isLower);
  charged_.setText(StringUtils::formatNumberByK(double(price.charged)));
}
