// Web requests. The answer comes between frames; a request whose caller is gone is dropped.
//
//   Http::get(url, {{"service", "Server.GetServerList"}}, handler(this, &X::onList));      // onList(const HttpAnswer&)
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "platform/core/handler.h"

struct HttpAnswer {
  int status = 0;  // 0: no answer came
  std::string body;
  std::string error;  // why not
  bool isOk() const { return status == 200; }
};

class Http {
 public:
  using Parameters = std::vector<std::pair<std::string, std::string>>;
  using Done = Handler<void(const HttpAnswer&)>;

  static void get(const std::string& url, const Parameters& parameters, const Done& done, double timeOut = 10);
  static void post(const std::string& url, const std::string& body, const Done& done, double timeOut = 10);

  static std::string encode(const std::string& text);  // for a place in a url
};
