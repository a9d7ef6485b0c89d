#include "gallery/gallery_module.h"

#include <numeric>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/screen_of.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/component_utils.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/i_drag.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/chat_preview.h"
#include "component/widget/social/ui_share_panel.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "component/widget/ui_head_img.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_move_btn.h"
#include "component/widget/ui_num_key_board.h"
#include "component/widget/ui_radio_group.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/ui_tab_for_tan_chuang.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/timer_manager.h"
#include "gallery/gallery_shows.h"
#include "game/chat_text.h"
#include "game/local_db_manager.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "platform/core/files.h"
#include "platform/scene/layout.h"
#include "platform/scene/page_view.h"
#include "platform/scene/pictures.h"
#include "support/folders.h"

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
        {{Kind::Item, 1035, 5},
         {.num = {{"7", 18, ColorUtils::wordGreenColor}, {"/5", 18, ColorUtils::wordWhiteColor}}}},
        {{Kind::Item, 1036, 5},
         {.num = {{"1.5K", 18, ColorUtils::wordRedColor}, {"/2.0K", 18, ColorUtils::wordWhiteColor}}}},
        {{Kind::Item, 1036, 1}, {.multiple = 3, .mulUrl = "images/mapMilitary/SpTimes3.png"}},
        {{Kind::Other, 5, 1},
         {.showName = true, .name = "一件名字长得写不下的宝贝", .dec = "没有表格描述它", .quality = 6}},
        {{Kind::Item, 987654, 1}, {.showName = true}},
    };
    size_t at = 0;
    for (const auto& [item, options] : icons) {
      UIIcon::on(places_[at].root).updateData(item, options);
      ++at;
    }
    exposeToGuide("icon4", places_[3].root);
  }

 private:
  struct Place {
    Node& root;
  };

  std::vector<Place> places_ = findNumbered<Place>("icon", 16);
};

class GalleryHeadPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryHeadPanel";
  explicit GalleryHeadPanel(const PanelPlace& place) : BasicPanel(place) {
    std::vector<HeadData> heads = {
        {},
        {.icon = 201},
        {.icon = UIHeadImg::noticeHead},
        {.icon = 99999, .playerId = {7}},  // a player's own picture, which hasn't been fetched yet
        {.icon = UIHeadImg::nullHead, .pendant = 101},
        {.icon = UIHeadImg::nullHead, .frameId = 7},
    };
    for (int frame = 1; frame <= 9; ++frame) heads.push_back({.icon = 100 + frame % 8, .frameId = frame});
    for (Row pendant : ConfigDataManager::table(ConfigData::PendantConfig))
      heads.push_back({.icon = 202, .pendant = pendant.num("id")});

    for (size_t i = 0; i < heads.size(); ++i) {
      const size_t column = i % kPerRow;
      Node& line = column == 0 ? list_.append() : *list_.item(list_.count() - 1);
      drawHead(UIHeadImg::on(line.find("head" + std::to_string(column + 1))), heads[i], int(i));
    }
  }

 private:
  static constexpr size_t kPerRow = 5;

  void drawHead(UIHeadImg& head, const HeadData& data, int index) {
    head.updateData(data);
    head.updateVIPLevel(index % 5 * 3);
    head.runPendantAction();
    if (index == 0) Effects::play("rgb-vippinzi-zi", head.getVipEffectNode());
    if (index == 1) Effects::play("rgb-vippinzi-jin", head.getVipEffectNode());
    onGuardedTap(head.getButton(), &GalleryHeadPanel::sayWhich, index);
  }
  void sayWhich(int index) { GameUi::current().showSysMessage("头像" + std::to_string(index + 1)); }

  ListView& list_ = find("list");
};

class GalleryChatPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryChatPanel";
  explicit GalleryChatPanel(const PanelPlace& place) : BasicPanel(place) {
    std::string faces;
    for (Row face : ConfigDataManager::table(ConfigData::ChatFaceConfig)) faces += face.text("faceinstead");
    const std::string texts[] = {"明日午时，东门集合#赞#赞 谁不来谁请客#干杯",
                                 "#大笑了半天，原来是#PK输了。#没有的表情 还是文字", faces};
    for (const std::string& text : texts)
      addLine(list_, ChatText::getChatItem(text, 0.6f), &GalleryChatPanel::drawLine);

    const std::string notice =
        "{{txt = '恭喜'}, {txt = '诸葛孔明', color = '#25ef3c', isUnderLine = 1}, {txt = '在招贤馆得到'}, "
        "{txt = '赤兔马', color = 'ff8a2b', isUnderLine = 1}, {newline = 1}, {txt = '速来围观！', fontSize = 30}, "
        "{img = 'images/faceIcon/8.png'}}";
    addLine(list_, ChatText::getNoticeParams(notice), &GalleryChatPanel::drawLine);

    ChatPreview& preview = ChatPreview::on(find("preview/txt"));
    preview.show({.playerId = {5}, .name = "关云长", .context = "温酒#干杯 斩华雄，去去便回，诸公稍候片刻，酒尚温时"});

    onGuardedTap(find("friendBtn"), &GalleryChatPanel::showPlayer, UIWatchPlayerInfo::From::OTHER);
    onGuardedTap(find("playerBtn"), &GalleryChatPanel::showPlayer, UIWatchPlayerInfo::From::WORLD_CHAT);
    for (const char* name : {"shareBtn", "shareBtn2"})
      onGuardedTap(find(name), &GalleryChatPanel::offerToShare, std::string(name));
  }

 private:
  struct Line {
    Node& root;
    Sprite& bubble = root.find("bubble");
    Text& text = root.find("txt");
  };

  float drawLine(Line& line, const RichLine& words) {
    RichLabel& label = RichLabel::on(line.text);
    label.setString({words});
    line.bubble.setSize(label.realWidth() + 30, line.text.height() + 20);
    return line.bubble.height() + 10;
  }
  void showPlayer(UIWatchPlayerInfo::From from) {
    const int vipLevel = from == UIWatchPlayerInfo::From::OTHER ? 0 : 12;
    const PlayerBriefInfo player{.playerId = {77},
                                 .name = "常山赵子龙",
                                 .level = 68,
                                 .vipLv = vipLevel,
                                 .militaryRank = 5,
                                 .capacity = 12'345'678,
                                 .legion = "蜀汉军团",
                                 .iconId = 105};
    module().show<UIWatchPlayerInfo>(player, from);
  }
  void offerToShare(const std::string& button) {
    UISharePanel::show(find(button), {.type = ChatShareType::PROP_TYPE, .typeId = 1034});
  }

  ListView& list_ = find("list");
};

class GalleryTeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryTeamPanel";
  explicit GalleryTeamPanel(const PanelPlace& place) : BasicPanel(place) {
    drag_.isOpen = handler(this, [](int post) { return post != kLockedPost; });
    drag_.onTap = handler(this, &GalleryTeamPanel::fillOrEmpty);
    drag_.onSwap = handler(this, &GalleryTeamPanel::swap);
    drag_.onHeld = handler(this, [this](int held) {
      for (int post = 1; post <= kPosts; ++post) SoldierSlot::on(drag_.slot(post)).setSelected(post == held);
    });
    for (int post = 1; post <= kPosts; ++post) {
      drawPost(post);
      exposeToGuide("post" + std::to_string(post), drag_.slot(post));
    }
    SoldierSlot::on(drag_.slot(kLockedPost)).setLocked(true);

    SoldierSlot& enemy = SoldierSlot::on(find("enemy"));
    enemy.setEnemy(true);
    enemy.showSoldier(201, {.count = 1200, .showName = true});

    AdviserSlot::on(find("adviser1")).showAdviser(401, 3);
    AdviserSlot::on(find("adviser2")).showEmpty();
    AdviserSlot::on(find("adviser3")).showEmpty();
    AdviserSlot::on(find("adviser3")).setLocked(true);
  }

 private:
  static constexpr int kPosts = 6, kLockedPost = 6;

  Node& post(int number) { return find("post" + std::to_string(number)); }
  int& soldierAt(int post) { return soldiers_[size_t(post) - 1]; }
  void fillOrEmpty(int post) {
    int& soldier = soldierAt(post);
    soldier = soldier == 0 ? 404 : 0;
    drawPost(post);
  }
  bool swap(const DragSwap& posts) {
    std::swap(soldierAt(posts.from), soldierAt(posts.to));
    drawPost(posts.from);
    drawPost(posts.to);
    return true;
  }
  void drawPost(int post) {
    SoldierSlot& slot = SoldierSlot::on(drag_.slot(post));
    const int soldier = soldierAt(post);
    if (soldier == 0) return slot.showEmpty(post);
    slot.showSoldier(soldier, {.count = soldier * 10, .enterAfter = float(post) * 0.08f});
  }

  std::vector<int> soldiers_{101, 202, 303, 404, 0, 0};  // by post; 0: nobody stands there
  IDrag drag_{{&post(1), &post(2), &post(3), &post(4), &post(5), &post(6)}};
};

class GalleryRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryRankPanel";
  explicit GalleryRankPanel(const PanelPlace& place) : BasicPanel(place) {
    RankPanelData data{.activityRankInfos = std::vector<ActivityRankInfo>(),
                       .myRankInfo = {.rankValue = 120},
                       .tipText = "积分达到1000方可上榜",
                       .rankID = 1};
    for (int rank = 1; rank <= 60; ++rank) {
      const char* name = rank % 7 == 0 ? "名字很长很长的一位玩家啊" : "刘玄德";
      data.activityRankInfos->push_back(
          {.rank = rank, .name = name, .level = 80 - rank, .rankValue = 1'000'000'000 / rank});
    }
    rank_.updateData(data);
  }

 private:
  UITabRankPanel rank_{*this, find("rank")};
};

class GalleryPopupPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryPopupPanel";
  explicit GalleryPopupPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("招贤纳士");
    frame().setHtmlStr("html/help.html");
    tabs_.add(find("groups"), "分组");
    tabs_.add(find("otherTxt"), "其他");
    tabs_.strip().setItemCount(1, 3);

    for (int group = 1; group <= 8; ++group) {
      lines_.push_back({group, kTitle});
      for (int member = 1; member <= group % 3 + 1; ++member) lines_.push_back({group, member});
    }
    auto heightOf = [this](int row) { return lines_[size_t(row)].member == kTitle ? 44.f : 70.f; };
    groups_.showRows(int(lines_.size()), handler(this, &GalleryPopupPanel::drawLine), handler(this, heightOf));
  }

 private:
  // A group's title or one of its members, in one list.
  struct Line {
    int group, member;
  };
  static constexpr int kTitle = 0;  // in place of a member

  void drawLine(const ListRow& row) {
    const auto [group, member] = lines_[size_t(row.index)];
    row.widget.find("titleTxt")->setVisible(member == kTitle);
    row.widget.find("member")->setVisible(member != kTitle);
    row.widget.find<Text>("titleTxt").setText("第" + std::to_string(group) + "军");
    row.widget.find<Text>("member/nameTxt").setText(std::to_string(member) + "号校尉");
  }

  std::vector<Line> lines_;
  ListView& groups_ = find("groups");
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
};

class GalleryButtonPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryButtonPanel";
  explicit GalleryButtonPanel(const PanelPlace& place) : BasicPanel(place) {
    LocalDBManager::setValueForKey("GalleryConfirm", "1", LocalDBManager::GLOBAL);
    onGuardedTap(find("popupBtn"), &GalleryButtonPanel::openPopup);
    onGuardedTap(find("boxBtn"), &GalleryButtonPanel::askToPay);
    onGuardedTap(find("noticeBtn"), &GalleryButtonPanel::showNotice);
    onGuardedTap(find("tipBtn"), &GalleryButtonPanel::showTip);
    onGuardedTap(find("messageBtn"), &GalleryButtonPanel::showMessage);
    onGuardedTap(find("loadingBtn"), &GalleryButtonPanel::showLoading);
    onGuardedTap(find("groundBtn"), &GalleryButtonPanel::changeGround);

    NodeUtils::setEnable(find("disabledBtn"), false);
    NodeUtils::setEnable(find("box3"), false);
  }

 private:
  static constexpr auto longText =
      "这是一段写给主公的长文：敌军压境，三十万大军分三路而来。The quick brown fox jumps over the lazy dog, twice. "
      "粮草已尽，援兵未至，是战是和，请主公定夺。若战，则须先出兵断其粮道，再以奇兵袭其后；若和，则须割地纳贡，遗患无穷"
      "。";

  void openPopup() { module().show<GalleryPopupPanel>(); }
  void askToPay() {
    GameUi::current().showMessageBox({.content = "是否花费20元宝立即完成？",
                                      .onOk = handler([] { GameUi::current().showSysMessage("已完成"); }),
                                      .tip = "今日还可加速3次",
                                      .gameSettingKey = "GalleryConfirm"});
  }
  void showNotice() {
    GameUi::current().showMessageBox({.content = longText, .title = "一个写不下的标题，长得离谱的标题"});
  }
  void showTip() {
    UITip::show({{{"活动规则", 28, ColorUtils::wordTitleColor}},
                 {{"攻击 "}, {"+15%", ColorUtils::wordGreenColor}, {"　损失 "}, {"-3%", ColorUtils::wordRedColor}},
                 {{longText}},
                 {{"后面是空的"}, RichText{}}},
                "说明");
  }
  void showMessage() { GameUi::current().showSysMessage(longText); }
  void showLoading() {
    GameUi::current().showLoading("网络重连中");
    TimerManager::addOnce(1000, handler([] { GameUi::current().hideLoading(); }));
  }
  void changeGround();

  int ground_ = 0;  // ModulePanelBgType
};

class GalleryListPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryListPanel";
  explicit GalleryListPanel(const PanelPlace& place) : BasicPanel(place) {
    std::vector<int> records(5000);
    std::iota(records.begin(), records.end(), 1);
    fillRows(list_, records, &GalleryListPanel::drawRow);
    fillRows(icons_, records, &GalleryListPanel::drawIcon);
    for (int i = 1; i <= 60; ++i) addLine(chat_, i, &GalleryListPanel::drawLine);

    for (const char* name : {"甲", "乙", "丙", "丁"}) addPage(std::string("第") + name + "页");
    pages_.setEndless(true);
    onGuardedTap(find("leftBtn"), &GalleryListPanel::turnPages, -1);
    onGuardedTap(find("rightBtn"), &GalleryListPanel::turnPages, 1);
  }

 private:
  struct Row {
    Node& root;
    Sprite& ground = root.find("ground");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Node& icon = root.find("icon");
    Button& use = root.find("useBtn");
  };
  struct Line {
    Node& root;
    Text& text = root.find("txt");
  };
  struct Icon {
    Node& root;
  };

  void drawRow(Row& row, const int& number, int index) {
    row.name.setText("第" + std::to_string(number) + "名 The Long Name of a Player 诸葛孔明");
    row.info.setText("战力 " + std::to_string(number * 321));
    row.ground.setFrame(Pictures::find(index == selected_ ? "images/ui/rowSelected.png" : "images/ui/row.png"));
    UIIcon::on(row.icon).updateData({Kind::Item, 1034 + number % 3, number});
    NodeUtils::setEnable(row.use, index % 3 != 0);
    onGuardedTap(row.use, &GalleryListPanel::selectRow, index);
  }
  void drawIcon(Icon& icon, const int& number, int) {
    UIIcon::on(icon.root).updateData({Kind::Soldier, 101 + number % 3, number}, {.isTouchable = false});
  }
  float drawLine(Line& line, const int& number) {
    std::string text = "第" + std::to_string(number) + "句：";
    for (int i = 0; i < number % 3; ++i) text += "粮草已尽，援兵未至，是战是和，请主公定夺。";
    RichLabel::on(line.text).setString({{{"[世界]", ColorUtils::wordOrangeColor}, {text}}});
    line.text.setPosition(8, 4);
    return line.text.height() + 8;
  }
  void addPage(const std::string& title) {
    auto page = Layout::make("row");
    page->setSize(pages_.size());
    Text& text = page->add<Text>(title, 28.f, Font::brush);
    text.setOwnColor(color(0x1f1a17));
    text.setAnchor(0.5f, 0.5f);
    text.setPosition(page->middle());
    pages_.append(page);
  }
  void selectRow(int index) {
    selected_ = index;
    GameUi::current().showSysMessage("选中第" + std::to_string(index + 1) + "行");
  }
  void turnPages(int by) { pages_.turnTo(pages_.current() + by); }

  ListView& list_ = find("list");
  ListView& icons_ = find("icons");
  ListView& chat_ = find("chat");
  PageView& pages_ = find("pages");
  int selected_ = 2501;
};

class GalleryRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryRewardPanel";
  explicit GalleryRewardPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitleImg("beibao");
    std::vector<RewardItem> rewards;
    for (int i = 0; i < 8; ++i) rewards.push_back({Kind::Item, 1034 + i % 5, 1 + i * i * i * 10});
    ComponentUtils::renderAllGoods(find("list"), rewards);
  }
};

class GalleryInputPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryInputPanel";
  explicit GalleryInputPanel(const PanelPlace& place) : BasicPanel(place) {
    slider_.onChange = handler(this, &GalleryInputPanel::writeCount);
    slider_.setEnterCount(50, UIMoveBtn::Start::Least);
    slider_.setCount(20);

    onGuardedTap(find("keysBtn"), &GalleryInputPanel::openKeyboard);
    onGuardedTap(find("rewardBtn"), &GalleryInputPanel::openRewards);

    ComponentUtils::renderStar(find("stars"), 3);
    ProgressBar& bar = find("life/bar");
    bar.runTo(40);
    Dial& ring = find("ring");
    ring.setPercent(70);
  }

 private:
  CheckBox& box(int number) { return find("box" + std::to_string(number)); }
  void writeCount(int count) { count_.setText("数量 " + std::to_string(count)); }
  void openKeyboard() { UINumKeyBoard::show(99, handler(this, &GalleryInputPanel::writeNumber)); }
  void writeNumber(const std::optional<int>& number) { number_.setText(number ? std::to_string(*number) : ""); }
  void openRewards() { module().show<GalleryRewardPanel>(); }

  Text& count_ = find("countTxt");
  Text& number_ = find("numberTxt");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
  UIRadioGroup join_{{&box(1), &box(2), &box(3)}, 2};
};

class GalleryPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryPanel";
  explicit GalleryPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("军械宝库");
    frame().setHtmlStr("html/help.html");
    frame().setCommentHandle(handler(this, [] { GameUi::current().showSysMessage("评论"); }));
    frame().setCloseMultiBtn();

    tabs_.add<GalleryIconPanel>("图标");
    tabs_.add<GalleryButtonPanel>("按钮");
    tabs_.add<GalleryListPanel>("列表");
    tabs_.add<GalleryInputPanel>("输入");
    tabs_.add<GalleryHeadPanel>("人物");
    tabs_.add<GalleryChatPanel>("聊天");
    tabs_.add<GalleryTeamPanel>("队伍");
    tabs_.add<GalleryRankPanel>("排行");
    tabs_.add<GalleryShowPanel>("动画");
    tabs_.strip().setItemCount(1, 128);
    tabs_.strip().setLevelUp(0, true);
  }
  void setGround(ModulePanelBgType type) { frame().setBgType(type); }

 private:
  UITabControl tabs_{*this};
};

void GalleryButtonPanel::changeGround() {
  ground_ = (ground_ + 1) % (int(ModulePanelBgType::LORDCITY) + 1);
  module().getPanel<GalleryPanel>().setGround(ModulePanelBgType(ground_));
}

using GalleryModule = ScreenOf<ModuleShowType::NONE, GalleryPanel, GalleryPopupPanel, GalleryRewardPanel>;

}  // namespace

void addGallery(ModuleRegistry& modules) {
  Files::searchFirst(inSource("tests/gallery/res"));
  modules.add<GalleryModule>(Modules::GalleryModule);
  addHeroGallery(modules);
  addPreviewGallery(modules);
  addSortieGallery(modules);
}
