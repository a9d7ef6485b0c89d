// Timeline effects, frame clips, particles and movements.
#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "debug/tests.h"
#include "framework/string_utils.h"
#include "platform/scene/action.h"
#include "platform/scene/frame_clip.h"
#include "platform/scene/particles.h"
#include "platform/scene/screen.h"
#include "platform/scene/skeleton.h"

namespace {

void playClip(TestPanel& page, std::string_view name) {
  Sprite& sprite = page.stage.add<Sprite>();
  sprite.setPosition(page.centre());
  sprite.run(act::sequence(act::frames(clipFrames(name)), act::removeSelf()));
}

// Starts the effect again and again, until the node that is returned is gone. When the node moves, particles that have
// left it stay where they are.
Node& playRepeatedly(TestPanel& page, const char* name, Vec2 position) {
  constexpr double interval = 500;  // ms
  Node& place = page.holder(position, Size{});
  auto play = [&place, name] { Effects::play(name, place, {.once = true}).setParticlesFree(true); };
  play();
  TimerManager::add(interval, handler(&place, play));
  return place;
}

void removeLater(TestPanel& page) {
  Node& place = playRepeatedly(page, "rgb-lxxs-gchuxian", page.centre());
  page.after(5000, [&page, &place] {
    place.removeFromParent();
    page.print("----------------");
  });
}

void pauseAndResume(TestPanel& page) {
  Effect& effect = Effects::play("rgb-guochangyun2", page.stage);
  effect.setPosition(page.centre());
  effect.setScale(1 / Screen::layoutScale());  // the effect covers the whole screen
  page.after(400, [&page, &effect] {
    effect.pauseAll();
    page.print("暂停");
  });
  page.after(800, [&page, &effect] {
    effect.resumeAll();
    page.print("继续");
  });
}

void blendParticles(TestPanel& page) {
  page.showPicture("images/battleServer/1.jpg", page.centre()).setScale(1.8f);  // on a dark ground both look the same
  for (bool isAdditive : {true, false}) {
    Effect& effect = Effects::play("MainScene", page.stage);
    effect.setPosition(page.centre() + Vec2{isAdditive ? -100.f : 100.f, 0});
    effect.setScale(3);
    if (!isAdditive) effect.setParticlesAdditive(false);
  }
  page.print("左：叠加发光　右：不叠加");
}

void moveWithParticles(TestPanel& page) {
  Node& place = playRepeatedly(page, "rgb-huoquwupin", {150, 300});
  page.after(500, [&place] { place.run(act::together(act::moveBy(5, {300, 500}), act::scaleTo(3, 0.3f))); });
}

// Four things pop up one after another, swing, and fly into the corner, as what a player has won.
void flyIntoCorner(TestPanel& page) {
  constexpr int count = 4;
  constexpr double interval = 70;  // ms
  for (int i = 1; i <= count; ++i) {
    page.after(interval * (i - 1), [&page, i] {
      Node& thing = page.holder({float(i) * 500 / count, 700}, Size{});
      Effects::play("rgb-huoquwupin", thing, {.once = true}).setParticlesFree(true);
      thing.setScale(0.2f);
      auto swing =
          act::list(act::scaleTo(0.1f, 1), act::scaleTo(0.06f, 1.3f), act::scaleTo(0.06f, 1), act::scaleTo(0.04f, 1.2f),
                    act::scaleTo(0.04f, 1), act::scaleTo(0.02f, 1.1f), act::scaleTo(0.02f, 1), act::delay(0.5f),
                    act::together(act::moveTo(0.3f, {}), act::scaleTo(0.3f, 0)));
      thing.run(act::sequence(std::move(swing)));
    });
  }
}

void loadingLook(TestPanel& page) {
  Text& text = page.showLayout("UILoading").find("mainPanel/contentTxt");
  text.setText("");
  page.showPicture("images/common/zhuanpan.png", page.centre() + Vec2{5, -6});
  Effects::playClip("rpg-Acompass", page.stage).setPosition(page.centre());
}

void playBlow(TestPanel& page) {
  page.showLayout("BattlePanel");
  auto& blow = page.stage.add<Skeleton>("effect/skeleton/001");
  blow.setPosition(page.centre());
  blow.play("animation", true);
}

void flyingLines(TestPanel& page) {
  ParticleStyle lines = ParticleStyle::named("lines");
  lines.rate = 20;
  lines.burst = 0;
  lines.duration = 0;
  lines.life = {2, 1};
  lines.angle = {0, 360};
  lines.speed = {500, 100};
  lines.size = {100, 80};
  lines.endSize = {400, 300};
  lines.color = {{{1}, {1}, {1}, {0}}};
  lines.endColor = {{{1}, {1}, {1}, {1, 0.5f}}};

  auto& particles = page.stage.add<Particles>(lines);
  particles.setPosition(page.centre());
}

// A card that turns is seen as one that gets narrower and then wider again.
void turnCard(TestPanel& page) {
  constexpr float halfTurn = 1.5f;  // s
  Sprite& front = page.showPicture("images/newGui2/IconNum_1.png", page.centre());
  Sprite& back = page.showPicture("images/newGui2/IconNum_2.png", page.centre());
  const float size = 4;
  front.setScale(size);
  back.setScale(0, size);

  auto away = [&] { return act::ease(act::Curve::SineIn, act::scaleTo(halfTurn, 0, size)); };
  auto towards = [&] { return act::ease(act::Curve::SineOut, act::scaleTo(halfTurn, size, size)); };
  front.run(act::forever(act::sequence(away(), act::delay(2 * halfTurn), towards())));
  back.run(act::forever(act::sequence(act::delay(halfTurn), towards(), away())));
}

// Twelve lines rise one after another. When the last one has gone, they begin again.
void risingTexts(TestPanel& page) {
  page.print("测试富文本动画");
  constexpr int count = 12;
  constexpr float interval = 0.3f;
  constexpr float riseTime = 3;
  constexpr float roundTime = float(count) * interval + 2 * riseTime;

  for (int n = 1; n <= count; ++n) {
    Text& text = page.stage.add<Text>("", 18.f);
    RichLabel::on(text).setString({{{"大量经验、", 18, color(0xeed600)},
                                    {"战法秘籍、", 18, color(0xff06aa)},
                                    {"声望", 18, color(0x00f00f)},
                                    {std::to_string(n), 18, color(0x00f00f)}}});
    text.setOpacity(0);
    page.after(double(interval) * 1000 * n, [&text] {
      constexpr float x = 200;
      auto rise = act::together(act::moveTo(riseTime, {x, 400}), act::fadeIn(1));
      auto leave = act::together(act::moveTo(riseTime, {x, 700}), act::fadeOut(1));
      auto wait = act::delay(roundTime - 2 * riseTime);
      text.run(act::forever(act::sequence(act::place({x, 200}), std::move(rise), std::move(leave), std::move(wait))));
    });
  }
}

void typewriter(TestPanel& page) {
  static const std::string sample =
      "天下大势，分久必合，合久必分。\n周末七国分争，并入于秦。\n及秦灭之后，楚、汉分争。";
  constexpr double interval = 100;  // ms
  Text& text = page.stage.add<Text>();
  text.setAnchor(0, 1);
  text.setPosition(120, page.centre().y);
  text.setOwnColor(color(0xf4e3b8));

  const auto characters = StringUtils::separate(sample);
  for (size_t i = 0; i < characters.size(); ++i) {
    const bool isLast = i + 1 == characters.size();
    page.after(interval * double(i + 1), [&page, &text, character = characters[i], isLast] {
      text.setText(text.text() + std::string(character));
      if (isLast) page.print("complete");
    });
  }
}

}  // namespace

