// Widgets, layouts, pictures and texts.
#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/army/ui_team_mess_panel.h"
#include "component/widget/gear/ui_resolve_preview.h"
#include "component/widget/i_drag.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "debug/tests.h"
#include "game/game_ui.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/panel.h"
#include "platform/scene/pictures.h"
#include "platform/scene/render_target.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr Color kInk = color(0xf4e3b8);
constexpr auto kLongText =
    "建安十三年，曹操率水陆大军南下，孙刘联军以火攻破之于赤壁。The wind turned to the south-east that night.";

std::vector<RewardItem> goods(int count) {
  constexpr int bags[] = {1034, 1035, 1036, 1038, 1039};
  std::vector<RewardItem> items;
  for (int i = 0; i < count; ++i) items.push_back({GamePowerConfig::Item, bags[size_t(i) % std::size(bags)], 1 + i});
  return items;
}

Text& addText(TestPanel& page, const std::string& words, float size, Vec2 position,
              std::string_view font = Font::plain) {
  Text& text = page.stage.add<Text>(words, size, font);
  text.setAnchor(0.5f, 0.5f);
  text.setPosition(position);
  text.setOwnColor(kInk);
  return text;
}

// ---- functions that make tests

std::function<void(TestPanel&)> icon(const RewardItem& item, const IconOptions& options = {}) {
  return [=](TestPanel& page) { UIIcon::on(page.holder(page.centre())).updateData(item, options); };
}

std::function<void(TestPanel&)> picture(const std::string& name, float scale = 1) {
  return [=](TestPanel& page) { page.showPicture(name, page.centre()).setScale(scale); };
}

// A layout whose timeline plays when it has been seen for a second.
std::function<void(TestPanel&)> timeline(const std::string& layout, const std::string& name,
                                         const std::vector<const char*>& hidden = {}) {
  return [=](TestPanel& page) {
    Node& root = page.showLayout(layout);
    for (const char* path : hidden) root.find(path)->setVisible(false);
    page.after(1000, [&root, name] { Layout::play(root, name); });
  };
}

// A test whose subject the client doesn't have only says so.
std::function<void(TestPanel&)> lacks(const std::string& subject) {
  return [=](TestPanel& page) { page.print("客户端没有{}", subject); };
}

// Covers the area with copies of the picture.
void tile(TestPanel& page, const std::string& name, Size area) {
  auto& window = page.stage.add<Panel>(area, Color{}, 0);
  window.setClipsChildren(true);
  window.setPosition(page.centre().x - area.width / 2, page.centre().y - area.height / 2);

  Frame frame = Pictures::find(name);
  frame.texture->showHardPixels();
  for (float y = 0; y < area.height; y += frame.size.height) {
    for (float x = 0; x < area.width; x += frame.size.width) {
      Sprite& sprite = window.add<Sprite>(frame);
      sprite.setAnchor(0, 0);
      sprite.setPosition(x, y);
    }
  }
}

// ---- widgets

void labelSizes(TestPanel& page) {
  Text& text = addText(page, "三国演义 Three Kingdoms", 30, page.centre());
  page.print("{:.0f} × {:.0f}", text.width(), text.height());
  const Text empty("", 30);
  page.print("{:.0f} × {:.0f}", empty.width(), empty.height());
}

void fontTimes(TestPanel& page) {
  constexpr int times = 100;
  page.showLayout("ChannelPanel");  // only to be looked at: the times don't depend on it
  for (auto [font, size] : {std::pair{Font::plain, 30.f}, std::pair{Font::brush, 20.f}}) {
    Text& text = addText(page, "", size, page.centre() - Vec2{0, size * 5}, font);
    const double ms = TestPanel::timed([&] {
      for (int i = 0; i < times; ++i) text.setText("第" + std::to_string(i) + "次");
    });
    page.print("{} 更新{}次：{:.2f}毫秒", font, times, ms);
  }
}

