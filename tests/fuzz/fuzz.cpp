// Feeds the readers of outside data with damaged data: the first byte says which reader, the rest is its input.
//
//   ninja -C build/checked fuzz && build/checked/tests/fuzz 60        damages good data at random for 60 seconds
//   build/checked/tests/fuzz 60 7                                     the same damage each time
//
// The data that has made a reader fail stays behind as fuzz.last.
//
// With clang's -fsanitize=fuzzer,address,undefined and without the main() below it looks for new paths itself.
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <random>

#include "framework/frame_codec.h"
#include "framework/html_utils.h"
#include "framework/table.h"
#include "framework/value.h"
#include "platform/core/archive.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "platform/core/mp3.h"
#include "platform/core/scheduler.h"
#include "platform/core/unzip.h"
#include "platform/scene/image_file.h"
#include "platform/scene/layout.h"
#include "platform/scene/layout_file.h"
#include "platform/scene/layout_timeline.h"
#include "support/folders.h"

namespace {

// ---- the readers. Each aborts at a result that no data may lead to

struct Part {
  int id = 0;
  std::optional<int64_t> num;
  FIELDS(id, num)
};
struct Whole {
  int typeid_ = 0;
  bool isOpen = false;
  double rate = 0;
  std::string name;
  Id playerId, legionId;
  Part first;
  std::vector<Part> parts;
  std::vector<int> levels;
  std::vector<std::string> words;
  FIELDS(typeid_, isOpen, rate, name, playerId, legionId, first, parts, levels, words)
};

constexpr auto kMessageType = "M7.M70001.S2C";

void readFrame(std::string_view data) {
  for (const NetMessage& message : FrameCodec::fromServer(data)) {
    message.data.num("rs");
    // What was read can be written, and comes back the same.
    const Message written = Message::of(kMessageType, message.data.as<Whole>());
    const Message readAgain(kMessageType, written.bytes());
    if (Message::of(kMessageType, readAgain.as<Whole>()).bytes() != written.bytes()) abort();
  }
  FrameCodec::fromClient(data);
}

void readText(Value (*read)(std::string_view), std::string (*write)(const Value&), std::string_view data) {
  const Value value = read(data);
  value.as<Whole>();
  value.as<std::vector<Part>>();
  if (!value) return;
  const std::string written = write(value);
  if (write(read(written)) != written) abort();
}

void readLiteral(std::string_view data) { readText(unserialize, serialize, data); }
void readJson(std::string_view data) { readText(jsonDecode, jsonEncode, data); }

void readTable(std::string_view data) {
  const Table table("fuzz", data);
  for (const Table::Column& column : table.columns()) {
    for (Row row : table) {
      if (row.has(column.name)) {
        row.text(column.name);
        row.num(column.name);
        row.cells<Whole>(column.name);
      }
      table.find({{column.name, row.num("ID")}});
    }
  }
}

// A folder in memory: the disk would be the slowest part.
const std::string& workFolder() {
  static const std::string folder = "/dev/shm/fuzz." + std::to_string(getpid()) + "/";
  return folder;
}

void readArchive(std::string_view data) {
  constexpr int mostFrames = 2000;  // more than the largest archive takes
  const std::string archive = workFolder() + "a.zip";
  const std::string out = workFolder() + "out";
  std::ofstream(archive, std::ios::binary) << data;

  bool isOver = false;
  const auto end = handler([&] { isOver = true; });
  const Unzip unzip(archive, out, {{}, end, end});
  for (int frame = 0; frame < mostFrames && !isOver; ++frame) Scheduler::callDue(0.02);
  if (!isOver) abort();

  for (const auto& entry : std::filesystem::directory_iterator(workFolder())) {
    const bool isOutside = entry.path() != archive && entry.path() != out;
    if (isOutside) abort();
  }
  std::filesystem::remove_all(out);
}

void readLayout(std::string_view data) {
  const LayoutFile file = LayoutFile::parse("fuzz", data);
  Node root;
  for (const LayoutElement& element : file.elements) {
    if (element.kind == "timeline") {
      Timeline(file, element, root).run();
    } else {
      Layout::add(root, file, element);
    }
  }
  takeFaults();
}

void readPicture(std::string_view data) {
  const std::string path = workFolder() + "a.jpg";
  std::ofstream(path, std::ios::binary) << data;
  std::string fault;
  const Image image = readImage(path, fault);
  std::filesystem::remove(path);
  const bool isRead = bool(image);
  if (isRead != fault.empty()) abort();
}

void readSound(std::string_view data) {
  constexpr double longest = 60;  // seconds
  const std::string sound = soundOfMp3(data, longest);
  if (soundOfMp3(sound, longest) != sound) abort();
}

constexpr struct {
  char firstByte;
  void (*read)(std::string_view data);
} kReaders[] = {{'f', readFrame},
                {'t', readLiteral},
                {'j', readJson},
                {'x', readTable},
                {'z', readArchive},
                {'l', readLayout},
                {'h', [](std::string_view data) { HtmlUtils::parsestr(data); }},
                {'p', readPicture},
                {'m', readSound}};

}  // namespace

