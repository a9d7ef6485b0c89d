#include "component/widget/army/soldier_slot.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "platform/scene/action.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {

constexpr int kNoAdviser = 999;  // the picture of an empty place

int gradeOf(int typeId) { return typeId % 100; }  // 203 is an arm's third grade

void endLight(std::weak_ptr<Node>& light) {
  if (auto old = light.lock()) old->removeFromParent();
  light.reset();
}

}  // namespace

SoldierSlot::SoldierSlot(Node& slot)
    : root_(slot),
      figure_(slot.find("figure")),
      info_(slot.find("info")),
      figurePlace_(figure_.position()),
      figureScale_(figure_.scaleX()) {}

void SoldierSlot::stop() {
  figure_.stopActions();
  info_.stopActions();
  figure_.setPosition(figurePlace_);
  info_.setOpacity(255);
  endLight(light_);
}

void SoldierSlot::showEmpty(int number) {
  stop();
  typeId_ = 0;
  figure_.setVisible(false);
  info_.setVisible(false);
  Sprite& plate = root_.find("number");
  plate.setVisible(number > 0);
  if (number > 0) TextureManager::updateImageView(plate, fmt::format("images/team/{}.png", number));
}

void SoldierSlot::showSoldier(int typeId, const SoldierLook& look) {
  const bool isEmpty = typeId <= 0 || look.count == 0;
  Row soldier = isEmpty ? Row() : ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  if (!soldier) return showEmpty();

  bool isNew = typeId != typeId_ || look.enterAfter >= 0;
  typeId_ = typeId;
  if (isNew) stop();

  root_.find("number")->setVisible(false);
  figure_.setVisible(true);
  info_.setVisible(true);
  TextureManager::onUpdateSoldierImg(figure_, typeId);
  figure_.setScale(figureScale_);

  Text& name = info_.find("name");
  name.setVisible(look.showName);
  name.setText(soldier.text("name"));
  name.setColor(ColorUtils::getColorByQuality(soldier.num("color")));

  Sprite& arm = info_.find("arm");
  Sprite& grade = info_.find("grade");
  const char* picture = look.showName ? "images/newGui2/Txt_{}.png" : "images/newGui2/Icon_bg_level{}.png";
  TextureManager::updateImageView(arm, fmt::format(fmt::runtime(picture), soldier.num("type")));
  grade.setVisible(!look.showName);
  TextureManager::updateImageView(grade, fmt::format("images/newGui2/Icon_level{}.png", gradeOf(typeId)));

  setInfo(look.count ? std::to_string(*look.count) : "", ColorUtils::wordOrangeColor231);
  info_.find("plate")->setVisible(look.showName || look.count);  // behind the name or the count

  if (look.enterAfter >= 0) {
    enter(look.enterAfter);
  } else if (isNew && look.gleam) {
    shine();
  }
}

// The soldiers come from the left; then their number appears.
void SoldierSlot::enter(float delay) {
  constexpr float distance = 30, time = 0.2f;
  figure_.setVisible(false);
  info_.setOpacity(0);
  figure_.setPosition(figurePlace_.x - distance, figurePlace_.y);

  auto arrived = handler(this, [this] {
    info_.run(act::fadeIn(time));
    Effects::playInMiddle("rpg-buzheng", info_, {.once = true});
  });
  figure_.run(act::sequence(act::delay(delay), act::show(), act::call(handler(this, &SoldierSlot::shine)),
                            act::moveTo(time, figurePlace_), act::call(arrived)));
}

void SoldierSlot::shine() {
  constexpr const char* byGrade[] = {"rgb-szbd-lv", "rgb-szbd-lan", "rgb-szbd-zi", "rgb-szbd-huang", "rgb-szbd-hong"};
  endLight(light_);
  light_ = Effects::playInMiddle(nth(byGrade, gradeOf(typeId_)), root_, {.once = true}).weak_from_this();
}

void SoldierSlot::setInfo(const std::string& text, Color color) {
  Text& count = info_.find("count");
  count.setText(text);
  count.setColor(color);
}

void SoldierSlot::setLocked(bool locked) { root_.find("lock")->setVisible(locked); }

void SoldierSlot::setEnemy(bool isEnemy) {
  TextureManager::updateImageView(root_.find("ground"),
                                  fmt::format("images/newGui2/BgPedestal_{}_normal.png", isEnemy ? "red" : "blue"));
}

void SoldierSlot::setSelected(bool on) { root_.find("selected")->setVisible(on); }

// ---- the adviser

AdviserSlot::AdviserSlot(Node& slot)
    : root_(slot), picture_(slot.find("picture")), picturePlace_(picture_.position()) {}

void AdviserSlot::showAdviser(int typeId, int stars) {
  constexpr float fallHeight = 30, fallTime = 0.05f;
  Row kind = ConsigliereProxy::getDataById(typeId);
  if (!kind) return showEmpty();
  TextureManager::updateImageView(picture_, fmt::format("images/consigliereIcon/{}.png", kind.num("head")));

  Node& info = root_.find("info");
  info.setVisible(true);
  Text& name = info.find("name");
  name.setText(kind.text("name"));
  name.setColor(ColorUtils::getColorByQuality(kind.num("quality")));

  Node& starsPlace = info.find("stars");
  starsPlace.setVisible(stars > 0);
  starsPlace.find<Text>("num").setText(std::to_string(stars));
  name.setX(info.width() / 2 + (stars > 0 ? starsPlace.width() / 2 : 0));

  picture_.stopActions();
  picture_.setPosition(picturePlace_.x, picturePlace_.y + fallHeight);
  auto onLanded = handler(this, [this] {
    endLight(light_);
    Effect& light = Effects::play("rpg-junshi", root_, {.once = true});
    light.setPosition(picturePlace_);
    light_ = light.weak_from_this();
  });
  picture_.run(act::sequence(act::moveTo(fallTime, picturePlace_), act::call(onLanded)));
}

void AdviserSlot::showEmpty() {
  picture_.stopActions();
  picture_.setPosition(picturePlace_);
  endLight(light_);
  root_.find("info")->setVisible(false);
  TextureManager::updateImageView(picture_, fmt::format("images/consigliereIcon/{}.png", kNoAdviser));
}

void AdviserSlot::setLocked(bool locked) { root_.find("lock")->setVisible(locked); }
