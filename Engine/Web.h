// Web requests. Several may be under way at once; each answer arrives in the frame loop.
//
//     WebRequest request = {.url = address, .headers = {{"Authorization", "Bearer " + token}}};
//     WebReply reply = co_await Web::Send(std::move(request));
//     if (reply.status == 200) …
//
// Only https, except to this very machine; certificates are verified. A redirect to another host is followed without
// "Authorization", and not at all by a request with a body. Addresses, headers and bodies are never logged, since they
// hold keys.
#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <string>

#include "Engine/Bytes.h"
#include "Engine/Task.h"

namespace vantorel {

struct WebRequest {
    std::string method = "GET";
    std::string url;
    std::map<std::string, std::string> headers;
    std::optional<Bytes> body;  // an empty body is still a body
    std::string contentType;    // sent with a body only
    double timeout = 20;        // seconds, for the whole exchange
};

struct WebReply {
    int status = 0;                   // 0: no answer came, and `error` says why
    Bytes body;                       // also of replies like 404
    std::optional<std::string> date;  // the header "Date"
    std::string error;
};

struct Web {
    static constexpr size_t MAX_BODY = 2 << 20;  // a larger reply counts as no answer

    // Always completes, never throws.
    static Task<WebReply> Send(WebRequest request);

    // A text as part of an address: all but letters, digits and "-._~" as "%20".
    static std::string Escape(std::string_view text);
};

}  // namespace vantorel
