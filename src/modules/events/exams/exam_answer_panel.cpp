#include "modules/events/exams/exam_answer_panel.h"

#include "component/screen/effects.h"
#include "component/widget/ui_tip.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/action.h"
#include "platform/scene/touch_area.h"

ExamAnswerPanel::ExamAnswerPanel(const PanelPlace& place, ExamActivityProxy& exam, const Rules& rules)
    : BasicPanel(place), exam_(exam), rules_(rules) {
  setText("waiting/sheet/infoTxt1", TextWords::get(360003));  // 寒窗苦读十年，一朝金榜题名
  setText("waiting/sheet/infoTxt2", TextWords::get(360004));  // 答对越多，奖励越丰厚；答得越快，名次越高
  onTap(find("tipBtn"), &ExamAnswerPanel::onTip);
}

void ExamAnswerPanel::onShowHandler() {
  endMotions();
  isChanging_ = false;
  questionNumber_ = questionId_ = 0;
  draw();
  isOpening_ = true;
  exam_.askState();
}

void ExamAnswerPanel::endMotions() {
  running_.stopActions();
  for (Choice& choice : choices_) {
    choice.root.stopActions();
    choice.root.setScale(1);
    choice.root.setOpacity(255);
  }
  for (Sheet* sheet : {shownSheet_, hiddenSheet_}) sheet->root.stopActions();
}

void ExamAnswerPanel::draw() {
  if (isChanging_) return;  // onSlid() draws it
  find("waiting")->setVisible(!isTaking());
  running_.setVisible(isTaking());
  if (isTaking()) {
    drawQuestion();
  } else {
    questionNumber_ = questionId_ = 0;
    showWaiting();
  }
  update();
}

void ExamAnswerPanel::drawQuestion() {
  const ExamInfo& exam = exam_.getInfo();
  showRunning();
  const bool hasMovedOn = questionNumber_ != exam.sort || questionId_ != exam.question();
  const bool isFirst = questionNumber_ == 0 || (isOpening_ && hasMovedOn);  // since the page was opened

  if (isFirst) {
    endMotions();  // the answers to an older question may still be coming in
    showAtOnce();
  } else if (hasMovedOn) {
    showResult();
  } else if (isOpening_) {
    writeScore();  // the answers may still be coming in
  }
  isOpening_ = false;

  if (isFirst && rules_.animatesFirst) {
    for (Choice& choice : choices_) choice.root.setVisible(false);  // until writeChoice()
    changeChoices(0);
  }
}

void ExamAnswerPanel::update() {
  find("running/clock")->setVisible(!exam_.getInfo().isAllOver());
  showTimes();
}

// ---- a question that is shown at once

void ExamAnswerPanel::showAtOnce() {
  const ExamInfo& exam = exam_.getInfo();
  questionNumber_ = exam.sort;
  questionId_ = exam.question();

  shownSheet_->root.setPosition(shownSheet_->root.parent()->middle());
  shownSheet_->root.setOpacity(255);
  shownSheet_->root.setVisible(true);
  hiddenSheet_->root.setVisible(false);

  writeSheet(*shownSheet_);
  writeScore();
  for (size_t i = 0; i < choices_.size(); ++i) writeChoice(choices_[i], i);
}

void ExamAnswerPanel::writeSheet(Sheet& sheet) {
  sheet.number.setText(questionId_ ? TextWords::get(360024, questionNumber_) : "");                   // 第{}题
  sheet.question.setText(questionId_ ? exam_.getQuestionText(questionId_) : TextWords::get(360005));  // 考题已全部答完
}

void ExamAnswerPanel::writeChoice(Choice& choice, size_t index) {
  const ExamChoice& answer = exam_.getChoices()[index];
  choice.root.setVisible(questionId_ != 0);
  choice.text.setText(answer.str);
  choice.id = answer.id;
  choice.frame.setVisible(choice.id == exam_.getMark(questionNumber_).choice);
  choice.cross.setVisible(false);
  choice.tick.removeChildren();
  onGuardedTap(choice.root, &ExamAnswerPanel::onChoice, index);
  choice.root.dropPressIfChanged({.key = {questionId_, choice.id}});
}

void ExamAnswerPanel::writeScore() { setText("running/foot/scoreTxt", std::to_string(exam_.getInfo().integral)); }

// ---- the change to the next question

void ExamAnswerPanel::after(float seconds, const Handler<void()>& call) { running_.run(act::after(seconds, call)); }

const ExamAnswerPanel::Pace& ExamAnswerPanel::paceOf(const ExamMark& mark) const {
  if (mark.choice == 0) return rules_.missed;
  return mark.isRight ? rules_.right : rules_.wrong;
}