template <class W>
void timeMaking(TestPanel& page, const char* name) {
  constexpr int count = 100;
  std::vector<std::shared_ptr<Node>> widgets;
  const double ms = TestPanel::timed([&] {
    for (int i = 0; i < count; ++i) widgets.push_back(std::make_shared<W>());
  });
  page.print("{} 创建{}个：{:.2f}毫秒", name, count, ms);
}

void widgetTimes(TestPanel& page) {
  timeMaking<Node>(page, "节点");
  timeMaking<Panel>(page, "面板");
  timeMaking<Sprite>(page, "图片");
  timeMaking<Button>(page, "按钮");
  timeMaking<Text>(page, "文字");

  Text& text = addText(page, "", 20, page.centre() - Vec2{0, 120});
  text.setSize(560, 0);
  for (int times : {1, 5}) {
    const double ms = TestPanel::timed([&] {
      for (int i = 0; i < times; ++i) text.setText(std::to_string(i) + kLongText);
    });
    page.print("长文本更新{}次：{:.2f}毫秒", times, ms);
  }

  const double effectMs =
      TestPanel::timed([&] { Effects::play("rgb-vippinzi-zi", page.stage).setPosition(page.centre() + Vec2{0, 120}); });
  page.print("特效：{:.2f}毫秒", effectMs);
}

void twoTexts(TestPanel& page) {
  const double plainMs = TestPanel::timed([&] { addText(page, "温酒斩华雄", 30, page.centre() + Vec2{0, 40}); });
  page.print("普通文本：{:.2f}毫秒", plainMs);
  const double richMs = TestPanel::timed([&] {
    Text& text = addText(page, "", 30, page.centre() - Vec2{0, 40});
    RichLabel::on(text).setString({{{"温酒斩华雄"}}});
  });
  page.print("富文本：{:.2f}毫秒", richMs);
}

void chooseSoldiers(TestPanel& page) {
  auto freeSoldiers = [] { return std::vector<SoldierInfo>{{101, 500}, {203, 80}, {304, 20}}; };
  auto printChoice = [&page](const SoldierInfo& chosen) { page.print("选择兵种 {} × {}", chosen.typeid_, chosen.num); };
  const SoldierChoice choice{.free = handler(freeSoldiers), .cap = 100, .onChosen = handler(&page, printChoice)};
  page.module().show<UITeamMessPanel>(choice);
}

void dottedLine(TestPanel& page) {
  constexpr Vec2 start{120, 300}, end{520, 660};
  constexpr float gap = 26;
  const Vec2 line = end - start;
  for (float distance = gap; distance < line.length() - gap / 2; distance += gap)
    page.showPicture("images/newGui2/Bg_spot.png", start + line * (distance / line.length()));
  for (Vec2 point : {start, end}) page.showPicture("images/dungeon/evenBgD1.png", point);
}

void colourText(TestPanel& page) {
  const Color read = colorFromText("#ff44ff").value();
  addText(page, "#ff44ff", 40, page.centre()).setOwnColor(read);
  page.print("{} {} {}", read.r, read.g, read.b);
}

void fullBar(TestPanel& page) {
  auto& bar = page.stage.add<ProgressBar>();
  bar.setFrame(Pictures::find("images/gui/Progress.png"));
  bar.setCaps({14, 1, 1, 8});
  bar.setSize(400, 18);
  bar.setPosition(page.centre());
  bar.setPercent(100);
}

void popupGround(TestPanel& page) {
  Node& popup = page.stage.addChild(Layout::make("popup"));
  popup.setAnchor(0.5f, 0.5f);
  popup.setSize(600, 500);
  popup.setPosition(page.centre());
}

void fingersOnLayer(TestPanel& page) {
  page.showLayout("ResolvePopup").setTouchEnabled(false);
  Node& layer = page.stage.add<Node>();
  layer.setSize(page.stage.size());
  layer.watchTouches(handler(&page, [&page](const TouchEvent& event) {
    if (event.kind == TouchEvent::Press)
      page.print("第{}指按下 {:.0f}, {:.0f}", event.finger + 1, event.at.x, event.at.y);
    return true;
  }));
}

