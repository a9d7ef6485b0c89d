// The heroes that the player owns, the pieces that heroes are made of, and the formations that the army has learnt.
// Experience cards are heroes of a kind: they wait in stacks to be fed to the others.
//
// Heroes and pieces change only by what the server delivers, before or after its answer. Until then the model remembers
// what was given away, so that nothing can be given twice.
#pragma once
#include <array>

#include "framework/table.h"
#include "game/effect_turn.h"
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"
#include "platform/core/color.h"

struct StrategicsInfo {
  int strategicsId = 0, strategicsLv = 0;
  FIELDS(strategicsId, strategicsLv)
};
struct HeroInfo {
  int64_t heroDbId = 0;
  int heroId = 0;  // his kind; 0 or below: gone
  int heroLv = 0, heroExp = 0, heroStar = 0;
  int heroPosition = 0;                             // his place in the lineup, 1 to 6; 0: he has none
  int num = 0;                                      // 1, or how many cards a stack of experience cards holds
  std::vector<StrategicsInfo> strategicsInfo = {};  // his war arts
  // Whether it is the same hero, whatever he has learnt since.
  bool operator==(const HeroInfo& o) const { return heroDbId == o.heroDbId; }
  FIELDS(heroDbId, heroId, heroLv, heroExp, heroStar, heroPosition, num, strategicsInfo)
};
struct HeroPlace {
  int64_t heroId = 0;  // the hero's heroDbId
  int position = 0;    // in the lineup; 0: outside
  FIELDS(heroId, position)
  bool operator==(const HeroPlace&) const = default;
};
struct HeroUse {
  int64_t heroId = 0;  // the heroDbId of the one that is fed to another
  int num = 0;
  FIELDS(heroId, num)
};
struct FormationInfo {
  int formationId = 0, formationLv = 0;
  FIELDS(formationId, formationLv)
};

// The reveal of heroes who have just joined.
struct HeroGetOpen {
  EffectTurn turn = {};  // ends when the player has seen them: then other effects can play
};
// Who is to be trained. If the screen is opened from the lineup, the player leafs through the lineup only.
struct HeroTrainOpen {
  int64_t heroDbId = 0;
  bool isLineup = false;
};
// What a hero leaves behind when the player resolves him, which means to let him go for goods.
struct HeroResolvePreview {
  int64_t heroDbId = 0;
  std::vector<RewardItem> gives;
};
struct TreasureAdvance {  // a treasure's slot has risen
  int rs = 0, time = 0;   // time: how many attempts it took
  FIELDS(rs, time)
};

namespace AppEvent {
inline constexpr Event<> PROXY_HERO_UPDATE_INFO;
inline constexpr Event<> PROXY_HEROPIECE_UPDATE_INFO;
inline constexpr Event<> PROXY_HEROSZ_UPDATE_VIEW;       // a hero has joined the lineup or left it
inline constexpr Event<> PROXY_HERO_LVUPDATE;            // training was refused
inline constexpr Event<> PROXY_HEROZF_UPDATE_VIEW;       // formations have changed
inline constexpr Event<int> PROXY_HERO_POS_CHANGE;       // the answer to moveHeroes has come; tells its rs
inline constexpr Event<int64_t> PROXY_HERO_POS_RESOLVE;  // the hero of that heroDbId was resolved
inline constexpr Event<HeroResolvePreview> PROXY_HERO_SHOW_RESOLVE;
inline constexpr Event<int> PROXY_TREASURE_ADVANCE_SUCCESS;  // a treasure's slot has risen, after this many attempts
}  // namespace AppEvent

class HeroProxy final : public BasicProxy {
 public:
  enum Type { HERO, EXP_CARD };                     // `type` of HeroConfig
  static constexpr int ITEM_COUNT = 6;              // how many places the lineup has
  static constexpr int INSTEAD_HERO_PEICE_ID = 28;  // a piece that stands in for any hero's own at star-up

  HeroProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override { updateRedPoint(); }
  void resetAttr() override;

