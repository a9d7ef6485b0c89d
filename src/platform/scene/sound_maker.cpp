#include "platform/scene/sound_maker.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <map>
#include <numeric>
#include <vector>

namespace {

constexpr int kRate = 22050;            // samples a second
constexpr float kToAThousandth = -7.f;  // e to the power of this is about 0.001

// One of the pure tones that a note consists of.
struct Partial {
  float ratio;  // its pitch divided by that of the note
  float loudness;
  float fade;  // seconds until it is a thousandth as loud
};
struct Instrument {
  char letter;             // by which parts name it
  float attack;            // seconds
  float noise, noiseFade;  // of the stroke itself: loudness, seconds
  Partial partials[6];
};
// Notes are 1 to 7 of the scale, with ' an octave higher and with , an octave lower. Spaces only group them; anything
// else is a rest.
struct Part {
  char instrument;
  float loudness;
  std::string_view notes;
};
struct Piece {
  std::string_view name;
  float key, noteLength;  // the pitch of the 1 in hertz, and seconds
  Part parts[4];
  float loudness = 0.08f;  // of an effect; all music is played at kMusicLoudness
};
constexpr float kMusicLoudness = 0.055f;

// clang-format off
constexpr Instrument kInstruments[] = {
    /* zither */ {'s', .002f, .05f, .03f,  {{1, 1, 2.6f}, {2, .55f, 1.7f}, {3, .4f, 1.1f}, {4, .22f, .8f}, {5, .14f, .5f}, {6, .1f, .4f}}},
    /* low */    {'b', .004f, .02f, .02f,  {{1, 1, 3}, {2, .35f, 1.5f}, {3, .12f, .8f}}},
    /* flute */  {'f', .07f,  .03f, .25f,  {{1, 1, 1.6f}, {2, .18f, 1.2f}, {3, .06f, .8f}}},
    /* bell */   {'g', .002f, 0,    0,     {{1, 1, 2.4f}, {2.76f, .5f, 1.6f}, {5.4f, .25f, .9f}, {8.93f, .1f, .5f}}},
    /* drum */   {'d', .001f, .8f,  .06f,  {{1, 1, .45f}, {1.59f, .6f, .3f}, {2.14f, .5f, .25f}, {3.6f, .9f, .2f}, {5.9f, .7f, .14f}, {9.1f, .4f, .09f}}},
    /* wood */   {'w', .001f, .3f,  .015f, {{1, 1, .09f}, {2.57f, .5f, .05f}}},
    /* blade */  {'h', .005f, 1,    .25f,  {{7.1f, .12f, .3f}, {11.3f, .08f, .2f}}},
};

constexpr Piece kMusic[] = {
    {"BGM_login", 293.7f, .36f, {
        {'s', 1,   "3--5 6-1'- 6-5- 3---   2--3 5-3- 2--- ----   3--5 6-1'- 2'-1'- 6---   5--6 3-2- 1--- ----"
                    "   1'--- 6-5- 3--5 6---   5--6 1'-6- 5--- 3---   2--3 5-6- 3-2- 1---   6,--1 2-3- 2--- ----"},
        {'b', .6f, "1,-5,- 1-5,- 6,-3- 6-3-   2,-6,- 2-6,- 5,-2- 5-2-   1,-5,- 1-5,- 6,-3- 6-3-   2,-5,- 2-5,- 1,-5,- 1---"},
        {'f', .2f, "---- ---- ---- 3'---   ---- ---- 5--- 6---   ---- ---- ---- 6'---   ---- ---- 1'--- ----"}}},
    {"BGM_city", 293.7f, .25f, {
        {'s', 1,   "3-56 1'-65 3-53 2---   5-61' 2'-1'6 5-65 3---   6-1'6 5-32 3-5- 6---   1'-65 3-23 1--- ----"
                    "   1'--- 6-1'- 2'--- 1'-6-   5-6- 5-32 3--- ----   2-35 6-5- 3-2- 1---   2-3- 5-32 1--- ----"
                    "   6--5 6-1'- 2'-1'6 1'---   5-65 3-5- 6-53 5---   1'-2'1' 6-5- 3-56 5---   3-23 5-32 1--- ----"},
        {'b', .6f, "1,-5,- 1-5- 6,-3- 5-3-   2,-6,- 2-6- 5,-2- 5-2-   6,-3- 6-3- 1,-5,- 1-5-   2,-5,- 2-5- 1,-5,- 1---"},
        {'w', .2f, "1--- 1-1- 1--- 1---   1--- 1-1- 1--- 1---   1--- 1-1- 1--- 1---   1--- 1-1- 1--- 1-11"},
        {'f', .2f, "---- ---- 5--- 6---   ---- ---- ---- 3'---   ---- 1'--- ---- ----"}}},
    {"BGM_dungeon", 293.7f, .3f, {
        {'s', 1,   "6,--1 2--- 3-2- 1-6,-   5,--6, 1--- 2--- ----   3--5 6--- 5-3- 2-1-   2--3 1-6,- 6,--- ----"
                    "   6--- 5-3- 2--3 5---   3--- 2-1- 6,--1 2---   1--2 3-5- 6--- 5-3-   2--1 6,-5,- 6,--- ----"},
        {'b', .7f, "6,,--- 6,,-3,- 6,,--- 6,,-3,-   5,,--- 5,,-2,- 5,,--- 5,,-2,-   6,,--- 6,,-3,- 2,--- 2,-6,-   3,,--- 3,,-2,- 6,,--- 6,,-3,-"},
        {'f', .25f, "---- ---- 6--- ----   ---- ---- 3'--- 2'---   ---- ---- ---- ----   ---- 1'--- 6--- ----"},
        {'d', .5f, "1,,--- ---- 1,,--- --1,,-   1,,--- ---- 1,,--- --1,,-   1,,--- ---- 1,,--- --1,,-   1,,--- ---- 1,,--- 1,,-1,,1,,"}}},
    {"battle_fb01", 293.7f, .15f, {
        {'s', 1,    "6-66 1'-6- 5-65 3---   5-55 6-5- 3-53 2---   3-33 5-6- 1'-2'1' 6---   5-65 3-2- 3-23 6,---"
                    "   3'-2'1' 6-1'- 2'-1'6 5---   1'-65 3-5- 6-53 2---   2-23 5-5- 6-1'6 5---   3-35 2-1- 2-12 6,---"
                    "   6--- 6-53 5-6- 1'---   2'-2'2' 1'-6- 5-56 1'---   3'-2'- 1'-2'1' 6-56 5---   3-56 5-3- 2-31 6,---"},
        {'b', .7f,  "6,,-6,,- 6,-6,,- 6,,-6,,- 6,-6,,-   5,,-5,,- 5,-5,,- 2,,-2,,- 2,-2,,-   3,,-3,,- 3,-3,,- 6,,-6,,- 6,-6,,-   2,,-2,,- 2,-2,,- 6,,-6,,- 6,-6,,-"},
        {'d', .8f,  "1,,--1,, --1,,- 1,,--1,, 1,,-1,,-   1,,--1,, --1,,- 1,,--1,, 1,,1,,1,,1,,   1,,--1,, --1,,- 1,,--1,, 1,,-1,,-   1,,--1,, --1,,- 1,,--1,, 1,,1,,1,,1,,"},
        {'w', .25f, "--1- --1- --1- --11   --1- --1- --1- --11   --1- --1- --1- -111"}}},
};

constexpr Piece kEffects[] = {
    {"Button",           880,    .03f, {{'w', 1, "1"}, {'s', .1f, "-5"}}, .05f},
    {"TouchMarket",      587.3f, .06f, {{'g', .6f, "15"}, {'w', .5f, "1"}}},
    {"yx01",             587.3f, .06f, {{'s', 1, "135"}}},
    {"yx02",             587.3f, .07f, {{'w', .8f, "1-1"}, {'s', .6f, "1-5"}}},
    {"yx03",             220,    .09f, {{'d', 1, "1--1"}, {'h', .3f, "1"}}},
    {"yx_error",         293.7f, .11f, {{'w', 1, "3-1"}, {'s', .5f, "2-1"}}},
    {"yx_jiesuo",        587.3f, .08f, {{'g', .8f, "1351'"}, {'w', .6f, "1"}}},
    {"yx_dianbing",      146.8f, .08f, {{'d', 1, "1-11-1-1"}, {'s', .4f, "------6'"}}},
    {"yx_item",          587.3f, .06f, {{'g', .7f, "35"}}},
    {"yx_equip",         440,    .05f, {{'h', .6f, "1"}, {'g', .7f, "-5"}}},
    {"yx_power",         587.3f, .07f, {{'s', 1, "12356"}, {'g', .5f, "----1'"}}},
    {"yx_login",         293.7f, .1f,  {{'s', 1, "1,51351'"}, {'g', .3f, "1"}}},
    {"yx_bird",          1174.7f, .07f, {{'f', .5f, "353-6-5"}}, .04f},
    {"yx_PutStar",       880,    .05f, {{'g', 1, "15"}, {'d', .3f, "1,,"}}},
    {"zhuchengshengji",  293.7f, .12f, {{'s', 1, "13561'"}, {'g', .5f, "1---1'"}, {'d', .7f, "1,,-1,,-1,,"}}},
    {"guide02",          587.3f, .1f,  {{'s', 1, "35"}}},
    {"guide03",          587.3f, .1f,  {{'s', 1, "561'"}}},
    {"battle_start",     146.8f, .11f, {{'d', 1, "1-1-111111"}, {'g', .5f, "--------1"}}},
    {"battle_win",       293.7f, .14f, {{'s', 1, "1-356-1'"}, {'d', .8f, "1,,-1,,-1,,-1,,"}, {'g', .4f, "------1'"}}},
    {"battle_lose",      293.7f, .25f, {{'s', 1, "3-21-6,"}, {'d', .6f, "1,,----1,,"}}},
    {"battlle_daoatk",   330,    .04f, {{'h', 1, "1"}}},
    {"battlle_daohit",   330,    .04f, {{'h', .6f, "1"}, {'g', .4f, "5'"}, {'d', .6f, "1,"}}},
    {"battlle_gongatk",  247,    .04f, {{'s', .8f, "1"}, {'h', .6f, "-1"}}},
    {"battlle_gonghit",  494,    .04f, {{'w', 1, "1"}, {'d', .4f, "1,"}}},
    {"battlle_qiangatk", 294,    .05f, {{'h', .9f, "11"}}},
    {"battlle_qianghit", 587.3f, .05f, {{'w', .6f, "1"}, {'h', .5f, "1"}, {'d', .6f, "1,"}}},
    {"battlle_qiatk",    146.8f, .08f, {{'d', .9f, "1-11-11"}}},
    {"battlle_qihit",    146.8f, .06f, {{'d', 1, "1,1"}, {'h', .5f, "1"}}},
};
// clang-format on

// The sound as it is put together, sample by sample. If it loops, what rings on beyond its end is heard at its beginning.
class Tape {
 public:
  Tape(float seconds, bool loops) : sound_(size_t(seconds * kRate)), loops_(loops) {}

