#include "modules/war/world_boss/soldiers_factory.h"

#include "framework/config_data_manager.h"
#include "modules/war/battle/battle_const.h"

SoldiersFactory::SoldiersFactory(Node& parent, int group) {
  constexpr int attackers = BattleConst::Left;
  constexpr int frontZ = 1000;
  Row row = ConfigDataManager::find(ConfigData::ModelGroConfig, group);
  if (!row) return;

  auto data = SkeletonData::load("model/" + std::to_string(group));
  const int count = std::min(row.num("num"), BattleConst::mostFigures);
  for (int number = 1; number <= count; ++number) {
    Row place = ConfigDataManager::find(ConfigData::ZhenfaConfig,
                                        {{"type", row.num("formationID")}, {"eye", number}, {"camp", attackers}});
    auto& figure = parent.add<Skeleton>(data);
    figure.setPosition(float(place.num("x")), float(place.num("y")));
    figure.setZ(frontZ - place.num("y"));
    figure.setScale(-1, 1);
    center_ += figure.x();
    modelQueue_.push_back(&figure);
  }
  center_ /= float(std::max<size_t>(1, modelQueue_.size()));
}

SoldiersFactory::~SoldiersFactory() {
  for (Skeleton* figure : modelQueue_) figure->removeFromParent();
}

void SoldiersFactory::runAction(std::string_view animation, bool loop) {
  for (Skeleton* figure : modelQueue_) figure->play(animation, loop);
}

float SoldiersFactory::getMaxHeight() const {
  float highest = 0;
  for (const Skeleton* figure : modelQueue_) highest = std::max(highest, figure->y());
  return modelQueue_.empty() ? 0 : highest + modelQueue_[0]->height();
}

float SoldiersFactory::getMaxWidth() const {
  float widest = 0;
  for (const Skeleton* figure : modelQueue_) widest = std::max(widest, figure->x());
  return modelQueue_.empty() ? 0 : widest + modelQueue_[0]->width();
}

float SoldiersFactory::getMinHeight() const {
  float lowest = 0;
  for (const Skeleton* figure : modelQueue_) lowest = std::min(lowest, figure->y());
  return lowest;
}
