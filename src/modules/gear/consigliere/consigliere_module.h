// The advisers' house: who holds the posts of the interior, all advisers, and how new ones are won.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/gear/consigliere_proxy.h"

class ConsigliereModule final : public BasicModule {
 public:
  struct Draw {
    Recruit kind{};
    int num = 0;  // how many advisers: 1 or 5
    bool operator==(const Draw&) const = default;
  };
  ConsigliereModule();
  // Never yields {}. The server's answer comes as PROXY_CONSIGRECRUIT.
  std::optional<Offer> recruitAdvisersOffer(const Draw& draw) const;

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  WinningsShown onRecruited(const RecruitAnswer& answer);
  WinningsShown onAllMerged(const OneKeyAnswer& answer);
  void onUpgraded(const ResultAnswer& answer);
  void onResolved(const ResolveAnswer& answer);
  void onAppointed(const ResultAnswer& answer);
  void onRelieved(const ResultAnswer& answer);
};

class ConsiglierePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "ConsiglierePanel";
  explicit ConsiglierePanel(const PanelPlace& place);
  void chooseUsualTab();  // the posts, or the recruits if the player has no advisers yet
  bool isTab(std::string_view panel) const { return tabs_.indexOf(panel) >= 0; }

 private:
  void onShowHandler() override { updateRecruitsPoint(); }
  void onTab();
  void updateRecruitsPoint();  // the badge of the recruits' tab: how many of them are free
  UITabControl tabs_{*this};
};
