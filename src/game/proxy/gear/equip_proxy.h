// The generals who command the army's posts, the equipment that they wear, and what lies in the equipment house. In the
// names of functions, a `Soldier` is a piece of equipment. A general has souls: each level of a soul costs points,
// which his own levels bring, and raises an attribute by his potential.
//
// The server delivers changed generals and equipment apart from its answers, before or after them. Only a general's
// souls change with the answer, too.
#pragma once
#include <array>

#include "framework/table.h"
#include "game/player_power_define.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct EquipInfo {
  int64_t id = 0;
  int typeid_ = 0;  // 0: it is gone
  int type = 0;     // 1: a piece to wear; above 1: a voucher, which only feeds others
  int quality = 0, level = 0, exp = 0;
  int position = 0;    // the post of the general who wears it; 0: it lies in the house
  int upproperty = 0;  // the attribute that it raises; 0: it is a voucher
  bool isVoucher() const { return upproperty == 0; }
  FIELDS(id, typeid_, type, quality, level, exp, position, upproperty)
};
struct GeneralSoul {
  int id = 0, generallevel = 0, num = 0;  // the soul's own level, and the points that were spent on it
  FIELDS(id, generallevel, num)
};
struct GeneralInfo {
  int generalId = 0;
  int generalLevel = 0, exp = 0, command = 0;
  int potential = 0;  // as the server tells it; what his souls give follows GeneralsConfig instead
  int position = 0;   // 1 to 6; 0 while he commands nobody
  std::vector<GeneralSoul> generalSoul = {};
  FIELDS(generalId, generalLevel, exp, command, potential, position, generalSoul)
};
// Whose souls are to be shown.
struct EquipSoulOpen {
  int general = 0;
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_All_EQUIPS;
inline constexpr Event<> PROXY_UPDATE_ALL_HERO;            // generals have changed
inline constexpr Event<int64_t> PROXY_EQUIP_STRENGTHENED;  // the piece of that id
inline constexpr Event<int> PROXY_EQUIP_HOUSE;             // the house was enlarged; tells how much it holds now
inline constexpr Event<> PROXY_EQUIP_REFUSED;              // some request was refused
inline constexpr Event<int> PROXY_UPDATE_IMG_VIEW;         // the soul that has risen
inline constexpr Event<> PROXY_UPDATE_EQUIP_VIEW;          // souls were reset
}  // namespace AppEvent

struct HouseAnswer {
  int rs = 0, count = 0;  // how much it holds now
  FIELDS(rs, count)
};
struct SoulAnswer {
  int rs = 0, num = 0;  // the general's potential
  FIELDS(rs, num)
};

class EquipProxy final : public BasicProxy {
 public:
  static constexpr int POSITIONS = 6;  // the army's posts
  static constexpr int HOUSE = 0;      // the position of what nobody wears
  // A general wears one piece for each of these attributes. The screens lay out its places in this order.
  static constexpr std::array ATTRIBUTES{SoldierDefine::POWER_atkRate,   SoldierDefine::POWER_critRate,
                                         SoldierDefine::POWER_hitRate,   SoldierDefine::POWER_defRate,
                                         SoldierDefine::POWER_dodgeRate, SoldierDefine::POWER_hpMaxRate};
  static constexpr int PIECES = int(ATTRIBUTES.size());  // how many he can wear, which also make up a set
  using Bonuses = std::map<int, double>;                 // by attribute: 0.05 is 5 %

  EquipProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void updateAllEquips(const std::vector<EquipInfo>& infos);
  void updateAllGenerals(const std::vector<GeneralInfo>& infos);

  // Equipment.
  const std::map<int64_t, EquipInfo>& getEquips() const { return equips_.all(); }
  bool isHasEquip(int64_t id) const { return equips_.find(id); }
  const EquipInfo* getSoldierById(int64_t id) const { return equips_.find(id); }
  std::vector<EquipInfo> getEquipAllHome() const;               // in the house, the best first, vouchers last
  std::vector<EquipInfo> getSoldiersByPos(int position) const;  // what the general wears, or the HOUSE holds
  const EquipInfo* getWorn(int position, int attribute) const;
  // What the general could wear for this attribute instead of what he wears now.
  std::vector<EquipInfo> getSoldierByAttr(int attribute, int position) const;
  std::array<int, 3> getTaozhuang(int position) const;  // how many pieces of each set he wears
  static double getBonus(const EquipInfo& equip) { return getBonus(equip.quality, equip.level, equip.upproperty); }
  static double getBonus(int quality, int level, int attribute);
  static Row getLevelRow(int quality, int level);
  // The experience that another piece gains when it is strengthened by this one.
  static int getEatenExp(const EquipInfo& equip);

  // Generals.
  const GeneralInfo* getInfoById(int generalId) const { return generals_.find(generalId); }
  const GeneralInfo* getGeneralinfoByPos(int position) const;
  std::vector<GeneralInfo> getGeneralInfoByStoreHouse() const;  // who command nobody, those of the highest level first
  // The bonuses of a post by its equipment, a whole set, its general and his souls. `general` is null if it has none.
  Bonuses onGetSixAttrByPos(int position) const;
  static Bonuses sumOf(const std::vector<EquipInfo>& worn, const GeneralInfo* general);
  Bonuses getBonusOfGeneral(int generalId) const;  // what he gives himself, and his souls if the player has him
  static Bonuses getSoulBonuses(const GeneralInfo& general);  // what his souls give
  static int getPointsLeft(const GeneralInfo& general);       // how many can still be spent on his souls
  static int getOpenLevel(int position);                      // the level at which the player may place a general there
  static bool isOpen(int position);

  // Requests. They return false if another one is under way.
  bool wear(const EquipInfo& equip, int position);
  bool wearBest(int position);
  bool takeOff(int64_t id);
  bool strengthen(int64_t id, const std::vector<int64_t>& useids);
  bool exchange(int position, int other);  // each of the two posts gets all that the other has
  bool enlargeHouse();
  bool placeGeneral(int generalId, int position);
  bool feedGeneral(int generalId, int item);
  bool raiseSoul(int generalId, int soulId);
  bool resetSouls(int generalId);

  // What the server is asked.
  enum Command {
    STRENGTHEN = 130001,
    WEAR = 130002,
    TAKE_OFF = 130003,
    EXCHANGE = 130006,
    ENLARGE_HOUSE = 130007,
    PLACE_GENERAL = 290001,
    FEED_GENERAL = 290003,
    RAISE_SOUL = 290004,
    RESET_SOULS = 290005,
  };

 private:
  struct SoulToRaise {
    int generalId = 0, soulId = 0, levelBefore = 0;
  };
  // Tells the screens of a refusal. After any other answer `onGranted` is called, with what was asked.
  template <int Command, class A = ResultAnswer, class... Asked>
  void onAnswer(void (EquipProxy::*onGranted)(const A&, const Asked&...) = nullptr);
  void onStrengthened(const ResultAnswer&, const int64_t& id);
  void onHouseEnlarged(const HouseAnswer& answer);
  void onSoulRaised(const SoulAnswer& answer, const SoulToRaise& raised);
  void onSoulsReset(const ResultAnswer&, const int& generalId);

  HeldRecords<&EquipInfo::id, &EquipInfo::typeid_> equips_;
  HeldRecords<&GeneralInfo::generalId, &GeneralInfo::generalId> generals_;  // one of each kind
};
