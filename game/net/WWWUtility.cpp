#include "game/net/WWWUtility.h"

#include <set>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Settings.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/state/Account.h"
#include "game/net/ErrorCodes.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using CustomUtility::g_setURL;

std::string WWWUtility::Url(std::string_view script) {
    return GameSettings::Get("server.game") + "/DatabasePhp_Divevuv/" + std::string(script) + ".php";
}

JSONNode WWWUtility::Open(const std::string& answer, std::string_view root) {
    JSONNode node;
    int code = JSON::Parse(answer, root, node);
    if (code < 1) {
        std::string text = ErrorCodes::ErrorString(code);
        Fail(std::string(root) + " was refused with code " + std::to_string(code) + ": " + text);
    }
    return node;
}

// Replaces all values of this name in a text that holds JSON, and may end in the middle of a value.
static void HideValues(std::string& text, const std::string& name) {
    const std::string key = '"' + name + '"';
    for (auto at = text.find(key); at != text.npos; at = text.find(key, at + 1)) {
        auto value = text.find_first_not_of(": \n\t", at + key.size());
        if (value == text.npos) return;
        bool isQuoted = text[value] == '"';
        auto end = isQuoted ? text.find('"', value + 1) : text.find_first_of(",}] \n", value);
        if (isQuoted && end != text.npos) end++;  // the closing quote, too
        text.replace(value, end == text.npos ? end : end - value, "***");
    }
}

// What an answer says about the account stays out of the log; so does the rest of a long one.
static std::string AnswerForLog(const HttpAnswer& answer) {
    constexpr std::size_t most = 2000;
    std::string text = answer.body.substr(0, most);
    for (const char* secret :
         {"uuid", "uuID", "encryptionKey", "emailAddress", "emailid", "idnum", "Quorvantik_Account_ID"})
        HideValues(text, secret);
    if (answer.body.size() > most) text += Format("... ({0} bytes)", std::int64_t(answer.body.size()));
    return text;
}

// A server's script may write warnings before its answer.
static std::string WithoutWarnings(const std::string& answer) {
    const std::size_t start = answer.find('{');
    const bool hasWarnings = answer.starts_with('<') && start != answer.npos;
    return hasWarnings ? answer.substr(start) : answer;
}

static void HandleAnswer(const EchoFunction& echo, const std::string& url, const std::string& answer) {
    answeredRequest = url;
    if (echo) try {
            echo(WithoutWarnings(answer));
        } catch (const std::exception& failure) {
            Log("answer of " + url + ": " + failure.what());
            EmailSender::ErrorPush(failure.what());
            if (WWWUtility::onAnswerHandlingFailed) WWWUtility::onAnswerHandlingFailed(failure.what());
        }
    answeredRequest.clear();
}

// Grows when all open requests are abandoned. Each request compares it with its value at the request's start.
static int abandonCount = 0;
void WWWUtility::AbandonOpenRequests() {
    abandonCount++;
    g_setURL.clear();
    Connecting::Forget();
}

// A request's right to use an address. Only one request has it at a time.
class Claim {
public:
    explicit Claim(const std::string& url) : url(url) {}
    Claim(const Claim&) = delete;
    ~Claim() { Release(); }
    bool Take() {  // also true if this request has the address already
        if (IsAbandoned()) return false;
        if (!holds) holds = g_setURL.insert(url).second;
        return holds;
    }
    void Release() {
        if (holds && !IsAbandoned()) g_setURL.erase(url);
        holds = false;
    }
    bool IsAbandoned() const { return since != abandonCount; }

private:
    std::string url;
    bool holds = false;
    int since = abandonCount;
};

Task WWWUtility::CreateWWW(std::string url, FormFields form, EchoFunction onAnswer, bool waitsForTurn) {
    co_await CoroutineHandler::Instance()->RunCoroutine(
        Run(std::move(url), std::move(form), std::move(onAnswer), waitsForTurn));
}

// Sends the request until it is answered, at most `patience` times. Between two tries, a request with `waitsForTurn`
// keeps the address for itself. Any other lets it go, and ends unanswered if another request uses it at the next try.
Task WWWUtility::Run(std::string url, FormFields form, EchoFunction onAnswer, bool waitsForTurn, bool mayBeMissing) {
    constexpr int notFound = 404;
    constexpr int triesBeforeSign = 4;
    constexpr double secondsBetweenTries = 2;
    // Copied, because other code can change them while this request runs.
    const int maxTries = patience;
    const auto onGivenUp = onRequestGivenUp;
    std::optional<Connecting> connectingSign;  // covers the screen while it exists
    Claim address(url);                        // only one request at a time may use it
    if (waitsForTurn) co_await Until([&] { return address.Take() || address.IsAbandoned(); });
    for (int failedTries = 0; failedTries < maxTries; failedTries++) {
        if (failedTries > 0) co_await RealSeconds(secondsBetweenTries);
        const bool hasAddress = address.Take();  // keeps it, if this request has it already
        if (!hasAddress) co_return;              // another request uses it now
        const HttpAnswer answer = co_await Try(url, form);
        if (address.IsAbandoned()) co_return;  // the character has left play, so nobody wants the answer
        const bool hasAnswered = answer.error.empty() && !answer.body.empty();
        if (hasAnswered) {
            address.Release();
            co_return HandleAnswer(onAnswer, url, answer.body);
        }
        if (mayBeMissing && answer.status == notFound) co_return;
        if (!waitsForTurn) address.Release();  // another request may go first
        if (failedTries + 1 == triesBeforeSign) connectingSign.emplace();
    }
    address.Release();
    if (onGivenUp) onGivenUp();
}