void clippedText(TestPanel& page) {
  Sprite& window = page.showPicture("images/common/image210.png", page.centre());
  window.setOpacity(120);
  auto& clip = page.stage.add<Panel>(window.size(), Color{}, 0);
  clip.setClipsChildren(true);
  clip.setAnchor(0.5f, 0.5f);
  clip.setPosition(page.centre());
  Text& text = clip.add<Text>("hello", 30.f);
  text.setOwnColor(color(0xb23322));
  text.setPosition(clip.width(), 0);
  text.run(act::moveTo(5, {-text.width(), 0}));
}

void growingPopup(TestPanel& page) {
  auto show = [&page](int count) {
    auto resolve = handler(&page, [] { return true; });  // as if the server had been asked
    page.module().show<UIResolvePreview>(ResolvePreviewData{.gives = goods(count), .resolve = resolve});
  };
  float x = 120;
  for (int count : {2, 3, 6}) {
    page.addButton(std::to_string(count) + "种", {x, 480}, handler(&page, [show, count] { show(count); }));
    x += 200;
  }
  show(2);
}

void clickedLink(TestPanel& page) {
  RichText link{"111", 30, color(0x80d313)};
  link.isUnderLine = true;
  Text& text = addText(page, "", 30, page.centre());
  RichLabel::on(text).setString({{link}});
  Node& area = page.holder(page.centre(), {100, 40});
  Taps::wire(area, handler(&page, [] { GameUi::current().showSysMessage("...click...11ss"); }));
}

void dragPictures(TestPanel& page) {
  Sprite& lower = page.showPicture("images/map/res1.png", page.centre() - Vec2{0, 150});
  Sprite& upper = page.showPicture("images/map/res3.png", page.centre() + Vec2{0, 150});
  auto allowSwap = handler([](const DragSwap&) { return true; });
  page.keep<IDrag>(std::vector<Node*>{&lower, &upper}).onSwap = allowSwap;
}

void bakedLayer(TestPanel& page) {
  auto layer = std::make_shared<Panel>(Size{200, 200}, color(0x8c2419));
  UIIcon::on(*layer).updateData({GamePowerConfig::Item, 1034, 1});
  page.after(500, [&page, layer] {  // by then its pictures are loaded
    auto baked = RenderTarget::create(layer->size());
    if (!baked) return page.print("显卡不支持");
    baked->draw(*layer);
    page.stage.add<Sprite>(baked->frame()).setPosition(page.centre());
  });
}

void shaders(TestPanel& page) {
  const ShaderEffect effects[] = {{ShaderEffect::Outline, {1, 0.8f, 0.2f, 6}},
                                  {ShaderEffect::Brightness, {1.6f, 1.4f, 0.8f, 1}},
                                  {ShaderEffect::Blur, {8}}};
  float y = page.centre().y + 230;
  for (const ShaderEffect& effect : effects) {
    Sprite& sprite = page.showPicture("images/battleServer/1.jpg", {page.centre().x, y});
    sprite.setShaderEffect(std::make_shared<const ShaderEffect>(effect));
    y -= 210;
  }
  page.print("描边、亮度、模糊；客户端不能载入别的着色程序");
}

void loadTimes(TestPanel& page) {
  Layout::forget();
  for (const char* source : {"读文件", "已读过"}) {
    const double ms = TestPanel::timed([&] { page.showLayout("GainInfoPanel"); });
    page.print("{}：{:.2f}毫秒", source, ms);
  }
}

void atlas(TestPanel& page) {
  const std::string key = Pictures::textureKey("images/ui/green.png");
  auto texture = TextureCache::load(key);
  if (!texture) return page.print("没有纹理 {}", key);
  page.stage.add<Sprite>(Frame::whole(texture, {600, 600})).setPosition(page.centre());
  page.print("{}：{} × {}", key, texture->width(), texture->height());
}

