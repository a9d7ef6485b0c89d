// Web requests. Each ends in one answer, between frames; one whose caller is gone is dropped. A request over https is
// never redirected to plain http.
//
//   Http::get(url, {{"service", "Server.GetServerList"}}, handler(this, &X::onList));      // onList(const HttpAnswer&)
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/core/handler.h"

inline bool isHttps(std::string_view url) { return url.starts_with("https://"); }

struct HttpAnswer {
  int status = 0;     // 0: no answer came
  std::string body;   // the whole body, or nothing of it
  std::string error;  // why no whole answer came

  // The server sends 206 with the rest of a download.
  bool isOk() const { return status == 200 || status == 206; }
};

// A piece of a file that is being downloaded.
struct HttpPiece {
  std::string_view bytes;
  int64_t at = 0;     // where in the file these bytes begin
  int64_t total = 0;  // bytes of the whole file, 0 = unknown
  // The file's ETag: another file at the same address has another one. Empty when the server names none.
  std::string tag;
};

// What has come of a file before, over a link that was lost.
struct HttpBeginning {
  int64_t size = 0;  // bytes
  std::string tag;   // HttpPiece::tag
};

class Http {
 public:
  using Parameters = std::vector<std::pair<std::string, std::string>>;
  using Done = Handler<void(const HttpAnswer&)>;

  // The time-out is in seconds since the last bytes have come, as a slow network may take longer for a long answer.
  static void get(const std::string& url, const Parameters& parameters, const Done& done, double timeOut = 10);

  // For what is too large for memory: the body goes to onPiece as it comes, until that returns false. Of a file that has
  // begun to come before, the server sends the rest, or all of it if the file has changed since.
  static void download(const std::string& url, const HttpBeginning& begun,
                       const Handler<bool(const HttpPiece&)>& onPiece, const Done& done, double timeOut = 10);

  // The address that get() asks, names and values encoded.
  static std::string packUrlByParams(const std::string& url, const Parameters& parameters);
};
