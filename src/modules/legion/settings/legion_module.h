// The legion's settings: who may join it, its notices, and the names of its jobs.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_radio_group.h"
#include "game/proxy/legion/legion_proxy.h"
#include "platform/scene/edit_box.h"

class LegionModule : public BasicModule {
 public:
  LegionModule();

 private:
  void onOpenModule(const ExtraMsg&) override { proxy<LegionProxy>().askMineInfo(); }
  void closeIfForbidden();
  void onEdited();
};

class LegionInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionInfoPanel";
  explicit LegionInfoPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refresh(); }
  void refresh();
  void onEdit();
  void onEditJobs();
  void onRecruit() { proxy<LegionProxy>().recruit(); }
  void onMail();
};

class LegionEditPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionEditPanel";
  explicit LegionEditPanel(const PanelPlace& place);
  void onEdited();  // closes the screen, unless the player has gone on writing

 private:
  enum { LEVEL, POWER };
  // The least level, or the least fighting power, of players who may join.
  struct Term {
    Node& root;
    CheckBox& box = root.find("box");
    Text& num = root.find("field/numTxt");
    int64_t value = 0;
    int64_t required() const { return box.isSelected() ? value : 0; }
  };

  void onShowHandler() override;
  void onClosePanelHandler() override;
  LegionMineInfo enteredSettings() const;
  void setTerm(int term, int64_t value);
  void enterTerm(int term);
  void onSave();

  CheckBox& freeBox_ = find("join/box1");
  CheckBox& approvedBox_ = find("join/box2");
  UIRadioGroup joinWay_{{&freeBox_, &approvedBox_}};
  // The settings as the player found them or has saved them. Only what he changes in them is sent.
  LegionMineInfo savedSettings_;
  // The settings that he has sent last, perhaps still without an answer.
  LegionMineInfo sentSettings_;
  // From the first show until the player closes the page. Meanwhile what he has typed stays, even if the link is lost.
  bool isEditing_ = false;

  std::vector<Term> terms_ = findNumbered<Term>("term", 2);
  EditBox& notice_ = find("noticeBox");
  EditBox& affiche_ = find("afficheBox");
};

class LegionJobEditPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionJobEditPanel";
  explicit LegionJobEditPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    EditBox& name = root.find("nameBox");
    Text& count = root.find("countTxt");
    std::string serverName = {};  // the job's name as the server knows it
  };

  void onShowHandler() override;
  void updateJobs();
  void onSure();

  std::vector<Line> lines_{findNumbered<Line>("job", LegionProxy::CUSTOM_JOBS)};
};
