#include "platform/core/http.h"

#include <gtest/gtest.h>

#include "loopback_server.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "support/addresses.h"
#include "support/data_folder.h"

namespace {

struct HttpTest : testing::Test, Owner {
  ~HttpTest() override { resetServices(); }
  std::string url(const std::string& path) { return "http://" + server.address() + path; }
  Http::Done done() {
    return handler(this, [this](const HttpAnswer& answer) { answers.push_back(answer); });
  }
  HttpAnswer wait(double seconds = 3) {
    EXPECT_TRUE(server.playUntil([this] { return !answers.empty(); }, seconds));
    HttpAnswer answer = answers.empty() ? HttpAnswer() : answers.back();
    answers.clear();
    return answer;
  }

  LoopbackServer server;
  std::vector<HttpAnswer> answers;
};

TEST_F(HttpTest, asksAndAnswers) {
  server.answers["/list?service=Server.GetServerList&name=%E4%B8%89%20%26"] =
      LoopbackServer::page({"\xEF\xBB\xBF\0b", 5});
  Http::get(url("/list"), {{"service", "Server.GetServerList"}, {"name", "三 &"}}, done());
  HttpAnswer answer = wait();
  EXPECT_TRUE(answer.isOk());
  EXPECT_EQ(answer.body, std::string("\0b", 2)) << "without the mark that some editors put before a text";

  server.answers["/log"] = LoopbackServer::page("no", "500 Internal Server Error");
  Http::get(url("/log"), {}, done());
  answer = wait();
  EXPECT_EQ(answer.status, 500);
  EXPECT_FALSE(answer.isOk());
}

TEST_F(HttpTest, whatGoesWrongIsAnAnswerWithoutStatus) {
  server.answers["/short"] = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
  server.answers["/nonsense"] = "\x01\x02\x03";
  server.answers["/huge"] = LoopbackServer::page(std::string(17 << 20, 'x'));
  server.answers["/file"] = "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\nContent-Length: 0\r\n\r\n";
  server.answers["/round"] = "HTTP/1.1 302 Found\r\nLocation: /round\r\nContent-Length: 0\r\n\r\n";
  for (std::string address : {url("/short"), url("/nonsense"), url("/huge"), url("/file"), url("/round"),
                              std::string("http://127.0.0.1:1/"), std::string("file:///etc/hostname"), std::string()}) {
    SCOPED_TRACE(address);
    Http::get(address, {}, done());
    HttpAnswer answer = wait();
    EXPECT_EQ(answer.status, 0);
    EXPECT_EQ(answer.body, "");
    EXPECT_NE(answer.error, "");
  }
}

TEST_F(HttpTest, silenceEndsAfterTheTimeOut) {
  Http::get(url("/silent"), {}, done());
  EXPECT_FALSE(server.playUntil([this] { return !answers.empty(); }, 9));
  EXPECT_EQ(wait(2).status, 0);
  EXPECT_FALSE(server.playUntil([this] { return !answers.empty(); }, 20)) << "one answer only";
}

TEST_F(HttpTest, whatHasDiedHoldsUpNoFurtherRequest) {
  Http::get(url("/silent"), {}, done());
  server.playUntil([] { return false; }, 0.5);
  server.goOn(LoopbackServer::page("kept"));  // the link stays open, and says nothing more
  EXPECT_EQ(wait().body, "kept");
  giveAddresses("nobody.invalid", {});
  Http::get("http://nobody.invalid/", {}, done());
  server.playUntil([] { return false; }, 0.5);
  server.answers["/a"] = LoopbackServer::page("a");
  Http::get(url("/a"), {}, done());
  EXPECT_EQ(wait().body, "a");
  giveAddresses("nobody.invalid", {"127.0.0.1"});  // lets the thread end
}

TEST_F(HttpTest, aNameMayLeadElsewhereInTheNextNetwork) {
  const std::string named = "http://server.invalid" + server.address().substr(server.address().find(':')) + "/a";
  server.answers["/a"] = LoopbackServer::page("a");
  auto ask = [&](const std::string& address) {
    giveAddresses("server.invalid", {address});
    constexpr double patience = 1000;  // s of the client's: a thread looks the name up meanwhile, by a clock of its own
    Http::get(named, {}, done(), patience);
    return wait(patience);
  };
  EXPECT_EQ(ask("127.0.0.3").status, 0);  // where nobody listens
  EXPECT_EQ(ask("127.0.0.1").body, "a");
}

// Else Android, whose own ones curl can't read, would trust nobody.
TEST_F(HttpTest, theRootCertificatesMayLieInAFile) {
  const DataFolder data;
  Files::writeFile(data / "certificates.pem", "none");
  Files::searchFirst(data / "");
  Http::get("https://" + server.address(), {}, done());
  EXPECT_NE(wait().error.find("certificates.pem"), std::string::npos);
}

TEST_F(HttpTest, anAnswerMayBeSlowButNotTrickleIn) {
  constexpr int pieces = 15;
  auto onPiece = handler(this, [](const HttpPiece&) { return true; });
  for (bool isDownload : {false, true}) {
    for (size_t size : {1, 500}) {
      isDownload ? Http::download(url("/silent"), {}, onPiece, done()) : Http::get(url("/silent"), {}, done());
      server.playUntil([] { return false; }, 1);
      server.goOn("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(pieces * size) + "\r\n\r\n");
      for (int i = 0; i < pieces && answers.empty(); ++i) {
        server.goOn(std::string(size, 'a'));
        server.playUntil([] { return false; }, 2);
      }
      EXPECT_EQ(wait().isOk(), size == 500) << isDownload;
    }
  }
}

TEST_F(HttpTest, aDownloadGoesOnWhereItWasCutOff) {
  const struct {
    const char *what, *answer, *tag;
    int64_t at, total;
  } cases[] = {
      {"the rest", "206 Partial Content\r\nContent-Length: 3\r\nETag: \"1\"", "\"1\"", 5, 8},
      {"another file", "200 OK\r\nContent-Length: 3\r\nETag: \"2\"", "\"2\"", 0, 3},
      {"a file that may change unnoticed", "200 OK\r\nContent-Length: 3\r\nETag: W/\"2\"", "", 0, 3},
      {"an error, whose text is no part of it", "404 Not Found\r\nContent-Length: 3", "none", -1, -1},
  };
  std::string asked;
  server.onAsked = [&](const std::string&, const std::string& range) { asked = range; };
  for (const auto& one : cases) {
    HttpPiece come{"", -1, -1, "none"};
    server.answers["/package"] = std::string("HTTP/1.1 ") + one.answer + "\r\n\r\nabc";
    Http::download(url("/package"), {5, "\"1\""},
                   handler(this,
                           [&](const HttpPiece& piece) {
                             come = piece;
                             return true;
                           }),
                   done());
    EXPECT_EQ(wait().isOk(), one.at >= 0) << one.what;
    EXPECT_EQ(asked, "bytes=5-\"1\"");
    EXPECT_EQ(std::tie(come.at, come.total, come.tag), std::tuple(one.at, one.total, one.tag)) << one.what;
  }
}

TEST_F(HttpTest, aPhoneThatSleptGoesOnWaiting) {
  server.answers["/a"] = LoopbackServer::page("a");
  Http::get(url("/a"), {}, done());
  Clock::step(3600);
  EXPECT_EQ(wait().body, "a");
}

TEST_F(HttpTest, aCallerMayLeaveOrAskAgainAtAnyTime) {
  server.answers["/a"] = LoopbackServer::page("a");
  Owner other;
  int heard = 0;
  auto again = handler(this, [&](const HttpAnswer&) {
    if (++heard < 3) Http::get(url("/a"), {}, done());
    other.endCalls();
  });
  Http::get(url("/a"), {}, again);
  Http::get(url("/a"), {}, handler(&other, [&] { ADD_FAILURE() << "its caller has left"; }));
  EXPECT_EQ(wait().body, "a");
  EXPECT_FALSE(server.playUntil([this] { return !answers.empty(); }, 1));
}

}  // namespace
