/*
 * Sends HTTP requests through libcurl on one background thread and answers each with a Task. Send
 * checks the request, wraps it in an Exchange and hands it to the WebThread, which is made on
 * first use. The thread's loop adds fresh exchanges to curl's multi handle, drives them, and
 * finishes those that are done by posting their replies to Tasks. The mutex guards `fresh` and
 * `closing`; `running` is touched by the thread alone.
 */
#include "Engine/Web.h"

#include <curl/curl.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace vantorel {

namespace {

// Whom an address leads to.
struct Target {
    std::string scheme, host, port;

    // A part that can't be read becomes an empty string, so an unreadable address counts as
    // neither https nor local.
    static Target Of(const char* url) {
        CURLU* parts = curl_url();
        curl_url_set(parts, CURLUPART_URL, url, CURLU_GUESS_SCHEME);
        auto part = [parts](CURLUPart which) {
            char* text = nullptr;
            curl_url_get(parts, which, &text, CURLU_DEFAULT_PORT);
            std::string copy = text ? text : "";
            curl_free(text);
            return copy;
        };
        Target target = {part(CURLUPART_SCHEME), part(CURLUPART_HOST), part(CURLUPART_PORT)};
        curl_url_cleanup(parts);
        return target;
    }
    // This very machine, which no proxy stands before.
    static constexpr const char* LOCAL = "localhost,127.0.0.1,::1";
    // curl's address parser keeps the brackets around an IPv6 host, while the proxy list above
    // goes without them.
    bool Local() const { return host == "localhost" || host == "127.0.0.1" || host == "[::1]"; }

    bool operator==(const Target&) const = default;
};

// One request under way, with all that libcurl keeps pointers to.
struct Exchange {
    // libcurl is given the Exchange's own address, so it must not move; WebThread holds it by
    // unique_ptr for that reason.
    Exchange(WebRequest request, TaskSource<WebReply> answer);
    ~Exchange() {
        curl_slist_free_all(headers);
        curl_easy_cleanup(easy);
    }
    void Finish(CURLcode result);

    WebRequest request;
    TaskSource<WebReply> answer;
    WebReply reply;
    const char* refusal = nullptr;  // why we broke it off ourselves
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;

private:
    static size_t OnBody(char* data, size_t size, size_t count, void* self);
    static int OnConnected(void* self, char* remote, char* local, int remotePort, int localPort);
};

Exchange::Exchange(WebRequest asked, TaskSource<WebReply> answer)
    : request(std::move(asked)), answer(std::move(answer)) {
    curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
    curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_PREREQFUNCTION, OnConnected);
    curl_easy_setopt(easy, CURLOPT_PREREQDATA, this);
    curl_easy_setopt(easy, CURLOPT_NOPROXY, Target::LOCAL);
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);  // leaves "Authorization" out towards other hosts
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * 1000));
    // Keeps libcurl from using signals for its timeouts, which doesn't go together with threads.
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, OnBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);

    auto header = [this](const std::string& line) { headers = curl_slist_append(headers, line.c_str()); };
    // To libcurl "Name;" means a header with an empty value, while "Name:" would take the header
    // out.
    for (const auto& [name, value] : request.headers) header(name + (value.empty() ? ";" : ": " + value));
    // Keeps libcurl from announcing a large body and then waiting for the server's consent.
    header("Expect:");
    // Without a type of our own, the bare name removes the form type that libcurl adds to a POST.
    header(request.body && !request.contentType.empty() ? "Content-Type: " + request.contentType : "Content-Type:");
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);

    if (request.body || request.method == "POST") {
        curl_easy_setopt(easy, CURLOPT_POST, 1L);
        // The size is given outright, since a body may contain zero bytes and libcurl would
        // otherwise measure it as a C string.
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE,
                         static_cast<curl_off_t>(request.body ? request.body->size() : 0));
        // libcurl doesn't copy these bytes; they live in `request` as long as the Exchange does. A
        // POST without a body gets an empty string, because null would make libcurl ask a read
        // callback for data.
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS,
                         request.body ? reinterpret_cast<const char*>(request.body->data()) : "");
    }
    if (request.method != "GET" && request.method != "POST") {
        // Replaces just the method's name; whether a body is sent was settled above.
        curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.c_str());
    }
}

size_t Exchange::OnBody(char* data, size_t size, size_t count, void* self) {
    auto& exchange = *static_cast<Exchange*>(self);
    // Tested before appending, so the body doesn't grow past the limit. Returning less than was
    // offered makes libcurl break off the transfer.
    if (exchange.reply.body.size() + size * count > Web::MAX_BODY) {
        exchange.refusal = "the answer is too large";
        return 0;
    }
    exchange.reply.body.insert(exchange.reply.body.end(), data, data + size * count);
    return size * count;
}

// Stands between the open connection and the request, also after a redirect: without encryption nothing leaves this
// machine, and a body goes only to whom it was meant for. The address that was asked for decides, since the connection
// may lead to a proxy.
int Exchange::OnConnected(void* self, char*, char*, int, int) {
    auto& exchange = *static_cast<Exchange*>(self);
    const char* url = "";
    curl_easy_getinfo(exchange.easy, CURLINFO_EFFECTIVE_URL, &url);
    // Scheme, host and port all count: a redirect to another path on the same host may carry the
    // body, one to another port may not.
    const Target target = Target::Of(url);
    if (target.scheme != "https" && !target.Local())
        exchange.refusal = "the address is not encrypted";
    else if (exchange.request.body && target != Target::Of(exchange.request.url.c_str()))
        exchange.refusal = "the answer leads to another host";
    return exchange.refusal ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
}

