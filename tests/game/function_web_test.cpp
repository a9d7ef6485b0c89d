#include "game/function_web_manager.h"
#include "game/link_test.h"

namespace {

struct FunctionWebTest : LinkTest {
  FunctionWebTest() { server_.useByClient(); }

  // Whether the client takes the function for open once the service has given this answer.
  bool isOpenAfter(const std::string& answer, int status = 200) {
    server_.page("Function.GetFunctionList", answer, status);
    FunctionWebManager::init();
    passTime(0.5);
    return FunctionWebManager::isFunctionOpen(FunctionWebConfig::ZV_CHANNEL);
  }
};

TEST_F(FunctionWebTest, onlyTheServiceClosesAFunction) {
  EXPECT_TRUE(FunctionWebManager::isFunctionOpen(FunctionWebConfig::ZV_CHANNEL)) << "nothing is known yet";

  EXPECT_FALSE(isOpenAfter(R"({"ZV_CHANNEL": 0})"));
  EXPECT_TRUE(FunctionWebManager::isFunctionOpen(FunctionWebConfig::FunctionName1));
  EXPECT_FALSE(isOpenAfter(R"({"ZV_CHANNEL": 1})", 500)) << "what was known stays if the service fails";
  EXPECT_TRUE(isOpenAfter(R"({"ZV_CHANNEL": 1})"));

  EXPECT_FALSE(isOpenAfter(R"({"ZV_CHANNEL": 0})"));
  EXPECT_TRUE(isOpenAfter("no JSON"));
}

}  // namespace
