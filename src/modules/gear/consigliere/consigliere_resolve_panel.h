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
  std::vector<int> qualities();  // qualities that are ticked
  void onShowHandler() override;
  void onQuality(int quality);
  void onYes();
  void onNo() { hide(); }
  CheckBox& box(int quality) { return find("quality" + std::to_string(quality) + "/box"); }
};

struct AdviserResolve {
  Id id = {};                       // one adviser
  std::vector<int> qualities = {};  // or all free advisers of these qualities
  std::vector<Id> ids() const;      // who they are now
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
  std::vector<Id> ids_;            // whom the player reads about
  std::vector<RewardItem> gives_;  // and what they leave behind
};
