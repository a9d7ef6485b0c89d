// What players say and show each other. The cast talks in both channels, answers the player and shows things.
#include "server/modules/social/chat.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/proxy/social/chat_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/proxy/social/share_proxy.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/world_layout.h"
#include "platform/core/clock.h"
#include "server/march_goal.h"
#include "server/modules/army/power.h"
#include "server/modules/debug/commands.h"
#include "server/modules/legion/legions.h"
#include "server/modules/player/honours.h"
#include "server/modules/social/mail.h"
#include "server/modules/social/news.h"
#include "server/modules/war/towns.h"
#include "server/modules/world/cities.h"

namespace {

using enum ChatProxy::Command;

// What the channels have said of late: a login tells it again.
struct Said {
  Json lines = Json::array();
};
// With whom the player has talked alone, and when they last did.
struct Partners {
  std::map<std::string, int64_t> all;  // by the player's id
};
struct Blocked {
  std::map<BlockedIn, std::vector<std::string>> ids;
};

// The player doesn't hear what another legion has said, nor those whom he has blocked.
bool isForPlayer(World& world, const Json& line) {
  if (isBlocked(world, BlockedIn::CHAT, line["playerId"])) return false;
  return line["type"] != int(ChatChannel::LEGION) ||
         (world.cast.ownLegion() && line.value("legionName", "") == world.player.legionName());
}

}  // namespace

Json chatLine(World& world, const std::string& name, ChatChannel channel, const std::string& text) {
  const Cast::Person* found = world.cast.find(name);
  const Cast::Person& who = found ? *found : world.cast.self();
  Json line = who.as({"playerId", "name", "iconId", "pendantId", "level", "vipLevel", "legionName"});

  if (int job = legionsOf(world).jobOf(who.playerId)) {
    line["legionJob"] = job;
  } else if (who.legion && who.legion->leader == &who) {
    line["legionJob"] = Legions::LEADER;
  }

  if (who.playerId == world.player.info["playerId"]) line.update(wornHonours(world));
  line.update({{"type", int(channel)}, {"context", text}, {"contextType", 1}, {"time", world.now()}});
  return line;
}

void rememberLine(World& world, const Json& line) {
  Json& lines = world.shared.of<Said>().lines;
  lines.push_back(line);
  auto isInSameChannel = [&line](const Json& other) { return other["type"] == line["type"]; };
  if (size_t(std::ranges::count_if(lines, isInSameChannel)) > ChatProxy::Max_Chat_Count)
    lines.erase(std::ranges::find_if(lines, isInSameChannel));
}

void sayInChannel(World& world, Json line) {
  int type = line["type"];
  rememberLine(world, line);
  if (!isForPlayer(world, line)) return;
  world.push(SAY, {{"rs", 0}, {"type", type}, {"chats", Json::array({std::move(line)})}});
}

void rememberShown(World& world, const Json& shown) {
  Json line = shown["chat"];
  line["shown"] = shown;
  rememberLine(world, line);
}

void whisper(World& world, const std::string& name, const std::string& text) {
  Json line = chatLine(world, name, ChatChannel::PRIVATE, text);
  if (!isForPlayer(world, line)) return;
  world.shared.of<Partners>().all[line["playerId"].get<std::string>()] = world.now();
  line["receivePlayerId"] = world.player.info["playerId"];
  world.push(PARTNER_WHISPERED, {{"chatInfo", line}});
}

bool isBlocked(World& world, BlockedIn where, const std::string& playerId) {
  return std::ranges::count(world.shared.of<Blocked>().ids[where], playerId) > 0;
}

bool isNameTaken(const World& world, const std::string& name) {
  return name == noticeName || world.cast.findOther(name);
}

namespace {

constexpr int kUnknown = -1, kListFull = -2, kRude = -2;

class Talk {
 public:
  explicit Talk(World& world) : world_(world) {}

