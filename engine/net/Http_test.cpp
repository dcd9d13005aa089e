#include "engine/net/Http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/core/Node.h"

using namespace engine;

// A web server whose answer depends on the path: cut short, an error, empty, none at all, a cookie, or the posted body.
class BadServer {
public:
    BadServer() : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        listen(listener, 8);
        url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        thread = std::thread([this] {
            for (int guest; (guest = accept(listener, nullptr, nullptr)) >= 0;) Answer(guest);
        });
    }
    ~BadServer() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        for (int guest : silent) close(guest);
        close(listener);
    }
    std::string Seen() {
        std::lock_guard hold(lock);
        return seen;
    }
    std::string url;

private:
    void Answer(int guest) {
        std::string text;
        char bytes[4096];
        auto whole = [&] {
            auto head = text.find("\r\n\r\n"), length = text.find("Content-Length: ");
            return head != text.npos &&
                   (length == text.npos || text.size() >= head + 4 + std::stoul(text.substr(length + 16)));
        };
        for (ssize_t count; !whole() && (count = read(guest, bytes, sizeof bytes)) > 0;)
            text.append(bytes, std::size_t(count));
        std::string path = text.substr(text.find(' ') + 1), body = text.substr(text.find("\r\n\r\n") + 4);
        path = path.substr(0, path.find(' '));
        auto cookie = text.find("Cookie: ");
        std::string sent = cookie == text.npos ? "none" : text.substr(cookie + 8, text.find('\r', cookie) - cookie - 8);
        std::string answer =
            path == "/cut"       ? "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 100\r\n\r\nonly this"
            : path == "/broken"  ? "HTTP/1.1 500 No\r\nConnection: close\r\nContent-Length: 5\r\n\r\nSorry"
            : path == "/empty"   ? "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"
            : path == "/cookies" ? "HTTP/1.1 200 OK\r\nConnection: close\r\nSet-Cookie: id=7\r\n\r\n" + sent
                                 : "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + body;
        {
            std::lock_guard hold(lock);
            seen += path + " ";
        }
        if (path == "/silent") return silent.push_back(guest);
        send(guest, answer.data(), answer.size(), MSG_NOSIGNAL);
        close(guest);
    }
    int listener;
    std::thread thread;
    std::mutex lock;
    std::string seen;
    std::vector<int> silent;
};

static HttpAnswer Wait(const std::shared_ptr<HttpRequest>& request) {
    EXPECT_TRUE(Loop::WaitForNetworkAnswer([&] { return request->Done(); })) << request->url;
    return request->Answer();
}

TEST(Http, TellsAnswersAndFailuresApart) {
    BadServer server;
    struct {
        std::string url;
        int status;
        std::string error, body;
    } cases[] = {
        {server.url + "/empty", 200, "", ""},      {server.url + "/broken", 500, "status 500", "Sorry"},
        {server.url + "/cut", 0, "91 bytes", ""},  {server.url + "/silent", 0, "stopped sending", ""},
        {"http://127.0.0.1:1/", 0, "connect", ""}, {"file:///etc/hostname", 0, "file", ""},
    };
    for (auto& [url, status, error, body] : cases) {
        auto answer = Wait(Http::Get(url, {5, .2}));
        EXPECT_EQ(answer.status, status) << url << ": " << answer.error;
        EXPECT_EQ(answer.body, body);
        EXPECT_EQ(answer.error.empty(), error.empty());
        EXPECT_NE(answer.error.find(error), std::string::npos) << answer.error;
    }
    EXPECT_TRUE(Wait(Http::Get(server.url + "/silent", {.2})).NetworkError());
}

TEST(Http, PostsFieldsInOrderAndKeepsCookies) {
    BadServer server;
    EXPECT_EQ(Wait(Http::Post(server.url + "/echo", {{"uuid", "a b&c"}, {"name", "한"}, {"a", ""}})).body,
              "uuid=a%20b%26c&name=%ED%95%9C&a=");
    EXPECT_EQ(Http::Encode(std::string_view("a\0b", 3)), "a%00b");
    EXPECT_EQ(Wait(Http::Get(server.url + "/cookies")).body, "none");
    EXPECT_EQ(Wait(Http::Get(server.url + "/cookies")).body, "id=7");
    Http::ClearCookies();
    EXPECT_EQ(Wait(Http::Get(server.url + "/cookies")).body, "none");
    Http::ClearCookies();
    EXPECT_EQ(Wait(Http::Post(server.url + "/cookies", {{"", "raw"}}, {}, {{"Cookie", "id=9"}})).body, "id=9");
}

struct Asker : Component {
    std::string got;
    Task Ask(std::string url) {
        auto request = Http::Get(url);
        co_await request;
        got = request->Answer().error;
    }
};

TEST(Http, IsWaitedForByTasksAndSendsWhatIsLeftAtQuit) {
    BadServer server;
    auto asker = Node::Create("Asker")->Add<Asker>();
    asker->StartTask(asker->Ask(server.url + "/broken"));
    EXPECT_TRUE(Loop::WaitForNetworkAnswer([&] { return !asker->got.empty(); }));
    Http::Post(server.url + "/offline", {{"id", "1"}});  // must be sent although nobody keeps the result
    Loop::Quit();
    Loop::Step();
    EXPECT_NE(server.Seen().find("/offline"), std::string::npos);
    Loop::Reset();
}
