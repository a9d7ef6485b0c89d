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

void (*beforeStep)() = [] {};   // called before each step that changes a folder
std::map<ino_t, off_t> onDisk;  // how many bytes of each file have reached the disk: a dead battery leaves these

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
  const int error = unlinkat(AT_FDCWD, path, 0);
  const bool isFolder = error && errno == EISDIR;
  return isFolder ? unlinkat(AT_FDCWD, path, AT_REMOVEDIR) : error;
}

extern "C" int fsync(int file) {
  struct stat state{};
  if (fstat(file, &state) == 0) onDisk[state.st_ino] = state.st_size;
  return fdatasync(file);
}

namespace {

class PowerLostTest : public PhoneTest, public Owner {
 protected:
  PowerLostTest() { installPackage(R"({"localVersion": 0, "plat_id": 7})"); }
  ~PowerLostTest() override { resetServices(); }  // no client runs that would do it at its end

  // Offers a patch whose first and last file hold its version. It can be installed over each earlier version.
  void offerNumberedUpdate(int version) {
    const std::string number = std::to_string(version);
    std::vector<std::pair<std::string, std::string>> files{{"res/first.txt", number}};
    std::string packages;
    for (int from = 0; from < version; ++from) {
      const std::string name = fmt::format("12-package-{}-{}", from, version);
      packages += fmt::format("['{}'] = {{url = '{}', fileNum = 2}},", name, url("patch.zip"));
      files.emplace_back(name + ".txt", "2");
    }
    files.emplace_back("res/last.txt", number);

    publishPatch(files);
    server_.page(kVersionRecord,
                 fmt::format("return {{mainVersion = 12, subVersion = {}, packageMap = {{{}}}}}", version, packages));
  }
  // The version that is in use; 0: only the package. -1: files of several versions, or of another one than is noted.
  static int versionInUse() {
    const std::string first = Files::read("first.txt");
    const int version = std::atoi(first.c_str());
    const bool isWhole = first == Files::read("last.txt") && version == Downloads::getVersion(Downloads::PATCH);
    return isWhole ? version : -1;
  }

  // What the client does at its start, without a window. It writes into this folder.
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
  // Starts the client, and again after each update that it has installed.
  void updateIn(const std::string& folder) {
    std::optional<bool> isChanged;  // none: the client isn't ready yet
    do {
      startIn(folder);
      isChanged.reset();
      GameLoader::Events events;
      events.onReady = handler(this, [&](bool changed) { isChanged = changed; });
      GameLoader loader(events);
      loader.start();
      for (int i = 0; i < 2000 && !isChanged; ++i) frameWithoutWindow();
      ASSERT_TRUE(isChanged);
      Downloads::setProven();
    } while (*isChanged);
  }

  RecordingUi ui_;
};

// Copies of all that lies on the phone, made before each step that changes a folder.
struct Moments {
  static inline std::string phone, copies;  // folders
  static inline int count = 0;

  static void keep() {
    const auto step = std::exchange(beforeStep, [] {});  // copying takes such steps, too
    const std::string ended = copyOf(count, false);
    const std::string dead = copyOf(count, true);
    ++count;

    for (const std::string& copy : {ended, dead}) fs::copy(phone, copy, fs::copy_options::recursive);
    for (const auto& file : fs::recursive_directory_iterator(phone)) {
      struct stat state{};
      if (!file.is_regular_file() || stat(file.path().c_str(), &state) != 0) continue;
      const auto left = uintmax_t(std::min(state.st_size, onDisk[state.st_ino]));
      fs::resize_file(dead / file.path().lexically_relative(phone), left);
    }
    beforeStep = step;
  }
  // What the next start finds if the battery dies at that moment, or if only the client is ended.
  static std::string copyOf(int moment, bool isBatteryDead) {
    return fmt::format("{}/{}{}", copies, moment, isBatteryDead ? "dead" : "ended");
  }
};

TEST_F(PowerLostTest, anUpdateIsWholeOrAbsentAtAnyMoment) {
  Moments::phone = data_ + "/phone";
  Moments::copies = data_ + "/moments";
  fs::create_directories(Moments::phone);
  fs::create_directories(Moments::copies);

  // A whole life: two updates, of which the second is taken back.
  beforeStep = &Moments::keep;
  for (int version : {1, 2, 1}) {
    offerNumberedUpdate(version);
    updateIn(Moments::phone);
    EXPECT_EQ(versionInUse(), version);
  }
  beforeStep = [] {};
  EXPECT_GT(Moments::count, 20);

  offerNumberedUpdate(2);
  for (int moment = 0; moment < Moments::count; ++moment) {
    for (bool isBatteryDead : {false, true}) {
      const std::string folder = Moments::copyOf(moment, isBatteryDead);
      SCOPED_TRACE(folder);
      const int unpacked = PackageDownload::wholeVersion(folder + "/tmpdir12");
      startIn(folder);
      const int versionBefore = versionInUse();
      EXPECT_GE(versionBefore, 0) << "without a network";
      if (unpacked > 0) EXPECT_EQ(versionBefore, unpacked) << "isn't fetched again";
      Downloads::setProven();

      const int requestsBefore = patchRequests();
      updateIn(folder);
      EXPECT_EQ(versionInUse(), 2);
      EXPECT_EQ(patchRequests() > requestsBefore, versionBefore != 2);
    }
  }
}

TEST_F(PowerLostTest, anUpdateCountsThoughTheClientIsClosedWhileItIsInstalled) {
  for (int version : {1, 2}) {
    offerNumberedUpdate(version);
    startIn(data_);
    {
      GameLoader loader({});
      loader.start();
      const std::string patch = Downloads::folder(Downloads::PATCH);
      for (int i = 0; i < 2000 && !PackageDownload::wholeVersion(patch); ++i) frameWithoutWindow();
    }
    Downloads::setProven();

    startIn(data_);
    EXPECT_EQ(versionInUse(), version);
    Downloads::setProven();
  }
}

}  // namespace
