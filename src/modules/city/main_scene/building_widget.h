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
  void setNameVisible(bool touched);
  // Scales what floats above the building, so that it keeps its size while the map is zoomed.
  void setOverlayScale(float scale);
  void flash();  // celebrates a new level
  Node& getImage() { return image_; }
  Node& getNamePlate() { return namePanel_; }
  Node& getProduct() { return production_.root; }
  BuildingPos getPos() const { return pos_; }

 private:
  struct Ring {
    Node& root;
    Dial& bar = root.find("timeBar");
    Node& icon = root.find("proIcon");
    Vec2 home = root.position();  // the ring bobs above this place

    void place(Vec2 at);
    void show(int whole, int left);  // the seconds of the whole work, and those left
    void hide();
  };

  void showUpgrade(const BuildingInfo& info);
  void showProduction(const BuildingInfo& info);
  void showMark();
  void showName();
  void showHammer(bool on);
  void startClips(const Node& place);
  void onRing();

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
  bool isBuilt_ = false, isUpgrading_ = false, hasName_ = false, isTouched_ = false;
  SpeedUpWay offer_ = SpeedUpWay::PAID;  // what a tap on the ring does; PAID: nothing
  std::optional<SpeedUpWay> shownOffer_;
};
