#include "component/widget/gear/ui_adviser_info.h"

#include "component/screen/node_utils.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/comment_proxy.h"
#include "game/text_words.h"

namespace {

constexpr int kSkillSize = 21;

// The first number of a text stands out, with its signs: "攻击", "+15%", "，持续2回合".
RichLine withItsNumber(const std::string& text) {
  constexpr std::string_view digits = "0123456789";
  size_t begin = text.find_first_of(digits);
  if (begin == text.npos) return {{text, kSkillSize}};

  size_t end = std::min(text.find_first_not_of(digits, begin), text.size());
  while (end < text.size() && text[end] == '%') ++end;
  while (begin > 0 && (text[begin - 1] == '+' || text[begin - 1] == '-')) --begin;

  return {{text.substr(0, begin), kSkillSize},
          {text.substr(begin, end - begin), kSkillSize, ColorUtils::wordColorDark03},
          {text.substr(end), kSkillSize}};
}

}  // namespace

UIAdviserInfo::UIAdviserInfo(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("commentBtn"), &UIAdviserInfo::onComment);
  listen(AppEvent::PROXY_GET_CONINFO, &UIAdviserInfo::onUpdate);
}

void UIAdviserInfo::setSubject(const AdviserInfoOpen& open) {
  adviser_ = open.adviser;
  setTitle(open.title.empty() ? TextWords::get(270018) : open.title);  // 军师信息
  draw();
  drawActions(open.actions);
}

// The popup follows its adviser until he is gone.
void UIAdviserInfo::onUpdate() {
  if (adviser_.id == Id{}) return;
  const AdviserInfo* now = proxy<ConsigliereProxy>().getInfoById(adviser_.id);
  if (!now) return hide();
  adviser_ = *now;
  draw();
}

void UIAdviserInfo::draw() {
  AdviserCard::on(find("card"))
      .show({.typeId = adviser_.typeId,
             .stars = adviser_.lv,
             .showSkills = false,
             .isKnown = proxy<RoleProxy>().isOpen(FunctionId::ADVISERS)});
  AdviserFacts::on(find("facts")).show(ConsigliereProxy::getLvDataOrBase(adviser_.typeId, adviser_.lv));
  drawSkills();

  constexpr std::string_view colon = "：";
  std::string source(ConsigliereProxy::getDataById(adviser_.typeId).text("getinfo"));
  size_t end = source.find(colon);
  end = end == source.npos ? source.size() : end + colon.size();

  Text& sourceCaption = find("source/fromTxt");
  Text& sourceText = find("source/whereTxt");
  sourceCaption.setText(source.substr(0, end));
  sourceText.setText(source.substr(end));
  sourceCaption.setX(0);
  NodeUtils::alignNodeL2R({&sourceCaption, &sourceText});
  NodeUtils::centerNodes({&sourceCaption, &sourceText}, find("source")->width());
}

void UIAdviserInfo::drawSkills() {
  RichLabelLines lines;
  for (const AdviserSkill& skill : AdviserSkill::withTalent(adviser_.typeId, adviser_.lv)) {
    RichLine line = withItsNumber(skill.effect);
    line.insert(line.begin(), {skill.name + "  ", kSkillSize, ColorUtils::wordColorDark03});
    lines.push_back(line);
  }
  if (lines.empty()) lines.push_back({{TextWords::get(270105), kSkillSize, ColorUtils::wordGrayColor}});  // 没有技能
  RichLabel::on(find("skillTxt")).setString(lines);
}

void UIAdviserInfo::drawActions(const std::vector<AdviserInfoOpen::Action>& actions) {
  find("source")->setVisible(actions.empty());
  const auto shown = NodeUtils::showRow(getPanelRoot(), "actionBtn", actions.size());
  for (size_t i = 0; i < shown.size(); ++i) {
    auto& button = shown[i]->as<Button>();
    button.setText(actions[i].name);
    onGuardedTap(button, &UIAdviserInfo::onAction, actions[i]);
  }
}

void UIAdviserInfo::onAction(const AdviserInfoOpen::Action& action, const Tap& tap) {
  if (!action.onTap) return hide();
  action.onTap(tap);
}

void UIAdviserInfo::onComment() {
  hide();
  CommentProxy::toCommentModule(CommentSubject::ADVISER, adviser_.typeId,
                                std::string(ConsigliereProxy::getDataById(adviser_.typeId).text("name")));
}
