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
  constexpr int heroineHead = 1, otherHead = 3, manHead = 5, womanHead = 6;  // numbers of pictures
  int picture = otherHead;
  if (speaker == kHeroine) picture = heroineHead;
  if (speaker == kPlayer) picture = proxy<RoleProxy>().getSexByHeadId() == RoleProxy::WOMAN ? womanHead : manHead;
  return fmt::format("images/guideHeadIcon/head{}.png", picture);
}

}  // namespace

GuideTalk::Line GuideTalk::parseLine(std::string_view text) {
  constexpr std::string_view colon = "：";
  const bool isOnHeroineSide = text.starts_with("<");
  if (isOnHeroineSide) text.remove_prefix(1);
  const size_t nameEnd = text.find(colon);
  const std::string speaker(text.substr(0, nameEnd));
  const std::string memo(text.substr(nameEnd + colon.size()));
  return {speaker, memo, isOnHeroineSide};
}

void GuideTalk::begin(const std::vector<std::string>& lines) {
  lines_.clear();
  for (const std::string& line : lines) lines_.push_back(parseLine(line));

  saidCount_ = 0;
  auto isFirstSpeaker = [this](const Line& line) { return line.speaker == lines_[0].speaker; };
  isMonologue_ = std::ranges::all_of(lines_, isFirstSpeaker);
  shownBubbles_.clear();
  bubbles_.removeChildren();
  if (!isMonologue_) return fadeIn(dialogue_);

  if (Frame picture = blurredScreen()) {
    auto blurred = std::make_shared<Sprite>(picture);
    blurred->setSize(monologue_.width(), monologue_.height());
    blurred->setPosition(monologue_.middle());
    blurred_ = &monologue_.addChild(std::move(blurred), -1);
  }
  fadeIn(monologue_);

  constexpr float entrance = 0.5f;  // s
  Vec2 place{155, head_.y()};
  head_.stopActions();
  head_.setPosition(0, place.y);
  head_.run(act::ease(act::Curve::BackOut, act::moveTo(entrance, place)));
}

void GuideTalk::end() {
  dialogue_.stopActions();
  dialogue_.setVisible(false);
  monologue_.setVisible(false);
  if (blurred_) blurred_->removeFromParent();
  blurred_ = nullptr;
}

bool GuideTalk::sayNext() {
  if (saidCount_ >= lines_.size()) return false;
  const Line& line = lines_[saidCount_];
  if (isMonologue_) {
    sayInMonologue(line);
  } else if (saidCount_ == 0) {
    beginDialogue();
  } else {
    sayInDialogue(line);
  }
  ++saidCount_;
  return true;
}

void GuideTalk::sayInMonologue(const Line& line) {
  TextureManager::updateImageView(head_, headOf(line.speaker));
  name_.setText(nameOf(line.speaker));
  text_.setText(line.memo);
  text_.stopActions();
  text_.setOpacity(0);
  text_.run(act::fadeIn(0.5f));
}

// Both speakers slide in from their sides, the first one a little earlier. Then he says the first line.
void GuideTalk::beginDialogue() {
  constexpr float speechDelay = 0.55f;  // s
  slideIn(Side::LEFT, leftX_);
  slideIn(Side::RIGHT, rightX_);
  auto sayFirstLine = handler(this, [this] { sayInDialogue(lines_[0]); });
  dialogue_.run(act::after(speechDelay, sayFirstLine));
}

void GuideTalk::slideIn(Side side, float x) {
  constexpr float beyondEdge = 300;
  constexpr float firstDelay = 0.1f, secondDelay = 0.3f, moveTime = 0.35f;  // s
  auto firstLine = std::ranges::find(lines_, side, &GuideTalk::sideOf);
  Sprite& head = headOn(side);
  head.stopActions();
  head.setVisible(firstLine != lines_.end());
  if (firstLine == lines_.end()) return;

  TextureManager::updateImageView(head, headOf(firstLine->speaker));
  showListening(head);
  head.setX(side == Side::LEFT ? -beyondEdge : dialogue_.width() + beyondEdge);
  const float delay = firstLine == lines_.begin() ? firstDelay : secondDelay;
  head.run(act::sequence(act::delay(delay), act::moveTo(moveTime, {x, head.y()})));
}

GuideTalk::Side GuideTalk::sideOf(const Line& line) {
  return line.isOnHeroineSide || line.speaker == kHeroine ? Side::LEFT : Side::RIGHT;
}

void GuideTalk::sayInDialogue(const Line& line) {
  const Side side = sideOf(line);
  const Side otherSide = side == Side::LEFT ? Side::RIGHT : Side::LEFT;
  addBubble(line, side);
  TextureManager::updateImageView(headOn(side), headOf(line.speaker));
  showSpeaking(headOn(side));
  showListening(headOn(otherSide));
}

// Adds a bubble that is as high as its text. The earlier bubbles move to make room for it. If there are too many, the
// oldest disappears.
void GuideTalk::addBubble(const Line& line, Side side) {
  constexpr float aboveText = 48, belowText = 18, gap = 8, shift = 50;
  constexpr size_t mostBubbles = 3;
  Node& bubble = bubbles_.addChild(load("GuideLine"));
  Text& name = bubble.find("nameTxt");
  Text& text = bubble.find("memoTxt");
  Text& goOn = bubble.find("goOnTxt");

  name.setText(nameOf(line.speaker));
  text.setText(line.memo);
  const float height = text.height() + aboveText + belowText;
  const float growth = height - bubble.height();
  bubble.setSize(bubble.width(), height);
  for (Text* part : {&name, &text, &goOn}) part->setY(part->y() + growth);

  for (Node* earlier : shownBubbles_) {
    earlier->setTint({170, 170, 170});
    earlier->find("goOnTxt")->setVisible(false);
    earlier->run(act::moveBy(kSlideTime, {0, -height - gap}));
  }

  const float fromMiddle = side == Side::LEFT ? -shift : shift;
  bubble.setPosition(bubbles_.width() / 2 + fromMiddle, -height / 2);
  bubble.setOpacity(0);
  bubble.run(act::fadeIn(kSlideTime));
  shownBubbles_.push_back(&bubble);

  if (shownBubbles_.size() <= mostBubbles) return;
  shownBubbles_.front()->run(act::fadeOut(kSlideTime));
  shownBubbles_.erase(shownBubbles_.begin());
}

void GuideTalk::showSpeaking(Sprite& head) {
  head.setTint(Color{});
  head.run(act::scaleTo(kSlideTime, 1.1f));
}

void GuideTalk::showListening(Sprite& head) {
  head.setTint({130, 130, 130});
  head.run(act::scaleTo(kSlideTime, 0.95f));
}
