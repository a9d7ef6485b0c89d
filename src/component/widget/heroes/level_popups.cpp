#include "component/widget/heroes/level_popups.h"

#include "component/screen/texture_manager.h"
#include "component/widget/heroes/level_gains.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/buying_missing.h"
#include "component/widget/rich_label.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/text.h"

namespace {

void describe(Node& popup, const LevelledArt& art) {
  Text& name = popup.find("nameTxt");
  Text& level = popup.find("lvTxt");
  Text& info = popup.find("infoTxt");
  TextureManager::updateImageView(popup.find("icon/img"), art.picture);
  name.setText(art.name);
  level.setText(TextWords::get(Words::level, art.level));
  info.setText(art.info);
}

}  // namespace

LevelUpPopup::LevelUpPopup(const PanelPlace& place, const std::string& title, int questionText)
    : BasicPanel(place, "HeroLevelUpPopup"), questionText_(questionText) {
  setTitle(title);
}

void LevelUpPopup::draw(const LevelledArt& art, const Handler<void()>& raise) {
  describe(getPanelRoot(), art);
  RichLabel::on(find("gainTxt")).setString(LevelGains::toNext(art.now, art.next, art.factor));

  const auto& price = art.now.cells<RewardItem>("lvupneed");
  costs_.showCentred(price);
  nextLevel_ = offerForMissing({.key = art.key, .level = art.level, .onYes = raise}, price, questionText_);
  offerOn(find("upBtn"), this, &LevelUpPopup::nextLevelOffer);
}

TopLevelPopup::TopLevelPopup(const PanelPlace& place, const std::string& title)
    : BasicPanel(place, "HeroTopLevelPopup") {
  setTitle(title);
  onTap(find("sureBtn"), &TopLevelPopup::onSure);
}

void TopLevelPopup::draw(const LevelledArt& art) {
  describe(getPanelRoot(), art);
  RichLabel::on(find("gainTxt")).setString(LevelGains::now(art.now, art.factor));
}
