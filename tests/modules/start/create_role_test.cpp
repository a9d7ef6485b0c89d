#include "modules/start/create_role/create_role_module.h"

#include "component/screen/tap.h"
#include "game/modules/start.h"
#include "modules/module_test.h"

namespace {

class CreateRoleTest : public ModuleTest {};

TEST_F(CreateRoleTest, theDieStopsAtTheNameThatIsCreated) {
  open({Modules::CreateRoleModule});
  Node& root = screen(Modules::CreateRoleModule).getPanel<CreateRolePanel>().getPanelRoot();
  EditBox& name = root.find("nameBox");
  Node& die = root.find("randomBtn");
  const std::string first = name.text();

  Taps::press(die);
  passTime(0.2);  // the die goes on rolling through names
  const std::string created = name.text();
  EXPECT_NE(created, first);

  Taps::press(root.find("createBtn"));
  passTime(1);
  EXPECT_EQ(name.text(), created);
  EXPECT_TRUE(die.isVisible());
}

}  // namespace