// Unique ids that were replaced since the account signed in: forms that are still waiting may hold them.
struct ReplacedIds {
    std::string present;
    std::set<std::string> ids;

    void SetCurrentId(const std::string& id) {
        if (present != GameInformation::userUniqueID) ids.clear();  // they belong to another sign-in
        ids.insert(GameInformation::userUniqueID);
        present = id;
    }
    bool Contains(const std::string& id) const { return present == GameInformation::userUniqueID && ids.contains(id); }
};
static ReplacedIds replacedIds;

TaskOf<HttpAnswer> WWWUtility::Try(const std::string& url, FormFields& form) {
    while (m_bUUIDChange) co_await NextFrame();
    for (auto& [name, value] : form)
        if (name == "uuid" && replacedIds.Contains(value)) value = GameInformation::userUniqueID;
    struct Count {
        Count() { CoroutineCount++; }
        ~Count() { CoroutineCount--; }
    } count;
    auto request = Http::Post(url, form);
    co_await request;
    const HttpAnswer& answer = request->Answer();
    auto flag = [](bool on) { return on ? "True" : "False"; };
    Log("Start Send WWW : " + url + " : " + flag(answer.NetworkError()) + " : " + flag(answer.StatusError()) + " : " +
        AnswerForLog(answer));
    co_return answer;
}

static void TakeNewId(const std::string& answer) {
    JSONNode node;
    if (JSON::Parse(answer, "changeUUID", node) <= 0 || node["uuid"].AsText().empty())
        return EmailSender::ErrorPush("Change UUID Failure");
    std::string id = node["uuid"].ToString();
    replacedIds.SetCurrentId(id);
    GameInformation::SetUserUniqueID(id);
    RoomClient& room = RoomClient::Game();  // the room service checks the player's name with this id
    if (!room.Local().name.empty()) room.SetLocalName(room.Local().name, id);
}

constexpr int loadingWindow = 1;

// While it exists, no request is sent.
struct BlockedRequests {
    bool hasOpenedLoadingWindow = false;  // whether this object has opened the loading window, and must close it
    BlockedRequests() { WWWUtility::m_bUUIDChange = true; }
    ~BlockedRequests() {
        WWWUtility::m_bUUIDChange = false;
        if (hasOpenedLoadingWindow && UIScreenManager::isInstance())
            UIScreenManager::Instance()->BackLoadingScreen(loadingWindow);
    }
    void ShowLoadingWindow() {
        if (!UIScreenManager::isInstance() || UIScreenManager::Instance()->IsVisible("LoadingWindowPanel")) return;
        UIScreenManager::Instance()->ShowLoadingScreen(loadingWindow);
        hasOpenedLoadingWindow = true;
    }
};

Task WWWUtility::UUIDChange() {
    if (GameInformation::userUniqueID.empty()) co_return;  // signed out meanwhile
    BlockedRequests blocked;
    while (CoroutineCount > 0) {  // requests that were sent before still get their answers
        blocked.ShowLoadingWindow();
        co_await NextFrame();
    }
    const std::string old = GameInformation::userUniqueID;
    auto request = Http::Post(Url("Login/ChangeUUID"), {{"uuid", old}});
    co_await request;
    if (GameInformation::userUniqueID != old) co_return;  // another account signs in by now
    const HttpAnswer& answer = request->Answer();
    if (!answer.error.empty()) co_return;
    try {
        TakeNewId(answer.body);
    } catch (const Failure& failure) {
        Log(std::string("the unique id could not be renewed: ") + failure.what());
    }
}

int CEncryption::createEncode(const std::string& key, int data) {
    // Each character's ASCII code is multiplied by its position, from 1.
    std::uint32_t hash = 0;
    for (std::size_t i = 0; i < key.size(); i++)
        hash += std::uint32_t(static_cast<unsigned char>(key[i])) * std::uint32_t(i + 1);
    hash ^= std::uint32_t(std::int32_t(hash) >> (ToIntOr0(GameSettings::Get("request.shift")) & 31));
    std::uint32_t value = std::uint32_t(data) + hash, tag = 0;
    auto order = Split(GameSettings::Get("request.order"), ' ');
    // The tag has the bits of this value in another order.
    for (int i = 0; i < 32 && i < order.Count(); i++) {
        std::uint32_t bit = value >> (ToIntOr0(order[i]) & 31) & 1u;
        tag |= bit << i;
    }
    return std::int32_t(tag);
}

void EmailSender::ErrorPush(const std::string& errorString, const std::string& stackTrace) {
    std::string email = GameInformation::EmailAdress;
    Http::Post(
        WWWUtility::Url("Error/GamePlayerErrorStatus"),
        {{"Email", email.empty() ? "NoEmail" : email}, {"StackTrace", stackTrace}, {"ErrorString", errorString}});
}
