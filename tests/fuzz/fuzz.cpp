// Feeds the readers of outside data with bent data: the first byte says which reader, the rest is its input.
//
//   ninja -C build/checked fuzz && build/checked/tests/fuzz 60        changes sound data at random for 60 seconds
//   build/checked/tests/fuzz 60 7                                     the same changes each time
//
// What broke something stays behind as fuzz.last.
//
// With clang's -fsanitize=fuzzer,address,undefined and without the main() below it looks for new paths itself.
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

void readFrame(std::string_view data) {
  for (const NetMessage& m : FrameCodec::fromServer(data)) {
    m.data.num("rs");
    // What was read can be written, and comes back the same.
    Message again = Message::of("M7.M70001.S2C", m.data.as<Whole>());
    if (again.bytes() != Message::of("M7.M70001.S2C", Message("M7.M70001.S2C", again.bytes()).as<Whole>()).bytes())
      abort();
  }
  FrameCodec::fromClient(data);
}

void readText(Value (*read)(std::string_view), std::string (*write)(const Value&), std::string_view data) {
  Value value = read(data);
  value.as<Whole>();
  value.as<std::vector<Part>>();
  if (value && write(read(write(value))) != write(value)) abort();
}

void readTable(std::string_view data) {
  Table table("fuzz", data);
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
  const std::string archive = workFolder() + "a.zip";
  const std::string out = workFolder() + "out";
  std::ofstream(archive, std::ios::binary) << data;
  bool isOver = false;
  auto end = handler([&] { isOver = true; });
  Unzip unzip(archive, out, {{}, end, end});
  int frames = 0;
  while (!isOver) {
    if (++frames > 2000) abort();  // more than the largest archive takes
    Scheduler::callDue(0.02);
  }
  for (const auto& entry : std::filesystem::directory_iterator(workFolder()))
    if (entry.path() != archive && entry.path() != out) abort();
  std::filesystem::remove_all(out);
}

void readLayout(std::string_view data) {
  LayoutFile file = LayoutFile::parse("fuzz", data);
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
  Image image = readImage(path, fault);
  std::filesystem::remove(path);
  if (bool(image) != fault.empty()) abort();
}

void readSound(std::string_view data) {
  std::string sound = soundOfMp3(data, 60);
  if (soundOfMp3(sound, 60) != sound) abort();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  std::string_view rest(reinterpret_cast<const char*>(data) + 1, size - 1);
  if (*data == 'f') readFrame(rest);
  if (*data == 't') readText(unserialize, serialize, rest);
  if (*data == 'j') readText(jsonDecode, jsonEncode, rest);
  if (*data == 'x') readTable(rest);
  if (*data == 'z') readArchive(rest);
  if (*data == 'l') readLayout(rest);
  if (*data == 'h') HtmlUtils::parsestr(rest);
  if (*data == 'p') readPicture(rest);
  if (*data == 'm') readSound(rest);
  return 0;
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  logger::level = LogLevel::Fatal;
  Files::searchFirst(inBuild("tests/schemas/own"));
  std::filesystem::create_directories(workFolder());
  std::atexit([] { std::filesystem::remove_all(workFolder()); });
  return 0;
}

namespace {

std::string archive() {
  const std::string path = workFolder() + "seed.zip";
  writeArchive(path, {{"ui/", ""}, {"ui/a.txt", std::string(300, 'a')}, {"b", "bc"}});
  std::string bytes = Files::readFile(path);
  std::filesystem::remove(path);
  return bytes;
}

std::string photo(const std::string& kind) { return Files::readFile(inSource("tests/fuzz/photo." + kind)); }

std::vector<std::string> seeds() {
  Whole whole{-5, true, 0.25, "曹操", {1}, {~0ull}, {1, 2}, {{3, {}}, {-4, 1ll << 40}}, {5, -6, 0}, {"", "甲"}};
  NetMessage message{7, 70001, Message::of("M7.M70001.S2C", whole)};
  std::vector<NetMessage> three(3, message);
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
      "z" + archive(),
      "p" + photo("jpg"),
      "p" + photo("png"),
      "p" + photo("webp"),
      "m\xff\xe3\x18\xc4" + std::string(68, '\0') + "\xff\xe3\x18\xc4" + std::string(68, '\0'),
      "h<p color='255,0,0' size=\"20\">a &lt;b&gt;<br/><ul><li>c<li>d</ul></p><!-- e -->",
      "lPanel a size=600x50% at=center,top-20 color=#80c0ff touch\n  Text b at=10,20 fontSize=22 text=\"a \\n三\"\n"
      "  ListView c size=60x70 margin=8 b.text=x\n    row d size=60x10\ntimeline open loop\n  a 0 opacity=0 scale=0.8\n"
      "  a 0.3 opacity=255 ease=backOut\n"};
}

}  // namespace

int main(int count, char** argv) {
  LLVMFuzzerInitialize(nullptr, nullptr);
  std::mt19937 random{count > 2 ? unsigned(atoi(argv[2])) : std::random_device()()};
  auto any = [&](size_t below) { return random() % below; };
  const auto sound = seeds();
  auto end = std::chrono::steady_clock::now() + std::chrono::seconds(argv[1] ? atoi(argv[1]) : 10);
  long runs = 0;
  for (; std::chrono::steady_clock::now() < end; ++runs) {
    std::string data = sound[any(sound.size())];
    for (size_t changes = any(6) + 1; changes > 0 && data.size() > 2; --changes) {
      size_t at = 1 + any(data.size() - 1);
      size_t length = std::min(any(12), data.size() - at);
      switch (any(5)) {
        case 0:
          data[at] = char(random());
          break;
        case 1:
          data[at] = char(data[at] ^ 1 << any(8));
          break;
        case 2:
          data.erase(at, length);
          break;
        case 3:
          data.insert(at, data.substr(at, length));
          break;
        default:
          data.insert(at, sound[any(sound.size())].substr(0, length));
      }
    }
    std::ofstream("fuzz.last", std::ios::binary) << data;
    LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(data.data()), data.size());
  }
  std::cout << runs << " runs\n";
}
