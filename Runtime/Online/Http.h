// Requests to the backend and their replies. A transport never fails: no answer is a reply with status 0 and a reason.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "Engine/Task.h"

namespace vantorel {

struct HttpAsk {
    std::string method;
    std::string url;
    std::optional<std::string> body;
    std::string contentType;
    std::map<std::string, std::string> headers;
    double timeout = 20;  // seconds

    HttpAsk(std::string method, std::string url) : method(std::move(method)), url(std::move(url)) {}
    HttpAsk& Json(std::string text) { return Body(std::move(text), "application/json"); }
    HttpAsk& Form(std::string text) { return Body(std::move(text), "application/x-www-form-urlencoded"); }

private:
    HttpAsk& Body(std::string text, const char* type) {
        body = std::move(text);
        contentType = type;
        return *this;
    }
};

struct HttpReply {
    int status = 0;
    std::string text;
    std::optional<std::string> date;  // the server's clock
    std::string error;                // why there was no answer

    bool Ok() const { return status >= 200 && status < 300; }
};

struct IHttp {
    virtual ~IHttp() = default;
    virtual Task<HttpReply> Send(HttpAsk ask) = 0;
};

struct EngineHttp : IHttp {
    Task<HttpReply> Send(HttpAsk ask) override;
};

}  // namespace vantorel
