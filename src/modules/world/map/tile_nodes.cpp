// The kinds of tiles. A node may have shown another tile of its kind before, so each draws all of its record anew.
#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/image_paths.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "framework/time_utils.h"
#include "game/global_config.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/player/own_legion.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/proxy/world/rebels_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/world/map/map_effect.h"
#include "modules/world/map/map_season.h"
#include "modules/world/map/tile_node.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/text.h"

namespace {

constexpr const char* kShield = "rpg-nengliangzhao";
constexpr const char* kDome = "rgb-mz-zhaozi";

// A number that looks random, but is always the same for a place.
size_t scatter(WorldTile place) {
  unsigned number = unsigned(place.x) * 2654435761u ^ unsigned(place.y) * 2246822519u;
  return number >> 13;
}

class CityTile : public TileNode {
 public:
  explicit CityTile(WorldMapFloor& floor) : TileNode(floor, "CityTile") {}

 private:
  void draw() override {
    constexpr int ruins = 51;
    const WorldTileInfo::Building& city = *info_.buildingInfo;
    // A disguised city looks like a resource point, without a name. Its pretendIcon is the kind of disguise. The
    // picture is the pretendIcon in the row of that kind.
    Row disguise = city.pretendIcon == 0
                       ? Row()
                       : ConfigDataManager::find(ConfigData::BuildingSurfaceConfig, {{"type", city.pretendIcon}});
    TextureManager::updateImageView(image_, disguise ? ImagePaths::getWorldResourceUrl(disguise.num("pretendIcon"))
                                                     : ImagePaths::getWorldBuildingUrl(city.buildIcon));

    name_.setVisible(city.pretendIcon == 0);
    setName(name_, fmt::format("{}  {}级", city.name, city.level), colorOf(city));

    smoke_.show(city.buildIcon == ruins && !disguise ? "rgb-feixu" : "");
    protection_.show(city.protect > 0 ? kShield : "");
    moveBan_.show(city.banMove == 1 ? "rgb-jn-kouya" : "");
  }

  Color colorOf(const WorldTileInfo::Building& city) const {
    if (city.playerId == proxy<RoleProxy>().getPlayerId()) return ColorUtils::MAP_NAME_COLOR_SELF;
    return isOwnLegion(info_.legionName) ? ColorUtils::MAP_NAME_COLOR_LEGION : ColorUtils::MAP_NAME_COLOR_OTHER;
  }

  Sprite& image_ = body().find("image");
  Sprite& name_ = label().find("name");
  Node& moveBanPlace_ = body().find("ban");
  MapEffect smoke_{body()}, protection_{body()}, moveBan_{moveBanPlace_};
};

class ResourceTile : public TileNode {
 public:
  explicit ResourceTile(WorldMapFloor& floor) : TileNode(floor, "ResourceTile") {}

 private:
  void draw() override {
    Row point = info_.resInfo.config();
    TextureManager::updateImageView(image_,
                                    ImagePaths::getWorldResourceUrl(point ? point.num("icon") : info_.resInfo.restype));
    image_.setScale(GlobalConfig::worldMapResScale(info_.resInfo.level).value_or(1));

    level_.setText(std::to_string(info_.resInfo.level));
    // The plate's colour shows how rich the point is, which messages call its loyalty.
    TextureManager::updateImageView(
        plate_, fmt::format("images/map/resLoyalty{}.png", WorldProxy::getColorByLoyalty(info_.loyaltyCount)));
    protection_.show(info_.resProtect == 1 ? kShield : "");
  }

  Sprite& image_ = body().find("image");
  Sprite& plate_ = label().find("plate");
  Text& level_ = label().find("txt");
  MapEffect protection_{body()};
};

// Trees and stones stay where they are: the place alone decides on them. Their look changes with the season.
class GroundTile : public TileNode {
 public:
  explicit GroundTile(WorldMapFloor& floor) : TileNode(floor, "GroundTile") {}

