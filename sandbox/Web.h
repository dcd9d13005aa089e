// Answers web requests and holds the games' event connections, on one port of this machine. Polled; no threads.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace sandbox {

struct WebRequest {
    std::string method, path;                                 // the path without the query
    std::vector<std::pair<std::string, std::string>> fields;  // fields of the query and of the posted form, in order
    std::string Field(std::string_view name) const;           // "" if it was not sent
};

// How an answer can go wrong, for tests of how the game copes with it.
enum class Fault { None, Close, CutShort, Silence, Slow };

struct WebAnswer {
    int status = 200;
    std::string type = "application/json", body;
    Fault fault = Fault::None;
};

class WebConnection {  // the connection to one player's game
public:
    virtual ~WebConnection() = default;
    virtual void Send(std::string text) = 0;
    virtual void Close() = 0;
    std::function<void(const std::string& text)> onTextReceived;
    std::function<void()> onClosed;
};

class Web {
public:
    explicit Web(int port = 0);  // 0: any free port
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
