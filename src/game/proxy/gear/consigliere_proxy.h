// The advisers that the player has recruited; tables and events also call them counsellors or `consigliere`. One of
// them may lead a team: its posts then hold more soldiers. Others hold the posts of the interior, each of which
// improves something in the city; names call these `Foreign`. Six advisers of a quality can be merged into one of the
// next (`advance`). One who isn't needed is resolved: he leaves items behind.
//
// They change only by what the server delivers.
#pragma once
#include "framework/table.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/holdings.h"

struct AdviserInfo {
  Id id = {};
  int typeId = 0;  // 0: he is gone
  int lv = 0;      // his stars
  int pos = 0;     // his post; 0: he is free; below 0: he is busy with something else
  FIELDS(id, typeId, lv, pos)
};

enum class Recruit { GOLD = 1, SILVER };  // what the player pays for recruits

struct RecruitCostInfo {  // a price of 0 is free
  int onceprice = 0, fiveprice = 0;
  FIELDS(onceprice, fiveprice)
};
struct RecruitPrice {
  int64_t full = 0, charged = 0;  // `charged` is less than `full` while an activity lowers the price
  bool isFree() const { return full == 0; }
};

struct RecruitAnswer {
  int rs = 0;
  Recruit type{};
  std::vector<int> getids{};  // the kinds of the new advisers
  std::vector<RecruitCostInfo> costInfos{};
  FIELDS(rs, type, getids, costInfos)
};
struct ResolveAnswer {
  int rs = 0;
  std::vector<int> qualities = {};  // whose free advisers were all resolved; empty: a single adviser was
  FIELDS(rs)
};
struct AdvanceAnswer {
  int rs = 0, newid = 0;  // newid: the kind of the adviser who has come; 0: nobody
  FIELDS(rs, newid)
};
struct OneKeyAnswer {  // all free advisers of a quality were merged into these kinds
  int rs = 0;
  std::vector<int> newids;
  FIELDS(rs, newids)
};

namespace AppEvent {
inline constexpr Event<std::vector<AdviserInfo>> PROXY_GET_CONINFO;  // advisers have changed; tells who is new
inline constexpr Event<> PROXY_UPDATE_BUY_VIEW;                      // prices have changed
// The answers to requests, granted or refused:
inline constexpr Event<RecruitAnswer> PROXY_CONSIGRECRUIT;
inline constexpr Event<AdvanceAnswer> PROXY_ADVANCED;
inline constexpr Event<OneKeyAnswer> PROXY_ONEKEY;
inline constexpr Event<ResultAnswer> PROXY_UPGRADE;  // to starUp
inline constexpr Event<ResolveAnswer> PROXY_RESOLVE;
inline constexpr Event<ResultAnswer> PROXY_CONSIGRE_FOREIGN;         // to appoint
inline constexpr Event<ResultAnswer> PROXY_CONSIGRE_FOREIGN_RELIEV;  // to relieve
}  // namespace AppEvent

class ConsigliereProxy final : public BasicProxy {
 public:
  static constexpr int MOST_STARS = 3;
  static constexpr int MERGED = 6;       // how many advisers are merged into one of the next quality
  static constexpr int BEST_MERGED = 4;  // the best quality that can be merged, or appointed to a post

  ConsigliereProxy();
  void initSyncData(const Message& snapshot) override;
  void resetCountSyncData() override;
  void resetAttr() override;
  void onNewInfoResp(const std::vector<AdviserInfo>& infos);

  const std::map<Id, AdviserInfo>& getAdvisers() const { return advisers_.all(); }
  const AdviserInfo* getInfoById(Id id) const { return advisers_.find(id); }
  const AdviserInfo* getInfoByTypeId(int typeId) const;
  const AdviserInfo* getPosInfoByPos(int post) const;
  bool isFreeAdviser(Id id) const;
  // Advisers who hold posts come first, by post; then the free ones, the best kinds first.
  std::vector<AdviserInfo> getAllInfo() const;
  std::vector<AdviserInfo> getFreeInfos() const;
  std::vector<AdviserInfo> getForeignSelectList() const;              // who can be appointed to a post
  std::vector<AdviserInfo> getFreeInfosOfQuality(int quality) const;  // the least valuable first

  // Tables. The level row has what rises with the stars: command, fightrank, firstnum, property, resolve, skillID.
  static Row getDataById(int typeId);
  static Row getLvData(int typeId, int lv);        // none for a star that his kind can't reach
  static Row getLvDataOrBase(int typeId, int lv);  // for a star that his kind can't reach: the kind's own row
  static std::vector<Row> getAllSortConsig();      // all kinds, the best first
  // What an adviser improves in a post: "+15%".
  static std::string getForeignAddVul(int typeId, int post);

  // Recruiting.
  RecruitPrice getPrice(Recruit kind, int num) const;  // num: 1 or 5 recruits
  int getFreeRecruits() const;                         // for how many kinds of payment one recruit is free now
  int getRecruited() const { return recruited_; }      // draws since the client was started: tells offers apart
  bool getFreeState() const;                           // the building is open, and a recruit free

  // How many more soldiers each post of an adviser's team holds. 0 without him.
  static int getAdviserCommand(int typeId, int lv) { return getLvDataOrBase(typeId, lv).num("command"); }
  int getAdviserCommand(Id id) const;
  // The seconds that an adviser's team takes for a way: less than the `seconds` of other teams.
  static int getMarchTime(int seconds, int typeId, int lv);
  int getMarchTime(int seconds, Id id) const;
  int getMaxCommandAdvicer() const;     // the highest getAdviserCommand of all
  Id getMaxConsu() const;               // the best free one, for teams that the game fills by itself; zero: none
  double getAdviserFight(Id id) const;  // what he adds to each post of his team
  int getAdviserFirstnum(Id id) const;  // what he adds to its first-attack value

  // Requests. They return false if another one is under way.
  bool recruit(Recruit kind, int num);
  bool advance(const std::vector<Id>& ids, int quality);
  bool advanceAll(int quality);  // as many as can be merged
  bool starUp(Id id);
  bool resolve(Id id);
  bool resolveAll(const std::vector<int>& qualities);  // all free advisers of these qualities
  bool appoint(Id id, int post);
  bool relieve(int post);

  // What the server is asked, and what it tells by itself.
  enum Command {
    ADVISERS_CHANGED = 260000,
    ADVANCE = 260001,
    STAR_UP = 260002,
    RESOLVE = 260003,
    PRICES_CHANGED = 260004,
    RECRUIT = 260005,
    ADVANCE_ALL = 260006,
    APPOINT = 260007,
    RELIEVE = 260008,
  };

 private:
  template <int Command, class A>
  void passAnswerOn(const Event<A>& event);
  void setCosts(const std::vector<RecruitCostInfo>& costs);
  bool areAllKnownOrSay() const;
  std::vector<AdviserInfo> selectSorted(const std::function<bool(const AdviserInfo&)>& fits) const;

  HeldRecords<&AdviserInfo::id, &AdviserInfo::typeId> advisers_;
  std::vector<RecruitCostInfo> costs_;  // by Recruit
  int recruited_ = 0;
};