  // At a login the last words of both channels are told, and with whom the player has talked.
  void tellAgain() {
    constexpr int pause = 45;
    const bool isFirst = world_.shared.of<Said>().lines.empty();
    if (isFirst) makeUpPast();

    world_.after(0, [this, isFirst] {
      Json lines = Json::array(), partners = Json::array();
      auto tellLines = [this, &lines] {
        if (!lines.empty()) world_.push(SAY, {{"rs", 0}, {"chats", std::exchange(lines, Json::array())}});
      };

      for (const Json& line : world_.shared.of<Said>().lines) {
        if (!isForPlayer(world_, line)) continue;
        if (!line.contains("shown")) {
          lines.push_back(line);
          continue;
        }
        tellLines();
        world_.push(ShareProxy::SHARE, line["shown"]);
      }
      tellLines();

      for (const auto& [id, time] : allPartners()) {
        Json partner = world_.cast.find(id)->as({"playerId", "name", "legionName", "iconId"});
        partner["time"] = time;
        partners.push_back(partner);
      }
      if (!partners.empty()) world_.push(PARTNERS_LISTED, {{"privatePlayers", partners}});

      beginNews(world_);
      if (isFirst) show();
    });

    if (!hasBegun_) world_.after(pause, [this] { goOn(); });
    hasBegun_ = true;
  }

  Json say(const Json& request) {
    constexpr int answersAfter = 3;
    const ChatChannel channel = request["type"];
    std::string text = request["context"];

    if (isCommand(text)) return {{"rs", obey(world_, text) ? 0 : kUnknown}};
    if (text.find("草包") != text.npos) return {{"rs", kRude}};

    // The goal in CentralPlainsMissionConfig names the channel.
    if (channel == ChatChannel::LEGION) world_.player.did(Player::TALK_TO_LEGION, int(channel));
    if (channel == ChatChannel::WORLD) world_.player.did(Player::TALK_TO_WORLD);

    Json line = chatLine(world_, world_.player.name(), channel, text);
    if (request["contextType"] == ChatInfo::VOICE)
      for (const char* field : {"contextType", "chatClientId", "audioSec"}) line[field] = request[field];
    rememberLine(world_, line);

    world_.after(answersAfter, [this, channel] {
      const Json other = nextLine(channel);  // whoever would have said it answers the player instead
      if (other.is_null()) return;
      std::string reply = pick("replies", replies_);
      sayInChannel(world_,
                   chatLine(world_, other["name"], channel, fmt::format(fmt::runtime(reply), world_.player.name())));
    });

    return {{"rs", 0}, {"type", int(channel)}, {"chats", Json::array({line})}};
  }

  Json whisper(const Json& request) {
    constexpr int answersAfter = 4;
    const Cast::Person* to = world_.cast.findOther(request["playerId"]);
    if (!to) return {{"rs", kUnknown}};
    allPartners()[to->playerId] = world_.now();
    world_.after(answersAfter, [this, name = to->name] { ::whisper(world_, name, pick("whispers", whispers_)); });
    return {{"rs", 0}};
  }

  // With whom the player has talked or exchanged letters of late.
  Json contacts() const {
    constexpr size_t most = 6;
    std::map<std::string, int64_t> all = allPartners();
    for (const Json& mail : world_.player.part(MAILS)) {
      const int type = mail["type"];
      const Cast::Person* who = world_.cast.findOther(mail.value("name", ""));
      if (!who || (type != MailShortInfo::SENT && type != MailShortInfo::RECEIVED)) continue;
      int64_t& last = all[who->playerId];
      last = std::max(last, mail["createTime"].get<int64_t>());
    }

    std::vector<std::pair<int64_t, std::string>> latest;
    for (const auto& [id, time] : all) latest.emplace_back(time, id);
    std::ranges::sort(latest, std::greater());
    latest.resize(std::min(latest.size(), most));

    Json infos = Json::array();
    for (const auto& [time, id] : latest) infos.push_back(world_.cast.find(id)->as({"playerId", "name", "iconId"}));
    return {{"rs", 0}, {"infos", infos}};
  }

  Json block(BlockedIn where, const std::string& id) {
    if (!world_.cast.findOther(id)) return {{"rs", kUnknown}};
    auto& list = blockedIn(where);
    if (int(list.size()) == BlockedPlayers::most) return {{"rs", kListFull}};
    if (!isBlocked(world_, where, id)) list.push_back(id);
    return {{"rs", 0}};
  }
  Json unblock(BlockedIn where, const std::string& id) {
    std::erase(blockedIn(where), id);
    return {{"rs", 0}};
  }
  Json blockList(BlockedIn where) {
    Json infos = Json::array();
    for (const std::string& id : blockedIn(where))
      infos.push_back(world_.cast.find(id)->as({"playerId", "name", "iconId", "level"}));
    return {{"rs", 0}, {"infos", infos}};
  }

