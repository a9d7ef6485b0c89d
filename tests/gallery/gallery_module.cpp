#include "gallery/gallery_module.h"

#include "component/basic_module.h"
#include "component/ui_icon.h"
#include "component/ui_tab_control.h"
#include "component/ui_tip.h"
#include "framework/color_utils.h"
#include "game/game_ui.h"
#include "platform/core/files.h"

namespace {

using Kind = GamePowerConfig;

class GalleryIconPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryIconPanel";
  explicit GalleryIconPanel(const PanelPlace& place) : BasicPanel(place) {
    const std::pair<RewardItem, IconOptions> icons[] = {
        {{Kind::Item, 1034, 1}, {}},
        {{Kind::Item, 1035, 12}, {}},
        {{Kind::Item, 1036, 1500}, {}},
        {{Kind::Item, 1038, 2'500'000}, {}},
        {{Kind::Item, 1036, 12500}, {.fullNum = true}},
        {{Kind::Item, 1038, 3}, {.showName = true}},
        {{Kind::Soldier, 103, 40}, {.showName = true}},
        {{Kind::Resource, 201, 800}, {.showName = true}},
        {{Kind::Resource, 206, 20}, {.isRes = true}},
        {{Kind::Item, 1035, 5}, {.num = {{"7", 18, ColorUtils::wordGreenColor}, {"/5", 18, ColorUtils::wordWhiteColor}}}},
        {{Kind::Item, 1036, 5}, {.num = {{"1.5K", 18, ColorUtils::wordRedColor}, {"/2.0K", 18, ColorUtils::wordWhiteColor}}}},
        {{Kind::Item, 1036, 1}, {.multiple = 3, .mulUrl = "images/mapMilitary/SpTimes3.png"}},
        {{Kind::Other, 5, 1}, {.showName = true, .name = "一件名字长得写不下的宝贝", .dec = "没有表格描述它", .color = 6}},
        {{Kind::Item, 987654, 1}, {.showName = true}},
    };
    int at = 0;
    for (auto& [item, options] : icons) UIIcon::on(places[size_t(at++)].root).updateData(item, options);
    publish("icon4", places[3].root);
  }

 private:
  struct Place {
    Node& root;
  };
  std::vector<Place> places = each<Place>("icon", 16);
};

class GalleryPopupPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryPopupPanel";
  explicit GalleryPopupPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("招贤纳士");
    frame().setHtmlStr("html/help.html");
  }
};

class GalleryButtonPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryButtonPanel";
  explicit GalleryButtonPanel(const PanelPlace& place) : BasicPanel(place) {
    onTap(find("popupBtn"), &GalleryButtonPanel::onPopup);
    onTap(find("boxBtn"), &GalleryButtonPanel::onBox);
    onTap(find("noticeBtn"), &GalleryButtonPanel::onNotice);
    onTap(find("tipBtn"), &GalleryButtonPanel::onTip);
    onTap(find("messageBtn"), &GalleryButtonPanel::onMessage);
    onTap(find("loadingBtn"), &GalleryButtonPanel::onLoading);
  }

 private:
  static constexpr auto longText =
      "这是一段写给主公的长文：敌军压境，三十万大军分三路而来。The quick brown fox jumps over the lazy dog, twice. "
      "粮草已尽，援兵未至，是战是和，请主公定夺。若战，则须先出兵断其粮道，再以奇兵袭其后；若和，则须割地纳贡，遗患无穷。";
  void onPopup() { module().show<GalleryPopupPanel>(); }
  void onBox() {
    GameUi::current().showMessageBox({.content = "是否花费20元宝立即完成？",
                                      .onOk = handler([] { GameUi::current().showSysMessage("已完成"); }),
                                      .tip = "今日还可加速3次",
                                      .gameSettingKey = "GalleryConfirm"});
  }
  void onNotice() { GameUi::current().showMessageBox({.content = longText, .title = "一个写不下的标题，长得离谱的标题"}); }
  void onTip() {
    UITip::show({{{"活动规则", 28, ColorUtils::wordTitleColor}},
                 {{"攻击 "}, {"+15%", ColorUtils::wordGreenColor}, {"　损失 "}, {"-3%", ColorUtils::wordRedColor}},
                 {{longText}},
                 {{"坏颜色"}, RichText{}}},
                "说明");
  }
  void onMessage() { GameUi::current().showSysMessage(longText); }
  void onLoading() { GameUi::current().showLoading("网络重连中"); }
};

class GalleryPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryPanel";
  explicit GalleryPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("军械宝库");
    frame().setHtmlStr("html/help.html");
    frame().setCommentHandle(handler(this, [] { GameUi::current().showSysMessage("评论"); }));
    frame().setCloseMultiBtn();
    tabs.add<GalleryIconPanel>("图标");
    tabs.add<GalleryButtonPanel>("按钮");
    tabs.strip().setItemCount(1, 128);
    tabs.strip().setLevelUp(0, true);
  }

 private:
  UITabControl tabs{*this};
};

class GalleryModule : public BasicModule {
 public:
  GalleryModule() {
    uiLayerName = ModuleLayer::UI_3_LAYER;
    panels<GalleryPanel, GalleryIconPanel, GalleryButtonPanel, GalleryPopupPanel>();
  }
};

}  // namespace

void addGallery(ModuleRegistry& modules) {
  Files::searchFirst(SOURCE_DIR "/tests/gallery/res");
  modules.add<GalleryModule>(Modules::GalleryModule);
}
