// Where the use of each kind of item leads.
#include "modules/player/bag/bag_module.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "component/screen/game_base_state.h"
#include "game/modules/player.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "play/play.h"

namespace {

// Rows of ItemConfig.
constexpr int kFarmingOrder = 3161, kDrillOrder = 3162;
constexpr int kHarvestFeast = 3192;  // its effect takes the place of that of 3191, which is shorter
constexpr int kMoveCity = 3211;
constexpr int kFindPlayer = 3221, kSpyOnPlayer = 3222, kChallenge = 3231, kBroadcast = 3241;
constexpr int kRenameRole = 3331, kRenameLegion = 3351;
constexpr int kLegionDonation = 4071, kRedPacket = 4081;

// Stands in for the screens that the bag leads to, and keeps what the last one was opened with.
std::any openedWith;
struct NotedScreen : BasicModule {
  void onOpenModule(const ExtraMsg& extraMsg) override { openedWith = extraMsg.data; }
};

class BagTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {  // once for all tests: a start takes longer than all that follows
    player_ = std::make_unique<Play>();

    // While no item is in use, the client ignores the server's question whether one effect may replace another (90005).
    // That is tested here, before any test uses an item.
    play(R"(
start
open BagModule
server push 90005 {"rs": 0, "typeId": 3191}
wait 0.5
expect hidden UIMessageBox
close BagModule
)");

    ModuleRegistry& modules = GameBaseState::current().getModules();
    modules.add<NotedScreen>(Modules::EspecialGoodsUseModule);
    modules.add<NotedScreen>(Modules::MapModule);
  }
  static void TearDownTestSuite() { player_.reset(); }

  static void play(const std::string& steps) {
    const std::string failure = player_->runSteps(steps);
    if (!failure.empty()) ADD_FAILURE() << failure;
  }
  // Opens the bag and does what its button for this item does.
  void use(int typeId) {
    play("open BagModule\nwait 0.6");
    auto* bag = static_cast<BagModule*>(GameBaseState::current().getModule(Modules::BagModule.name));
    const std::optional<Offer> offer = bag->useOffer(typeId);
    ASSERT_TRUE(offer) << typeId;
    if (offer->isAsked()) {
      Question::ask(bag, &BagModule::useOffer, typeId);
    } else {
      offer->onYes();
    }
  }

  static inline std::unique_ptr<Play> player_;
};

TEST_F(BagTest, someItemsAskFirst) {
  // The farming order costs a deed (4001), which the player has. The drill order costs a tally (4002) or gold, and he has
  // no tally.
  play(R"(
server give 401 3161-3162 2
server give 401 4001 1
server give 401 4002 -100
)");
  use(kFarmingOrder);
  play(R"(
expect text UIMessageBox lines/contentTxt ~消耗一张田契
tap UIMessageBox okBtn
expect sent 90001 {"typeId": 3161, "num": 1, "costType": 1}
)");
  use(kDrillOrder);
  play(R"(
expect text UIMessageBox lines/contentTxt ~没有兵符
tap UIMessageBox okBtn
expect sent 90001 {"typeId": 3162, "num": 1, "costType": 2}
)");

  constexpr int tooLittle = 49;  // gold, for a tally
  const int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  play(fmt::format("server give 407 206 {}", tooLittle - gold));
  use(kDrillOrder);
  play(R"(
tap UIMessageBox okBtn
expect shown UIRecharge
tap UIRecharge top/closeBtn
)");

  use(kMoveCity);
  play(R"(
tap UIMessageBox cancelBtn
expect hidden UIMessageBox
expect shown BagPanel
)");
}

TEST_F(BagTest, movingTheCityLeadsToItsNewPlace) {
  play("server give 401 3211 1");
  use(kMoveCity);
  play(R"(
tap UIMessageBox okBtn
expect sent 80011
expect hidden BagPanel
)");

  auto* tile = std::any_cast<WorldTile>(&openedWith);
  ASSERT_TRUE(tile);
  EXPECT_EQ(*tile, proxy<RoleProxy>().getWorldTilePos());
}

TEST_F(BagTest, itemsThatNeedATextHaveAScreenOfTheirOwn) {
  using Use = EspecialUseOpen::Use;
  play(R"(
server give 401 3200-3400 3
server give 401 4081 1
)");
  const std::pair<int, Use> items[] = {{kRenameLegion, Use::RENAME_LEGION}, {kRenameRole, Use::RENAME_ROLE},
                                       {kFindPlayer, Use::FIND_PLAYER},     {kSpyOnPlayer, Use::FIND_PLAYER},
                                       {kChallenge, Use::CHALLENGE},        {kBroadcast, Use::BROADCAST},
                                       {kRedPacket, Use::RED_PACKET}};
  for (auto [typeId, expected] : items) {
    openedWith.reset();
    use(typeId);
    play("expect hidden BagPanel");

    auto* open = std::any_cast<EspecialUseOpen>(&openedWith);
    ASSERT_TRUE(open) << typeId;
    EXPECT_EQ(open->typeId, typeId);
    EXPECT_EQ(open->use, expected) << typeId;
    play("close EspecialGoodsUseModule");
  }
}

TEST_F(BagTest, somePlayersMayNotUseSomeItems) {
  play("server give 401 4071 1");
  use(kLegionDonation);
  play("expect message 加入同盟后才能使用");

  play(fmt::format(R"(server push 20002 {{"diffs": [{{"typeid": {}, "value": 9}}]}})",
                   int(PlayerPowerDefine::POWER_level)));
  use(kRedPacket);
  play(R"(
expect message 主公达到10级才能发放红包
expect shown BagPanel
)");
}

// If an item's effect would end that of another one, the server doesn't use the item yet (rs 1), but names the other one
// (90005). The client asks the player, and then uses the item once more: without a question if the server names none (0),
// and not at all if no table has the one that it names.
TEST_F(BagTest, anEffectInTheWayIsAskedFor) {
  play(R"(
server give 401 3192 -999
server give 401 3192 1
server answer 90001 {"rs": 1}
)");
  use(kHarvestFeast);
  play(R"(
expect sent 90001 {"typeId": 3192}

server push 90005 {"rs": 0, "typeId": 3191}
expect shown UIMessageBox
tap UIMessageBox okBtn
expect sent 90001 {"typeId": 3192, "num": 1}

server push 90005 {"rs": 0, "typeId": 0}
expect sent 90001 {"typeId": 3192, "num": 1}

server push 90005 {"rs": 0, "typeId": 987654}
expect unsent 90001
expect hidden UIMessageBox
)");
}

}  // namespace