  // The same note at each of the times, which are in seconds.
  void play(const Instrument& instrument, const std::vector<float>& times, float hertz, float loudness) {
    tone_.clear();
    for (const Partial& partial : instrument.partials) {
      const float partialHertz = hertz * partial.ratio;
      const bool canBeHeard = partial.loudness > 0 && partialHertz < kRate * 0.45f;
      if (canBeHeard) addPartial(partialHertz, loudness * partial.loudness, partial.fade, instrument.attack);
    }
    for (float time : times) {
      addSound(size_t(time * kRate), tone_);
      addStrokeNoise(instrument, size_t(time * kRate), loudness);
    }
  }

  // What was played comes back from the walls twice, softer. The sum begins at the end, so that no echo has one of its
  // own.
  void addEcho() {
    constexpr size_t nearWall = size_t(0.083f * kRate);  // samples after which the echo comes
    constexpr size_t farWall = size_t(0.197f * kRate);
    const std::vector<float> end(sound_.end() - farWall, sound_.end());
    auto heardBefore = [&](size_t i, size_t samples) {
      if (i >= samples) return sound_[i - samples];
      return loops_ ? end[i + farWall - samples] : 0;
    };
    for (size_t i = sound_.size(); i-- > 0;)
      sound_[i] += heardBefore(i, nearWall) * 0.22f + heardBefore(i, farWall) * 0.13f;
  }

