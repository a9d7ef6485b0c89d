#include "modules/player/real_name/real_name_module.h"

#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/say.h"

namespace {

// Hides all but a few digits of an identity number from whoever looks over the player's shoulder.
std::string masked(std::string number) {
  constexpr size_t shownFirst = 3, shownLast = 4;
  if (number.size() > shownFirst + shownLast) std::fill(number.begin() + shownFirst, number.end() - shownLast, '*');
  return number;
}

}  // namespace

RealNamePanel::RealNamePanel(const PanelPlace& place) : BasicPanel(place) {
  // The box takes longer names than onSubmit() allows, so that the player is told when one is too long.
  constexpr int nameBoxLength = 8, numberBoxLength = 18;
  nameBox_.setMaxLength(nameBoxLength);
  numberBox_.setMaxLength(numberBoxLength);
  nameBox_.setPlaceholder(TextWords::get(461012));    // 请输入姓名
  numberBox_.setPlaceholder(TextWords::get(461013));  // 请输入身份证号
  onGuardedTap(find("form/sureBtn"), &RealNamePanel::onSubmit);
  listen(AppEvent::PROXY_REALNAME_UPDATE, &RealNamePanel::onInfo);
  listen(AppEvent::PROXY_REALNAME_REGISTERED, &RealNamePanel::leave);
}

// The form shows at once what the client knows of the player. What the server answers fills it only if both boxes are
// still empty, so it never replaces what he types.
void RealNamePanel::onShowHandler() {
  fillForm();
  showState();
  const auto& known = proxy<RealNameProxy>().getRealNameInfo();
  if (!known || known->state != RealNameInfo::ADULT) proxy<RealNameProxy>().askForState();
}

void RealNamePanel::fillForm() {
  const auto& known = proxy<RealNameProxy>().getRealNameInfo();
  nameBox_.setText(known ? known->name : "");
  numberBox_.setText(known ? masked(known->idNum) : "");
}

void RealNamePanel::onInfo() {
  if (nameBox_.text().empty() && numberBox_.text().empty()) fillForm();
  showState();
}

void RealNamePanel::showState() {
  const RealNameInfo info = proxy<RealNameProxy>().getRealNameInfo().value_or(RealNameInfo{});
  bool isAdult = info.state == RealNameInfo::ADULT;
  bool isMinor = info.state == RealNameInfo::MINOR;
  form_.setVisible(!isAdult);
  done_.setVisible(isAdult);

  int title = isAdult ? 461011 : 461000;  // both: 实名认证
  if (isMinor) title = 461003;            // 未成年人
  setTitle(TextWords::get(title));

  setText("done/nameTxt", TextWords::get(461016) + info.name);             // 姓名：
  setText("done/numberTxt", TextWords::get(461017) + masked(info.idNum));  // 身份证号：
  setText("form/sureBtn", TextWords::get(isMinor ? 461023 : 461022));      // 重新认证 / 提交认证
  // 如信息有误，可以重新填写 / 根据国家规定，请填写真实的身份信息
  setText("form/tipTxt", TextWords::get(isMinor ? 461008 : 461007));
  setText("form/titleTxt", isMinor ? TextWords::get(461005) : "");  // 按照规定，您的游戏受到以下限制：

  // 未认证的玩家无法充值，长时间游戏的收益也会减少
  if (!isMinor) return RichLabel::on(limitsTxt_).setString({{TextWords::get(461024)}});

  constexpr int hour = 3600;
  const RichLine rechargeLimit{{"1. " + TextWords::get(461019)},  // 今日已充值：
                               {std::to_string(info.recharge), ColorUtils::wordGoodColor},
                               {"/" + std::to_string(proxy<RealNameProxy>().getMaxDailyCharge())}};
  // 今日已游戏{}小时，收益减少{}%
  const RichLine incomeLimit{{"2. " + TextWords::get(461015, info.onlineTime / hour, info.debuff)}};
  RichLabel::on(limitsTxt_).setString({rechargeLimit, incomeLimit});
}

void RealNamePanel::onSubmit() {
  constexpr int longestName = 4, numberLength = 18;
  const auto& known = proxy<RealNameProxy>().getRealNameInfo();
  const std::string name(StringUtils::trim(nameBox_.text()));
  const std::string typedNumber(StringUtils::trim(numberBox_.text()));
  // The form shows a registered number masked. If the player has left it so, he means that number.
  bool isRegisteredNumber = known && typedNumber == masked(known->idNum);
  const std::string& number = isRegisteredNumber ? known->idNum : typedNumber;

  if (name.empty()) return say(461001);                                    // 请输入姓名
  if (number.empty()) return say(461002);                                  // 请输入身份证号
  if (StringUtils::utfstrlen(name) > longestName) return say(461009);      // 姓名须为1到4个字
  if (StringUtils::utfstrlen(number) != numberLength) return say(461010);  // 身份证号须为18位

  if (isRegisteredNumber && known->name == name) return leave();
  proxy<RealNameProxy>().registerName(name, number);
}
