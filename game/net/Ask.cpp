#include "game/net/Ask.h"

#include <deque>

#include "engine/data/Digest.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/net/BagReloader.h"
#include "game/net/ErrorCodes.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

// --- Values that many answers carry

static auto& Readers() {
    static auto& readers = *new std::multimap<std::string, AnswerPartReaders::Reader, std::less<>>;
    return readers;
}
bool AnswerPartReaders::Add(const char* name, Reader reader) {
    Readers().emplace(name, reader);
    return true;
}

// Takes over a balance. Scripts use many names for it, and some use these names for other things: only a whole number
// is a balance.
static void ReadBalance(std::string name, const JSONNode& value) {
    std::transform(name.begin(), name.end(), name.begin(),
                   [](unsigned char letter) { return char(std::tolower(letter)); });
    constexpr std::string_view prefix = "player";  // "Player_Gold" is "gold", too
    if (name.starts_with(prefix)) name.erase(0, name.find_first_not_of('_', prefix.size()));
    auto is = [&](std::initializer_list<const char*> names) {
        return std::find(names.begin(), names.end(), name) != names.end();
    };
    const bool isGold = name == "gold";
    const bool isGems = is({"dia", "gem", "gems", "diamond", "diamonds"});
    const bool isStamina = is({"stamina", "sta"});
    if (!isGold && !isGems && !isStamina) return;
    const std::string number = value.AsText();
    const bool isNumber = !number.empty() && number.find_first_not_of("0123456789") == number.npos;
    if (!isNumber) return;
    if (isGold) GameInformation::SetPlayerGold(value.AsLong());
    if (isGems) GameInformation::SetPlayerGem(value.AsInt());
    if (isStamina) {
        GameInformation::PlayerStamina = value.AsInt();
        // Shows it in the village. For gold and diamonds, the setters above have done so.
        if (GameInformation::GoldRenewal) GameInformation::GoldRenewal();
    }
}

void AnswerPartReaders::Read(const JSONNode& answer) {
    if (answer.kind() != JSONNode::Kind::Object) return;
    for (int i = 0; i < answer.Count(); i++) {
        ReadBalance(std::string(answer.Key(i)), answer[i]);
        auto [first, last] = Readers().equal_range(answer.Key(i));
        for (auto reader = first; reader != last; ++reader) try {
                reader->second(answer[i], answer);
            } catch (const std::exception& failure) {  // the other parts of the answer are read all the same
                std::string why = reader->first + ": " + failure.what();
                LogError(why);
                EmailSender::ErrorPush(why);
            }
    }
}

ANSWER_PART(CharacterStat) { GameStatsInfo::UpdateStatsInfo(part); }

// --- Requests

struct QueuedRequest {
    Request request;
    Answer answer;
    bool done = false;
    std::optional<Connecting> covers;  // the loading window, shown until the bags are loaded again
};
static std::deque<std::shared_ptr<QueuedRequest>> waiting;  // the first one has been sent
static TaskHandle work;

static void ShowRefusal(const Request& request, int code) {
    lastRefusedRequest = std::string(request.script) + " was refused with code " + std::to_string(code);
    Log(lastRefusedRequest);
    const auto& words = request.words;
    if (auto wordsForCode = words.find(code); wordsForCode != words.end())
        ServerFunction::Error::normalError(wordsForCode->second);
    else if (code == int(eError::GoldLack))
        ServerFunction::Error::GoldErrorPopup();
    else if (code == int(eError::GemLack))
        ServerFunction::Error::DiamondErrorPopup();
    else if (auto wordsForOthers = words.find(Request::anyOtherErrorCode); wordsForOthers != words.end())
        ServerFunction::Error::normalError(wordsForOthers->second);
    else {
        using Error = ServerFunction::Error;
        const std::string shownText = ErrorCodes::ErrorString(code);  // also shows it
        const bool isBagFull = Error::FullBagForErrorCode(code) != Error::InventoryType::ERROR;
        if (!isBagFull) EmailSender::ErrorPush(lastRefusedRequest + ": " + shownText);  // an error that nobody expects
    }
}

// `anyOtherErrorCode` in `failedAttemptCodes` stands for all codes without a text.
static bool IsFailedAttempt(const Request& request, int code) {
    return request.failedAttemptCodes.Contains(code) ||
           (request.failedAttemptCodes.Contains(Request::anyOtherErrorCode) && !request.words.contains(code) &&
            ErrorCodes::ToString(code).empty());
}

