// The members of the legion who are building and would be glad of help.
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
  struct Call {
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
  void drawCall(Call& row, const LegionHelpInfo& call);
  void onHelp(Id call) { proxy<LegionHelpProxy>().help(call); }
  void onHelpAll();
};
