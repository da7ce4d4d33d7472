#include "Engine/Web.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "Tests/Support/Tasks.h"
#include "Tests/Support/WebServer.h"

using namespace vantorel;
using test::Finish;
using test::WebServer;

static std::string Text(const WebReply& reply) { return std::string(TextOf(reply.body)); }

TEST(Web, SendsWhatWasAskedFor) {
    WebServer server([](const WebServer::Request&) -> WebServer::Reply { return {.body = "fine"}; });
    std::string_view text = "{\"a\":1}";
    WebReply reply = Finish(Web::Send({.method = "POST",
                                       .url = server.Url("/runs?key=1"),
                                       .headers = {{"Authorization", "Bearer t"}},
                                       .body = Bytes(text.begin(), text.end()),
                                       .contentType = "application/json"}));
    EXPECT_EQ(reply.status, 200);
    EXPECT_EQ(Text(reply), "fine");
    EXPECT_EQ(reply.date, "Thu, 01 Oct 2026 07:00:00 GMT");
    EXPECT_TRUE(reply.error.empty());
    Finish(Web::Send({.url = server.Url("/")}));
    Finish(Web::Send({.method = "POST", .url = server.Url("/")}));
    Finish(Web::Send({.method = "PATCH", .url = server.Url("/"), .body = Bytes{0, 255}}));

    std::vector<WebServer::Request> requests = server.Requests();
    ASSERT_EQ(requests.size(), 4u);
    EXPECT_EQ(requests[0].method + requests[0].path, "POST/runs?key=1");
    EXPECT_EQ(requests[0].body, text);
    EXPECT_EQ(requests[0].headers["content-type"], "application/json");
    EXPECT_EQ(requests[0].headers["authorization"], "Bearer t");
    EXPECT_EQ(requests[1].method, "GET");
    EXPECT_EQ(requests[2].method, "POST");
    EXPECT_EQ(requests[3].method, "PATCH");
    EXPECT_EQ(requests[3].body, std::string("\0\xff", 2));
    for (int i = 1; i < 4; i++) EXPECT_EQ(requests[i].headers.count("content-type"), 0u);
}

TEST(Web, RepliesOfAnyStatusKeepTheirBody) {
    WebServer server([](const WebServer::Request& request) -> WebServer::Reply {
        return {.status = std::stoi(request.path.substr(1)), .body = "why", .headers = {}};
    });
    for (int status : {404, 429, 503}) {
        WebReply reply = Finish(Web::Send({.url = server.Url("/" + std::to_string(status))}));
        EXPECT_EQ(reply.status, status);
        EXPECT_EQ(Text(reply), "why");
        EXPECT_FALSE(reply.date);
        EXPECT_TRUE(reply.error.empty());
    }
}

TEST(Web, NoAnswerIsStatusZeroWithAReason) {
    WebServer server([](const WebServer::Request& request) -> WebServer::Reply {
        if (request.path == "/slow") return {.delay = 30};
        if (request.path == "/cut") return {.body = "half an answer", .cut = true};
        if (request.path == "/large") return {.body = std::string(Web::MAX_BODY + 1, 'x')};
        return {.hangUp = true};
    });
    const WebRequest CASES[] = {
        {.url = server.Url("/slow"), .timeout = 1},
        {.url = server.Url("/cut")},
        {.url = server.Url("/large")},
        {.url = server.Url("/hang-up")},
        {.url = "http://127.0.0.1:1/"},
        {.url = "ftp://127.0.0.1/"},
        {.url = "file:///etc/hostname"},
        {.url = "not an address?key=secret"},
        {.url = server.Url("/"), .headers = {{"X", "1\r\nAuthorization: stolen"}}},
    };
    for (const WebRequest& request : CASES) {
        WebReply reply = Finish(Web::Send(request));
        EXPECT_EQ(reply.status, 0) << request.url;
        EXPECT_FALSE(reply.error.empty()) << request.url;
        EXPECT_EQ(reply.error.find("secret"), std::string::npos);
        EXPECT_TRUE(reply.body.empty());
    }
}

