// One port of this machine that answers web requests and holds event links. Polled; no threads.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace sandbox {

struct WebRequest {
    std::string method, path;                                 // without the query
    std::vector<std::pair<std::string, std::string>> fields;  // of the form or the query, in order
    std::string Field(std::string_view name) const;           // "" if it was not sent
};

// What a server can do wrong, for tests of how the game takes it.
enum class Fault { None, Close, CutShort, Silence, Slow };

struct WebAnswer {
    int status = 200;
    std::string type = "application/json", body;
    Fault fault = Fault::None;
};

class WebConnection {  // to one game
public:
    virtual ~WebConnection() = default;
    virtual void Send(std::string text) = 0;
    virtual void Close() = 0;
    std::function<void(const std::string& text)> onText;
    std::function<void()> onClosed;
};

class Web {
public:
    explicit Web(int port = 0);  // 0: one that is free
    ~Web();
    int Port() const;
    void Poll(int waitMilliseconds = 0);
    std::function<WebAnswer(const WebRequest&)> onRequest;
    std::function<void(std::shared_ptr<WebConnection>)> onConnected;

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};

}  // namespace sandbox
