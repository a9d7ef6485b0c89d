#include "play/shell.h"

#include "platform/scene/director.h"

namespace {

bool isShown(const Node& node) {
  for (const Node* n = &node; n; n = n->parent())
    if (!n->isVisible()) return false;
  return node.isRunning();
}

template <class F>
void eachNamed(Node* node, F f) {
  if (!node) return;
  if (!node->name().empty()) f(*node);
  for (auto& child : node->children()) eachNamed(child.get(), f);
}

[[noreturn]] void needsTheClient(const std::string& what) { throw Failed{what, "the client does not run"}; }

}  // namespace

void Shell::start(Size) { needsTheClient("the client to start"); }
bool Shell::hasReached(Stage) { return true; }
void Shell::open(const std::string& module, const std::string&) { needsTheClient(module + " to open"); }
void Shell::close(const std::string& module) { needsTheClient(module + " to close"); }

Node* Shell::panel(const std::string& name) {
  Node* found = nullptr;
  eachNamed(Director::scene(), [&](Node& node) {
    if (!found && node.name() == name && isShown(node)) found = &node;
  });
  return found;
}
std::vector<std::string> Shell::shownPanels() {
  std::vector<std::string> names;
  eachNamed(Director::scene(), [&](Node& node) {
    if (isShown(node)) names.push_back(node.name());
  });
  return names;
}
Node* Shell::published(const std::string&, const std::string&) { return nullptr; }
void Shell::press(const std::string&, const std::string& field, std::optional<int>) {
  needsTheClient(field + " to be pressed");
}
std::string Shell::tapLock(Node&) { return {}; }
std::vector<std::string> Shell::takeMessages() { return {}; }