  const std::map<int64_t, HeroInfo>& getAllHeroData() const { return heroes_.all(); }
  const HeroInfo* getInfoById(int64_t heroDbId) const { return heroes_.find(heroDbId); }
  const HeroInfo* getHeroInfoWithPos(int position) const;
  std::vector<HeroInfo> getHeroByType(Type type) const;
  std::vector<HeroInfo> getUnAddHero() const;  // heroes outside the lineup
  // How many heroes and stacks of cards are outside the lineup: the hall needs a place for each of them.
  int getAllHeroNum() const;
  int getHeroNumById(int heroId) const;  // how many there are of this kind, those in stacks included
  // How many heroes of this kind have this many stars, without the one of `exceptDbId`.
  int getHeroNumByType(int heroId, int star, int64_t exceptDbId = 0) const;
  const HeroInfo* getHeroDataWithTypeId(int heroId) const;  // the one with the most stars, or null
  bool findHeroWithTypeId(int heroId) const { return getHeroDataWithTypeId(heroId); }
  bool isCanWorkOut(const HeroInfo& hero) const;  // there is another of his kind, so this one may be resolved
  int getFreeNum(const HeroInfo& hero) const;     // how many of the stack haven't been given away
  static bool isExpCar(const HeroInfo& hero);     // it is an experience card, not a hero
  // Whether something that was won is a hero, and no experience card. Then he is shown on a screen of his own.
  static bool isHero(const RewardItem& won);
  static Row getHeroConfigInfo(int heroId);
  static Row getStarConfig(const HeroInfo& hero, int star);
  struct HeroName {
    std::string name;
    Color color;
  };
  static HeroName getHeroName(int heroId);
  HeroName getHeroNameByPos(int position) const;  // who stands at that place of the lineup

  std::array<bool, ITEM_COUNT> getUnlockPos() const;
  int getCanAddCount() const;  // how many open places of the lineup have no hero

  // Pieces have the id of the hero that they make.
  const std::map<int, int>& getHeroPiece() const { return pieces_.all(); }
  int getHeroPieceNumByID(int typeId) const { return pieces_.numOf(typeId); }
  const std::map<int, int>& getAllFormation() const { return formations_; }  // their levels, by formationId
  int getFormationById(int formationId) const;                               // 0: not learnt

  // Whether the hero has the level, and the player the goods, that the next star takes.
  bool isCanStarUp(const HeroInfo& hero) const;
  // From this level on a hero can gain stars, and the war arts that come with them. Each star asks for its own level,
  // too.
  static constexpr int STAR_UP_LEVEL = 20;
  bool isReadyForStar(const HeroInfo& hero) const { return hero.heroLv >= STAR_UP_LEVEL && isCanStarUp(hero); }
  int getExpCardNum() const;

  // A hero who joins is shown until the player has confirmed him. If the link or the client ends before that, he is
  // shown again after the next login.
  void showNewcomers();
  void noteMissed(int heroId);          // the newest hero of this kind joined unseen, and is to be shown, too
  const HeroInfo* getNewcomer() const;  // the next one to be shown; null: there is none
  void confirm(int64_t heroDbId);       // also resolves him if there is another of his kind, which makes room

  // Requests. They return false if another one is under way.
  bool setHeroPosition(const HeroPlace& place);
  bool moveHeroes(const std::vector<HeroPlace>& places);
  bool feedHero(int64_t heroDbId, const HeroUse& food);
  bool starUp(int64_t heroDbId, bool useSuper);  // useSuper: takes pieces that stand in for his own
  bool raiseFormation(int formationId);          // one that is learnt already: barracks teach new ones
  bool raiseStrategics(int64_t heroDbId, int strategicsId);
  // Tries to raise a treasure slot of a place of the lineup. isRepeated: several times, one after another.
  bool advanceTreasure(int position, int slot, bool isRepeated);
  bool compoundHero(int pieceId);
  bool resolveHero(int64_t heroDbId);
  bool sellExpCard(int64_t heroDbId);
  // Requests that cost nothing are always sent.
  void previewResolve(int64_t heroDbId);
  void tellPokedexVisit() const;

  void updateRedPoint() const;

  // Deliveries.
  void updateHeroInfo(const std::vector<HeroInfo>& infos);
  void updateHeroPieceInfos(const std::vector<PieceInfo>& infos);

  // ---- What a hero is worth (hero_worth.cpp).

