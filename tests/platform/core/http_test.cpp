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

  Http::Done keepAnswer() {
    return handler(this, [this](const HttpAnswer& answer) { answers.push_back(answer); });
  }
  bool isAnsweredWithin(double seconds) {
    return server.playUntil([this] { return !answers.empty(); }, seconds);
  }
  // The latest answer. It and those before it are forgotten.
  HttpAnswer awaitAnswer(double seconds = 3) {
    EXPECT_TRUE(isAnsweredWithin(seconds));
    HttpAnswer answer = answers.empty() ? HttpAnswer() : answers.back();
    answers.clear();
    return answer;
  }

  LoopbackServer server;
  std::vector<HttpAnswer> answers;
};

TEST_F(HttpTest, parametersAreEncodedAndAnswersHaveTheirStatus) {
  server.answers["/list?service=Server.GetServerList&name=%E4%B8%89%20%26"] =
      LoopbackServer::page({"\xEF\xBB\xBF\0b", 5});
  Http::get(url("/list"), {{"service", "Server.GetServerList"}, {"name", "三 &"}}, keepAnswer());
  HttpAnswer answer = awaitAnswer();
  EXPECT_TRUE(answer.isOk());
  EXPECT_EQ(answer.body, std::string("\0b", 2)) << "without the mark that some editors put before a text";

  server.answers["/log"] = LoopbackServer::page("no", "500 Internal Server Error");
  Http::get(url("/log"), {}, keepAnswer());
  answer = awaitAnswer();
  EXPECT_EQ(answer.status, 500);
  EXPECT_FALSE(answer.isOk());
}

TEST_F(HttpTest, whatGoesWrongIsAnAnswerWithoutStatus) {
  server.answers["/short"] = "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nhalf";
  server.answers["/nonsense"] = "\x01\x02\x03";
  server.answers["/huge"] = LoopbackServer::page(std::string(17 << 20, 'x'));
  server.answers["/file"] = "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\nContent-Length: 0\r\n\r\n";
  server.answers["/round"] = "HTTP/1.1 302 Found\r\nLocation: /round\r\nContent-Length: 0\r\n\r\n";
  const std::string nobodyListens = "http://127.0.0.1:1/";

  for (const std::string& address : {url("/short"), url("/nonsense"), url("/huge"), url("/file"), url("/round"),
                                     nobodyListens, std::string("file:///etc/hostname"), std::string()}) {
    SCOPED_TRACE(address);
    Http::get(address, {}, keepAnswer());
    HttpAnswer answer = awaitAnswer();
    EXPECT_EQ(answer.status, 0);
    EXPECT_EQ(answer.body, "");
    EXPECT_NE(answer.error, "");
  }
}

TEST_F(HttpTest, theProxyOfADevelopersShellIsNotAsked) {
  setenv("http_proxy", "http://127.0.0.1:1", 1);  // nobody listens there
  server.answers["/a"] = LoopbackServer::page("a");
  Http::get(url("/a"), {}, keepAnswer());
  EXPECT_EQ(awaitAnswer().body, "a");
  unsetenv("http_proxy");
}

TEST_F(HttpTest, silenceEndsAfterTheTimeOut) {
  Http::get(url("/silent"), {}, keepAnswer());
  EXPECT_FALSE(isAnsweredWithin(9));
  EXPECT_EQ(awaitAnswer(2).status, 0);
  EXPECT_FALSE(isAnsweredWithin(20)) << "one answer only";
}

TEST_F(HttpTest, aLinkOrANameThatStaysSilentHoldsUpNoOtherRequest) {
  Http::get(url("/silent"), {}, keepAnswer());
  server.passTime(0.5);
  server.breakSilence(LoopbackServer::page("kept"));  // the link stays open, and nothing more comes over it
  EXPECT_EQ(awaitAnswer().body, "kept");

  giveAddresses("nobody.invalid", {});
  Http::get("http://nobody.invalid/", {}, keepAnswer());
  server.passTime(0.5);

  server.answers["/a"] = LoopbackServer::page("a");
  Http::get(url("/a"), {}, keepAnswer());
  EXPECT_EQ(awaitAnswer().body, "a");

  giveAddresses("nobody.invalid", {"127.0.0.1"});  // lets the thread end that looks the name up
}

