#include "Tests/Support/WebServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "Engine/Split.h"

namespace vantorel::test {

struct WebServer::State {
    Handler handler;
    int listener = -1, port = 0;
    std::atomic<bool> closing = false;
    mutable std::mutex mutex;
    std::vector<Request> requests;
    std::vector<std::thread> connections;
    std::thread acceptor;

    // Waits for input in short steps, so that the server can be closed at any time.
    bool HasInput(int socket) const {
        pollfd poll = {socket, POLLIN, 0};
        while (!closing) {
            if (::poll(&poll, 1, 20) > 0) return true;
        }
        return false;
    }

    void Accept() {
        while (HasInput(listener)) {
            int socket = accept(listener, nullptr, nullptr);
            if (socket >= 0) connections.emplace_back([this, socket] { Serve(socket); });
        }
    }

    bool ReadRequest(int socket, Request& request) const {
        std::string text;
        auto more = [&] {
            char part[65536];
            ssize_t n = HasInput(socket) ? read(socket, part, sizeof part) : 0;
            if (n > 0) text.append(part, n);
            return n > 0;
        };
        while (text.find("\r\n\r\n") == text.npos) {
            if (!more()) return false;
        }
        size_t end = text.find("\r\n\r\n");
        std::istringstream head(text.substr(0, end));
        std::string line;
        head >> request.method >> request.path;
        std::getline(head, line);
        while (std::getline(head, line)) {
            size_t colon = line.find(':');
            const std::string name = Lowered(line.substr(0, colon));
            size_t start = line.find_first_not_of(' ', colon + 1), last = line.find_last_not_of("\r ");
            request.headers[name] = start == line.npos || last < start ? "" : line.substr(start, last - start + 1);
        }
        size_t size = request.headers.count("content-length") ? std::stoul(request.headers["content-length"]) : 0;
        while (text.size() < end + 4 + size) {
            if (!more()) return false;
        }
        request.body = text.substr(end + 4, size);
        return true;
    }

    void Serve(int socket) {
        Request request;
        if (ReadRequest(socket, request)) {
            Reply reply;
            {
                std::lock_guard lock(mutex);
                requests.push_back(request);
                reply = handler(request);
            }
            auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(reply.delay);
            while (!closing && std::chrono::steady_clock::now() < end) {
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            }
            if (!reply.hangUp) Send(socket, reply);
        }
        close(socket);
    }

    static void Send(int socket, const Reply& reply) {
        std::string text = "HTTP/1.1 " + std::to_string(reply.status) + " Status\r\nConnection: close\r\n";
        text += "Content-Length: " + std::to_string(reply.body.size()) + "\r\n";
        for (const auto& [name, value] : reply.headers) text += name + ": " + value + "\r\n";
        text += "\r\n" + reply.body.substr(0, reply.cut ? reply.body.size() / 2 : reply.body.npos);
        for (size_t sent = 0; sent < text.size();) {
            ssize_t n = send(socket, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
            if (n <= 0) return;
            sent += n;
        }
    }
};

WebServer::WebServer(Handler handler) : state(std::make_unique<State>()) {
    state->handler = std::move(handler);
    state->listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    if (bind(state->listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(state->listener, 64) != 0 ||
        getsockname(state->listener, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        throw std::runtime_error("no port for the test's web server");
    }
    state->port = ntohs(address.sin_port);
    state->acceptor = std::thread([this] { state->Accept(); });
}

WebServer::~WebServer() {
    state->closing = true;
    state->acceptor.join();
    for (std::thread& connection : state->connections) connection.join();
    close(state->listener);
}

std::string WebServer::Url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(state->port) + path;
}

std::vector<WebServer::Request> WebServer::Requests() const {
    std::lock_guard lock(state->mutex);
    return state->requests;
}

}  // namespace vantorel::test
