// The members of the player's own legion: their jobs, who comes and who goes, and what it says of itself.
#include <fmt/format.h>

#include "game/given_name.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/share_proxy.h"
#include "server/modules/legion/legions.h"
#include "server/modules/social/chat.h"

namespace {

using enum LegionProxy::Command;

enum Refusal { NOT_ALLOWED = -2, GONE = -3, FULL = -4, CROWDED = -5 };

Json changeMember(Legions& legions, const std::string& id, int type) {
  enum { EXPEL = 1, HAND_OVER, LEAVE };
  Json* who = legions.member(id);
  if (!who) return {{"rs", GONE}};

  Json answer{{"rs", 0}, {"id", id}, {"type", type}, {"info", Json::array()}};
  if (type == LEAVE) {
    if (id != legions.playerId()) return {{"rs", NOT_ALLOWED}};
    if (legions.job() == Legions::LEADER && legions.members.size() > 1) return {{"rs", NOT_ALLOWED}};
    legions.leave();
    return answer;
  }

  int job = who->at("job");
  int needed = type == HAND_OVER ? Legions::LEADER : std::max<int>(job + 1, Legions::DEPUTY);
  if (legions.job() < needed) return {{"rs", NOT_ALLOWED}};
  if (type == EXPEL) {
    legions.reportDeed(LegionNewsInfo::EXPELLED,
                       {{"info1", {{"name", who->at("name")}}}, {"info2", {{"name", legions.player.name()}}}});
    std::erase_if(legions.members, [&](const Json& member) { return member["id"] == id; });
    legions.world.cast.setLegion(id, "");
    return answer;
  }

  (*who)["job"] = Legions::LEADER;
  legions.own()->leader = legions.world.cast.find(id);
  Json& own = *legions.member(legions.playerId());
  own["job"] = Legions::MEMBER;
  answer["info"] = Json::array({own, *who});
  return answer;
}

Json setJob(Legions& legions, const Json& request) {
  constexpr int resigns = 2;
  std::string id = request["id"];
  Json* who = legions.member(id);
  if (!who) return {{"rs", GONE}};

  bool isResignation = request["type"] == resigns;
  int job = isResignation ? int(Legions::MEMBER) : request["job"].get<int>();
  const bool mayAppoint = legions.job() == Legions::LEADER && job < Legions::LEADER;
  const bool isAllowed = isResignation ? id == legions.playerId() : mayAppoint;
  if (!isAllowed) return {{"rs", NOT_ALLOWED}};

  constexpr int most = 3;
  if (job <= LegionProxy::CUSTOM_JOBS &&
      std::ranges::count_if(legions.members, [&](const Json& member) { return member["job"] == job; }) >= most)
    return {{"rs", CROWDED}};

  (*who)["job"] = job;
  return {{"rs", 0}, {"type", request["type"]}, {"id", id}, {"job", job}, {"info", Json::array({*who})}};
}

constexpr int kApproves = 1, kRefuses = 2;

Json decide(Legions& legions, const std::string& id, bool isWelcome) {
  auto application =
      std::ranges::find_if(legions.applications, [&](const Json& waiting) { return waiting["id"] == id; });
  if (application == legions.applications.end()) return {{"rs", GONE}};
  if (!legions.isOfficer()) return {{"rs", NOT_ALLOWED}};

  Json answer{{"rs", 0}, {"id", id}, {"type", isWelcome ? kApproves : kRefuses}, {"memberInfo", Json::array()}};
  if (isWelcome) {
    if (int(legions.members.size()) >= Legions::mostMembers(legions.own()->level)) return {{"rs", FULL}};
    legions.welcome(*legions.world.cast.find(id));
    legions.updateMembers();
    answer["memberInfo"].push_back(*legions.member(id));
  }

  legions.applications.erase(application);
  return answer;
}

Json edit(Legions& legions, const Json& request) {
  if (legions.job() != Legions::LEADER) return {{"rs", NOT_ALLOWED}};

  Legions::Legion& own = *legions.own();
  own.joinType = request.value("joinType", own.joinType);
  own.leastLevel = request.value("joinCond1", own.leastLevel);
  if (request.contains("joinCond2")) own.leastCapacity = number(request["joinCond2"]);
  own.notice = request.value("notice", own.notice);
  legions.affiche = request.value("affiche", legions.affiche);

  Json answer = request;
  answer["rs"] = 0;
  return answer;
}

}  // namespace