  struct Attr {
    const char* text = "";     // its name
    double base = 0, add = 0;  // add: what the hero would gain
  };
  using Attrs = std::array<Attr, 6>;
  static Attrs getHeroAllAttr(const HeroInfo& hero);  // life and attack of all his men; rates in 1/10000
  static Attrs getAttrsPerMan(const HeroInfo& hero);  // life and attack in 1/100; rates in 1/10000
  // The same as getHeroAllAttr, with what the treasures of a place of the lineup add.
  static Attrs getAttrsWithTreasures(const HeroInfo& hero, int position);
  struct LevelUp {
    Attrs attrs;
    int levels = 0;
  };
  static LevelUp getHeroLvUpAttr(const HeroInfo& hero, int64_t addExp);
  static Attrs getHeroStarUpAttr(const HeroInfo& hero);  // nothing to add at the highest star
  static int getNextLvExp(const HeroInfo& hero);         // 0: there is no next level
  static int getEachEatenExp(const HeroInfo& hero);      // experience that he gives when fed to another hero
  static std::string getIconPath(int slot);              // of the attributes, from 0

  static double calculateHeroFight(const HeroInfo& hero, Id adviser = {});  // an adviser brings him more men
  double getHeroFight(int position, Id adviser = {}) const;                 // 0 where nobody stands
  static int getFirstnumFromData(const HeroInfo& hero);  // what he adds to the team's first-attack value
  int getFirstnum(int position) const;
  static int getHeroCommandNumWithData(const HeroInfo& hero);  // how many men he adds to every troop of an army
  int getHerosCommand() const;                                 // of the whole lineup

  static bool heroIsMaxLv(const HeroInfo& hero);
  static int highestLevel(int heroId, int64_t lordLevel);  // how far his kind and the lord's level let him rise
  static bool isCanGrow(const HeroInfo& hero);             // he is below that level

  // What the server is asked, and what it tells by itself.
  enum Command {
    PLACE_HERO = 300000,
    TRAIN_HERO = 300001,
    RAISE_FORMATION = 300002,
    RAISE_STRATEGICS = 300003,
    FORMATIONS_CHANGED = 300004,
    MOVE_HEROES = 300005,
    ADVANCE_TREASURE = 300006,
    TELL_POKEDEX_VISIT = 300007,
    COMPOUND_HERO = 300100,
    RESOLVE_HERO = 300101,
    PREVIEW_RESOLVE = 300102,
    SELL_EXP_CARD = 300103,
  };

 private:
  struct Formations {
    std::vector<FormationInfo> formationInfo;
    FIELDS(formationInfo)
  };
  struct FormationAnswer {
    int rs = 0, Id = 0;
    FIELDS(rs, Id)
  };
  struct PreviewAnswer {
    int rs = 0;
    std::vector<RewardItem> cr;
    FIELDS(rs, cr)
  };
  // Sends a request that gives away a hero or some cards, and counts them as given. If it is refused, takeBack counts
  // them as owned again.
  template <int Command, class T>
  bool giveAway(const HeroUse& given, const T& body);
  void takeBack(const HeroUse& refused);
  void onPositionResp(const ResultAnswer& answer, const HeroPlace& place);
  void onTrainResp(const ResultAnswer& answer, const HeroUse& food);
  void onFormationResp(const FormationAnswer& answer);
  void onFormationsPush(const Formations& push);
  void onResolveResp(const ResultAnswer& answer, const HeroUse& resolved);
  bool noteNewcomers(const std::vector<HeroInfo>& delivered);  // returns whether somebody new is among them
  void storeNewcomers() const;                                 // on the device
  void onPreviewResp(const PreviewAnswer& answer, const IdRequest& asked);
  void forgetRequests() override { givenAway_.clear(); }

  HeldRecords<&HeroInfo::heroDbId, &HeroInfo::heroId> heroes_;
  std::vector<int64_t> newcomers_;  // their heroDbIds, in the order in which they joined
  bool areHeroesKnown_ = false;     // from an earlier snapshot
  HeldCounts pieces_;
  std::map<int, int> formations_;

  // How many heroes or cards were given away, by heroDbId, until the server has delivered what is left.
  std::map<int64_t, int> givenAway_;
};
