#include "modules/legion/news/legion_advice_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "game/text_words.h"

namespace {

constexpr int kFontSize = 22;
constexpr Color kNameColor = color(0x1f1a17);
constexpr Color kThingColor = color(0xa35a10);
constexpr int kWon = 1;  // a fight's result

// The parts of a sentence: fixed words by their number in TextWords, names of players, and all else that is filled in.
RichText word(int number) { return {TextWords::get(number), kFontSize}; }
RichText name(const std::string& text) { return {text, kFontSize, kNameColor}; }
RichText thing(const std::string& text) { return {text, kFontSize, kThingColor}; }

RichLabelLines armyNews(const LegionNewsInfo& news) {
  RichLine first{name(news.info1.name), word(3504), name(news.info2.name)};  // … 遭遇 …
  if (!news.info2.legionName.empty())
    first.push_back({"(" + news.info2.legionName + ")", kFontSize, ColorUtils::commonColor::Red});

  const RichText attack{TextWords::get(732) + "，", kFontSize};   // 攻击 begins the second line
  if (news.result == kWon) return {first, {attack, word(3505)}};  // 大获全胜
  const RichText loss = thing(StringUtils::formatNumberByK3(double(news.loseNum)));
  return {first, {attack, word(3506), loss, word(500)}};  // 不敌对方，损失 … 资源
}

RichLine peopleNews(const LegionNewsInfo& news) {
  RichText member = name(news.info1.name);
  RichText officer = name(news.info2.name);

  switch (news.smalltype) {
    case LegionNewsInfo::ATTACKED: {
      const Row stronghold = ConfigDataManager::find(ConfigData::LegionEventConfig, news.dungoeId);
      return {member, word(3507), thing(std::string(stronghold.text("name")))};  // … 攻打了 …
    }
    case LegionNewsInfo::REWARDED:  // 同盟将 … 分给 … 以示嘉奖
      return {word(3508), thing(news.itemNameAndNum), word(3509), member, word(3510)};
    case LegionNewsInfo::JOINED:  // … 加入了同盟
      return {member, word(3511)};
    case LegionNewsInfo::LEFT:  // … 离开了同盟
      return {member, word(3512)};
    case LegionNewsInfo::EXPELLED:  // … 被 … 请出了同盟
      return {member, word(3513), officer, word(3514)};
    case LegionNewsInfo::HANDED_OVER:  // … 将盟主之位让给了 …，众望所归
      return {officer, word(3515), member, word(3516)};
    case LegionNewsInfo::APPOINTED:  // … 被任命为 …
      return {member, word(3517), thing(news.job)};
    case LegionNewsInfo::IN_WORDS:
      return {{news.buildup, kFontSize}};
    case LegionNewsInfo::ALLOTTED:  // … 把 … 分给 …
      return {officer, word(3518), thing(news.itemNameAndNum), word(3509), member};
    default:
      return {};
  }
}

RichLine honours(const LegionNewsInfo& news) {
  enum { MELEE = 1, TOWNS };  // values of honorType
  RichText won = thing(news.itemNameAndNum);
  // 同盟在混战中名列第 … 名，赢得 …，已收入战利品
  if (news.honorType == MELEE)
    return {word(3519), thing(std::to_string(news.meleeBattleRank)), word(3520), won, word(3521)};
  // 同盟占领了 … 座城镇，赢得 …，已收入战利品
  if (news.honorType == TOWNS)
    return {word(3522), thing(std::to_string(news.occupyTownNum)), word(3523), won, word(3521)};
  return {};
}

RichLabelLines textOf(LegionNewsInfo::Kind kind, const LegionNewsInfo& news) {
  if (kind == LegionNewsInfo::ARMY) return armyNews(news);
  return {kind == LegionNewsInfo::PEOPLE ? peopleNews(news) : honours(news)};
}

std::string_view pictureOf(LegionNewsInfo::Kind kind, const LegionNewsInfo& news) {
  // By smalltype, which begins with 1. The first picture stands for a smalltype that only a newer client knows.
  constexpr std::string_view peoplePictures[] = {"scroll", "swords", "chest", "person", "boots",
                                                 "door",   "crown",  "token", "hammer", "chest"};
  if (kind == LegionNewsInfo::ARMY) return news.result == kWon ? "swords" : "shield";
  if (kind == LegionNewsInfo::HONOUR) return "banner";

  const bool isKnown = news.smalltype > 0 && size_t(news.smalltype) < std::size(peoplePictures);
  return peoplePictures[isKnown ? news.smalltype : 0];
}

}  // namespace

LegionAdviceModule::LegionAdviceModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionAdvicePanel>();
}

LegionAdvicePanel::LegionAdvicePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legionAdvice");
  tabs_.add<LegionAdviceArmyPanel>(TextWords::get(3500));    // 军情
  tabs_.add<LegionAdvicePeoplePanel>(TextWords::get(3501));  // 民情
  tabs_.add<LegionAdviceHonourPanel>(TextWords::get(3502));  // 荣耀
}

// Asks for new entries from time to time while the player reads.
void LegionAdvicePanel::update() {
  ++secondsShown_;
  if (secondsShown_ % LegionTaskProxy::refreshTime == 0) proxy<LegionTaskProxy>().askNews();
}

LegionNewsPage::LegionNewsPage(const PanelPlace& place, LegionNewsInfo::Kind kind)
    : BasicPanel(place, "LegionNewsPage"), kind_(kind) {
  listen(AppEvent::PROXY_LEGION_ADVICE_INFO_UPDATE, &LegionNewsPage::refresh);
}

void LegionNewsPage::refresh() { fillRows(list_, proxy<LegionTaskProxy>().getNews(kind_), &LegionNewsPage::drawNews); }

void LegionNewsPage::drawNews(Line& line, const LegionNewsInfo& news) {
  TextureManager::updateImageView(line.picture, fmt::format("images/ui/thing_{}.png", pictureOf(kind_, news)));
  RichLabel::on(line.text).setString(textOf(kind_, news));
  line.time.setText(TimeUtils::setTimestampToString(news.time));
}
