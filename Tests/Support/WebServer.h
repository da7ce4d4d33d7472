// A web server on this machine for tests: real HTTP over 127.0.0.1, with faults on demand.
//
//     WebServer server([](const WebServer::Request& request) -> WebServer::Reply {
//         if (request.path == "/slow") return {.delay = 5};
//         return {.body = "hello"};
//     });
//     Web::Send({.url = server.Url("/name?x=1")});
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace vantorel::test {

class WebServer {
public:
    struct Request {
        std::string method, path;                    // the path with its query
        std::map<std::string, std::string> headers;  // names in lower case
        std::string body;
    };
    struct Reply {
        int status = 200;
        std::string body;
        std::map<std::string, std::string> headers = {{"Date", "Thu, 01 Oct 2026 07:00:00 GMT"}};
        double delay = 0;     // seconds before the answer
        bool hangUp = false;  // ends the connection without an answer
        bool cut = false;     // ends it halfway through the body
    };
    // Called on threads of the server, one request at a time.
    using Handler = std::function<Reply(const Request&)>;

    explicit WebServer(Handler handler);
    ~WebServer();

    std::string Url(const std::string& path) const;
    std::vector<Request> Requests() const;  // all so far, in order

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace vantorel::test