 private:
  void draw() override {
    constexpr const char* beyondTheWorld = "images/map/empty99.png";
    const WorldTile here = info_.place();
    bool isNewTile = drawnTile_ != here;  // the same tile is drawn again when the season has changed
    drawnTile_ = here;

    image_.removeChildren();  // left by an earlier change
    image_.setScale(1);
    if (!WorldLayout::isInside(info_.x, info_.y)) {
      constexpr float scale = 3.2f;  // reaches over its neighbours
      image_.setVisible(true);
      image_.setScale(scale);
      TextureManager::updateImageView(image_, beyondTheWorld);
      return;
    }

    auto kinds = ConfigDataManager::filter(ConfigData::BlankConfig, {{"season", MapSeason::groundSeason()}});
    size_t choice = kinds.empty() ? 0 : scatter(here) % kinds.size();
    // The tiles are numbered in groups of EmptyDiv. The first ones show a picture of the season, the last one is bare,
    // and on the others grass grows.
    int number = (here.x * 99 + here.y * 77 + int(choice) + 1) % GlobalConfig::EmptyDiv + 1;
    bool isOfSeason = number < GlobalConfig::EmptyMod;
    image_.setVisible(number < GlobalConfig::EmptyDiv && !kinds.empty());
    if (!image_.isVisible()) return;

    Frame before = image_.frame();
    TextureManager::updateImageView(image_,
                                    fmt::format("images/map/empty{}.png", isOfSeason ? kinds[choice].num("icon") : 0));
    if (!isNewTile && isOfSeason) MapSeason::fadeFrom(before, image_);
  }

  Sprite& image_ = body().find("image");
  std::optional<WorldTile> drawnTile_;
};

// The middle tile of a lord city shows it; taps on the rest of its ground are for it, too.
class LordCityTile : public TileNode {
 public:
  explicit LordCityTile(WorldMapFloor& floor) : TileNode(floor, "LordCityTile") {}

 private:
  void draw() override {
    Row city = ConfigDataManager::find(ConfigData::CityBattleConfig, info_.cityId);
    auto ground = city.cells<WorldTile>("cityCoordinate");
    isMiddle_ = !ground.empty() && ground.front() == info_.place();
    image_.setVisible(isMiddle_);
    label().find("signs")->setVisible(isMiddle_);
    if (!isMiddle_) return;

    TextureManager::updateImageViewFile(image_, fmt::format("bg/map/iconCity{}.png", city.num("icon")));
    setName(name_, std::string(city.text("name")), ColorUtils::wordTitleColor);
    askedAt_ = -1e9;
    update();
  }

  void update() override {
    if (!isMiddle_) return;
    auto& cities = proxy<LordCityProxy>();
    const LordCityHost* host = cities.getCityHostById(info_.cityId);
    if (!host) askHost();

    auto [state, seconds] = cities.getCityStateAndTime(info_.cityId);
    legion_.setVisible(host && !host->hostLegion.empty());
    if (legion_.isVisible()) setLegion(legion_, host->hostLegion);
    state_.setVisible(host);
    if (host) TextureManager::updateImageView(state_, fmt::format("images/map/cityState{}.png", state));
    setTime(time_, host && state != LordCityInfo::TRUCE ? TimeUtils::getStandardFormatTimeString(seconds) : "");
  }

  // The server says only on request who holds the city.
  void askHost() {
    constexpr double pause = 5;
    if (Clock::seconds() - askedAt_ < pause || !proxy<RoleProxy>().isOpen(FunctionId::LORD_CITIES)) return;
    askedAt_ = Clock::seconds();
    proxy<LordCityProxy>().askCity(info_.cityId);
  }

  Sprite& image_ = body().find("image");
  Sprite& name_ = label().find("signs/name");
  Node& legion_ = label().find("signs/legion");
  Sprite& state_ = label().find("signs/state");
  Node& time_ = label().find("signs/time");
  bool isMiddle_ = false;
  double askedAt_ = -1e9;  // in Clock::seconds(): when the server was last asked
};

class TownTile : public TileNode {
 public:
  explicit TownTile(WorldMapFloor& floor) : TileNode(floor, "TownTile") {}

 private:
  void draw() override {
    const WorldTileInfo::Town& town = *info_.townInfo;
    Row row = ConfigDataManager::find(ConfigData::TownWarConfig, town.townId);
    TextureManager::updateImageView(image_, fmt::format("images/map/town{}.png", row.num("cityIcon")));
    name_.setVisible(town.legionName.empty());  // the holder's name takes its place
    setName(name_, std::string(row.text("stateName")), ColorUtils::wordTitleColor);
    setLegion(legion_, town.legionName);
    showState(town.stateStatus);

    teams_.setVisible(town.stateStatus != 0);  // 0: not open yet
    attackers_.setText(std::to_string(town.attackNum));
    defenders_.setText(std::to_string(town.defendNum));
    update();
  }

