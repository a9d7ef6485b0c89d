// Reports what another player has said: the reason, one of his lines, and a word of the player's own.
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
  void begin(const ReportOpen& about);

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
  void onLines(const SaidLines& said);
  void onReason(int reason);
  void onLine(int index);
  void onSure();
  void onHelp();

  ReportOpen about_;
  int reason_ = 0;
  size_t chosen_ = 0;  // the place of the chosen line in lines_
  // What the other player has said. None until the server has told.
  std::optional<std::vector<ReportChatInfo>> lines_;
  std::vector<Reason> reasons_ = findNumbered<Reason>("reason", 6);
  EditBox& contextBox_ = find("contextBox");
  ListView& list_ = find("list");
};
