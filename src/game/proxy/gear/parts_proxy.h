// Ordnance: gear for the soldiers of an arm, one part in each of its eight places. A part can be strengthened and
// remoulded, and a violet one can evolve into the next better kind. Parts are made of pieces and resolved into
// materials. Spar is a crystal that buys pieces and materials.
//
// Nearly all of it changes only by what the server delivers: the player is told that such a request has succeeded once the
// part itself has arrived. Taking a part off and exchanging spar change the model with the answer.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct OrdnanceInfo {
  int64_t id = 0;
  int typeid_ = 0;  // its row in OrdnanceConfig; 0 or below: it is gone
  int type = 0;     // the arm that it is made for
  int part = 0;     // its place on that arm
  int quality = 0;
  int strgthlv = 0, remoulv = 0;  // how many times it was strengthened and remoulded
  int position = 0;               // 1: it is worn
  int strength = 0;               // by how much it strengthens its arm, as the server rates it
  FIELDS(id, typeid_, type, part, quality, strgthlv, remoulv, position, strength)
  bool operator==(const OrdnanceInfo&) const = default;
};

// What parts add to each soldier, in hundredths.
struct PartsBonus {
  enum Kind { LIFE, ATTACK, PROTECTION, PUNCTURE };
  Kind kind{};
  int64_t amount = 0;
  bool isRate() const { return kind == LIFE || kind == ATTACK; }
  std::string name() const;                          // 生命加成
  std::string shortName() const;                     // 生命
  std::string text() const { return text(amount); }  // "1.75%", "0.9"
  std::string text(int64_t hundredths) const;        // another amount of the same bonus
};

// An attempt to strengthen a part. Each stone that is used makes success likelier.
struct PartsTried {
  int64_t id = 0;
  int rs = 0, stones = 0;
};

// A new part has taken the place of an old one.
struct PartsEvolved {
  int64_t from = 0, into = 0;  // their ids
};

struct SparAnswer {
  int rs = 0, typeId = 0;
  FIELDS(rs, typeId)
};

// Which part is to be improved; the panel's name says how.
struct PartsStrengthenOpen {
  int64_t id = 0;
  static constexpr auto INTENSIFY = "PartsIntensifyPanel", REMOULD = "PartsRemouldPanel", EVOLVE = "PartsEvolvePanel";
};

namespace AppEvent {
inline constexpr Event<> PARTS_UPDATE_INFO;        // other parts are owned or worn, or some were improved
inline constexpr Event<> PARTS_PIECE_CHANGE_INFO;  // pieces have changed
inline constexpr Event<> PARTS_SPAR_CHANGE_INFO;   // today's exchanges have changed
inline constexpr Event<> PARTS_REFUSED;            // a request was refused, or strengthening has failed
inline constexpr Event<PartsEvolved> PARTS_EVOLVED;
inline constexpr Event<PartsTried> PROXY_PARTS_STRENG;
inline constexpr Event<int64_t> PROXY_PARTS_CHANGE;  // the part of that id was remoulded
}  // namespace AppEvent

class PartsProxy final : public BasicProxy {
 public:
  static constexpr int PLACES = 8;
  static constexpr int HIGHEST_STRENGTHEN = 80, HIGHEST_REMOULD = 10;
  static constexpr int EVOLVING_QUALITY = 4, EVOLVING_REMOULD = 4;  // what a part needs to evolve
  static constexpr int STRENGTHEN_FAILED = -6;                      // an answer's `rs`: it was tried and paid for
  static constexpr int UNIVERSAL_PIECE = 301;                       // the piece that can replace any other one
  static constexpr int MATERIAL_PIECE = 2;                          // `type` of pieces that make no part by themselves

  static constexpr int SOURCE = 2;  // the adventure that drops ordnance

  PartsProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;
  void updateOrdnanceInfos(const std::vector<OrdnanceInfo>& infos);
  void updatePieceInfos(const std::vector<PieceInfo>& infos);