  void showState(int status) {
    constexpr int quiet = TownInfo::OPEN;  // shows nothing, as does a status that this client doesn't know
    constexpr struct {                     // by status, from "not open yet" on
      const char *picture, *effect;
      float scale;
      Vec2 position;
    } states[] = {{"townState0", "", 1, {}},
                  {"", "", 1, {}},
                  {"townState2", "rgb-mz-zhangu", 0.6f, {-65, -52}},
                  {"townState3", "rgb-fight-knife", 0.7f, {}},
                  {"townState4", kDome, 0.7f, {-10, 8}},
                  {"cityState0", kDome, 0.7f, {-10, 8}}};

    const bool isKnown = status >= 0 && status < int(std::size(states));
    const auto& state = states[isKnown ? status : quiet];
    state_.setVisible(*state.picture);
    if (*state.picture) TextureManager::updateImageView(state_, fmt::format("images/map/{}.png", state.picture));
    war_.setScale(state.scale);
    war_.setPosition(state.position);
    effect_.show(state.effect);
  }

  int64_t secondsLeft() const { return proxy<WorldProxy>().getStateTime(info_.place()); }

  void update() override { setTime(time_, CityWarProxy::countdownText(secondsLeft())); }
  bool wantsNews() const override { return info_.townInfo->nextStateTime > 0 && secondsLeft() <= 0; }

  Sprite& image_ = body().find("image");
  Node& war_ = body().find("war");
  Sprite& name_ = label().find("name");
  Node& legion_ = label().find("legion");
  Sprite& state_ = label().find("state");
  Node& time_ = label().find("time");
  Node& teams_ = label().find("teams");
  Text& attackers_ = teams_.find("attackTxt");
  Text& defenders_ = teams_.find("defendTxt");
  MapEffect effect_{war_};
};

class EmperorTile : public TileNode {
 public:
  explicit EmperorTile(WorldMapFloor& floor) : TileNode(floor, "EmperorTile") {}

 private:
  void draw() override {
    constexpr struct {  // by the city's `type`, from 1 on
      float lift, scale, domeScale;
      Vec2 dome;
    } sizes[] = {{37, 0.8f, 0.8f, {0, 34}}, {85, 0.8f, 1.3f, {0, 38}}, {105, 0.72f, 1.6f, {-5, 35}}};

    const WorldTileInfo::Emperor& city = *info_.cityInfo;
    Row row = ConfigDataManager::find(ConfigData::EmperorWarConfig, city.cityId);
    for (Node* part : std::initializer_list<Node*>{&image_, &signs_, &domePlace_})
      part->setVisible(bool(row));  // the tables may lack a city of a newer server

    const auto& size = nth(sizes, row.num("type"));
    TextureManager::updateImageViewFile(image_, fmt::format("bg/map/iconCity{}.png", row.num("cityIcon")));
    image_.setScale(size.scale);
    signs_.setY(size.lift);
    domePlace_.setPosition(size.dome);
    domePlace_.setScale(size.domeScale);

    const bool isProtected = city.cityStatus == EmperorCityInfo::PEACE || city.cityStatus == EmperorCityInfo::HELD;
    protection_.show(isProtected ? kDome : "");
    setName(name_, std::string(row.text("cityName")), ColorUtils::wordTitleColor);
    setLegion(legion_, city.legionName);
    legion_.setVisible(city.cityStatus != EmperorCityInfo::PEACE);
    barBg_.setVisible(city.cityStatus == EmperorCityInfo::AT_WAR);
    needed_ = row.num("occupyNum");
    update();
  }

  void update() override {
    const WorldTileInfo::Emperor& city = *info_.cityInfo;
    occupied_ = EmperorCityProxy::countOccupied(city.cityId, city.occupyNum, city.integralSpeed, city.updatedAt);
    showBar();
  }

  void showBar() {
    int percent = needed_ > 0 ? int(int64_t(100) * occupied_ / needed_) : 0;
    const char* direction = info_.cityInfo->integralSpeed < 0 ? "reduce" : "increase";
    TextureManager::updateImageView(bar_, fmt::format("images/map/icon_emperor_{}.png", direction));
    bar_.setPercent(float(percent));
    number_.setText(fmt::format("{}%", percent));
  }

  bool wantsNews() const override {
    const WorldTileInfo::Emperor& city = *info_.cityInfo;
    bool isStateOver = city.nextStateTime > 0 && proxy<WorldProxy>().getStateTime(info_.place()) <= 0;
    bool isFull = city.integralSpeed > 0 && occupied_ >= needed_;
    bool isEmpty = city.integralSpeed < 0 && occupied_ <= 0;
    bool isBarAtEnd = city.cityStatus == EmperorCityInfo::AT_WAR && (isFull || isEmpty);
    bool isFromServer = occupied_ == city.occupyNum;  // not counted on since the server's last message
    return isStateOver || (isBarAtEnd && !isFromServer);
  }
  bool covers(Vec2 position) const override { return image_.isVisible() && image_.hitTest(position); }