TEST(Web, SeveralAtOnce) {
    WebServer server(
        [](const WebServer::Request& request) -> WebServer::Reply { return {.body = request.path, .delay = 0.5}; });
    auto start = std::chrono::steady_clock::now();
    std::vector<Task<WebReply>> tasks;
    for (int i = 0; i < 8; i++) tasks.push_back(Web::Send({.url = server.Url("/" + std::to_string(i))}));
    for (int i = 0; i < 8; i++) EXPECT_EQ(Text(Finish(tasks[i])), "/" + std::to_string(i));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(3000));
}

// What is asked for counts, not what the connection leads to.
TEST(Web, ALocalProxyGetsNothingUnencrypted) {
    WebServer proxy([](const WebServer::Request&) -> WebServer::Reply { return {}; });
    setenv("http_proxy", proxy.Url("").c_str(), 1);
    for (const char* url : {"http://example.test/token", "http://127.example.test/", "http://localhost.example.test/"})
        EXPECT_EQ(Finish(Web::Send({.url = url, .body = Bytes{1}})).error, "the address is not encrypted") << url;
    unsetenv("http_proxy");
    EXPECT_TRUE(proxy.Requests().empty());
}

TEST(Web, RedirectsKeepTheSecretAtHome) {
    WebServer other([](const WebServer::Request&) -> WebServer::Reply { return {.body = "other"}; });
    WebServer server([&](const WebServer::Request& request) -> WebServer::Reply {
        if (request.path == "/same") return {.status = 302, .headers = {{"Location", "/there"}}};
        if (request.path == "/other") return {.status = 302, .headers = {{"Location", other.Url("/")}}};
        if (request.path == "/308/same") return {.status = 308, .headers = {{"Location", "/body"}}};
        if (request.path == "/308/other") return {.status = 308, .headers = {{"Location", other.Url("/")}}};
        if (request.path == "/body") return {.body = request.body};
        return {.body = request.headers.at("authorization")};
    });
    auto ask = [&](const char* path) {
        return Text(Finish(Web::Send({.url = server.Url(path), .headers = {{"Authorization", "me"}}})));
    };
    EXPECT_EQ(ask("/same"), "me");
    EXPECT_EQ(ask("/other"), "other");
    EXPECT_EQ(other.Requests().at(0).headers.count("authorization"), 0u);

    auto send = [&](const char* path) {
        return Finish(Web::Send({.method = "POST", .url = server.Url(path), .body = Bytes{'x'}}));
    };
    EXPECT_EQ(Text(send("/308/same")), "x");
    EXPECT_EQ(send("/308/other").error, "the answer leads to another host");
    EXPECT_EQ(other.Requests().size(), 1u);
}

// A server that anyone could set up: it says it is this machine, with a certificate that it signed itself.
TEST(Web, RefusesAnUnknownCertificate) {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1,
                               0);
    X509_set_issuer_name(certificate, name);
    ASSERT_GT(X509_sign(certificate, key, EVP_sha256()), 0);
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    ASSERT_EQ(SSL_CTX_use_certificate(context, certificate), 1);
    ASSERT_EQ(SSL_CTX_use_PrivateKey(context, key), 1);

    int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address = {.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(listener, 1), 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    bool reached = false;
    std::thread server([&] {
        int connection = accept(listener, nullptr, nullptr);
        SSL* tls = SSL_new(context);
        SSL_set_fd(tls, connection);
        char request[1000];
        reached = SSL_accept(tls) == 1 && SSL_read(tls, request, sizeof request) > 0;
        if (reached) SSL_write(tls, "HTTP/1.0 200 OK\r\n\r\n", 19);
        SSL_free(tls);
        close(connection);
    });
    WebReply reply = Finish(Web::Send({.url = "https://localhost:" + std::to_string(ntohs(address.sin_port)) + "/"}));
    server.join();
    EXPECT_EQ(reply.status, 0);
    EXPECT_FALSE(reached);
    close(listener);
    SSL_CTX_free(context);
    X509_free(certificate);
    EVP_PKEY_free(key);
}
