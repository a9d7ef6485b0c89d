// The page on which an exam is taken. When a question is over, the right answer is marked and the next question slides
// in, unless the player has only just opened the page.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/events/exams_proxy.h"
#include "platform/scene/text.h"

class ExamAnswerPanel : public BasicPanel {
 protected:
  void draw();

  // How many seconds after the end of a question each thing is seen.
  struct Pace {
    std::optional<float> cross = {};  // on the chosen answer, if it is wrong
    std::optional<float> tick = {};   // on the right answer
    float choices = 0;                // the next question's choices
    float slide = 0;                  // the sheet with the next question
  };
  struct Rules {
    int firstTip, lastTip;       // the texts that explain the exam
    Pace missed, right, wrong;   // after no answer, a right one and a wrong one
    bool animatesFirst = false;  // the first question's choices, too, appear one after another
  };
  ExamAnswerPanel(const PanelPlace& place, ExamActivityProxy& exam, const Rules& rules);

  virtual bool isTaking() const { return exam_.getInfo().state == ExamInfo::RUNNING; }
  virtual void showWaiting() = 0;  // before and after the exam
  virtual void showRunning() {}    // draws what only this exam shows beside its questions
  virtual void showTimes() = 0;    // called every second
  virtual bool canAnswerOrSay() { return true; }

  ExamActivityProxy& exam_;
  Text& stateTxt_ = find("waiting/sheet/stateTxt");
  Button& startBtn_ = find("waiting/startBtn");

  struct Choice {
    Node& root;
    Text& text = root.find("str");
    Sprite& frame = root.find("frame");
    Sprite& cross = root.find("cross");
    Node& tick = root.find("tick");
    int id = 0;
  };
  std::vector<Choice> choices_ = findNumbered<Choice>("running/choice", 3);
  void squeeze(Choice& choice, float scale);
  bool isChanging_ = false;  // a question is over, and the next one can't be answered yet

 private:
  struct Sheet {
    Node& root;
    Text& number = root.find("sortTxt");
    Text& question = root.find("questionTxt");
  };
  void onShowHandler() override;
  void update() override;
  void endMotions();
  void drawQuestion();
  void showAtOnce();  // shows the question without sliding it in
  void writeSheet(Sheet& sheet);
  void writeChoice(Choice& choice, size_t index);
  void writeScore();
  void showResult();
  const Pace& paceOf(const ExamMark& mark) const;
  void tickChoice(int choiceId);
  void changeChoices(float delay);
  void changeChoice(size_t index);
  void slideToNext();
  void onSlid();
  void onAllOver();
  void after(float seconds, const Handler<void()>& call);
  void onChoice(size_t index);
  void onTip();

  Rules rules_;
  int questionNumber_ = 0;  // number of the question that is seen, from 1; 0: none yet
  int questionId_ = 0;      // its id; 0: none yet, or all are over
  bool isOpening_ = false;  // the page has just been opened: the server's next answer is shown at once
  Node& running_ = find("running");
  Sheet sheet_{find("running/sheets/sheet1")};
  Sheet nextSheet_{find("running/sheets/sheet2")};
  Sheet* shownSheet_ = &sheet_;
  Sheet* hiddenSheet_ = &nextSheet_;
};

class ProvExamAnswerPanel : public ExamAnswerPanel {
 public:
  static constexpr auto NAME = "ProvExamAnswerPanel";
  explicit ProvExamAnswerPanel(const PanelPlace& place);

 private:
  void showWaiting() override;
  void showTimes() override;
  void onStart() { proxy<ProvincialExamProxy>().start(); }
};

class PalaceExamAnswerPanel : public ExamAnswerPanel {
 public:
  static constexpr auto NAME = "PalaceExamAnswerPanel";
  explicit PalaceExamAnswerPanel(const PanelPlace& place);

 private:
  // isOnRank tells whether the server has admitted the player to the exam.
  bool isTaking() const override { return ExamAnswerPanel::isTaking() && exam_.getInfo().isOnRank; }
  void showWaiting() override;
  void showRunning() override;
  void showTimes() override;
  bool canAnswerOrSay() override;

  Node& leader_ = find("leader");
};