  Json voice(const Json& request) const {
    return {{"rs", 0}, {"chatClientId", request["chatClientId"]}, {"context", lines("voice")}, {"audioSec", 1}};
  }

 private:
  // What was said in the minutes before the first login.
  void makeUpPast() {
    constexpr int lines = 8, pause = 60;
    for (int i = 0; i < lines; ++i) {
      Json line = nextLine(i % 2 ? ChatChannel::LEGION : ChatChannel::WORLD);
      if (line.is_null()) continue;
      line["time"] = world_.now() - pause * (lines - i);
      rememberLine(world_, line);
    }
  }
  // The first login also brings news of a fallen town, a hero whom somebody shows, and a whistle as a voice message.
  void show() {
    for (const auto& [id, legion] : world_.shared.of<Towns>().holders) {
      const Cast::Legion* winner = world_.cast.legion(legion);
      if (!winner || winner == world_.cast.ownLegion()) continue;
      Row town = ConfigDataManager::find(ConfigData::TownWarConfig, id);
      tellAll(world_, News::TOWN_TAKEN, {winner->name, std::string(town.text("stateName"))});
      break;
    }

    share(
        {{"rs", 0},
         {"type", ChatShareType::HERO_TYPE},
         {"shareType", ChatChannel::WORLD},
         {"id", "24"},
         {"heroInfo", {{"heroId", 24}, {"heroLv", 40}, {"heroStar", 4}}},
         {"chat", chatLine(world_, "曹操", ChatChannel::WORLD,
                           "{{txt = '得此良将，夫复何求！'}, {txt = '[孙策]', color = '#ff8a2b', isUnderLine = 1}}")}});

    std::string mate = speakerFor("张飞");
    if (mate.empty()) return;
    Json whistle = chatLine(world_, mate, ChatChannel::LEGION, "");
    whistle.update({{"contextType", ChatInfo::VOICE}, {"chatClientId", whistle["playerId"]}, {"audioSec", 1}});
    sayInChannel(world_, whistle);
  }
  void share(const Json& shown) {
    rememberShown(world_, shown);
    world_.push(ShareProxy::SHARE, shown);
  }

  // A member of the player's legion who says a line: the one whose words they are, else another. Empty: there is none.
  std::string speakerFor(const std::string& name) const {
    if (!world_.cast.ownLegion()) return {};
    const auto mates = world_.cast.othersOf(world_.player.legionName());
    if (mates.empty()) return {};
    bool isMate = std::ranges::find(mates, name, &Cast::Person::name) != mates.end();
    return isMate ? name : mates[nextLegion_ % mates.size()]->name;
  }
  const Json& lines(const char* name) const { return world_.data.talk[name]; }
  // The next of these lines, one after the other; `said` counts them.
  const Json& pick(const char* name, size_t& said) const {
    const Json& picked = lines(name)[said % lines(name).size()];
    ++said;
    return picked;
  }
  // What one of the cast says next in a channel. Null: nobody is there to say it.
  Json nextLine(ChatChannel channel) {
    bool isLegion = channel == ChatChannel::LEGION;
    const Json& saying = isLegion ? pick("legion", nextLegion_) : pick("world", nextWorld_);  // the speaker, the words
    std::string text = saying[1];
    std::string name = isLegion ? speakerFor(saying[0]) : saying[0].get<std::string>();
    if (name.empty()) return {};

    if (text.find('{') != text.npos) {
      auto [at, what] = richestPoint();
      text = fmt::format(fmt::runtime(text), at.x, at.y, what);
    }
    return chatLine(world_, name, channel, text);
  }
  // The best resource point near the player's city that nobody holds.
  std::pair<WorldTile, std::string> richestPoint() const {
    constexpr int reach = 8;
    const WorldTile home = world_.player.home();
    WorldTile best = home;
    MarchGoal found{.level = 0};

    for (int x = home.x - reach; x <= home.x + reach; ++x) {
      for (int y = home.y - reach; y <= home.y + reach; ++y) {
        if (WorldLayout::getTileByPos(x, y).level <= found.level) continue;
        MarchGoal goal = goalAt(world_, {x, y});
        if (goal.isFreePoint()) {
          found = goal;
          best = {x, y};
        }
      }
    }

    return {best, found.name};
  }