void addMemberRules(World& world, std::shared_ptr<Legions> legions) {
  legions->on(GET_OWN_LEGION, [legions](const Json&) {
    Json members = legions->membersNow();
    return Json{{"rs", 0}, {"memberInfos", members}, {"mineInfo", legions->mineInfo()}};
  });
  legions->on(CHANGE_MEMBER,
              [legions](const Json& request) { return changeMember(*legions, request["id"], request["type"]); });

  legions->on(GET_APPLICATIONS, [legions](const Json&) {
    return Json{{"rs", 0}, {"applyInfos", legions->isOfficer() ? Json(legions->applications) : Json::array()}};
  });
  legions->on(DECIDE_APPLICATION,
              [legions](const Json& request) { return decide(*legions, request["id"], request["type"] == kApproves); });
  legions->on(REFUSE_ALL, [legions](const Json&) {
    if (!legions->isOfficer()) return Json{{"rs", NOT_ALLOWED}};
    legions->applications.clear();
    return Json{{"rs", 0}};
  });
  legions->on(GET_APPLICATION_COUNT, [legions](const Json&) {
    return Json{{"rs", 0}, {"num", legions->isOfficer() ? legions->applications.size() : 0}};
  });

  world.onPartial(EDIT_SETTINGS, [legions](const Json& request) {
    return legions->isIn() ? edit(*legions, request) : Json{{"rs", Legions::IN_NONE}};
  });
  legions->on(RENAME_JOBS, [legions](const Json& request) {
    if (legions->job() != Legions::LEADER) return Json{{"rs", NOT_ALLOWED}};

    constexpr int unfit = -3, longest = 4;
    const Json& infos = request["infos"];
    for (const Json& job : infos) {
      const std::string name = job["name"];
      const bool isNew = name != legions->jobNames[job["index"]];
      if (isNew && faultOf(name, {.least = 0, .most = longest}) != NameFault::NONE) return Json{{"rs", unfit}};
    }

    for (const Json& job : infos) legions->jobNames[job["index"]] = job["name"].get<std::string>();
    return Json{{"rs", 0}, {"infos", infos}};
  });
  legions->on(SET_JOB, [legions](const Json& request) { return setJob(*legions, request); });

  // A call for recruits stands in the world's chat and leads to the list of legions. Soon somebody heeds it.
  legions->on(RECRUIT, [&world, legions](const Json&) {
    constexpr int heededAfter = 8;
    world.after(heededAfter, [legions] {
      if (!legions->isIn()) return;
      legions->letApply();
      legions->tellApplications();
    });

    std::string words = fmt::format(
        "{{{{txt = '{}广招贤才，欢迎加入！'}}, {{txt = '[查看同盟]', color = '#ff8a2b', isUnderLine = 1}}}}",
        legions->own()->name);
    Json call{{"rs", 0},
              {"shareType", ChatChannel::WORLD},
              {"type", ChatShareType::RECRUIT_TYPE},
              {"chat", chatLine(world, world.player.name(), ChatChannel::WORLD, words)}};
    rememberShown(world, call);  // for later logins
    world.push(ShareProxy::SHARE, call);
    return Json{{"rs", 0}};
  });

  legions->on(DISSOLVE, [legions](const Json&) {
    if (legions->job() != Legions::LEADER) return Json{{"rs", NOT_ALLOWED}};
    if (int(legions->members.size()) > LegionProxy::mostToDissolve) return Json{{"rs", CROWDED}};
    legions->leave();
    return Json{{"rs", 0}};
  });
}
