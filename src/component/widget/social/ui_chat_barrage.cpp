#include "component/widget/social/ui_chat_barrage.h"

#include <fmt/format.h>

#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/chat_text.h"
#include "game/game_config.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/chance.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"

namespace {
constexpr size_t most = 8;      // of one push: more can't be read
constexpr double newest = 600;  // s
constexpr float besideText = 58, overText = 12, low = 36, gap = 10, faceScale = 0.6f;
}  // namespace

UIChatBarrage::UIChatBarrage(Node& layout) : BasicComponent(layout) {
  onSafeTap(btn, &UIChatBarrage::onBtnTouch);
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE, handler(this, &UIChatBarrage::updateDataChat));
}

bool UIChatBarrage::isShown(const ChatInfo& line) {
  bool isOwn = line.playerId == proxy<RoleProxy>().getPlayerId();
  bool isOld = GameConfig::run().serverTime - double(line.time) > newest;
  return !isOwn && !isOld && !line.isSystem() && !line.share && line.type != ChatChannel::PRIVATE &&
         line.extendValue != ChatInfo::NO_BARRAGE && line.contextType != ChatInfo::VOICE;
}

void UIChatBarrage::updateDataChat(const std::vector<ChatInfo>& lines) {
  if (!barragePanel.isVisible()) return;
  int place = 0;
  float below = 0;
  for (size_t i = lines.size() - std::min(lines.size(), most); i < lines.size(); ++i)
    if (isShown(lines[i])) below += fly(place++, below, lines[i]) + gap;
}

// Yields how high the line is: the next one follows below it.
float UIChatBarrage::fly(int place, float below, const ChatInfo& line) {
  if (idle_.empty()) idle_.push_back(&barragePanel.addChild(Layout::make("barrageLine")));
  Node& bullet = *idle_.back();
  idle_.pop_back();
  bool isRedBag = line.extendValue == ChatInfo::RED_PACKET_NOTICE || line.extendValue == ChatInfo::RED_BAG;
  RichLine text = isRedBag ? RichLine{{line.name + TextWords::get(Words::sentRedBag), ColorUtils::commonColor::Red}}
                           : ChatText::getChatItem(line.context, faceScale);
  if (!isRedBag) text.insert(text.begin(), {line.name + ":"});
  Text &words = bullet.find("contentTxt"), &mark = bullet.find("type/typeTxt");
  RichLabel& label = RichLabel::on(words);
  label.setString({text});
  mark.setText(TextWords::get(line.type == ChatChannel::LEGION ? 540022 : 540021));
  bullet.setSize(label.realWidth() + besideText, std::max(low, words.height() + overText));
  for (Node* part : {static_cast<Node*>(&words), mark.parent()}) part->setY(bullet.height() / 2);

  float free = std::max(0.f, barragePanel.width() - bullet.width()), wait = 0.5f + float(place) / 2;
  bullet.setPosition(Chance::between(0, free), -below - bullet.height() / 2);
  bullet.setOpacity(0);
  bullet.setVisible(true);
  bullet.run(act::moveBy(3 + wait, {0, barragePanel.height() * 0.7f + below}));
  bullet.run(act::sequence(act::delay(wait), act::fadeIn(1), act::delay(1), act::fadeOut(1), act::hide(),
                           act::call(handler(this, [this, &bullet] { idle_.push_back(&bullet); }))));
  return bullet.height();
}

void UIChatBarrage::onBtnTouch() {
  bool isOn = !barragePanel.isVisible();
  barragePanel.setVisible(isOn);
  btn.setPictures(Pictures::find(fmt::format("images/component/barrageBtn{}.png", isOn ? 1 : 2)));
}