void Exchange::Finish(CURLcode result) {
    // An HTTP error such as 404 is a reply like any other here. If the transfer itself fails, the
    // whole reply is replaced, and a body received in part is dropped.
    if (result == CURLE_OK) {
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        reply.status = static_cast<int>(status);
        curl_header* date;
        // The -1 asks for the last response, so after redirects the date is that of the final
        // answer.
        if (curl_easy_header(easy, "Date", 0, CURLH_HEADER, -1, &date) == CURLHE_OK) reply.date = date->value;
    } else {
        // libcurl's own longer texts may quote the address.
        reply = {.error = refusal ? refusal : curl_easy_strerror(result)};
    }
    // The lambda owns its answer and reply, because End destroys the Exchange right after Finish.
    Tasks::Post([answer = answer, reply = std::move(reply)]() mutable { answer.Complete(std::move(reply)); });
}

// All exchanges run on one thread of their own.
class WebThread {
public:
    WebThread() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        thread = std::thread([this] { Run(); });
    }
    // The order matters: the flag is set, the wakeup ends the poll, and the multi handle goes only
    // after the thread that uses it has been joined.
    ~WebThread() {
        {
            std::lock_guard lock(mutex);
            closing = true;
        }
        curl_multi_wakeup(multi);
        thread.join();
        curl_multi_cleanup(multi);
    }
    void Start(std::unique_ptr<Exchange> exchange) {
        {
            std::lock_guard lock(mutex);
            fresh.push_back(std::move(exchange));
        }
        // If the thread isn't waiting at this moment, libcurl remembers the wakeup and the next
        // poll returns at once.
        curl_multi_wakeup(multi);
    }

private:
    // Fresh exchanges move to `running` even when closing, so Run takes them off the multi handle
    // with the others.
    bool TakeFresh() {
        std::lock_guard lock(mutex);
        for (std::unique_ptr<Exchange>& exchange : fresh) {
            curl_multi_add_handle(multi, exchange->easy);
            running.push_back(std::move(exchange));
        }
        fresh.clear();
        return !closing;
    }
    void Run() {
        while (TakeFresh()) {
            int count;
            curl_multi_perform(multi, &count);
            while (CURLMsg* message = curl_multi_info_read(multi, &count)) {
                // Both values are passed by copy, since the message is no longer valid once End
                // has removed the handle.
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            }
            // Waits up to a second, less when a transfer has something to do or a wakeup comes.
            curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
        }
        // What is still running is taken off without Finish, so no reply is posted for it.
        for (std::unique_ptr<Exchange>& exchange : running) {
            curl_easy_setopt(exchange->easy, CURLOPT_QUICK_EXIT, 1L);  // or a silent name server holds up the end
            curl_multi_remove_handle(multi, exchange->easy);
        }
    }
    void End(CURL* easy, CURLcode result) {
        auto done =
            std::find_if(running.begin(), running.end(), [&](auto& exchange) { return exchange->easy == easy; });
        (*done)->Finish(result);
        // The handle has to leave the multi handle before erasing destroys the Exchange and cleans
        // it up.
        curl_multi_remove_handle(multi, easy);
        running.erase(done);
    }

    CURLM* multi;
    std::mutex mutex;
    std::vector<std::unique_ptr<Exchange>> fresh, running;
    bool closing = false;
    std::thread thread;
};

// A line break in a header would let its text add headers of its own.
bool IsSound(const WebRequest& request) {
    // Read as unsigned, bytes from 128 up pass, so UTF-8 values are allowed; a tab is refused like
    // any control character.
    auto clean = [](std::string_view text) {
        return std::none_of(text.begin(), text.end(), [](unsigned char c) { return c < ' ' || c == 127; });
    };
    return clean(request.method) && clean(request.contentType) &&
           std::all_of(request.headers.begin(), request.headers.end(),
                       [&](const auto& header) { return clean(header.first) && clean(header.second); });
}

}  // namespace

Task<WebReply> Web::Send(WebRequest request) {
    // A refused request gets its answer at once and doesn't start the thread.
    if (!IsSound(request)) return Task<WebReply>::Ready({.error = "the request is malformed"});
    static WebThread thread;
    TaskSource<WebReply> answer;
    thread.Start(std::make_unique<Exchange>(std::move(request), answer));
    return answer.Answer();
}

// Escapes a single part of an address, not a whole one, since '/' and ':' are escaped too. A blank
// becomes "%20", and "é" with its two bytes "%C3%A9".
std::string Web::Escape(std::string_view text) {
    static constexpr char HEX[] = "0123456789ABCDEF";
    std::string escaped;
    // Unsigned, so that the upper four bits give an index from 0 to 15.
    for (unsigned char c : text) {
        bool plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-' ||
                     c == '.' || c == '_' || c == '~';
        if (plain)
            escaped += static_cast<char>(c);
        else
            escaped += {'%', HEX[c >> 4], HEX[c & 15]};
    }
    return escaped;
}

}  // namespace vantorel