  // Parts.
  const std::map<int64_t, OrdnanceInfo>& getParts() const { return parts_.all(); }
  bool isHasOrdnance(int64_t id) const { return getInfoById(id); }
  const OrdnanceInfo* getInfoById(int64_t id) const { return parts_.find(id); }
  const OrdnanceInfo* getWorn(int type, int part) const;
  std::vector<OrdnanceInfo> getOrdnanceUnEquipInfos() const;          // the best first
  const OrdnanceInfo* getRecommendedParts(int type, int part) const;  // the best that lies ready for this place
  static Row getKind(const OrdnanceInfo& part);
  static std::vector<PartsBonus> getBonuses(const OrdnanceInfo& part);  // those that it has: two at most
  static bool canEvolve(const OrdnanceInfo& part);
  // What the worn parts of an arm add up to.
  std::array<PartsBonus, 4> getSums(int type) const;
  int64_t getStrength(int type) const;
  std::map<int, double> getSoldierTypePowerMap(int type) const;  // the same sums, by the attributes of SoldierDefine

  // Places.
  static std::vector<Row> getSoldierBaseInfo();  // the arms, as their pages follow each other
  static int getOpenLevel(int part);
  static bool isOpen(int part);
  bool isFillable(int type, int part) const;  // open and empty, and something lies ready for it
  bool checkPartsBuildTip() const;            // some place is fillable

  // Pieces.
  std::vector<PieceInfo> getPieceInfos() const;
  int getPieceNumByID(int typeId) const { return pieces_.numOf(typeId); }
  int getSparExchangeTimeByID(int offer) const { return exchanges_.numOf(offer); }  // how often it was taken today

  // Requests. They return false if another one is under way.
  bool pieceCompoundReq(int typeId);
  bool pieceResolveReq(const std::vector<int>& typeIds, bool isBatch);  // isBatch: all pieces of each kind, not one
  bool ordnanceEquipedReq(int64_t id);
  bool ordnanceUnwieldReq(int64_t id);
  bool ordnanceResolveReq(const std::vector<int64_t>& ids);
  bool ordnanceStrengthenReq(int64_t id, int stones);
  // Remoulding takes away some of the part's strengthening. An advanced one doesn't, but costs drawings, too.
  bool ordnanceRemouldReq(int64_t id, bool isAdvanced);
  bool ordnanceEvolveReq(int64_t id);
  bool sparExchangeReq(int offer);

  // What the server is asked.
  enum Command {
    COMPOUND = 130102,
    RESOLVE_PIECES = 130103,
    EQUIP = 130104,
    TAKE_OFF = 130105,
    RESOLVE = 130106,
    STRENGTHEN = 130107,
    REMOULD = 130108,
    EVOLVE = 130109,
    EXCHANGE_SPAR = 130110,
  };

 private:
  struct Subject {      // what a request is about; 0: not about such a thing
    int64_t id = 0;     // the part
    int newKind = 0;    // the kind of the part that is made
    int pieceKind = 0;  // the kind of pieces that are resolved
    int stones = 0;     // how many are used
  };
  struct GrantedRequest {
    Subject subject;
    int text = 0;  // says that it has succeeded
  };
  template <int Command>
  void onAnswer(int text);
  void onUnwieldResp(const ResultAnswer& answer, const Subject& about);
  void onStrengthenResp(const ResultAnswer& answer, const Subject& about);
  void onRemouldResp(const ResultAnswer& answer, const Subject& about);
  void onResolveResp(const ResultAnswer& answer, const Subject& about);
  void onExchangeResp(const SparAnswer& answer);
  void awaitDelivery(bool isGranted, const Subject& about, int text);
  void finishGranted();
  void forgetRequests() override { granted_.reset(); }
  void onPartsChange();

  HeldRecords<&OrdnanceInfo::id, &OrdnanceInfo::typeid_> parts_;
  HeldCounts pieces_, exchanges_;
  std::optional<GrantedRequest> granted_;  // its part has not arrived yet
};