std::vector<DeveloperTest> effectTests() {
  return {
      {"playCCB", "时间轴特效，播完自行消失",
       [](TestPanel& page) {
         page.after(500, [&page] { Effects::play("rgb-xing", page.stage, {.once = true}).setPosition(400, 400); });
       }},
      {"testCCBPlay", "特效五秒后移除", removeLater},
      {"testCCBI", "特效暂停与继续", pauseAndResume},
      {"testNewCallCCBI", "特效粒子的混合方式", blendParticles},
      {"testModifyEffect", "序列帧播放一次", [](TestPanel& page) { playClip(page, "rpg-Criticalpoint"); }},
      {"testEffect", "刀光序列帧", [](TestPanel& page) { playClip(page, "knifelight"); }},
      {"testMoveScaleAction", "特效移动缩放，粒子留在原处", moveWithParticles},
      {"onLoginBtnTouch", "获得物品飞向角落", flyIntoCorner},  // the name stays, though it shows no login
      {"testUIComponent", "加载画面", loadingLook},
      {"testAnimation", "骨骼特效叠在战场上", playBlow},
      {"testPartic", "粒子参数", flyingLines},
      {"testOrbitCamera", "卡牌翻面（没有环绕镜头，以宽度变化代替）", turnCard},
      {"testTextAction", "富文本逐条上升", risingTexts},
      {"testRunText", "逐字显示", typewriter},
  };
}
