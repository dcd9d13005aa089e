#include "sandbox/Web.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <optional>

#include "engine/core/Base.h"

namespace sandbox {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = boost::beast::http;
using Tcp = asio::ip::tcp;

std::string WebRequest::Field(std::string_view name) const {
    for (auto& [key, value] : fields)
        if (key == name) return value;
    return {};
}

static std::string Decode(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); i++) {
        if (text[i] == '+')
            plain += ' ';
        else if (text[i] == '%' && i + 2 < text.size()) {
            plain += char(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16));
            i += 2;
        } else
            plain += text[i];
    }
    return plain;
}
// Returns what stands before the first such sign, and what stands behind it.
static std::pair<std::string_view, std::string_view> SplitAt(char sign, std::string_view text) {
    auto at = text.find(sign);
    if (at == text.npos) return {text, ""};
    return {text.substr(0, at), text.substr(at + 1)};
}
static void ReadFields(std::string_view text, WebRequest& request) {
    while (!text.empty()) {
        auto [field, rest] = SplitAt('&', text);
        auto [name, value] = SplitAt('=', field);
        if (!field.empty()) request.fields.emplace_back(Decode(name), Decode(value));
        text = rest;
    }
}
static WebRequest ReadRequest(const http::request<http::string_body>& message) {
    std::string target(message.target());
    auto [path, query] = SplitAt('?', target);
    WebRequest request;
    request.method = std::string(message.method_string());
    request.path = Decode(path);
    ReadFields(query, request);
    if (request.method == "POST") ReadFields(message.body(), request);
    return request;
}

namespace {

class Socket : public WebConnection, public std::enable_shared_from_this<Socket> {
public:
    explicit Socket(Tcp::socket socket) : stream(std::move(socket)) {}
    void Start(http::request<http::string_body> request, std::function<void(std::shared_ptr<WebConnection>)> opened) {
        auto self = shared_from_this();
        kept = std::move(request);
        stream.read_message_max(maxFrameBytes);
        stream.async_accept(kept, [self, opened](beast::error_code error) {
            if (error) return;
            opened(self);
            self->Read();
        });
    }
    void Send(std::string text) override {
        waiting += text.size();
        outgoing.push_back(std::move(text));
        if (waiting > maxWaitingBytes) return Close();  // the game reads nothing any more
        Write();
    }
    void Close() override {
        beast::error_code ignored;
        beast::get_lowest_layer(stream).socket().close(ignored);
    }

private:
    void Read() {
        auto self = shared_from_this();
        stream.async_read(buffer, [self](beast::error_code error, std::size_t) {
            if (error || !self->stream.got_text()) {
                self->Close();
                auto tellClosed = std::move(self->onClosed);
                self->onClosed = nullptr;  // tells it only once
                if (tellClosed) tellClosed();
                return;
            }
            std::string text = beast::buffers_to_string(self->buffer.data());
            self->buffer.consume(self->buffer.size());
            if (self->onTextReceived) engine::Guard("event server", [&] { self->onTextReceived(text); });
            self->Read();
        });
    }
    void Write() {
        if (writing || outgoing.empty()) return;
        writing = true;
        auto self = shared_from_this();
        stream.text(true);
        stream.async_write(asio::buffer(outgoing.front()), [self](beast::error_code error, std::size_t) {
            self->writing = false;
            if (error) return;
            self->waiting -= self->outgoing.front().size();
            self->outgoing.pop_front();
            self->Write();
        });
    }
    beast::websocket::stream<beast::tcp_stream> stream;
    http::request<http::string_body> kept;
    beast::flat_buffer buffer;
    std::deque<std::string> outgoing;
    std::size_t waiting = 0;  // bytes in `outgoing`
    bool writing = false;
    static constexpr std::size_t maxFrameBytes = 64 << 10, maxWaitingBytes = 1 << 20;
};

class Session : public std::enable_shared_from_this<Session> {
public:
    Session(Tcp::socket socket, Web& web) : stream(std::move(socket)), web(web) {}
    void Read() {
        auto self = shared_from_this();
        parser.emplace();
        parser->body_limit(maxBodyBytes);
        stream.expires_after(std::chrono::minutes(1));
        http::async_read(stream, buffer, *parser, [self](beast::error_code error, std::size_t) {
            if (!error) self->Answer();
        });
    }

private:
    void Answer() {
        auto message = parser->release();
        if (beast::websocket::is_upgrade(message)) {
            std::make_shared<Socket>(stream.release_socket())->Start(std::move(message), web.onConnected);
            return;
        }
        WebRequest request = ReadRequest(message);
        WebAnswer answer{500, "text/plain", "The server has failed."};
        engine::Guard("game server", [&] { answer = web.onRequest(request); });
        if (answer.fault == Fault::Silence) return Wait(std::chrono::seconds(3600), [] {});  // keeps the game waiting
        // If not even the first characters were sent, the game's web library would repeat the request by itself.
        if (answer.fault == Fault::Close) return SendAndClose("HTTP/1.1 ");
        PrepareReply(answer, message.keep_alive());
        if (answer.fault == Fault::CutShort) return SendAndClose(HalfOfReply());
        if (answer.fault == Fault::Slow)
            return Wait(std::chrono::milliseconds(300), [self = shared_from_this()] { self->Write(); });
        Write();
    }
    void PrepareReply(WebAnswer& answer, bool keepsConnection) {
        reply = {};
        reply.result(unsigned(answer.status));
        reply.set(http::field::content_type, answer.type);
        reply.keep_alive(keepsConnection);
        reply.body() = std::move(answer.body);
        reply.prepare_payload();
    }
    std::string HalfOfReply() const {
        const std::string& body = reply.body();
        std::string head = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n";
        std::size_t missing = body.size() / 2 + 1;
        return (head + body).substr(0, head.size() + body.size() - missing);
    }
    void SendAndClose(std::string text) {
        cut = std::move(text);
        // nothing else keeps this object, so the connection closes when the text was sent
        auto self = shared_from_this();
        asio::async_write(stream, asio::buffer(cut), [self](beast::error_code, std::size_t) {});
    }
    void Write() {
        auto self = shared_from_this();
        http::async_write(stream, reply, [self](beast::error_code error, std::size_t) {
            if (!error && self->reply.keep_alive()) self->Read();
        });
    }
    void Wait(std::chrono::milliseconds time, std::function<void()> then) {
        auto timer = std::make_shared<asio::steady_timer>(stream.get_executor(), time);
        auto self = shared_from_this();
        timer->async_wait([self, timer, then](beast::error_code error) {
            if (!error) then();
        });
    }
    static constexpr std::size_t maxBodyBytes = 256 << 10;  // a longer request ends the connection
    beast::tcp_stream stream;
    beast::flat_buffer buffer;
    std::optional<http::request_parser<http::string_body>> parser;
    http::response<http::string_body> reply;
    std::string cut;
    Web& web;
};

}  // namespace

