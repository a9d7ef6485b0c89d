#include "platform/core/http.h"

#include <curl/curl.h>

#include <list>
#include <memory>

#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

constexpr size_t kLargestBody = 1 << 20;  // bytes; nothing that is asked for as a whole comes near it

struct Request {
  CURL* easy = curl_easy_init();
  std::string url;
  Http::Done done;
  Handler<bool(const HttpPiece&)> onPiece;
  HttpAnswer answer;
  char error[CURL_ERROR_SIZE] = "";
  double timeOut = 0;                           // s
  double lastFairPace = Clock::secondsAwake();  // when the server last kept up a fair pace
  size_t bytesSinceFairPace = 0;                // bytes that have come since then
  HttpPiece piece;                              // the next one of a download
  std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers{nullptr, curl_slist_free_all};
  bool isDownload = false, isStarted = false, isAnswered = false, isEnded = false;

  Request(const std::string& address, const Http::Done& whenDone, double seconds)
      : url(address), done(whenDone), timeOut(seconds) {
    curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, isHttps(url) ? "https" : "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);

    // The link to the game server takes no proxy either. One that a shell names may not reach a server on this machine.
    curl_easy_setopt(easy, CURLOPT_PROXY, "");

    // If the server has several addresses, curl gives up the first after half of this time and tries the next.
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT_MS, long(seconds * 1000));
    // Nothing is kept for the next request, since the phone may have changed its network: an old link would stay silent,
    // and in a network that asks for a login first all names lead to the login's page.
    curl_easy_setopt(easy, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(easy, CURLOPT_FORBID_REUSE, 1L);
    curl_easy_setopt(easy, CURLOPT_DNS_CACHE_TIMEOUT, 0L);

    // Android keeps its root certificates where curl can't read them, so the package brings a file of them.
    if (const std::string roots = Files::find("certificates.pem"); !roots.empty())
      curl_easy_setopt(easy, CURLOPT_CAINFO, roots.c_str());
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // a silent name server would hold up the end of the client

    curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, error);
    curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(
        easy, CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t size, void* to) {
          return static_cast<Request*>(to)->take({data, size}) ? size : 0;  // 0 ends the transfer
        });
  }
  ~Request() { curl_easy_cleanup(easy); }
  Request(const Request&) = delete;

  double waited() const { return Clock::secondsAwake() - lastFairPace; }

  // Takes bytes of the answer. False: no more are wanted.
  bool take(std::string_view bytes) {
    constexpr double slowest = 200;  // bytes a second: less counts as no answer
    bytesSinceFairPace += bytes.size();
    if (double(bytesSinceFairPace) >= slowest * waited()) {
      lastFairPace = Clock::secondsAwake();
      bytesSinceFairPace = 0;
    }

    if (isDownload) {
      if (!isAnswered) readHead();
      isAnswered = true;
      if (status() >= 400) return true;  // the text of an error
      piece.bytes = bytes;
      bool isWanted = onPiece(piece);
      piece.at += int64_t(bytes.size());
      return isWanted;
    }

    answer.body += bytes;
    return answer.body.size() <= kLargestBody;
  }

  void askForRest(const HttpBeginning& begun) {
    if (begun.size <= 0 || begun.tag.empty()) return;
    piece.at = begun.size;
    curl_easy_setopt(easy, CURLOPT_RANGE, (std::to_string(begun.size) + "-").c_str());
    headers.reset(curl_slist_append(nullptr, ("If-Range: " + begun.tag).c_str()));
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers.get());
  }

  void readHead() {
    constexpr int partialContent = 206;  // the server sends the rest, as askForRest() has asked
    if (status() != partialContent) piece.at = 0;
    curl_off_t length = 0;
    curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    if (length > 0) piece.total = piece.at + length;

    curl_header* tag = nullptr;
    const bool isTagged = curl_easy_header(easy, "ETag", 0, CURLH_HEADER, -1, &tag) == CURLHE_OK;
    if (isTagged && tag->value[0] == '"') piece.tag = tag->value;  // W/"..." promises no more than a similar file
  }

  int status() const {
    long code = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &code);
    return int(code);
  }

  void end(CURLcode result) {
    isEnded = true;
    if (result == CURLE_OK) {
      answer.status = status();
      return Files::dropByteOrderMark(answer.body);
    }
    answer = {0, {}, error[0] ? error : curl_easy_strerror(result)};
    logger::warn("网络请求失败：{} {}", url.substr(0, url.find('?')), answer.error);
  }
};

struct State : Owner {
  CURLM* multi = curl_multi_init();
  std::list<std::unique_ptr<Request>> requests;

  State() { Scheduler::add(handler(this, &State::poll)); }
  ~State() {
    for (auto& request : requests) curl_multi_remove_handle(multi, request->easy);
    requests.clear();
    curl_multi_cleanup(multi);
  }

  // The callers that get their answers here may make new requests, or cease to exist, at any point.
  void poll() {
    if (requests.empty()) return;
    for (auto& request : requests) {
      if (!request->isStarted) curl_multi_add_handle(multi, request->easy);
      request->isStarted = true;
    }

    int left = 0;
    curl_multi_perform(multi, &left);
    while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
      Request* request = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
      request->end(message->data.result);
    }

    for (auto at = requests.begin(); at != requests.end();) {
      Request& request = **at;
      if (!request.isEnded && request.waited() > request.timeOut) request.end(CURLE_OPERATION_TIMEDOUT);
      if (!request.isEnded && request.done.alive()) {
        ++at;
        continue;
      }

      curl_multi_remove_handle(multi, request.easy);
      auto ended = std::move(*at);
      at = requests.erase(at);
      ended->done(ended->answer);
    }
  }
};
UntilRestart<State> state;

std::string encode(const std::string& text) {
  char* encoded = curl_easy_escape(nullptr, text.data(), int(text.size()));
  std::string result = encoded ? encoded : "";
  curl_free(encoded);
  return result;
}

}  // namespace

void Http::get(const std::string& url, const Parameters& parameters, const Done& done, double timeOut) {
  state->requests.push_back(std::make_unique<Request>(packUrlByParams(url, parameters), done, timeOut));
}

void Http::download(const std::string& url, const HttpBeginning& begun, const Handler<bool(const HttpPiece&)>& onPiece,
                    const Done& done, double timeOut) {
  auto request = std::make_unique<Request>(url, done, timeOut);
  request->isDownload = true;
  request->onPiece = onPiece;
  request->askForRest(begun);
  state->requests.push_back(std::move(request));
}

std::string Http::packUrlByParams(const std::string& url, const Parameters& parameters) {
  std::string whole = url;
  for (auto& [name, value] : parameters) {
    whole += whole.find('?') == whole.npos ? '?' : '&';
    whole += encode(name) + "=" + encode(value);
  }
  return whole;
}