  void fadeOut(float seconds) {
    size_t count = size_t(seconds * kRate);
    for (size_t i = 0; i < count; ++i) sound_[sound_.size() - 1 - i] *= float(i) / float(count);
  }

  // `loudness` is that of the loudest tenth of a second on a phone, whose speaker has no bass.
  std::string toWav(float loudness) const {
    constexpr size_t span = kRate / 10;  // samples of a tenth of a second
    constexpr float highestPeak = 0.85f;
    constexpr float lowPass = 0.157f;  // lets through what lies below 600 hertz

    float peak = 0.001f;
    float bass = 0, restOfBass = 0;  // taken off in two steps, the second one from what the first has left
    float sum = 0;                   // of the squares, in this tenth of a second
    float highestSum = 1e-9f;        // that of the loudest tenth so far
    for (size_t i = 0; i < sound_.size(); ++i) {
      peak = std::max(peak, std::fabs(sound_[i]));
      bass += (sound_[i] - bass) * lowPass;
      restOfBass += (sound_[i] - bass - restOfBass) * lowPass;
      const float heard = sound_[i] - bass - restOfBass;
      sum += heard * heard;
      if (i % span == span - 1) {
        highestSum = std::max(highestSum, sum);
        sum = 0;
      }
    }
    const float scale = 32767 * std::min(loudness / std::sqrt(highestSum / span), highestPeak / peak);

    uint32_t bytes = uint32_t(sound_.size() * 4);
    struct Header {
      char riff[4] = {'R', 'I', 'F', 'F'};
      uint32_t size;
      char kind[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
      uint32_t formatSize = 16;
      uint16_t format = 1, channels = 1;
      uint32_t samplesASecond = kRate * 2;
      uint32_t bytesASecond = kRate * 4;
      uint16_t sampleSize = 2, bits = 16;
      char data[4] = {'d', 'a', 't', 'a'};
      uint32_t dataSize;
    } header{.size = bytes + 36, .dataSize = bytes};
    std::string file(sizeof header + bytes, '\0');
    std::memcpy(file.data(), &header, sizeof header);

    // The mixer plays twice as many samples a second, so another one is put behind each. The sound library could do
    // that, too, but takes longer for it than composing does.
    auto sample = [this](size_t i) { return sound_[i < sound_.size() ? i : i - sound_.size()]; };  // goes round
    for (size_t i = 0; i < sound_.size(); ++i) {
      // On a curve through the two samples before and the two behind.
      const float between = (9 * (sound_[i] + sample(i + 1)) - sample(i + sound_.size() - 1) - sample(i + 2)) / 16;
      const int16_t both[] = {int16_t(sound_[i] * scale), int16_t(between * scale)};
      std::memcpy(&file[sizeof header + i * 4], both, 4);
    }
    return file;
  }

 private:
  void addStrokeNoise(const Instrument& instrument, size_t start, float loudness) {
    float level = loudness * instrument.noise;
    float noise = 0;
    for (size_t i = 0; level > 0.001f; ++i) {
      random_ = random_ * 1664525 + 1013904223;
      noise += (float(int32_t(random_)) / 2147483648.f - noise) * 0.5f;  // halfway there, so that it sounds softer
      addSample(start + i, noise * level);
      level *= std::exp(kToAThousandth / (instrument.noiseFade * kRate));
    }
  }

  // Adds a tone that dies away to the note: each sample follows from the two before it.
  void addPartial(float hertz, float loudness, float fade, float attack) {
    const float kept = std::exp(kToAThousandth / (fade * kRate));  // part of the loudness, from sample to sample
    const float angle = 6.2831853f * hertz / kRate;
    const float lastFactor = 2 * kept * std::cos(angle);
    const float secondLastFactor = kept * kept;
    float last = -std::sin(angle) / kept;
    float current = 0;

    size_t count = size_t(fade * kRate);
    const size_t rise = size_t(attack * kRate) + 1;
    if (!loops_) count = std::min(count, sound_.size());  // the rest isn't heard
    tone_.resize(std::max(tone_.size(), count));

    for (size_t i = 0; i < count; ++i) {
      tone_[i] += current * (i < rise ? loudness * float(i) / float(rise) : loudness);
      const float next = lastFactor * current - secondLastFactor * last;
      last = current;
      current = next;
    }
  }

  void addSample(size_t place, float sample) {
    if (place >= sound_.size()) {
      if (!loops_) return;
      place %= sound_.size();
    }
    sound_[place] += sample;
  }

  void addSound(size_t start, const std::vector<float>& sound) {
    for (size_t i = 0; i < sound.size();) {
      size_t place = start + i;
      if (place >= sound_.size() && !loops_) return;
      place %= sound_.size();
      const size_t count = std::min(sound.size() - i, sound_.size() - place);
      std::transform(&sound[i], &sound[i] + count, &sound_[place], &sound_[place], std::plus());
      i += count;
    }
  }

  std::vector<float> sound_;
  std::vector<float> tone_;  // the note that play() adds
  bool loops_;
  uint32_t random_ = 1;
};

// Calls with the number of each note, rests included, and its pitch as a multiple of the key. Returns how many there are.
template <class Call>
int forEachNote(std::string_view notes, Call call) {
  int count = 0;
  for (size_t i = 0; i < notes.size(); ++i) {
    char c = notes[i];
    if (c == ' ') continue;
    if (c >= '1' && c <= '7') {
      constexpr float scale[] = {1, 9 / 8.f, 5 / 4.f, 4 / 3.f, 3 / 2.f, 5 / 3.f, 15 / 8.f};
      float ratio = scale[c - '1'];
      for (; i + 1 < notes.size() && (notes[i + 1] == '\'' || notes[i + 1] == ','); ++i)
        ratio *= notes[i + 1] == ',' ? 0.5f : 2;
      call(count, ratio);
    }
    ++count;
  }
  return count;
}

}  // namespace

std::string composeSound(std::string_view name) {
  const Piece* piece = nullptr;
  for (const Piece& music : kMusic)
    if (music.name == name) piece = &music;
  const bool isMusic = piece != nullptr;
  for (const Piece& effect : kEffects)
    if (effect.name == name) piece = &effect;
  if (!piece) return {};

  // Shorter parts of a piece of music are repeated until all parts end together.
  int noteCount = 0;
  for (const Part& part : piece->parts) {
    const int notesOfPart = forEachNote(part.notes, [](int, float) {});
    const bool isRepeated = isMusic && noteCount > 0 && notesOfPart > 0;
    noteCount = isRepeated ? std::lcm(noteCount, notesOfPart) : std::max(noteCount, notesOfPart);
  }

  const float ringingOn = isMusic ? 0.f : 0.8f;  // s after the last note
  Tape tape(float(noteCount) * piece->noteLength + ringingOn, isMusic);
  for (const Part& part : piece->parts) {
    for (const Instrument& instrument : kInstruments) {
      if (instrument.letter != part.instrument) continue;
      std::map<float, std::vector<float>> timesOfPitch;  // a tune has few pitches
      const int end = isMusic ? noteCount : 1;
      for (int first = 0; first < end;) {
        first += forEachNote(part.notes, [&](int note, float ratio) {
          timesOfPitch[ratio].push_back(float(first + note) * piece->noteLength);
        });
      }
      for (auto& [ratio, times] : timesOfPitch) tape.play(instrument, times, piece->key * ratio, part.loudness);
    }
  }

  tape.addEcho();
  if (!isMusic) tape.fadeOut(0.3f);
  return tape.toWav(isMusic ? kMusicLoudness : piece->loudness);
}