  std::map<std::string, int64_t>& allPartners() const { return world_.shared.of<Partners>().all; }
  std::vector<std::string>& blockedIn(BlockedIn where) { return world_.shared.of<Blocked>().ids[where]; }

  // Now and then one of the cast says something.
  void goOn() {
    constexpr int pause = 50;
    bool isLegions = world_.cast.ownLegion() && (nextLegion_ + nextWorld_) % 2 == 0;
    const Json line = world_.isCatchingUp() ? Json() : nextLine(isLegions ? ChatChannel::LEGION : ChatChannel::WORLD);
    if (!line.is_null()) sayInChannel(world_, line);
    world_.after(pause, [this] { goOn(); });
  }

  World& world_;
  size_t nextLegion_ = 0, nextWorld_ = 0, replies_ = 0, whispers_ = 0;  // how many of each were said
  bool hasBegun_ = false;
};

Json cardOf(const World& world, const Cast::Person* who) {
  const Player& player = world.player;
  const CityLook city = who ? cityLook(*who) : cityLook(player);
  Json info = (who ? *who : world.cast.self())
                  .as({"playerId", "name", "level", "vipLv", "capacity", "legion", "iconId", "pendantId"});
  constexpr int levelsPerRank = 5;
  info["militaryRank"] = who ? 1 + who->level / levelsPerRank : int(player.attr(PlayerPowerDefine::POWER_militaryRank));
  info.update({{"cityIcon", city.icon}, {"boom", city.boom}, {"boomUpLimit", city.boomUpLimit}});
  return info;
}

// What is shared: the record that others look at, under the name that its kind has, and what the link calls it.
struct Shown {
  const char* field = nullptr;
  Json record = {};
  std::string name = {};
};

std::string nameOf(TableName table, int id, const char* column = "name") {
  return std::string(ConfigDataManager::find(table, id).text(column, ""));
}

Shown shownOf(World& world, ChatShareType kind, int64_t id, int typeId, const Json& request) {
  // What the player has of a kind under that id. Null: nothing.
  auto record = [&](int of) { return lookUpOrEmpty(world.player.holdings.all(of), id); };

  switch (kind) {
    case ChatShareType::SOLDIRE_TYPE: {
      Json values = Json::array();
      const SoldierPowerList all = OwnPower(world.player).powers(typeId);
      for (size_t i = 0; i < all.size(); ++i)
        if (all[i] != 0) values.push_back({{"powerId", i}, {"value", int64_t(all[i])}});
      return {"soldierInfo", {{"typeid", typeId}, {"powerInfo", values}}, nameOf(ConfigData::ArmKindsConfig, typeId)};
    }
    case ChatShareType::REPORT_TYPE:
      return {"reportInfo", world.ask(MailProxy::READ_MAIL, {{"id", std::to_string(id)}}).value("info", Json()),
              "战报"};
    case ChatShareType::ARENA_TYPE:
      return {"areanInfo", world.ask(ArenaProxy::GET_REPORT, {{"id", id}}).value("infos", Json()), "演武战报"};
    case ChatShareType::ADVISER_TYPE: {
      Json adviser = record(GamePowerConfig::Counsellor);
      return {"adviserInfo", adviser, nameOf(ConfigData::CounsellorConfig, adviser.value("typeId", 0))};
    }
    case ChatShareType::HERO_TYPE: {
      Json hero = record(GamePowerConfig::Hero);
      if (hero.is_null()) hero = {{"heroId", id}, {"heroLv", 1}};  // none of the player's heroes: the id is a kind
      return {"heroInfo", hero, nameOf(ConfigData::HeroConfig, hero["heroId"])};
    }
    case ChatShareType::PROP_TYPE:
      return {"itemInfo", RewardItem{GamePowerConfig::Item, typeId, 1}, nameOf(ConfigData::ItemConfig, typeId)};
    case ChatShareType::ORDNANCE_TYPE: {
      Json part = record(GamePowerConfig::Ordnance);
      return {"ordnanceInfo", part, nameOf(ConfigData::OrdnanceConfig, part.value("typeid", 0))};
    }
    case ChatShareType::RESOURCE_TYPE: {
      const Json& at = request["postinfo"];
      return {"posInfo", at, fmt::format("{},{}", at["x"].get<int>(), at["y"].get<int>())};
    }
    default:  // only the server says these
      return {};
  }
}

}  // namespace