static bool IsUnreadable(const Answer& answer) { return answer.code == 0 && answer.data.IsMissing(); }

static Answer Parse(const Request& request, const std::string& text) {
    bool isPlain = request.isResultCodeOptional && text.find_first_of("{[") == text.npos;  // an answer such as "1"
    JSONNode all = JSONNode::Parse(isPlain ? "{}" : text), data = all;
    if (all.Count() && all.kind() == JSONNode::Kind::Object) {
        bool isNamed = request.root && all.HasKey(request.root);
        data = isNamed ? all[request.root] : all[0];
        if (request.root && !isNamed)  // the first member is taken instead
            LogError(std::string(request.script) + " answers under \"" + std::string(all.Key(0)) + "\", not \"" +
                     request.root + "\"");
    }
    bool hasCode = data.kind() == JSONNode::Kind::Object && data.HasKey("retCode");
    if (!hasCode && (!request.isResultCodeOptional || data.IsMissing())) Fail("an answer has no code");
    constexpr int success = 1;
    return {hasCode ? data["retCode"].AsInt() : success, data};
}

static void Read(QueuedRequest& asked, const std::string& text) {
    const Request& request = asked.request;
    lastAnswer = std::string(request.script) + ": " + text.substr(0, 300);
    asked.answer = {.code = 0};  // stays so, which means "unreadable", if `Parse` throws
    asked.answer = Parse(request, text);
    const auto [code, data] = asked.answer;
    if (!request.isQuestion) AnswerPartReaders::Read(data);
    if (code < 1 && !IsFailedAttempt(request, code))
        ShowRefusal(request, code);
    else if (request.take)
        request.take(data);
}

static void HandleAnswer(QueuedRequest& asked, const std::string& text) {
    BagReloader::markBagsStale(asked.request.bags);  // also after a refusal: outdated bags may have led to it
    try {
        Read(asked, text);
    } catch (const std::exception& failure) {
        const std::string why = std::string(asked.request.script) + ": " + failure.what();
        if (!IsUnreadable(asked.answer)) LogError(why);
        Fail(why);
    }
}

static Task SendAndHandle(std::shared_ptr<QueuedRequest> asked) {
    const Request& request = asked->request;
    FormFields form = request.form;
    form.insert(form.begin(), {"uuid", GameInformation::userUniqueID});
    form.push_back({"request", RandomHex(16)});  // the same for all tries, so the server only repeats its answer
    auto take = [asked](const std::string& text) { HandleAnswer(*asked, text); };
    constexpr bool waitsForTurn = true;
    co_await WWWUtility::Run(WWWUtility::Url(request.script), form, take, waitsForTurn, request.mayBeMissing);
    // An unreadable answer is no reason to ask again: a server that ignores the number would do everything twice.
    if (IsUnreadable(asked->answer)) ErrorCodes::ErrorString(int(eError::Failure));  // tells the player
    co_await BagReloader::reloadStaleBags(request.bags);
}

static Task SendWaitingRequests() {
    while (!waiting.empty()) {
        auto asked = waiting.front();
        try {
            co_await SendAndHandle(asked);
        } catch (const std::exception& failure) {
            LogError(std::string(asked->request.script) + ": " + failure.what());
        }
        asked->done = true;
        asked->covers.reset();
        const bool wasCancelled = waiting.empty() || waiting.front() != asked;  // by what handled the answer
        if (!wasCancelled) waiting.pop_front();
        UIScreenManager::Redraw();
    }
}

TaskOf<Answer> Ask(Request request) {
    auto asked = std::make_shared<QueuedRequest>(std::move(request));
    if (asked->request.quiet)  // a panel at work ignores taps, so if this takes long, the player reads why
        Connecting::CoverWhileSlow([asked] { return asked->done || !UIScreenManager::working; });
    else
        asked->covers.emplace();
    if (!work.Running()) waiting.clear();  // what is left of requests that were stopped
    waiting.push_back(asked);
    if (!work.Running()) work = CoroutineHandler::Instance()->RunCoroutine(SendWaitingRequests());
    co_await Until([asked] { return asked->done; });
    co_return asked->answer;
}

void CancelRequests() {
    work.Stop();
    lastRefusedRequest.clear();
    lastAnswer.clear();
    auto cancelled = std::move(waiting);
    waiting.clear();
    for (auto& asked : cancelled) {
        asked->done = true;
        asked->covers.reset();
    }
}
