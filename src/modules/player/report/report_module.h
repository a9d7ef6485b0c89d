// Reports what another player has said: the reason, one of his lines, and a word of the player's own.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/social/chat_proxy.h"
#include "platform/scene/edit_box.h"

class ReportModule : public BasicModule {
 public:
  ReportModule();

 private:
  struct Lines;
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onAskedAgain(const ExtraMsg& extraMsg) override;
  void onLines(const Lines& answer);
  void onReported(const ResultAnswer& answer);
  ReportOpen open_;
};

class ReportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ReportPanel";
  explicit ReportPanel(const PanelPlace& place);
  void begin(const ReportOpen& about);
  void showLines(const std::vector<ReportChatInfo>& lines);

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
  void onReason(int reason);
  void onLine(int index);
  void onSure();
  void onHelp();

  ReportOpen about_;
  int reason_ = 0;
  size_t chosen_ = 0;
  std::vector<ReportChatInfo> lines_;
  std::vector<Reason> reasons = each<Reason>("reason", 6);
  EditBox& contextBox = find("contextBox");
  ListView& list = find("list");
};
