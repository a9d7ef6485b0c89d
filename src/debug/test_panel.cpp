#include "debug/test_panel.h"

#include "component/screen/texture_manager.h"
#include "debug/test_state.h"
#include "platform/core/log.h"
#include "platform/scene/layout.h"
#include "platform/scene/screen.h"

namespace {

constexpr size_t kMostLines = 16;

TestState& testState() { return static_cast<TestState&>(GameBaseState::current()); }

}  // namespace

TestPanel::TestPanel(const PanelPlace& place) : BasicPanel(place) {
  onGuardedTap(find("head/lastBtn"), &TestPanel::onNeighbour, -1);
  onGuardedTap(find("head/nextBtn"), &TestPanel::onNeighbour, 1);
  onGuardedTap(find("head"), &TestPanel::onList);
}

void TestPanel::onNeighbour(int step) { testState().showNeighbour(step); }
void TestPanel::onList() { testState().showList(); }

void TestPanel::runTest(const DeveloperTest& test) {
  setText("head/nameTxt", test.name);
  setText("head/showsTxt", test.shows);
  logger::info("测试 {}：{}", test.name, test.shows);
  if (test.run) test.run(*this);
}

Node& TestPanel::holder(Vec2 position, Size size) {
  Node& place = stage.add<Node>();
  place.setSize(size);
  place.setAnchor(0.5f, 0.5f);
  place.setPosition(position);
  return place;
}

Node& TestPanel::showLayout(std::string_view name) {
  Node& layout = stage.addChild(BasicComponent::load(name));
  if (layout.fillsScreen()) {
    layout.setScale(1 / Screen::layoutScale());  // such a layout scales its widgets itself
  } else {
    layout.setPosition(centre());
  }
  return layout;
}

Sprite& TestPanel::showPicture(const std::string& picture, Vec2 position) {
  Sprite& sprite = stage.addChild(TextureManager::createImageView(picture));
  sprite.setPosition(position);
  return sprite;
}

Button& TestPanel::addButton(const std::string& caption, Vec2 position, const Handler<void()>& call) {
  auto& button = static_cast<Button&>(stage.addChild(Layout::make("green")));
  button.setText(caption);
  button.setPosition(position);
  Taps::wire(button, handler(this, [call] { call(); }));
  return button;
}

void TestPanel::printLine(const std::string& line) {
  logger::info("{}", line);
  lines_.push_back(line);
  if (lines_.size() > kMostLines) lines_.pop_front();
  std::string output;
  for (const std::string& shownLine : lines_) output += (output.empty() ? "" : "\n") + shownLine;
  output_.setText(output);
}

TestListPanel::TestListPanel(const PanelPlace& place) : BasicPanel(place) {
  fillRows(find("list"), TestState::catalogue(), &TestListPanel::drawLine);
}

void TestListPanel::drawLine(Line& line, const DeveloperTest& test, int index) {
  line.name.setText(test.name);
  line.shows.setText(test.shows);
  onGuardedTap(line.root, &TestListPanel::onTest, index);
}

void TestListPanel::onTest(int index) { testState().showTest(TestState::catalogue()[size_t(index)].name); }