// ---- what clang's fuzzer calls, too

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::string_view input(reinterpret_cast<const char*>(data), size);
  for (const auto& [firstByte, read] : kReaders)
    if (input[0] == firstByte) read(input.substr(1));
  return 0;
}

// SDL2_image 2.8.8, which Debian 13 has, keeps the pixels of a damaged JPEG. Whole traces tell which leak that is.
extern "C" const char* __lsan_default_suppressions() { return "leak:IMG_LoadJPG_RW"; }
extern "C" const char* __asan_default_options() { return "fast_unwind_on_malloc=0"; }

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  logger::level = LogLevel::Fatal;
  Files::searchFirst(inBuild("tests/schemas/own"));
  std::filesystem::create_directories(workFolder());
  std::atexit([] { std::filesystem::remove_all(workFolder()); });
  return 0;
}

// ---- the data

namespace {

std::string smallArchive() {
  const std::string path = workFolder() + "good.zip";
  writeArchive(path, {{"ui/", ""}, {"ui/a.txt", std::string(300, 'a')}, {"b", "bc"}});
  std::string bytes = Files::readFile(path);
  std::filesystem::remove(path);
  return bytes;
}

std::string photo(const std::string& kind) { return Files::readFile(inSource("tests/fuzz/photo." + kind)); }

// Good data for each reader, behind the byte that names it.
std::vector<std::string> goodData() {
  const Whole whole{-5, true, 0.25, "曹操", {1}, {~0ull}, {1, 2}, {{3, {}}, {-4, 1ll << 40}}, {5, -6, 0}, {"", "甲"}};
  const NetMessage message{7, 70001, Message::of(kMessageType, whole)};
  const std::vector<NetMessage> three(3, message);
  return {
      "f" + FrameCodec::toClient(three),
      "f" + FrameCodec::toClient(three, true),
      "f" + FrameCodec::toServer(three, 7),
      "t" + serialize(Value::of(whole)),
      "t return {a = -0x1F, ['b'] = {1, nil, 2.5e3; 'x\\065'}, [3] = true,}",
      "j" + jsonEncode(Value::of(whole)),
      "j[{\"a\": null, \"b\": [1, -2.5e3, \"\\u4e00\", true]}]",
      "x{\"columns\": {\"ID\": \"number\", \"a\": \"text\", \"b\": \"[reward] = []\"},\n\"rows\": [\n[2, \"x\\n\"],\n"
      "[1,\n  \"y\", {\"b\": [[1, 2, 3], [4]]}]\n]}\n",
      "z" + smallArchive(),
      "p" + photo("jpg"),
      "p" + photo("png"),
      "p" + photo("webp"),
      "m\xff\xe3\x18\xc4" + std::string(68, '\0') + "\xff\xe3\x18\xc4" + std::string(68, '\0'),
      "h<p color='255,0,0' size=\"20\">a &lt;b&gt;<br/><ul><li>c<li>d</ul></p><!-- e -->",
      "lPanel a size=600x50% at=center,top-20 color=#80c0ff touch\n  Text b at=10,20 fontSize=22 text=\"a \\n三\"\n"
      "  ListView c size=60x70 margin=8 b.text=x\n    row d size=60x10\ntimeline open loop\n  a 0 opacity=0 scale=0.8\n"
      "  a 0.3 opacity=255 ease=backOut\n"};
}

using Random = std::mt19937;

size_t anyBelow(size_t limit, Random& random) { return random() % limit; }

// Changes, repeats or leaves out something, or puts in a piece of other data. The first byte stays.
void damage(std::string& data, const std::vector<std::string>& others, Random& random) {
  const size_t at = 1 + anyBelow(data.size() - 1, random);
  const size_t length = std::min(anyBelow(12, random), data.size() - at);
  switch (anyBelow(5, random)) {
    case 0:
      data[at] = char(random());
      break;
    case 1:
      data[at] = char(data[at] ^ 1 << anyBelow(8, random));
      break;
    case 2:
      data.erase(at, length);
      break;
    case 3:
      data.insert(at, data.substr(at, length));
      break;
    default:
      data.insert(at, others[anyBelow(others.size(), random)].substr(0, length));
  }
}

}  // namespace

int main(int count, char** argv) {
  const int seconds = count > 1 ? std::atoi(argv[1]) : 10;
  Random random{count > 2 ? unsigned(std::atoi(argv[2])) : std::random_device()()};
  LLVMFuzzerInitialize(nullptr, nullptr);

  const std::vector<std::string> good = goodData();
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
  long runs = 0;
  for (; std::chrono::steady_clock::now() < end; ++runs) {
    std::string data = good[anyBelow(good.size(), random)];
    const size_t changes = 1 + anyBelow(6, random);
    for (size_t i = 0; i < changes && data.size() > 2; ++i) damage(data, good, random);

    std::ofstream("fuzz.last", std::ios::binary) << data;
    LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(data.data()), data.size());
  }
  std::cout << runs << " runs\n";
}
