#include "component/widget/social/ui_chat_barrage.h"

#include <fmt/format.h>

#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/chat_text.h"
#include "game/game_config.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/chance.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"

namespace {
constexpr size_t kMostLines = 8;     // of one push: more can't be read
constexpr double kLongestAge = 600;  // s
constexpr float kBesideText = 58, kOverText = 12, kLeastHeight = 36, kGap = 10, kFaceScale = 0.6f;
constexpr float kSpeed = 84;         // units a second
constexpr double kLongestWait = 10;  // s

RichLine textOf(const ChatInfo& line) {
  bool isRedBag = line.extendValue == ChatInfo::SERVERS_PACKET || line.extendValue == ChatInfo::PLAYERS_PACKET;
  if (isRedBag) return {{line.name + TextWords::get(Words::sentRedBag), ColorUtils::commonColor::Red}};
  RichLine text = ChatText::getChatItem(line.context, kFaceScale);
  text.insert(text.begin(), {line.name + ":"});
  return text;
}
}  // namespace

UIChatBarrage::UIChatBarrage(Node& layout) : BasicComponent(layout) {
  onTap(btn_, &UIChatBarrage::onBtnTouch);
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE, handler(this, &UIChatBarrage::updateDataChat));
}

bool UIChatBarrage::isShown(const ChatInfo& line) {
  bool isOwn = line.playerId == proxy<RoleProxy>().getPlayerId();
  bool isOld = GameConfig::run().serverTime - double(line.time) > kLongestAge;
  return !isOwn && !isOld && !line.isSystem() && !line.share && line.type != ChatChannel::PRIVATE &&
         line.extendValue != ChatInfo::NO_BARRAGE && !line.isVoice();
}

void UIChatBarrage::updateDataChat(const std::vector<ChatInfo>& lines) {
  if (!barragePanel_.isVisible()) return;
  const size_t first = lines.size() - std::min(lines.size(), kMostLines);
  for (size_t i = first; i < lines.size(); ++i)
    if (isShown(lines[i])) letRise(lines[i]);
}

// All lines rise at one speed. Each appears above the buttons at the foot, once the line before it has made room.
void UIChatBarrage::letRise(const ChatInfo& line) {
  const double now = Clock::secondsAwake();
  if (lastStart_ - now > kLongestWait) return;  // it would be old by then

  if (idleLines_.empty()) idleLines_.push_back(&barragePanel_.addChild(Layout::make("barrageLine")));
  Node& bullet = *idleLines_.back();
  idleLines_.pop_back();
  draw(bullet, line);

  constexpr double pause = 0.5;  // s
  lastStart_ = std::max(now + pause, lastStart_ + (bullet.height() + kGap) / kSpeed);

  const float wait = float(lastStart_ - now);
  const float room = std::max(0.f, barragePanel_.width() - bullet.width());
  bullet.setPosition(Chance::between(0, room), bullet.height() / 2);
  bullet.setOpacity(0);
  bullet.setVisible(true);

  constexpr float flightTime = 3;  // s
  bullet.run(act::sequence(act::delay(wait), act::moveBy(flightTime, {0, kSpeed * flightTime})));
  auto onEnd = handler(this, [this, &bullet] { idleLines_.push_back(&bullet); });
  bullet.run(
      act::sequence(act::delay(wait), act::fadeIn(1), act::delay(1), act::fadeOut(1), act::hide(), act::call(onEnd)));
}

void UIChatBarrage::draw(Node& bullet, const ChatInfo& line) {
  Text& words = bullet.find("contentTxt");
  Text& mark = bullet.find("type/typeTxt");
  RichLabel& label = RichLabel::on(words);
  label.setString({textOf(line)});
  mark.setText(TextWords::get(line.type == ChatChannel::LEGION ? 540022 : 540021));  // 盟 / 世

  bullet.setSize(label.realWidth() + kBesideText, std::max(kLeastHeight, words.height() + kOverText));
  words.setY(bullet.height() / 2);
  bullet.find("type")->setY(bullet.height() / 2);
}

void UIChatBarrage::onBtnTouch() {
  bool isOn = !barragePanel_.isVisible();
  barragePanel_.setVisible(isOn);
  btn_.setPictures(Pictures::find(fmt::format("images/component/barrageBtn{}.png", isOn ? 1 : 2)));
}
