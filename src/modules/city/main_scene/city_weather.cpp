#include "modules/city/main_scene/city_weather.h"

#include <cmath>

#include "component/screen/effects.h"
#include "modules/city/main_scene/home_city_config.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"

using namespace HomeCityConfig;

CityWeather::CityWeather(Node& view) : view_(view) {}

CityWeather::Sky CityWeather::currentSky() const {
  constexpr double rain = rainFadeInTime + rainTime;
  constexpr double clearing = rainFadeInTime;

  double passed = Clock::seconds() - firstSeenAt_ - rainDelayTime / 1000.0;
  if (passed < 0) return Sky::CLEAR;
  double phase = std::fmod(passed, rain + clearing + sunTime);
  if (phase < rain) return Sky::RAIN;
  return phase < rain + clearing ? Sky::CLEAR : Sky::SUN;
}

// While the player looks at the city, the weather changes slowly. When he comes back to it, the weather is already
// there.
void CityWeather::update() {
  const bool hasJustCome = !isSeen_;
  isSeen_ = true;
  if (firstSeenAt_ < 0) firstSeenAt_ = Clock::seconds();
  const Sky before = sky_;
  sky_ = currentSky();
  if (sky_ == before) return;

  if (!shade_) {
    shade_ = &view_.add<Sprite>("images/ui/white");
    shade_->setTint(color(0x000000));
    shade_->setAnchor(0, 0);
    shade_->setSize(view_.size());
    shade_->setOpacity(0);
    shade_->setZ(weatherZOrder);

    auto add = [this](std::string_view name) {
      Effect& effect = Effects::play(name, view_);
      effect.setPosition(view_.middle());
      effect.setZ(weatherZOrder);
      effect.setPlaying(false);
      return &effect;
    };
    rain_ = add(rainEffect);
    sun_ = add(sunEffect);
  }

  shade_->stopActions();
  shade_->run(act::fadeTo(hasJustCome ? 0 : rainFadeInTime, sky_ == Sky::RAIN ? rainOpacity : 0));
  rain_->setPlaying(sky_ == Sky::RAIN);
  sun_->setPlaying(sky_ == Sky::SUN);
}