// The same as ui/debug/help_1.layout.
std::shared_ptr<Node> layoutByCode() {
  auto root = std::make_shared<Panel>(Screen::canvas, Color{}, 0);
  Node* parent = root.get();
  for (auto [name, height] : {std::pair{"Panel_1", 960.f}, std::pair{"Panel_2", 950.f}}) {
    parent = &parent->add<Panel>(Size{640, height}, Color{}, 0);
    parent->setName(name);
  }

  for (auto [picture, y] : {std::pair{"images/guide/3", 200.f}, std::pair{"images/guide/2", 480.f}})
    parent->add<Sprite>(picture).setPosition(320, y);

  Text& text = parent->add<Text>("文字", 24.f);
  text.setAnchor(0.5f, 0.5f);
  text.setPosition(320, 200);
  text.setOwnColor(kInk);
  return root;
}

void layoutTimes(TestPanel& page) {
  auto made = layoutByCode();  // loads the pictures and characters, whose time is not to be measured
  const double codeMs = TestPanel::timed([&] { made = layoutByCode(); });
  page.print("代码创建：{:.2f}毫秒", codeMs);
  const double fileMs = TestPanel::timed([&] { page.showLayout("help_1"); });
  page.print("布局文件：{:.2f}毫秒", fileMs);
}

}  // namespace

std::vector<DeveloperTest> widgetTests() {
  using Kind = GamePowerConfig;
  return {
      {"testUIGetProp", "获得物品弹窗，21件", [](TestPanel&) { UIGetProp::show(goods(21)); }},
      {"testUITeamMessPanel2", "选择兵种弹窗", chooseSoldiers},
      {"testUITip", "提示弹窗",
       [](TestPanel&) { UITip::show({{{"这是第一行"}, {"这是第一行第二段文本", 22, color(0xff0000)}}}); }},
      {"testUISecLvPanelBg", "二级面板的底，高500", popupGround},
      {"testUIAdapt", "面板高度随内容变化", growingPopup},
      {"testIcon", "物品图标", icon({Kind::Item, 1024, 1})},
      {"testIcon222", "兵种图标，不显示数量", icon({Kind::SoldierBarrack, 103, 1}, {.showNum = false})},
      {"testGLCall", "图标布局", icon({Kind::Item, 2053, 1})},
      {"testIDrag", "拖动交换两张图片", dragPictures},
      {"testLabelContent", "文字的大小", labelSizes},
      {"useTTF", "两种字体的更新时间", fontTimes},
      {"testLabel", "控件的创建时间", widgetTimes},
      {"testText", "两种文本的创建时间", twoTexts},
      {"testHtml", "带链接的文本，点一下", clickedLink},
      {"testColor16", "颜色文本", colourText},
      {"testProcessBar", "进度条", fullBar},
      {"testDrawDotted", "两点之间的虚线", dottedLine},
      {"testClippingNode", "文字从窗口中穿过", clippedText},
      {"testLayerTouch", "层收到手指", fingersOnLayer},
      {"testPanelAction", "布局动画：胜利",
       timeline("BattleResultPanel", "battle_win", {"mainPanel/fBg_bg", "mainPanel/newLostShow"})},
      {"testExpandPageView", "布局动画：新功能", timeline("UnlockNewPanel", "Animation0")},
      {"testCsb", "布局的载入时间，两次", loadTimes},
      {"testLayoutToCode", "同一布局，代码与文件的时间", layoutTimes},
      {"testBake", "把一层画成一张图", bakedLayer},
      {"testWebp", "整张图集", atlas},
      {"testPlist", "图集中的图片", picture("images/model/1.png", 2)},
      {"testPlist11", "图集中的图片", picture("images/chat/10703.png", 2)},
      {"testShaders", "着色效果", shaders},
      {"testTiledSprite", "平铺图片",
       [](TestPanel& page) { tile(page, "images/gui/Btn_-green_small.png", {400, 400}); }},
      {"testAliasTexParameters", "不平滑的平铺边框",
       [](TestPanel& page) { tile(page, "images/gui/Frame_tip_middle.png", {400, 500}); }},
      {"testVideoPlayerPlay", "视频播放器", lacks("视频播放器")},
      emptyTest("testCamera"),
      emptyTest("testSharder"),
  };
}
