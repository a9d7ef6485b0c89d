// The calls for help of the legion's members. Each help speeds up what the member is building.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/legion/legion_help_proxy.h"

class LegionHelpModule : public BasicModule {
 public:
  LegionHelpModule();

 private:
  void onOpenModule(const ExtraMsg&) override { proxy<LegionHelpProxy>().askCalls(); }
};

class LegionHelpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionHelpPanel";
  explicit LegionHelpPanel(const PanelPlace& place);

 private:
  struct CallRow {
    Node& root;
    Node& head = root.find("head");
    Node& help = root.find("helpBtn");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Text& num = root.find("progress/num");
    ProgressBar& bar = root.find("progress/bar");
  };

  void onShowHandler() override { refresh(); }
  void refresh();
  void drawCall(CallRow& row, const LegionHelpInfo& call);
  void onHelp(Id callId) { proxy<LegionHelpProxy>().help(callId); }
  void onHelpAll();
};