struct Web::Inside {
    asio::io_context io;
    Tcp::acceptor acceptor{io};
    asio::steady_timer pause{io};
    void Accept(Web& web) {
        acceptor.async_accept([this, &web](beast::error_code error, Tcp::socket socket) {
            if (error == asio::error::operation_aborted) return;
            if (error) {  // perhaps no file descriptors are left: try again soon
                pause.expires_after(std::chrono::milliseconds(200));
                return pause.async_wait([this, &web](beast::error_code ended) {
                    if (!ended) Accept(web);
                });
            }
            std::make_shared<Session>(std::move(socket), web)->Read();
            Accept(web);
        });
    }
};

Web::Web(int port) : inside(std::make_unique<Inside>()) {
    Tcp::endpoint place(asio::ip::address_v4::loopback(), static_cast<unsigned short>(port));
    beast::error_code error;
    inside->acceptor.open(place.protocol(), error);
    inside->acceptor.set_option(asio::socket_base::reuse_address(true), error);
    inside->acceptor.bind(place, error);
    if (!error) inside->acceptor.listen(asio::socket_base::max_listen_connections, error);
    if (error) engine::Fail("The local servers couldn't find a free port: " + error.message());
    inside->Accept(*this);
}
Web::~Web() = default;
int Web::Port() const { return inside->acceptor.local_endpoint().port(); }
void Web::Poll(int wait) {
    if (wait > 0) inside->io.run_one_for(std::chrono::milliseconds(wait));
    // Ends this call after a short time, so that a game that sends without end does not hold up the other servers.
    constexpr auto maxPollTime = std::chrono::milliseconds(10);
    auto end = std::chrono::steady_clock::now() + maxPollTime;
    while (std::chrono::steady_clock::now() < end)
        if (!inside->io.poll_one()) break;
    inside->io.restart();
}

}  // namespace sandbox