void ExamAnswerPanel::showResult() {
  constexpr float pressedScale = 0.9f;
  const ExamInfo& exam = exam_.getInfo();
  ExamMark mark = exam_.getMark(questionNumber_);
  const Pace& pace = paceOf(mark);
  // The server decides whether the player was right. Only if he wasn't does the client's table tell which choice was.
  int rightChoice = mark.isRight ? mark.choice : exam_.getRightChoice(questionId_);

  Choice* chosen = lookUp(choices_, mark.choice, &Choice::id);
  if (chosen) {
    chosen->frame.setVisible(true);
    squeeze(*chosen, pressedScale);
  }
  if (pace.cross && chosen) {
    after(*pace.cross, handler(this, [chosen] {
      chosen->cross.setVisible(true);
      AudioManager::playEffect("yx_error");
    }));
  }
  if (pace.tick) {
    after(*pace.tick, handler(this, [this, rightChoice, mark] {
      if (mark.isRight) AudioManager::playEffect("yx_dianbing");
      tickChoice(rightChoice);
    }));
  }
  // The provincial exam doesn't tick the right answer then: the player is only told that he was too late.
  if (mark.choice == 0 && !pace.tick) say(360002);  // 时间到，本题未作答

  isChanging_ = true;
  questionNumber_ = exam.sort;
  questionId_ = exam.question();
  changeChoices(pace.choices);
  after(pace.slide, handler(this, &ExamAnswerPanel::slideToNext));
}

void ExamAnswerPanel::squeeze(Choice& choice, float scale) {
  constexpr float inTime = 0.1f, outTime = 0.05f;
  choice.root.run(act::sequence(act::scaleTo(inTime, scale), act::scaleTo(outTime, 1)));
}

void ExamAnswerPanel::tickChoice(int choiceId) {
  Choice* choice = lookUp(choices_, choiceId, &Choice::id);
  if (choice) Effects::play("rpg-kj-dui", choice->tick, {.once = true});
}

void ExamAnswerPanel::changeChoices(float delay) {
  constexpr float interval = 0.1f;  // seconds from choice to choice
  for (size_t i = 0; i < choices_.size(); ++i)
    after(delay + interval * float(i), handler(this, &ExamAnswerPanel::changeChoice, i));
}

void ExamAnswerPanel::changeChoice(size_t index) {
  constexpr float fadeTime = 0.3f, smallScale = 0.1f;
  Node& root = choices_[index].root;
  root.run(act::sequence(act::fadeOut(fadeTime),
                         act::call(handler(this, [this, index] { writeChoice(choices_[index], index); })),
                         act::scaleTo(0, smallScale), act::together(act::scaleTo(fadeTime, 1), act::fadeIn(fadeTime))));
}

void ExamAnswerPanel::slideToNext() {
  constexpr float moveTime = 0.5f, fadeInTime = 1, fadeOutTime = 0.2f;
  std::swap(shownSheet_, hiddenSheet_);
  writeSheet(*shownSheet_);
  Node& in = shownSheet_->root;
  Node& out = hiddenSheet_->root;
  Vec2 middle = out.position();
  Vec2 down{0, -in.height()};

  in.setPosition(middle - down);
  in.setOpacity(0);
  in.setVisible(true);
  in.run(act::together(act::moveBy(moveTime, down), act::fadeIn(fadeInTime)));
  out.run(act::together(act::moveBy(moveTime, down), act::fadeOut(fadeOutTime)));
  after(fadeInTime, handler(this, &ExamAnswerPanel::onSlid));
}

void ExamAnswerPanel::onSlid() {
  isChanging_ = false;
  hiddenSheet_->root.setVisible(false);
  writeScore();
  Effects::play("rgb-kjks-guang", find("running/flash"), {.once = true});
  if (questionId_ == 0) onAllOver();
  draw();
}

void ExamAnswerPanel::onAllOver() {
  say(360005);  // 考题已全部答完
  exam_.askState();
}

// ---- taps

void ExamAnswerPanel::onChoice(size_t index) {
  if (!canAnswerOrSay()) return;
  if (isChanging_) {
    say(360009);  // 请稍候，下一题即将到来
  } else {
    exam_.answer(choices_[index].id);
  }
}

void ExamAnswerPanel::onTip() { UITip::showTexts(rules_.firstTip, rules_.lastTip, Words::notice); }

// ---- the provincial exam

ProvExamAnswerPanel::ProvExamAnswerPanel(const PanelPlace& place)
    : ExamAnswerPanel(place, proxy<ProvincialExamProxy>(),
                      {.firstTip = 361001,
                       .lastTip = 361007,
                       .missed = {.choices = 0, .slide = 0.2f},
                       .right = {.tick = 0.45f, .choices = 1.45f, .slide = 1.5f},
                       .wrong = {.cross = 0.45f, .tick = 0.75f, .choices = 1.75f, .slide = 1.8f},
                       .animatesFirst = true}) {
  setText("running/foot/usedCaption", TextWords::get(360027));  // 考试剩余
  onGuardedTap(startBtn_, &ProvExamAnswerPanel::onStart);
  listen(AppEvent::PROXY_PROVEXAM_SHOW_VIEW, &ProvExamAnswerPanel::draw);
}

