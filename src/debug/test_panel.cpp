#include "debug/test_panel.h"

#include "component/screen/texture_manager.h"
#include "debug/test_state.h"
#include "platform/core/log.h"
#include "platform/scene/layout.h"
#include "platform/scene/screen.h"

namespace {

constexpr size_t kMostLines = 16;

TestState& tests() { return static_cast<TestState&>(GameBaseState::current()); }

}  // namespace

TestPanel::TestPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("head/lastBtn"), &TestPanel::onTurn, -1);
  onTap(find("head/nextBtn"), &TestPanel::onTurn, 1);
  onTap(find("head"), &TestPanel::onList);
}

void TestPanel::onTurn(int by) { tests().turn(by); }
void TestPanel::onList() { tests().showList(); }

void TestPanel::start(const DeveloperTest& test) {
  setText("head/nameTxt", test.name);
  setText("head/showsTxt", test.shows);
  logger::info("测试 {}：{}", test.name, test.shows);
  if (test.run) test.run(*this);
}

Node& TestPanel::holder(Vec2 at, Size size) {
  Node& place = stage.add<Node>();
  place.setSize(size);
  place.setAnchor(0.5f, 0.5f);
  place.setPosition(at);
  return place;
}

Node& TestPanel::showLayout(std::string_view name) {
  Node& shown = stage.addChild(BasicComponent::load(name));
  if (shown.fillsScreen()) {
    shown.setScale(1 / Screen::layoutScale());  // the layout fits what it holds by itself
  } else {
    shown.setPosition(centre());
  }
  return shown;
}

Sprite& TestPanel::showPicture(const std::string& picture, Vec2 at) {
  Sprite& sprite = stage.addChild(TextureManager::createImageView(picture));
  sprite.setPosition(at);
  return sprite;
}

Button& TestPanel::addButton(const std::string& caption, Vec2 at, const Handler<void()>& call) {
  auto& button = static_cast<Button&>(stage.addChild(Layout::make("green")));
  button.setText(caption);
  button.setPosition(at);
  Taps::wire(button, handler(this, [call] { call(); }));
  return button;
}

void TestPanel::write(const std::string& line) {
  logger::info("{}", line);
  lines_.push_back(line);
  if (lines_.size() > kMostLines) lines_.pop_front();
  std::string all;
  for (const std::string& one : lines_) all += (all.empty() ? "" : "\n") + one;
  output_.setText(all);
}

TestListPanel::TestListPanel(const PanelPlace& place) : BasicPanel(place) {
  fillRows(find("list"), TestState::catalogue(), &TestListPanel::drawLine);
}

void TestListPanel::drawLine(Line& line, const DeveloperTest& test, int index) {
  line.name.setText(test.name);
  line.shows.setText(test.shows);
  onTap(line.root, &TestListPanel::onTest, index);
}

void TestListPanel::onTest(int index) { tests().start(TestState::catalogue()[size_t(index)].name); }
