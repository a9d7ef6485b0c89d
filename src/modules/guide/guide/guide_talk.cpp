#include "modules/guide/guide/guide_talk.h"

#include <fmt/core.h>

#include "component/screen/blurred_screen.h"
#include "component/screen/texture_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/scene/action.h"

namespace {

constexpr std::string_view kHeroine = "小婵", kPlayer = "主公";
constexpr float kSlideTime = 0.15f;  // s

void fadeIn(Node& people) {
  people.setVisible(true);
  people.setOpacity(0);
  people.run(act::fadeIn(0.2f));
}

std::string nameOf(const std::string& speaker) {
  return speaker == kPlayer ? proxy<RoleProxy>().getRoleName() : speaker;
}

std::string headOf(const std::string& speaker) {
  constexpr int woman = 2;
  int picture = 3;  // anybody else
  if (speaker == kHeroine) picture = 1;
  if (speaker == kPlayer) picture = proxy<RoleProxy>().getSexByHeadId() == woman ? 6 : 5;
  return fmt::format("images/guideHeadIcon/head{}.png", picture);
}

}  // namespace

GuideTalk::Line GuideTalk::lineOf(std::string_view line) {
  constexpr std::string_view colon = "：";
  bool isMoved = line.starts_with("<");
  if (isMoved) line.remove_prefix(1);
  size_t end = line.find(colon);
  return {std::string(line.substr(0, end)), std::string(line.substr(end + colon.size())), isMoved};
}

void GuideTalk::begin(const std::vector<std::string>& lines) {
  lines_.clear();
  for (const std::string& line : lines) lines_.push_back(lineOf(line));

  said_ = 0;
  isAlone_ = std::ranges::all_of(lines_, [this](const Line& line) { return line.speaker == lines_[0].speaker; });
  bubblesShown_.clear();
  bubbles_.removeChildren();
  if (!isAlone_) return fadeIn(plot_);

  if (Frame picture = blurredScreen()) {
    auto blurred = std::make_shared<Sprite>(picture);
    blurred->setSize(talk_.width(), talk_.height());
    blurred->setPosition(talk_.width() / 2, talk_.height() / 2);
    blurred_ = &talk_.addChild(std::move(blurred), -1);
  }
  fadeIn(talk_);

  constexpr float entrance = 0.5f;  // s
  Vec2 place{155, head_.y()};
  head_.stopActions();
  head_.setPosition(0, place.y);
  head_.run(act::ease(act::Curve::BackOut, act::moveTo(entrance, place)));
}

void GuideTalk::end() {
  plot_.stopActions();
  plot_.setVisible(false);
  talk_.setVisible(false);
  if (blurred_) blurred_->removeFromParent();
  blurred_ = nullptr;
}

bool GuideTalk::sayNext() {
  if (said_ >= lines_.size()) return false;
  const Line& line = lines_[said_];
  if (isAlone_) {
    sayAlone(line);
  } else if (said_ == 0) {
    enter();
  } else {
    sayToOther(line);
  }
  ++said_;
  return true;
}

void GuideTalk::sayAlone(const Line& line) {
  TextureManager::updateImageView(head_, headOf(line.speaker));
  talkName_.setText(nameOf(line.speaker));
  talkTxt_.setText(line.memo);
  talkTxt_.stopActions();
  talkTxt_.setOpacity(0);
  talkTxt_.run(act::fadeIn(0.5f));
}

// Both come in from their sides, the first speaker a little earlier. Then he begins.
void GuideTalk::enter() {
  constexpr float speechDelay = 0.55f;  // s
  comeIn(Side::LEFT, leftPlace_);
  comeIn(Side::RIGHT, rightPlace_);
  plot_.run(act::after(speechDelay, handler(this, [this] { sayToOther(lines_[0]); })));
}

void GuideTalk::comeIn(Side side, float place) {
  constexpr float beyondEdge = 300;
  constexpr float firstDelay = 0.1f, secondDelay = 0.3f, moveTime = 0.35f;  // s
  auto firstLine = std::ranges::find(lines_, side, &GuideTalk::sideOf);
  Sprite& head = headOn(side);
  head.stopActions();
  head.setVisible(firstLine != lines_.end());
  if (firstLine == lines_.end()) return;

  TextureManager::updateImageView(head, headOf(firstLine->speaker));
  showListening(head);
  head.setX(side == Side::LEFT ? -beyondEdge : plot_.width() + beyondEdge);
  head.run(act::sequence(act::delay(firstLine == lines_.begin() ? firstDelay : secondDelay),
                         act::moveTo(moveTime, {place, head.y()})));
}

GuideTalk::Side GuideTalk::sideOf(const Line& line) {
  return line.isMoved || line.speaker == kHeroine ? Side::LEFT : Side::RIGHT;
}

void GuideTalk::sayToOther(const Line& line) {
  const Side side = sideOf(line);
  addBubble(line, side);
  TextureManager::updateImageView(headOn(side), headOf(line.speaker));
  showSpeaking(headOn(side));
  showListening(headOn(side == Side::LEFT ? Side::RIGHT : Side::LEFT));
}

// A bubble is as high as its text. The earlier ones make room, and the oldest goes.
void GuideTalk::addBubble(const Line& line, Side side) {
  constexpr float aboveText = 48, belowText = 18, gap = 8, shift = 50;
  constexpr size_t mostBubbles = 3;
  Node& bubble = bubbles_.addChild(load("GuideLine"));
  Text& name = bubble.find("nameTxt");
  Text& text = bubble.find("memoTxt");
  Text& goOn = bubble.find("goOnTxt");

  name.setText(nameOf(line.speaker));
  text.setText(line.memo);
  float height = text.height() + aboveText + belowText;
  float grown = height - bubble.height();
  bubble.setSize(bubble.width(), height);
  for (Text* part : {&name, &text, &goOn}) part->setY(part->y() + grown);

  for (Node* earlier : bubblesShown_) {
    earlier->setTint({170, 170, 170});
    earlier->find("goOnTxt")->setVisible(false);
    earlier->run(act::moveBy(kSlideTime, {0, -height - gap}));
  }

  bubble.setPosition(bubbles_.width() / 2 + (side == Side::LEFT ? -shift : shift), -height / 2);
  bubble.setOpacity(0);
  bubble.run(act::fadeIn(kSlideTime));
  bubblesShown_.push_back(&bubble);

  if (bubblesShown_.size() <= mostBubbles) return;
  bubblesShown_.front()->run(act::fadeOut(kSlideTime));
  bubblesShown_.erase(bubblesShown_.begin());
}

void GuideTalk::showSpeaking(Sprite& head) {
  head.setTint(Color{});
  head.run(act::scaleTo(kSlideTime, 1.1f));
}

void GuideTalk::showListening(Sprite& head) {
  head.setTint({130, 130, 130});
  head.run(act::scaleTo(kSlideTime, 0.95f));
}