void ProvExamAnswerPanel::showWaiting() {
  const ExamInfo& exam = exam_.getInfo();
  bool isOpen = exam.state == ExamInfo::READY;
  startBtn_.setVisible(isOpen);
  setText("waiting/sheet/timeCaption", TextWords::get(isOpen ? 360028 : 360029));  // 乡试正在进行 / 下次开考
  // 主公请入场
  setText("waiting/sheet/timeTxt",
          isOpen ? TextWords::get(360030) : TimeUtils::setTimestampToString(exam.nextOpenTime));
  const bool hasScore = exam.state == ExamInfo::ENDED && exam.integral > 0;
  stateTxt_.setText(hasScore ? TextWords::get(360035, exam.integral) : "");  // 本场得分 {}
}

void ProvExamAnswerPanel::showTimes() {
  const auto& exam = proxy<ProvincialExamProxy>();
  setText("running/clock/stateTxt", TextWords::get(360036));                         // 本题剩余
  setText("running/clock/timeTxt", TextWords::get(360037, exam.getQuestionTime()));  // {}秒
  setText("running/foot/usedTxt", TimeUtils::getStandardFormatTimeString4(exam.getExamTime()));
}

// ---- the palace exam

PalaceExamAnswerPanel::PalaceExamAnswerPanel(const PanelPlace& place)
    : ExamAnswerPanel(place, proxy<PalaceExamProxy>(),
                      {.firstTip = 363001,
                       .lastTip = 363008,
                       .missed = {.tick = 0.3f, .choices = 1.3f, .slide = 1.5f},
                       .right = {.tick = 0.3f, .choices = 1.3f, .slide = 1.5f},
                       .wrong = {.cross = 0.45f, .tick = 0.75f, .choices = 1.75f, .slide = 1.8f}}) {
  setText("running/foot/usedCaption", TextWords::get(360038));  // 答题用时
  startBtn_.setVisible(false);
  listen(AppEvent::PROXY_PALACEEXAM_SHOW_VIEW, &PalaceExamAnswerPanel::draw);
}

void PalaceExamAnswerPanel::showWaiting() {
  const ExamInfo& exam = exam_.getInfo();
  leader_.setVisible(false);
  const auto& last = proxy<PalaceExamProxy>().getLastPalaceExamInfo();
  const bool isRunning = exam.state == ExamInfo::RUNNING;
  const bool isOpen = exam.state == ExamInfo::READY || isRunning;

  int caption = isRunning ? 360039 : 360040;  // 殿试正在进行 / 殿试即将开始
  if (exam.isOnRank) caption = 360053;        // 距离开考
  if (!isOpen) caption = 360029;              // 下次开考
  setText("waiting/sheet/timeCaption", TextWords::get(caption));
  if (!isOpen) setText("waiting/sheet/timeTxt", TimeUtils::setTimestampToString(exam.nextOpenTime));

  std::string result;
  if (last) {
    std::string unit = TextWords::get(360018);  // 题
    // 上次：答对 … 答错 … 未答 …
    result = TextWords::get(360054, TextWords::get(360019), last->trueNum, unit, TextWords::get(360020), last->falseNum,
                            unit, TextWords::get(360021), last->skipNum, unit);
  }
  stateTxt_.setText(isOpen ? "" : result);
}

void PalaceExamAnswerPanel::showRunning() {
  const auto& exam = proxy<PalaceExamProxy>();
  const auto& leader = exam.getCurPalaceExamNumOneInfo();
  leader_.setVisible(leader.has_value());
  if (leader) {
    setText("leader/nameTxt", leader->name);
    setText("leader/scoreTxt", std::to_string(leader->score));
  }

  constexpr float pressedScale = 0.8f;
  ExamMark mark = exam.getMark(exam.getInfo().sort);
  for (Choice& choice : choices_) {
    const bool isChosen = mark.choice != 0 && choice.id == mark.choice;
    if (isChosen && !choice.frame.isVisible()) squeeze(choice, pressedScale);
    choice.frame.setVisible(isChosen);
  }
}

void PalaceExamAnswerPanel::showTimes() {
  const auto& exam = proxy<PalaceExamProxy>();
  const ExamInfo& info = exam.getInfo();
  // While the last question's answer is revealed, its time is over, and the next one takes no answer yet.
  const bool awaitsResult = isChanging_ || exam.isAnswered();
  setText("running/clock/stateTxt", TextWords::get(awaitsResult ? 360055 : 360056));  // 等候揭晓 / 请作答
  setText("running/clock/timeTxt", TextWords::get(360037, isChanging_ ? 0 : exam.getQuestionTime()));  // {}秒
  setText("running/foot/usedTxt", TextWords::get(360037, info.answerTime));

  if (info.state == ExamInfo::READY || info.state == ExamInfo::RUNNING) {
    // 尚未取得殿试资格
    setText("waiting/sheet/timeTxt",
            info.isOnRank ? TimeUtils::getStandardFormatTimeString(exam.getStartTime()) : TextWords::get(360012));
  }
}

bool PalaceExamAnswerPanel::canAnswerOrSay() {
  if (proxy<PalaceExamProxy>().isAnswered()) say(360013);  // 本题已作答，请等候揭晓
  return !proxy<PalaceExamProxy>().isAnswered();
}
