#include "platform/core/http.h"

#include <curl/curl.h>

#include <list>
#include <memory>

#include "platform/core/log.h"
#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"

namespace {

constexpr size_t largest = 16 << 20;  // bytes; nothing that is asked for this way comes near it

struct Request {
  CURL* easy = curl_easy_init();
  Http::Done done;
  HttpAnswer answer;
  std::string body;
  char error[CURL_ERROR_SIZE] = "";

  ~Request() { curl_easy_cleanup(easy); }
  static size_t take(char* data, size_t, size_t size, void* to) {
    std::string& body = static_cast<Request*>(to)->answer.body;
    if (body.size() + size > largest) return 0;  // ends the transfer
    body.append(data, size);
    return size;
  }
};

struct State : Owner {
  CURLM* multi = curl_multi_init();
  std::list<std::unique_ptr<Request>> running;

  State() { Scheduler::add(handler(this, &State::poll)); }
  ~State() {
    for (auto& r : running) curl_multi_remove_handle(multi, r->easy);
    running.clear();
    curl_multi_cleanup(multi);
  }

  void start(std::unique_ptr<Request> r, const std::string& url, double timeOut) {
    curl_easy_setopt(r->easy, CURLOPT_URL, url.c_str());
    curl_easy_setopt(r->easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(r->easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(r->easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(r->easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(r->easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(r->easy, CURLOPT_TIMEOUT_MS, long(timeOut * 1000));
    curl_easy_setopt(r->easy, CURLOPT_WRITEFUNCTION, &Request::take);
    curl_easy_setopt(r->easy, CURLOPT_WRITEDATA, r.get());
    curl_easy_setopt(r->easy, CURLOPT_ERRORBUFFER, r->error);
    curl_easy_setopt(r->easy, CURLOPT_PRIVATE, r.get());
    curl_multi_add_handle(multi, r->easy);
    running.push_back(std::move(r));
  }

  void poll() {
    if (running.empty()) return;
    int left = 0;
    curl_multi_perform(multi, &left);
    while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
      Request* request = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
      CURLcode result = message->data.result;
      curl_multi_remove_handle(multi, message->easy_handle);
      auto at = std::find_if(running.begin(), running.end(), [request](auto& r) { return r.get() == request; });
      auto ended = std::move(*at);
      running.erase(at);
      finish(*ended, result);
    }
  }

  void finish(Request& r, CURLcode result) {
    if (result == CURLE_OK) {
      long status = 0;
      curl_easy_getinfo(r.easy, CURLINFO_RESPONSE_CODE, &status);
      r.answer.status = int(status);
    } else {
      r.answer = {0, {}, r.error[0] ? r.error : curl_easy_strerror(result)};
      logger::warn("网络请求失败：{}", r.answer.error);
    }
    r.done(r.answer);
  }
};
PerRun<State> state;

}  // namespace

std::string Http::encode(const std::string& text) {
  char* encoded = curl_easy_escape(nullptr, text.data(), int(text.size()));
  std::string result = encoded ? encoded : "";
  curl_free(encoded);
  return result;
}

void Http::get(const std::string& url, const Parameters& parameters, const Done& done, double timeOut) {
  auto request = std::make_unique<Request>();
  request->done = done;
  std::string whole = url;
  for (auto& [name, value] : parameters) {
    whole += whole.find('?') == whole.npos ? '?' : '&';
    whole += encode(name) + "=" + encode(value);
  }
  state->start(std::move(request), whole, timeOut);
}

void Http::post(const std::string& url, const std::string& body, const Done& done, double timeOut) {
  auto request = std::make_unique<Request>();
  request->done = done;
  request->body = body;
  curl_easy_setopt(request->easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request->body.size()));
  curl_easy_setopt(request->easy, CURLOPT_POSTFIELDS, request->body.c_str());
  state->start(std::move(request), url, timeOut);
}
