// One building of the home city, or an empty field slot: its picture and what moves on it, its name plate, the ring of
// a running upgrade, the icon of what it makes, the mark that something waits inside, and the hammer that says that
// something may be built here.
#pragma once
#include "component/screen/tap.h"
#include "component/widget/city/speed_up.h"
#include "game/proxy/city/building_proxy.h"
#include "platform/scene/button.h"
#include "platform/scene/node.h"

class BuildingWidget : public Owner {
 public:
  BuildingWidget(Node& ground, const Node& place, BuildingPos pos);

  void show(const BuildingInfo& info);
  void update();  // called every second
  // The name plates of fields show only while a finger touches the city.
  void setCityTouched(bool isTouched);
  // Scales what floats above the building, so that it keeps its size while the map is zoomed.
  void setOverlayScale(float scale);
  void playLevelUp();
  Node& getImage() { return image_; }
  Node& getNamePlate() { return namePanel_; }
  Node& getProductRing() { return production_.root; }
  BuildingPos getPos() const { return pos_; }

 private:
  struct Ring {
    Node& root;
    Dial& bar = root.find("timeBar");
    Node& icon = root.find("proIcon");
    Vec2 restPosition = root.position();  // the ring bobs above it

    void placeAt(Vec2 position);
    void show(int totalSeconds, int secondsLeft);
    void hide();
  };

  void showUpgrade(const BuildingInfo& info);
  void showProduction(const BuildingInfo& info);
  void updateMark();
  void updateNameVisible();
  void setHammerVisible(bool isVisible);
  void startClips(const Node& place);
  void onRingTapped();

  BuildingPos pos_;
  std::shared_ptr<Node> root_;
  Sprite& image_ = root_->find("image");
  Node& clips_ = root_->find("clips");
  Sprite& namePanel_ = root_->find("namePanel");
  Text& name_ = root_->find("namePanel/txtName");
  Sprite& seal_ = root_->find("namePanel/seal");
  Node& tip_ = root_->find("tip");
  Sprite& hammer_ = root_->find("closeImg");
  Ring upgrade_{root_->find("barPanel")};
  Ring production_{root_->find("productPanel")};
  int shownType_ = -1;
  bool isBuilt_ = false, isUpgrading_ = false, hasName_ = false, isCityTouched_ = false;
  SpeedUpWay speedUpWay_ = SpeedUpWay::PAID;  // what a tap on the ring uses; PAID: it does nothing
  std::optional<SpeedUpWay> shownSpeedUpWay_;
};
