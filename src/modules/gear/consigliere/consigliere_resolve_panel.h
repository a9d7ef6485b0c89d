// Advisers are dismissed for materials: all free ones of some qualities, or one.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/game_power_config.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "platform/scene/button.h"

class ConsigliereResolvePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereResolvePanel";
  explicit ConsigliereResolvePanel(const PanelPlace& place);

 private:
  void onResolved(const ResolveAnswer& answer);
  std::vector<int> qualities();  // the ticked ones
  void onShowHandler() override;
  void onQuality(int quality);
  void onYes();
  void onNo() { hide(); }
  CheckBox& checkBox(int quality) { return find("quality" + std::to_string(quality) + "/box"); }
};

// Whom the player wants to dismiss: one adviser or, if there are qualities, all free advisers of these.
struct AdviserResolve {
  Id id = {};
  std::vector<int> qualities = {};
  std::vector<Id> ids() const;  // those of them who can be dismissed now
};

// What advisers leave behind when they are dismissed, before the player decides on it.
class ConsigliereTipsPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsigliereTipsPanel";
  explicit ConsigliereTipsPanel(const PanelPlace& place);
  void setSubject(const AdviserResolve& resolve);
  static std::vector<RewardItem> returnsOf(const std::vector<Id>& ids);

 private:
  void refresh();
  void onYes();
  void onNo() { hide(); }
  AdviserResolve resolve_;
  // As the player has read them: who is dismissed, and what they leave behind.
  std::vector<Id> ids_;
  std::vector<RewardItem> returns_;
};
