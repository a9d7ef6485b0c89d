#include "component/screen/module_registry.h"

#include <utility>

#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/global_config.h"
#include "game/modules/city.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/scene/pictures.h"

namespace {

// ms until a module has slid in, or clouds have covered all. What it covers stays visible until then.
double entranceMs(const ScreenModule& module) {
  constexpr double slide = 400;
  return module.showActionType == ModuleShowType::Animation ? GlobalConfig::moduleJumpAnimationDelay : slide;
}

bool staysVisible(const ScreenModule& module) {
  return module.uiLayerName == ModuleLayer::UI_TOP_LAYER || module.uiLayerName == ModuleLayer::UI_POP_LAYER;
}

// The first atlas of the module's own pictures: BagModule -> ui/bag_ui_resouce_big_0.pvr.ccz
std::string ownTexture(const std::string& moduleName) {
  std::string stem = StringUtils::toLowerCaseFirstOne(moduleName);
  return atlasName(stem.substr(0, stem.find("Module")), 0, ".pvr.ccz");
}

}  // namespace

ModuleRegistry::ModuleRegistry(GameStates state) : state_(state) { current_ = this; }

ModuleRegistry::~ModuleRegistry() {
  if (current_ == this) current_ = nullptr;
}

bool ModuleRegistry::has(std::string_view name) const { return slots_.contains(name); }

void ModuleRegistry::add(std::string_view name, Maker make) {
  Slot& slot = slots_[std::string(name)];
  slot.name = name;
  slot.make = make;
}

ModuleRegistry::Slot* ModuleRegistry::findBuilt(std::string_view name) {
  auto found = slots_.find(name);
  return found != slots_.end() && found->second.module ? &found->second : nullptr;
}

std::vector<std::string> ModuleRegistry::getNames() const {
  std::vector<std::string> names;
  for (auto& [name, slot] : slots_) names.push_back(name);
  return names;
}

ScreenModule* ModuleRegistry::getModule(std::string_view name) const {
  auto found = slots_.find(name);
  return found == slots_.end() ? nullptr : found->second.module.get();
}

std::vector<ModuleRegistry::Slot*> ModuleRegistry::shownSlots() const {
  std::vector<Slot*> all;
  std::copy_if(order_.begin(), order_.end(), std::back_inserter(all),
               [](Slot* s) { return s->status == Status::Shown; });
  return all;
}

bool ModuleRegistry::isModuleShow(std::string_view name) const {
  auto found = slots_.find(name);
  return found != slots_.end() && found->second.status == Status::Shown;
}

std::vector<std::string> ModuleRegistry::getShowModuleNameList() const {
  std::vector<std::string> names;
  for (Slot* slot : shownSlots()) names.push_back(slot->name);
  return names;
}

std::string ModuleRegistry::getCurShowModuleName() const {
  auto all = shownSlots();
  return all.empty() ? "" : all.back()->name;
}

bool ModuleRegistry::showsOnly(bool (*isOne)(std::string_view name)) const {
  return std::ranges::all_of(order_, [&](const Slot* s) { return s->status != Status::Shown || isOne(s->name); });
}

void ModuleRegistry::showModule(const ModuleOpenMsg& msg) {
  logger::error("--打开模块:{}---", msg.moduleName);
  auto found = slots_.find(msg.moduleName);
  if (found == slots_.end()) return logger::error("{}--模块不存在---", msg.moduleName);

  Slot& slot = found->second;
  if (!slot.module) {
    slot.module = slot.make();
    slot.module->name = slot.name;
  }
  slot.lastCloseTime = Clock::now();  // making room for it releases what was closed long ago
  slot.srcModule = msg.srcModule;
  if (slot.status == Status::Shown) {
    logger::info("--模块已打开:{}---", msg.moduleName);
    bringToFront(slot);
    if (slot.module) slot.module->onOpenedAgain(msg.extraMsg);
    return;
  }

  // From here on every call may open and close modules, this one too.
  ScreenModule& module = *slot.module;
  if (!module.mayOpenOrSay(msg.extraMsg)) return;
  makeRoomFor(slot);
  if (slot.module.get() != &module) return;

  leaveOrder(slot);
  order_.push_back(&slot);
  slot.status = Status::Shown;
  module.showModule(msg.extraMsg, msg.isPerLoad);
  if (slot.module.get() != &module || slot.status != Status::Shown) return;

  raise(slot);
  if (Slot* source = findBuilt(slot.srcModule); source && source != &slot) replace(*source, slot);
  if (module.showActionType == ModuleShowType::NONE) return resetModuleView(Front::JustOpened);
  entering_ = &slot;
  TimerManager::addOnce(entranceMs(module), handler(this, &ModuleRegistry::onOpened));
}

