#include "component/screen/game_base_state.h"

#include "component/screen/basic_module.h"
#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "component/screen/texture_manager.h"
#include "component/widget/animation_factory.h"
#include "component/widget/message_box.h"
#include "component/widget/social/notice_strip.h"
#include "component/widget/start/ui_downloading.h"
#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/answering.h"
#include "game/audio_manager.h"
#include "game/count_down_manager.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/modules/start.h"
#include "game/modules/war.h"
#include "game/sdk_manager.h"
#include "game/way_home.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/scene/director.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/skeleton_data.h"

namespace {
GameBaseState* currentState = nullptr;
constexpr GameUi::BoxId kNotShown = 0;
bool isNotice(const MessageBox& box) { return !box.onOk.alive() && !box.onButton.alive(); }
}  // namespace

GameBaseState::GameBaseState(GameStates name) : name_(name) {}
GameBaseState::~GameBaseState() = default;
GameBaseState& GameBaseState::current() { return *currentState; }

void GameBaseState::enter() {
  reopenCalls();
  currentState = this;
  setCurrent(this);
  Taps::start();
  CountDownManager::init();

  scene_ = std::make_shared<Node>();
  layers_ = std::make_unique<GameLayer>(*scene_);
  modules_ = std::make_unique<ModuleRegistry>(name_);
  modules_->removeTextureForKey = handler(this, &TextureManager::removeTextureForKey);
  modules_->setAnimationInterval = handler(this, [](int rate) {
    SDKManager::setAnimationInterval(rate);
    Director::setFrameInterval(1.0 / rate);
  });
  registerModules(*modules_);

  notices_ = std::make_unique<NoticeStrip>();
  Director::runScene(scene_);
  initialize();
}

void GameBaseState::exit() {
  endCalls();
  AudioManager::stopAll();

  boxes_.clear();
  sysMessage_.reset();
  loading_.reset();
  downloading_.reset();
  gainAnimations_.reset();
  notices_.reset();

  finalize();
  modules_->finalize();
  TimerManager::finalize();
  Taps::reset();
  EffectQueueManager::reset();

  modules_.reset();
  layers_.reset();
  scene_.reset();
  Director::runScene(nullptr);
  SkeletonData::dropUnused();
  setCurrent(nullptr);
  currentState = nullptr;
}

// The login, the city and the map begin anew when the window has another shape. While other screens are open over them,
// all keep their shape until the player closes these.
void GameBaseState::takeShape() {
  const std::vector<std::string> open = getShowModuleNameList();
  auto beginsAnew = [](const std::string& module) {
    return (isHome(module) || module == Modules::LoginModule.name) && !BasicModule::getModule(module)->hasPageOpen();
  };
  if (open.empty() || !std::ranges::all_of(open, beginsAnew)) return;
  const bool isPlayerBusy = isStartGuide() || isAnyBoxOpen() || Keyboard::isInUse();
  if (isPlayerBusy || layers_->isBusy() || !EffectQueueManager::isComplete()) return;

  // Without `unlink`, closing a screen would bring back the one that it had replaced.
  for (const std::string& name : modules_->getNames())
    if (modules_->getModule(name)) modules_->finalizeModule({.moduleName = name, .unlink = true});

  Screen::takeShape();
  layers_->takeShape();
  for (const std::string& name : open) showModule({.moduleName = name, .isPerLoad = true});
}

// ---- modules

BasicModule* GameBaseState::getModule(std::string_view name) { return BasicModule::getModule(name); }

void GameBaseState::noteScreenChange() {
  if (!Answering::lastAsked()) screenChangedAt_ = Clock::seconds();
}

bool GameBaseState::hasPlayerMovedOn() const {
  if (hasPlayerChangedScreen()) return true;
  return Answering::lastAsked() && !isStartGuide() &&
         (Taps::lastTime() > *Answering::lastAsked() || Keyboard::isInUse());
}

bool GameBaseState::hasPlayerChangedScreen() const {
  constexpr double ownSteps = 0.3;  // s, in which the screen that asked makes room
  return Answering::lastAsked() && screenChangedAt_ > *Answering::lastAsked() + ownSteps && !isStartGuide();
}

// The module's files may have to be fetched first, and its pictures to be loaded.
void GameBaseState::openModule(const ModuleOpenMsg& msg) {
  if (hasPlayerMovedOn()) return logger::info("玩家已转到别处，不再打开模块：{}", msg.moduleName);
  noteScreenChange();
  if (GameConfig::run().isFullPackage) return preLoadModule(msg);
  if (!downloading_) downloading_ = std::make_unique<UIDownloading>();
  downloading_->checkModule(msg.moduleName, handler(this, &GameBaseState::preLoadModule, msg));
}

void GameBaseState::preLoadModule(const ModuleOpenMsg& msg) {
  const ModuleConfig& config = getModuleConfig(msg.moduleName);
  bool isReady = config.textures.empty() && config.plists.empty();
  if (isReady || getModule(msg.moduleName)) return showModule(msg);

  constexpr int quick = 200;  // ms, in which the player needs no sign that something is being loaded
  TimerManager::addOnce(quick, handler(this, &GameBaseState::showLoading, std::string()));
  TextureManager::preLoadImage(config.textures, config.plists, handler(this, &GameBaseState::openLoaded, msg));
}

