// Web requests, which the frame loop polls. A request runs to its end even if the caller drops the pointer to it.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Task.h"

namespace engine {

using FormFields = std::vector<std::pair<std::string, std::string>>;  // names and values, sent in this order

struct HttpAnswer {
    int status = 0;     // HTTP status; 0: no complete answer came
    std::string error;  // empty on success
    std::string body;
    bool stalled = false;  // given up because the server stopped sending
    bool NetworkError() const { return status == 0; }
    bool StatusError() const { return status >= 400; }
};

class HttpRequest {
public:
    std::string url;
    FormFields fields, headers;
    bool isPost = false;
    bool Done() const { return done; }
    float Progress() const { return progress; }
    const HttpAnswer& Answer() const { return answer; }

private:
    friend class Http;
    HttpAnswer answer;
    float progress = 0;
    bool done = false;
};

// In a task: co_await request;
inline Until operator co_await(std::shared_ptr<HttpRequest> request) {
    return Until([request] { return request->Done(); });
}

struct HttpTimeouts {  // in seconds; 0: no limit
    static inline double defaultTotalSeconds = 30;
    double total = defaultTotalSeconds;
    double stall = 0;  // longest pause without new bytes
    double first = 0;  // longest wait for the first byte; 0: `stall` holds for it, too
};

class Http {
public:
    static std::shared_ptr<HttpRequest> Get(const std::string& url, HttpTimeouts limits = {});
    static std::shared_ptr<HttpRequest> Post(const std::string& url, FormFields fields, HttpTimeouts limits = {},
                                             FormFields headers = {});
    static void Poll(int waitMilliseconds);  // the frame loop calls it; waits up to this long for answers
    static void ClearCookies();
    // Waits at most this long until open posts are answered. The loop does so at quit.
    static void WaitForPendingPosts(double maxSeconds);
    static std::string Encode(std::string_view text);

    // Answers requests within this program, for tests. Returns false for a request that shall go out to the network.
    using LocalAnswerer = std::function<bool(const HttpRequest& request, HttpAnswer& answer)>;
    static void SetLocalAnswerer(LocalAnswerer local);

private:
    static std::shared_ptr<HttpRequest> Send(std::shared_ptr<HttpRequest> request, HttpTimeouts limits);
};

}  // namespace engine