void ModuleRegistry::onOpened() {
  entering_ = nullptr;
  resetModuleView(Front::JustOpened);
}

void ModuleRegistry::makeRoomFor(const Slot& opened) {
  const ModuleLevel level = opened.module->moduleLevel;
  const bool isBeneathPopups = Cause::now().isPlayer && !staysVisible(*opened.module);
  for (Slot* slot : shownSlots()) {
    if (slot == &opened || slot->status != Status::Shown) continue;
    const ScreenModule& module = *slot->module;
    const ModuleLevel other = module.moduleLevel;
    // The highest level has the lowest number.
    bool closesByLevel = other != ModuleLevel::FREE_LEVEL && other != ModuleLevel::SUPER_LEVEL && level <= other;
    if (closesByLevel || (isBeneathPopups && staysVisible(module) && module.canPlayerClose()))
      closeModule({slot->name});
  }
}

// Only this layer's modules are stacked by the order of opening.
void ModuleRegistry::raise(Slot& slot) {
  if (slot.module->uiLayerName != ModuleLayer::UI_3_LAYER) return;
  ++lastZOrder_;
  slot.module->setLocalZOrder(lastZOrder_);
}

// A screen that is asked for again may lie beneath others that cover it.
void ModuleRegistry::bringToFront(Slot& slot) {
  raise(slot);
  if (slot.module->uiLayerName != ModuleLayer::UI_3_LAYER || order_.back() == &slot) return;
  std::erase(order_, &slot);
  order_.push_back(&slot);
  resetModuleView(Front::OpenBefore);
}

// The source stays on screen until the new module has come in. It may have closed itself just before.
void ModuleRegistry::replace(Slot& source, const Slot& successor) {
  if (source.status == Status::Closed) order_.insert(std::find(order_.begin(), order_.end(), &successor), &source);
  source.status = Status::Replaced;
  TimerManager::addOnce(entranceMs(*successor.module), handler(this, [this, &source] {
                          if (source.status != Status::Replaced) return;
                          hide(source);
                          resetModuleView(Front::JustOpened);
                        }));
}

// The source is there at once, as every screen that lay behind another one.
void ModuleRegistry::bringBackSource(const Slot& closed) {
  Slot* source = findBuilt(closed.srcModule);
  if (!source || source->status != Status::Replaced) return;
  source->status = Status::Shown;
  constexpr bool atOnce = true;
  source->module->showModule({}, atOnce);
}

void ModuleRegistry::closeModule(const ModuleCloseMsg& msg) {
  logger::error("--关闭模块:{}---", msg.moduleName);
  Slot* slot = findBuilt(msg.moduleName);
  if (!slot) return logger::error("{}--模块不存在---", msg.moduleName);
  if (msg.unlink) slot->srcModule.clear();
  if (slot->status == Status::Closed) return;

  leaveOrder(*slot);
  slot->lastCloseTime = Clock::now();
  // A full screen that closes while another one slides in stays until the new one has arrived: all beneath it is still
  // hidden.
  const bool isBehind = entering_ && slot->module->isFullScreen && !staysVisible(*slot->module);
  bringBackSource(*slot);
  if (isBehind && entering_) {  // the source that came back may have closed the entering module
    TimerManager::addOnce(entranceMs(*entering_->module), handler(this, [this, slot] { hideClosed(*slot); }));
  } else {
    hideClosed(*slot);
  }
}

void ModuleRegistry::leaveOrder(Slot& slot) {
  std::erase(order_, &slot);
  slot.status = Status::Closed;
  if (entering_ == &slot) entering_ = nullptr;
}

void ModuleRegistry::hide(Slot& slot) {
  slot.lastCloseTime = Clock::now();
  if (slot.module->isOpen()) slot.module->hideModule();
}

void ModuleRegistry::hideClosed(Slot& slot) {
  if (!slot.module || slot.status != Status::Closed) return;  // released or opened meanwhile
  hide(slot);
  resetModuleView(Front::OpenBefore);
  releaseIdle();
}

