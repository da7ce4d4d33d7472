// The account service and the document database of duels, on this machine, over real HTTP: accounts, documents, masks,
// queries, commits with preconditions and the server's time; every uploaded run becomes a row of its league's list. And
// it fails on demand.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>

#include "Engine/DateTime.h"
#include "Runtime/Online/Json.h"
#include "Runtime/Online/OnlineConfig.h"
#include "Tests/Support/WebServer.h"

namespace vantorel::test {

class Backend {
public:
    explicit Backend(std::function<DateTime()> clock);

    OnlineConfig Config() const;  // for a client

    // Answers instead of the service where it gives a reply; `number` counts requests from 0, as the clients send them.
    // One with a delay never comes: the client soon gives up, while all others have as long as in the game.
    using Fault = std::function<std::optional<WebServer::Reply>(int number)>;
    void SetFault(Fault fault);

    int Requests() const;
    int SignUps() const;
    std::map<std::string, Json::Value> Documents() const;  // fields, by path
    void Put(const std::string& path, Json::Value fields);
    int UnderWay() const;  // requests of its clients without an answer so far

private:
    std::function<DateTime()> clock;
    mutable std::mutex mutex;
    std::map<std::string, Json::Value> documents;
    std::map<std::string, std::string> accounts;  // by refresh token
    std::map<std::string, std::string> tokens;    // accounts by id token
    int signUps = 0, issued = 0;
    struct Traffic;  // what clients share with it, and may outlive it
    struct Http;
    std::shared_ptr<Traffic> traffic;
    WebServer server;

    WebServer::Reply Answer(const WebServer::Request& request);
    WebServer::Reply Account(const WebServer::Request& request);
    WebServer::Reply Read(const std::string& path, const std::string& query);
    WebServer::Reply Commit(const Json::Value& body);
    WebServer::Reply Query(const Json::Value& body);
    void List(const std::string& id, const Json::Value& run);
    std::string Document(const std::string& path, const std::set<std::string>& mask) const;
};

}  // namespace vantorel::test
