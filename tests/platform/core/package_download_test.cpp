#include "platform/core/package_download.h"

#include <gmock/gmock.h>

#include "archive.h"
#include "loopback_server.h"
#include "support/data_folder.h"

namespace {

struct PackageDownloadTest : testing::Test, Owner {
  PackageDownloadTest() {
    server.answers["/version"] = LoopbackServer::page("1.5");
    Files::writeFile(data / "patch/ui/a.txt", "old");
    Files::writeFile(data / "patch/kept.txt", "kept");
    offer({{"ui/a.txt", "new"}, {"ui/b.txt", std::string(100'000, 'b')}});
  }
  std::string url(const std::string& path) { return "http://" + server.address() + path; }
  std::string archive(const std::vector<std::pair<std::string, std::string>>& files) {
    writeArchive(data / "offer.zip", files);
    return Files::readFile(data / "offer.zip");
  }
  void offer(const std::vector<std::pair<std::string, std::string>>& files) {
    server.answers["/package"] = LoopbackServer::page(archive(files));
  }
  void onProgress(int percent) {
    percents.push_back(percent);
    if (isLeaving) download.reset();
  }
  void finish(const std::string& how) { end += how; }

  std::string update() {
    end.clear();
    download->update();
    EXPECT_TRUE(server.playUntil([this] { return !end.empty(); }, 30));
    return end;
  }
  std::string installed(const std::string& name) { return Files::readFile(data / "patch/" + name); }

  DataFolder data;
  LoopbackServer server;
  std::vector<int> percents;
  std::string end;
  bool isLeaving = false;
  std::unique_ptr<PackageDownload> download = std::make_unique<PackageDownload>(
      url("/package"), url("/version"), data / "patch",
      PackageDownload::Events{handler(this, &PackageDownloadTest::onProgress),
                              handler(this, [this] { finish("done"); }), handler(this, [this](PackageError e) {
                                finish(std::array{"file", "incomplete", "network", "none", "unpacking"}[size_t(e)]);
                              })});
};

TEST_F(PackageDownloadTest, installsOverWhatIsThere) {
  EXPECT_EQ(update(), "done");
  EXPECT_EQ(installed("ui/a.txt"), "new");
  EXPECT_EQ(installed("ui/b.txt").size(), 100'000U);
  EXPECT_EQ(installed("kept.txt"), "kept");
  ASSERT_FALSE(percents.empty());
  EXPECT_EQ(percents.back(), 100);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data / ""), {}), 2)
      << "only the offer and the folder are left";
}

TEST_F(PackageDownloadTest, fetchesAPackageOnce) {
  EXPECT_EQ(update(), "done");
  EXPECT_EQ(update(), "none");
  download->deleteVersion();
  EXPECT_EQ(update(), "done");
  server.answers["/version"] = LoopbackServer::page("1.6");
  EXPECT_EQ(update(), "done");
  server.answers["/other"] = server.answers["/package"];
  download->setPackage(url("/other"), 1);
  EXPECT_EQ(update(), "done");
  download->setPackage(url("/other"), 2);
  EXPECT_EQ(update(), "done") << "a new version may lie under the old address";
  server.answers["/version"] = LoopbackServer::page("", "404 Not Found");
  EXPECT_EQ(update(), "done") << "without a version each package is new";
}

TEST_F(PackageDownloadTest, spreadsAPatchOfManyFilesOverFrames) {
  std::vector<std::pair<std::string, std::string>> files;
  for (int i = 0; i < 500; ++i) files.push_back({"many/" + std::to_string(i), "x"});
  offer(files);
  download->update();
  std::ptrdiff_t there = 0, most = 0;
  server.playUntil(
      [&] {
        std::error_code none;
        auto now = std::distance(std::filesystem::directory_iterator(data / "patch/many", none), {});
        most = std::max(most, now - std::exchange(there, now));
        return !end.empty();
      },
      30);
  EXPECT_EQ(end, "done");
  EXPECT_EQ(there, 500);
  EXPECT_LE(most, 100) << "in one frame";
}

TEST_F(PackageDownloadTest, whatFailsLeavesTheFolderAsItWas) {
  const std::string good = server.answers["/package"];
  std::string damaged = archive({{"ui/a.txt", "new"}, {"z.txt", "damaged"}});
  damaged.replace(damaged.find("damaged"), 3, "???");
  struct {
    const char* what;
    std::string answer, end;
  } cases[] = {
      {"no such package", LoopbackServer::page("none", "404 Not Found"), "network"},
      {"cut short", good.substr(0, good.size() / 2), "network"},
      {"no archive", LoopbackServer::page("hello"), "unpacking"},
      {"a damaged file", LoopbackServer::page(damaged), "unpacking"},
      {"a name that leads out", LoopbackServer::page(archive({{"ui/a.txt", "new"}, {"../evil", "evil"}})), "unpacking"},
  };
  for (auto& c : cases) {
    server.answers["/package"] = c.answer;
    EXPECT_EQ(update(), c.end) << c.what;
    EXPECT_EQ(installed("ui/a.txt"), "old") << c.what;
  }
  server.answers.erase("/package");
  EXPECT_EQ(update(), "network") << "silence";
  download.reset();
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data / ""), {}), 2) << "nothing half-done stays";
}

TEST_F(PackageDownloadTest, findsFilesThatHaveNoPlaceWithTheOthers) {
  std::filesystem::create_directory_symlink("/proc", data / "patch/full");  // nobody can write there
  offer({{"full/c.txt", "new"}, {"kept.txt/d.txt", "new"}, {"ui/a.txt", "new"}});
  auto expectAll = [](const char* when) {
    for (const char* file : {"full/c.txt", "kept.txt/d.txt", "ui/a.txt"}) EXPECT_EQ(Files::read(file), "new") << when;
  };
  PackageDownload::search(data / "patch");
  testing::internal::CaptureStderr();
  EXPECT_EQ(update(), "done");
  EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("full/c.txt"));
  expectAll("at once");
  download.reset();
  endRun();
  Files::setWritablePath(data / "");
  PackageDownload::finishInstall(data / "patch");
  PackageDownload::search(data / "patch");
  expectAll("at the next start");
  std::filesystem::remove(data / "patch/full");
  PackageDownload::finishInstall(data / "patch");
  EXPECT_EQ(installed("full/c.txt"), "new") << "when there is room again";
  PackageDownload::remove(data / "patch");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data / ""), {}), 1) << "only the offer is left";
}

TEST_F(PackageDownloadTest, breaksOffWithoutATrace) {
  isLeaving = true;
  download->update();
  ASSERT_TRUE(server.playUntil([this] { return !download; }));
  server.playUntil([] { return false; }, 1);
  EXPECT_EQ(end, "");
  EXPECT_EQ(installed("ui/a.txt"), "old");
}

TEST_F(PackageDownloadTest, anInstallationThatWasCutOffIsFinished) {
  Files::writeFile(data / "patch.whole/ui/a.txt", "new");  // the other files had their places already
  for (const char* half : {"patch.zip", "patch.part/ui/a.txt"}) Files::writeFile(data / half, "next");
  server.answers.erase("/version");
  download->update();
  EXPECT_EQ(installed("ui/a.txt"), "new");
  EXPECT_FALSE(Files::exists(data / "patch.zip") || Files::exists(data / "patch.part"));
}

}  // namespace