// Shows what is in front and hides what a full-screen module covers, once that has come in.
void ModuleRegistry::resetModuleView(Front front) {
  if (state_ != GameStates::Scene) return;  // the other states have one screen each

  std::vector<Slot*> open = shownSlots();
  auto top =
      std::find_if(open.rbegin(), open.rend(), [this](Slot* s) { return s != entering_ && s->module->isFullScreen; });
  const bool isAnythingCovered = top != open.rend();
  const size_t topIndex = isAnythingCovered ? size_t(open.rend() - top) - 1 : 0;
  const ModuleLayer topLayer = isAnythingCovered ? (*top)->module->uiLayerName : ModuleLayer{};

  bool isCityVisible = false;
  for (size_t i = 0; i < open.size(); ++i) {
    ScreenModule* module = open[i]->module.get();
    if (!module || open[i]->status != Status::Shown) continue;  // closed by one of these calls
    const bool isCovered = i < topIndex || module->uiLayerName < topLayer;
    // A guide points at the city behind the screens that it opens.
    bool isCity = module->name == Modules::MainSceneModule.name;
    bool visible = !isCovered || (isCity && GameUi::current().isStartGuide());
    isCityVisible |= isCity && visible;
    if (staysVisible(*module) || open[i] == entering_) continue;
    const bool hasShownItself = front == Front::JustOpened && i + 1 == open.size() && !isCovered;
    if (!hasShownItself) module->setHidden(Hidden::COVERED, !visible);
    module->setHidden(Hidden::CULLED, isCovered);
  }

  constexpr int cityRate = 50, usualRate = 40;  // frames a second
  const int rate = isCityVisible ? cityRate : usualRate;
  if (rate == frameRate_) return;
  frameRate_ = rate;
  setAnimationInterval(rate);
}

// A replaced module is hidden, too, but comes back.
bool ModuleRegistry::isIdle(const Slot& slot) {
  return slot.module && !slot.module->isOpen() && slot.status == Status::Closed &&
         !getModuleConfig(slot.name).persist && !GameUi::current().isStartGuide();
}

void ModuleRegistry::releaseIdle() {
  Slot* oldest = nullptr;
  for (auto& [name, slot] : slots_)
    if (isIdle(slot) && (!oldest || slot.lastCloseTime < oldest->lastCloseTime)) oldest = &slot;

  if (!oldest || Clock::now() - oldest->lastCloseTime <= GlobalConfig::FinalizeCD) return;
  logger::error("--~timeFinalizeModule~~~关闭释放模块:{}-~~~~~~~--", oldest->name);
  release(*oldest);
}

void ModuleRegistry::releaseClosed() {
  for (auto& [name, slot] : slots_)
    if (isIdle(slot)) release(slot);
}

void ModuleRegistry::finalizeModule(const ModuleCloseMsg& msg) {
  logger::info("--~~~~关闭释放模块:{}-~~~~~~~--", msg.moduleName);
  Slot* slot = findBuilt(msg.moduleName);
  if (!slot) return logger::error("{}--模块不存在---", msg.moduleName);
  if (msg.unlink) slot->srcModule.clear();
  if (slot->status != Status::Closed) {
    leaveOrder(*slot);
    hide(*slot);
    if (!slot->module) return;  // closing it has released it already
  }

  release(*slot);
  bringBackSource(*slot);
  resetModuleView(Front::OpenBefore);
}

void ModuleRegistry::finalize() {
  const bool withTextures = state_ == GameStates::Login;  // the pictures of other states are soon shown again
  for (auto& [name, slot] : slots_)
    if (slot.module) release(slot, withTextures);
}

void ModuleRegistry::addTextureKey(const ScreenModule& module, const std::string& key) {
  Slot* slot = findBuilt(module.name);
  if (!slot || slot->textures.contains(key)) return;
  slot->textures.insert(key);
  ++textureUsers_[key];
  logger::error("~~~~~添加纹理资源到模块~~key:{}~~~module:{}~~", key, module.name);
}

void ModuleRegistry::release(Slot& slot, bool withTextures) {
  leaveOrder(slot);

  std::set<std::string> unused = {ownTexture(slot.name)};
  for (const std::string& key : slot.textures) {
    int& users = textureUsers_[key];
    --users;
    if (users > 0) continue;
    textureUsers_.erase(key);
    unused.insert(key);
  }
  slot.textures.clear();
  if (withTextures)
    for (const std::string& key : unused) removeTextureForKey(key);

  slot.module->endCalls();
  if (released_.empty()) destroyCall_ = Scheduler::add(handler(this, &ModuleRegistry::destroyReleased));
  released_.push_back(std::move(slot.module));
}

void ModuleRegistry::destroyReleased() {
  Scheduler::remove(destroyCall_);
  auto destroyed = std::exchange(released_, {});  // emptied first: destroying one module may release another
}
