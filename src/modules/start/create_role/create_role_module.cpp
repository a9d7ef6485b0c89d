#include "modules/start/create_role/create_role_module.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/config_data_manager.h"
#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/given_name.h"
#include "game/guide_manager.h"
#include "game/modules/world.h"
#include "game/proxy/start/system_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "platform/core/chance.h"

namespace {

std::string pickFrom(std::string_view list) {
  auto names = ConfigDataManager::filter(ConfigData::NameLibrary, {{"list", list}});
  if (names.empty()) return {};
  const int index = Chance::pick(0, int(names.size()) - 1);
  return std::string(names[size_t(index)].text("name"));
}

std::string getRandomFullName(int sex) {
  if (sex == RoleProxy::MAN) return pickFrom("manSurname") + pickFrom("manName");
  return pickFrom("womanSurname") + pickFrom("womanName");
}

}  // namespace

CreateRolePanel::CreateRolePanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 0; i < int(cards_.size()); ++i)
    onGuardedTap(cards_[size_t(i)].root, &CreateRolePanel::onSelectSex, i + 1);
  Button& create = find("createBtn");
  onGuardedTap(create, &CreateRolePanel::onCreateBtnTouch, {}, {.onBegan = handler(this, &CreateRolePanel::endRoll)});
  onTap(dice_, &CreateRolePanel::reSetRandomName);

  exposeToGuide("createBtn", create);
  name_.setPlaceholder(TextWords::get(203));  // 请输入名字
  suggestName();
}

// While the server creates the role, the screen keeps the sex and the name that were sent.
bool CreateRolePanel::isCreating() const { return proxy<SystemProxy>().isRequesting(); }

void CreateRolePanel::suggestName() {
  suggestedName_ = getRandomFullName(sex_);
  name_.setText(suggestedName_);
}

void CreateRolePanel::onSelectSex(int sex) {
  if (isCreating()) return;
  sex_ = sex;
  for (int i = 0; i < int(cards_.size()); ++i) {
    cards_[size_t(i)].selected.setVisible(i + 1 == sex_);
    cards_[size_t(i)].unselected.setVisible(i + 1 != sex_);
  }
  if (name_.text() == suggestedName_) suggestName();  // a woman gets no man's name; one that the player has typed stays
}

// The die rolls through some names before it rests.
void CreateRolePanel::reSetRandomName() {
  if (isCreating()) return;
  constexpr int rolls = 5;
  constexpr int pause = 90;  // ms between two names
  rollsLeft_ = rolls;
  dice_.setVisible(false);
  Effects::play("rbg-shazi", *dice_.parent(), {.once = true}).setPosition(dice_.position());
  TimerManager::add(pause, handler(this, &CreateRolePanel::setRandomName), rolls);
}

void CreateRolePanel::setRandomName() {
  suggestName();
  --rollsLeft_;
  if (rollsLeft_ == 0) endRoll();
}

void CreateRolePanel::endRoll() {
  TimerManager::remove(handler(this, &CreateRolePanel::setRandomName));
  dice_.setVisible(true);
}

void CreateRolePanel::onCreateBtnTouch() {
  endRoll();
  if (name_.text().empty()) return say(204);  // 名字不能为空
  if (!mayBeNamedOrSay(name_.text())) return;
  if (proxy<SystemProxy>().createRole(sex_, name_.text())) GuideManager::awaitRole();
}

CreateRoleModule::CreateRoleModule() {
  uiLayerName = ModuleLayer::UI_POP_LAYER;
  hideRemoveEvent = false;  // a login after a lost link closes all screens, but this one has to hear of it
  addPanels<CreateRolePanel>();
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &CreateRoleModule::beginStoryIfNamed);
  listen(AppEvent::PROXY_GET_ROLE_INFO, &CreateRoleModule::beginStoryIfNamed);
}

// The world map has to lie below when the story is over. Building it takes a moment, so this screen is shown first.
void CreateRoleModule::onOpenModule(const ExtraMsg&) {
  constexpr int delay = 200;  // ms
  constexpr int aboveOthers = 1000;
  setLocalZOrder(aboveOthers);
  TimerManager::addOnce(delay, handler(this, &CreateRoleModule::prepareStory));
}

// Loads the story's background, too: on a slow phone, the map would be seen until the background is there.
void CreateRoleModule::prepareStory() {
  if (!GameUi::current().isModuleShow(Modules::MapModule)) GameUi::current().openAtOnce(Modules::MapModule);
  TextureManager::preLoadImage({"bg/drama/dramaBg", "bg/drama/dramaMask"}, {}, {});
}

// Called whenever the role's data change. The story begins once the role has its name, which comes with the server's
// answer or, if that was lost with the link, with the next login.
void CreateRoleModule::beginStoryIfNamed() {
  if (GuideManager::beginStory()) finalizeSelf();
}
