// Red packets that players hand out in the chat. The first one of the cast comes soon after a login.
#include "framework/config_data_manager.h"
#include "game/item_config.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/social/chat_proxy.h"
#include "server/modules/social/chat.h"

namespace {

enum WhyNotGrabbed { EMPTY = -5, GONE = -1 };
enum WhyNotGiven { NOT_HELD = -1, NO_LEGION = -2, UNKNOWN = -3 };

class RedPackets {
 public:
  explicit RedPackets(World& world) : world_(world) {}

  void begin() {
    constexpr int firstAfter = 25, pause = 400;
    constexpr int fewShares = 1;  // a row of RedPacketConfig
    if (hasBegun_) return;
    hasBegun_ = true;
    world_.after(firstAfter, [this] { handOut("孙权", ChatChannel::WORLD, fewShares); });
    world_.after(pause, [this] { goOn(pause); });
  }

  Json give(const Json& request) {
    Player& player = world_.player;
    auto channel = ChatChannel(request["channel"].get<int>());
    if (channel == ChatChannel::PRIVATE && !world_.cast.findOther(request["name"])) return {{"rs", UNKNOWN}};
    if (channel == ChatChannel::LEGION && !world_.cast.ownLegion()) return {{"rs", NO_LEGION}};
    if (!player.pay({{GamePowerConfig::Item, request["itemId"], 1}})) return {{"rs", NOT_HELD}};
    if (channel == ChatChannel::PRIVATE) {
      thank(request["name"]);
    } else {
      handOut(player.name(), channel, itemEffect(request["itemId"]));
    }
    return {{"rs", 0}};
  }

  Json grab(int64_t id) {
    auto found = packets_.find(id);
    if (found == packets_.end()) return {{"rs", GONE}};
    Packet& packet = found->second;

    Json got;
    if (!packet.hasPlayerGrabbed && !packet.shares.empty()) {
      packet.hasPlayerGrabbed = true;
      got = take(packet, world_.player.info);
      world_.player.won({{GamePowerConfig::Resource, got["typeid"], got["num"]}});
    }

    Json answer{{"rs", got.is_null() && !packet.hasPlayerGrabbed ? EMPTY : 0}, {"id", id}, {"info", packet.grabs}};
    if (!got.is_null()) answer["reward"] = got;
    return answer;
  }

 private:
  struct Packet {
    std::deque<int64_t> shares;  // those that are left
    int resource = 0;
    Json grabs = Json::array();  // who has had a share, and how much
    bool hasPlayerGrabbed = false;
  };

  Json take(Packet& packet, const Json& who) {
    Json reward{{"typeid", packet.resource}, {"num", packet.shares.front()}};
    packet.shares.pop_front();
    packet.grabs.push_back({{"name", who["name"]},
                            {"playerId", who["playerId"]},
                            {"icon", who["iconId"]},
                            {"time", world_.now()},
                            {"reward", reward}});
    return reward;
  }
  // Shares that add up to the whole: by turns smaller and greater than even ones.
  static std::deque<int64_t> split(int64_t sum, int shares) {
    std::deque<int64_t> all;
    for (int left = shares; left > 1; --left) {
      int64_t share = std::max<int64_t>(1, sum / left * (left % 2 ? 13 : 8) / 10);
      all.push_back(share);
      sum -= share;
    }
    all.push_back(sum);
    return all;
  }

  // A player who was given a packet for himself alone thanks for it.
  void thank(const std::string& name) {
    constexpr int answersAfter = 3;
    world_.after(answersAfter, [this, name] { whisper(world_, name, "主公如此慷慨，多谢多谢！#干杯"); });
  }
  // Everybody who hears of a packet in its channel may have a share.
  std::vector<const Cast::Person*> hearers(ChatChannel channel) const {
    if (channel == ChatChannel::LEGION) return world_.cast.othersOf(world_.player.legionName());
    std::vector<const Cast::Person*> all;
    for (const Cast::Person& who : world_.cast.others()) all.push_back(&who);
    return all;
  }
  void handOut(const std::string& name, ChatChannel channel, int kind) {
    constexpr int everySeconds = 6;
    Row row = ConfigDataManager::find(ConfigData::RedPacketConfig, kind);
    auto sum = row.cell<RewardItem>("sum");
    int64_t id = ++last_;
    packets_[id] = {split(sum.num, row.num("numLimit")), sum.typeid_};

    Json line = chatLine(world_, name, channel, "");
    line["extendValue"] = ChatInfo::PLAYERS_PACKET;
    line["redBag"] = {{"id", id}, {"typeId", kind}};
    sayInChannel(world_, line);

    // Each hearer takes one share; where they are few the rest waits for the player.
    const auto all = hearers(channel);
    for (size_t i = 0; i < std::min(all.size(), packets_[id].shares.size()); ++i) {
      world_.after(everySeconds * int64_t(i + 1), [this, id, who = all[(size_t(id) * 3 + i) % all.size()]->playerId] {
        if (packets_[id].shares.empty()) return;
        take(packets_[id], world_.cast.find(who)->as({"name", "playerId", "iconId"}));
      });
    }
  }
  // Now and then one of the cast hands out a packet.
  void goOn(int every) {
    const auto& cast = world_.cast.others();
    if (!world_.isCatchingUp())
      handOut(cast[size_t(last_) * 7 % cast.size()].name, ChatChannel::WORLD, 1 + int(last_ % 2));
    world_.after(every, [this, every] { goOn(every); });
  }

  World& world_;
  std::map<int64_t, Packet> packets_;
  int64_t last_ = 0;
  bool hasBegun_ = false;
};

}  // namespace

void addRedPacketRules(World& world) {
  auto packets = std::make_shared<RedPackets>(world);
  world.beforeLogin.push_back([packets] { packets->begin(); });
  world.on(RedBagProxy::GIVE_PACKET, [packets](const Json& request) { return packets->give(request); });
  world.on(RedBagProxy::GRAB_PLAYERS_PACKET,
           [packets](const Json& request) { return packets->grab(number(request["id"])); });
}