void GameBaseState::openLoaded(const ModuleOpenMsg& msg) {
  constexpr int overlayStays = 300;  // ms
  TimerManager::remove(handler(this, &GameBaseState::showLoading, std::string()));
  showModule(msg);
  TimerManager::addOnce(overlayStays, handler(this, &GameBaseState::hideLoading));
}

void GameBaseState::showModule(const ModuleOpenMsg& msg) {
  modules_->showModule(msg);
  if (isModuleShow(msg.moduleName)) MsgCenter::sendNotification(AppEvent::MODULE_OPEN_EVENT, msg.moduleName);
}

void GameBaseState::closeModule(const ModuleCloseMsg& msg) {
  noteScreenChange();
  modules_->closeModule(msg);
}

void GameBaseState::openModulePanel(std::string_view moduleName, const ExtraMsg& panel) {
  if (!isModuleShow(moduleName) || hasPlayerMovedOn()) return;
  BasicPanel* found = getModule(moduleName)->getPanel(panel.panelName);
  if (!found || !found->canShow()) return;
  found->setSubjectFrom(panel.data);
  found->show();
}

bool GameBaseState::isModuleShow(std::string_view moduleName) const { return modules_->isModuleShow(moduleName); }
std::vector<std::string> GameBaseState::getShowModuleNameList() const { return modules_->getShowModuleNameList(); }
std::string GameBaseState::getCurShowModuleName() const { return modules_->getCurShowModuleName(); }

// ---- overlays

// The player couldn't answer a question under the mask, such as the offer of a new link.
void GameBaseState::setMask(bool on) { layers_->setMask(on && !isAnyBoxOpen()); }

void GameBaseState::playAnimation(const GainAnimation& gain) {
  if (!gainAnimations_) gainAnimations_ = std::make_unique<AnimationFactory>();
  gainAnimations_->play(gain);
}

// A new message takes the place of the last.
void GameBaseState::showSysMessage(const std::string& text) {
  sysMessage_ = std::make_unique<UISysMessage>(layers_->getMessageLayer(), text);
}

void GameBaseState::hideSysMessage(const std::string& text) {
  if (sysMessage_ && sysMessage_->text == text) sysMessage_.reset();
}

void GameBaseState::showLoading(const std::string& text) {
  if (!loading_) loading_ = std::make_unique<UILoading>(layers_->getLayer(ModuleLayer::UI_POP_LAYER));
  TimerManager::remove(handler(this, &GameBaseState::endLoading));
  loadingTime_ = Clock::seconds();
  loading_->setText(text);
}

// An overlay that has just come up stays for half a second, or it would flicker.
void GameBaseState::hideLoading() {
  if (!loading_) return;
  double left = 0.5 - (Clock::seconds() - loadingTime_);
  if (left <= 0) {
    endLoading();
  } else {
    TimerManager::addOnce(left * 1000, handler(this, &GameBaseState::endLoading));
  }
}

void GameBaseState::endLoading() { loading_.reset(); }

// A layer holds one box at a time: a question closes the one before it, which gets no answer. A mere notice waits until
// the layer is free and no battle is shown. If a question closes a notice, the notice comes back later.
GameUi::BoxId GameBaseState::showMessageBox(const MessageBox& box) {
  if (box.onOk.alive() && hasPlayerMovedOn()) return kNotShown;
  if (UIMessageBox::isTurnedOff(box)) {
    box.onOk();
    return kNotShown;
  }

  auto inLayer = std::ranges::find(boxes_, box.layer, [](auto& open) { return open.second.layer; });
  const bool isLayerFree = inLayer == boxes_.end();
  if (isNotice(box) && (!isLayerFree || isModuleShow(Modules::BattleModule.name))) {
    showLater(box);
    return kNotShown;
  }
  if (!isLayerFree) {
    const MessageBox last = inLayer->second.box->shown();
    closeMessageBox(inLayer->first);
    if (isNotice(last)) showLater(last);
  }

  Keyboard::leave();  // the player can't go on writing behind the box
  int id = ++lastBoxId_;
  auto close = handler(this, &GameBaseState::closeMessageBox, id);
  boxes_[id] = {box.layer, std::make_unique<UIMessageBox>(layers_->getLayer(box.layer), box, close)};
  setMask(TouchMask::isNeeded());
  return id;
}

void GameBaseState::showLater(MessageBox notice) {
  notice.effectTurn = {};  // a turn that it had in the queue already ends with this, or the queue would stand still
  auto show = [this, notice = std::move(notice)](const EffectTurn& turn) {
    MessageBox box = notice;
    box.effectTurn = turn;
    showMessageBox(box);
  };
  EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler(this, show));
}

void GameBaseState::updateMessageBox(BoxId box, const std::string& content) {
  if (UIMessageBox* open = getMessageBox(box)) open->updateContent(content);
}

void GameBaseState::closeMessageBox(BoxId box) {
  boxes_.erase(box);
  setMask(TouchMask::isNeeded());
}

UIMessageBox* GameBaseState::getMessageBox(BoxId box) { return lookUpOrEmpty(boxes_, box).box.get(); }
