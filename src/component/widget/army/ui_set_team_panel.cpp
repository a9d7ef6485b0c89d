#include "component/widget/army/ui_set_team_panel.h"

#include "framework/look_up.h"
#include "game/given_name.h"
#include "game/say.h"
#include "game/text_words.h"

namespace {
constexpr int kLongestName = 4;
}

UISetTeamPanel::UISetTeamPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(773));  // 我的阵容
  listen(AppEvent::PROXY_SETTEAM_UPDATE, &UISetTeamPanel::onSaved);
  listen(AppEvent::PROXY_PRESET_RENAMED, &UISetTeamPanel::draw);

  for (int number = 1; number <= TeamProxy::presets; ++number) {
    Preset& preset = presets_[size_t(number) - 1];
    preset.name.setMaxLength(kLongestName);
    preset.name.onConfirmed(handler(this, [this, number] { onName(number); }));
    onGuardedTap(preset.addBtn, &UISetTeamPanel::onSave, number);
    onGuardedTap(preset.coverBtn, &UISetTeamPanel::onSave, number);
    onGuardedTap(preset.readBtn, &UISetTeamPanel::onRead, number);
  }
}

void UISetTeamPanel::setSubject(const PresetChoice& subject) {
  subject_ = subject;
  for (Preset& preset : presets_) preset.name.setText(preset.knownName);  // what was typed last time is given up
  for (int number = 1; number <= TeamProxy::presets; ++number) draw(number);
}

// A name that the player is typing stays.
void UISetTeamPanel::draw(int number) {
  const auto* saved = lookUp(proxy<TeamProxy>().getTeamDataMap(), number);
  Preset& row = presets_[size_t(number) - 1];
  row.addBtn.setVisible(!saved);
  row.readBtn.setVisible(saved);
  row.coverBtn.setVisible(saved);

  constexpr int beforeNumerals = 773;  // 774 to 777: 一 / 二 / 三 / 四
  const bool isTyped = row.name.text() != row.knownName;
  row.knownName = saved ? saved->name : TextWords::get(778) + TextWords::get(beforeNumerals + number);  // 阵容
  if (!isTyped) row.name.setText(row.knownName);

  int men = 0;
  if (saved) {
    for (const TeamSlot& slot : saved->members_)
      if (slot.isSoldiers()) men += slot.num;
  }
  row.info.setText(saved ? TextWords::get(787, men) : TextWords::get(788));  // 兵力 {} / 尚未保存
}

bool UISetTeamPanel::isNameAllowedOrSay(int number) const {
  // 名称应为1至4个字
  return mayBeNamedOrSay(presets_[size_t(number) - 1].name.text(), {.least = 1, .most = kLongestName, .advice = 782});
}

// Whether a preset's name is unchanged. It may stay then, even if it breaks the rules that names have today.
bool UISetTeamPanel::keepsName(int number) const {
  const auto* saved = lookUp(proxy<TeamProxy>().getTeamDataMap(), number);
  return saved && saved->name == presets_[size_t(number) - 1].name.text();
}

void UISetTeamPanel::onName(int number) {
  if (keepsName(number) || !isNameAllowedOrSay(number)) return;
  if (proxy<TeamProxy>().getTeamDataMap().contains(number))
    proxy<TeamProxy>().renamePreset(number, presets_[size_t(number) - 1].name.text());
}

void UISetTeamPanel::onSave(int number) {
  if (subject_.team.empty()) return say(779);  // 当前没有布置士兵
  if (!keepsName(number) && !isNameAllowedOrSay(number)) return;
  if (!proxy<TeamProxy>().getTeamDataMap().contains(number)) return save(number);
  Question::ask(this, &UISetTeamPanel::overwriteTeamOffer, number);
}

std::optional<Offer> UISetTeamPanel::overwriteTeamOffer(int number) {
  // 是否覆盖原有的阵容？
  return Offer{.key = {number}, .content = TextWords::get(780), .onYes = handler(this, &UISetTeamPanel::save, number)};
}

void UISetTeamPanel::save(int number) {
  proxy<TeamProxy>().savePreset({number, presets_[size_t(number) - 1].name.text(), subject_.team});
}

// The answer closes the popup, unless the player has closed it himself and come back since he saved.
void UISetTeamPanel::onSaved(int number) {
  if (isOwnAnswer()) return hide();
  draw(number);
}

void UISetTeamPanel::onRead(int number) {
  TeamSlots team = proxy<TeamProxy>().getPreset(number);
  if (team.empty()) return say(781);  // 该阵容没有可用的士兵
  hide();
  subject_.onRead(team);
}
