// Updates on a phone whose battery dies, or which ends the client, at any moment.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "app/phone_test.h"
#include "game/phone_info.h"
#include "game/recording_ui.h"
#include "modules/start/loader/game_loader.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

namespace fs = std::filesystem;

// Called before each step that changes a folder, and when a file has reached the disk.
void (*beforeStep)() = [] {};
std::map<ino_t, off_t> onDisk;  // bytes that a dead battery leaves

}  // namespace

// The system's own functions, which the client calls, too.
extern "C" int rename(const char* from, const char* to) noexcept {
  beforeStep();
  return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

extern "C" int mkdir(const char* path, mode_t mode) noexcept {
  beforeStep();
  return mkdirat(AT_FDCWD, path, mode);
}

extern "C" int remove(const char* path) noexcept {
  beforeStep();
  const int isLeft = unlinkat(AT_FDCWD, path, 0);
  return isLeft && errno == EISDIR ? unlinkat(AT_FDCWD, path, AT_REMOVEDIR) : isLeft;
}

extern "C" int fsync(int file) {
  struct stat state{};
  if (fstat(file, &state) == 0) onDisk[state.st_ino] = state.st_size;
  return fdatasync(file);
}

namespace {

class PowerLostTest : public PhoneTest, public Owner {
 protected:
  // An update whose two files name it.
  void exposeToGuide(int version) {
    const std::string number = std::to_string(version);
    const std::string archive = data_ + "/offer.zip";
    std::vector<std::pair<std::string, std::string>> files{{"res/first.txt", number}};
    std::string packages;
    for (int from = 0; from < version; ++from) {
      const std::string name = fmt::format("12-package-{}-{}", from, version);
      packages += fmt::format("['{}'] = {{url = '{}', fileNum = 2}},", name, url("patch.zip"));
      files.emplace_back(name + ".txt", "2");
    }
    files.emplace_back("res/last.txt", number);
    writeArchive(archive, files);
    server_.page("patch.zip", Files::readFile(archive));
    server_.page("version/version.txt",
                 fmt::format("return {{mainVersion = 12, subVersion = {}, packageMap = {{{}}}}}", version, packages));
  }

  // What the client does at its start, without a window.
  void startIn(const std::string& folder) {
    resetServices();
    Files::setWritablePath(folder);
    server_.useByClient();
    PhoneInfo::init(640, 960);
    Downloads::search();
  }
  void frameWithoutWindow() {
    Clock::step(0.02);
    server_.poll();
    Scheduler::callDue(0.02);
  }
  // Starts it as often as the update wants.
  void updateIn(const std::string& folder) {
    for (std::optional<bool> isChanged = true; isChanged.value_or(false);) {
      startIn(folder);
      isChanged.reset();
      GameLoader::Events events;
      events.onReady = handler(this, [&](bool changed) { isChanged = changed; });
      GameLoader loader(events);
      loader.start();
      for (int i = 0; i < 2000 && !isChanged; ++i) frameWithoutWindow();
      ASSERT_TRUE(isChanged);
      Downloads::setProven();
    }
  }
  // The update that is in use; 0: none, -1: the files of several, or another one than is noted.
  static int used() {
    const std::string first = Files::read("first.txt");
    const int version = std::atoi(first.c_str());
    return first == Files::read("last.txt") && version == Downloads::getVersion(Downloads::PATCH) ? version : -1;
  }

  RecordingUi ui_;
};

// What lies on the phone before each step of a whole life: two updates, of which the second is taken back.
struct Moments {
  static inline std::string phone, folder;
  static inline int count = 0;
  static void keep() {
    const auto step = std::exchange(beforeStep, [] {});
    const std::string ended = at(count, false);
    const std::string dead = at(count, true);
    ++count;
    for (const std::string& to : {ended, dead}) fs::copy(phone, to, fs::copy_options::recursive);
    for (const auto& file : fs::recursive_directory_iterator(phone)) {
      struct stat state{};
      if (!file.is_regular_file() || stat(file.path().c_str(), &state) != 0) continue;
      fs::resize_file(dead / file.path().lexically_relative(phone),
                      uintmax_t(std::min(state.st_size, onDisk[state.st_ino])));
    }
    beforeStep = step;
  }
  static std::string at(int moment, bool isDead) {
    return fmt::format("{}/{}{}", folder, moment, isDead ? "dead" : "ended");
  }
};

TEST_F(PowerLostTest, anUpdateIsWholeOrAbsentAtAnyMoment) {
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 0, "plat_id": 7})";
  Moments::phone = data_ + "/phone";
  Moments::folder = data_ + "/moments";
  fs::create_directories(Moments::phone);
  fs::create_directories(Moments::folder);
  beforeStep = &Moments::keep;
  for (int version : {1, 2, 1}) {
    exposeToGuide(version);
    updateIn(Moments::phone);
    EXPECT_EQ(used(), version);
  }
  beforeStep = [] {};
  EXPECT_GT(Moments::count, 20);
  exposeToGuide(2);
  for (int moment = 0; moment < Moments::count; ++moment) {
    for (bool isDead : {false, true}) {
      const std::string folder = Moments::at(moment, isDead);
      SCOPED_TRACE(folder);
      const int unpacked = PackageDownload::wholeVersion(folder + "/tmpdir12");
      startIn(folder);
      const int before = used();
      const int fetched = server_.pageRequests("patch.zip");
      EXPECT_GE(before, 0) << "without a network";
      if (unpacked > 0) EXPECT_EQ(before, unpacked) << "isn't fetched again";
      Downloads::setProven();
      updateIn(folder);
      EXPECT_EQ(used(), 2);
      EXPECT_EQ(server_.pageRequests("patch.zip") > fetched, before != 2);
    }
  }
}

TEST_F(PowerLostTest, anUpdateCountsThoughTheClientIsClosedWhileItIsInstalled) {
  phone_.textAnswers["getPhoneInfo"] = R"({"localVersion": 0, "plat_id": 7})";
  for (int version : {1, 2}) {
    exposeToGuide(version);
    startIn(data_);
    {
      GameLoader loader({});
      loader.start();
      const std::string patch = Downloads::folder(Downloads::PATCH);
      for (int i = 0; i < 2000 && !PackageDownload::wholeVersion(patch); ++i) frameWithoutWindow();
    }
    Downloads::setProven();
    startIn(data_);
    EXPECT_EQ(used(), version);
    Downloads::setProven();
  }
}

}  // namespace
