#include "platform/core/audio_out.h"

namespace {
AudioOut silence;
AudioOut* out = &silence;
}  // namespace

AudioOut& AudioOut::current() { return *out; }
void AudioOut::setCurrent(AudioOut* to) { out = to ? to : &silence; }
