// Where the use of each kind of item leads.
#include "modules/player/bag/bag_module.h"

#include <gtest/gtest.h>

#include "component/screen/game_base_state.h"
#include "game/modules/player.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "play/client.h"
#include "play/play.h"

namespace {

constexpr int kFarming = 3161, kDrill = 3162, kMoveCity = 3211;  // 屯田令, 练兵令, 随机迁城令

// Stands in for the screens that the bag leads to.
std::any opened;
struct Opened : BasicModule {
  void onOpenModule(const ExtraMsg& extraMsg) override { opened = extraMsg.data; }
};

class BagTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {  // once for all tests: a start takes longer than all that follows
    player_ = std::make_unique<Play>();
    // While no item is in use, the client ignores the server's question whether one effect may replace another (90005).
    // That is tested here, before any test uses an item.
    play(
        "start\nopen BagModule\nserver push 90005 {\"rs\": 0, \"typeId\": 3191}\nwait 0.5\nexpect hidden UIMessageBox\n"
        "close BagModule\n");
    ModuleRegistry& modules = GameBaseState::current().getModules();
    modules.add<Opened>(Modules::EspecialGoodsUseModule);
    modules.add<Opened>(Modules::MapModule);
  }
  static void TearDownTestSuite() {
    Client::stop();
    player_.reset();
  }
  static void play(const std::string& steps) {
    std::string failure = player_->runSteps(steps);
    if (!failure.empty()) ADD_FAILURE() << failure;
  }
  void use(int typeId) {
    play("open BagModule\nwait 0.6\n");
    auto* bag = static_cast<BagModule*>(GameBaseState::current().getModule(Modules::BagModule.name));
    std::optional<Offer> offer = bag->useOffer(typeId);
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
  // The first costs a 田契 (4001), which he has. The second costs a 兵符 (4002) or gold, and he has no 兵符.
  play("server give 401 3161-3162 2\nserver give 401 4001 1\nserver give 401 4002 -100\n");
  use(kFarming);
  play(
      "expect text UIMessageBox lines/contentTxt ~消耗一张田契\ntap UIMessageBox okBtn\n"
      "expect sent 90001 {\"typeId\": 3161, \"num\": 1, \"costType\": 1}\n");
  use(kDrill);
  play(
      "expect text UIMessageBox lines/contentTxt ~没有兵符\ntap UIMessageBox okBtn\n"
      "expect sent 90001 {\"typeId\": 3162, \"num\": 1, \"costType\": 2}\n");
  constexpr int tooLittle = 49;  // gold, for a 兵符
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  play("server give 407 206 " + std::to_string(tooLittle - gold) + "\n");
  use(kDrill);
  play("tap UIMessageBox okBtn\nexpect shown UIRecharge\ntap UIRecharge top/closeBtn\n");

  use(kMoveCity);
  play("tap UIMessageBox cancelBtn\nexpect hidden UIMessageBox\nexpect shown BagPanel\n");
}

TEST_F(BagTest, movingTheCityLeadsToItsNewPlace) {
  play("server give 401 3211 1\n");
  use(kMoveCity);
  play("tap UIMessageBox okBtn\nexpect sent 80011\nexpect hidden BagPanel\n");
  auto* tile = std::any_cast<WorldTile>(&opened);
  ASSERT_TRUE(tile);
  EXPECT_EQ(*tile, proxy<RoleProxy>().getWorldTilePos());
}

TEST_F(BagTest, itemsThatNeedATextHaveAScreenOfTheirOwn) {
  using enum EspecialUseOpen::Use;
  play("server give 401 3200-3400 3\nserver give 401 4081 1\n");
  for (auto [typeId, use] : {std::pair(3351, RENAME_LEGION),
                             {3331, RENAME_ROLE},
                             {3221, FIND_PLAYER},
                             {3222, FIND_PLAYER},
                             {3231, CHALLENGE},
                             {3241, BROADCAST},
                             {4081, RED_PACKET}}) {
    opened.reset();
    this->use(typeId);
    play("expect hidden BagPanel\n");
    auto* open = std::any_cast<EspecialUseOpen>(&opened);
    ASSERT_TRUE(open) << typeId;
    EXPECT_EQ(open->typeId, typeId);
    EXPECT_EQ(open->use, use) << typeId;
    play("close EspecialGoodsUseModule\n");
  }
}

TEST_F(BagTest, somePlayersMayNotUseSomeItems) {
  play("server give 401 4071 1\n");
  use(4071);
  play("expect message 加入同盟后才能使用\n");
  play("server push 20002 {\"diffs\": [{\"typeid\": " + std::to_string(PlayerPowerDefine::POWER_level) +
       ", \"value\": 9}]}\n");
  use(4081);
  play("expect message 主公达到10级才能发放红包\nexpect shown BagPanel\n");
}

// If an item's effect would end that of another one, the server doesn't use the item yet (rs 1), but names the other one
// (90005). The client asks the player, and then uses the item once more: without a question if the server names none (0),
// and not at all if no table has the one that it names.
TEST_F(BagTest, anEffectInTheWayIsAskedFor) {
  play("server give 401 3192 -999\nserver give 401 3192 1\nserver answer 90001 {\"rs\": 1}\n");
  use(3192);
  play(
      "expect sent 90001 {\"typeId\": 3192}\nserver push 90005 {\"rs\": 0, \"typeId\": 3191}\n"
      "expect shown UIMessageBox\ntap UIMessageBox okBtn\nexpect sent 90001 {\"typeId\": 3192, \"num\": 1}\n"
      "server push 90005 {\"rs\": 0, \"typeId\": 0}\nexpect sent 90001 {\"typeId\": 3192, \"num\": 1}\n"
      "server push 90005 {\"rs\": 0, \"typeId\": 987654}\nexpect hidden UIMessageBox\n");
}

}  // namespace
