#include "platform/core/package_download.h"

#include <fmt/format.h>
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

  std::unique_ptr<PackageDownload> begin() {
    auto made = std::make_unique<PackageDownload>(
        url("/version"), data / "patch",
        PackageDownload::Events{handler(this, &PackageDownloadTest::onProgress),
                                handler(this, [this] { finish("done"); }), handler(this, [this](PackageError e) {
                                  finish(std::array{"file", "incomplete", "network", "none", "unpacking"}[size_t(e)]);
                                })});
    made->setPackage(url("/package"), 0);
    return made;
  }

  // An archive that comes in two parts.
  static std::string answer(const char* status, const std::string& tag, const std::string& body, size_t lost = 0) {
    const std::string tagged = tag.empty() ? "" : "ETag: \"" + tag + "\"\r\n";
    return fmt::format("HTTP/1.1 {}\r\n{}Content-Length: {}\r\n\r\n{}", status, tagged, body.size() + lost, body);
  }
  std::string half() const { return answer("200 OK", "1", large.substr(0, cut), large.size() - cut); }
  std::string rest(size_t from) const { return answer("206 Partial Content", "1", large.substr(from)); }
  std::string all() const { return answer("200 OK", "1", large); }
  static std::string noise(size_t size) {  // which can't be packed
    std::string bytes;
    for (uint32_t i = 0, next = 1; i < size; ++i) bytes += char((next = next * 1664525 + 1013904223) >> 24);
    return bytes;
  }

  DataFolder data;
  LoopbackServer server;
  static constexpr size_t cut = 100'000;
  const std::string large = archive({{"ui/a.txt", "new"}, {"noise", noise(200'000)}});
  std::vector<int> percents;
  std::string end;
  bool isLeaving = false;
  std::unique_ptr<PackageDownload> download = begin();
};

TEST_F(PackageDownloadTest, installsOverWhatIsThere) {
  EXPECT_EQ(update(), "done");
  EXPECT_EQ(installed("ui/a.txt"), "new");
  EXPECT_EQ(installed("ui/b.txt").size(), 100'000U);
  EXPECT_EQ(installed("kept.txt"), "kept");
  ASSERT_FALSE(percents.empty());
  EXPECT_EQ(percents.back(), 100);
  download.reset();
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
  PackageDownload::dropArchive(data / "patch");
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
  resetServices();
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

// The server's answers come one after the other. Each link is lost when its answer is over.
TEST_F(PackageDownloadTest, fetchesTheRestAfterALinkWasLost) {
  const std::string changed = archive({{"ui/a.txt", "newer"}});
  const struct {
    const char* what;
    std::vector<std::string> answers;
    std::string end, installed;
  } cases[] = {
      {"the same archive", {half(), rest(cut - 1)}, "done", "new"},
      {"another one by now", {half(), answer("200 OK", "2", changed)}, "done", "newer"},
      {"a shorter one by now",
       {half(), answer("416 Range Not Satisfiable", "2", ""), answer("200 OK", "2", changed)},
       "done",
       "newer"},
      {"parts that don't belong together", {half(), answer("206 Partial Content", "1", "x"), all()}, "done", "new"},
      {"a damaged one", {half(), answer("206 Partial Content", "1", "x"), half(), rest(cut)}, "unpacking", "old"},
      {"a server that sends all of it again", {half(), half()}, "network", "old"},
      {"a server that doesn't say which it is", {answer("200 OK", "", large.substr(0, cut), 1)}, "network", "old"},
      {"a link over which nothing more comes", {half(), answer("206 Partial Content", "1", "", 1)}, "network", "old"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.what);
    Files::writeFile(data / "patch/ui/a.txt", "old");
    download->deleteVersion();
    std::vector<std::string> ranges;
    server.onAsked = [&](const std::string& path, const std::string& range) {
      if (path == "/version") return;
      server.answers[path] = one.answers[std::min(ranges.size(), one.answers.size() - 1)];
      ranges.push_back(range);
    };
    EXPECT_EQ(update(), one.end);
    ASSERT_EQ(ranges.size(), one.answers.size());
    EXPECT_EQ(ranges[0], "");
    if (ranges.size() > 1) EXPECT_EQ(ranges[1], "bytes=99999-\"1\"");
    EXPECT_EQ(installed("ui/a.txt"), one.installed);
    PackageDownload::dropArchive(data / "patch");
  }
}

TEST_F(PackageDownloadTest, fetchesTheRestAfterTheClientWasEnded) {
  server.answers["/package"] = half();
  isLeaving = true;
  download->update();
  ASSERT_TRUE(server.playUntil([this] { return !download; }));
  isLeaving = false;
  download = begin();
  server.onAsked = [this](const std::string& path, const std::string& range) {
    if (path == "/package") server.answers[path] = rest(std::stoul(range.substr(range.find('=') + 1)));
  };
  EXPECT_EQ(update(), "done");
  EXPECT_EQ(installed("ui/a.txt"), "new");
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
  Files::writeFile(data / "patch.part/ui/a.txt", "next");
  server.answers.erase("/version");
  download->update();
  EXPECT_EQ(installed("ui/a.txt"), "new");
  EXPECT_FALSE(Files::exists(data / "patch.part"));
}

// The client still runs with the older ones of these files.
TEST_F(PackageDownloadTest, whatWasBrokenOffIsNewOnceItIsFinished) {
  std::vector<std::pair<std::string, std::string>> files;
  for (int i = 0; i < 300; ++i) files.push_back({"many/" + std::to_string(i), "x"});
  offer(files);
  download->setPackage(url("/package"), 1);
  download->update();
  ASSERT_TRUE(server.playUntil([this] { return Files::exists(data / "patch/many"); }, 30));
  EXPECT_EQ(end, "");
  EXPECT_EQ(update(), "done");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data / "patch/many"), {}), 300);
  EXPECT_EQ(update(), "none");
}

}  // namespace
