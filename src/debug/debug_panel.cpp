#include "debug/debug_panel.h"

#include <fmt/core.h>

#include <ctime>

#include "debug/gm_proxy.h"
#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/scene/action.h"

namespace {

using Power = PlayerPowerDefine;
using Click = GmButton::Click;

constexpr int64_t kDay = 86'400;
constexpr const char* kAddItem = "zb add 401 ";

const CommandFile kCustom1{"custom_1.txt",
                           "--保存自定义命令，zb开头 可多行\n"
                           "zb add 407 110 30\n"
                           "zb charge 9999999 0\n"
                           "zb addallres 99999999\n"
                           "zb add 401 4012 1000\n"
                           "zb as 100\n"};
const CommandFile kCustom2{"custom_2.txt",
                           "--保存自定义命令，zb开头 可多行\n"
                           "--*游戏F5刷新之前，先关掉此文件，否则游戏会奔溃\n"
                           "zb bl 1 1 33\n"
                           "zb bl 9 2 33\n"
                           "closeNet\n"};

// ---- what a button does
//
// These functions do it, or make the function that does it: {"清空 背包", sends("zb delItem")}. Commands name a thing by
// its kind in GamePowerConfig (401: an item, 406: soldiers, 407: an attribute of the role) and its number.

// Returns true, which closes the panel, if the lines end by dropping the link.
bool send(const GmLines& lines) {
  proxy<GmProxy>().sendGm(lines);
  return !lines.empty() && lines.back() == closeNetLine;
}

Click sends(const std::string& line) {
  return [line] { return send({line}); };
}

Click changesLevel(int change) {
  return [change] {
    const int64_t level = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_level);
    return send(levelLines(level, change));
  };
}

Click edits(const CommandFile& file) {
  return [&file] {
    file.edit();
    return false;
  };
}

enum class NewFile { OPENS, STAYS_CLOSED };  // in the desktop's editor, after it has run

Click runs(const CommandFile& file, NewFile newFile) {
  return [&file, newFile] {
    const bool isNew = file.create();
    send(file.lines());
    logger::info("{} 全部命令 已执行", file.path());
    constexpr double pause = 1200;  // ms
    if (isNew && newFile == NewFile::OPENS) TimerManager::addOnce(pause, handler([&file] { file.edit(); }));
    return true;
  };
}

bool clearsGold() {
  constexpr int unnamed = 103;  // the client has no name for this attribute
  constexpr int attributes[] = {unnamed, Power::POWER_gold, Power::POWER_vipLevel};
  GmLines lines;
  for (int id : attributes) {
    const int64_t amount = proxy<RoleProxy>().getRoleAttrValue(id);
    lines.push_back(fmt::format("zb reduce 407 {} {}", id, amount));
  }
  return send(lines);
}

bool clearsSoldiers() {
  GmLines lines;
  for (const auto& [typeId, num] : proxy<SoldierProxy>().getTotalSoldierList())
    if (num > 0) lines.push_back("zb reduce 406 " + std::to_string(typeId) + " " + std::to_string(num));
  return send(lines);
}

std::string dateOf(int64_t time, const char* format) {
  const std::time_t seconds = time;
  std::tm date{};
  localtime_r(&seconds, &date);
  char text[64];
  const size_t length = std::strftime(text, sizeof text, format, &date);
  return {text, length};
}

int64_t serverTime() { return int64_t(GameConfig::run().serverTime); }

// The clock is read when the button is tapped, as the panel may have been open for long. The new time counts from the
// next login on.
Click setsTime(int64_t (*clock)(), int64_t secondsAhead = 0, const char* format = "%Y-%m-%d %X") {
  return [=] {
    const std::string date = dateOf(clock() + secondsAhead, format);
    return send({"zb changeTime " + date, std::string(closeNetLine)});
  };
}

