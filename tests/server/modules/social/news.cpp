#include "server/modules/social/news.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/value.h"
#include "game/reward_manager.h"
#include "server/modules/social/chat.h"
#include "support/models.h"

namespace {

using Power = PlayerPowerDefine;

struct Told {
  bool isHeard = false;                                  // somebody has logged in
  int64_t next = 0;                                      // when the next one about others may be told
  std::map<std::pair<News, std::string>, int64_t> last;  // when a thing or a place was last told of
};

// Each name has a piece of the line to itself, and shines.
std::string lineOf(const Json& words, const std::array<std::string, 3>& names) {
  Value::List line;
  for (const std::string piece : words) {
    Value::Map part{{"txt", fmt::format(fmt::runtime(piece), names[0], names[1], names[2])}};
    if (piece.starts_with('{') && piece.ends_with('}')) {
      part["color"] = "#ffd257";
      part["isUnderLine"] = 1;
    }
    line.emplace_back(std::move(part));
  }
  return serialize(line);
}

void say(World& world, News what, const std::array<std::string, 3>& names) {
  Json line = chatLine(world, world.player.name(), ChatChannel::WORLD,
                       lineOf(world.data.talk["news"].at(std::to_string(int(what))), names));
  line.update({{"playerId", "0"}, {"name", noticeName}});

  const Json shown{{"rs", 0},
                   {"type", ChatShareType::GMNOTIFIER_TYPE},
                   {"shareType", ChatChannel::WORLD},
                   {"noticeId", what},
                   {"chat", line}};
  rememberShown(world, shown);
  world.push(ShareProxy::SHARE, shown);
}

// Where things are won, by the request that wins them.
const std::map<int, News> kLuckyPlaces{{PartsProxy::COMPOUND, News::ORDNANCE},
                                       {ActivityProxy::CLAIM, News::GIFT},
                                       {VIPBoxProxy::BUY_BOXES, News::VIP_BOX},
                                       {TurnTableProxy::SPIN, News::DAY_TURNTABLE},
                                       {EmperorAwardProxy::TAKE_AWARD, News::EMPEROR_AWARD},
                                       {SquibProxy::KINDLE, News::SQUIBS},
                                       {SmashEggProxy::SMASH, News::EGGS},
                                       {CookingProxy::TOAST, News::WINE},
                                       {LionTurntableProxy::SPIN, News::LION},
                                       {JingJueCityProxy::OPEN_DOORS, News::TREASURE_HUNT},
                                       {LegionRichProxy::CLAIM, News::RICHES},
                                       {PubProxy::DRAW_AT_BANQUET, News::TAVERN},
                                       {PubProxy::DRAW_NINE_AT_BANQUET, News::TAVERN},
                                       {PubProxy::DRAW_AT_FEAST, News::TAVERN},
                                       {PubProxy::DRAW_NINE_AT_FEAST, News::TAVERN}};

std::string nameOf(TableName table, int id, const char* column = "name") {
  return std::string(ConfigDataManager::find(table, id).text(column));
}

// Watches the world, and tells what is new in it.
class Herald {
 public:
  explicit Herald(World& world) : world_(world), player_(world.player), self_(selfNow()) { letWin(); }

  void look() {
    const Self before = std::exchange(self_, selfNow());
    if (self_ != before) lookAtPlayer(before);
  }

  void onBoss(bool isOpen) {
    if (isOpen) tell(News::BOSS);
  }
  void onRebels(bool isOpen) {
    if (isOpen) tell(News::REBELS);
  }
  void onLordCities(bool isOpen) {
    const Holders before = std::exchange(lordCities_, lordCities());
    if (isOpen) return tell(News::LORD_WAR);
    if (lordCities_ == before) return tell(News::LORD_CITIES_HELD);

    bool isOtherTold = false;  // one city is enough of those that the player's legion has neither won nor lost
    for (const auto& [id, holder] : lordCities_) {
      const std::string& last = before.at(id);
      const bool isOwn = concernsOwnLegion(holder, last);
      if (holder == last || (isOtherTold && !isOwn)) continue;
      if (!isOwn) isOtherTold = true;
      tell(News::LORD_CITY_TAKEN, {holder, nameOf(ConfigData::CityBattleConfig, id), last});
    }
  }
  // The greater cities come last in their table, and are told of first.
  void onImperialCities(bool isOpen) {
    constexpr int camp = 1, capital = 3;  // the `type` of a city
    const Holders before = std::exchange(imperialCities_, imperialCities());
    if (isOpen) {
      return tell(News::IMPERIAL_WAR,
                  {nameOf(ConfigData::EmperorWarConfig, imperialCities_.rbegin()->first, "cityName")});
    }

    bool isOtherTold = false;  // one city is enough of those that the player's legion has neither won nor lost
    for (auto city = imperialCities_.rbegin(); city != imperialCities_.rend(); ++city) {
      const auto& [id, holder] = *city;
      Row row = ConfigDataManager::find(ConfigData::EmperorWarConfig, id);
      const std::string place = nameOf(ConfigData::EmperorWarConfig, id, "cityName");
      const std::string& last = before.at(id);
      const bool isCapital = row.num("type") == capital;
      if (holder == last && isCapital) tell(holder.empty() ? News::CAPITAL_FREE : News::CAPITAL_HELD, {place, holder});

      const Cast::Legion* legion = world_.cast.legion(holder);
      const bool isOwn = concernsOwnLegion(holder, last);
      if (!legion || holder == last || (isOtherTold && !isOwn)) continue;
      if (!isOwn) isOtherTold = true;

      if (row.num("type") == camp) {
        tell(last.empty() ? News::CAMP_TAKEN : News::CAMP_WON, {holder, place, last});
      } else {
        tell(isCapital ? News::EMPEROR : News::KING, {legion->leader->name, place, holder});
      }
    }
  }

