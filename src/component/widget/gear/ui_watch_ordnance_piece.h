// Pieces of one kind, of ordnance or of a treasure, with what can be done with them.
//
//   module().show<UIWatchOrdnancePiece>(RewardItem{GamePowerConfig::HeroTreasureFragment, typeId, num});
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/game_power_config.h"

class UIWatchOrdnancePiece : public BasicPanel {
 public:
  static constexpr auto NAME = "UIWatchOrdnancePiece";
  explicit UIWatchOrdnancePiece(const PanelPlace& place);
  void setSubject(const RewardItem& piece);

 private:
  bool isOrdnance() const { return piece_.power == GamePowerConfig::OrdnanceFragment; }
  void onUpdate();
  void draw();
  void onResolve();
  void onGet();
  std::optional<Offer> compoundOffer();
  void send();

  RewardItem piece_;
  int needed_ = 0;  // how many pieces make one part or treasure
  bool canCompound_ = false;
  Button& resolveBtn_ = find("partBtn");
  Button& compoundBtn_ = find("compoundBtn");
  Button& getBtn_ = find("getBtn");
};
