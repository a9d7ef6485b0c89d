// Reports what another player has said: with a reason, one of his lines, and a comment.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/social/chat_proxy.h"
#include "platform/scene/edit_box.h"

class ReportModule : public BasicModule {
 public:
  ReportModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};

class ReportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ReportPanel";
  explicit ReportPanel(const PanelPlace& place);
  void prepare(const ReportOpen& reported);

 private:
  struct Reason {
    Node& root;
    CheckBox& box = root.find("box");
  };
  struct Line {
    Node& root;
    CheckBox& box = root.find("box");
    Text& text = root.find("txt");
  };
  void drawLine(Line& line, const ReportChatInfo& info, int index);
  void onSaidLines(const SaidLines& said);
  void chooseReason(int reason);
  void chooseLine(int index);
  void sendReport();
  void showHelp();

  ReportOpen reported_;  // the player whom the report is about
  int reason_ = 0;
  size_t chosenLine_ = 0;  // its index in lines_
  // What the other player has said. None until the server has sent it.
  std::optional<std::vector<ReportChatInfo>> lines_;
  std::vector<Reason> reasons_ = findNumbered<Reason>("reason", 6);
  EditBox& contextBox_ = find("contextBox");
  ListView& list_ = find("list");
};