std::vector<GmButton> buttons() {
  const int64_t server = serverTime();
  const int64_t device = Clock::now();
  return {
      {"添加道具\n(快捷键1)",
       [] {
         CommandBox::showKeyboard(fmt::format("{}...\n输入...部分", kAddItem), kAddItem);
         return true;
       }},
      {"自定义1", runs(kCustom1, NewFile::OPENS), edits(kCustom1)},
      {"自定义2", runs(kCustom2, NewFile::STAYS_CLOSED), edits(kCustom2)},
      {"断线重连",
       [] {
         proxy<GmProxy>().closeNet();
         return true;
       }},
      {"+1 等级", changesLevel(1), changesLevel(5)},
      {"-5 等级", changesLevel(-5)},
      {"充 100 壕币", sends("zb charge 100 0"), sends("zb charge 9999999 0")},
      {.name = "+战法秘籍*10",
       .click = sends("zb add 401 4012 10"),
       .click2 = sends("zb add 401 4012 1000"),
       .isOutline = true},
      {"+10K 五资源", sends("zb addallres 9999"), sends("zb addallres 99999999")},
      {"清空 vip元宝", clearsGold},
      {"清空 背包", sends("zb delItem")},
      {"清空五资源", sends("zb delallres")},
      // The player gets these heroes at his next login.
      {"+各英雄*1", [] { return send({"zb addallhero", std::string(closeNetLine)}); }},
      {"+各英雄宝具*1", sends("zb addallbaoju")},
      {"+各军师*1", sends("zb alljunshi 1")},
      {"+各兵种军械*1", sends("zb addallod 1")},
      {"+各兵种*10", sends("zb as 10"), sends("zb as 200")},
      {"清 兵", clearsSoldiers},
      {"设为当天晚\n" + dateOf(server, "%m-%d 23:59:40"), setsTime(serverTime, 0, "%Y-%m-%d 23:59:40")},
      {"加一天为\n" + dateOf(server + kDay, "%Y-%m-%d"), setsTime(serverTime, kDay), setsTime(serverTime, 2 * kDay)},
      {"校准为本地\n" + dateOf(device, "%m-%d %X"), setsTime(Clock::now)}};
}

}  // namespace

// ---- the panel

void DebugPanel::showGmPanel() {
  if (!isOpen("DebugPanel")) open<DebugPanel>("DebugPanel", BelongsTo::NoScreen);
}

DebugPanel::DebugPanel(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  fillCells(find("listView"), buttons(), &DebugPanel::drawButton);
  layout.setScale(0);
  layout.run(act::ease(act::Curve::BackOut, act::scaleTo(0.2f, 1)));
  update();
}

void DebugPanel::update() { timeTxt_.setText(dateOf(serverTime(), "server: %Y-%m-%d %X")); }

void DebugPanel::drawButton(Cell& cell, const GmButton& button) {
  constexpr float gap = 4, edge = 6;
  const float widthOfMore = button.click2 ? cell.more.width() + gap : 0;
  cell.more.setVisible(bool(button.click2));
  cell.button.setSize(cell.root.width() - widthOfMore, cell.button.height());

  Text& title = cell.button.title();
  title.setText(button.name);
  title.setMaxWidth(0);
  title.setArea({cell.button.width() - 2 * edge, 0});
  title.setAlign(TextAlign::Center);
  if (button.isOutline) title.setOutline(color(0xf3e6c4), 2);

  Taps::wire(cell.button, handler(this, &DebugPanel::onClick, button.click));
  if (button.click2) Taps::wire(cell.more, handler(this, &DebugPanel::onClick, button.click2));
}

void DebugPanel::onClick(const Click& click) {
  const bool closesPanel = click();
  if (closesPanel) close();
}

// ---- the command box

void CommandBox::showKeyboard(int digit) {
  static constexpr std::string_view kinds[] = {"添加道具", "添加装备", "添加军械", "添加军械碎片", "添加谋士",
                                               "添加兵种", "添加资源", "添加武将", "添加英雄"};
  if (digit == 0) return showKeyboard("输入命令");
  const std::string preset = "zb add 40" + std::to_string(digit) + " ";
  std::string hint = preset + "...\n输入power value " + std::string(kinds[digit - 1]);
  if (digit == 1) hint += "\n如（4013 3）   或者（4013 1 4013 1 4013 1）";
  showKeyboard(hint, preset);
}

void CommandBox::showKeyboard(const std::string& hint, const std::string& preset) {
  auto& popup = open<CommandBox>("CommandBox", BelongsTo::NoScreen);
  popup.preset_ = preset;
  popup.setText("hintTxt", hint);
  popup.box_.open();
}

CommandBox::CommandBox(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  constexpr int longest = 500;
  box_.setMaxLength(longest);
  box_.confirmByReturnAlone();
  box_.onConfirmed(handler(this, &CommandBox::onReturn));
}

void CommandBox::onReturn() {
  proxy<GmProxy>().sendGm(typedLines(box_.text(), preset_));
  close();
}
