#include "Runtime/Online/Http.h"

#include "Engine/Web.h"

namespace vantorel {

Task<HttpReply> EngineHttp::Send(HttpAsk ask) {
    WebRequest request;
    request.method = ask.method;
    request.url = ask.url;
    request.headers = ask.headers;
    request.timeout = ask.timeout;
    if (ask.body) {
        request.body = Bytes(ask.body->begin(), ask.body->end());
        request.contentType = ask.contentType;
    }
    WebReply answer = co_await Web::Send(std::move(request));
    HttpReply reply;
    reply.status = answer.status;
    reply.text = TextOf(answer.body);
    reply.date = answer.date;
    if (reply.status == 0) reply.error = answer.error.empty() ? "no answer" : answer.error;
    co_return reply;
}

}  // namespace vantorel