TEST_F(HttpTest, aNameMayLeadElsewhereInTheNextNetwork) {
  const std::string port = std::to_string(server.port());
  server.answers["/a"] = LoopbackServer::page("a");
  auto askAt = [&](const std::string& address) {
    giveAddresses("server.invalid", {address});
    constexpr double patience = 1000;  // s; the client's clock runs far ahead of the thread that looks the name up
    Http::get("http://server.invalid:" + port + "/a", {}, keepAnswer(), patience);
    return awaitAnswer(patience);
  };

  EXPECT_EQ(askAt("127.0.0.3").status, 0) << "nobody listens there";
  EXPECT_EQ(askAt("127.0.0.1").body, "a");
}

// Android has its own root certificates, but curl can't read them, and would trust no server.
TEST_F(HttpTest, theRootCertificatesMayLieInAFile) {
  const DataFolder data;
  Files::writeFile(data / "certificates.pem", "none");
  Files::searchFirst(data / "");

  Http::get("https://" + server.address(), {}, keepAnswer());

  EXPECT_NE(awaitAnswer().error.find("certificates.pem"), std::string::npos);
}

TEST_F(HttpTest, anAnswerMayBeSlowButNotTrickleIn) {
  constexpr int pieces = 15;                 // one every two seconds
  constexpr size_t trickle = 1, slow = 500;  // bytes of each
  auto onPiece = handler(this, [](const HttpPiece&) { return true; });

  for (bool isDownload : {false, true}) {
    for (size_t size : {trickle, slow}) {
      if (isDownload) {
        Http::download(url("/silent"), {}, onPiece, keepAnswer());
      } else {
        Http::get(url("/silent"), {}, keepAnswer());
      }
      server.passTime(1);

      server.breakSilence("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(pieces * size) + "\r\n\r\n");
      for (int i = 0; i < pieces && answers.empty(); ++i) {
        server.breakSilence(std::string(size, 'a'));
        server.passTime(2);
      }
      EXPECT_EQ(awaitAnswer().isOk(), size == slow) << isDownload;
    }
  }
}

TEST_F(HttpTest, aDownloadGoesOnWhereItWasCutOff) {
  constexpr int64_t begun = 5;  // bytes that have come before
  const struct {
    const char* sent;
    const char* head;  // of the answer, whose text is always "abc"
    const char* tag;
    int64_t at, total;  // of the piece that comes; -1: none does
  } cases[] = {
      {"the rest", "206 Partial Content\r\nContent-Length: 3\r\nETag: \"1\"", "\"1\"", begun, 8},
      {"another file", "200 OK\r\nContent-Length: 3\r\nETag: \"2\"", "\"2\"", 0, 3},
      {"a file that may change unnoticed", "200 OK\r\nContent-Length: 3\r\nETag: W/\"2\"", "", 0, 3},
      {"an error, whose text is no part of it", "404 Not Found\r\nContent-Length: 3", "none", -1, -1},
  };
  std::string askedRange;
  server.onAsked = [&](const std::string&, const std::string& range) { askedRange = range; };

  for (const auto& [sent, head, tag, at, total] : cases) {
    server.answers["/package"] = std::string("HTTP/1.1 ") + head + "\r\n\r\nabc";
    HttpPiece lastPiece{"", -1, -1, "none"};
    auto onPiece = handler(this, [&](const HttpPiece& piece) {
      lastPiece = piece;
      return true;
    });
    Http::download(url("/package"), {begun, "\"1\""}, onPiece, keepAnswer());

    EXPECT_EQ(awaitAnswer().isOk(), at >= 0) << sent;
    EXPECT_EQ(askedRange, "bytes=5-\"1\"");
    EXPECT_EQ(std::tie(lastPiece.at, lastPiece.total, lastPiece.tag), std::tuple(at, total, tag)) << sent;
  }
}

TEST_F(HttpTest, aPhoneThatSleptGoesOnWaiting) {
  server.answers["/a"] = LoopbackServer::page("a");
  Http::get(url("/a"), {}, keepAnswer());
  Clock::step(3600);
  EXPECT_EQ(awaitAnswer().body, "a");
}

TEST_F(HttpTest, aCallerMayLeaveOrAskAgainAtAnyTime) {
  server.answers["/a"] = LoopbackServer::page("a");
  Owner leaving;
  auto askAgain = handler(this, [&](const HttpAnswer&) {
    Http::get(url("/a"), {}, keepAnswer());
    leaving.endCalls();
  });

  Http::get(url("/a"), {}, askAgain);
  Http::get(url("/a"), {}, handler(&leaving, [] { ADD_FAILURE() << "its caller has left"; }));

  EXPECT_EQ(awaitAnswer().body, "a");
  EXPECT_FALSE(isAnsweredWithin(1));
}

}  // namespace
