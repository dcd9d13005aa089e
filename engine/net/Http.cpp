#include "engine/net/Http.h"

#include <curl/curl.h>

#include "engine/core/Base.h"
#include "engine/core/Loop.h"
#include "engine/core/Time.h"

namespace engine {

namespace {
struct Transfer {
    std::shared_ptr<HttpRequest> request;
    std::string form, body;
    char error[CURL_ERROR_SIZE] = "";
    float progress = 0;
    HttpTimeouts limits;
    double lastByteTime = 0;
    curl_off_t received = 0;
    curl_slist* headers = nullptr;
    ~Transfer() { curl_slist_free_all(headers); }
};
struct State {
    CURLM* multi = nullptr;
    CURLSH* cookies = nullptr;
    std::map<CURL*, std::unique_ptr<Transfer>> openTransfers;
    std::vector<std::shared_ptr<HttpRequest>> answeredLocally;  // by `answerer`; done at the next poll
    Http::LocalAnswerer answerer;
};
State& HttpState() {
    static auto& state = *new State;
    return state;
}

std::size_t Receive(char* bytes, std::size_t, std::size_t count, void* transfer) {
    static_cast<Transfer*>(transfer)->body.append(bytes, count);
    return count;
}
double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

int OnProgress(void* pointer, curl_off_t total, curl_off_t now, curl_off_t, curl_off_t) {
    auto& transfer = *static_cast<Transfer*>(pointer);
    if (total > 0) transfer.progress = float(double(now) / double(total));
    if (now != transfer.received) {
        transfer.received = now;
        transfer.lastByteTime = Now();
    }
    const HttpTimeouts& limits = transfer.limits;
    double longestPause = transfer.received == 0 && limits.first > 0 ? limits.first : limits.stall;
    bool stalls = longestPause > 0 && Now() - transfer.lastByteTime > longestPause;
    return stalls;  // anything but 0 aborts the transfer
}
}  // namespace

std::string Http::Encode(std::string_view text) {
    constexpr std::string_view allowed = "-_.~", digits = "0123456789ABCDEF";
    std::string encoded;
    for (unsigned char c : text) {
        if (std::isalnum(c) || allowed.find(char(c)) != allowed.npos)
            encoded += char(c);
        else {
            encoded += '%';
            encoded += digits[c >> 4];
            encoded += digits[c & 15];
        }
    }
    return encoded;
}

std::shared_ptr<HttpRequest> Http::Get(const std::string& url, HttpTimeouts limits) {
    auto request = std::make_shared<HttpRequest>();
    request->url = url;
    return Send(request, limits);
}
std::shared_ptr<HttpRequest> Http::Post(const std::string& url, FormFields fields, HttpTimeouts limits,
                                        FormFields headers) {
    auto request = std::make_shared<HttpRequest>();
    request->url = url;
    request->fields = std::move(fields);
    request->isPost = true;
    request->headers = std::move(headers);
    return Send(request, limits);
}

static std::string EncodeForm(const FormFields& fields) {
    std::string form;
    for (auto& [name, value] : fields) {
        if (name.empty()) {  // then the value is the whole body, as in a request with JSON
            form += value;
            continue;
        }
        if (!form.empty()) form += '&';
        form += Http::Encode(name) + "=" + Http::Encode(value);
    }
    return form;
}

static void StartCurl(State& state) {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    state.multi = curl_multi_init();
    state.cookies = curl_share_init();
    curl_share_setopt(state.cookies, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
}

template <class T>
static void SetOption(CURL* curl, CURLoption option, T value) {
    curl_easy_setopt(curl, option, value);
}

static void SetConnection(CURL* curl, Transfer& transfer) {
    SetOption(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    SetOption(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    SetOption(curl, CURLOPT_FOLLOWLOCATION, 1L);
    SetOption(curl, CURLOPT_MAXREDIRS, 5L);
    SetOption(curl, CURLOPT_NOSIGNAL, 1L);
    SetOption(curl, CURLOPT_ACCEPT_ENCODING, "");  // all kinds of compression that curl knows
    SetOption(curl, CURLOPT_CONNECTTIMEOUT_MS, 10000L);
    SetOption(curl, CURLOPT_MAXAGE_CONN, 50L);  // the servers close an idle connection after a minute
    SetOption(curl, CURLOPT_TIMEOUT_MS, long(transfer.limits.total * 1000));
    SetOption(curl, CURLOPT_SHARE, HttpState().cookies);
    SetOption(curl, CURLOPT_COOKIEFILE, "");  // reads no file, but without it no cookies are kept
}
static void SetCallbacks(CURL* curl, Transfer& transfer) {
    SetOption(curl, CURLOPT_ERRORBUFFER, transfer.error);
    SetOption(curl, CURLOPT_WRITEFUNCTION, Receive);
    SetOption(curl, CURLOPT_WRITEDATA, &transfer);
    SetOption(curl, CURLOPT_NOPROGRESS, 0L);  // calls OnProgress
    SetOption(curl, CURLOPT_XFERINFOFUNCTION, OnProgress);
    SetOption(curl, CURLOPT_XFERINFODATA, &transfer);
}
// curl does not copy the form, so it is kept in the transfer.
static void SetContent(CURL* curl, Transfer& transfer) {
    const HttpRequest& request = *transfer.request;
    SetOption(curl, CURLOPT_URL, request.url.c_str());
    if (request.isPost) {
        transfer.form = EncodeForm(request.fields);
        SetOption(curl, CURLOPT_POSTFIELDSIZE, long(transfer.form.size()));
        SetOption(curl, CURLOPT_POSTFIELDS, transfer.form.c_str());
    }
    for (auto& [name, value] : request.headers)
        transfer.headers = curl_slist_append(transfer.headers, (name + ": " + value).c_str());
    SetOption(curl, CURLOPT_HTTPHEADER, transfer.headers);
}

static void PollInEachFrame() {
    static bool hooked = false;
    if (hooked) return;
    hooked = true;
    // Tests run their frames without a pause, so they wait a little for the network.
    Loop::On(Loop::Phase::Receive, [] { Http::Poll(Time::UsesSystemClock() ? 0 : 1); });
    Loop::On(Loop::Phase::End, [] {
        if (Loop::HasQuit()) Http::WaitForPendingPosts(2);
    });
}

// Sends the request now, not only in the next frame.
static void SendOut(std::shared_ptr<HttpRequest> request, HttpTimeouts limits) {
    State& state = HttpState();
    if (!state.multi) StartCurl(state);
    auto transfer = std::make_unique<Transfer>();
    transfer->request = std::move(request);
    transfer->limits = limits;
    transfer->lastByteTime = Now();
    CURL* curl = curl_easy_init();
    SetConnection(curl, *transfer);
    SetCallbacks(curl, *transfer);
    SetContent(curl, *transfer);
    curl_multi_add_handle(state.multi, curl);
    state.openTransfers[curl] = std::move(transfer);
    int stillRunning;  // curl returns it, but nobody needs it
    curl_multi_perform(state.multi, &stillRunning);
}

std::shared_ptr<HttpRequest> Http::Send(std::shared_ptr<HttpRequest> request, HttpTimeouts limits) {
    PollInEachFrame();
    State& state = HttpState();
    const bool isAnsweredLocally = state.answerer && state.answerer(*request, request->answer);
    if (isAnsweredLocally)
        state.answeredLocally.push_back(request);
    else
        SendOut(request, limits);
    return request;
}

// Takes over what the server has sent, or the reason why it hasn't.
static void TakeAnswer(CURL* curl, CURLcode result, Transfer& transfer, HttpAnswer& answer) {
    if (result == CURLE_ABORTED_BY_CALLBACK) {  // by OnProgress
        answer.stalled = true;
        answer.error = "the server stopped sending";
        return;
    }
    if (result != CURLE_OK) {
        answer.error = transfer.error[0] ? transfer.error : curl_easy_strerror(result);
        return;
    }
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    answer.status = int(status);
    answer.body = std::move(transfer.body);
    if (status >= 400) answer.error = "the server answered with status " + std::to_string(status);
}

void Http::Poll(int waitMilliseconds) {
    State& state = HttpState();
    auto finish = [](HttpRequest& request) {
        request.progress = 1;
        request.done = true;
    };
    for (auto& request : std::exchange(state.answeredLocally, {})) finish(*request);
    if (state.openTransfers.empty()) return;
    if (waitMilliseconds > 0) curl_multi_poll(state.multi, nullptr, 0, waitMilliseconds, nullptr);
    int stillRunning, messagesLeft;  // curl returns them, but nobody needs them
    curl_multi_perform(state.multi, &stillRunning);
    for (auto& [curl, transfer] : state.openTransfers) transfer->request->progress = transfer->progress;
    while (CURLMsg* message = curl_multi_info_read(state.multi, &messagesLeft)) {
        const bool hasEnded = message->msg == CURLMSG_DONE;
        if (!hasEnded) continue;
        CURL* curl = message->easy_handle;
        const CURLcode result = message->data.result;
        const auto transfer = std::move(state.openTransfers[curl]);
        state.openTransfers.erase(curl);
        TakeAnswer(curl, result, *transfer, transfer->request->answer);
        finish(*transfer->request);
        curl_multi_remove_handle(state.multi, curl);
        curl_easy_cleanup(curl);
    }
}

void Http::WaitForPendingPosts(double maxSeconds) {
    auto posting = [](auto& one) { return one.second->request->isPost; };
    for (double end = Now() + maxSeconds;
         std::any_of(HttpState().openTransfers.begin(), HttpState().openTransfers.end(), posting) && Now() < end;)
        Poll(10);
}

void Http::ClearCookies() {
    if (!HttpState().cookies) return;
    CURL* curl = curl_easy_init();
    curl_easy_setopt(curl, CURLOPT_SHARE, HttpState().cookies);
    curl_easy_setopt(curl, CURLOPT_COOKIELIST, "ALL");
    curl_easy_cleanup(curl);
}

void Http::SetLocalAnswerer(LocalAnswerer local) { HttpState().answerer = std::move(local); }

}  // namespace engine