  Sprite& image_ = body().find("image");
  Node& domePlace_ = label().find("dome");
  Node& signs_ = label().find("signs");
  Sprite& name_ = signs_.find("name");
  Node& legion_ = signs_.find("legion");
  Node& barBg_ = signs_.find("barBg");
  ProgressBar& bar_ = barBg_.find("bar");
  Text& number_ = barBg_.find("num");
  MapEffect protection_{domePlace_};
  int needed_ = 0, occupied_ = 0;  // what it takes to occupy the whole city, and how much of that is reached
};

class RebelTile : public TileNode {
 public:
  explicit RebelTile(WorldMapFloor& floor) : TileNode(floor, "RebelTile") {}

 private:
  void draw() override {
    const WorldTileInfo::Rebels& rebels = *info_.rebelInfo;
    Row kind = RebelsProxy::kindOf(rebels.rebelArmyType);
    army_.show(fmt::format("rgb-diyin0{}", std::clamp(rebels.rebelArmyType, 1, 3)));
    // {}级 {}
    setName(name_, TextWords::get(401300, rebels.level, kind.text("monsterName")), ColorUtils::MAP_NAME_COLOR_ENEMY);
    situation_ = currentSituation();
    wantsNewsFor_ = 0;
  }

  // The server says only on request what an attack has left of the rebels, or that the raid is over. So it is asked for
  // a while after each change of these facts.
  struct Situation {
    bool isRaid = false;
    int64_t attacks = 0;  // the player's own attacks that are on their way
    bool operator==(const Situation&) const = default;
  };
  Situation currentSituation() const {
    auto comesHere = [this](const auto& team) {
      return team.second.type == March::ATTACK && team.second.x == info_.x && team.second.y == info_.y;
    };
    return {proxy<RebelsProxy>().isInActivity(),
            std::ranges::count_if(proxy<MarchProxy>().getTaskTeamInfo(), comesHere)};
  }

  void update() override {
    constexpr int patience = 6;  // s; longer than MapTiles pauses between two requests for news
    const Situation before = situation_;
    situation_ = currentSituation();
    wantsNewsFor_ = before == situation_ ? std::max(0, wantsNewsFor_ - 1) : patience;
  }
  bool wantsNews() const override { return wantsNewsFor_ > 0; }

  Situation situation_;
  int wantsNewsFor_ = 0;  // how many more seconds the server is asked for news
  Sprite& name_ = label().find("name");
  Node& armyPlace_ = body().find("army");
  MapEffect army_{armyPlace_};
};

// The player's own bandits, in the layout of the rebels. While they rest, the time until they are back stands in place
// of their name.
class BanditTile : public TileNode {
 public:
  explicit BanditTile(WorldMapFloor& floor) : TileNode(floor, "RebelTile") {}

 private:
  void draw() override {
    Row event = ConfigDataManager::find(ConfigData::PanditMonsterConfig, info_.banditInfo->eventId);
    army_.show("rgb-diyin-qibing");
    title_ = TextWords::get(Words::levelAndName, event.num("lv"), event.text("name"));
    update();
  }

  void update() override {
    int64_t restSeconds = proxy<BanditDungeonProxy>().getRemainRestTime(info_.banditInfo->id);
    flag_.setVisible(restSeconds == 0);
    if (restSeconds == 0) {
      setName(name_, title_, ColorUtils::MAP_NAME_COLOR_ENEMY);
    } else {
      // 休整中 {}
      setName(name_, TextWords::get(319, TimeUtils::getStandardFormatTimeString4(restSeconds)),
              ColorUtils::wordTitleColor);
    }
  }

  Sprite& name_ = label().find("name");
  Node& flag_ = name_.find("flag");
  Node& armyPlace_ = body().find("army");
  MapEffect army_{armyPlace_};
  std::string title_;
};

template <class T>
std::unique_ptr<TileNode> makeTile(WorldMapFloor& floor) {
  return std::make_unique<T>(floor);
}

}  // namespace

std::unique_ptr<TileNode> TileNode::make(WorldTileType kind, WorldMapFloor& floor) {
  switch (kind) {
    case WorldTileType::Building:
      return makeTile<CityTile>(floor);
    case WorldTileType::Resource:
      return makeTile<ResourceTile>(floor);
    case WorldTileType::Rebels:
      return makeTile<RebelTile>(floor);
    case WorldTileType::BanditDungeon:
      return makeTile<BanditTile>(floor);
    case WorldTileType::City:
      return makeTile<LordCityTile>(floor);
    case WorldTileType::CityWar:
      return makeTile<TownTile>(floor);
    case WorldTileType::EmperorCity:
      return makeTile<EmperorTile>(floor);
    case WorldTileType::Empty:
      break;
  }
  return makeTile<GroundTile>(floor);
}