void addChatRules(World& world) {
  Player& player = world.player;
  auto talk = std::make_shared<Talk>(world);
  world.beforeLogin.push_back([talk] { talk->tellAgain(); });
  world.onLegionRenamed.push_back([&world](const std::string& from, const std::string& to) {
    for (Json& line : world.shared.of<Said>().lines)
      if (line.value("legionName", "") == from) line["legionName"] = to;
  });

  world.on(SAY, [talk](const Json& request) { return talk->say(request); });
  world.on(WHISPER, [talk](const Json& request) { return talk->whisper(request); });

  // The player can ask about himself, too.
  world.on(ASK_ABOUT_PLAYER, [&world](const Json& request) {
    const Cast::Person* who = world.cast.findOther(request["playerId"]);
    if (!who && request["playerId"] != world.player.info["playerId"]) return Json{{"rs", kUnknown}};
    return Json{{"rs", 0}, {"info", cardOf(world, who)}};
  });
  // Finds somebody else for a private talk, by his id or else by his name.
  world.on(FIND_PARTNER, [&world](const Json& request) {
    const bool hasId = request["playerId"] != "0";
    const Cast::Person* who = world.cast.findOther(request[hasId ? "playerId" : "name"]);
    return who ? Json{{"rs", 0}, {"info", cardOf(world, who)}} : Json{{"rs", kUnknown}};
  });

  world.on(BLOCK_PLAYER, [talk](const Json& request) { return talk->block(request["type"], request["playerId"]); });
  world.on(ASK_BLOCK_LIST, [talk](const Json& request) { return talk->blockList(request["type"]); });
  world.on(UNBLOCK_PLAYER, [talk](const Json& request) { return talk->unblock(request["type"], request["playerId"]); });

  world.on(ASK_MY_TYPE, [](const Json&) { return Json{{"type", 0}}; });  // the player's own lines bear no mark
  world.on(FETCH_VOICE, [talk](const Json& request) { return talk->voice(request); });
  world.on(FriendProxy::ASK_RECENT_CONTACTS, [talk](const Json&) { return talk->contacts(); });

  world.on(ShareProxy::SHARE, [&world, &player](const Json& request) {
    if (request["shareType"] == ChatChannel::LEGION && !world.cast.ownLegion()) return Json{{"rs", kUnknown}};

    const int64_t id = request["id"];
    Shown shown = shownOf(world, request["type"], id, request["typeId"], request);
    std::string words = fmt::format("{{{{txt = '请看：'}}, {{txt = '[{}]', color = '#ff8a2b', isUnderLine = 1}}}}",
                                    shown.name.empty() ? "分享" : shown.name);

    Json answer{{"rs", 0}, {"chat", chatLine(world, player.name(), request["shareType"], words)}};
    for (const char* field : {"type", "shareType", "id", "typeId"}) answer[field] = request[field];
    if (shown.field && !shown.record.is_null()) answer[shown.field] = shown.record;
    rememberShown(world, answer);
    return answer;
  });

  // What a player has said of late, and the report of one of his lines. Where a line had no words, servers send "nil" or
  // nothing: the client has to leave out both.
  world.on(ASK_WHAT_WAS_SAID, [&world](const Json& request) {
    const std::string id = request["playerId"];
    const Cast::Person* who = world.cast.findOther(id);
    Json lines = Json::array();
    int number = 0;
    for (const char* context : {"低价代练，加我好友", "nil", "有人要一起打叛军吗？", "", "你们盟都是一群懦夫！"}) {
      if (who) {
        lines.push_back({{"reportId", ++number},
                         {"type", request["type"]},
                         {"context", context},
                         {"playerId", id},
                         {"time", Clock::now() - 600 * number}});
      }
    }
    return Json{{"rs", 0}, {"reportInfo", lines}};
  });
  world.on(REPORT_PLAYER, [](const Json& request) {
    constexpr int nothingReported = -1;
    return Json{{"rs", request["reportInfo"].empty() ? nothingReported : 0}};
  });
}