  void rename(const std::string& from, const std::string& to) {
    for (Holders* cities : {&lordCities_, &imperialCities_}) {
      for (auto& [id, holder] : *cities)
        if (holder == from) holder = to;
    }
  }

  void onGained(int command, const World::Gains& gains) {
    constexpr int leastQuality = 4;
    constexpr int64_t pause = 60;
    const News* where = lookUp(kLuckyPlaces, command);
    if (!where || world_.now() - won_[*where] < pause) return;

    for (const RewardItem& gain : gains) {
      if (gain.power == GamePowerConfig::Resource) continue;
      const KindIconInfo shown = RewardManager::getConfigByPowerAndID(gain.power, gain.typeid_);
      if (shown.color < leastQuality) continue;
      won_[*where] = world_.now();
      return tell(*where, {player_.name(), shown.name});
    }
  }

 private:
  using Holders = std::map<int, std::string>;  // legions, by city
  struct Self {
    int64_t level = 0, rank = 0;
    std::string legion;
    int legionLevel = 0;
    bool operator==(const Self&) const = default;
  };

  void tell(News what, const std::array<std::string, 3>& names = {}) const { tellAll(world_, what, names); }
  Self selfNow() const {
    return {player_.attr(Power::POWER_level), player_.attr(Power::POWER_militaryRank), player_.legionName(),
            player_.info.value("legionLevel", 0)};
  }
  bool concernsOwnLegion(const std::string& holder, const std::string& last) const {
    return !self_.legion.empty() && (holder == self_.legion || last == self_.legion);
  }
  Holders lordCities() const {
    Holders all;
    const Json answer = world_.ask(LordCityProxy::GET_CITIES, Json::object());
    for (const Json& city : answer["cityInfos"]) all[city["cityId"]] = city["legionName"];
    return all;
  }
  Holders imperialCities() const {
    Holders all;
    const Json answer = world_.ask(EmperorCityProxy::GET_CITIES, Json::object());
    for (const Json& city : answer["cityStateInfoList"])
      all[city["cityInfo"]["cityId"]] = city["cityInfo"]["legionName"];
    return all;
  }

  void lookAtPlayer(const Self& before) const {
    constexpr int64_t toldEvery = 10;  // levels
    const std::string name = player_.name();
    if (self_.rank > before.rank) tell(News::RANK, {name, nameOf(ConfigData::MilitaryRankConfig, int(self_.rank))});
    if (self_.level / toldEvery > before.level / toldEvery) tell(News::LEVEL, {name, std::to_string(self_.level)});
    if (self_.legion == before.legion && self_.legionLevel > before.legionLevel)
      tell(News::LEGION, {self_.legion, std::to_string(self_.legionLevel)});
  }

  // Now and then, lets one of the others win something great.
  void letWin() {
    constexpr int pause = 600;
    world_.after(pause, [this] {
      const Json& all = world_.data.talk["luck"];
      const auto& others = world_.cast.others();
      const Json& won = all[turn_ % all.size()];
      const int power = won[1], id = won[2];
      tell(News(won[0].get<int>()),
           {others[turn_ * 7 % others.size()].name, RewardManager::getConfigByPowerAndID(power, id).name});
      ++turn_;
      letWin();
    });
  }

  World& world_;
  Player& player_;
  Self self_;
  std::map<News, int64_t> won_;          // when the player has won something great there
  Holders lordCities_, imperialCities_;  // who held them when their war began
  size_t turn_ = 0;
};

}  // namespace

void tellAll(World& world, News what, const std::array<std::string, 3>& names) {
  constexpr int64_t pause = 60, mostWaiting = 4, hour = 3600;
  const Json& self = world.player.info;
  auto isOwn = [&self](const std::string& name) {
    return !name.empty() && (name == self["name"] || name == self.value("legionName", ""));
  };

  Told& told = world.shared.of<Told>();
  if (!told.isHeard) return;
  const int64_t now = world.now();
  if (std::ranges::any_of(names, isOwn)) return say(world, what, names);

  int64_t& last = told.last[{what, names[1]}];  // the second name is mostly a thing or a place
  if (told.next - now >= mostWaiting * pause || now - last < hour) return;
  last = now;

  if (told.next <= now) {
    say(world, what, names);
  } else {
    world.after(told.next - now, [&world, what, names] { say(world, what, names); });
  }
  told.next = std::max(told.next, now) + pause;
}

void beginNews(World& world) { world.shared.of<Told>().isHeard = true; }

void addNewsRules(World& world) {
  auto herald = std::make_shared<Herald>(world);
  world.afterEach.push_back([herald] { herald->look(); });
  world.onGained.push_back([herald](int command, const World::Gains& gains) { herald->onGained(command, gains); });
  world.onLegionRenamed.push_back(
      [herald](const std::string& from, const std::string& to) { herald->rename(from, to); });
  for (auto [kind, hear] : {std::pair{ServerAction::WORLD_BOSS, &Herald::onBoss},
                            {ServerAction::REBELS, &Herald::onRebels},
                            {ServerAction::LORDCITY_BATTLE, &Herald::onLordCities},
                            {ServerAction::EMPEROR_CITY, &Herald::onImperialCities}})
    world.onActivity[int(kind)].push_back([herald, hear](bool isOpen) { ((*herald).*hear)(isOpen); });
}
